#include "slot/core/popups/popup_player.h"

#include <algorithm>

#include "base/spine_effect_layer.h"
#include "engine/anim/action.h"
#include "slot/core/machine/clip.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/popups/popup_open.h"

namespace act = engine::act;

PopupPlayer::PopupPlayer(SlotMachine& machine) : machine_(machine) {}
PopupPlayer::~PopupPlayer() = default;

// ---- opening ----

void PopupPlayer::open(Popup popup, Step step) {
  const Kind kind = static_cast<Kind>(popup);
  if (const OpenPtr o = find(kind); o && o->step.valid()) return;  // asked twice for the same spin
  const bool shared =
      (kind == BigWin && machine_.spec.wins.common) || (kind == Jackpot && machine_.spec.wins.commonJackpot);
  if (shared) {
    if (!openShared(kind, step)) leave(kind, step);
    return;
  }
  Layer& layer = layers_[kind];
  if (!layer.node) return leave(kind, step);
  auto o = std::make_shared<Open>();
  o->kind = kind;
  o->spec = record(kind);
  engine::Node* node = layer.node;
  machine_.dressPopup(popup, o->spec, node);
  if (!node) return leave(kind, step);
  o->node = node;
  o->home = node == layer.node ? layer.home : node->position();
  o->button = layer.button;
  o->step = step;
  fillTexts(*o, layer);
  begin(o);
}

void PopupPlayer::show(const PopupSpec& spec, engine::Node* layer, Done closed) {
  if (!layer) return closed ? closed() : void();
  auto o = std::make_shared<Open>();
  o->kind = Own;
  o->spec = ownPopup(spec);
  o->node = layer;
  o->home = layer->position();
  o->done = std::move(closed);
  fillTexts(*o, {});
  begin(o);
}

void PopupPlayer::begin(const OpenPtr& o) {
  const PopupSpec& spec = o->spec;
  open_.push_back(o);
  o->node->stopActions();
  o->node->setVisible(false);
  if (spec.dim) showPopupBackground(true);
  if (spec.musicOff) machine_.sound.stopBGMSound();
  machine_.sound.play(spec.alarm);
  const float closable = spec.closable;
  if (closable <= 0)
    o->closable = true;
  else
    machine_.later(o->node.get(), closable, [this, o] { letGo(o); });
  if (!o->button && spec.autoClose > 0) machine_.later(o->node.get(), spec.autoClose, [this, o] { closeSoon(o); });
  if (spec.wait > 0)
    machine_.later(o->node.get(), spec.wait, [this, o] { enter(o); });
  else
    enter(o);
}

void PopupPlayer::enter(const OpenPtr& o) {
  machine_.sound.play(o->spec.sound);
  showFace(*o);
  if (o->kind <= Jackpot) machine_.popupEnters(static_cast<Popup>(o->kind), o->spec, *o->node);
  o->node->setVisible(true);
  o->node->run(act::seq({entrance(*o), act::call([this, o] { entered(o); })}));
}

engine::ActionPtr PopupPlayer::entrance(const Open& o) const {
  const Enter& way = o.spec.enter;
  const float time = way.seconds;
  engine::Node& node = *o.node;
  node.setOpacity(way.kind == Enter::Slide ? 255 : 0);
  switch (way.kind) {
    case Enter::Fade:
      break;
    case Enter::Slide: {
      const float height = way.height > 0 ? way.height : node.size().h;
      node.setPosition(o.home + engine::Vec2{0, height});
      return act::moveTo(time, o.home);
    }
    case Enter::Drop: {
      constexpr float kAbove = 296, kTooLow = 20, kBack = 0.1f;
      node.setPosition(o.home + engine::Vec2{0, kAbove});
      return act::seq({act::together({act::fadeIn(time), act::moveTo(time, o.home - engine::Vec2{0, kTooLow})}),
                       act::moveTo(kBack, o.home)});
    }
    case Enter::Pop:
      return act::seq({act::scaleTo(time / 4, 0.1f), act::fadeIn(time / 2), act::scaleTo(time / 4, 1)});
  }
  return act::fadeIn(time);
}

void PopupPlayer::entered(const OpenPtr& o) {
  if (o->spec.clip.kind != Clip::None) playClip(o->node.get(), o->spec.clip);
  StepChain steps(machine_);
  if (o->kind <= Jackpot) machine_.popupShown(static_cast<Popup>(o->kind), steps);
  steps.start([this, o] { hold(o); });
}

void PopupPlayer::hold(const OpenPtr& o) {
  if (o->closing) return;
  constexpr float kReading = 2;  // of a notice that nothing else closes
  float seconds = o->spec.hold;
  if (seconds < 0 && o->kind == Notice && !o->button) seconds = kReading;
  if (seconds == 0) return closeSoon(o);
  if (seconds > 0) machine_.later(o->node.get(), seconds, [this, o] { closeSoon(o); });
}

// ---- closing ----

PopupPlayer::OpenPtr PopupPlayer::find(Kind kind) const {
  for (const OpenPtr& o : open_)
    if (o->kind == kind) return o;
  return nullptr;
}

bool PopupPlayer::shown(Popup popup) const {
  const OpenPtr o = find(static_cast<Kind>(popup));
  return o && o->closable;
}

bool PopupPlayer::closeFor(int state) {
  machine_.payTable.closePayTableLayer();
  if (!machine_.currentSpin()) return false;
  const auto shut = [this](Kind kind) {
    const OpenPtr o = find(kind);
    if (o && o->closable) close(o);
    return o && o->closing;
  };
  if (state == 35) shut(Summary);
  if (state == 60 && (!layers_[Notice].button || record(Notice).skippable)) shut(Notice);  // a choice cannot be skipped
  if ((state == 40 || state == 201) && !shut(Lucky)) {
    shut(BigWin);
    shut(Jackpot);
  }
  return true;
}

void PopupPlayer::closeNotice() {
  if (const OpenPtr o = find(Notice); o && o->closable) close(o);
}

void PopupPlayer::letGo(const OpenPtr& o) {
  o->closable = true;
  if (o->wanted) closeSoon(o);
}

// As soon as it may be closed.
void PopupPlayer::closeSoon(const OpenPtr& o) {
  o->wanted = true;
  if (o->closing || !o->closable) return;
  if (o->kind == Notice)
    machine_.closeFreeSpinNotiLayer("");
  else
    close(o);
}

void PopupPlayer::close(const OpenPtr& o) {
  if (o->closing) return;
  o->closing = true;
  std::erase(open_, o);
  if (o->spec.dim || o->kind != Own) showPopupBackground(false);  // the count of a big win may have put it on
  if (o->kind == BigWin || o->kind == Lucky) machine_.sound.stopWinSound();
  if (o->kind == Jackpot) machine_.sound.stopJackpotSound();
  o->node->stopActions();
  const float fade = o->spec.fadeOut;
  o->node->run(act::seq({fade > 0 ? act::fadeOut(fade) : nullptr, act::hide(), act::call([this, o] { closed(o); })}));
}

void PopupPlayer::closed(const OpenPtr& o) {
  putAway(*o);
  const bool bigWinFollows = o->kind == Summary && machine_.isBigWin();
  if (o->spec.musicAtClose && !bigWinFollows) machine_.sound.playFittingMusic();
  goOn(*o);
}

// As the scene file has it, for the next time.
void PopupPlayer::putAway(const Open& o) {
  stopClip(o.node.get());
  o.node->setVisible(false);
  o.node->setPosition(o.home);
  o.node->setOpacity(255);
  if (!o.shared) return;
  o.shared->clearSpineEffectNode();
  o.node->removeFromParent();
  engine::textures().dropUnused();
}

void PopupPlayer::goOn(const Open& o) {
  const Step step = o.step;
  switch (o.kind) {
    case Notice:
      return machine_.displayFreeSpinDisplayLayer(step);
    case Extra:
      if (machine_.spec.free.countAfterExtra) machine_.setFreeSpinCount(step->getFreeSpin() - step->getFreeIndex());
      step.done();
      return;
    case Summary:
      step.done();
      return machine_.afterCloseLayout(2);
    case BigWin:
      offerOrOn(step);
      return machine_.afterCloseLayout(0);
    case Jackpot:
      step.done();
      return machine_.afterCloseLayout(1);
    case Lucky:
      machine_.special.endLucky();
      offerOrOn(step);
      return machine_.afterCloseLayout(5);
    case Own:
      if (o.done) o.done();
  }
}

void PopupPlayer::offerOrOn(const Step& step) {
  if (machine_.special.offerPending())
    machine_.special.showGreatWinOfferLayer([step] { step.done(); });
  else
    step.done();
}

// There is nothing to show: the spin goes on as if it had been closed.
void PopupPlayer::leave(Kind kind, const Step& step) {
  showPopupBackground(false);
  if (kind == Lucky) machine_.special.endLucky();
  if (kind == Notice)
    machine_.displayFreeSpinDisplayLayer(step);
  else
    step.done();
}

void PopupPlayer::forget() {
  for (const OpenPtr& o : std::exchange(open_, {})) {
    o->closing = true;
    putAway(*o);
    showPopupBackground(false);
  }
}

void PopupPlayer::stopBigwinLayer() {
  const OpenPtr o = find(BigWin);
  if (!o) return;
  o->node->stopActions();
  o->node->setVisible(false);
}

void PopupPlayer::closeAdsAfterBigwinLayer() {
  const OpenPtr o = find(BigWin);
  if (!o) return;
  o->node->setVisible(true);
  close(o);
}
