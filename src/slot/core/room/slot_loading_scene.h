#pragma once

// Between lobby and room: reads the machine's model, enters it on the server, then makes way for the room. After a
// minute it gives up and goes back.
#include "engine/app/stage.h"
#include "engine/widgets/widgets.h"
#include "ui/parent_scene.h"

class LobbyItem;

class SlotLoadingScene : public ParentScene {
 public:
  static engine::Scene* createScene(const LobbyItem* item);  // null: it cannot be built
  bool init(const LobbyItem* item);
  void update(float dt) override;
  void requestLeaveScene(bool now, bool ask) override;

  // ---- kept for others: the game itself calls none of these ----
  // For a machine whose sheets come one by one, with Textures::loadAsync.
  void onImageAsyncCallback(engine::Texture* sheet);

 protected:
  engine::Node* createRootNode() override { return nullptr; }
  engine::Node* getRootNode() override { return this; }
  void onEnterCallback() override;
  void onExitCallback() override;
  void loginSessionServerPostProcess(bool success) override;
  void onConnectionRetryCallback() override;
  void onHttpSlotAuthCallback(engine::Event& event) override;
  void onCallbackSessionError(engine::Event& event) override;

 private:
  void addPictures();
  void setLoadImageSymbol();  // the model
  void showPercent(float percent);
  void requestEnter();
  void enteredMachine();
  void giveUp();         // says so, and goes back
  void giveUpDamaged();  // the machine cannot be read
  void onSlotEnterCallback(engine::Event& event);
  void onSlotPayLineCallback(engine::Event& event);
  void onSlotLoadingCallback();
  void replaceSlotScene();

  const LobbyItem* item_ = nullptr;
  engine::LoadingBar* bar_ = nullptr;
  engine::Text* label_ = nullptr;
  float percent_ = 0;
  int waited_ = 0;  // seconds
  int sheets_ = 0;  // that have come
  bool leaving_ = false, payLines_ = false, entered_ = false, loaded_ = false;
};
