#pragma once

// Amounts as players read them, and numbers out of texts.
#include <charconv>
#include <concepts>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

// "1,234,567", behind the prefix when there is one.
std::string getCurrencyString(unsigned long long value, const char* prefix = nullptr);
// "1.23M"; the letters are K M G T P. `format` takes a double and a char and serves values with a fraction.
std::string getShortString(unsigned long long value, const char* format = nullptr);
// Shorter for narrow labels: no decimals above 99 or for fractions up to 0.1. The letters are K M B T Z.
std::string getShortCanvasString(unsigned long long value, const char* format = nullptr);

// The integer at the start of a text: blanks and a sign may lead, what follows is ignored. Null when there is none or
// it does not fit. A negative number wraps in an unsigned type, as printf's counterpart does.
template <std::integral T>
std::optional<T> scanNumber(std::string_view text) {
  const size_t start = text.find_first_not_of(" \t\n\v\f\r");
  if (start == std::string_view::npos) return std::nullopt;
  text.remove_prefix(start);
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  uint64_t size = 0;
  if (std::from_chars(text.data(), text.data() + text.size(), size).ec != std::errc()) return std::nullopt;
  const uint64_t most = static_cast<uint64_t>(std::numeric_limits<T>::max()) + (std::is_signed_v<T> && negative);
  if (size > most) return std::nullopt;
  return static_cast<T>(negative ? 0 - size : size);
}

int getInt(const char* text);                 // -1: no number
long long convertLongLong(const char* text);  // 0: no number
long long convertLongLong(const std::string& text);

// Coins are unsigned: a difference stops at 0.
constexpr uint64_t minusFloor0(uint64_t a, uint64_t b) {
  return a > b ? a - b : 0;
}
