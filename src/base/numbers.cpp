/*
 * Turns amounts into display text, with commas or shortened to a letter, and reads numbers from
 * text with a fallback for null or unreadable input.
 */
#include "base/numbers.h"

#include <cmath>

#include "engine/core/log.h"

namespace {

struct Short {
  double value = 0;
  char letter = 0;
};

// Divides down to the last letter at most: the largest amounts keep it.
Short shorten(unsigned long long value, std::string_view letters) {
  // 1234567 becomes 1234.567 with the first letter, then 1.234567 with the second.
  Short s{static_cast<double>(value)};
  for (const char letter : letters) {
    if (s.value < 1000) break;
    s = {s.value / 1000, letter};
  }
  return s;
}

std::string withLetter(const Short& s, const char* format) {
  return engine::strf(format, s.value, s.letter);
}

}  // namespace

std::string getCurrencyString(unsigned long long value, const char* prefix) {
  std::string text = std::to_string(value);
  // Signed, because `at` can fall below 0: 1234567 gets commas at 4 and 1, then -2 ends the loop.
  for (int at = static_cast<int>(text.size()) - 3; at > 0; at -= 3) text.insert(static_cast<size_t>(at), 1, ',');
  return prefix ? prefix + text : text;
}

std::string getShortString(unsigned long long value, const char* format) {
  if (value < 1000) return std::to_string(value);
  const Short s = shorten(value, "KMGTP");
  // 5000 gives "5K" and 1500 "1.50K". The caller's format is used for fractions alone and must
  // take a double, then a char.
  if (std::trunc(s.value) == s.value) return withLetter(s, "%.0f%c");
  return withLetter(s, format ? format : "%.2f%c");
}

std::string getShortCanvasString(unsigned long long value, const char* format) {
  if (value < 1000) return std::to_string(value);
  const Short s = shorten(value, "KMBTZ");
  // 1.1 - 1 is slightly more than 0.1 as a double but below 0.1f, so 1100 still gives "1K".
  if (s.value > 99 || s.value - std::trunc(s.value) <= 0.1f) return withLetter(s, "%.0f%c");
  return withLetter(s, format ? format : "%.2f%c");
}

int getInt(const char* text) {
  return text ? scanNumber<int>(text).value_or(-1) : -1;
}
long long convertLongLong(const char* text) {
  return text ? scanNumber<long long>(text).value_or(0) : 0;
}
long long convertLongLong(const std::string& text) {
  return scanNumber<long long>(text).value_or(0);
}
