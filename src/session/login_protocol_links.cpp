// Links that open the game: where the player comes from, and a reward that the server may pay for it.
#include "base/game_setting.h"
#include "base/strings.h"
#include "model/app_event.h"
#include "model/game_user.h"
#include "session/login_protocol.h"
#include "session/web_request.h"

namespace {

constexpr char kReward[] = "reward_cat";

void noteOrigin(const std::string& name, const std::string& value) {
  GameUser& player = *GameUser::getInstance();
  if (value.empty()) return;
  if (name == "utm_source") player.setUtmSource(value);
  if (name == "utm_medium") player.setUtmMedium(value);
  if (name == "utm_content") player.setUtmContent(value);
}

}  // namespace

void LoginProtocol::setAppLinkQueryString(const std::string& query) {
  if (query.empty()) return;
  std::vector<std::string> pieces;
  splitString(query, pieces, '&');
  for (const std::string& piece : pieces) {
    std::vector<std::string> pair;
    splitString(piece, pair, '=');
    if (pair.size() != 2) continue;
    noteOrigin(pair[0], pair[1]);
    linkQuery_.emplace(pair[0], pair[1]);  // what an earlier link said stays
  }
  if (!linkQuery_.contains(kReward)) return linkQuery_.clear();
  if (loggedIn_) requestAppLinkReward();  // else once the player is in
}

void LoginProtocol::requestAppLinkReward() {
  if (!WebRequest::requestAppLinkReward(kRewardAnswer, linkQuery_)) onAppLinkRewardCallback(nullptr);
}

void LoginProtocol::onAppLinkRewardCallback(const jsonw::Document* answer) {
  checkRewardCat(jsonw::GetString(answer, kReward));
  linkQuery_.clear();
  const jsonw::Value* pay = jsonw::getInt64(answer, "reward_pay");
  AppLinkAnswer news;
  if (pay && pay->GetInt64() != 0) {
    news.reward = answer;
  } else {
    news.message = getAppLinkRewardMessage(answer);
  }
  engine::raise(kAppLinkAnswer, news);
  if (news.shown) return;
  if (news.reward) {
    jsonw::copyDocument(*answer, reward_);
  } else {
    linkMessage_ = news.message;
  }
}

std::string LoginProtocol::getAppLinkRewardMessage(jsonw::From answer) {
  for (const char* name : {"reward_msg2", "reward_msg0", "reward_msg1"}) {
    if (const std::string text = jsonw::GetString(answer, name); !text.empty()) return text;
  }
  return "Sorry";
}

void LoginProtocol::checkRewardCat(const std::string& category) {
  constexpr int kMax = 9;
  if (category != "mobile_push") return;
  const int count = GameSetting::getInstance()->getPushRewardCount() + 1;
  if (count <= 3 || count == 5) AppEvent::logEvent("m_Push_Reward_" + std::to_string(count));
  if (count <= kMax) GameSetting::getInstance()->setPushRewardCount(count);
}
