#include "session/web_mobile_info_parser.h"

#include "base/game_setting.h"
#include "base/numbers.h"
#include "base/times.h"
#include "model/ads_zones.h"
#include "model/dv_slot_data.h"
#include "model/event_news.h"
#include "model/game_user.h"
#include "model/lobby_model.h"
#include "model/lucky_vault_data.h"
#include "model/product_catalogue.h"
#include "model/vip_info.h"
#include "net/game_web.h"

namespace {

using jsonw::From;
using jsonw::Value;

bool isObject(From value) {
  return value.get() && value.get()->IsObject();
}

template <class Use>
void each(const Value* array, Use use) {
  if (!array) return;
  for (const Value& element : array->GetArray()) use(element);
}

const struct {
  const char* name;
  bool (*read)(From);
  bool object;  // else anything but null
} kSections[] = {
    {"profile", WebMobileInfoParser::parseProfile, true},
    {"jackpot", WebMobileInfoParser::parseJackpot, true},
    {"timebonus", WebMobileInfoParser::parseTimeBonusInfo, true},
    {"inbox", WebMobileInfoParser::parseInboxInfo, true},
    {"vipinfo", WebMobileInfoParser::parseVIPInfo, true},
    {"daily", WebMobileInfoParser::parseDailyInfo, true},
    {"reply", WebMobileInfoParser::parseTTL, true},
    {"bingo", WebMobileInfoParser::pareseBingo, true},
    {"mobile_config", WebMobileInfoParser::parseMobileConfig, true},
    {"slot_list_mobile", WebMobileInfoParser::pareseSlotOpenList, false},
    {"luckyvault", WebMobileInfoParser::pareseLuckyVaultInfo, false},
    {"ad_info", WebMobileInfoParser::parseAdInfo, false},
    {"ad_config", WebMobileInfoParser::parseAdConfig, false},
    {"coinshop_items", WebMobileInfoParser::parseCoinShopItems, false},
    {"gemshop_items", WebMobileInfoParser::parseGemShopItems, false},
};

AdsInfo readAdsInfo(const Value& step, bool sequential) {
  AdsInfo info{.min = jsonw::GetInt(step, "min"), .max = jsonw::GetInt(step, "max")};
  each(jsonw::getArray(step, "multiple"), [&](const Value& n) {
    if (n.IsInt()) info.multiple.push_back(n.GetInt());
  });
  each(jsonw::getArray(step, "times"), [&](const Value& n) {
    if (n.IsInt64()) info.times.push_back(n.GetInt64());
  });
  if (sequential) info.coin = jsonw::GetInt64(step, "coin");
  return info;
}

AdsType readAdsType(const Value& zone) {
  AdsType type{.type = jsonw::GetString(zone, "type"),
               .active = jsonw::GetBool(zone, "active"),
               .resetTime = jsonw::GetInt64(zone, "resetTime"),
               .myCount = jsonw::GetInt(zone, "myCount"),
               .maxCount = jsonw::GetInt(zone, "maxCount"),
               .coin = jsonw::GetInt64(zone, "coin"),
               .remainTime = jsonw::GetInt64(zone, "remainTime"),
               .updateTime = getTimeSec()};
  each(jsonw::getArray(zone, "info"),
       [&](const Value& step) { type.info.push_back(readAdsInfo(step, type.type == "sequential")); });
  return type;
}

}  // namespace

bool WebMobileInfoParser::parse(From answer) {
  if (!isObject(answer) || GameWeb::isHttpError(answer)) return false;
  for (const auto& section : kSections) {
    const Value* value = jsonw::getValue(answer, section.name);
    if (value && (value->IsObject() || !section.object)) section.read(value);
  }
  player().setMvpInfo(jsonw::getValue(answer, "mvpshop_items"), false);  // not there: the offer has ended
  player().setMobileInfo();
  return true;
}

bool WebMobileInfoParser::parseProfile(From value) {
  const Value* users = jsonw::getArray(value, "jsonUser");
  each(users, [](const Value& user) { player().setProfile(user, GameUser::Profile::MobileInfo); });
  return users;
}

bool WebMobileInfoParser::parseJackpot(From value) {
  if (!isObject(value)) return false;
  LobbyModel* lobby = LobbyModel::getInstance();
  for (const auto& machine : value.get()->GetObject()) {
    const int kind = scanNumber<int>(machine.name.GetString()).value_or(-1);
    const uint64_t jackpot = jsonw::amount(jsonw::getString(machine.value, "last_jp")).value_or(0);
    LobbyItem* item = lobby && kind >= 0 && jackpot > 0 ? lobby->getItem(kind) : nullptr;
    if (item) item->setJackpot(jackpot);
  }
  return true;
}

bool WebMobileInfoParser::parseTimeBonusInfo(From value) {
  if (!isObject(value)) return false;
  player().getTimeBonusInfo() = {.kind = jsonw::GetString(value, "kind"),
                                 .every = jsonw::GetInt(value, "every"),
                                 .remain = jsonw::GetInt(value, "remain", -1),
                                 .indx = jsonw::GetInt(value, "indx", -1),
                                 .elap = jsonw::GetInt64(value, "elap"),
                                 .last = jsonw::GetInt64(value, "last"),
                                 .status = jsonw::GetString(value, "status"),
                                 .payCoin = jsonw::amount(value, "paycoin").value_or(0),
                                 .userCoin = jsonw::amount(value, "usercoin").value_or(0),
                                 .nextCoin = jsonw::amount(value, "nextcoin").value_or(0),
                                 .payGem = jsonw::GetInt(value, "paygem"),
                                 .userGem = jsonw::GetInt(value, "usergem"),
                                 .nextGem = jsonw::GetInt(value, "nextgem")};
  player().setTimeBonusTime(getTimeSec(), player().getTimeBonusInfo().remain);
  return true;
}

bool WebMobileInfoParser::parseInboxInfo(From value) {
  if (isObject(value)) player().setInBoxInfo(value);
  return isObject(value);
}

bool WebMobileInfoParser::parseVIPInfo(From value) {
  if (!isObject(value)) return false;
  player().setVIP(jsonw::getObject(value, "vip"), false);
  const Value* deals = jsonw::getValue(value, "deal");
  if (deals && player().getVIP()) player().getVIP()->setDealInfo(deals);
  return true;
}

bool WebMobileInfoParser::parseDailyInfo(From value) {
  if (isObject(value)) player().setDailyInfo(getTimeSec(), value);
  return isObject(value);
}

bool WebMobileInfoParser::parseTTL(From value) {
  const std::string reply = jsonw::GetString(value, "reply");
  if (!reply.empty()) player().addTTLReply(reply);
  return isObject(value);
}

// The version is stored last: as long as one catalogue is missing, the next login asks for both again.
bool WebMobileInfoParser::parseMobileConfig(From value) {
  ProductCatalogue& products = *ProductCatalogue::getInstance();
  if (!products.saveItemInfo(jsonw::getArray(value, "iteminfo"))) return false;
  products.updateItemInfo();
  if (!VIPInfo::saveVIPInfo(jsonw::getArray(value, "vipinfo"))) return false;
  if (VIPInfo* classes = VIPInfo::getInstance()) classes->loadVIPInfo();
  GameSetting::getInstance()->setConfigVersion(player().getConfVer());
  return true;
}

bool WebMobileInfoParser::parseAdConfig(From value) {
  const Value* config = jsonw::getObject(value, "config");
  each(jsonw::getArray(config, "adchannel"), [](const Value& channel) {
    if (channel.IsInt()) AdsZones::addActiveAd(channel.GetInt());
  });
  const Value* zones = jsonw::getArray(config, "adtype");
  if (zones) AdsZones::ClearAdsTypeList();
  each(zones, [](const Value& zone) { AdsZones::addAdsType(readAdsType(zone)); });
  return true;
}

bool WebMobileInfoParser::parseCoinShopItems(From value) {
  return player().setCoinShopItems(value);
}
bool WebMobileInfoParser::parseGemShopItems(From value) {
  return player().setGemShopItems(value);
}

bool WebMobileInfoParser::parseSlotRank(From value) {
  LobbyModel* lobby = LobbyModel::getInstance();
  if (!isObject(value) || !lobby) return false;
  lobby->setSlotRank(value);
  return true;
}

bool WebMobileInfoParser::pareseBingo(From value) {
  if (isObject(value)) EventNews::getInstance()->setBingo(*value.get());
  return isObject(value);
}
bool WebMobileInfoParser::pareseSlotOpenList(From value) {
  DVSlotData::getInstance()->insertSlotListMap(value);
  return true;
}
bool WebMobileInfoParser::pareseLuckyVaultInfo(From value) {
  return LuckyVaultData::getInstance()->setLuckyVaultData(value, true);
}
bool WebMobileInfoParser::parseAdInfo(From value) {
  return player().setAdInfo(value);
}
bool WebMobileInfoParser::parseMvpItems(From value) {
  return player().setMvpInfo(value, false);
}
bool WebMobileInfoParser::parseStepUpItems(From value) {
  return player().setStepUpInfo(value, false);
}
