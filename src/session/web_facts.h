#pragma once

// What a member of a web request can be, and what the game knows by itself: the player, the device, the time.
#include <cstdint>
#include <string>
#include <string_view>

#include "base/json.h"

class WebFact {
 public:
  WebFact() = default;  // not known: the member is left out
  WebFact(jsonw::Text text) : kind_(Text), text_(text) {}
  WebFact(const std::string& text) : kind_(Text), text_(text) {}
  WebFact(const char* text) : WebFact(jsonw::Text(text)) {}
  WebFact(int n) : WebFact(int64_t{n}) {}
  WebFact(int64_t n) : kind_(Number), text_(std::to_string(n)), number_(static_cast<uint64_t>(n)) {}
  WebFact(long long n) : WebFact(int64_t{n}) {}
  WebFact(uint64_t n) : kind_(Natural), text_(std::to_string(n)), number_(n) {}
  WebFact(const jsonw::Value* any) : kind_(Json), json_(any) {}  // outlives the request's building

  bool known() const { return kind_ != None; }
  const std::string& text() const { return text_; }  // as it is signed
  jsonw::Value json(jsonw::Allocator& a) const;

 private:
  enum { None, Text, Number, Natural, Json } kind_ = None;
  std::string text_{};
  uint64_t number_ = 0;
  const jsonw::Value* json_ = nullptr;
};

bool isWebFact(std::string_view name);
WebFact webFact(std::string_view name);  // by the member's name

std::string localTimeText(const char* format);
