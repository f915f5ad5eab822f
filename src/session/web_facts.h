#pragma once

// What a member of a web request can be, and what the game knows by itself: the player, the device, the time.
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "base/json.h"

// Nothing (the member is left out), a text, a number, or any JSON value that outlives the call.
struct WebFact : std::variant<std::monostate, std::string, int64_t, uint64_t, const jsonw::Value*> {
  using variant::variant;
  WebFact(jsonw::Text text) : variant(std::string(text)) {}

  jsonw::Value json(jsonw::Allocator& a) const;
  std::string text() const;  // as it is signed
  bool known() const { return index() != 0; }
};

// By the member's name; null: no such fact.
std::optional<WebFact> webFact(std::string_view name);

std::string localTimeText(const char* format);
