#include "social/popups.h"

#include "social/facebook_layer.h"
#include "social/fb_gift_layer.h"
#include "social/friend_layer.h"
#include "social/in_box_layer.h"
#include "social/login_facebook_layer.h"

namespace {

PopupLayer* linkReward(const PopupArgs& args) {
  jsonw::Document answer;
  jsonw::parse(answer, args.text("answer"));
  return FBGiftLayer::create(answer);
}

}  // namespace

const std::vector<PopupEntry>& socialPopups() {
  static const std::vector<PopupEntry> all = {
      {"inbox", [](const PopupArgs&) { return InBoxLayer::create(); }},
      {"friends", [](const PopupArgs&) { return FriendLayer::create(); }},
      {"facebook", [](const PopupArgs&) { return FacebookLayer::create(); }},
      {"facebookLogin", [](const PopupArgs&) { return LoginFacebookLayer::create(); }},
      {"fbGift", linkReward},
  };
  return all;
}
