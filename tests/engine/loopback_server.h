/*
 * Answers requests on a socket of this machine, one connection at a time, on a thread of its own.
 * The constructor returns with the port open, so url can be used at once. For each connection,
 * serve reads a request with receive, passes it to the handler and sends back the text unchanged;
 * answer builds such a text. The handler runs on the server's thread, so what it shares with the
 * test must bear that and outlive the server.
 */
#pragma once

// A web server of one thread for tests: it hands over the bytes of a request and sends back the bytes of the answer.
#include <arpa/inet.h>
#include <netinet/in.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <string_view>
#include <thread>

class LoopbackServer {
 public:
  using Handler = std::function<std::string(const std::string& request)>;  // "": silent until the client gives up

  explicit LoopbackServer(Handler h, const char* host = "127.0.0.1") : handler_(std::move(h)) {
    sockaddr_in a{};
    a.sin_family = AF_INET;
    a.sin_addr.s_addr = inet_addr(host);
    auto* address = reinterpret_cast<sockaddr*>(&a);
    socklen_t size = sizeof a;
    socket_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (bind(socket_, address, size) != 0 || listen(socket_, 16) != 0) std::abort();
    // The port was left at 0, so the system picked a free one. This writes it into a, from where
    // the address below takes it.
    getsockname(socket_, address, &size);
    url_ = std::string("http://") + host + ":" + std::to_string(ntohs(a.sin_port));
    thread_ = std::thread([this] { serve(); });
  }
  ~LoopbackServer() {
    shutdown(socket_, SHUT_RDWR);  // wakes accept
    // The thread must have ended before the socket it uses is closed.
    thread_.join();
    close(socket_);
  }
  LoopbackServer(const LoopbackServer&) = delete;
  LoopbackServer& operator=(const LoopbackServer&) = delete;
  std::string url(const std::string& path = "/") const { return url_ + path; }

  static std::string answer(std::string_view body, std::string_view status = "200 OK", std::string_view headers = {}) {
    return "HTTP/1.1 " + std::string(status) + "\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\nConnection: close\r\n" + std::string(headers) + "\r\n" + std::string(body);
  }

  static std::string receive(int c) {  // one whole message
    std::string text;
    size_t whole = std::string::npos;
    char part[65536];
    while (text.size() < whole) {
      const ssize_t n = recv(c, part, sizeof part, 0);
      // The client left or failed before the message was whole. The empty text keeps the handler
      // from being called.
      if (n <= 0) return "";
      text.append(part, n);
      const size_t head = text.find("\r\n\r\n");
      if (whole != std::string::npos || head == std::string::npos) continue;
      whole = head + 4;
      const size_t length = text.find("Content-Length:");
      // 15 is the length of "Content-Length:". With the head ending at 60 and a length of 5, the
      // message is whole at 60 + 4 + 5 = 69 bytes.
      if (length < head) whole += std::stoul(text.substr(length + 15));
    }
    return text;
  }

 private:
  void serve() {
    for (int c; (c = accept(socket_, nullptr, nullptr)) >= 0; close(c)) {
      const std::string request = receive(c);
      const std::string text = request.empty() ? "" : handler_(request);
      for (size_t at = 0; at < text.size();) {
        // Without MSG_NOSIGNAL, a client that has hung up would end the whole process with
        // SIGPIPE.
        const ssize_t n = send(c, text.data() + at, text.size() - at, MSG_NOSIGNAL);
        if (n <= 0) break;
        at += n;
      }
      if (!text.empty()) shutdown(c, SHUT_WR);
      // Reads on until the client closes. Closing with unread bytes could reset the connection and
      // lose the answer; for a silent reply this is the wait itself.
      for (char rest[4096]; recv(c, rest, sizeof rest, 0) > 0;) {
      }
    }
  }

  Handler handler_;
  int socket_ = -1;
  std::string url_;
  std::thread thread_;
};
