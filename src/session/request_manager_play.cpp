// The requests of the games: one JSON text each, for players who are logged in.
#include "model/game_user.h"
#include "net/game_socket.h"
#include "session/members.h"
#include "session/request_manager.h"

namespace {

constexpr int kToVideoPoker = 60000, kToFiveClick = 60002, kToSlot = 60006;
constexpr int kAppId = 1;

WebFact unlessNull(const char* text) {
  return text ? WebFact(text) : WebFact();
}
WebFact from(int least, int n) {  // left out below
  return n >= least ? WebFact(n) : WebFact();
}

bool ask(int protocol, const char* req, std::initializer_list<Member> members, bool compress = true) {
  if (!RequestManager::getInstance()->isLogined()) return false;
  jsonw::Document json;
  jsonw::setObject(json);
  addMembers(json, {{"req", req}, {"sessid", GameUser::getInstance()->getSessionId()}});
  addMembers(json, members);
  auto request = GameSocket::getInstance()->getRequest();
  if (!request) return false;
  request->setProtocol(protocol);
  request->setCompress(compress);
  request->putString(jsonw::toJsonString(json));
  return GameSocket::getInstance()->sendRequest(std::move(request));
}

}  // namespace

// ---- slot machines

bool RequestManager::requestSlotEnter(int kind) {
  return ask(kToSlot, "enter", {{"kind", kind}}, false);
}
bool RequestManager::requestPayLines(int kind, int version) {
  return ask(kToSlot, "paylines", {{"kind", kind}, {"version", version}});
}

bool RequestManager::requestSpin(int kind, int bet, int line, int autospin, const char* debug, float version,
                                 int multiplier, int initSpin) {
  const jsonw::Value real(static_cast<double>(version));  // always with a fraction
  return ask(kToSlot, "spin",
             {{"kind", kind},
              {"bet", bet},
              {"line", line},
              {"autospin", autospin},
              {"version", &real},
              {"multiplier", multiplier},
              {"init_spin", initSpin},
              {"appid", kAppId},
              {"debug", unlessNull(debug)}});
}

bool RequestManager::requestBetChange(int kind, int bet, int line, int multiplier) {
  return ask(kToSlot, "betchange", {{"kind", kind}, {"bet", bet}, {"line", line}, {"multiplier", from(2, multiplier)}});
}

bool RequestManager::requestFreeGame(int kind, int bet, int line, int choice, int bonusSpin, const char* debug,
                                     int version) {
  return ask(kToSlot, "freegame",
             {{"kind", kind},
              {"bet", bet},
              {"line", line},
              {"freegame", 1},
              {"choice", choice},
              {"version", version},
              {"appid", kAppId},
              {"bonus_spin", from(1, bonusSpin)},
              {"debug", unlessNull(debug)}});
}

bool requestReFreeGame(int kind, int freeindx, int freespin, int bet, int line, int bonusSpin, int version) {
  return ask(kToSlot, "freegame",
             {{"kind", kind},
              {"bet", bet},
              {"line", line},
              {"freegame", 1},
              {"choice", 0},
              {"freeindx", freeindx},
              {"freespin", freespin},
              {"version", version},
              {"appid", kAppId},
              {"bonus_spin", from(1, bonusSpin)}});
}

bool RequestManager::requestSlotLeave(int kind) {
  return ask(kToSlot, "leave", {{"kind", kind}});
}

bool RequestManager::reqeustFiveClick(const std::string& kind, const std::string& descript, const std::string& bonus) {
  return ask(kToFiveClick, "user.clicker",
             {{"kind", kind}, {"descript", descript}, {"bonus", bonus.empty() ? WebFact() : WebFact(bonus)}});
}

// ---- video poker

bool RequestManager::requestVideoPokerEnter(int kind) {
  return ask(kToVideoPoker, "init", {{"kind", kind}}, false);
}
bool RequestManager::requestVideoPokerLeave(int kind) {
  return ask(kToVideoPoker, "leave", {{"kind", kind}});
}
bool RequestManager::requestVideoPokerPayTable(int kind) {
  return ask(kToVideoPoker, "pay", {{"kind", kind}});
}
bool RequestManager::requestVideoPokerDeal(int kind, int hand, uint64_t bet, int level, int assist, int freegame) {
  return ask(
      kToVideoPoker, "deal",
      {{"kind", kind}, {"hand", hand}, {"bet", bet}, {"level", level}, {"assist", assist}, {"freegame", freegame}});
}
bool RequestManager::requestVideoPokerDraw(int kind, int hand, uint64_t bet, int level, int hold,
                                           const std::vector<int>& cards) {
  jsonw::Document list;
  jsonw::setArray(list);
  jsonw::addIntElements(list, cards.data(), static_cast<int>(cards.size()), list.GetAllocator());
  return ask(kToVideoPoker, "draw",
             {{"kind", kind}, {"hand", hand}, {"bet", bet}, {"level", level}, {"hold", hold}, {"cards", &list}});
}
bool RequestManager::requestVideoPokerDouble(int kind, uint64_t bet) {
  return ask(kToVideoPoker, "double", {{"kind", kind}, {"bet", bet}});
}
bool RequestManager::requestVideoPokerHighlow(int kind, uint64_t bet, int card, int choice) {
  return ask(kToVideoPoker, "hilo", {{"kind", kind}, {"bet", bet}, {"card", card}, {"choice", choice}});
}
bool RequestManager::requestVideoPokerCollect(int kind) {
  return ask(kToVideoPoker, "collect", {{"kind", kind}});
}
