#pragma once

// The answers on the way into the game server. Each ends in "GameLoginProcessEvent" with a `GameLoginProcess`.
#include "session/abstract_protocol.h"

enum SessionLoginStep { kStepPublicKey = 0, kStepCryptoKey = 1, kStepLogin = 2, kStepUserFast = 3 };

struct GameLoginProcess {
  static constexpr char kEvent[] = "GameLoginProcessEvent";

  int result = 0;  // 1 done, -1 no usable answer, else the server's own code
  SessionLoginStep step = kStepLogin;
  const char* message = nullptr;  // why it failed, when it was not the server's decision
};

class GameLoginProtocol : public AbstractProtocol {
 public:
  bool process(NetResponse* response) final;
  void dispatchEvent(int result, SessionLoginStep step, const char* message) const;

 protected:
  struct Texts {
    const char *missing, *unreadable;
  };
  virtual SessionLoginStep step() const = 0;
  virtual Texts texts() const = 0;
  // The result to report; `message` may be filled in. Throws std::logic_error when the answer is cut short.
  virtual int read(NetResponse& response, std::string& message) = 0;
  virtual void reported(int /*result*/) {}
};

// The player's login. Two requests lead to it, with answers alike.
class UserLoginProtocol : public GameLoginProtocol {
 public:
  int getProtocol() const override { return 1101; }

 protected:
  SessionLoginStep step() const override { return kStepLogin; }
  Texts texts() const override;
  int read(NetResponse& response, std::string& message) override;
};
class NewLoginProtocol : public UserLoginProtocol {
 public:
  int getProtocol() const override { return 70001; }
};

// The player's seat in the middle of a game.
class UserFastProtocol : public GameLoginProtocol {
 public:
  int getProtocol() const override { return 1103; }

 protected:
  SessionLoginStep step() const override { return kStepUserFast; }
  Texts texts() const override;
  int read(NetResponse& response, std::string& message) override;
};

// A key of the session's own, for servers that ask for one.
class PublicKeyProtocol : public GameLoginProtocol {
 public:
  int getProtocol() const override { return 1003; }

 protected:
  SessionLoginStep step() const override { return kStepPublicKey; }
  Texts texts() const override;
  int read(NetResponse& response, std::string& message) override;
  void reported(int result) override;
};
class CryptoKeyProtocol : public GameLoginProtocol {
 public:
  int getProtocol() const override { return 1005; }

 protected:
  SessionLoginStep step() const override { return kStepCryptoKey; }
  Texts texts() const override;
  int read(NetResponse& response, std::string& message) override;
  void reported(int result) override;
};
