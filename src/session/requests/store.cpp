// Web requests: purchases, VIP, offers, ads.
#include <iterator>

#include "base/config.h"
#include "base/system_util.h"
#include "base/times.h"
#include "engine/core/event.h"
#include "engine/core/log.h"
#include "net/game_web.h"
#include "session/requests/topic.h"

using namespace requests;

namespace {

// Each store's receipts have a page of their own; `requestVerifyReceipt` takes the row of its store.
constexpr const char* kReceiptRows[] = {"receipt: Google Play", "receipt: App Store", "receipt: Amazon"};
constexpr char kReceipt[] =
    "proto=payment userid productid? actamount? ts is_sandbox? place roomid pos:0 receipt? transactionid? reqid? "
    "level allin? isTest:0";

constexpr WebRow kRows[] = {
    {kReceiptRows[0], "/payment/paycheck_playstore.php", Caller, Signed, kReceipt},
    {kReceiptRows[1], "/payment/paycheck_appstore.php", Caller, Signed, kReceipt},
    {kReceiptRows[2], "/payment/paycheck_amazon.php", Caller, Signed, kReceipt},
    {"requestVIPStatus", "/vip/status_ok.php", "vipStatusEvent", Signed, "proto? userid! ts device_type"},
    {"requestVIPInfo", "/vip/vipinfo2.php", "vipInfoEvent", Signed, "userid! device_type level vip_class ts"},
    {"requestDVWinoffer", "/DVWinoffer.php", "GreatWinOffer", Signed, "proto=winoffer userid! device_type slotkind?"},
    {"requestGemClaim", "/vip/vipreward.php", "WebReqGemClaim", Signed,
     "ts proto=gem userid! device_type level vip_class"},
    {"requestAdsRewardKey", "/www2/reward.php", Caller, Signed,
     "place slotid proto=adservice kind=ins userid device_type reward_key?! reward_type? storeid level vip_class "
     "bigwincoin? vault_no? ts?"},
    {"requestAdsRewardState", "/www2/reward.php", Caller, Signed,
     "place slotid proto=adservice kind=upd ts userid device_type ad_type? reward_key? reward_type? state? reward? "
     "storeid level vip_class"},
};
constexpr Topic post{kRows};

}  // namespace

bool WebRequest::requestVerifyReceipt(Text productId, Text amount, Text receipt, Text transactionId, int couponKind,
                                      int couponPercent, Text tag, int store) {
  if (store < 1 || store > std::ssize(kReceiptRows)) return false;
  const GameUser& p = player();
  const std::string coupon =
      p.getVIP() && couponKind >= 1 ? engine::strf("Y_%d_%d", couponKind, couponPercent) : std::string("N");
  return post(kReceiptRows[store - 1], tag,
              {productId, amount, p.isTestUser() ? 1 : 0, receipt, transactionId, coupon, p.getAllinKey()});
}
bool WebRequest::requestVIPStatus(Text tag, Text proto) {
  return post(__func__, tag, {proto});
}
bool WebRequest::requestVIPInfo(Text tag, Text) {
  return post(__func__, tag, {});
}
bool WebRequest::requestDVWinoffer(Text tag, int slotKind) {
  return post(__func__, tag, {slotKind});
}
bool WebRequest::requestGemClaim() {
  return post(__func__, nullptr, {});
}

bool WebRequest::requestAdsRewardKey(Text rewardType, Text tag, int64_t bigWinCoin, int vaultNo) {
  // Taken here: one time gives the key and "ts".
  const std::string now = std::to_string(GameWeb::getInstance()->unusedSecond(__func__, getTimeSec()));
  const std::string key = signedWith(now + "-" + std::to_string(player().getUserIdULong()) + "-" +
                                     std::to_string(player().getUserDeviceType()) + "-" +
                                     SystemUtil::getInstance()->getUid() + "-" + Config::config().reward.word);
  return post(__func__, tag, {key, rewardType, natural(bigWinCoin), vaultNo, now});
}

bool WebRequest::requestAdsRewardState(int adType, Text rewardKey, Text rewardType, int state, Text tag, int reward) {
  if (reward != 1 || player().isValid()) return post(__func__, tag, {adType, rewardKey, rewardType, state, reward});
  engine::raise(tag);
  return false;
}
