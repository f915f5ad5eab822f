#pragma once

// The way into a variant: enters it on the server, fetches its pay table and loads the cards, then makes room for the
// table. After a minute without all three it offers the way back.
#include "ui/parent_scene.h"

class VideoPokerLoadingScene : public ParentScene {
 public:
  static constexpr char kSorry[] = "Sorry, We couldn't load your Video.\nGoing back to lobby.";

  static engine::Scene* createScene(int kind) { return sceneOf(create(kind)); }
  static VideoPokerLoadingScene* create(int kind) { return engine::make<VideoPokerLoadingScene>(kind); }
  using ParentScene::init;
  bool init(int kind);

  engine::Node* createRootNode() override { return nullptr; }
  engine::Node* getRootNode() override { return this; }
  void requestLeaveScene(bool now, bool stay) override;
  void onConnectionRetryCallback() override { reconnectSession(); }
  void loginSessionServerPostProcess(bool success) override;
  void update(float) override;

 protected:
  void onEnterCallback() override;
  void onExitCallback() override;
  void onCallbackSessionError(engine::Event&) override { reconnectSession(); }

 private:
  bool addPictures();
  void advance(float percent);
  void setLoadImageCard();
  void onImageAsyncCallback(engine::Texture* sheet);
  void onVideoPokerEnterCallback(engine::Event& event);
  void onVideoPokerPayTableCallback(engine::Event& event);
  void onVideoLoadingCallback(float seconds);
  void giveUp();
  void onVideoLoadingFailCallback();

  int kind_ = 0;
  engine::LoadingBar* loadingBar_ = nullptr;
  engine::Text* percentLabel_ = nullptr;
  float progress_ = 0, elapsedTime_ = 0;
  std::vector<engine::RefPtr<engine::Texture>> loadedImages_;  // held until the table has taken them
  bool isExiting_ = false, isEntered_ = false, isPayTableLoaded_ = false, isCardImageLoaded_ = false;
};
