#include "session/play_protocol.h"

#include <stdexcept>

#include "engine/core/event.h"
#include "model/game_user.h"

bool PlayProtocol::process(NetResponse* response) {
  const std::string json = readText(response);
  jsonw::Document answer;
  if (json.empty()) return dispatchError(names_.empty);
  jsonw::parse(answer, json);
  if (answer.IsNull()) return dispatchError("JSON Parsing Error : " + json);
  if (!jsonw::getString(answer, "rep")) return dispatchError("Json Invalid : " + json);
  return dispatch(jsonw::GetString(answer, "rep"), &answer);
}

std::string PlayProtocol::readText(NetResponse* response) {
  try {
    return response ? text(*response) : "";
  } catch (const std::logic_error&) {
    return "";  // cut short
  }
}

bool PlayProtocol::dispatch(const std::string& rep, jsonw::Document* answer) const {
  if (rep.empty()) return dispatchError(names_.noRep);
  for (const Reply& reply : names_.replies) {
    if (rep != reply.rep) continue;
    GameUser::getInstance()->readWallet(answer, "coin");
    answer ? engine::raise(reply.event, *answer) : engine::raise(reply.event);
    return true;
  }
  return dispatchError(names_.unknown + rep);
}

bool PlayProtocol::dispatchError(std::string text) const {
  engine::raise(names_.error, text);
  return false;
}

const PlayProtocol::Names& SlotProtocol::names() {
  static constexpr Reply replies[] = {{"enter", "slotEnterEvent"},
                                      {"paylines", "slotPayLinesEvent"},
                                      {"spin", "slotSpinEvent"},
                                      {"betchange", "slotBetChangeEvent"},
                                      {"leave", "slotLeaveEvent"}};
  static const Names names{replies, "slotErrorEvent", "Slot Data is null", "Slot Response Req is null",
                           "Slot Response Req is not supported : "};
  return names;
}

const PlayProtocol::Names& VideoPokerProtocol::names() {
  static constexpr Reply replies[] = {{"init", "videoPokerInitEvent"},    {"leave", "videoPokerLeaveEvent"},
                                      {"pay", "videoPokerPayTableEvent"}, {"deal", "videoPokerDealEvent"},
                                      {"draw", "videoPokerDrawEvent"},    {"double", "videoPokerDoubleEvent"},
                                      {"hilo", "videoPokerHighlowEvent"}, {"collect", "videoPokerCollectEvent"}};
  static const Names names{replies, "videoPokerErrorEvent", "VideoPoker Data is null",
                           "VideoPokerProtocol Response Req is null",
                           "VideoPokerProtocol Response Req is not supported : "};
  return names;
}

bool FiveClickProtocol::process(NetResponse* response) {
  jsonw::Document answer;
  jsonw::parse(answer, PlayProtocol::readText(response));
  if (answer.IsNull()) return false;
  if (jsonw::getString(answer, "kind")) engine::raise("fc_" + jsonw::GetString(answer, "kind"), answer);
  return true;
}
