#include "net/client_socket.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/time.h>

#include <algorithm>
#include <array>
#include <stdexcept>

using net::steadyMs;

ClientSocket::ClientSocket() : socket_(std::make_unique<net::StreamSocket>(AF_INET)) {
  if (socket_->fd() < 0) throw std::runtime_error("Socket Open Error");
  socket_->setOption(IPPROTO_TCP, TCP_NODELAY, 1);
  socket_->setOption(SOL_SOCKET, SO_REUSEADDR, 1);
  socket_->setOption(SOL_SOCKET, SO_KEEPALIVE, 1);
}

ClientSocket::~ClientSocket() {
  close();
}

void ClientSocket::setAddress(std::string address, int port) {
  address_ = std::move(address);
  port_ = port;
  if (port < 0) throw std::invalid_argument("Socket Port is negative");
  if (address_.empty()) throw std::invalid_argument("Socket Address is Empty");
}

void ClientSocket::connect() {
  sockaddr_in to{};
  to.sin_family = AF_INET;
  to.sin_port = htons(static_cast<uint16_t>(port_));
  const bool good = socket_ && port_ <= 65535 && inet_pton(AF_INET, address_.c_str(), &to.sin_addr) == 1 &&
                    ::connect(socket_->fd(), reinterpret_cast<const sockaddr*>(&to), sizeof to) == 0;
  if (!good) throw std::runtime_error("Socket Connection Error");
  connected_ = true;
  setRecvTimeout();
  setBlocking();
  report(onConnect_);
}

int ClientSocket::setRecvTimeout(int ms) {
  receiveTimeout_ = ms;
  return setRecvTimeout();
}

int ClientSocket::setRecvTimeout() {
  if (!connected_ || receiveTimeout_ <= 0) return 0;
  const timeval wait{receiveTimeout_ / 1000, 0};
  return setsockopt(socket_->fd(), SOL_SOCKET, SO_RCVTIMEO, &wait, sizeof wait);
}

bool ClientSocket::setBlocking() {
  return socket_ && socket_->setNonBlocking();
}

void ClientSocket::close() {
  socket_.reset();
  if (connected_) report(onClose_);
  connected_ = false;
}

NetRequest& ClientSocket::getRequest() {
  request_.clear();
  return request_;
}

NetResponse& ClientSocket::sendRequest(const std::function<void()>& onSent) {
  const std::string_view bytes = request_.getByteBuffer().view();
  answer_.clear();
  if (!connected_ || bytes.empty()) return answer_;
  if (!socket_->send(bytes.data(), static_cast<int>(bytes.size()), steadyMs() + kSilenceMs)) {
    report(onError_);
    close();
    return answer_;
  }
  if (onSent) onSent();
  if (!receiveAnswer()) {
    close();
    answer_.clear();
  }
  return answer_;
}

// Reads no further than the end of the answer.
bool ClientSocket::receiveAnswer() {
  std::array<char, 4096> buffer;
  while (!answer_.isComplete()) {
    if (!socket_ || !socket_->waitReadable(kSilenceMs)) return false;
    const int room = std::min(answer_.getRemainingSize(), static_cast<int>(buffer.size()));
    const int n = socket_->receive(buffer.data(), room);
    if (n < 0) report(onError_);
    if (n < 0 || (n > 0 && !answer_.putBytes(buffer.data(), n))) return false;
  }
  return true;
}
