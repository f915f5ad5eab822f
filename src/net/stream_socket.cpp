#include "net/stream_socket.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>

#include "engine/app/haste.h"

namespace net {
namespace {

constexpr int kSliceMs = 100;  // how soon a wait notices that nobody wants its result any more

int waitFor(int fd, short events, int64_t ms) {
  pollfd p{fd, events, 0};
  return poll(&p, 1, static_cast<int>(std::max<int64_t>(ms, 0)));
}

}  // namespace

int64_t steadyMs() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count() + engine::hastenedMs();
}

StreamSocket::~StreamSocket() {
  if (fd_ >= 0) ::close(fd_);
}

bool StreamSocket::setOption(int level, int name, int value) {
  return setsockopt(fd_, level, name, &value, sizeof value) == 0;
}

bool StreamSocket::setNonBlocking() {
  const int flags = fcntl(fd_, F_GETFL);
  return flags >= 0 && fcntl(fd_, F_SETFL, flags | O_NONBLOCK) == 0;
}

int StreamSocket::connect(const sockaddr* address, socklen_t length, int timeoutMs,
                          const std::function<bool()>& wanted) {
  if (!setNonBlocking()) return errno;
  if (::connect(fd_, address, length) == 0) return 0;
  if (errno != EINPROGRESS) return errno;
  const int64_t deadline = steadyMs() + timeoutMs;
  for (int ready = 0; ready <= 0;) {
    const int64_t left = deadline - steadyMs();
    if (left <= 0) return ETIMEDOUT;
    if (!wanted()) return ECANCELED;
    ready = waitFor(fd_, POLLOUT, std::min<int64_t>(left, kSliceMs));
    if (ready < 0 && errno != EINTR) return errno;
  }
  int pending = 0;
  socklen_t size = sizeof pending;
  if (getsockopt(fd_, SOL_SOCKET, SO_ERROR, &pending, &size) != 0) return errno;
  return pending == 0 ? 0 : 10000 + pending;
}

int StreamSocket::receive(char* to, int room) {
  const ssize_t n = recv(fd_, to, static_cast<size_t>(room), MSG_DONTWAIT);
  if (n > 0) return static_cast<int>(n);
  return n < 0 && (errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR) ? 0 : -1;
}

bool StreamSocket::send(const char* data, int size, int64_t deadline) {
  while (size > 0) {
    const ssize_t n = ::send(fd_, data, static_cast<size_t>(size), MSG_NOSIGNAL | MSG_DONTWAIT);
    if (n < 0 && errno != EAGAIN && errno != EWOULDBLOCK && errno != EINTR) return false;
    if (n > 0) {
      data += n;
      size -= static_cast<int>(n);
    }
    const int64_t left = deadline - steadyMs();
    if (size > 0 && left <= 0) return false;
    if (n < 0) waitFor(fd_, POLLOUT, left);
  }
  return true;
}

bool StreamSocket::waitReadable(int timeoutMs) {
  const int ready = waitFor(fd_, POLLIN | POLLPRI, timeoutMs);
  return ready > 0 || (ready < 0 && errno != EINTR);
}

}  // namespace net
