// Reads the answers of protocol 60001.
#include "videopoker/video_poker_answers.h"

#include "model/analytics_events.h"
#include "model/game_user.h"
#include "model/place.h"

namespace {

std::optional<int> number(const jsonw::Value& answer, const char* name) {
  const jsonw::Value* value = jsonw::getInt(answer, name);
  return value ? std::optional(value->GetInt()) : std::nullopt;
}

std::vector<int> cardsOf(const jsonw::Value& answer) {
  std::vector<int> cards;
  if (const jsonw::Value* list = jsonw::getArray(answer, "cards")) {
    for (const jsonw::Value& card : list->GetArray()) jsonw::GetInt(card, cards.emplace_back(), 0);
  }
  return cards;
}

}  // namespace

bool checkVideoPokerRetCode(const jsonw::Value* answer) {
  return jsonw::getString(answer, "rep") && number(*answer, "retcode") == 1;
}

void enteredVideoPoker(int kind) {
  FBEvent::logEvent("m_VP_Enter", static_cast<float>(kind));
  GameUser* player = GameUser::getInstance();
  player->setPlace(Place::VideoPoker);
  player->setRoomId(kind);
}

void PlayerData::read(const jsonw::Value& answer) {
  userlevel = number(answer, "userlevel");
  userxp = number(answer, "userxp");
  award = jsonw::amount(answer, "award").value_or(0);
}

bool PlayerData::applyLevel() const {
  GameUser* player = GameUser::getInstance();
  const bool higher = userlevel > player->getLevel();
  if (userlevel) player->setLevel(*userlevel);
  if (userxp) player->setXp(*userxp);
  return higher;
}

void DealData::read(const jsonw::Value& answer) {
  PlayerData::read(answer);
  pay = jsonw::amount(answer, "pay").value_or(0);
  hold = jsonw::GetInt(answer, "hold");
  cardval = jsonw::GetInt(answer, "cardval");
  cards = cardsOf(answer);
}

void DrawData::read(const jsonw::Value& answer) {
  PlayerData::read(answer);
  pay = jsonw::amount(answer, "pay").value_or(0);
  hand = jsonw::GetInt(answer, "hand");
  cardpos = jsonw::GetInt(answer, "cardpos");
  cardval = jsonw::GetInt(answer, "cardval");
  cards = cardsOf(answer);
}

void GambleData::read(const jsonw::Value& answer) {
  PlayerData::read(answer);
  pay = jsonw::amount(answer, "pay").value_or(0);
  card = jsonw::GetInt(answer, "card");
}
