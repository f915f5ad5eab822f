// Web requests: purchases, VIP, offers, ads.
#include <iterator>

#include "base/config.h"
#include "base/system_util.h"
#include "base/times.h"
#include "engine/core/event.h"
#include "engine/core/log.h"
#include "net/game_web.h"
#include "session/requests/topic.h"
#include "session/web_request.h"

using namespace requests;

namespace {

constexpr char kReceipt[] =
    "proto=payment userid productid? actamount? ts is_sandbox? place roomid pos:0 receipt? transactionid? reqid? "
    "level allin? isTest:0";
constexpr WebRow kVerifyReceipt[] = {{"/payment/paycheck_playstore.php", Caller, Signed, kReceipt},
                                     {"/payment/paycheck_appstore.php", Caller, Signed, kReceipt},
                                     {"/payment/paycheck_amazon.php", Caller, Signed, kReceipt}};  // a page a store
constexpr WebRow kVIPStatus{"/vip/status_ok.php", "vipStatusEvent", Signed, "proto? userid! ts device_type"};
constexpr WebRow kVIPInfo{"/vip/vipinfo2.php", WebRequest::kVIPInfoAnswer, Signed,
                          "userid! device_type level vip_class ts"};
constexpr WebRow kDVWinoffer{"/DVWinoffer.php", WebRequest::kWinOfferAnswer, Signed,
                             "proto=winoffer userid! device_type slotkind?"};
constexpr WebRow kGemClaim{"/vip/vipreward.php", WebRequest::kGemClaimAnswer, Signed,
                           "ts proto=gem userid! device_type level vip_class"};
constexpr WebRow kAdsRewardKey{
    "/www2/reward.php", Caller, Signed,
    "place slotid proto=adservice kind=ins userid device_type reward_key?! reward_type? storeid level vip_class "
    "bigwincoin? vault_no? ts?"};
constexpr WebRow kAdsRewardState{
    "/www2/reward.php", Caller, Signed,
    "place slotid proto=adservice kind=upd ts userid device_type ad_type? reward_key? reward_type? state? reward? "
    "storeid level vip_class"};

}  // namespace

bool WebRequest::requestVerifyReceipt(Text productId, Text amount, Text receipt, Text transactionId, int couponKind,
                                      int couponPercent, Text tag, int store) {
  if (store < 1 || store > std::ssize(kVerifyReceipt)) return false;
  const GameUser& p = player();
  const std::string coupon =
      p.getVIP() && couponKind >= 1 ? engine::strf("Y_%d_%d", couponKind, couponPercent) : std::string("N");
  return post(kVerifyReceipt[store - 1], tag,
              {productId, amount, p.isTestUser() ? 1 : 0, receipt, transactionId, coupon, p.getAllinKey()});
}
bool WebRequest::requestVIPStatus(Text tag, Text proto) {
  return post(kVIPStatus, tag, {proto});
}
bool WebRequest::requestVIPInfo(Text tag, Text) {
  return post(kVIPInfo, tag, {});
}
bool WebRequest::requestDVWinoffer(Text tag, int slotKind) {
  return post(kDVWinoffer, tag, {slotKind});
}
bool WebRequest::requestGemClaim() {
  return post(kGemClaim, nullptr, {});
}

bool WebRequest::requestAdsRewardKey(Text rewardType, Text tag, int64_t bigWinCoin, int vaultNo) {
  // Taken here: one time gives the key and "ts".
  const std::string now = std::to_string(GameWeb::getInstance()->unusedSecond(kAdsRewardKey.path, getTimeSec()));
  const std::string key = signedWith(now + "-" + std::to_string(player().getUserIdULong()) + "-" +
                                     std::to_string(player().getUserDeviceType()) + "-" +
                                     SystemUtil::getInstance()->getUid() + "-" + Config::config().reward.word);
  return post(kAdsRewardKey, tag, {key, rewardType, natural(bigWinCoin), vaultNo, now});
}

bool WebRequest::requestAdsRewardState(int adType, Text rewardKey, Text rewardType, int state, Text tag, int reward) {
  if (reward != 1 || player().isValid())
    return post(kAdsRewardState, tag, {adType, rewardKey, rewardType, state, reward});
  engine::raise(tag);
  return false;
}
