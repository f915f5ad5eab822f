#include "lobby/web_popup_layer.h"

#include <algorithm>

#include "base/numbers.h"
#include "base/system_util.h"
#include "base/times.h"
#include "engine/anim/action.h"
#include "engine/io/files.h"
#include "engine/io/store.h"
#include "lobby/lobby_scene.h"
#include "model/game_user.h"
#include "model/place.h"
#include "platform/platform.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"
#include "ui/web_pages.h"

namespace act = engine::act;

namespace {

constexpr char kOneDay[] = "OnedayExposure", kForGood[] = "PeriodExposure";  // + id: hidden until, false: hidden
constexpr long long kDay = 86'400;
constexpr engine::Size kRoom{800, 410};  // for the picture

// "1.2.10" is 1210.
int64_t versionNumber(std::string text) {
  std::erase(text, '.');
  return scanNumber<int64_t>(text).value_or(0);
}

}  // namespace

// ---- Which one

bool WebPopupLayer::choose() {
  for (const WebPopupInfo& popup : GameUser::getInstance()->getWebPopupInfo()) {
    if (popup.doneShow || popup.doneMove) continue;
    info_ = popup;
    if (!engine::files().exists(info_.localPath) || !getExposureStatus()) continue;
    mark(&WebPopupInfo::doneMove);
    return isPermittedVersion();
  }
  return false;
}

void WebPopupLayer::mark(bool WebPopupInfo::*flag) const {
  for (WebPopupInfo& popup : GameUser::getInstance()->getWebPopupInfo()) {
    if (popup.idx == info_.idx) popup.*flag = true;
  }
}

bool WebPopupLayer::isPermittedVersion() const {
  const int64_t installed = versionNumber(SystemUtil::getInstance()->getAppVersion());
  const int64_t bound = versionNumber(info_.appVersion);
  return info_.roundType == 0 ? installed >= bound : installed <= bound;
}

bool WebPopupLayer::getExposureStatus() const {
  const std::string id = std::to_string(info_.idx);
  return engine::store().getBool(kForGood + id, true) &&
         convertLongLong(engine::store().getText(kOneDay + id)) < getTimeSec();
}

// A ticked box hides it for a day; one that offers no box is shown only once.
void WebPopupLayer::saveExposureStatus() const {
  const std::string id = std::to_string(info_.idx);
  if (exposureCheckBox_->selected()) {
    engine::store().setText(kOneDay + id, std::to_string(getTimeSec() + kDay));
  } else if (info_.placeholder.empty()) {
    engine::store().setBool(kForGood + id, false);
  }
  engine::store().flush();
}

// ---- On screen

bool WebPopupLayer::init() {
  if (!choose() || !PopupLayer::init() ||
      !build("popup/web/WebPopupLayer.csb",
             {{"board/image", image_},
              {"exposureButton", exposureButton_},
              {"exposureButton", [this] { exposureCheckBox_->setSelected(!exposureCheckBox_->selected()); }},
              {"exposureCheckBox", exposureCheckBox_},
              {"button", [this] { onTouchPopupBtn(); }},
              {"close", [this] { onTouchCloseBtn(); }}}))
    return false;
  show();
  return true;
}

void WebPopupLayer::show() {
  if (image_->setPicture(info_.localPath)) {
    image_->setScale(std::min({1.0f, kRoom.w / image_->size().w, kRoom.h / image_->size().h}));
  }
  const bool box = !info_.placeholder.empty();
  exposureButton_->setVisible(box);
  exposureCheckBox_->setVisible(box);
  exposureCheckBox_->setSelected(false);
}

void WebPopupLayer::onTouchPopupBtn() {
  perform();
  saveExposureStatus();
  closePopup();
}

void WebPopupLayer::perform() {
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  auto* lobby = dynamic_cast<LobbyScene*>(scene);
  switch (info_.move) {
    case CoinShop:
      if (PopupLayer* shop = createPopup("coinShop", {{"from", "Buy"}})) {
        switchPopup(shop);
        presentPopup(shop);
      }
      break;
    case DiaSuspend:
      if (scene) scene->showDiaSuspendLayer();
      break;
    case Update:
      if (!info_.appVersion.empty() && isPermittedVersion()) openStorePage();
      break;
    case NewMachine:
      if (!lobby || GameUser::getInstance()->getPlace() != Place::Lobby) break;
      dispatchLobbyPopupClearEvent();
      lobby->playNewSlot();
      break;
    case Link:
      platform::services().device->openUrl(info_.linkUrl);  // web addresses only
      break;
    default:
      break;
  }
}

void WebPopupLayer::onTouchCloseBtn() {
  mark(&WebPopupInfo::doneShow);
  saveExposureStatus();
  run(act::seq({act::scaleTo(0.1f, 0), act::hide(), act::call([this] { callbackAfterCloseBtn(); })}));
}

void WebPopupLayer::callbackAfterCloseBtn() {
  if (!choose()) return closePopup();
  show();
  run(act::seq({act::show(), act::scaleTo(0.2f, 1)}));
}
