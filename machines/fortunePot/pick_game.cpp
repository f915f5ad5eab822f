// Twelve coins, turned over one by one until a jackpot has shown three times. A coin's tag is the tier it shows.
#include "base/lwf_wrapper.h"
#include "engine/app/dissolve.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "machines/fortunePot/theme.h"
#include "slot/core/pays/pay_line_node.h"

namespace act = engine::act;

namespace {

constexpr char kLayer[] = "bonusLayer", kMovie[] = "lwf_movie", kButton[] = "btn", kDark[] = "coin_black";

void removeMovie(engine::Node* parent) {
  if (engine::Node* movie = parent ? parent->child(kMovie) : nullptr) movie->removeFromParent();
}

void play(LWFWrapper* movie) {
  if (!movie) return;
  movie->setName(kMovie);
  movie->playMovie();
}

void setPickable(engine::Node* coin, bool on) {
  coin->child<engine::Widget>(kButton)->setEnabled(on);
}

}  // namespace

bool Dafuhao::initPickGameLayer() {
  pickNodes_ = parts<engine::Node>(part(kLayer), "pick_%d", 0, kPickCoins - 1);
  const auto whole = [](engine::Node* coin) { return coin->child<engine::Widget>(kButton) && coin->child(kDark); };
  if (std::ranges::count_if(pickNodes_, whole) != kPickCoins) return false;
  popups.placeUnderPopups(part(kLayer));
  closePickGameLayer();
  return true;
}

void Dafuhao::displayPickGameLayer() {
  pickGameShown_ = true;
  if (!pickGame_.deals(jackpotKind_)) {
    engine::logf("Dafuhao: no pick game for the jackpot kind %d", jackpotKind_);
    return void(step().done());
  }
  engine::dissolve();
  winCount.closeStage();
  createPickGameAction();
  part(kLayer)->setVisible(true);
  updatePotStatus();
  sound.playSound("bonus_intro");
  part("shadow")->setVisible(false);
  engine::setVisible(payLineNode(), false);  // the lines' ends would show beside the drawer
  StepChain(*this)
      .until([this](Done ended) {
        pickGame_.open(
            jackpotKind_, [this](const MatchPick::Pick& pick) { pickOpenAnimation(pick); }, ended);
      })
      .call([this] { darkenOtherCoins(); })
      .wait(0.5f)
      .call([this] { pickGameEndAnimation(); })
      .wait(1.5f)
      .call([this] { closePickGameLayer(); })
      .start([now = step()] { now.done(); });
}

void Dafuhao::createPickGameAction() {
  sound.playBGMSound("bonus_bgm");
  play(addMovie(part(kLayer)->child("lwf"), "coin_pop"));
  engine::rng().shuffle(pickNodes_);
  float delay = 0;
  for (engine::Node* coin : pickNodes_)
    later(coin, delay += 0.02f, [coin] {
      play(addMovie(coin, "bonus_old_coin"));
      setPickable(coin, true);
    });
}

void Dafuhao::pickOpenAnimation(const MatchPick::Pick& pick) {
  engine::Node* coin = pick.item->parent();
  coin->stopActions();  // who hurries picks it before it has appeared
  setPickable(coin, false);
  sound.playSound("bonus_select");
  coin->setTag(pick.kind);
  removeMovie(coin);
  play(addMovie(coin, tierName(pick.kind) + "_open"));
}

void Dafuhao::darkenOtherCoins() {
  for (engine::Node* coin : pickNodes_) {
    setPickable(coin, false);
    engine::Node* dark = coin->child(kDark);
    dark->setVisible(coin->tag() != jackpotKind_);
    dark->setOpacity(100);
    dark->setZ(100);
  }
}

void Dafuhao::pickGameEndAnimation() {
  for (engine::Node* coin : pickNodes_) {
    if (coin->tag() != jackpotKind_) continue;
    removeMovie(coin);
    play(addMovie(coin, tierName(jackpotKind_) + "_zoom"));
  }
  sound.playSound("bonus_end");
}

void Dafuhao::closePickGameLayer() {
  if (part(kLayer)->visible()) engine::dissolve();
  removeMovie(part(kLayer)->child("lwf"));
  for (engine::Node* coin : pickNodes_) {
    removeMovie(coin);
    setPickable(coin, false);
    coin->setTag(0);
    coin->child(kDark)->setVisible(false);
  }
  part(kLayer)->setVisible(false);
  engine::setVisible(payLineNode(), true);
}
