#pragma once

// Members of an answer, written to a value only when they are there: what is missing keeps the old figure.
#include <string>

#include "base/json.h"
#include "base/numbers.h"

namespace take {

// A JSON integer that fits.
template <class T>
bool integer(jsonw::From object, jsonw::Text name, T& to) {
  const jsonw::Value* v = jsonw::getValue(object, name);
  if (!v || !v->template Is<T>()) return false;
  to = v->template Get<T>();
  return true;
}

// The number at the start of a text.
template <class T>
bool digits(jsonw::From object, jsonw::Text name, T& to) {
  const auto number = scanNumber<T>(jsonw::GetString(object, name));
  if (number) to = *number;
  return number.has_value();
}

template <class T>
bool number(jsonw::From object, jsonw::Text name, T& to) {
  return integer(object, name, to) || digits(object, name, to);
}

inline bool text(jsonw::From object, jsonw::Text name, std::string& to) {
  if (!jsonw::getString(object, name)) return false;
  to = jsonw::GetString(object, name);
  return true;
}

}  // namespace take
