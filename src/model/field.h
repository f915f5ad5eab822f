#pragma once

// Plain values of the models, one line each: type, member, getter, setter, first value. `FIELD` can be set from
// outside, `SHOWN` only by its class.
#include <type_traits>
#include <utility>

namespace field {
template <class T>
using Out = std::conditional_t<std::is_scalar_v<T>, T, const T&>;
}

#define SHOWN(type, member, getter, initial) \
 protected:                                  \
  type member = initial;                     \
                                             \
 public:                                     \
  field::Out<type> getter() const {          \
    return member;                           \
  }                                          \
  static_assert(true)

#define FIELD(type, member, getter, setter, initial) \
  SHOWN(type, member, getter, initial);              \
  void setter(type value) {                          \
    member = std::move(value);                       \
  }                                                  \
  static_assert(true)
