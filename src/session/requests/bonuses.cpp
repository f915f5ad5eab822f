// Web requests: daily rewards and bonuses.
#include "engine/core/event.h"
#include "session/requests/topic.h"
#include "session/web_request.h"

using namespace requests;

namespace {

constexpr WebRow kDailyInfo{"/user/daily.php", "dailyinfo", Data, "req=dailyinfo userid ts code device_type",
                            "req userid ts"};
constexpr WebRow kLuckBonus{"/user/daily.php", "luckyslot", Data, "req=luckyslot userid ts kind:2 code device_type",
                            "req userid ts kind"};
constexpr WebRow kDailySpin{"/user/daily.php", WebRequest::kWheelAnswer, Data,
                            "req=dailyspin userid ts code kind:2 friends? active? payid? device_type",
                            "req userid ts kind friends active payid"};
constexpr WebRow kDailySpin2{"/user/dailyspin2.php", WebRequest::kWheelAnswer, Signed,
                             "req=dailyspin userid! ts kind:2 friends? payid? device_type"};
constexpr WebRow kDailySpinPay{"/user/dailyspinpay.php", WebRequest::kPaidWheelAnswer, Signed,
                               "req=dailyspin userid! ts payid? device_type"};
constexpr WebRow kDailyStamp{"/user/daily.php", "dailystamp", Data,
                             "req=dailystamp userid ts stamp? kind:2 code device_type", "req userid ts stamp kind"};
constexpr WebRow k2xChance{"/user/daily.php", WebRequest::kWheelAgainAnswer, Data,
                           "req=2xchance userid ts shareid? otp? code device_type", "req userid ts shareid otp"};
constexpr WebRow k2xChance2{"/user/dailyspin2.php", WebRequest::kWheelAgainAnswer, Signed,
                            "req=2xchance userid! ts shareid? otp? device_type"};
constexpr WebRow kDailyBonus{"/user/dailybonus_v2.php", WebRequest::kDailyBonusAnswer, Signed,
                             "userid proto=dailybonus kind=timetoevent ts device_type"};
constexpr WebRow kDailyBonusClick{"/user/dailybonus_v2.php", WebRequest::kDailyBonusClickAnswer, Signed,
                                  "userid proto=dailybonus kind=clicktoevent ts device_type"};
constexpr WebRow kFiveClick{"/user/clicker.php", Caller, Signed,
                            "proto=user.clicker userid kind? descript? ts device_type bonus? click_key?!"};
constexpr WebRow kTimeBonus{"/user/timebonus.php", Caller, Signed, "proto=timebonus userid! ts kind? device_type"};
constexpr WebRow kTimeBonusGem{"/user/timebonus_v2.php", Caller, Signed,
                               "proto=timebonus userid! ts kind? device_type vip_class! level"};
constexpr WebRow kMobileBonus{"/user/mobilebonus.php", WebRequest::kRatingAnswer, Signed,
                              "proto=mobilebonus userid! kind? device_type ts"};
constexpr WebRow kLuckyBall{"/user/luckyball.php", "luckyball", Data,
                            "userid kind=luckyball diamond? ts code device_type", "userid kind diamond ts"};
constexpr WebRow kLuckyBall2{"/user/luckyball2.php", "luckyball", Signed,
                             "ts userid! kind=scratch gem? device_type level vip_class"};
constexpr WebRow kLuckyVaultCheck{"/event/luckyvault/luckyvault.php", WebRequest::kVaultAnswer, Signed,
                                  "proto=luckyvault userid! kind? bet? device_type level vip_class ts"};
constexpr WebRow kLuckyVAultClaim{"/event/luckyvault/claim.php", Caller, Signed,
                                  "proto=luckyvault userid! kind? vault_no? device_type level vip_class ts"};

Text payIdOf(Text payId) {
  return payId.null() ? "0" : payId;
}

const char* kindOf(bool timeToEvent) {
  return timeToEvent ? "timetoevent" : "clickevent";
}

}  // namespace

bool WebRequest::requestDailyInfo() {
  return post(kDailyInfo, nullptr, {});
}
bool WebRequest::requestLuckBonus() {
  return post(kLuckBonus, nullptr, {});
}
bool WebRequest::requestDailySpin(int friends, int active, Text payId) {
  return post(kDailySpin, nullptr, {std::to_string(friends), std::to_string(active), payIdOf(payId)});
}
bool WebRequest::requestDailySpin2(int friends, Text payId) {
  return post(kDailySpin2, nullptr, {friends, payIdOf(payId)});
}
bool WebRequest::requestDailySpinPay(Text payId) {
  return post(kDailySpinPay, nullptr, {payIdOf(payId)});
}
bool WebRequest::requestDailyStamp() {
  return post(kDailyStamp, nullptr, {localTimeText("%Y%m%d%X")});
}
bool WebRequest::request2xChance(int shareId, Text otp) {
  return post(k2xChance, nullptr, {shareId, otp});
}
bool WebRequest::request2xChance2(int shareId, Text otp) {
  return post(k2xChance2, nullptr, {shareId, otp});
}
bool WebRequest::requestDailyBonus() {
  return post(kDailyBonus, nullptr, {});
}
bool WebRequest::requestDailyBonusClick() {
  if (!post(kDailyBonusClick, nullptr, {})) return false;
  engine::raise(kWaiting);
  return true;
}

bool WebRequest::reqeustFiveClick(Text kind, Text descript, Text clickText, Text tag, Text bonus) {
  if (clickText.empty()) return false;
  return post(kFiveClick, tag,
              {kind, descript, bonus.empty() ? kLeaveOut : WebFact(bonus), signedWith(std::string(clickText))});
}
bool WebRequest::requestTimeBonus(bool timeToEvent, Text tag) {
  return post(kTimeBonus, tag, {kindOf(timeToEvent)});
}
bool WebRequest::requestTimeBonusGem(bool timeToEvent, Text tag) {
  return post(kTimeBonusGem, tag, {kindOf(timeToEvent)});
}
bool WebRequest::reqeustMobileBonus(Text tag, int kind) {
  return post(kMobileBonus, tag, {kind});
}
bool WebRequest::requestLuckyBall(Text diamond) {
  return post(kLuckyBall, nullptr, {diamond});
}
bool WebRequest::requestLuckyBall2(int gem, Text tag) {
  return post(kLuckyBall2, tag, {gem});
}
bool WebRequest::requestLuckyVaultCheck(int kind, int64_t bet) {
  return post(kLuckyVaultCheck, nullptr, {kind, natural(bet)});
}
bool WebRequest::requestLuckyVAultClaim(int kind, int vaultNo, Text tag) {
  return post(kLuckyVAultClaim, tag, {kind, vaultNo});
}
