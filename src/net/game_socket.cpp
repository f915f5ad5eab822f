#include "net/game_socket.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>

#include <array>
#include <cerrno>
#include <stdexcept>

#include "base/config.h"
#include "base/report.h"
#include "engine/core/event.h"
#include "net/net_crypto.h"

using net::steadyMs;
using net::StreamSocket;

namespace {

constexpr int kConnectMs = 15000;
constexpr int kWriteMs = 10000;  // for one request
constexpr int kPollMs = 100;
constexpr int kSlowAnswerReport = 220;

}  // namespace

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

// ---- The caller's side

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
  if (report) postError();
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
  for (std::thread* t : {&receiveThread_, &sendThread_}) {
    if (t->joinable()) t->join();
  }
  const Lock lock(lock_);
  requests_.clear();
  answers_.clear();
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

// ---- Packets that are used again

template <class Packet>
std::unique_ptr<Packet> GameSocket::take(Pool<Packet>& pool) {
  Lock lock(lock_);
  if (state_ == SocketState::Disposed) return nullptr;
  if (pool.free.empty()) {
    ++pool.made;
    lock.unlock();
    return std::make_unique<Packet>();
  }
  std::unique_ptr<Packet> packet = std::move(pool.free.front());
  pool.free.pop_front();
  lock.unlock();
  packet->clear();
  return packet;
}

template <class Packet>
void GameSocket::give(Pool<Packet>& pool, std::unique_ptr<Packet> packet) {
  if (!packet) return;
  const Lock lock(lock_);
  if (state_ == SocketState::Disposed) {
    --pool.made;
  } else {
    pool.free.push_back(std::move(packet));
  }
}

std::unique_ptr<NetRequest> GameSocket::getRequest() {
  return take(requests_);
}
void GameSocket::returnRequest(std::unique_ptr<NetRequest> request) {
  give(requests_, std::move(request));
}
std::unique_ptr<NetResponse> GameSocket::getResponse() {
  std::unique_ptr<NetResponse> answer = take(answers_);
  if (answer) answer->setStartTime(steadyMs());
  return answer;
}
void GameSocket::returnResponse(std::unique_ptr<NetResponse> answer) {
  give(answers_, std::move(answer));
}

int GameSocket::getRequestPoolCount() const {
  const Lock lock(lock_);
  return requests_.made;
}
int GameSocket::getResponsePoolCount() const {
  const Lock lock(lock_);
  return answers_.made;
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
  for (auto& answer : ready_) answers_.free.push_back(std::move(answer));
  ready_.clear();
}

void GameSocket::closeLink() {
  if (link_) link_->shutdown();
  link_.reset();
  state_ = SocketState::Disconnected;
  for (auto& request : outgoing_) requests_.free.push_back(std::move(request));
  outgoing_.clear();
  clearProcessTime();
  unanswered_ = 0;
  hold();
  wake_.notify_all();
}

void GameSocket::clearProcessTime() {
  requestTime_ = lastRoundTrip_ = -1;
}

// A link that fails by itself: the answers that came before the end still count.
void GameSocket::linkFailed(int attempt) {
  if (attempt != attempt_ || state_ != SocketState::Connected) return;
  postError();
  closeLink();
}

void GameSocket::postError() {
  post([](GameSocket&) { engine::raise("gameSocketErrorEvent"); });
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

// ---- The receive thread, which also connects

void GameSocket::receiveMain() {
  Lock lock(lock_);
  while (state_ != SocketState::Disposed) {
    if (state_ == SocketState::Connecting && !sending_) {
      attemptConnection(lock);
    } else if (state_ == SocketState::Connected) {
      serveLink(lock);
    } else {
      wake_.wait(lock);
    }
  }
}

void GameSocket::attemptConnection(Lock& lock) {
  const int attempt = attempt_;
  const std::string hosts = hosts_;
  requestTime_ = steadyMs();
  lock.unlock();
  int error = 0;
  Link link = openLink(hosts, error, [this, attempt] { return isCurrent(attempt); });
  lock.lock();
  if (attempt != attempt_) return;  // nobody waits for this one any more

  clearProcessTime();
  if (!link) {
    servers_.failed();
    connectError_ = error;
  }
  state_ = link ? SocketState::Connected : SocketState::Disconnected;
  post([connected = link != nullptr](GameSocket&) {
    bool result = connected;
    engine::raise("gameSocketConnectEvent", result);
  });
  link_ = std::move(link);
  hold();
  wake_.notify_all();
}

GameSocket::Link GameSocket::openLink(const std::string& hosts, int& error, const std::function<bool()>& wanted) {
  servers_.setHosts(hosts);
  const net::HostList::Server server = servers_.current();
  addrinfo hints{};
  hints.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  error = EHOSTUNREACH;
  if (getaddrinfo(server.host.c_str(), std::to_string(server.port).c_str(), &hints, &found) != 0) return nullptr;
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> addresses(found, freeaddrinfo);
  for (const addrinfo* a = found; a && wanted(); a = a->ai_next) {
    auto link = std::make_shared<StreamSocket>(a->ai_family);
    if (link->fd() < 0) continue;
    error = link->connect(a->ai_addr, a->ai_addrlen, kConnectMs, wanted);
    if (error != 0) continue;
    link->setOption(IPPROTO_TCP, TCP_NODELAY, 1);
    link->setOption(SOL_SOCKET, SO_KEEPALIVE, 1);
    return link;
  }
  return nullptr;
}

void GameSocket::serveLink(Lock& lock) {
  const Link link = link_;
  const int attempt = attempt_;
  const auto connected = [&] { return attempt == attempt_ && state_ == SocketState::Connected; };
  std::unique_ptr<NetResponse> answer;
  while (connected()) {
    lock.unlock();
    const bool good = receiveResponse(*link, answer);
    lock.lock();
    if (!good) linkFailed(attempt);
    if (connected() && answer && answer->isComplete()) enqueueResponse(std::move(answer));
  }
  lock.unlock();
  returnResponse(std::move(answer));
  lock.lock();
}

// One wait and one read. It never takes more than this answer needs: the rest belongs to the next one.
bool GameSocket::receiveResponse(StreamSocket& link, std::unique_ptr<NetResponse>& answer) {
  if (!link.waitReadable(kPollMs)) return answer ? isInTime(*answer) : !isRequestTimeout();
  if (!answer) answer = getResponse();
  if (!answer) return false;
  answer->increaseRC();
  const int room = std::min(answer->getRemainingSize(), static_cast<int>(receiveBuffer_.size()));
  const int n = link.receive(receiveBuffer_.data(), room);
  if (n < 0 || (n > 0 && !answer->putBytes(receiveBuffer_.data(), n))) return false;
  if (answer->isComplete() || isInTime(*answer)) return true;
  report(kSlowAnswerReport, "GameSocket||receiveMain -> Receive Response Timeout (%lld)",
         static_cast<long long>(steadyMs() - answer->getStartTime()));
  return false;
}

bool GameSocket::isInTime(const NetResponse& answer) const {
  const Lock lock(lock_);
  return steadyMs() - answer.getStartTime() <= receiveTimeout_;
}

void GameSocket::enqueueResponse(std::unique_ptr<NetResponse> answer) {
  const int64_t now = steadyMs();
  answer->setEndTime(now);
  if (requestTime_ > 0) lastRoundTrip_ = now - requestTime_;
  requestTime_ = 0;
  ready_.push_back(std::move(answer));
  post([](GameSocket& socket) { socket.responseAsyncCallBack(); });
  if (unanswered_ > 0) --unanswered_;
  hold();
}

void GameSocket::responseAsyncCallBack() {
  std::unique_ptr<NetResponse> answer;
  {
    const Lock lock(lock_);
    if (ready_.empty()) return;
    answer = std::move(ready_.front());
    ready_.pop_front();
  }
  const std::weak_ptr<GameSocket> self = self_;
  engine::raise("gameSocketDataEvent", *answer);
  if (!self.expired()) returnResponse(std::move(answer));
}

// ---- The send thread

void GameSocket::sendMain() {
  Lock lock(lock_);
  while (state_ != SocketState::Disposed) {
    if (state_ != SocketState::Connected || outgoing_.empty()) {
      wake_.wait(lock);
      continue;
    }
    std::unique_ptr<NetRequest> request = std::move(outgoing_.front());
    outgoing_.pop_front();
    const Link link = link_;
    const int attempt = attempt_;
    // The next connection starts the cipher anew, so none begins before this request has left the old one.
    sending_ = true;
    if (requestTime_ <= 0) requestTime_ = steadyMs();
    lock.unlock();
    const bool sent = sendRequestProcess(*link, *request);
    returnRequest(std::move(request));
    lock.lock();
    sending_ = false;
    if (!sent) linkFailed(attempt);
    wake_.notify_all();
  }
}

bool GameSocket::sendRequestProcess(StreamSocket& link, NetRequest& request) {
  const int64_t start = steadyMs();
  request.setStartTime(start);
  try {
    const std::string_view bytes = request.getByteBuffer().view();
    if (bytes.empty() || !link.send(bytes.data(), static_cast<int>(bytes.size()), start + kWriteMs)) return false;
  } catch (const std::out_of_range&) {
    return false;  // no memory for the packet
  }
  request.setEndTime(steadyMs());
  return true;
}
