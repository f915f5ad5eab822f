#pragma once

// The JSON of one web request, put together from its row and the builder's arguments.
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "session/web_facts.h"
#include "session/web_rows.h"

class WebBody {
 public:
  WebBody() { jsonw::setObject(json_); }
  // Bodies that do not start empty. What the device says of itself stays, what an app link says gives way to the
  // request's own members.
  static WebBody over(const std::string& deviceJson);
  static WebBody over(const std::map<std::string, std::string>& appLink);

  // Null when something needed is missing.
  const jsonw::Document* fill(const WebRow& row, std::initializer_list<WebFact> arguments);

 private:
  bool read(const WebRow& row, const WebFact*& argument, const WebFact* end);
  void stamp(const WebRow& row);
  std::string code(std::string_view words, const WebFact* argument, const WebFact* end) const;

  struct Member {
    std::string name{};
    WebFact value{};
  };
  std::vector<Member> members_;
  jsonw::Document json_;
  bool gives_ = false;  // what is there gives way
};
