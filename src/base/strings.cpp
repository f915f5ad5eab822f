#include "base/strings.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "base/cipher.h"

namespace {

constexpr char kBlanks[] = " \t\n\v\f\r";

bool isPlain(char c) {
  return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

void fill(char* out, int outSize, std::string_view bytes) {
  std::fill_n(std::copy(bytes.begin(), bytes.end(), out), static_cast<size_t>(outSize) - bytes.size(), '\0');
}

}  // namespace

std::string& ltrim(std::string& text) {
  return text.erase(0, text.find_first_not_of(kBlanks));
}
std::string& rtrim(std::string& text) {
  return text.erase(text.find_last_not_of(kBlanks) + 1);
}
std::string& trim(std::string& text) {
  return ltrim(rtrim(text));
}

bool startWith(const std::string& prefix, const std::string& text) {
  return !prefix.empty() && text.starts_with(prefix);
}

bool startWith(const char* prefix, const char* text) {
  return prefix && text && std::string_view(text).starts_with(prefix);
}

void replaceStr(std::string& text, const std::string& from, const std::string& to) {
  if (from.empty()) return;
  for (size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size()) {
    text.replace(at, from.size(), to);
  }
}

void splitString(const std::string& text, std::vector<std::string>& pieces, char delimiter) {
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find(delimiter, at), text.size());
    pieces.push_back(text.substr(at, end - at));
    at = end + 1;
  }
}

std::string UriEncode(const std::string& text) {
  std::string out;
  for (const char c : text) {
    if (isPlain(c)) {
      out += c;
      continue;
    }
    std::string hex = base::toHex({&c, 1});
    for (char& digit : hex) digit = digit >= 'a' ? static_cast<char>(digit - 'a' + 'A') : digit;
    out += '%' + hex;
  }
  return out;
}

std::string UriDecode(const std::string& text) {
  std::string out;
  for (size_t i = 0; i < text.size(); ++i) {
    const auto byte = text[i] == '%' && i + 2 < text.size() ? base::fromHex(text.substr(i + 1, 2)) : std::nullopt;
    if (byte) i += 2;
    out += byte ? byte->front() : text[i] == '+' ? ' ' : text[i];
  }
  return out;
}

bool hex2bin(const char* hex, char* out, int outSize) {
  if (!hex || !out || outSize < 0 || static_cast<size_t>(outSize) < (std::strlen(hex) + 1) / 2) return false;
  const auto bytes = base::fromHex(hex);
  if (bytes) fill(out, outSize, *bytes);
  return bytes.has_value();
}

bool bin2hex(const char* data, int length, char* out, int outSize) {
  if (!data || !out || length < 0 || outSize < int64_t{length} * 2 + 1) return false;
  fill(out, outSize, base::toHex({data, static_cast<size_t>(length)}));
  return true;
}
