// What the achievement event shows in a slot room: its invitation, the mission button, the missions, and its end.
#include <algorithm>

#include "base/game_setting.h"
#include "engine/core/log.h"
#include "engine/scenefile/scenefile.h"
#include "event/achievement/event_scenes.h"
#include "event/game_event.h"
#include "slot/core/room/slot_scene.h"

using achievement::build;
using achievement::playSound;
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
  const auto close = [this] { achievement::remove(noticeLayer_); };
  const auto choice = [this, close](bool go) {
    return [this, close, go] {
      playSound("christmas_button");
      eventNotiGoto_ = false;
      if (go) goToEvent();
      close();
    };
  };
  noticeLayer_ = build("xmasEventNoticeLayer",
                       {{"btnContinue", choice(false)}, {"btnGoToEvent", choice(true)}, {"btnClose", close}});
  if (noticeLayer_) achievement::addCentred(parent, noticeLayer_.get());
}

// ---- the mission button ----

void GameEvent::showAchievementEventMissionStatLayer(engine::Node* parent) {
  constexpr float kTallScreenY = 128;  // there the video button has the corner, and the reels come close to the edge
  const auto open = [this] { showAchievementEventMissionLayer(); };
  engine::Node* button = nullptr;
  statLayer_ = build(kStatLayer, {{"btnMission", button}, {"btnMission", open}, {"btnMissionComplete", open}});
  if (!statLayer_) return;
  const float y = parent->size().h - (button->size().h / 2 + 100);
  statLayer_->setPosition({button->size().w / 2 + 10, GameSetting::getInstance()->isScreenHd() ? kTallScreenY : y});
  parent->add(statLayer_.get());
  showAchievementEventMissionLayer();
  updateAchievementEventMissionStatLayer();
  WebRequest::requestAchievementEvent(Enter, "achievement_enter");
}

void GameEvent::updateAchievementEventMissionStatLayer() {
  if (!statLayer_) return;
  const bool done = std::ranges::all_of(info_.spread, &AchievementEventSlot::done);
  statLayer_->child("btnMission")->setVisible(!done);
  statLayer_->child("btnMissionComplete")->setVisible(done);
}

void GameEvent::animationMissionAlram() {
  engine::Timeline* alarm = statLayer_ ? engine::Timeline::create(achievement::sceneFile(kStatLayer)) : nullptr;
  if (!alarm) return;
  playSound("christmas_complete_alarm");
  statLayer_->stopActions();
  statLayer_->run(alarm);
  alarm->onLast([this] { updateAchievementEventMissionStatLayer(); });
  alarm->play(false);
}

// ---- the missions ----

void GameEvent::showAchievementEventMissionLayer() {
  SlotScene* scene = room();
  if (!scene) return;
  const auto close = [this] { achievement::remove(missionLayer_); };
  const auto choice = [this, close](bool go) {
    return [this, close, go] {
      playSound("christmas_button");
      if (go) goToEvent();
      close();
    };
  };
  close();
  missionLayer_ = build("xmasEventMissionLayer", {{"btnContinue", choice(false)},
                                                  {"btnContinue2", choice(false)},
                                                  {"btnGoToEvent", choice(true)},
                                                  {"btnClose", close}});
  if (!missionLayer_) return;
  updateAchievementEventMissionLayer();
  achievement::addCentred(scene, missionLayer_.get());
}

void GameEvent::updateAchievementEventMissionLayer() {
  engine::Node* layer = missionLayer_.get();
  if (!layer) return;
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
  const auto close = [this] {
    engine::setVisible(statLayer_.get(), false);
    achievement::remove(endLayer_);
  };
  const auto leave = [this, close] {
    engine::setVisible(panel_.get(), false);
    if (SlotScene* now = room()) now->gotoLobbyScene();
    close();
  };
  endLayer_ = build("xmasEventEndLayer", {{"btnGoToLobby", leave}, {"btnGoToLobby1", leave}, {"btnContinue", close}});
  if (!endLayer_) return;
  for (const char* name : {"btnGoToLobby", "btnContinue"}) endLayer_->child(name)->setVisible(!inPanel);
  endLayer_->child("btnGoToLobby1")->setVisible(inPanel);
  achievement::addCentred(inPanel ? static_cast<engine::Node*>(panel_.get()) : scene, endLayer_.get());
}
