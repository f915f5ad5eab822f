// The builders: what only their callers know, put in the order of the request's row (web_rows.cpp).
#include "session/web_request.h"

#include <algorithm>

#include "base/config.h"
#include "base/game_setting.h"
#include "base/system_util.h"
#include "base/times.h"
#include "engine/core/event.h"
#include "engine/io/files.h"
#include "model/event_news.h"
#include "model/game_user.h"
#include "net/game_web.h"
#include "net/net_crypto.h"
#include "platform/platform.h"
#include "session/web_body.h"

namespace {

using Text = WebRequest::Text;
using Facts = std::initializer_list<WebFact>;

const WebFact kLeaveOut;

GameUser& player() {
  return *GameUser::getInstance();
}

bool post(const char* builder, Text tag, Facts arguments, WebBody body = {}) {
  const WebRow* row = webRow(builder);
  const jsonw::Document* json = row ? body.fill(*row, arguments) : nullptr;
  if (!json) return false;
  if (tag.null()) tag = row->tag;
  GameWeb& web = *GameWeb::getInstance();
  switch (row->form) {
    case WebRow::Data:
      return web.sendPost(row->path, *json, tag);
    case WebRow::OldWay:
      return web.sendPostSignedRequestOldWay(row->path, *json, tag);
    default:
      return web.sendPostSignedRequest(row->path, *json, tag);
  }
}

std::string signedWith(const std::string& text) {
  return NetCrypto::getInstance()->hmacSHA1(text);
}
Text payIdOf(Text payId) {
  return payId.null() ? "0" : payId;
}
const char* kindOf(bool timeToEvent) {
  return timeToEvent ? "timetoevent" : "clickevent";
}
uint64_t natural(int64_t n) {
  return static_cast<uint64_t>(n);
}

std::string joined(const WebRequest::Ids& ids) {
  std::string all;
  for (const std::string& id : ids) all += (all.empty() ? "" : ",") + id;
  return all;
}

}  // namespace

// ---- login and account

bool WebRequest::requestDVWebLogin(int force) {
  GameSetting& setting = *GameSetting::getInstance();
  const WebFact forced = force != 0 ? WebFact(1) : kLeaveOut;
  const std::string guest = setting.getGuestUserId();
  if (!setting.isFacebookUser()) {
    const std::string name = setting.getGuestNickName();
    player().setFirstName(name);
    player().setNickName(name);
    return post(__func__, nullptr, {guest, name, kLeaveOut, kLeaveOut, kLeaveOut, kLeaveOut, 2, kLeaveOut, forced, 1});
  }
  const GameUser& p = player();
  const WebFact guestId = guest.empty() || guest == "0" ? kLeaveOut : WebFact(guest);
  return post(__func__, nullptr,
              {p.getUserId(), p.getFirstName(), p.getNickName(), p.getLastName(), platform::services().social->token(),
               guestId, 0, p.getSex(), forced, 0});
}

bool WebRequest::requestUpdateUserInfo() {
  static std::string device;  // never changes, once it is known
  if (device.empty()) device = SystemUtil::getInstance()->getSystemInfoJson();
  return post(__func__, nullptr, {}, WebBody::over(device));
}
bool WebRequest::requestUpdateDeviceInfo() {
  return post(__func__, nullptr, {});
}
bool WebRequest::requestMerge(Text facebookId, Text tag) {
  return post(__func__, tag, {facebookId});
}

bool WebRequest::requestAppLinkReward(Text tag, const Query& appLink) {
  const GameUser& p = player();
  const std::string name = p.isFacebookUser() ? p.getFirstName() : GameSetting::getInstance()->getGuestNickName();
  return p.isValid() && post(__func__, tag, {name}, WebBody::over(appLink));
}
bool WebRequest::requestTTL(Text tag, const Query& appLink) {
  return post(__func__, tag, {}, WebBody::over(appLink));
}
bool WebRequest::requestConfig(Text tag) {
  return post(__func__, tag, {});
}
bool WebRequest::requestUserInfo() {
  return post(__func__, nullptr, {});
}
bool WebRequest::requestMobileInfo(bool withConfig) {
  return post(__func__, nullptr, {withConfig ? 1 : 0});
}
bool WebRequest::requestCommonLogin(Text category) {
  return post(__func__, nullptr, {category});
}
bool WebRequest::requestGDPRAccept(Text tag) {
  return post(__func__, tag, {});
}

// ---- daily rewards and bonuses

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
bool WebRequest::requestLuckyBall2(int gem) {
  return post(__func__, nullptr, {gem});
}
bool WebRequest::requestLuckyVaultCheck(int kind, int64_t bet) {
  return post(__func__, nullptr, {kind, natural(bet)});
}
bool WebRequest::requestLuckyVAultClaim(int kind, int vaultNo, Text tag) {
  return post(__func__, tag, {kind, vaultNo});
}

// ---- friends, gifts, inbox

bool WebRequest::requestFriendList(Text friends) {
  return post(__func__, nullptr, {friends});
}
bool WebRequest::requestUserLikeUpdate(int liked) {
  return liked != 0 && post(__func__, nullptr, {liked});
}
bool WebRequest::requestAddMe(int start, int addMe, Text otherId) {
  const bool own = addMe != 0 || otherId.empty();
  return post(__func__, nullptr, {own ? Text(player().getUserId()) : otherId, addMe, start});
}

// This one sends its numbers as texts.
bool WebRequest::requestPiluMsg(Text kind, Text action, Text tag, Text id) {
  const GameUser& p = player();
  return post(__func__, tag,
              {kind, id, action, std::to_string(p.getLevel()),
               p.getVIP() ? WebFact(std::to_string(p.getVIP()->getClass())) : kLeaveOut,
               std::to_string(p.getUserDeviceType())});
}

bool WebRequest::requestGiftPay(Text appRequests, Text tag) {
  const int64_t last = player().getInBoxInfo().giftLast;
  return post(__func__, tag, {uint64_t{static_cast<uint32_t>(last)}, appRequests, last});  // signed in full
}
bool WebRequest::requestCoupon(int kind, int64_t giftId, Text tag, Friends friends) {
  return post(__func__, tag, {std::to_string(kind), std::to_string(giftId), friends.active, friends.count});
}
bool WebRequest::requestCoupon2(int kind, int64_t giftId, Text tag, Friends friends) {
  return post(__func__, tag, {std::to_string(kind), std::to_string(giftId), friends.active, friends.count});
}

bool WebRequest::requestSentGift(Text tag, const Ids& toUsers, bool get) {
  jsonw::Document list;
  jsonw::setArray(list);
  for (const std::string& id : toUsers) jsonw::addStringElement(list, id, list.GetAllocator());
  return !toUsers.empty() && post(__func__, tag, {get ? "get" : "set", &list});
}
bool WebRequest::requestFriendGiftSentList(Text tag) {
  return post(__func__, tag, {});
}
bool WebRequest::requestFriendGiftSend(Text tag, const Ids& toUsers, Text objectId) {
  return post(__func__, tag, {objectId, joined(toUsers)});
}
bool WebRequest::requestFriendGiftList(Text tag) {
  return post(__func__, tag, {});
}
bool WebRequest::requestFriendGiftGet(Text tag, Text sender) {
  return post(__func__, tag, {sender});
}

// ---- purchases, VIP, offers, ads

bool WebRequest::requestVerifyReceipt(Text productId, Text amount, Text receipt, Text transactionId, int couponKind,
                                      int couponPercent, Text tag) {
  const GameUser& p = player();
  const std::string coupon =
      p.getVIP() && couponKind >= 1 ? engine::strf("Y_%d_%d", couponKind, couponPercent) : std::string("N");
  return post(__func__, tag,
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
  const std::string now = std::to_string(getTimeSec());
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

// ---- machines, events, reports

bool WebRequest::requestSendStat(Text proto, Text kind, int num, Text tag) {
  return post(__func__, tag, {proto, kind, num});
}
bool WebRequest::requestUserLocation(Text tag) {
  return post(__func__, tag, {});
}
bool WebRequest::requestJackpot(Text tag, int kind, Text proto) {
  return post(__func__, tag, {kind, proto});
}
bool WebRequest::requestSlotRank(Text tag, Text kind, Text proto) {
  return post(__func__, tag, {kind, proto});
}
bool WebRequest::requestSlotList(Text tag) {
  return post(__func__, tag, {});
}
bool WebRequest::logFreeSpin(Text logId, int kind, int64_t bet, int numFs, int recvFs, int spinFs, Text status) {
  if (logId.null() || status.null()) return false;
  return post(__func__, nullptr, {logId, kind, bet, numFs, recvFs, spinFs, status});
}

bool WebRequest::requestAchievementEvent(int job, Text tag, EventPlace at) {
  enum { Event = 1, Machine = 2, Gift = 4 };
  const auto when = [](bool sent, int n) { return sent ? WebFact(n) : kLeaveOut; };
  return post(
      __func__, tag,
      {job, when(job == Event, 1), when(job == Machine || job == Gift, EventNews::getInstance()->achievement().propId),
       when(job == Gift, at.turn), when(job == Gift, at.group)});
}
bool WebRequest::requestAchievementEventUpdate(const AchievementEventSlotData& d, Text tag, EventPlace at) {
  return post(__func__, tag, {at.turn, at.group, d.slotId, d.pay, d.bet, d.symb, d.bonusPay, d.fsp, d.bns});
}
bool WebRequest::requestTourneyEnter(Text tag) {
  return post(__func__, tag, {player().getRoomId(), player().getCoin()});
}
bool WebRequest::requestAllinLog() {
  if (!post(__func__, nullptr, {player().getRoomId(), player().getUserPlace(), player().getCoin()})) return false;
  engine::raise(kWaiting);
  return true;
}
bool WebRequest::requestBingoGame(int job) {
  const char* tag = job == 16 ? "bingo_info" : job == 32 ? "bingo_progress" : nullptr;
  return post(__func__, tag, {job, player().getUserDeviceType()});
}

bool WebRequest::requestConversionMsg(Text conversion, Text installId, Text advertisingId, Text tag) {
  jsonw::Document data;  // null when it is no JSON
  jsonw::parse(data, std::string_view(conversion));
  return post(__func__, tag, {installId, advertisingId, player().getPlatformType(), &data});
}
