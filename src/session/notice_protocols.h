#pragma once

// Short answers that become an event without data: the keep-alive's, the notice of a login elsewhere, and the player's
// record of older servers.
#include "session/abstract_protocol.h"

class PingProtocol : public AbstractProtocol {
 public:
  static constexpr char kEvent[] = "PingEvent";

  int getProtocol() const override { return 1007; }
  bool process(NetResponse* response) override;
};

class DuplicationUserProtocol : public AbstractProtocol {
 public:
  static constexpr char kEvent[] = "DuplicationUserEvent";

  int getProtocol() const override { return 1109; }
  bool process(NetResponse* response) override;
};

class UserInfoProtocol : public AbstractProtocol {
 public:
  static constexpr char kEvent[] = "UserInfoEvent";

  int getProtocol() const override { return 1105; }
  bool process(NetResponse* response) override;
};
