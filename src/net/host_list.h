#pragma once

// The addresses of the game server and whose turn it is: after each failed attempt the next port, after the last port
// the next host.
#include <functional>
#include <string>
#include <vector>

namespace net {

// IPv4 addresses of a name as dotted text, in the system's order; empty when it is unknown.
std::vector<std::string> hostnameToIp(const std::string& name);

class HostList {
 public:
  using Lookup = std::function<std::vector<std::string>(const std::string&)>;

  // Names or addresses joined by "|". A text that differs from the last one starts over with its first host.
  void setHosts(const std::string& text, const Lookup& lookup = hostnameToIp);
  void setPorts(std::vector<int> ports) { ports_ = std::move(ports); }
  const std::vector<std::string>& hosts() const { return hosts_; }

  struct Server {
    std::string host;
    int port = 0;
  };
  Server current() const { return {hosts_[host_], ports_[port_]}; }  // once there are hosts and ports
  void failed();                                                     // the next one's turn

 private:
  std::string text_;
  std::vector<std::string> hosts_;
  std::vector<int> ports_;
  size_t host_ = 0, port_ = 0;
};

}  // namespace net
