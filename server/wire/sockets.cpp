#include "server/wire/sockets.h"

#include <linux/inet_diag.h>
#include <linux/netlink.h>
#include <linux/sock_diag.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>

namespace server {
namespace {

sockaddr_in onThisMachine(int port) {
  sockaddr_in at{};
  at.sin_family = AF_INET;
  at.sin_port = htons(static_cast<uint16_t>(port));
  at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  return at;
}

// The socket at one end of a connection, or one that listens and has no other end. The kernel is asked for that one:
// the list in /proc/net/tcp takes 10 ms and more to read.
struct Holder {
  uid_t user;
  bool open;  // a closed socket belongs to nobody
};
std::optional<Holder> holderOf(const sockaddr_in& end, const sockaddr_in& other = {}) {
  struct {
    nlmsghdr head{sizeof(nlmsghdr) + sizeof(inet_diag_req_v2), SOCK_DIAG_BY_FAMILY, NLM_F_REQUEST, 0, 0};
    inet_diag_req_v2 socket{};
  } question;
  question.socket.sdiag_family = AF_INET;
  question.socket.sdiag_protocol = IPPROTO_TCP;
  question.socket.id = {end.sin_port,
                        other.sin_port,
                        {end.sin_addr.s_addr},
                        {other.sin_addr.s_addr},
                        0,
                        {INET_DIAG_NOCOOKIE, INET_DIAG_NOCOOKIE}};
  const int fd = socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_SOCK_DIAG);
  std::array<char, 1024> answer{};
  const bool asked = send(fd, &question, sizeof question, 0) == sizeof question;
  const ssize_t size = asked ? recv(fd, answer.data(), answer.size(), 0) : -1;
  if (fd >= 0) close(fd);
  nlmsghdr head{};
  inet_diag_msg found{};
  if (size < static_cast<ssize_t>(NLMSG_HDRLEN + sizeof found)) return std::nullopt;
  std::memcpy(&head, answer.data(), sizeof head);
  if (head.nlmsg_type != SOCK_DIAG_BY_FAMILY) return std::nullopt;
  std::memcpy(&found, answer.data() + NLMSG_HDRLEN, sizeof found);
  return Holder{found.idiag_uid, found.idiag_inode != 0};
}

}  // namespace

int listenOn(int& port) {
  const int fd = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  const int on = 1;
  setsockopt(fd, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  sockaddr_in at = onThisMachine(port);
  socklen_t size = sizeof at;
  auto* address = reinterpret_cast<sockaddr*>(&at);
  if (bind(fd, address, size) != 0 || listen(fd, SOMAXCONN) != 0) {
    close(fd);
    return -1;
  }
  getsockname(fd, address, &size);
  port = ntohs(at.sin_port);
  return fd;
}

bool ofOwnUser(const sockaddr& client, int port) {
  sockaddr_in end;
  std::memcpy(&end, &client, sizeof end);
  const sockaddr_in here = onThisMachine(port);
  if (const auto holder = holderOf(end, here)) return holder->open && holder->user == geteuid();
  return !holderOf(here);  // it knows our end: the client has gone
}

bool hungUp(int fd) {
  pollfd p{fd, POLLRDHUP, 0};
  return poll(&p, 1, 0) > 0 && (p.revents & (POLLRDHUP | POLLHUP | POLLERR)) != 0;
}

bool wasReset(int fd) {
  pollfd p{fd, 0, 0};
  return poll(&p, 1, 0) > 0 && (p.revents & POLLERR) != 0;
}

size_t mostConnections() {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  return std::min<size_t>(files.rlim_cur / 4, 2048);
}

}  // namespace server
