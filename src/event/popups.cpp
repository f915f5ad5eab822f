#include "event/popups.h"

#include "event/connection_notices.h"
#include "event/setting_layer.h"
#include "event/support_layers.h"
#include "event/tutorial/tutorial_layers.h"

const std::vector<PopupEntry>& eventPopups() {
  static const std::vector<PopupEntry> all = {
      {"settings", [](const PopupArgs&) { return SettingLayer::create(); }},
      {"support", [](const PopupArgs& a) { return TalkToPiluLayer::create(a.number<int>("from")); }},
      {"supportReply",
       [](const PopupArgs& a) {
         TalkToPiluReplyLayer* reply = TalkToPiluReplyLayer::create();
         if (reply) reply->setMessage(a.text("text"));
         return reply;
       }},
      {"maintenance", [](const PopupArgs&) { return MaintenanceLayer::create(); }},
      {"tutorialSlot", [](const PopupArgs&) { return TutorialSlotLayer::create(); }},
      {"tutorialGuide", [](const PopupArgs&) { return TutorialSlotGuideLayer::create(); }},
      {"tutorialEnd", [](const PopupArgs&) { return TutorialCongLayer::create(); }},
  };
  return all;
}
