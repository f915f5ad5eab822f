#pragma once

// Campaigns that the server announces: a picture with one button. One layer shows all that are due, one after the
// other.
#include "model/player_records.h"
#include "ui/popup_layer.h"

class WebPopupLayer : public PopupLayer {
 public:
  static WebPopupLayer* create() { return engine::make<WebPopupLayer>(); }  // null: none is due
  bool init() override;

 private:
  enum Action { CoinShop = 0, DiaSuspend = 1, Update = 3, NewMachine = 4, Link = 5 };

  bool choose();  // the next one that is due, into `info_`
  void show();
  void perform();
  void mark(bool WebPopupInfo::*flag) const;  // on all entries of this id
  bool getExposureStatus() const;
  void saveExposureStatus() const;
  bool isPermittedVersion() const;
  void onTouchPopupBtn();
  void onTouchCloseBtn();
  void callbackAfterCloseBtn();

  WebPopupInfo info_;
  engine::Sprite* image_ = nullptr;
  engine::Widget* exposureButton_ = nullptr;
  engine::CheckBox* exposureCheckBox_ = nullptr;
};
