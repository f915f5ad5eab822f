// The caller's side, and what it shares with the threads (game_socket_threads.cpp).
#include "net/game_socket.h"

#include "base/config.h"
#include "engine/core/event.h"
#include "net/net_crypto.h"

using net::steadyMs;

GameSocket* GameSocket::getInstance() {
  NetCrypto::getInstance();  // first, so that it outlives the threads that use it
  return Singleton::getInstance();
}

GameSocket::GameSocket()
    : GameSocket(Config::config().socket.hosts,
                 {Config::config().socket.ports.begin(), Config::config().socket.ports.end()}) {}

GameSocket::GameSocket(std::string hosts, std::vector<int> ports)
    : self_(this, [](GameSocket*) {}), hosts_(std::move(hosts)) {
  servers_.setPorts(std::move(ports));
}

void GameSocket::setHosts(std::string hosts) {
  const Lock lock(lock_);
  hosts_ = std::move(hosts);
}

bool GameSocket::connect() {
  const Lock lock(lock_);
  if (state_ == SocketState::Disposed || hosts_.find_first_not_of('|') == std::string::npos) return false;
  if (state_ != SocketState::Disconnected) return true;
  forgetAnswers();
  state_ = SocketState::Connecting;
  hold();
  if (!receiveThread_.joinable()) {
    receiveThread_ = std::thread(&GameSocket::receiveMain, this);
    sendThread_ = std::thread(&GameSocket::sendMain, this);
  }
  wake_.notify_all();
  return true;
}

bool GameSocket::disconnect(bool report) {
  const Lock lock(lock_);
  if (state_ == SocketState::Disposed) return true;
  // Asked for an error on a link that is already down, what that link still had to say stays true.
  if (state_ != SocketState::Disconnected || !report) forgetAnswers();
  if (report) onErrorEvent();
  closeLink();
  return true;
}

void GameSocket::dispose() {
  {
    const Lock lock(lock_);
    forgetAnswers();
    closeLink();
    state_ = SocketState::Disposed;
    hold();
  }
  requests_.close();
  answers_.close();
  for (std::thread* t : {&receiveThread_, &sendThread_}) {
    if (t->joinable()) t->join();
  }
}

bool GameSocket::isConnected() const {
  return getState() == SocketState::Connected;
}

bool GameSocket::isActive() const {
  const SocketState now = getState();
  return now == SocketState::Connecting || now == SocketState::Connected;
}

GameSocket::SocketState GameSocket::getState() const {
  const Lock lock(lock_);
  return state_;
}

int GameSocket::getFd() const {
  const Lock lock(lock_);
  return link_ ? link_->fd() : -1;
}

bool GameSocket::sendRequest(std::unique_ptr<NetRequest> request) {
  if (!request) return false;
  {
    const Lock lock(lock_);
    if (state_ == SocketState::Connected) {
      outgoing_.push_back(std::move(request));
      ++unanswered_;
      hold();
      wake_.notify_all();
      return true;
    }
  }
  returnRequest(std::move(request));
  disconnect(true);
  return false;
}

std::unique_ptr<NetResponse> GameSocket::getResponse() {
  std::unique_ptr<NetResponse> answer = answers_.take();
  if (answer) answer->setStartTime(steadyMs());
  return answer;
}

// ---- Times

void GameSocket::setReceiveTimeout(int64_t ms) {
  const Lock lock(lock_);
  if (ms > 0) receiveTimeout_ = ms;
}

void GameSocket::setAnswerTimeout(int64_t ms) {
  const Lock lock(lock_);
  answerTimeout_ = ms;
}

int64_t GameSocket::getProcessTime() const {
  const Lock lock(lock_);
  return requestTime_ > 0 ? steadyMs() - requestTime_ : lastRoundTrip_;
}

bool GameSocket::isRequestTimeout() const {
  const Lock lock(lock_);
  return requestTime_ > 0 && steadyMs() - requestTime_ > answerTimeout_;
}

int GameSocket::getSocketConnectError() const {
  const Lock lock(lock_);
  return connectError_;
}

// ---- Under the lock

// From here on nothing that belongs to an earlier link reaches the game.
void GameSocket::forgetAnswers() {
  ++attempt_;
  for (auto& answer : ready_) answers_.give(std::move(answer));
  ready_.clear();
}

void GameSocket::closeLink() {
  if (link_) link_->shutdown();
  link_.reset();
  state_ = SocketState::Disconnected;
  for (auto& request : outgoing_) requests_.give(std::move(request));
  outgoing_.clear();
  clearProcessTime();
  unanswered_ = 0;
  hold();
  wake_.notify_all();
}

void GameSocket::clearProcessTime() {
  requestTime_ = lastRoundTrip_ = -1;
}

void GameSocket::onErrorEvent() {
  post([](GameSocket&) { engine::raise(kError); });
}

void GameSocket::post(std::function<void(GameSocket&)> task) {
  engine::onMain([self = std::weak_ptr(self_), attempt = attempt_, task = std::move(task)] {
    GameSocket* const socket = self.lock().get();  // made and deleted on this thread
    if (socket && socket->isCurrent(attempt)) task(*socket);
  });
}

// Whoever steps through frames must wait for the server, not run away from it.
void GameSocket::hold() {
  const bool open = state_ == SocketState::Connecting || unanswered_ > 0;
  if (!open) pending_.reset();
  if (open && !pending_) pending_.emplace();
}

bool GameSocket::isCurrent(int attempt) const {
  const Lock lock(lock_);
  return attempt == attempt_;
}

// ---- On the main thread

void GameSocket::responseAsyncCallBack() {
  std::unique_ptr<NetResponse> answer;
  {
    const Lock lock(lock_);
    if (ready_.empty()) return;
    answer = std::move(ready_.front());
    ready_.pop_front();
  }
  const std::weak_ptr<GameSocket> self = self_;
  engine::raise(kData, *answer);
  if (!self.expired()) returnResponse(std::move(answer));
}
