// The event panel's gifts: the first two are paid at once, the third is picked from six boxes.
#include "base/numbers.h"
#include "base/sound_manager.h"
#include "engine/anim/action.h"
#include "engine/core/log.h"
#include "event/achievement/event_panel.h"
#include "event/achievement/event_scenes.h"
#include "event/game_event.h"
#include "model/game_user.h"
#include "ui/gains.h"
#include "ui/message_layer.h"

namespace act = engine::act;

namespace {

constexpr char kPickTimer[] = "event_remain_giftpick";
constexpr float kPickPatience = 16, kRevealTime = 3;  // seconds

void enable(engine::Widget* button, bool on) {
  button->setEnabled(on);
  button->setBright(on);
}

void animationGiftButton(engine::Node* button) {
  button->run(act::forever(act::seq({act::scaleTo(0.5f, 0.9f), act::scaleTo(0.5f, 1.1f)})));
}

}  // namespace

void EventPanel::showAchievementEventGift() {
  const AchievementEventInfo& info = event_->info();
  for (int i = 1; i <= kMachines; ++i) {
    engine::Button* button = giftButtons_[static_cast<size_t>(i - 1)];
    const bool ready = !event_->getCompleted() && i == info.currentGroup && info.giftReady();
    button->stopActions();
    button->setScale(1);
    button->setVisible(!event_->getCompleted() && i >= info.currentGroup);
    enable(button, ready);
    if (ready) animationGiftButton(button);
    if (ready && i == kMachines) showOneOf("talk_%02d", 2);
  }
}

// One request at a time: the buttons wait for its answer.
void EventPanel::requestGift() {
  for (engine::Button* button : giftButtons_) button->setEnabled(false);
  if (!event_->requestGift()) giftRefused();
}

// Asking again is safe: the server repeats a gift that it has paid already.
void EventPanel::giftRefused() {
  if (!giftLayer_) showAchievementEventGift();
}

// ---- six boxes ----

void EventPanel::showAchievementEventGiftPickLayer() {
  if (pickLayer_) return;
  engine::Node* layer = achievement::build("xmasEventPickGiftLayer", {{"btnClose", [this] { closeGiftPick(); }}});
  for (size_t i = 0; i < giftBoxButtons_.size(); ++i) {
    const std::string name = engine::strf("btnGift%zu", i + 1);
    if (!layer ||
        !findNodes(layer, "gift pick",
                   {{name, giftBoxButtons_[i]}, {name, [this](engine::Widget* box) { sendGiftPick(box); }}})) {
      return;
    }
    engine::setVisible(giftBoxButtons_[i]->child("txtCoin"), false);
  }
  add(layer);
  pickLayer_ = layer;
  SoundManager::getInstance()->stopBGM();
  SoundManager::getInstance()->playBGMSound("event/xmas/sounds/christmas_pick_bgm.mp3", true);
}

void EventPanel::sendGiftPick(engine::Widget* picked) {
  pickLayer_->child("btnClose")->setVisible(false);
  for (engine::Button* box : giftBoxButtons_) enable(box, false);
  picked->setBright(true);
  achievement::playSound("christmas_pick_select");
  requestGift();
  timers().once(kPickTimer, kPickPatience, [this](float) {
    closeGiftPick();
    showAchievementEventGift();
    showMessage("Request time out.");
  });
}

void EventPanel::closeGiftPick() {
  timers().cancel(kPickTimer);
  if (!pickLayer_) return;
  achievement::remove(pickLayer_);
  SoundManager::getInstance()->stopBGM();
  SoundManager::getInstance()->playBGM("lobby", true);
}

void EventPanel::revealBoxes(const AchievementEventGift& gift) {
  if (!pickLayer_ || gift.box.size() != giftBoxButtons_.size()) return;
  const std::vector<int64_t> others = gift.otherBoxes();
  auto next = others.begin();
  for (engine::Button* box : giftBoxButtons_) {
    const int64_t coins = box->bright() || next == others.end() ? gift.value : *next++;
    engine::setText(box->child("txtCoin"), getCurrencyString(static_cast<uint64_t>(coins)));
    engine::setVisible(box->child("txtCoin"), true);
  }
}

// ---- the prize ----

void EventPanel::showGift(const AchievementEventGift& gift) {
  timers().cancel(kPickTimer);
  if (giftLayer_) return;
  GameUser::getInstance()->coins().win(prize_, static_cast<uint64_t>(gift.value));
  const bool picked = !gift.box.empty();
  const auto take = [this] { collect(); };
  engine::Label* coins = nullptr;
  engine::Node* layer = achievement::build(picked ? "xmasEventCompleteLayer" : "xmasEventCollectLayer",
                                           {{"btnClose", take}, {"btnCollect", take}, {"txtCoin", coins}});
  if (!layer) return collect();
  coins->setText(getCurrencyString(static_cast<uint64_t>(gift.value), "$ "));
  revealBoxes(gift);
  add(layer);
  giftLayer_ = layer;
  layer->setVisible(!picked);
  layer->run(act::seq({act::delay(picked ? kRevealTime : 0),
                       act::call([] { achievement::playSound("christmas_reward_popup"); }), act::show()}));
}

void EventPanel::collect() {
  collectCoins(prize_);
  event_->requestInfo();
  closeGiftPick();
  achievement::remove(giftLayer_);
}
