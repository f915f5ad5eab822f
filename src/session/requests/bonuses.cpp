// Web requests: daily rewards and bonuses.
#include "engine/core/event.h"
#include "session/requests/topic.h"

using namespace requests;

namespace {

constexpr WebRow kRows[] = {
    {"requestDailyInfo", "/user/daily.php", "dailyinfo", Data, "req=dailyinfo userid ts code device_type",
     "req userid ts"},
    {"requestLuckBonus", "/user/daily.php", "luckyslot", Data, "req=luckyslot userid ts kind:2 code device_type",
     "req userid ts kind"},
    {"requestDailySpin", "/user/daily.php", "dailyspin", Data,
     "req=dailyspin userid ts code kind:2 friends? active? payid? device_type",
     "req userid ts kind friends active payid"},
    {"requestDailySpin2", "/user/dailyspin2.php", "dailyspin", Signed,
     "req=dailyspin userid! ts kind:2 friends? payid? device_type"},
    {"requestDailySpinPay", "/user/dailyspinpay.php", "dailyspinpay", Signed,
     "req=dailyspin userid! ts payid? device_type"},
    {"requestDailyStamp", "/user/daily.php", "dailystamp", Data,
     "req=dailystamp userid ts stamp? kind:2 code device_type", "req userid ts stamp kind"},
    {"request2xChance", "/user/daily.php", "2xchance", Data, "req=2xchance userid ts shareid? otp? code device_type",
     "req userid ts shareid otp"},
    {"request2xChance2", "/user/dailyspin2.php", "2xchance", Signed,
     "req=2xchance userid! ts shareid? otp? device_type"},
    {"requestDailyBonus", "/user/dailybonus_v2.php", "dailyBonus", Signed,
     "userid proto=dailybonus kind=timetoevent ts device_type"},
    {"requestDailyBonusClick", "/user/dailybonus_v2.php", "dailyBonusClick", Signed,
     "userid proto=dailybonus kind=clicktoevent ts device_type"},
    {"reqeustFiveClick", "/user/clicker.php", Caller, Signed,
     "proto=user.clicker userid kind? descript? ts device_type bonus? click_key?!"},
    {"requestTimeBonus", "/user/timebonus.php", Caller, Signed, "proto=timebonus userid! ts kind? device_type"},
    {"requestTimeBonusGem", "/user/timebonus_v2.php", Caller, Signed,
     "proto=timebonus userid! ts kind? device_type vip_class! level"},
    {"reqeustMobileBonus", "/user/mobilebonus.php", "mobileBonusEvent", Signed,
     "proto=mobilebonus userid! kind? device_type ts"},
    {"requestLuckyBall", "/user/luckyball.php", "luckyball", Data, "userid kind=luckyball diamond? ts code device_type",
     "userid kind diamond ts"},
    {"requestLuckyBall2", "/user/luckyball2.php", "luckyball", Signed,
     "ts userid! kind=scratch gem? device_type level vip_class"},
    {"requestLuckyVaultCheck", "/event/luckyvault/luckyvault.php", "luckyvault_check", Signed,
     "proto=luckyvault userid! kind? bet? device_type level vip_class ts"},
    {"requestLuckyVAultClaim", "/event/luckyvault/claim.php", Caller, Signed,
     "proto=luckyvault userid! kind? vault_no? device_type level vip_class ts"},
};
constexpr Topic post{kRows};

Text payIdOf(Text payId) {
  return payId.null() ? "0" : payId;
}

const char* kindOf(bool timeToEvent) {
  return timeToEvent ? "timetoevent" : "clickevent";
}

}  // namespace

bool WebRequest::requestDailyInfo() {
  return post(__func__, nullptr, {});
}
bool WebRequest::requestLuckBonus() {
  return post(__func__, nullptr, {});
}
bool WebRequest::requestDailySpin(int friends, int active, Text payId) {
  return post(__func__, nullptr, {std::to_string(friends), std::to_string(active), payIdOf(payId)});
}
bool WebRequest::requestDailySpin2(int friends, Text payId) {
  return post(__func__, nullptr, {friends, payIdOf(payId)});
}
bool WebRequest::requestDailySpinPay(Text payId) {
  return post(__func__, nullptr, {payIdOf(payId)});
}
bool WebRequest::requestDailyStamp() {
  return post(__func__, nullptr, {localTimeText("%Y%m%d%X")});
}
bool WebRequest::request2xChance(int shareId, Text otp) {
  return post(__func__, nullptr, {shareId, otp});
}
bool WebRequest::request2xChance2(int shareId, Text otp) {
  return post(__func__, nullptr, {shareId, otp});
}
bool WebRequest::requestDailyBonus() {
  return post(__func__, nullptr, {});
}
bool WebRequest::requestDailyBonusClick() {
  if (!post(__func__, nullptr, {})) return false;
  engine::raise(kWaiting);
  return true;
}

bool WebRequest::reqeustFiveClick(Text kind, Text descript, Text clickText, Text tag, Text bonus) {
  if (clickText.empty()) return false;
  return post(__func__, tag,
              {kind, descript, bonus.empty() ? kLeaveOut : WebFact(bonus), signedWith(std::string(clickText))});
}
bool WebRequest::requestTimeBonus(bool timeToEvent, Text tag) {
  return post(__func__, tag, {kindOf(timeToEvent)});
}
bool WebRequest::requestTimeBonusGem(bool timeToEvent, Text tag) {
  return post(__func__, tag, {kindOf(timeToEvent)});
}
bool WebRequest::reqeustMobileBonus(Text tag, int kind) {
  return post(__func__, tag, {kind});
}
bool WebRequest::requestLuckyBall(Text diamond) {
  return post(__func__, nullptr, {diamond});
}
bool WebRequest::requestLuckyBall2(int gem, Text tag) {
  return post(__func__, tag, {gem});
}
bool WebRequest::requestLuckyVaultCheck(int kind, int64_t bet) {
  return post(__func__, nullptr, {kind, natural(bet)});
}
bool WebRequest::requestLuckyVAultClaim(int kind, int vaultNo, Text tag) {
  return post(__func__, tag, {kind, vaultNo});
}
