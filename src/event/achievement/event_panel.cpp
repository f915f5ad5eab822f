#include "event/achievement/event_panel.h"

#include <algorithm>

#include "base/times.h"
#include "engine/core/log.h"
#include "event/achievement/event_scenes.h"
#include "event/game_event.h"
#include "model/lobby_model.h"
#include "net/url_downloader.h"
#include "ui/lobby_events.h"

using engine::strf;

namespace {

constexpr char kRemainTimer[] = "event_remain_time";

bool isMissing(const LobbyItem& machine) {
  return !machine.isPermanent() && !UrlDownloader::getInstance()->isExistResource(machine.getResourceName());
}

}  // namespace

bool EventPanel::init(GameEvent& event) {
  event_ = &event;
  root_ = achievement::build("xmasEventLayer", {{"btnClose", [this] { setVisible(false); }},
                                                {"btnHelp", [this] { showAchievementEventHelpLayer(); }},
                                                {"txtLeftTime", txtLeftTime_},
                                                {"btnGift1", giftButtons_[0]},
                                                {"btnGift1", [this] { requestGift(); }},
                                                {"btnGift2", giftButtons_[1]},
                                                {"btnGift2", [this] { requestGift(); }},
                                                {"btnGift3", giftButtons_[2]},
                                                {"btnGift3", [this] { showAchievementEventGiftPickLayer(); }}});
  if (!Node::init() || !root_) return false;
  add(root_);
  for (int i = 1; i <= kMachines; ++i) {
    if (!findTile(i)) return false;
  }
  on(LobbyEvents::kDownload, [this](engine::Event& e) {
    if (const auto* news = e.data<UrlDownloadEvent>()) onDownloadProgressBar(news->state, news->resourceName);
  });
  setVisible(false);
  return true;
}

bool EventPanel::findTile(int number) {
  EventSlotLayer& tile = slotTiles_[static_cast<size_t>(number - 1)];
  if (!findNodes(root_, "event panel", {{strf("slot%d", number), tile.root}}) ||
      !findNodes(tile.root, "event tile",
                 {{"btnSpin", tile.btnSpin},
                  {"btnSpin", [this, &tile] { onClickSlotEnter(tile.machine); }},
                  {"slotBgOn", tile.slotBgOn},
                  {"slotBgOff", tile.slotBgOff},
                  {"picture", tile.picture},
                  {"imgLocked", tile.imgLocked},
                  {"imgComplete", tile.imgComplete},
                  {"slotDownloadLayer", tile.slotDownloadLayer},
                  {"particle", tile.particle}})) {
    return false;
  }
  setTile(tile, TileState::Locked);
  return true;
}

void EventPanel::setVisible(bool on) {
  Node::setVisible(on);
  if (!on) timers().cancel(kRemainTimer);
}

void EventPanel::updateAchievementEventLayer() {
  const bool completed = event_->getCompleted();
  showOneOf("talk_%02d", completed ? 3 : 1);
  showAchievementEventLeftDay(event_->getAchievementEventRemainDay());
  showAchievementEventGift();
  showAchievementEventSlots();
  showOneOf("uptoPrize%d", completed ? 3 : event_->info().currentTurn);
}

void EventPanel::showOneOf(const char* format, int number) {
  for (int i = 1; i <= 3; ++i) engine::setVisible(root_->child(strf(format, i)), i == number);
}

void EventPanel::showAchievementEventLeftDay(int days) {
  showOneOf("leftday_%d", days >= 0 && days <= 2 ? days : 3);
  txtLeftTime_->setVisible(days == 0);
  timers().cancel(kRemainTimer);
  if (days != 0) return;
  txtLeftTime_->setText(getTimeString(std::max<int64_t>(event_->getAchievementEventRemainTime(), 0)));
  timers().every(kRemainTimer, 1, [this](float) { onScheduleRemainTime(); });
}

void EventPanel::onScheduleRemainTime() {
  const int64_t left = event_->getAchievementEventRemainTime();
  txtLeftTime_->setText(getTimeString(std::max<int64_t>(left, 0)));
  if (left > 0 || giftLayer_) return;  // a gift is collected first
  timers().cancel(kRemainTimer);
  closeGiftPick();
  event_->endEvent();
}

// ---- tiles ----

// A machine that the catalogue does not know takes no tile.
void EventPanel::showAchievementEventSlots() {
  const AchievementEventInfo& info = event_->info();
  auto tile = slotTiles_.begin();
  for (const int kind : info.slotKinds) {
    LobbyItem* machine = LobbyModel::getInstance()->getItem(kind);
    if (!machine || tile == slotTiles_.end()) continue;
    tile->machine = machine;
    tile->picture->setPicture(machine->getImage());
    ++tile;
  }
  openTile_ = nullptr;
  for (int i = 1; i <= kMachines; ++i) {
    const bool done = event_->getCompleted() || i < info.currentGroup || (i == info.currentGroup && info.reward == 1);
    const TileState waiting = i == info.currentGroup ? TileState::Open : TileState::Locked;
    setTile(slotTiles_[static_cast<size_t>(i - 1)], done ? TileState::Complete : waiting);
  }
}

void EventPanel::setTile(EventSlotLayer& tile, TileState state) {
  constexpr engine::Color kDark{0x70, 0x78, 0xA8};
  const bool open = state == TileState::Open;
  if (open && !tile.machine) return;
  tile.slotBgOn->setVisible(open);
  tile.slotBgOff->setVisible(!open);
  tile.picture->setColor(open ? engine::Color{} : kDark);
  tile.btnSpin->setEnabled(open);
  tile.btnSpin->setVisible(open);
  tile.imgLocked->setVisible(state == TileState::Locked);
  tile.imgComplete->setVisible(state == TileState::Complete);
  tile.particle->setVisible(open);
  tile.slotDownloadLayer->setVisible(open && !tile.machine->isDownloading() && isMissing(*tile.machine));
  if (open) openTile_ = &tile;
}

void EventPanel::onClickSlotEnter(LobbyItem* machine) {
  achievement::playSound("christmas_button");
  if (!machine || machine->isDownloading()) return;
  if (isMissing(*machine)) return GameEvent::slotDownload(machine);
  event_->setEventSlotEnter(true);
  engine::raise(LobbyEvents::kEnterMachine, *machine);
}

void EventPanel::onDownloadProgressBar(int state, const std::string& resource) {
  if (!openTile_ || resource != openTile_->machine->getResourceName()) return;
  engine::Node* layer = openTile_->slotDownloadLayer;
  layer->setVisible(true);
  engine::setVisible(layer->child("downloadBtn"), state < 0);  // it has failed and may be tried again
  engine::setVisible(layer->child("progressLayer"), state >= 0 && state < UrlResource::Done);
  auto* bar = layer->find<engine::LoadingBar>("progressLayer/progressBar");
  if (bar && state >= 0) bar->setPercent(static_cast<float>(state));
}

void EventPanel::showAchievementEventHelpLayer() {
  if (helpLayer_) return;
  helpLayer_ = achievement::build("xmasEventHelpLayer", {{"btnClose", [this] { achievement::remove(helpLayer_); }}});
  if (helpLayer_) add(helpLayer_.get());
}
