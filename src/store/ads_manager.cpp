#include "store/ads_manager.h"

#include <memory>

#include "base/json.h"
#include "base/sound_manager.h"
#include "engine/core/event.h"
#include "model/stat_manager.h"
#include "platform/platform.h"
#include "session/web_request.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"

namespace {

constexpr char kKey[] = "ADS::EVENT::SETKEY", kResult[] = "ADS::EVENT::POPUP::RESULT";
constexpr int kLogKind = 890;

enum State : int {
  Unknown = -6,
  InvalidKey = -5,
  NoAd = -4,
  RewardFailed = -3,
  LoadFailed = -1,
  RequestKey = 1,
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
};
AdReward current;
bool playing = false;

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

void callbackStateEvent(jsonw::Document* answer) {
  showWaiting(false);
  const int error = answer ? jsonw::GetInt(*answer, "errorCode", -1) : -1;
  if (error == 0) dispatchResultEvent(*answer);
  if (answer) network().changeState(Close);
  if (error != 0) setNotRewardState(Close, "", error);
}

void report(const AdsState& news) {
  WebRequest::requestAdsRewardState(news.network, news.key.c_str(), news.type.c_str(), news.state, AdsZones::kState, 0);
}

std::unique_ptr<engine::Listeners>& listener() {
  static std::unique_ptr<engine::Listeners> it;
  return it;
}

}  // namespace

bool AdsManager::init() {
  if (listener()) return true;
  listener() = std::make_unique<engine::Listeners>();
  listener()->on(kKey, [](engine::Event& e) { callbackSetKeyEvent(e.data<jsonw::Document>()); });
  // The system's news and the server's answers share a name.
  listener()->on(kState, [](engine::Event& e) {
    const auto* news = e.data<AdsState>();
    news ? callStateCallback(*news) : callbackStateEvent(e.data<jsonw::Document>());
  });
  listener()->on(ParentScene::kPlayAd, [](engine::Event& e) {
    auto* request = e.data<AdRequest>();
    if (!request || network().ready() < 0) return;
    request->taken = true;
    load(request->zone, request->bigWin, request->vault);
  });
  network().start([](int network, int state, std::string key, std::string type, std::string message) {
    callStateCallback({network, state, std::move(key), std::move(type), std::move(message)});
  });
  ClearAdsTypeList();
  playing = false;
  return true;
}

void AdsManager::dispose() {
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

bool AdsManager::isAdsPlaying() {
  return playing;
}

void AdsManager::clearCurInfo() {
  current = {};
  network().clear();
}

void AdsManager::callStateCallback(const AdsState& news) {
  StatManager::logForStat(kLogKind, "AdsManager::CallBack Type: %d,  State: %d, Type: %s", news.network, news.state,
                          news.type.c_str());
  const bool anyKey = news.state == Unknown || news.state == RewardFailed;
  if (!anyKey && (news.key.empty() || news.key != current.key)) return;
  current.state = news.state;
  current.platform = news.network;
  switch (news.state) {
    case Reward:
      current.rewarded = true;
      return report(news);
    case Close:
      return current.rewarded ? void() : report(news);
    case Gone:
      showWaiting(false);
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
