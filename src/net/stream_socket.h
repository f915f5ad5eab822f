#pragma once

// One TCP socket. It is closed when its last owner lets go, so no thread uses a number that has become somebody else's.
#include <sys/socket.h>

#include <cstdint>
#include <functional>

namespace net {

int64_t steadyMs();  // for time-outs; never jumps

class StreamSocket {
 public:
  explicit StreamSocket(int family) : fd_(::socket(family, SOCK_STREAM | SOCK_CLOEXEC, 0)) {}
  ~StreamSocket();
  StreamSocket(const StreamSocket&) = delete;
  StreamSocket& operator=(const StreamSocket&) = delete;
  int fd() const { return fd_; }  // -1 when it could not be opened
  bool setOption(int level, int name, int value);
  bool setNonBlocking();

  // 0, or why it failed: the system's error number, or 10,000 plus the socket's own pending error.
  int connect(const sockaddr* address, socklen_t length, int timeoutMs, const std::function<bool()>& wanted);
  // Without blocking: the bytes read, 0 when none are there, -1 at the end of the stream or after an error.
  int receive(char* to, int room);
  // Waits for a slow reader, but not beyond the time given. Never raises a signal.
  bool send(const char* data, int size, int64_t deadline);
  bool waitReadable(int timeoutMs);                // also true when the stream has ended or failed
  void shutdown() { ::shutdown(fd_, SHUT_RDWR); }  // wakes whoever waits on it; any thread

 private:
  const int fd_;
};

}  // namespace net
