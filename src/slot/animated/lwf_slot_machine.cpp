#include "slot/animated/lwf_slot_machine.h"

#include "base/lwf_wrapper.h"
#include "slot/animated/animated_spec.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"

namespace act = engine::act;

LWFSlotMachine::LWFSlotMachine(MachineSpec record) : RingMachine(movieMachine(std::move(record))) {}

bool LWFSlotMachine::initBase() {
  if (engine::Node* summary = popupLayer(Popup::Summary)) closesPopup(summary->find("completed/okBtn"));
  return RingMachine::initBase();
}

// ---- movies by name ----

void LWFSlotMachine::runMovie(const std::string& name, const std::string& key, engine::Node* parent) {
  stopMovie(name);
  const LWFInfo* info = parent ? SlotModel::getInstance()->effects().getLWFInfo(name, key) : nullptr;
  LWFWrapper* movie = info ? LWFWrapper::create(info->files) : nullptr;
  if (!movie) return;
  movieMap_[name] = movie;
  parent->add(movie);
  movie->playMovie();
  if (info->delay > 0) later(this, info->delay, [this, name] { stopMovie(name); });
}

void LWFSlotMachine::stopMovie(const std::string& name) {
  if (LWFWrapper* movie = getMovie(name)) movie->removeFromParent();
  movieMap_.erase(name);
}

LWFWrapper* LWFSlotMachine::getMovie(const std::string& name) const {
  const auto found = movieMap_.find(name);
  return found == movieMap_.end() ? nullptr : static_cast<LWFWrapper*>(found->second.get());
}

// ---- popups ----

int LWFSlotMachine::popupFace(Popup popup) const {
  if (popup != Popup::Summary) return RingMachine::popupFace(popup);
  return getTotalWinCoin() == 0 ? 0 : isWinCoinOverTotalBet() ? 2 : 1;
}

// Texts and buttons come in with the movie, after the layer.
void LWFSlotMachine::popupEnters(Popup popup, const PopupSpec& shown, engine::Node& layer) {
  constexpr float kFade = 1;
  RingMachine::popupEnters(popup, shown, layer);
  for (engine::Node* part : popupParts(popup, shown, layer)) {
    part->stopActions();
    part->setOpacity(0);
    part->run(act::seq({act::delay(shown.enter.get().seconds), act::fadeIn(kFade)}));
  }
}
