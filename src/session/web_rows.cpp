#include "session/web_rows.h"

namespace {

constexpr WebRow::Form Signed = WebRow::Signed, OldWay = WebRow::OldWay, Data = WebRow::Data;
constexpr const char* Caller = nullptr;  // the caller's tag, or no event

constexpr WebRow kRows[] = {
    // ---- login and account
    {"requestDVWebLogin", "/DVMobile.php", "DVWebUserLoginEvent", Signed,
     "userid? proto=login firstname? name? lastname? locale accessToken? guestid? kind? sex? ts device_id device_info "
     "push_id push_onoff device_type utm_source utm_medium utm_content app_version force? mobile_guest? config_ver "
     "isTest:0"},
    {"requestUpdateUserInfo", "/user/update2.php", "DVWebUpdateUserEvent", Signed,
     "proto=update userid device_type first_name last_name name locale buddies localtime buddy f_name l_name "
     "screen_width screen_height platform gender playas ts"},
    {"requestUpdateDeviceInfo", "/user/update2.php", "DVWebUpdateDeviceEvent", Signed,
     "proto=update userid first_name last_name name locale localtime playas device_id device_info push_id push_onoff "
     "device_type ts"},
    {"requestMerge", "/user/merge.php", Caller, Signed, "proto=merge userid fbid?! ts device_type"},
    {"requestAppLinkReward", "/DVReward.php", Caller, Signed, "ts mobile:1 fname? proto=reward userid device_type"},
    {"requestTTL", "/ttl/reply.php", Caller, Signed, "proto=ttl userid ts device_type"},
    {"requestConfig", "/config/mobile_config.php", "configureEvent", Signed, "proto=config userid! ts device_type"},
    {"requestUserInfo", "/user/profile.php", "WebReqUserInfo", Signed, "ts userid! action=mobile_info device_type"},
    {"requestMobileInfo", "/api/mobile_info.php", "WebRequest::MobileInfo", Signed,
     "userid! ts device_type level vip_class mobile_config? newbingo=Y"},
    {"requestCommonLogin", "/api/commonLog.php", Caller, Signed,
     "category? ts userid storeid app_version device_id utm_source device_type utm_medium utm_content"},
    {"requestGDPRAccept", "/api/post_checker.php", Caller, Signed,
     "proto=consenting ts userid device_type agreement=GDPR"},

    // ---- daily rewards and bonuses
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

    // ---- friends, gifts, inbox
    {"requestFriendList", "/user/friends3.php", "friends", Data, "friends? ts code device_type", "friends ts"},
    {"requestUserLikeUpdate", "/user/update2.php", "like", Data, "req=like userid liked? ts code device_type",
     "req userid liked ts 2"},
    {"requestAddMe", "/user/addme.php", "addme", Data, "req=get userid? addme? start? ts code device_type",
     "req userid addme start ts"},
    {"requestPiluMsg", "/user/inbox.php", Caller, Data,
     "userid kind? id? action? ts code level? vip_class? device_type?", "userid kind id action ts"},
    {"requestGiftPay", "/user/giftbox.php", Caller, Data,
     "userid proto=user.giftbox action=get giftlast? appreqs? ts code device_type", "userid proto action ? appreqs ts"},
    {"requestCoupon", "/coupon/coupon.php", Caller, Signed,
     "proto=coupon userid kind? giftid? active? friends? mobile:1 ts device_type"},
    {"requestCoupon2", "/coupon/coupon2.php", Caller, Signed,
     "proto=coupon userid kind? giftid? active? friends? mobile:1 ts device_type"},
    {"requestSentGift", "/user/sent-gift.php", Caller, Signed, "proto=sent-gift userid! ts act? device_type tousers?"},
    {"requestFriendGiftSentList", "/DVGift.php", Caller, Signed,
     "proto=friend_gift job=sentlist ts userid! device_type"},
    {"requestFriendGiftSend", "/DVGift.php", Caller, Signed,
     "proto=friend_gift job=set ts objectid? userid! type=3 device_type tousers?!"},
    {"requestFriendGiftList", "/DVGift.php", Caller, Signed,
     "proto=friend_gift job=list ts userid! type=3 device_type"},
    {"requestFriendGiftGet", "/DVGift.php", Caller, Signed,
     "proto=friend_gift job=get ts userid! sender? type=3 device_type"},

    // ---- purchases, VIP, offers, ads
    {"requestVerifyReceipt", "/payment/paycheck_playstore.php", Caller, Signed,
     "proto=payment userid productid? actamount? ts is_sandbox? place roomid pos:0 receipt? transactionid? reqid? "
     "level "
     "allin? isTest:0"},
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

    // ---- machines, events, reports
    {"requestSendStat", "/user/stats.php", Caller, Data, "proto? userid kind? num? ts code device_type",
     "proto userid kind num ts"},
    {"requestUserLocation", "/user/location.php", Caller, Signed,
     "proto=location userid! ts place roomid mobile:2 device_type"},
    {"requestJackpot", "/slot/jackpot.php", "slotJackpotEvent", Data, "userid kind? proto? ts code device_type",
     "userid proto kind ts"},
    {"requestSlotRank", "/slot/slot_rank_mobile.php", "slotRankEvent", Data, "userid kind? proto? ts code device_type",
     "userid proto kind ts"},
    {"requestSlotList", "/slot/slot_list_mobile.php", "slotListEvent", Signed, "proto=slotlist userid! ts device_type"},
    {"logFreeSpin", "/slot/freespin_log.php", Caller, Signed,
     "proto=freespin_log userid! logid? kind? bet? numfs? recvfs? spinfs? status? device_type"},
    {"requestAchievementEvent", "/event/AchievementEvent.php", Caller, Signed,
     "ts userid! job? device_type expert? propid? turnseq? groupid?"},
    {"requestAchievementEventUpdate", "/event/AchievementEvent.php", Caller, Signed,
     "ts userid! job:3 turnseq? groupid? slotid? pay? bet? symb? bonuspay? fsp? bns? device_type"},
    {"requestTourneyEnter", "/slot/tourney_new/enter.php", Caller, Signed,
     "ts userid! level kind? usercoin? device_type"},
    {"requestAllinLog", "/api/allin.php", "allin_log", Signed,
     "ts proto=allin device_type userid! kind? level place? balance?"},
    {"requestBingoGame", "/event/bingo/bingo.v1.php", "bingo_game", OldWay,
     "job? proto=bingo kind=normal userid! storeid? ts device_type"},
    {"requestConversionMsg", "/api/tracker.php", Caller, Signed,
     "userid vnm=APPSFLYER vid? adid? store? ts conversion? device_type"},
};

}  // namespace

const WebRow* webRow(std::string_view builder) {
  for (const WebRow& row : kRows) {
    if (row.builder == builder) return &row;
  }
  return nullptr;
}
