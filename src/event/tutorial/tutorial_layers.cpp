#include "event/tutorial/tutorial_layers.h"

#include <algorithm>

#include "base/game_setting.h"
#include "base/spine_wrapper.h"
#include "engine/anim/action.h"
#include "model/lobby_model.h"
#include "session/web_request.h"
#include "ui/lobby_events.h"
#include "ui/timeline_loop.h"

namespace act = engine::act;

namespace {

constexpr char kArrow[] = "lobby/tutorial/TutorialArrow.csb";

// The button comes when the animation has had its start.
void playThenOffer(engine::Node* holder, const char* skeleton, const char* atlas, engine::Node* button) {
  SpineWrapper::create(skeleton, atlas, holder, "start", "loop");
  button->setVisible(false);
  button->run(act::seq({act::delay(1), act::show()}));
}

}  // namespace

bool TutorialSlotLayer::init() {
  engine::Node *button = nullptr, *spine = nullptr;
  if (!PopupLayer::init() ||
      !build("lobby/tutorial/TutorialSlot.csb",
             {{"playNowBtn", button}, {"playNowBtn", [this] { onTouchPlayNowCallback(); }}, {"spine", spine}})) {
    return false;
  }
  playThenOffer(spine, "motion/welcome/171108_popup_tuturial_welcome.skel", "motion/welcome/welcome.atlas", button);
  return true;
}

void TutorialSlotLayer::onTouchPlayNowCallback() {
  auto& machines = LobbyModel::getInstance()->getSlotList();
  const auto first = std::ranges::find_if(machines, &LobbyItem::isTutorial);
  closePopup(false);
  if (first != machines.end()) engine::raise(LobbyEvents::kEnterMachine, *first);
}

bool TutorialSlotGuideLayer::init() {
  const auto spin = [this] { closePopup(false); };
  engine::Node* arrows = nullptr;
  if (!PopupLayer::init() || !build("lobby/tutorial/TutorialSlotGuide.csb",
                                    {{"spinBtn", spin}, {"spinHDBtn", spin}, {"guideArrow", arrows}})) {
    return false;
  }
  const bool tall = GameSetting::getInstance()->isScreenHd();
  for (const char* name : {"spinHDBtn", "guideArrow/spinArrowHD"}) engine::setVisible(root()->find(name), tall);
  for (const char* name : {"spinBtn", "guideArrow/spinArrow"}) engine::setVisible(root()->find(name), !tall);
  loopTimeline(arrows, kArrow);
  return true;
}

void TutorialSlotGuideLayer::showPopup(engine::Node* holder, float) {
  PopupLayer::showPopup(holder);
  if (!parent()) return;
  stopActions();
  setPosition({parent()->size().w / 2, parent()->size().h / 2});
  setVisible(true);
}

bool TutorialCongLayer::init() {
  engine::Node *panel = nullptr, *button = nullptr, *spine = nullptr, *arrow = nullptr, *menu = nullptr;
  if (!PopupLayer::init() ||
      !build("lobby/tutorial/TutorialCong.csb", {{"congPanel", panel},
                                                 {"congPanel/okBtn", button},
                                                 {"congPanel/okBtn", [this] { closePopup(false); }},
                                                 {"congPanel/spine", spine},
                                                 {"piluGuide/guideArrow", arrow},
                                                 {"piluGuide/sideMenuLayer", menu}})) {
    return false;
  }
  if (GameSetting::getInstance()->isScreenHd()) panel->setScale(0.82908547f);
  WebRequest::requestUserInfo();  // the guided spin has brought gems
  loopTimeline(arrow, kArrow);
  for (const auto& row : menu->children()) {  // the menu is only a picture
    if (auto* widget = dynamic_cast<engine::Widget*>(row.get())) widget->setTouchable(false);
  }
  for (const char* name : {"imgInboxCntBg", "txtInboxCnt"}) engine::setVisible(menu->child(name), false);
  playThenOffer(spine, "motion/tutorial_end/171108_popup_tuturial_end.skel", "motion/tutorial_end/tutorial_end.atlas",
                button);
  return true;
}
