#pragma once

// The members of a JSON request as they are written at the call: {{"kind", kind}, {"bet", bet}}.
#include <initializer_list>

#include "session/web_facts.h"

struct Member {
  const char* name;
  WebFact value;  // unknown: the member is left out
};

inline void addMembers(jsonw::Document& json, std::initializer_list<Member> members) {
  auto& a = json.GetAllocator();
  for (const Member& m : members) {
    if (m.value.known()) json.AddMember(jsonw::Value(m.name, a), m.value.json(a), a);
  }
}
