// A join button pushes the loading scene of its variant.
#include "videopoker/video_poker_lobby_layer.h"

#include "base/game_setting.h"
#include "engine/app/stage.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "model/game_user.h"
#include "ui/message_layer.h"
#include "videopoker/video_poker_loading_scene.h"
#include "videopoker/video_poker_model.h"

int videoPokerBackground() {
  const int sex = GameUser::getInstance()->getSex();
  return sex != 0 ? sex : engine::rng().range(1, 2);
}

bool VideoPokerLobbyLayer::initNode(std::string_view file) {
  engine::Node* title = nullptr;
  engine::Widget* close = nullptr;
  if (!build(file, {{"lobbyBg1", lobbyBg1_}, {"lobbyBg2", lobbyBg2_}, {"lobby_title", title}, {"closeBtn", close}})) {
    return false;
  }
  for (const char* name : {"VP_lobby_title_b_1", "VP_lobby_title_b_2"}) engine::setVisible(root()->child(name), false);
  setSize(lobbyBg1_->size());
  root()->setPosition({size().w / 2, size().h / 2});
  close->onClick([this](engine::Widget*) { closePopup(); });
  close->setVisible(false);
  if (GameSetting::getInstance()->isScreenHd()) close->setX(-engine::stage().design().w / 2 + close->size().w / 4);
  for (int kind = 1; kind <= VideoPokerModel::kKinds; ++kind) {
    engine::Widget* join = nullptr;
    if (!findNodes(root(), file, {{engine::strf("btnJoin%d", kind), join}})) return false;
    join->setTag(kind);
    join->onClick([this](engine::Widget* sender) { onTouchPlayButton(sender); });
  }
  return true;
}

void VideoPokerLobbyLayer::showPopup(engine::Node* parent, float) {
  if (!parent) return;
  parent->add(this);
  show();
}

void VideoPokerLobbyLayer::show() {
  const bool first = videoPokerBackground() == 1;
  lobbyBg1_->setVisible(first);
  lobbyBg2_->setVisible(!first);
  const engine::Size room = parent()->size();
  setAnchor({0, 0});
  setPosition(GameSetting::getInstance()->isScreenHd() ? engine::Vec2{(room.w - size().w) / 2, (room.h - size().h) / 2}
                                                       : engine::Vec2{0, room.h / 2 - 0.55f * size().h});
  setVisible(true);
}

void VideoPokerLobbyLayer::onTouchPlayButton(engine::Widget* sender) {
  if (!engine::stage().push(VideoPokerLoadingScene::createScene(sender->tag())))
    showMessage(VideoPokerLoadingScene::kSorry);
}
