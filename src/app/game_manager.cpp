#include "app/game_manager.h"

#include <algorithm>

#include "base/json_crypto.h"
#include "base/numbers.h"
#include "base/sound_manager.h"
#include "base/spine_loader.h"
#include "base/strings.h"
#include "base/system_util.h"
#include "base/times.h"
#include "engine/app/app.h"
#include "engine/app/stage.h"
#include "event/connection_notices.h"
#include "lobby/loading_scene.h"
#include "model/app_event.h"
#include "model/lobby_model.h"
#include "model/one_signal_push_manager.h"
#include "model/stat_manager.h"
#include "model/vip_info.h"
#include "net/url_downloader.h"
#include "session/facebook/fb_api.h"
#include "session/facebook/friend_manager.h"
#include "session/request_manager.h"
#include "session/slot_request.h"
#include "session/web_errands.h"
#include "slot/core/machine/slot_machine_factory.h"
#include "slot/core/model/slot_spin_data_factory.h"
#include "slot/core/popups/share_choice.h"
#include "slot/core/room/http_slot_scene.h"
#include "slot/themes/kinds.h"
#include "store/ads_manager.h"
#include "store/iap_manager.h"
#include "store/iap_payment_check.h"
#include "ui/friend_image_cache.h"
#include "ui/parent_scene.h"

namespace {

std::unique_ptr<GameManager>& one() {
  static std::unique_ptr<GameManager> it;
  return it;
}

struct Service {
  const char* name;
  bool (*make)();
  void (*drop)();
};

template <class T>
constexpr Service service(const char* name) {
  return {name, [] { return T::getInstance() != nullptr; }, [] { T::destroyInstance(); }};
}

// Made from the first to the last, let go from the last to the first: settings outlive all that write them.
const Service kServices[] = {
    service<GameSetting>("GameSetting"),
    service<GameProtocol>("GameProtocol"),
    service<GameUser>("GameUser"),
    {"VIPInfo", [] { return VIPInfo::getInstance() != nullptr; }, VIPInfo::destoryInstance},
    service<GameSocket>("GameSocket"),
    service<GameWeb>("GameWeb"),
    service<GameDB>("GameDB"),
    {"NetCrypto", [] { return NetCrypto::getInstance() != nullptr; }, [] {}},
    service<SlotModel>("SlotModel"),
    service<FBApi>("FBApi"),
    service<LoginProtocol>("LoginProtocol"),
    service<SceneResource>("SceneResource"),
    service<UrlDownloader>("UrlDownloader"),
    service<WebErrands>("WebErrands"),
    {"AdsManager", AdsManager::init, AdsManager::dispose},
    service<IAPManager>("IAPManager"),
    service<IAPPaymentCheck>("IAPPaymentCheck"),
    service<GameEvent>("GameEvent"),
    service<BingoGame>("BingoGame"),
};

// Made by whoever asks first.
void dropOthers() {
  OneSignalPushManager::Dispose();
  FriendImageCache::destoryInstnace();
  FriendManager::destroyInstance();
  SlotRequest::destroyInstance();
  RequestManager::destroyInstance();
  SlotMachineFactory::destroyInstance();
  SlotSpinDataFactory::destroyInstance();
  LobbyModel::destoryInstance();
  SoundManager::destroyInstance();
  SpineLoader::destroyInstance();
  AppEvent::destroyInstance();
}

void dropAll() {
  dropOthers();
  for (size_t i = std::size(kServices); i-- > 0;) kServices[i].drop();
  JsonCrypto::destroyInstance();
  SystemUtil::destroyInstance();
}

}  // namespace

bool GameManager::foreground_ = false;
int64_t GameManager::changed_ = 0;

GameManager* GameManager::getInstance() {
  if (one()) return one().get();
  one() = std::make_unique<GameManager>();
  if (!one()->init()) one().reset();
  return one().get();
}

void GameManager::destroyInstance() {
  one().reset();
}

GameManager::~GameManager() {
  listeners_.clear();
  dropAll();
}

bool GameManager::init() {
  for (const Service& s : kServices) {
    if (s.make()) continue;
    StatManager::logForStatRuntime(Severity::Error, "GameManager::init -> %s", s.name);
    return false;
  }
  connectLayers();
  return true;
}

void GameManager::connectLayers() {
  addThemes();
  HttpSlotScene::readAnswers();
  ParentScene::networkSign() = WifiRssiLayer::sign();
  listeners_.on(LoginProtocol::kSlotLog, [this](engine::Event& e) {
    if (const std::string* kinds = e.data<std::string>()) setSlotLog(*kinds);
  });
  listeners_.on(FreeBonusStory::kEvent, [](engine::Event& e) {
    const auto* story = e.data<FreeBonusStory>();
    if (story) FBApi::getInstance()->freeBonusGame(story->person, story->pay, story->clickKey, story->slotName, "");
  });
  listeners_.on(LoginProtocol::kReplaceScene, [](engine::Event& e) {
    const bool* choice = e.data<bool>();
    engine::Scene* scene = LoadingScene::createScene(choice && *choice);
    if (!scene) return;
    engine::stage().popToRoot();
    engine::stage().replace(scene);
  });
}

bool GameManager::isEngineThread() {
  return engine::isMainThread();
}

void GameManager::setForeground(bool on) {
  constexpr int64_t kLong = 3 * 60 * 60;
  foreground_ = on;
  const int64_t now = getTimeSec();
  if (!on) {
    changed_ = now;
    return;
  }
  if (changed_ >= 1 && now - changed_ > kLong) {
    engine::raise(ParentScene::kLongTimeBackground);
    StatManager::logForStatRuntime(Severity::Warning, "GameManager::setForground Long Time %lld Sec",
                                   static_cast<long long>(now - changed_));
  }
  changed_ = 0;
}

void GameManager::setSlotLog(const std::string& kinds) {
  if (kinds.empty()) return;
  std::vector<std::string> pieces;
  splitString(kinds, pieces, ',');
  for (const std::string& kind : pieces) slotLog_.push_back(scanNumber<int>(kind).value_or(0));
}

bool GameManager::isSlotLogEnabled(int kind) const {
  return std::find(slotLog_.begin(), slotLog_.end(), kind) != slotLog_.end();
}
