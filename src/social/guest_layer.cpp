/*
 * Loads the guest scene and wires its two buttons, one to the login popup and one to the Facebook
 * popup; the scene may lack either.
 */
#include "social/guest_layer.h"

#include "engine/scenefile/scenefile.h"
#include "social/facebook_layer.h"
#include "social/login_facebook_layer.h"
#include "ui/popups.h"

bool GuestLayer::init() {
  engine::Node* root = engine::loadScene("popup/friends/GuestLayer.csb");
  if (!Layout::init() || !root) return false;
  add(root);
  return findNodes(root, "guest notice",
                   {{"connectBtn", [] { presentPopup(LoginFacebookLayer::create()); }, NodeSlot::Optional},
                    {"whyBtn", [] { presentPopup(FacebookLayer::create()); }, NodeSlot::Optional}});
}
