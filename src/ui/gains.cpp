#include "ui/gains.h"

#include "model/game_user.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"
#include "ui/unseen_prize.h"

namespace {

void showCoins() {
  const Balance& coins = GameUser::getInstance()->coins();
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  if (!scene || coins.now() == coins.seen()) return;
  if (coins.now() < coins.seen() || !scene->setCoinTopParticleAction(coins.now(), 0, 1)) scene->refreshCoin();
}

void showGems() {
  const Balance& gems = GameUser::getInstance()->gems();
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  if (!scene || gems.now() == gems.seen()) return;
  if (gems.now() < gems.seen() || !scene->setGemTopParticleAction(gems.now(), 0, 1)) scene->refreshCash();
}

}  // namespace

void collectCoins(const Balance::Held& prize) {
  Balance::release(prize);
  keepUnseenPrize();
  showCoins();
}

void collectGems(const Balance::Held& prize) {
  Balance::release(prize);
  showGems();
}

void collectCoins(uint64_t total) {
  GameUser::getInstance()->coins().set(total);
  showCoins();
}

void collectGems(uint64_t total) {
  GameUser::getInstance()->gems().set(total);
  showGems();
}
