#include "net/web_answer.h"

#include <openssl/evp.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <string>

#include "base/strings.h"

namespace net {
namespace {

constexpr std::string_view kMark = "signed_request=";
constexpr int kQuotes = 8;  // texts within texts

// By the crypto library: answers are long, and it takes several characters at once. The padding becomes zeros, which
// end the text.
std::string fromBase64(std::string_view text) {
  if (text.size() > INT_MAX) return "";
  std::string out(text.size(), '\0');
  const int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(out.data()),
                                   reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
  out.resize(static_cast<size_t>(std::max(size, 0)));
  return out;
}

void unquote(jsonw::Value& value, jsonw::Allocator& a, int quotes) {
  if (value.IsObject()) {
    for (auto& member : value.GetObject()) unquote(member.value, a, quotes);
  } else if (value.IsArray()) {
    for (jsonw::Value& element : value.GetArray()) unquote(element, a, quotes);
  } else if (value.IsString() && quotes > 0) {
    const std::string_view text(value.GetString(), value.GetStringLength());
    if (!text.starts_with('{') && !text.starts_with('[')) return;
    jsonw::Document inner(&a);
    jsonw::parse(inner, text);
    if (!inner.IsObject() && !inner.IsArray()) return;
    unquote(inner, a, quotes - 1);
    value.Swap(inner);
  } else if (value.IsDouble() && !std::isfinite(value.GetDouble())) {
    value.SetNull();  // the parser lets numbers through that no double can hold
  }
}

// An answer that ends too early. Nothing may close what the server has not closed.
bool isCut(const jsonw::Document& json, std::string_view text) {
  return json.GetParseError() == rapidjson::kParseErrorStringMissQuotationMark || json.GetErrorOffset() >= text.size();
}

// For objects that were quoted without care for the quotes within them.
std::string withoutQuotes(std::string text) {
  constexpr const char* steps[][2] = {{"\\", ""}, {"\"[", "["}, {"]\"", "]"}, {"\"{", "{"}, {"}\"", "}"}};
  for (const auto& [from, to] : steps) replaceStr(text, from, to);
  return text;
}

}  // namespace

bool readWebAnswer(std::string_view body, jsonw::Document& json) {
  const size_t mark = body.find(kMark);
  if (mark == body.npos) return false;
  body.remove_prefix(mark + kMark.size());
  readWebJson(fromBase64(body), json);
  return true;
}

void readWebJson(std::string_view text, jsonw::Document& json) {
  text = text.substr(0, text.find('\0'));
  jsonw::parse(json, text);
  if (json.HasParseError() && !isCut(json, text)) jsonw::parse(json, withoutQuotes(std::string(text)));
  unquote(json, json.GetAllocator(), kQuotes);
}

}  // namespace net
