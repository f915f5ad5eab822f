// The covers of a scratch card, the touch that rubs them away, and the win.
#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "base/sound_manager.h"
#include "base/spine_wrapper.h"
#include "engine/anim/action.h"
#include "minigames/lotto_layer.h"
#include "minigames/scratch_layer.h"
#include "model/stat_manager.h"
#include "ui/gains.h"

namespace act = engine::act;

namespace {

constexpr float kBrush = 30, kReach = 50;  // radius of what a touch rubs away, and of what counts as rubbed
constexpr float kStep = 8;                 // between two prints of the brush on the touch's way
constexpr float kFade = 0.7f;
constexpr int kCardFront = 999;

// Both in the same coordinates.
bool rubbed(const engine::Node* n, engine::Vec2 p) {
  const engine::Vec2 way = p - n->position();
  const float w = n->size().w * n->scale().x / 2, h = n->size().h * n->scale().y / 2;
  return std::hypot(std::max(std::abs(way.x) - w, 0.0f), std::max(std::abs(way.y) - h, 0.0f)) <= kReach;
}

void playOnce(const char* file) {
  SoundManager::getInstance()->playEffectSound(file, false, 1);
}

engine::ActionPtr blinking() {
  return act::forever(act::seq({act::fadeIn(kFade), act::delay(0.3f), act::fadeOut(kFade)}));
}

}  // namespace

// ---- covers ----

// The upper right quarter of the picture is what covers an area.
void LottoLayer::initScratch(Area& area) {
  const engine::Size s = area.node->size();
  area.node->removeAllChildren();
  area.revealed = false;
  area.brush = engine::DrawNode::create();
  area.brush->setErase(true);
  area.brush->dot({}, kBrush, {0, 0, 0, 0});
  area.cover = engine::RenderTexture::create(static_cast<int>(s.w), static_cast<int>(s.h));
  engine::Sprite* foil = engine::Sprite::create("popup/bonus/scratch/scratch_close.png");
  if (!area.cover || !foil) return;
  foil->setScale(area.coverScale);
  area.cover->draw(foil);
  area.cover->setPosition({s.w / 2, s.h / 2});
  area.node->add(area.cover.get(), 1);
}

void LottoLayer::initScratch() {
  initScratch(game_);
  initScratch(number_);
  runButtonAnimation(false);
}

void LottoLayer::runButtonAnimation(bool stop) {
  for (engine::Button* hint : {game_.hint, number_.hint}) {
    hint->stopActions();
    hint->setBright(!stop);
    if (stop) {
      hint->run(act::seq({act::delay(0.3f), act::fadeOut(kFade), act::hide()}));
    } else {
      hint->setVisible(true);
      hint->run(blinking());
    }
  }
}

// ---- the touch ----

bool LottoLayer::onTouchBegan(Area& area, const engine::TouchInfo& touch) {
  const engine::Vec2 at = area.node->toLocal(touch.pos);
  const engine::Size s = area.node->size();
  const bool other = active_ && active_.get() != this;
  if (!popup_->getInitComplete() || !popup_->shows(touch.pos) || !engine::Rect{0, 0, s.w, s.h}.contains(at) || other ||
      state_ == State::Won)
    return false;
  area.last = at;
  if (state_ == State::Idle) startGame();
  return true;
}

// The cover stays until there is something below it.
void LottoLayer::onTouchMoved(Area& area, const engine::TouchInfo& touch) {
  const engine::Vec2 from = area.last, way = area.node->toLocal(touch.pos) - from;
  area.last = from + way;
  if (state_ != State::Open) return;
  const int prints = std::max(1, static_cast<int>(std::ceil(std::hypot(way.x, way.y) / kStep)));
  for (int i = 1; i <= prints; ++i) rub(area, from + way * (static_cast<float>(i) / static_cast<float>(prints)));
  playEffectSound(area);
  if (game_.revealed && number_.revealed) finishGame();
}

void LottoLayer::rub(Area& area, engine::Vec2 at) {
  area.brush->setPosition(at);
  if (area.cover) eraseByBlend(area.cover.get(), area.brush.get());
  area.revealed = area.revealed || rubbed(area.target, at);
}

void LottoLayer::playEffectSound(const Area& area) {
  constexpr float kInterval = 0.6f;
  if (soundBusy_) return;
  soundBusy_ = true;
  playOnce(area.sound);
  run(act::seq({act::delay(kInterval), act::call([this] { soundBusy_ = false; })}));
}

// ---- the win ----

void LottoLayer::finishGame() {
  state_ = State::Won;
  gamePrize_->setVisible(true);
  playOnce("popup/bonus/scratch/sound/scratch_win.mp3");
  StatManager::logForStat(StatManager::ScratchPay, "LottoLayer::displayWinLayer() - resultPay: %llu",
                          static_cast<unsigned long long>(pay_));
  winLayer_->run(
      act::seq({act::call([this] { uncover(); }), act::delay(2), act::call([this] { setVisibleWinLayer(true); })}));
}

void LottoLayer::uncover() {
  game_.node->removeAllChildren();
  number_.node->removeAllChildren();
  engine::ParticleSystem* stars = engine::ParticleSystem::create("popup/bonus/scratch/scratch_particle.plist");
  if (!stars) return;
  stars->setAutoRemove(true);
  stars->setPosition({game_.node->size().w / 2, game_.node->size().h / 2});
  game_.node->add(stars, kCardFront);
}

void LottoLayer::setVisibleWinLayer(bool on) {
  winLayer_->setVisible(on);
  for (const char* name : {"coinText", "collectBtn"}) engine::setVisible(winLayer_->child(name), false);
  engine::Node* stage = winLayer_->child("spine");
  if (stage) stage->removeAllChildren();
  if (!on) return;
  SpineWrapper::create("motion/scratcher_result/171109_lobby_scratcher_result.skel",
                       "motion/scratcher_result/scratcher_result.atlas", stage, "start", "loop");
  run(act::seq({act::delay(0.5f), act::call([this] {
                  engine::setText(winLayer_->child("coinText"), getCurrencyString(pay_, "$"));
                  for (const char* name : {"coinText", "collectBtn"}) {
                    engine::setVisible(winLayer_->child(name), true);
                  }
                })}));
}

void LottoLayer::onTouchCollectBtn() {
  setVisibleWinLayer(false);
  if (!isBonus_) {
    betLayer_->setVisible(false);
    tryAgainLayer_->setVisible(true);
    if (againBtn_->runningActions() == 0) againBtn_->run(blinking());
  }
  collectCoins(prize_);
  active_ = nullptr;
  popup_->setCloseButtonEnabled(true);
  popup_->setMoveLottoPage();
}

void LottoLayer::onTouchAgainBtn() {
  if (active_.get() == this) active_ = nullptr;
  state_ = State::Idle;
  setVisibleWinLayer(false);
  gamePrize_->setVisible(false);
  tryAgainLayer_->setVisible(false);
  betLayer_->setVisible(!isBonus_);
  initScratch();
}
