#pragma once

// A web request and its answer, without the HTTP around them.
#include <map>
#include <string>

#include "server/debug/faults.h"

namespace server {

struct WebRequest {
  std::string method = "POST", path{};         // decoded, without the query
  std::map<std::string, std::string> query{};  // decoded
  std::string body{};                          // as it came: nothing in it is URL-encoded
  std::string host{}, origin{};                // the headers of these names
};

struct WebAnswer {
  int status = 200;
  std::string body{};
  std::string type = "text/plain";
  Delivery delivery{};
  // What else the program has to do: a fault that concerns the listeners.
  enum class Order { None, DropAll, Refuse, Accept } order = Order::None;
  int refuseMs = 0;    // 0: until told otherwise
  std::string file{};  // sent from the disk in place of `body`
  uint64_t close = 0;  // the link to the game socket that ends with this request; 0: none
};

}  // namespace server
