#include "net/host_list.h"

#include <arpa/inet.h>
#include <netdb.h>

#include "base/strings.h"

namespace net {

std::vector<std::string> hostnameToIp(const std::string& name) {
  addrinfo hints{};
  hints.ai_family = AF_INET;
  hints.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  std::vector<std::string> addresses;
  if (getaddrinfo(name.c_str(), nullptr, &hints, &found) != 0) return addresses;
  for (const addrinfo* a = found; a; a = a->ai_next) {
    char text[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(a->ai_addr)->sin_addr, text, sizeof text);
    addresses.emplace_back(text);
  }
  freeaddrinfo(found);
  return addresses;
}

void HostList::setHosts(const std::string& text, const Lookup& lookup) {
  if (text == text_) return;
  text_ = text;
  hosts_.clear();
  host_ = port_ = 0;
  std::vector<std::string> names;
  splitString(text, names, '|');
  for (const std::string& name : names) {
    if (name.empty()) continue;
    const std::vector<std::string> addresses = lookup(name);
    hosts_.insert(hosts_.end(), addresses.begin(), addresses.end());
    if (addresses.empty()) hosts_.push_back(name);  // unknown now, perhaps not at its turn
  }
}

void HostList::failed() {
  port_ = (port_ + 1) % ports_.size();
  if (port_ == 0) host_ = (host_ + 1) % hosts_.size();
}

}  // namespace net
