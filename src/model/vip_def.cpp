#include "model/vip_def.h"

#include "model/take.h"

std::unique_ptr<VIPDef> VIPDef::create(jsonw::From definition, bool saved) {
  auto def = std::make_unique<VIPDef>();
  return def->init(definition, saved) ? std::move(def) : nullptr;
}

bool VIPDef::init(jsonw::From definition, bool saved) {
  if (!definition.get() || !definition.get()->IsObject()) return false;
  eachNumber([&](const char* key, auto& number) {
    if (!saved) take::integer(definition, key, number);
    if (saved && jsonw::getString(definition, key) && !take::digits(definition, key, number)) number = 0;
  });
  take::text(definition, "name", name_);
  return true;
}
