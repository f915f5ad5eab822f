#pragma once

// A fresh installation with the shipped data files and nobody signed in.
#include <string>
#include <vector>

#include "base/game_setting.h"
#include "base/json.h"
#include "engine/app/loop.h"
#include "engine/core/event.h"
#include "model/app_event.h"
#include "model/dv_slot_data.h"
#include "model/event_news.h"
#include "model/game_db.h"
#include "model/game_user.h"
#include "model/lobby_model.h"
#include "model/lucky_vault_data.h"
#include "model/one_signal_push_manager.h"
#include "model/product_catalogue.h"
#include "model/vip_info.h"
#include "tests/base/game_files.h"
#include "tests/paths.h"

inline jsonw::Document json(const std::string& text) {
  jsonw::Document doc;
  jsonw::parse(doc, text);
  EXPECT_FALSE(doc.IsNull()) << text;
  return doc;
}

class Model : public GameFiles {
 protected:
  Model() {
    engine::becomeMainThread();
    engine::files().addSearchPath(assetsDir());
    restart();
  }
  // What is in memory is gone, the player's folder stays.
  void restart() {
    GameUser::destroyInstance();
    VIPInfo::destoryInstance();
    LobbyModel::destoryInstance();
    DVSlotData::destroyInstance();
    ProductCatalogue::destroyInstance();
    LuckyVaultData::destroyInstance();
    GameDB::destroyInstance();
    AppEvent::destroyInstance();
    EventNews::destroyInstance();
    OneSignalPushManager::destroyInstance();
    GameSetting::destroyInstance();
    engine::store().open(folder + "/player/settings.json");
  }
  GameUser& player() { return *GameUser::getInstance(); }
  void login(const std::string& answer) { player().setWebUserInfo(json(answer)); }
  void later(int64_t seconds) { clock->now += seconds * 1000; }
  int64_t now() { return clock->now / 1000; }
};
