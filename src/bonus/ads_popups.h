#pragma once

// Offers of an ad for coins, and what an ad has brought.
#include <cstdint>
#include <string>

#include "model/balance.h"
#include "ui/popup_layer.h"

// While a machine is on its way to this device. Result 1: the player watches.
class AdsDownloadLayer : public PopupLayer {
 public:
  static AdsDownloadLayer* create(int kind) { return engine::make<AdsDownloadLayer>(kind); }
  using PopupLayer::init;
  bool init(int kind);
  int getType() const { return kind_; }

 private:
  int kind_ = 0;
};

// For a player without coins ("allin"), with how many such ads are left today.
class AdsPopupLayer : public PopupLayer {
 public:
  static AdsPopupLayer* create(const std::string& zone, int64_t coins, int left) {
    return engine::make<AdsPopupLayer>(zone, coins, left);
  }
  using PopupLayer::init;
  bool init(const std::string& zone, int64_t coins, int left);
  std::string getType() const { return zone_; }

 private:
  std::string zone_;
};

// An ad has multiplied a bonus: before, how often, and the new total.
class AdsResultPopupLayer : public PopupLayer {
 public:
  static AdsResultPopupLayer* create(const std::string& zone, int64_t origin, int64_t reward) {
    return engine::make<AdsResultPopupLayer>(zone, origin, reward);
  }
  using PopupLayer::init;
  bool init(const std::string& zone, int64_t origin, int64_t reward);
  std::string getType() const { return zone_; }

 private:
  void setDefaultMultiplePopup(const char* title1, const char* title2);
  void onClickCollectBtn();

  std::string zone_;
  int64_t origin_ = 0, reward_ = 0;
  Balance::Held prize_;
};
