// Video poker, whose lobby stands in place of the machines, and the gems that the VIP club pays out.
#include "lobby/lobby_scene.h"
#include "model/game_user.h"
#include "net/game_web.h"
#include "session/web_request.h"
#include "ui/lobby_events.h"
#include "ui/message_layer.h"
#include "ui/popups.h"

void LobbyScene::onTouchVideoPoker() {
  if (fetchFirst(LobbyModel::getInstance()->getVideoPokerItem())) return;
  playButtonSound(kClick);
  createVideoLobbyLayer();
}

bool LobbyScene::createVideoLobbyLayer() {
  PopupLayer* lobby = createPopup("videoPokerLobby");
  if (!lobby) return false;
  videoPokerLobbyLayer_ = lobby;
  videoPokerLobbyShown_ = true;
  presentPopup(
      lobby,
      [this](int) {
        if (videoPokerLobbyShown_) showSlotLobbyLayer();
      },
      mainSceneNode_);
  setHomeButtonEnable(true);
  engine::setVisible(slotLobbyLayer_, false);
  return true;
}

void LobbyScene::closeVideoLobbyLayer() {
  videoPokerLobbyShown_ = false;
  if (PopupLayer* lobby = videoPokerLobbyLayer_.get()) lobby->closePopup(true);
}

// The VIP club hears of it as "vipGemClaim"; the top bar counts the gems here.
void LobbyScene::callbackWebReqGemClaim(engine::Event& event) {
  jsonw::Document nothing;
  auto* answer = event.data<jsonw::Document>();
  if (!answer) answer = &nothing;
  engine::raise(LobbyEvents::kGemsClaimed, *answer);
  if (GameWeb::isHttpError(answer) || jsonw::GetInt(answer, "rc") < 0) {
    if (!jsonw::GetString(answer, "userid").empty()) return;
    WebRequest::requestUserInfo();  // the server may have paid all the same
    presentPopup(MessageLayer::create(MessageLayer::Ok, "Gem collection failed.\nPlease try again later."), {}, this);
    return;
  }
  if (VIP* record = GameUser::getInstance()->getVIP()) record->setGemRewardUse(1);
  if (const auto gems = jsonw::amount(answer, "usergem")) setGemTopParticleAction(*gems, 0, 1);
}
