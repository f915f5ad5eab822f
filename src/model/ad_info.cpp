#include "model/ad_info.h"

bool AdInfo::parse(jsonw::From value) {
  if (!value.get() || !value.get()->IsObject()) return false;
  clear();
  enable = jsonw::GetBool(value, "enable");
  max = jsonw::GetInt(value, "max");
  cur = jsonw::GetInt(value, "cur");
  remain = jsonw::GetInt(value, "remain");
  next = jsonw::GetInt64(value, "next");
  rewardGem = jsonw::GetInt64(value, "reward_gem");
  rewardCoin = jsonw::GetInt64(value, "reward_coin");
  if (const jsonw::Value* kinds = jsonw::getArray(value, "store")) {
    for (const jsonw::Value& kind : kinds->GetArray()) {
      if (kind.IsObject()) store.emplace(jsonw::GetInt(kind, "ad_type"), jsonw::GetInt(kind, "onoff"));
    }
  }
  return true;
}
