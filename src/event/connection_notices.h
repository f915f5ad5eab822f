#pragma once

// Two small notices about the server: it rests, or its answers take long.
#include "ui/parent_scene.h"
#include "ui/popup_layer.h"

class MaintenanceLayer : public PopupLayer {
 public:
  static MaintenanceLayer* create() { return engine::make<MaintenanceLayer>(); }
  bool init() override;

 private:
  void onTouchCloseBtn();
};

// Comes and goes over every scene for as long as the server takes 5 to 10 seconds.
class WifiRssiLayer : public engine::Layout {
 public:
  static WifiRssiLayer* create() { return engine::make<WifiRssiLayer>(); }
  static ParentScene::NetworkSign sign();  // for the scene frame
  bool init() override;
  void setWifiConnected(bool on) { wifi_ = on; }
  void setNetowrkConnected(bool on) { network_ = on; }  // kept for others: the sign follows the Wi-Fi alone
  void onCheckLantencyTimer(float elapsed);
  void check(int64_t processTime);  // ms that the server has been taking; -1: nothing measured

 private:
  void appear();
  void playSign();

  engine::Node* root_ = nullptr;
  bool wifi_ = false, network_ = false;
};
