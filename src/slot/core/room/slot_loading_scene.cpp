#include "slot/core/room/slot_loading_scene.h"

#include <algorithm>

#include "engine/anim/action.h"
#include "engine/core/log.h"
#include "engine/gfx/picture.h"
#include "engine/io/files.h"
#include "model/analytics_events.h"
#include "model/app_event.h"
#include "model/game_user.h"
#include "model/lobby_item.h"
#include "model/place.h"
#include "model/stat_manager.h"
#include "net/url_downloader.h"
#include "session/play_protocol.h"
#include "session/request_manager.h"
#include "session/slot_request.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/room/http_slot_scene.h"
#include "slot/core/room/room_answer.h"
#include "ui/in_front.h"
#include "ui/message_layer.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace act = engine::act;

namespace {
constexpr int kTimeout = 60;                                  // seconds
constexpr float kStep = 10, kHttpEntered = 30, kSheets = 70;  // percent
constexpr float kCreep = 8, kPace = 0.04f;  // the bar creeps on while a server thinks, but never past the next step
constexpr char kTimer[] = "loadingSlotMachine";

void log(const char* what, const LobbyItem* item) {
  StatManager::logForStat(StatManager::MachineLoading, "SlotLoadingScene||%s kind(%d)", what, item->getKind());
}
}  // namespace

engine::Scene* SlotLoadingScene::createScene(const LobbyItem* item) {
  return sceneOf(engine::make<SlotLoadingScene>(item));
}

bool SlotLoadingScene::init(const LobbyItem* item) {
  if (!item || !ParentScene::init()) return false;
  item_ = item;
  log("init Start", item_);
  setEnterUserInfoEnabled(false);
  GameUser::getInstance()->setPlace(Place::SlotLoading);
  addPictures();
  SlotModel::getInstance()->setHttp(item_->getHttp());
  setLoadImageSymbol();
  startUpdate();
  on(SlotProtocol::kEnter, [this](engine::Event& e) { onSlotEnterCallback(e); });
  on(SlotProtocol::kPayLines, [this](engine::Event& e) { onSlotPayLineCallback(e); });
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->setVisibleSideMenu(false);
  timers().every(kTimer, 1, [this](float) { onSlotLoadingCallback(); });
  AppEvent::logScreen("SlotLoading");
  return true;
}

void SlotLoadingScene::addPictures() {
  const engine::Vec2 middle{size().w / 2, size().h / 2};
  std::string picture = item_->getBg();
  if (!engine::files().exists(picture)) picture = "lobby/slot/" + picture.substr(picture.rfind('/') + 1);
  if (auto* background = engine::ImageView::create(picture)) {
    background->setPosition(middle);
    add(background);
  }
  auto* frame = engine::ImageView::create("loading/loadingbarBack.png");
  bar_ = engine::LoadingBar::create("loading/loadingbar.png");
  label_ = engine::Text::create("0%", 24, "font/LeagueSpartan-ExtraBold.otf");
  const engine::Vec2 place{middle.x, frame ? frame->size().h / 2 + 25 : 50};
  if (frame) {
    frame->setPosition(place);
    add(frame);
  }
  if (!bar_) return;
  bar_->setPosition(place);
  add(bar_);
  const engine::Vec2 centre{bar_->size().w / 2, bar_->size().h / 2};
  if (engine::Sprite* tip = engine::Sprite::create("loading/tip.png")) {
    tip->setName("tip");
    tip->setPosition({0, centre.y});
    tip->run(act::forever(act::seq({act::scaleTo(0.4f, 1.2f), act::scaleTo(0.4f, 0.9f)})));
    bar_->add(tip);
  }
  if (label_) {
    label_->setOutline({0, 0, 0, 255}, 2);
    label_->setPosition(centre);
    bar_->add(label_);
  }
  showPercent(0);
}

void SlotLoadingScene::showPercent(float percent) {
  if (!bar_) return;
  bar_->setPercent(percent);
  engine::setText(label_, engine::strf("%d%%", static_cast<int>(bar_->percent())));
  if (engine::Node* tip = bar_->child("tip")) tip->setX(bar_->size().w / 100 * bar_->percent());
}

void SlotLoadingScene::setLoadImageSymbol() {
  SlotModel::getInstance()->setKind(item_->getKind());
  loaded_ = SlotModel::getInstance()->loadSlotModel(item_->getPath().c_str());
  loaded_ ? engine::textures().dropUnused() : log("loadSlotModel Failed", item_);
}

void SlotLoadingScene::onImageAsyncCallback(engine::Texture*) {
  const int all = std::max(1, static_cast<int>(SlotModel::getInstance()->getSymbolTexture().size()));
  percent_ += kSheets / static_cast<float>(all);
  if (++sheets_ < all) return;
  log("onImageAsyncCallback success", item_);
  loaded_ = true;
}

void SlotLoadingScene::update(float) {
  if (entered_ && payLines_ && loaded_) {
    stopUpdate();
    showPercent(100);
    return timers().once("room", 0.01f, [this](float) { replaceSlotScene(); });
  }
  const float shown = bar_ ? bar_->percent() : 0;
  showPercent(shown + std::max(0.0f, percent_ + kCreep - shown) * kPace);
}

void SlotLoadingScene::replaceSlotScene() {
  if (leaving_) return;
  engine::Scene* room = item_->getHttp() ? HttpSlotScene::createScene(item_) : SlotScene::createScene(item_);
  if (!engine::stage().replace(room)) giveUpDamaged();
}

// ---- on the server ----

void SlotLoadingScene::onEnterCallback() {
  ParentScene::onEnterCallback();
  if (!loaded_) return giveUpDamaged();
  if (item_->getHttp()) {  // whoever brought us here has entered the machine
    payLines_ = true;
    percent_ = kHttpEntered - kStep;
    return enteredMachine();
  }
  requestEnter();
}

void SlotLoadingScene::requestEnter() {
  if (isValidSession()) {
    log("requestSlotEnter", item_);
    if (RequestManager::getInstance()->requestSlotEnter(item_->getKind())) return;
  }
  checkSession();
}

void SlotLoadingScene::enteredMachine() {
  FBEvent::logEvent("m_Slot_Etner", static_cast<float>(item_->getKind()));
  GameUser::getInstance()->setPlace(Place::SlotRoom);
  GameUser::getInstance()->setRoomId(item_->getKind());
  entered_ = true;
  percent_ += kStep;
}

void SlotLoadingScene::onSlotEnterCallback(engine::Event& event) {
  if (!checkSlotRetCode(event.data<jsonw::Document>())) return;
  if (!entered_) enteredMachine();
  if (!GameUser::getInstance()->isValid()) return;
  const int version = static_cast<int>(SlotModel::getInstance()->getVersion());
  if (!RequestManager::getInstance()->requestPayLines(item_->getKind(), version)) return checkSession();
  log("onSlotEnterCallback success", item_);
}

void SlotLoadingScene::onSlotPayLineCallback(engine::Event& event) {
  const jsonw::Document* answer = event.data<jsonw::Document>();
  if (!checkSlotRetCode(answer)) return;
  SlotModel::getInstance()->setJsonPayLine(answer);
  percent_ += kStep;
  payLines_ = true;
  log("onSlotPayLineCallback success", item_);
}

// ---- trouble ----

void SlotLoadingScene::onSlotLoadingCallback() {
  if (leaving_ || frontPopup() || ++waited_ < kTimeout) return;  // a question gives the player time
  log("onSlotLoadingCallback Sorry", item_);
  giveUp();
}

// What was downloaded goes, so that the lobby offers it again. What ships with the game stays.
void SlotLoadingScene::giveUpDamaged() {
  UrlDownloader::getInstance()->deleteResource(item_->getResourceName());
  giveUp();
}

void SlotLoadingScene::giveUp() {
  if (!mayTell()) return;
  timers().cancel(kTimer);
  stopUpdate();
  const auto closed = [this](int) {
    log("onSlotLoadingFailCallback", item_);
    requestLeaveScene(true, false);
  };
  tell(MessageLayer::create(MessageLayer::Ok, "Sorry, We couldn't load your slot.\nGoing back to lobby."), closed);
}

void SlotLoadingScene::requestLeaveScene(bool, bool ask) {
  if (ask || leaving_) return;
  leaving_ = true;
  engine::textures().cancelAsync();
  RequestManager::getInstance()->disconnect(false);
  SlotRequest::getInstance()->disconnect(false);
  GameUser::getInstance()->setPlace(Place::Lobby);
  GameUser::getInstance()->setRoomId(0);
  engine::stage().pop();
}

void SlotLoadingScene::onExitCallback() {
  ParentScene::onExitCallback();
  leaving_ = true;
  timers().cancel(kTimer);
}

void SlotLoadingScene::onCallbackSessionError(engine::Event&) {
  if (!item_->getHttp()) reconnectSession();
}

void SlotLoadingScene::loginSessionServerPostProcess(bool success) {
  if (!success || item_->getHttp()) return;
  setVisibleProcessingLayer(false);
  log("loginSessionServerPostProcess success", item_);
  requestEnter();
}

void SlotLoadingScene::onConnectionRetryCallback() {
  waited_ = 0;
  item_->getHttp() ? SlotRequest::getInstance()->scheduleRetry() : reconnectSession();
}

void SlotLoadingScene::onHttpSlotAuthCallback(engine::Event&) {
  setVisibleProcessingLayer(false);
  if (std::exchange(leavePrompt_, true)) return;
  presentPopup(MessageLayer::create(MessageLayer::Ok, "Authentication error occurred."), [this](int) {
    leavePrompt_ = false;
    SlotRequest::getInstance()->logout();
    requestLeaveScene(true, false);
  });
}
