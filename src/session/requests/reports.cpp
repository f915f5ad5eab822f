// Web requests: machines, events, reports.
#include "engine/core/event.h"
#include "model/event_news.h"
#include "session/requests/topic.h"
#include "session/web_request.h"

using namespace requests;

namespace {

constexpr WebRow kSendStat{"/user/stats.php", Caller, Data, "proto? userid kind? num? ts code device_type",
                           "proto userid kind num ts"};
constexpr WebRow kUserLocation{"/user/location.php", Caller, Signed,
                               "proto=location userid! ts place roomid mobile:2 device_type"};
constexpr WebRow kJackpot{"/slot/jackpot.php", WebRequest::kJackpotAnswer, Data,
                          "userid kind? proto? ts code device_type", "userid proto kind ts"};
constexpr WebRow kSlotRank{"/slot/slot_rank_mobile.php", WebRequest::kSlotRankAnswer, Data,
                           "userid kind? proto? ts code device_type", "userid proto kind ts"};
constexpr WebRow kSlotList{"/slot/slot_list_mobile.php", "slotListEvent", Signed,
                           "proto=slotlist userid! ts device_type"};
constexpr WebRow kLogFreeSpin{
    "/slot/freespin_log.php", Caller, Signed,
    "proto=freespin_log userid! logid? kind? bet? numfs? recvfs? spinfs? status? device_type"};
constexpr WebRow kAchievementEvent{"/event/AchievementEvent.php", Caller, Signed,
                                   "ts userid! job? device_type expert? propid? turnseq? groupid?"};
constexpr WebRow kAchievementEventUpdate{
    "/event/AchievementEvent.php", Caller, Signed,
    "ts userid! job:3 turnseq? groupid? slotid? pay? bet? symb? bonuspay? fsp? bns? device_type"};
constexpr WebRow kTourneyEnter{"/slot/tourney_new/enter.php", Caller, Signed,
                               "ts userid! level kind? usercoin? device_type"};
constexpr WebRow kAllinLog{"/api/allin.php", WebRequest::kAllinAnswer, Signed,
                           "ts proto=allin device_type userid! kind? level place? balance?"};
constexpr WebRow kBingoGame{"/event/bingo/bingo.v1.php", WebRequest::kBingoGameAnswer, OldWay,
                            "job? proto=bingo kind=normal userid! storeid? ts device_type"};
constexpr WebRow kConversionMsg{"/api/tracker.php", Caller, Signed,
                                "userid vnm=APPSFLYER vid? adid? store? ts conversion? device_type"};

}  // namespace

bool WebRequest::requestSendStat(Text proto, Text kind, int num, Text tag) {
  return post(kSendStat, tag, {proto, kind, num});
}
bool WebRequest::requestUserLocation(Text tag) {
  return post(kUserLocation, tag, {});
}
bool WebRequest::requestJackpot(Text tag, int kind, Text proto) {
  return post(kJackpot, tag, {kind, proto});
}
bool WebRequest::requestSlotRank(Text tag, Text kind, Text proto) {
  return post(kSlotRank, tag, {kind, proto});
}
bool WebRequest::requestSlotList(Text tag) {
  return post(kSlotList, tag, {});
}
bool WebRequest::logFreeSpin(Text logId, int kind, int64_t bet, int numFs, int recvFs, int spinFs, Text status) {
  if (logId.null() || status.null()) return false;
  return post(kLogFreeSpin, nullptr, {logId, kind, bet, numFs, recvFs, spinFs, status});
}

bool WebRequest::requestAchievementEvent(int job, Text tag, EventPlace at) {
  enum { Event = 1, Machine = 2, Gift = 4 };
  const auto when = [](bool sent, int n) { return sent ? WebFact(n) : kLeaveOut; };
  return post(
      kAchievementEvent, tag,
      {job, when(job == Event, 1), when(job == Machine || job == Gift, EventNews::getInstance()->achievement().propId),
       when(job == Gift, at.turn), when(job == Gift, at.group)});
}
bool WebRequest::requestAchievementEventUpdate(const AchievementEventSlotData& d, Text tag, EventPlace at) {
  return post(kAchievementEventUpdate, tag,
              {at.turn, at.group, d.slotId, d.pay, d.bet, d.symb, d.bonusPay, d.fsp, d.bns});
}
bool WebRequest::requestTourneyEnter(Text tag) {
  return post(kTourneyEnter, tag, {player().getRoomId(), player().getCoin()});
}
bool WebRequest::requestAllinLog() {
  if (!post(kAllinLog, nullptr, {player().getRoomId(), player().getUserPlace(), player().getCoin()})) return false;
  engine::raise(kWaiting);
  return true;
}
bool WebRequest::requestBingoGame(int job) {
  const char* tag = job == 16 ? WebRequest::kBingoInfoAnswer : job == 32 ? WebRequest::kBingoProgressAnswer : nullptr;
  return post(kBingoGame, tag, {job, player().getUserDeviceType()});
}

bool WebRequest::requestConversionMsg(Text conversion, Text installId, Text advertisingId, Text tag) {
  jsonw::Document data;  // null when it is no JSON
  jsonw::parse(data, std::string_view(conversion));
  return post(kConversionMsg, tag, {installId, advertisingId, player().getPlatformType(), &data});
}
