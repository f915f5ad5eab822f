#pragma once

// The connection to the game server. Its two threads connect, receive and send; the game hears of it on the main
// thread: "gameSocketConnectEvent" (bool), "gameSocketDataEvent" (NetResponse, during the event only),
// "gameSocketErrorEvent".
#include <array>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "base/singleton.h"
#include "engine/app/app.h"
#include "net/host_list.h"
#include "net/net_request.h"
#include "net/net_response.h"
#include "net/packet_pool.h"
#include "net/stream_socket.h"

class GameSocket : public Singleton<GameSocket> {
 public:
  static constexpr char kConnect[] = "gameSocketConnectEvent", kData[] = "gameSocketDataEvent";
  static constexpr char kError[] = "gameSocketErrorEvent";

  enum class SocketState { Disconnected, Connecting, Connected, Disposed };

  static GameSocket* getInstance();
  GameSocket();  // the servers of the configuration
  GameSocket(std::string hosts, std::vector<int> ports);
  ~GameSocket() { dispose(); }

  // Names or addresses joined by "|", as the login answer gives them; counts from the next `connect` on.
  void setHosts(std::string hosts);
  bool connect();                // false when there is no host; true also while connecting or connected
  bool disconnect(bool report);  // nothing of the old link is heard any more but, if asked for, one error event
  void dispose();                // for good; returns when both threads have ended
  bool isConnected() const;
  SocketState getState() const;

  // Requests come from a pool and return to it once sent.
  std::unique_ptr<NetRequest> getRequest() { return requests_.take(); }  // null when disposed
  void returnRequest(std::unique_ptr<NetRequest> request) { requests_.give(std::move(request)); }
  bool sendRequest(std::unique_ptr<NetRequest> request);  // false, with an error event, when there is no link
  std::unique_ptr<NetResponse> getResponse();
  void returnResponse(std::unique_ptr<NetResponse> answer) { answers_.give(std::move(answer)); }

  void setAnswerTimeout(int64_t ms);  // from a request to any answer
  int64_t getProcessTime() const;     // ms that a request has been waiting, else of the last round trip; -1: none yet
  bool isRequestTimeout() const;

  // ---- kept for others: the game itself calls none of these ----
  bool isActive() const;  // connecting or connected
  bool isDispose() const { return getState() == SocketState::Disposed; }
  int getFd() const;                                            // -1 unless connected
  int getRequestPoolCount() const { return requests_.made(); }  // objects made and not yet deleted
  int getResponsePoolCount() const { return answers_.made(); }
  void setReceiveTimeout(int64_t ms);  // for one answer, from its first byte; 0 or less: nothing changes
  int getSocketConnectError() const;   // system error number, or 10,000 plus the socket's own pending error

 private:
  using Lock = std::unique_lock<std::mutex>;
  using Link = std::shared_ptr<net::StreamSocket>;  // closed when both threads have let go

  // The caller holds the lock.
  void forgetAnswers();
  void closeLink();
  void clearProcessTime();
  void linkFailed(int attempt);
  void enqueueResponse(std::unique_ptr<NetResponse> answer);
  void onErrorEvent();
  void post(std::function<void(GameSocket&)> task);  // to the main thread, unless the attempt is over by then
  void hold();
  void attemptConnection(Lock& lock);
  void serveLink(Lock& lock);

  void receiveMain();
  void sendMain();
  Link connectMainIPv6(const std::string& hosts, int& error, const std::function<bool()>& wanted);
  bool receiveResponse(net::StreamSocket& link, std::unique_ptr<NetResponse>& answer);
  bool sendRequestProcess(net::StreamSocket& link, NetRequest& request);
  bool isInTime(const NetResponse& answer) const;
  bool isCurrent(int attempt) const;
  void responseAsyncCallBack();

  std::shared_ptr<GameSocket> self_;  // owns nothing; tasks on their way to the main thread see whether it is gone
  net::HostList servers_;             // the receive thread's own, like the buffer
  std::array<char, 32768> receiveBuffer_;
  PacketPool<NetRequest> requests_;
  PacketPool<NetResponse> answers_;

  mutable std::mutex lock_;       // guards all that follows
  std::condition_variable wake_;  // every change that a thread may wait for
  SocketState state_ = SocketState::Disconnected;
  int attempt_ = 0;  // counts the links; what belongs to an older one is dropped
  Link link_;
  bool sending_ = false;  // the send thread is using a link
  std::string hosts_;
  std::deque<std::unique_ptr<NetRequest>> outgoing_;
  std::deque<std::unique_ptr<NetResponse>> ready_;  // for the main thread
  int64_t receiveTimeout_ = 10000, answerTimeout_ = 10000;
  int64_t requestTime_ = -1;  // when the oldest waiting request went out
  int64_t lastRoundTrip_ = -1;
  int connectError_ = 0;
  int unanswered_ = 0;
  std::optional<engine::Pending> pending_;

  std::thread receiveThread_, sendThread_;
};
