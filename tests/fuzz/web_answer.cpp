// Answers of the web server: whatever stands there, a document comes out that can be written and read again.
#include "net/web_answer.h"

#include <cstdlib>
#include <string>

namespace {

int deepest(const jsonw::Value& v) {
  int below = 0;
  if (v.IsObject()) {
    for (const auto& m : v.GetObject()) below = std::max(below, deepest(m.value));
  } else if (v.IsArray()) {
    for (const auto& e : v.GetArray()) below = std::max(below, deepest(e));
  }
  return below + 1;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const std::string_view text(reinterpret_cast<const char*>(data), size);
  jsonw::Document json, body, again;
  net::readWebJson(text, json);
  if (deepest(json) > 5000) std::abort();
  net::readWebAnswer(text, body);
  const std::string written = jsonw::toJsonString(json);
  net::readWebJson(written, again);
  if (!json.IsNull() && !json.HasParseError() && again.GetType() != json.GetType() && deepest(json) < 400) std::abort();
  return 0;
}
