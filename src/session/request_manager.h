#pragma once

// The player's session on the game socket: logs in after each connect, keeps the link alive, tries again twice, and
// sends every request of the games. Answers come as events (see play_protocol.h), news of the session as
//   "RequestManager::Login::Success"   logged in
//   "RequestManager::Login::ChangePW"  refused for good; the link is down
//   "RequestManager::Socket::Error"    the link broke; nobody connects again by itself
//   "Slot::Retry", "Slot::Failed"      the attempt failed: another one in 3 s, or none. "Failed" also comes in place
//                                      of the third "Error" in a row: what is asked would break every link
// Main thread.
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/singleton.h"
#include "engine/core/event.h"
#include "engine/core/timers.h"
#include "net/net_request.h"

class RequestManager : public Singleton<RequestManager> {
 public:
  static constexpr char kLoggedIn[] = "RequestManager::Login::Success", kRefused[] = "RequestManager::Login::ChangePW";
  static constexpr char kBroken[] = "RequestManager::Socket::Error";

  static RequestManager* getInstance();
  static void destoryInstance() { destroyInstance(); }
  RequestManager();
  ~RequestManager();

  bool login();                  // false: there is no server to connect to, and no event follows
  bool disconnect(bool report);  // `report`: "RequestManager::Socket::Error" follows
  void finishProcess(bool loggedIn);
  bool isLogined() const { return loggedIn_; }
  bool isDuplicateUser() const { return duplicate_; }  // the account has logged in elsewhere
  void setLastResponseTime(int protocol);              // told of every answer
  void startConnectRetryScheduler();                   // after a failed attempt

  // ---- Requests. False: not logged in, or the link refused it; nothing follows.

  // slot machines
  bool requestSlotEnter(int kind);
  bool requestPayLines(int kind, int version);
  bool requestSpin(int kind, int bet, int line, int autospin, const char* debug, float version, int multiplier,
                   int initSpin);
  bool requestBetChange(int kind, int bet, int line, int multiplier);
  bool requestFreeGame(int kind, int bet, int line, int choice, int bonusSpin, const char* debug, int version);
  bool requestSlotLeave(int kind);

  // video poker
  bool requestVideoPokerEnter(int kind);
  bool requestVideoPokerLeave(int kind);
  bool requestVideoPokerPayTable(int kind);
  bool requestVideoPokerDeal(int kind, int hand, uint64_t bet, int level, int assist, int freegame);
  bool requestVideoPokerDraw(int kind, int hand, uint64_t bet, int level, int hold, const std::vector<int>& cards);
  bool requestVideoPokerDouble(int kind, uint64_t bet);
  bool requestVideoPokerHighlow(int kind, uint64_t bet, int card, int choice);
  bool requestVideoPokerCollect(int kind);

  // login and keep-alive
  bool requestNewLogin();
  bool requestLogin();
  bool requestPing();
  bool requestUserInfo();
  // A key of the session's own; the server in use does not ask for one.
  bool requestCryptoKey2();

  // ---- kept for others: the game itself calls none of these ----
  bool reqeustFiveClick(const std::string& kind, const std::string& descript, const std::string& bonus);
  bool isLoginProcessing() const { return loggingIn_; }
  bool requestUserFast();
  bool requestPublicKey();
  bool requestCryptoKey();

 private:
  using Request = std::unique_ptr<NetRequest>;

  void onConnectCallback(engine::Event& event);
  void onLoginCallback(engine::Event& event);
  void onUserInfoCallback();
  void onDuplicateCallback();
  void onErrorCallback();
  void pingScheduler();
  void retryScheduler();
  bool connect();
  void stopTimers();

  Request begin(int protocol) const;  // null when the connection has ended for good
  bool send(Request request) const;
  bool askForPlayer(int protocol);
  // `seal` encrypts the keys for the server; "" when it cannot.
  bool sendNewKeys(int protocol, const std::function<std::string(NetByteBuffer&)>& seal);

  const int storeKind_;
  const std::string deviceId_;
  int failures_ = 0;  // since the last success
  int broken_ = 0;    // sessions in a row that broke before a game had an answer
  bool loggingIn_ = false, loggedIn_ = false, duplicate_ = false;
  int64_t lastAnswer_ = 0, idleSince_ = 0;  // seconds; 0: none
  bool idle_ = false, pingSent_ = false;
  engine::Timers timers_;
  engine::Listeners listeners_;
};

// ---- kept for others: the game itself calls none of these ----
// Asks for the rest of a series of free games.
bool requestReFreeGame(int kind, int freeindx, int freespin, int bet, int line, int bonusSpin, int version);
