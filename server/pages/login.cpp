// Signing in, and who the player is.
#include "server/data/sign_ins.h"
#include "server/debug/switches.h"
#include "server/pages/notices.h"
#include "server/pages/social.h"
#include "server/pages/store.h"
#include "server/pages/support.h"

namespace server {
namespace {

constexpr size_t kLongestName = 100, kLongestDevice = 200;  // bytes

std::string shortened(std::string text, size_t most) {
  if (text.size() <= most) return text;
  while (most > 0 && (text[most] & 0xC0) == 0x80) --most;  // never half a character
  return text.substr(0, most);
}

const Interruption kBonuses{"bonuses"};  // a new player's first ones are ready at once
const Interruption kTutorial{"tutorial"};

int64_t first(const WebCall& c, const char* bonus) {
  return jsonw::GetInt64(c.rules(bonus), kBonuses.allowed(c.core) ? "first" : "every");
}

Json login(WebCall& c) {
  if (const auto notice = maintenanceNotice(c)) return *notice;
  Visitor v{c.text("userid"), c.text("device_id"), c.text("firstname")};
  v.social = jsonw::GetInt(c.request, "kind", 2) == 0;
  if (v.social && !c.text("name").empty()) v.name = c.text("name");
  v.name = shortened(v.name, kLongestName);
  v.vouched = c.text("accessToken") == "fb-" + v.id;  // the stand-in of the social service has no better proof
  const bool madeUp = v.social && isNeighbour(c.number("userid"));
  const bool device = !v.device.empty() && v.device.size() <= kLongestDevice;
  std::optional<Account> a;
  if (device && !madeUp) {
    mergeGuest(c, v);
    a = c.core.accounts.welcome(v, c.core.now(), first(c, "bonus"), first(c, "wheel"));
  }
  if (!a) {
    c.core.log("refused web login of user " + printable(v.id));
    return object({{"login", "refused"}});
  }
  if (!v.name.empty() && v.name != a->name) {
    a->name = v.name;
    c.core.accounts.save(*a);
  }
  c.player = *a;
  if (const auto notice = updateNotice(c)) return *notice;
  sign_ins::begin(c.core.database, *a);

  Json answer = object({{"login", "success"},
                        {"token", c.core.accounts.newToken(*a)},
                        {"sess_host", c.core.config.socket.hosts},
                        {"etcinfo", object({{"timestamp", c.core.now()}, {"firstPurchase", firstPurchaseLeft(c)}})},
                        {"vip", object({{"jsonUser", std::vector{vipOf(c)}}})},
                        {"profile", profileOf(*a)},
                        {"dailyinfo", dailyOf(c)},
                        {"inboxinfo", inboxOf(c)}});
  if (!a->social) answer.add("userkey", std::to_string(a->id));
  if (const std::string text = supportReply(c); !text.empty()) answer.add("ttl_replymsg", text);
  bool tutorial = false;
  for (const Machine& m : c.core.data.machines()) tutorial |= m.tutorial && m.file;
  if (tutorial && kTutorial.allowed(c.core) && !c.play.hasPlayed(*a)) answer.add("enter", "init").add("m_tutorial", 1);
  Section::addAll(Section::Login, c, answer);
  return answer;
}

Json profile(WebCall& c) {
  return profileOf(c.player);
}

Json vipInfo(WebCall& c) {
  return vipOf(c);
}

const Pages kPages{
    {"/DVMobile.php", login, WebPage::Anybody},
    {"/user/profile.php", profile},
    {"/vip/vipinfo2.php", vipInfo},
};

}  // namespace

Json profileOf(const Account& a) {
  const Json user = object({{"userid", std::to_string(a.id)},
                            {"nicname", a.name},
                            {"firstname", a.name},
                            {"coin", std::to_string(a.coin)},
                            {"cash", std::to_string(a.cash)},
                            {"level", a.level},
                            {"xp", a.xp},
                            {"payment", std::to_string(a.payments)},
                            {"kind", a.social ? 0 : 2},
                            {"gem", a.gem}});
  return object({{"jsonUser", std::vector{user}}});
}

Json vipOf(const WebCall& c) {
  const jsonw::Value& own = c.core.data.vipClass(c.player.vipClass);
  const jsonw::Value *next = nullptr, *after = nullptr;
  for (const auto& entry : c.core.data.vipClasses().GetArray()) {
    if (jsonw::GetInt(entry, "vip_class") <= c.player.vipClass) continue;
    if (next && !after) after = &entry;
    if (!next) next = &entry;
  }
  const auto missing = [&](const jsonw::Value* target) {
    return target ? std::max<int64_t>(0, jsonw::GetInt64(target, "vip_point") - c.player.vipPoint) : 0;
  };
  Json vip = object({{"vip_class", c.player.vipClass},
                     {"vip_point", c.player.vipPoint},
                     {"now", c.core.now()},
                     {"startdt", ""},
                     {"enddt", ""},
                     {"next1_vip_class", jsonw::GetInt(next, "vip_class", c.player.vipClass)},
                     {"next2_vip_class", jsonw::GetInt(after, "vip_class", c.player.vipClass)},
                     {"remain1_vip_point", missing(next)},
                     {"remain2_vip_point", missing(after)},
                     {"next_vip_status", jsonw::GetInt(next, "vip_class", c.player.vipClass)},
                     {"vip_point_m0", c.player.vipPoint},
                     {"vip_point_m1", 0},
                     {"vip_point_m2", 0},
                     {"coupon1_use", couponsUsed(c, 1)},
                     {"coupon2_use", couponsUsed(c, 2)},
                     {"reward_use", 0},
                     {"special_offer", 0},
                     {"vvip", 0},
                     {"cardno", ""}});
  for (const char* name : {"coupon1_cnt", "coupon1_per", "coupon2_cnt", "coupon2_per", "status_bonus", "time_bonus",
                           "friend_gift", "gem_reward"}) {
    vip.add(name, jsonw::GetInt64(own, name));
  }
  return vip;
}

}  // namespace server
