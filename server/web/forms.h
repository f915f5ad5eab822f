#pragma once

// The bodies that the game posts: signed requests, data with a code of its own, log lines.
#include <string>
#include <string_view>

#include "base/json.h"

namespace server {

struct WebForm {
  enum class Kind { Signed, Data, Log, Plain } kind = Kind::Signed;
  jsonw::Document json{};  // the request; null when it is none
  bool genuine = false;    // the signature fits
  std::string signature{};
};

// `signs`: the members that a data form must have signed.
WebForm readForm(std::string_view body, std::string_view signs, std::string_view key);

// What the client looks for in an answer, and the answer.
std::string webBody(const std::string& json);

}  // namespace server
