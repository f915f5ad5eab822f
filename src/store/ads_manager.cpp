#include "store/ads_manager.h"

#include <memory>

#include "base/config.h"
#include "base/json.h"
#include "base/numbers.h"
#include "base/sound_manager.h"
#include "base/strings.h"
#include "base/system_util.h"
#include "engine/core/event.h"
#include "engine/core/timers.h"
#include "model/game_user.h"
#include "model/stat_manager.h"
#include "net/game_web.h"
#include "platform/platform.h"
#include "session/web_request.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"

namespace {

constexpr char kKey[] = "ADS::EVENT::SETKEY", kResult[] = "ADS::EVENT::POPUP::RESULT";
constexpr char kRepeat[] = "ad report";
constexpr int kLogKind = 890;
constexpr float kRepeatAfter = 5;  // seconds without an answer to the report of a watched ad
constexpr int kMostReports = 6;

constexpr const char* kNetworks[] = {"AdColony", "AdMob", "Unity", "AppLovin"};
constexpr const char* kStates[] = {"Invalid Reward Key",
                                   "Not Found Valid Ad",
                                   "Reward Failed",
                                   "Play Failed",
                                   "Load Failed",
                                   "Init",
                                   "Request Key",
                                   "Loading",
                                   "Loaded",
                                   "Playing",
                                   "Reward",
                                   "Close"};

enum State : int {
  Unknown = -6,
  InvalidKey = -5,
  NoAd = -4,
  RewardFailed = -3,
  LoadFailed = -1,
  RequestKey = 1,
  Playing = 4,
  Reward = 5,
  Close = 6,
  Gone = 7
};

// The ad that is being asked for or shown.
struct AdReward {
  int platform = -1;
  std::string key{}, type{};
  int state = 0;
  bool rewarded = false;
  int reports = 0;  // sent to the server
};
AdReward current;
bool playing = false;

// Lives from `init` to `dispose`.
struct AdsEventListener {
  engine::Listeners events;
  engine::Timers timers;
};
std::unique_ptr<AdsEventListener>& listener() {
  static std::unique_ptr<AdsEventListener> it;
  return it;
}

platform::Ads& network() {
  return *platform::services().ads;
}

void showWaiting(bool on) {
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->setVisibleProcessingLayer(on);
}

void setPlaying(bool on) {
  if (std::exchange(playing, on) == on) return;
  on ? SoundManager::getInstance()->pauseSound() : SoundManager::getInstance()->resumeSound();
}

void dispatchResultEvent(jsonw::Document& answer) {
  setPlaying(false);
  engine::raise(kResult, answer);
  AdsManager::clearCurInfo();
}

// The scene frame tells the player; it words a known error its own way.
void setNotRewardState(int state, const std::string& type, int error = -1) {
  jsonw::Document answer;
  jsonw::setObject(answer);
  auto& a = answer.GetAllocator();
  answer.AddMember("rv", 1, a);
  answer.AddMember("state", state, a);
  answer.AddMember("errorCode", error, a);
  answer.AddMember("reward_type", type.empty() ? current.type : type, a);
  dispatchResultEvent(answer);
}

void callbackSetKeyEvent(jsonw::Document* answer) {
  if (!answer) return setNotRewardState(InvalidKey, "");
  const std::string key = jsonw::GetString(*answer, "reward_key"), type = jsonw::GetString(*answer, "reward_type");
  if (key.empty() || type.empty() || jsonw::GetInt(*answer, "errorCode") != 0) return dispatchResultEvent(*answer);
  current.key = key;
  current.type = type;
  if (!network().load(key, type)) AdsManager::callStateCallback({-1, NoAd, key, type, ""});
}

// Coins are shown by whoever offered the ad. Gems come from the gem shop, which has done its work then.
void takeGems(const jsonw::Document& answer) {
  const uint64_t gems = jsonw::amount(answer, "rewardGem").value_or(0);
  if (gems == 0) return;
  GameUser::getInstance()->setAdInfo(jsonw::getObject(answer, "ad_info"));
  engine::raise("ADS::CLOSE::SHOP::EVENT");
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  const std::optional<uint64_t> total = jsonw::amount(answer, "userGem");
  if (scene && total) scene->setGemTopParticleAction(*total, 0, 1);
}

// Without a wallet in the answer. A profile may have told of the pay already, when a first answer was lost; whoever
// shows the pay adds it.
void setCoins(const jsonw::Document& answer) {
  const uint64_t paid =
      minusFloor0(jsonw::amount(answer, "rewardCoin").value_or(0), jsonw::amount(answer, "originCoin").value_or(0));
  if (const auto total = jsonw::amount(answer, "userCoin")) {
    GameUser::getInstance()->coins().set(minusFloor0(*total, paid));
  }
}

// The server repeats its answer to a repeated report: only the first one to come counts.
void callbackStateEvent(jsonw::Document* answer) {
  const int error = answer ? jsonw::GetInt(*answer, "errorCode", -1) : -1;
  if (current.reports == 0 || (error == 0 && jsonw::GetString(*answer, "rewardKey") != current.key)) return;
  if (current.rewarded && error < 0) return showWaiting(true);  // it may have paid: asked again soon
  showWaiting(false);
  if (error == 0) {
    setCoins(*answer);
    takeGems(*answer);
    dispatchResultEvent(*answer);
  }
  if (answer) network().changeState(Close);
  if (error != 0) setNotRewardState(Close, "", error);
}

void report(int state) {
  ++current.reports;
  WebRequest::requestAdsRewardState(current.platform, current.key.c_str(), current.type.c_str(), state,
                                    AdsZones::kState, 0);
}

void repeatReport() {
  if (current.reports >= kMostReports) {
    WebRequest::requestUserInfo();
    return setNotRewardState(Close, "");
  }
  showWaiting(true);
  report(Reward);
}

template <size_t N>
const char* nameAt(const char* const (&names)[N], int index, const char* otherwise) {
  return index >= 0 && static_cast<size_t>(index) < N ? names[index] : otherwise;
}

}  // namespace

bool AdsManager::init() {
  if (listener()) return true;
  listener() = std::make_unique<AdsEventListener>();
  listener()->events.on(kKey, [](engine::Event& e) { callbackSetKeyEvent(e.data<jsonw::Document>()); });
  // The system's news and the server's answers share a name.
  listener()->events.on(kState, [](engine::Event& e) {
    const auto* news = e.data<AdsState>();
    news ? callStateCallback(*news) : callbackStateEvent(e.data<jsonw::Document>());
  });
  listener()->events.on(ParentScene::kPlayAd, [](engine::Event& e) {
    auto* request = e.data<AdRequest>();
    if (!request || network().ready() < 0) return;
    request->taken = true;
    load(request->zone, request->bigWin, request->vault);
  });
  listener()->events.on(kAdvertisingId, [](engine::Event& e) {
    if (const auto* id = e.data<std::string>()) callbackAdvertisingId(*id);
  });
  network().start([](int network, int state, std::string key, std::string type, std::string message) {
    callStateCallback({network, state, std::move(key), std::move(type), std::move(message)});
  });
  ClearAdsTypeList();
  playing = false;
  callbackAdvertisingId(SystemUtil::getInstance()->getAdvertisingId());
  return true;
}

void AdsManager::dispose() {
  setAdShown(false);
  listener().reset();
  current = {};
}

void AdsManager::load(const std::string& zone, int64_t bigWin, int vault) {
  showWaiting(true);
  setPlaying(true);
  clearCurInfo();
  current.type = zone;
  current.state = RequestKey;
  WebRequest::requestAdsRewardKey(zone.c_str(), kKey, bigWin, vault);
}

void AdsManager::callbackAdvertisingId(const std::string& id) {
  if (id.empty()) return;
  const Config::Ads& ads = Config::config().ads;
  GameWeb::getInstance()->sendGet(ads.origin + "/games/" + ads.gameId +
                                  "/install?advertisingTrackingId=" + UriEncode(id));
}

bool AdsManager::isAdsPlaying() {
  return playing;
}

void AdsManager::clearCurInfo() {
  current = {};
  setAdShown(false);
  if (listener()) listener()->timers.cancel(kRepeat);
  network().clear();
}

void AdsManager::callStateCallback(const AdsState& news) {
  StatManager::logForStat(kLogKind, "AdsManager::CallBack Type: %s,  State: %s, Type: %s, Msg: %s",
                          nameAt(kNetworks, news.network, "Unknown Type"),
                          nameAt(kStates, news.state - InvalidKey, "Unknown State"), news.type.c_str(),
                          news.message.c_str());
  const bool anyKey = news.state == Unknown || news.state == RewardFailed;
  if (!anyKey && (news.key.empty() || news.key != current.key)) return;
  current.state = news.state;
  current.platform = news.network;
  setAdShown(news.state == Playing || news.state == Reward);
  switch (news.state) {
    case Reward:
      current.rewarded = true;
      if (listener()) listener()->timers.every(kRepeat, kRepeatAfter, [](float) { repeatReport(); });
      return report(Reward);
    case Close:
      return current.rewarded ? void() : report(Close);
    case Gone:
      if (!current.rewarded) showWaiting(false);  // else the answer is still to come
      return setPlaying(false);
    case LoadFailed:
      if (!network().loadNext()) callStateCallback({-1, NoAd, current.key, current.type, ""});
      return;
    case Unknown:
      return setNotRewardState(NoAd, news.type);
    default:
      if (news.state < LoadFailed) setNotRewardState(news.state, news.type);
  }
}
