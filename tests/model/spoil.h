#pragma once

// An answer in which one value after the other has become something else.
#include "tests/model/model_fixture.h"

// `attempt` is told what was changed: "/profile/coin = -5".
template <class Try>
void spoil(jsonw::Value& value, jsonw::Document& doc, const std::string& path, const Try& attempt) {
  for (const char* odd : {"null", "[]", "{}", "true", "-5", "12.5", "1e300", "\"\"", "\"-5\"", "[[{}]]",
                          "99999999999999999999", R"({"jsonUser":{},"skulist":[[]],"config":5})"}) {
    jsonw::Value other(json(odd == std::string("null") ? "[null]" : odd), doc.GetAllocator());
    if (odd == std::string("null")) other.SetNull();
    value.Swap(other);
    attempt(path + " = " + odd);
    value.Swap(other);
  }
  if (value.IsObject()) {
    for (auto& m : value.GetObject()) spoil(m.value, doc, path + "/" + m.name.GetString(), attempt);
  } else if (value.IsArray()) {
    for (auto& element : value.GetArray()) spoil(element, doc, path + "/", attempt);
  }
}
