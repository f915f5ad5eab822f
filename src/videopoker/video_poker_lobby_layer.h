#pragma once

// The chooser of the eight variants. It stands in the lobby in place of the machines, below the top bar, whose home
// button leads back, as the back key does.
#include "ui/in_front.h"
#include "ui/popup_layer.h"

class VideoPokerLobbyLayer : public PopupLayer, public InPlaceOfView {
 public:
  static VideoPokerLobbyLayer* create(std::string_view file) { return engine::make<VideoPokerLobbyLayer>(file); }
  using PopupLayer::init;
  bool init(std::string_view file) { return PopupLayer::init() && initNode(file); }
  void showPopup(engine::Node* parent, float unused) override;
  bool onTouchBegan(const engine::TouchInfo&) override { return false; }

 private:
  bool initNode(std::string_view file);
  void show();
  void onTouchPlayButton(engine::Widget* sender);

  engine::Node *lobbyBg1_ = nullptr, *lobbyBg2_ = nullptr;
};

int videoPokerBackground();  // 1 or 2: the player's sex, or either when it is not known
