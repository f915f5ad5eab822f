#include "event/game_event.h"

#include "model/game_user.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

GameEvent::GameEvent() {
  listeners_.on("allin_log", [this](engine::Event& e) { onWebResponseAllinLog(e.data<jsonw::Document>()); });
}

// An ad while there are some left today, else the shop.
void GameEvent::onWebResponseAllinLog(const jsonw::Document* answer) {
  const jsonw::Value* ads = nullptr;
  if (answer && answer->IsObject()) {
    if (jsonw::getValue(*answer, "key")) GameUser::getInstance()->setAllinKey(jsonw::GetInt(*answer, "key"));
    ads = jsonw::getObject(*answer, "ads");
  }
  const int left = ads ? jsonw::GetInt(*ads, "remainCount") : 0;
  if (left >= 1) {
    openPopup("adsAllIn", {{"coins", jsonw::GetInt64(*ads, "rewardCoin")}, {"left", left}});
  } else if (GameUser::getInstance()->getPlace() != 8) {  // video poker has opened the shop itself
    openPopup("coinShop", {{"from", ""}});
  }
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->setVisibleProcessingLayer(false);
}
