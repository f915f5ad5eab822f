#include "ui/unseen_prize.h"

#include "base/numbers.h"
#include "engine/io/store.h"
#include "model/game_user.h"

namespace {
std::string prizeKey() {
  return "unseen_prize_" + GameUser::getInstance()->getUserId();
}
}  // namespace

void keepUnseenPrize() {
  GameUser& player = *GameUser::getInstance();
  const uint64_t prize = player.coins().prizes();
  if (prize == player.getKeptPrize()) return;
  player.setKeptPrize(prize);
  engine::store().setText(prizeKey(), prize > 0 ? std::to_string(prize) : "");
}

uint64_t takeUnseenPrize() {
  const uint64_t prize = scanNumber<uint64_t>(engine::store().getText(prizeKey())).value_or(0);
  if (prize > 0) engine::store().setText(prizeKey(), "");
  return prize;
}
