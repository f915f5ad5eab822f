#pragma once

// The first scene: signs the player in, fetches what the lobby shows, then makes way for it. The game comes back here
// after a sign-out and when it has lost its server.
#include "engine/app/stage.h"
#include "engine/widgets/widgets.h"
#include "session/login_protocol.h"
#include "ui/parent_scene.h"

class SpineWrapper;

class LoadingScene : public ParentScene {
 public:
  // `choice`: the player chooses how to log in, also when the game could do it alone. Null: it cannot be built.
  static engine::Scene* createScene(bool choice);
  static LoadingScene* create(bool choice) { return engine::make<LoadingScene>(choice); }
  bool init(bool choice);

  bool isLoadingScene() const override { return true; }
  bool isFacebookUser() const;  // already, or with the login that runs
  engine::Node* createRootNode() override;
  engine::Node* getRootNode() override { return root_; }
  void requestLeaveScene(bool now, bool ask) override;  // nowhere to go: the back key does nothing
  void onConnectionRetryCallback() override {}
  void showErrorMessage(const char* text, bool leave) override;

 protected:
  void onEnterCallback() override;

 private:
  using ParentScene::init;

  bool initConnectLayer(bool choice);
  void showLoginLayer();
  void showLoadingLayer();
  void setPercent(float percent);

  void login(bool facebook);
  void onWebLoginCallback(float percent, LoginProtocol::WebLoginState step, const char* message);
  void loggedIn();
  void checkSlotResource();  // removes machines of another release
  bool checkWebPopup();      // true: a picture is missing
  void requestMobileInfo(bool withConfig);
  void onMobileInfoCallback(const jsonw::Document* answer);
  void mobileInfoFailed();
  void onSlotRankCallback(const jsonw::Document* answer);
  void showGDPRPopup();
  void replaceLobby();
  void replaceLoadingScene(bool choice);

  engine::Node *root_ = nullptr, *loadingLayer_ = nullptr, *connectLayer_ = nullptr;
  engine::LoadingBar* loadingBar_ = nullptr;
  engine::Widget *facebookButton_ = nullptr, *guestButton_ = nullptr;
  SpineWrapper* intro_ = nullptr;
  bool choice_ = false, facebook_ = false;  // facebook_: how the player logs in
  int mobileInfoRetries_ = 0;
};
