#pragma once

// Answers as JSON texts, written the way they read: object({{"login", "success"}, {"coin", 5}}).
#include <charconv>
#include <concepts>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace server {

// One value, already serialised.
class Json {
 public:
  template <std::integral Number>
  Json(Number n) {
    if constexpr (std::same_as<Number, bool>) {
      text_ = n ? "true" : "false";
    } else {
      char digits[24];
      text_.assign(digits, std::to_chars(digits, digits + sizeof digits, n).ptr);
    }
  }
  Json(std::string_view text);
  Json(const std::string& text) : Json(std::string_view(text)) {}
  Json(const char* text) : Json(std::string_view(text)) {}
  template <class Value>
  Json(const std::vector<Value>& list) : text_("[") {
    for (const Value& v : list) text_ += Json(v).text_ + ',';
    if (text_.back() == ',') text_.pop_back();
    text_ += ']';
  }
  static Json raw(std::string text);  // JSON made elsewhere

  // To an object; the caller minds that a name comes once.
  Json& add(std::string_view name, const Json& value);
  const std::string& text() const { return text_; }

 private:
  Json() = default;
  std::string text_;
};

Json object(std::initializer_list<std::pair<std::string_view, Json>> members = {});

}  // namespace server
