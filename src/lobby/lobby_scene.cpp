#include "lobby/lobby_scene.h"

#include "base/game_setting.h"
#include "base/sound_manager.h"
#include "base/spine_wrapper.h"
#include "engine/app/dissolve.h"
#include "engine/app/stage.h"
#include "engine/scenefile/scenefile.h"
#include "model/analytics_events.h"
#include "model/app_event.h"
#include "model/game_user.h"
#include "model/gift.h"
#include "model/place.h"
#include "model/stat_manager.h"
#include "net/game_web.h"
#include "net/url_downloader.h"
#include "session/login_protocol.h"
#include "session/request_manager.h"
#include "session/slot_request.h"
#include "session/web_mobile_info_parser.h"
#include "session/web_request.h"
#include "ui/lobby_events.h"
#include "ui/message_layer.h"
#include "ui/popups.h"

namespace {

constexpr char kTick[] = "lobbyCheckTimer", kUncover[] = "LobbyLoadingImgScheduler";
constexpr char kMobileInfo[] = "Lobby::MobileInfoScheduler", kGreeting[] = "lobby_welcomeback";
constexpr int kMobileInfoRetries = 3;
constexpr float kMobileInfoWait = 1.5f, kWelcomeBack = 14;  // seconds; the second is the length of the greeting
constexpr int kTopBarZ = 2, kCoverZ = 29999;

// Answers that only go into the models. False answers change nothing there.
struct Stored {
  const char* event;
  bool (*read)(jsonw::From answer);
};
constexpr Stored kStored[] = {
    {"dailyinfo", WebMobileInfoParser::parseDailyInfo},
    {"timeBonus", WebMobileInfoParser::parseTimeBonusInfo},
    {WebRequest::kJackpotAnswer, WebMobileInfoParser::parseJackpot},
    {WebRequest::kVIPInfoAnswer, WebMobileInfoParser::parseVIPInfo},
};

}  // namespace

engine::Scene* LobbyScene::createScene() {
  return sceneOf(create());
}

engine::Node* LobbyScene::createRootNode() {
  return engine::loadScene(GameSetting::getInstance()->isScreenHd() ? "lobby_hd/MainScene.csb" : "lobby/MainScene.csb");
}

bool LobbyScene::init() {
  if (!LobbyModel::getInstance() || !ParentScene::init()) return false;
  mainSceneNode_ = createRootNode();
  if (!mainSceneNode_) return false;
  add(mainSceneNode_);
  engine::Node* top = mainSceneNode_->child("topLayer");
  if (!setTopLayer(top)) return false;
  top->setZ(kTopBarZ);
  if (auto* home = topNode<engine::Widget>("toLobbyBtn")) {
    home->onClick([this](engine::Widget*) {
      if (videoPokerLobbyShown_) showSlotLobbyLayer();
    });
  }
  if (!createSlotLobbyLayer()) return false;
  showSlotLobbyLayer();
  setEnterUserInfoEnabled(false);  // the mobile-info answer brings them
  listenToAnswers();
  listenToPopups();
  if (auto* cover = engine::ImageView::create("lobby/lobbyLoadingImg.png")) {
    cover->setPosition({mainSceneNode_->size().w / 2, mainSceneNode_->size().h / 2});
    cover->setTouchable(true);  // nothing behind it can be tapped
    cover->setVisible(false);
    mainSceneNode_->add(cover, kCoverZ);
    lobbyLoadingImg_ = cover;
  }
  return true;
}

void LobbyScene::listenToAnswers() {
  for (const Stored& s : kStored) {
    on(s.event, [read = s.read](engine::Event& e) {
      const auto* answer = e.data<jsonw::Document>();
      if (!GameWeb::isHttpError(answer)) read(answer);
    });
  }
  on(Gift::kServerCount, [this](engine::Event& e) {
    const auto* answer = e.data<jsonw::Document>();
    if (!GameWeb::isHttpError(answer) && WebMobileInfoParser::parseInboxInfo(answer)) refrehsInboxBadge();
  });
  on(Gift::kCounted, [this](engine::Event&) { refrehsInboxBadge(); });
  on(WebRequest::kMobileInfoAnswer, [this](engine::Event& e) { onMobileInfoCallback(e.data<jsonw::Document>()); });
  on("TTL_UI_EVENT", [](engine::Event&) {
    GameUser* player = GameUser::getInstance();
    const std::string replies = player->getTTLReply();
    player->clearTTLReplay();
    if (!replies.empty()) openPopup("supportReply", {{"text", replies}});
  });
  on(LobbyEvents::kRefreshMachines, [this](engine::Event&) {
    if (slotLobbyLayerReady_) refreshSlotView();
  });
  on(LobbyEvents::kEnterMachine, [this](engine::Event& e) { onTouchSlot(e.data<LobbyItem>()); });
  on(LobbyEvents::kDownloadMachine, [this](engine::Event& e) { slotResourceDownload(e.data<LobbyItem>()); });
  on(SlotRequest::kLogin, [this](engine::Event& e) { onCallbackHttpSlotLogin(e); });
  on(SlotRequest::kEnter, [this](engine::Event& e) { onCallbackHttpSlotEnter(e); });
}

// ---- Into the lobby

void LobbyScene::onEnterCallback() {
  resume();
  GameUser::getInstance()->setPlace(Place::Lobby);
  ParentScene::onEnterCallback();
  enteringItem_ = adForItem_ = nullptr;
  slotEnterEnabled_ = popupQueueActive_ = true;
  dailyBonusIncreaseInbox_ = false;
  RequestManager::getInstance()->disconnect(false);
  SlotRequest::getInstance()->disconnect(false);
  SoundManager::getInstance()->stopAllEffect();
  SoundManager::getInstance()->stopBGM();
  mobileInfoRetryCount_ = 0;
  if (firstLobbyEntry_) {
    reloadLobby();
  } else {
    engine::setVisible(lobbyLoadingImg_, true);
    requestMobileInfo();
  }
  AppEvent::logScreen("Lobby");
}

void LobbyScene::requestMobileInfo() {
  if (!WebRequest::requestMobileInfo(false)) onMobileInfoCallback(nullptr);
}

void LobbyScene::scheduleMobileInfo() {
  timers().cancel(kMobileInfo);
  timers().once(kMobileInfo, kMobileInfoWait, [this](float) { requestMobileInfo(); });
}

void LobbyScene::onMobileInfoCallback(const jsonw::Document* answer) {
  if (GameWeb::isHttpError(answer)) {
    StatManager::logForStatRuntime(Severity::Warning, "LobbyScene::onMobileInfoCallback --> JSON Error");
    if (mobileInfoRetryCount_ >= kMobileInfoRetries) return requestLeaveScene(true, false);
    ++mobileInfoRetryCount_;
    return scheduleMobileInfo();
  }
  WebMobileInfoParser::parse(answer);
  reloadLobby();
}

void LobbyScene::reloadLobby() {
  if (!slotLobbyLayerReady_) createSlotLobbyLayer();
  const bool fromPoker = videoPokerLobbyShown_ && GameUser::getInstance()->getVideoPokerLeaveType() != 0;
  if (videoPokerLobbyShown_ && !fromPoker) GameUser::getInstance()->checkGreatWinnOffer10MinutePopup();
  if (!fromPoker || !createVideoLobbyLayer()) showSlotLobbyLayer();
  SoundManager* sounds = SoundManager::getInstance();
  if (!sounds->isLoaded() || !sounds->getSlotName().empty()) sounds->load(0, "Main Lobby", "lobby");
  const bool first = firstLobbyEntry_;
  if (first && startLogPending_) {
    WebRequest::requestCommonLogin("start");
    FBEvent::logEvent("m_Start");
    startLogPending_ = false;
  }
  refreshLobby();
  if (first) {
    engine::setVisible(lobbyLoadingImg_, false);
  } else {
    timers().once(kUncover, 0.1f, [this](float) {
      engine::dissolve(0.25f);
      engine::setVisible(lobbyLoadingImg_, false);
    });
  }
  timers().cancel(kTick);
  timers().every(kTick, 1, [this](float) { onLobbyCheckTimer(); });
}

void LobbyScene::onLobbyCheckTimer() {
  if (!slotLobbyLayerReady_) return;
  checkDailySpinTimer();
  updateLuckyVault();
}

void LobbyScene::playLobbyMusic() {
  if (GameSetting::getInstance()->isEnabledSound()) SoundManager::getInstance()->playBGM("lobby", true);
}

void LobbyScene::refreshLobby() {
  setVisibleProcessingLayer(false);
  const GameUser* player = GameUser::getInstance();
  const bool first = firstLobbyEntry_;
  const bool greet = first && !player->getTutorialSpin() && player->isEnablePopup(kWelcomeBackBit);
  firstLobbyEntry_ = firstLobbyEntry_ && player->getTutorialSpin();
  if (greet) {
    if (GameSetting::getInstance()->isEnabledSound()) {
      SoundManager::getInstance()->playEffect(kGreeting, false);
    }
    timers().once(kGreeting, kWelcomeBack, [this](float) { playLobbyMusic(); });
  } else {
    playLobbyMusic();
  }
  engine::raise(LobbyEvents::kRefreshed);
  pushEntryPopups(first);
  showPopup();
  setUserInfo();
  refrehsInboxBadge();
}

// ---- Out of the lobby

void LobbyScene::onExitCallback() {
  ParentScene::onExitCallback();
  for (const char* timer : {kMobileInfo, kTick, kUncover, kGreeting}) timers().cancel(timer);
  mobileInfoRetryCount_ = 0;
  clearRemoveSlotItem();
  removeSlotLobbyLayer();
  if (videoPokerLobbyLayer_) videoPokerLobbyLayer_->removeFromParent();
  removeParticleTemp();
  pause();
}

void LobbyScene::requestLeaveScene(bool toLoading, bool ask) {
  if (toLoading) return LoginProtocol::getInstance()->replaceLoadingScene(true);
  if (ask) videoPokerLobbyShown_ ? showSlotLobbyLayer() : askToQuit();
}

void LobbyScene::askToQuit() {
  MessageLayer* box = MessageLayer::create(MessageLayer::YesNo, "Are you sure you want to exit the application?");
  if (!box) return;
  leavePrompt_ = true;
  presentPopup(box, [this](int result) {
    leavePrompt_ = false;
    if (result == MessageLayer::kYes) engine::stage().end();
  });
}

void LobbyScene::onConnectionRetryCallback() {
  if (enteringItem_ && enteringItem_->getHttp()) return SlotRequest::getInstance()->scheduleRetry();
  reconnectSession();
}

void LobbyScene::onConnectionProblemCallback() {
  slotEnterEnabled_ = true;
  enteringItem_ = nullptr;
}

// ---- Small things

void LobbyScene::refrehsInboxBadge() {
  setTopInboxAlert();
  if (!slotLobbyLayer_) return;
  const int gifts = GameUser::getInstance()->getGiftCount();
  engine::setVisible(slotLobbyLayer_->child("inbox_bg"), gifts > 0);
  engine::setVisible(slotLobbyLayer_->child("inboxBadge"), gifts > 0);
  engine::setText(slotLobbyLayer_->child("inboxBadge"), std::to_string(gifts));
}

void LobbyScene::setGameSkin(int skin) {
  constexpr int kChristmas = 1;
  engine::Node* holder = slotLobbyLayer_->child("christmasSkinNode");
  if (!holder || skin != kChristmas) return engine::setVisible(holder, false);
  const std::string folder = "motion/lobbySkinChristmas/", atlas = folder + "lobbyChristmasSkin.atlas";
  engine::Node *tree = holder->child("spineTree"), *deer = holder->child("spineDeer");
  if (!tree) return;
  SpineWrapper::create(folder + "upside_tree.skel", atlas, tree, "default_tree", 0);
  if (!deer) return;
  SpineWrapper::create(folder + "Lobby_deer.skel", atlas, deer, "default_motion", 0);
  holder->setVisible(true);
}

std::string LobbyScene::getVipClassImage(int vipClass) {
  static const std::map<int, const char*> names = {
      {10, "bronze"}, {20, "silver"},  {30, "gold"},    {40, "platinum"},      {50, "sapphire"},
      {60, "ruby"},   {70, "emerald"}, {80, "diamond"}, {90, "black_diamond"}, {200, "vvip"},
  };
  const auto name = names.find(vipClass);
  return name == names.end() ? "" : std::string("vip/common/sm_") + name->second + ".png";
}
