/*
 * Lets tests of the game's frame enter a scene with a chosen bar, screen shape and place, and ask
 * it afterwards what the frame wanted. FrameTest first writes one small scene file for each bar;
 * enter() then sets the screen, the design size and the place before it builds the FrameScene that
 * loads the file. The name passed must therefore be one of those written, or empty.
 */
#pragma once

// A small screen of the game: the night sky, a top bar, and notes of what the frame asks of its scene.
#include <string>

#include "base/game_setting.h"
#include "engine/core/log.h"
#include "engine/headless_fixture.h"
#include "engine/scenefile/scenefile.h"
#include "model/game_user.h"
#include "model/place.h"
#include "ui/parent_scene.h"
#include "ui/popup_layer.h"
#include "ui/scene_resource.h"

class FrameScene : public ParentScene {
 public:
  // A part of "topUi/top" in a scene of its own; "": no bar, like the loading scenes.
  static FrameScene* create(const std::string& bar) { return engine::make<FrameScene>(bar); }
  // file_ must be set first, as createRootNode() reads it. User values are filled in only when the
  // top layer was found complete.
  bool init(const std::string& bar) {
    file_ = bar.empty() ? "" : "test/" + bar + ".csb";
    if (!ParentScene::init() || !createRootNode()) return false;
    add(root_);
    whole = setTopLayer(root_->child("topLayer"));
    if (whole) setUserInfo();
    return true;
  }
  engine::Node* createRootNode() override {
    return root_ = file_.empty() ? engine::Node::create() : engine::loadScene(file_);
  }
  engine::Node* getRootNode() override { return root_; }
  void requestLeaveScene(bool now, bool ask) override {
    // now wins over ask: with both set only "leave " is noted. With neither, nothing is noted, yet
    // leavePrompt_ is still reset.
    told += now ? "leave " : ask ? "ask " : "";
    leavePrompt_ = ask;
  }
  void onConnectionRetryCallback() override { told += "retry "; }

  std::string told;
  bool whole = false;

 private:
  std::string file_;
  engine::Node* root_ = nullptr;
};

class FrameTest : public engine::HeadlessTest {
 protected:
  FrameTest() {
    for (const char* bar : {"lobby", "room", "lobby_hd", "room_hd"}) {
      const bool narrow = std::string(bar).ends_with("_hd");
      // The sky stands at half the design width, 1106 / 2 = 553 or 1334 / 2 = 667, and the bar at
      // the upper edge, 830 or 750.
      put(std::string("test/") + bar + ".json",
          engine::strf(R"({"kids": {"sky": {"sprite": "loading/bg.png", "at": [%d, 375]},
                           "topLayer": {"use": "topUi/top#%s", "at": [0, %d]}}})",
                       narrow ? 553 : 667, bar, narrow ? 830 : 750));
    }
    GameUser::destroyInstance();
    player().setCoin(12'480'350);
    player().setGem(1260);
    player().setLevel(27);
  }
  FrameScene* enter(const std::string& bar, int place = Place::Lobby) {
    const bool narrow = bar.ends_with("_hd");
    GameSetting::getInstance()->setScreenHd(narrow);
    engine::stage().setDesign(narrow ? engine::Size{1106, 830} : engine::Size{1334, 750});
    player().setPlace(place);
    FrameScene* layer = FrameScene::create(bar);
    engine::stage().replace(ParentScene::sceneOf(layer));
    h.frames(2);
    return layer;
  }
  static GameUser& player() { return *GameUser::getInstance(); }
};
