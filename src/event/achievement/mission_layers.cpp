// What the achievement event shows in a slot room: its invitation, the mission button, the missions, and its end.
#include <algorithm>

#include "base/game_setting.h"
#include "engine/core/log.h"
#include "engine/scenefile/scenefile.h"
#include "event/achievement/event_scenes.h"
#include "event/game_event.h"
#include "session/web_request.h"
#include "slot/core/room/slot_scene.h"
#include "ui/popups.h"

using achievement::build;
using achievement::playSound;
using achievement::sceneFile;
using engine::strf;

namespace {

constexpr char kStatLayer[] = "xmasEventMissionStatLayer";

struct MissionBar {
  engine::Label *txtMission = nullptr, *txtRate = nullptr;
  engine::Node* gageFull = nullptr;
  engine::LoadingBar* gageBar = nullptr;
};

void showMission(engine::Node* layer, int row, const AchievementEventSlot& mission) {
  MissionBar bar;
  if (!findNodes(layer, "missions",
                 {{strf("txtMission%d", row), bar.txtMission},
                  {strf("txtRate%d", row), bar.txtRate},
                  {strf("gage_full_%d", row), bar.gageFull},
                  {strf("gage_bar_%d", row), bar.gageBar}})) {
    return;
  }
  bar.txtMission->setText(mission.title);
  bar.txtRate->setText(mission.achieveText);
  bar.gageFull->setVisible(mission.done());
  bar.gageBar->setPercent(mission.goal > 0 ? 100 * static_cast<float>(mission.now) / static_cast<float>(mission.goal)
                                           : 100);
}

}  // namespace

void GameEvent::goToEvent() {
  eventNotiGoto_ = true;
  if (SlotScene* scene = room()) scene->gotoLobbyScene();
}

void GameEvent::showAchievementEventNoticeLayer(engine::Node* parent) {
  Sheet* sheet = Sheet::create();
  const auto choice = [this, sheet](bool go) {
    return [this, sheet, go] {
      playSound("christmas_button");
      sheet->closePopup(false);
      eventNotiGoto_ = false;
      if (go) goToEvent();
    };
  };
  if (sheet->build(sceneFile("xmasEventNoticeLayer"),
                   {{"btnContinue", choice(false)}, {"btnGoToEvent", choice(true)}, {"btnClose", sheet->closing()}})) {
    presentPopup(sheet, {}, parent);
  }
}

// ---- the mission button ----

void GameEvent::showAchievementEventMissionStatLayer(SlotScene* scene) {
  constexpr float kTallScreenY = 128;  // there the video button has the corner, and the reels come close to the edge
  const auto open = [this] { showAchievementEventMissionLayer(); };
  engine::Node* button = nullptr;
  statLayer_ = build(kStatLayer, {{"btnMission", button}, {"btnMission", open}, {"btnMissionComplete", open}});
  if (!statLayer_) return;
  const float y = scene->size().h - (button->size().h / 2 + 100);
  statLayer_->setPosition({button->size().w / 2 + 10, GameSetting::getInstance()->isScreenHd() ? kTallScreenY : y});
  scene->getMargin()->add(statLayer_.get());
  showAchievementEventMissionLayer();
  updateAchievementEventMissionStatLayer();
  WebRequest::requestAchievementEvent(Enter, WebRequest::kAchievementEnterAnswer);
}

void GameEvent::updateAchievementEventMissionStatLayer() {
  if (!statLayer_) return;
  const bool done = std::ranges::all_of(info_.spread, &AchievementEventSlot::done);
  statLayer_->child("btnMission")->setVisible(!done);
  statLayer_->child("btnMissionComplete")->setVisible(done);
}

void GameEvent::animationMissionAlram() {
  engine::Timeline* alarm = statLayer_ ? engine::Timeline::create(sceneFile(kStatLayer)) : nullptr;
  if (!alarm) return;
  playSound("christmas_complete_alarm");
  statLayer_->stopActions();
  statLayer_->run(alarm);
  alarm->onLast([this] { updateAchievementEventMissionStatLayer(); });
  alarm->play(false);
}

// ---- the missions ----

void GameEvent::showAchievementEventMissionLayer() {
  if (!room()) return;
  Sheet* sheet = Sheet::create();
  const auto choice = [this, sheet](bool go) {
    return [this, sheet, go] {
      playSound("christmas_button");
      sheet->closePopup(false);
      if (go) goToEvent();
    };
  };
  if (missionLayer_) missionLayer_->closePopup(true);
  if (!sheet->build(sceneFile("xmasEventMissionLayer"), {{"btnContinue", choice(false)},
                                                         {"btnContinue2", choice(false)},
                                                         {"btnGoToEvent", choice(true)},
                                                         {"btnClose", sheet->closing()}})) {
    return;
  }
  missionLayer_ = sheet;
  updateAchievementEventMissionLayer();
  presentPopup(sheet);
}

void GameEvent::updateAchievementEventMissionLayer() {
  if (!missionLayer_) return;
  engine::Node* layer = missionLayer_->root();
  const int rows = std::min(info_.iterationType, static_cast<int>(info_.spread.size()));
  for (int row = 1; row <= rows; ++row) showMission(layer, row, info_.spread[static_cast<size_t>(row - 1)]);
  const bool done = info_.complete || info_.giftReady();
  for (const char* name : {"imgComplete", "btnContinue2", "btnGoToEvent"}) engine::setVisible(layer->child(name), done);
  for (const char* name : {"imgGift", "btnContinue"}) engine::setVisible(layer->child(name), !done);
}

// ---- the end ----

void GameEvent::showAchievementEventEndLayer() {
  SlotScene* scene = room();
  endLayerPending_ = scene && seriesRuns();
  const bool inPanel = !scene && panel_ && panel_->visible();
  if (endLayerPending_ || endLayer_ || !(scene ? eventSlotEnter_ : inPanel)) return;
  Sheet* sheet = Sheet::create();
  const auto close = [this, sheet] {
    engine::setVisible(statLayer_.get(), false);
    sheet->closePopup(false);
  };
  const auto leave = [this, close] {
    close();
    engine::setVisible(panel_.get(), false);
    if (SlotScene* now = room()) return now->gotoLobbyScene();
    requestInfo();  // the next month's
  };
  if (!sheet->build(sceneFile("xmasEventEndLayer"),
                    {{"btnGoToLobby", leave}, {"btnGoToLobby1", leave}, {"btnContinue", close}})) {
    return;
  }
  for (const char* name : {"btnGoToLobby", "btnContinue"}) sheet->root()->child(name)->setVisible(!inPanel);
  sheet->root()->child("btnGoToLobby1")->setVisible(inPanel);
  endLayer_ = sheet;
  sheet->comesUnasked(true);
  presentPopup(sheet);
}
