// What the two threads do: one connects and receives, the other sends.
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>

#include <algorithm>
#include <cerrno>
#include <stdexcept>

#include "base/report.h"
#include "engine/core/event.h"
#include "net/game_socket.h"

using net::steadyMs;
using net::StreamSocket;

namespace {

constexpr int kConnectMs = 15000;
constexpr int kWriteMs = 10000;  // for one request
constexpr int kPollMs = 100;
constexpr int kSlowAnswerReport = 220;

}  // namespace

// A link that fails by itself: the answers that came before the end still count.
void GameSocket::linkFailed(int attempt) {
  if (attempt != attempt_ || state_ != SocketState::Connected) return;
  onErrorEvent();
  closeLink();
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
  Link link = connectMainIPv6(hosts, error, [this, attempt] { return isCurrent(attempt); });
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
    engine::raise(kConnect, result);
  });
  link_ = std::move(link);
  hold();
  wake_.notify_all();
}

GameSocket::Link GameSocket::connectMainIPv6(const std::string& hosts, int& error,
                                             const std::function<bool()>& wanted) {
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
  returnResponse(std::move(answer));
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
