#include "event/connection_notices.h"

#include "engine/anim/action.h"
#include "engine/scenefile/scenefile.h"
#include "net/game_socket.h"
#include "ui/scene_resource.h"

namespace act = engine::act;

namespace {
constexpr char kSignFile[] = "common/WifiRssiLayer.csb";
constexpr int64_t kSlowFrom = 5001, kSlowTo = 10000;  // ms; beyond, the request counts as lost
}  // namespace

bool MaintenanceLayer::init() {
  return PopupLayer::init() &&
         build("popup/maintenance/MaintenanceLayer.csb", {{"closeBtn", [this] { onTouchCloseBtn(); }}});
}

void MaintenanceLayer::onTouchCloseBtn() {
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) {
    scene->showErrorMessage("Maintenance now. Please try again later.", true);
  }
  closePopup(false);
}

ParentScene::NetworkSign WifiRssiLayer::sign() {
  return {[] { return create(); },
          [](engine::Node* node, bool online, bool wifi) {
            auto* sign = static_cast<WifiRssiLayer*>(node);
            sign->setNetowrkConnected(online);
            sign->setWifiConnected(wifi);
          }};
}

bool WifiRssiLayer::init() {
  if (!engine::Layout::init()) return false;
  root_ = engine::loadScene(kSignFile);
  if (!root_) return false;
  const engine::Size room = engine::stage().design();
  const engine::Vec2 middle{room.w / 2, room.h / 2};
  setSize(room);
  setAnchor({0.5f, 0.5f});
  setPosition(middle);
  root_->setAnchor({0.5f, 0.5f});
  root_->setPosition(middle);
  add(root_);
  timers().every("WifiRssiTimeoutTimer", 2, [this](float s) { onCheckLantencyTimer(s); });
  return true;
}

void WifiRssiLayer::onCheckLantencyTimer(float) {
  check(GameSocket::getInstance()->getProcessTime());
}

void WifiRssiLayer::check(int64_t processTime) {
  if (wifi_ && processTime >= kSlowFrom && processTime <= kSlowTo) return appear();
  stopActions();
  setVisible(false);
}

void WifiRssiLayer::appear() {
  if (runningActions() > 0) return;
  setOpacity(0);
  run(act::seq({act::show(), act::fadeIn(0.5f), act::call([this] { playSign(); }), act::delay(1.5f), act::fadeOut(0.5f),
                act::hide(), act::call([this] { root_->stopActions(); })}));
}

void WifiRssiLayer::playSign() {
  root_->stopActions();
  if (engine::Timeline* waves = engine::Timeline::create(kSignFile)) {
    root_->run(waves);
    waves->play(false);
  }
}
