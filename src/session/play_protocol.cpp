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
  static constexpr Reply replies[] = {{"enter", SlotProtocol::kEnter},
                                      {"paylines", SlotProtocol::kPayLines},
                                      {"spin", SlotProtocol::kSpin},
                                      {"betchange", SlotProtocol::kBetChange},
                                      {"leave", SlotProtocol::kLeave}};
  static const Names names{replies, SlotProtocol::kError, "Slot Data is null", "Slot Response Req is null",
                           "Slot Response Req is not supported : "};
  return names;
}

const PlayProtocol::Names& VideoPokerProtocol::names() {
  static constexpr Reply replies[] = {
      {"init", VideoPokerProtocol::kInit},    {"leave", VideoPokerProtocol::kLeave},
      {"pay", VideoPokerProtocol::kPayTable}, {"deal", VideoPokerProtocol::kDeal},
      {"draw", VideoPokerProtocol::kDraw},    {"double", VideoPokerProtocol::kDouble},
      {"hilo", VideoPokerProtocol::kHighLow}, {"collect", VideoPokerProtocol::kCollect}};
  static const Names names{replies, VideoPokerProtocol::kError, "VideoPoker Data is null",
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
