#pragma once

// Signs a guest in with Facebook, asks the server to carry the guest's account over, and starts the game anew as that
// Facebook player. Whatever fails leaves the guest as they were.
#include "base/json.h"
#include "session/facebook_result.h"
#include "ui/popup_layer.h"

class LoginFacebookLayer : public PopupLayer {
 public:
  static LoginFacebookLayer* create() { return engine::make<LoginFacebookLayer>(); }
  bool init() override;

 private:
  void touchOkBtn();
  void onFacebookLoginCallback(const FacebookResult* result);
  void requestMerge();
  void onUserMergeCallback(const jsonw::Document* answer);
  void reconnectFacebookUser();
  void fail();

  bool asked_ = false;  // an answer is to come
};
