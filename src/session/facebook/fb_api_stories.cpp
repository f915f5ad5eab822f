// Stories on the player's timeline, each with a link that pays the first friends who follow it.
#include "base/config.h"
#include "base/numbers.h"
#include "session/facebook/fb_api.h"

namespace {

constexpr char kBonusText[] = "Special Bonus Coins are awarded to all the players at Quillora";
constexpr char kRewardQuery[] = "?reward_cat=clicker&reward_key=";

struct Story {
  std::string id, text, picture;
  int person;
  uint64_t pay;
  std::string key, more{};  // more: further members of the link

  std::string link() const {
    return FBApi::getFeedLink(key, id) + more + "&person=" + std::to_string(person) + "&pay=" + getCurrencyString(pay);
  }
  std::string title(const char* who) const {
    return "First " + std::to_string(person) + " " + who + " get $" + getCurrencyString(pay) + " free coins";
  }
  std::string image() const { return Config::config().content.origin + "/feed/" + picture; }
};

void post(FBApi& api, const Story& s, const std::string& eventName) {
  api.showFeedOg(s.title("clickers"), "", s.text, s.image(), s.link(), "[{name: 'Get bonus',link: '" + s.link() + "'}]",
                 eventName);
}

std::string canvasPage() {
  return Config::config().address(Config::config().social.canvas);
}

std::string orElse(const std::string& text, const std::string& otherwise) {
  return text.empty() ? otherwise : text;
}

}  // namespace

void FBApi::levelUp(int person, uint64_t pay, Text key, Text eventName) {
  post(*this, {"10001", "Do you want to play with me? Click image now!", "video_level_up.png", person, pay, key},
       eventName);
}
void FBApi::dailySpin2x(int person, uint64_t pay, Text key, Text eventName) {
  const Story s{"10002", "I got special bonus on daily spin! ", "dailyWheelFeed.png", person, pay, key};
  showFeedDialog(s.title("Lucky Friends"), s.text, s.image(), s.link(), eventName, 1);
}
void FBApi::freeBonusGame(int person, uint64_t pay, Text key, Text machineName, Text eventName) {
  const std::string text = "I really enjoyed " + machineName + " video slot at Quillora. Why don't you join and play?";
  post(*this, {"10003", text, "slot_feed_1024.png", person, pay, key, "&slotname=" + machineName}, eventName);
}
void FBApi::dailyStamp(int person, uint64_t pay, Text key, Text eventName) {
  post(*this, {"10004", kBonusText, "daily_stamp.png", person, pay, key}, eventName);
}
void FBApi::dailyBonus(int person, uint64_t pay, Text key, Text eventName) {
  post(*this, {"10005", kBonusText, "daily_bonus.png", person, pay, key}, eventName);
}

std::string FBApi::getFeedLink(Text key, Text id) {
  return Config::config().webBase() + "/user/clicker2.php/" + kRewardQuery + key + "&id=" + id + "&test=0";
}
std::string FBApi::getFeedLink(Text key) {
  return canvasPage() + kRewardQuery + key;
}

void FBApi::showFeedOg(Text name, Text caption, Text description, Text picture, Text link, Text actions,
                       Text eventName) {
  std::string usual = R"([{"name": ")";
  usual.append(kTitle).append(R"(","link": ")").append(canvasPage()).append(R"(feed.php"}])");
  api("/me/feed", "POST",
      {{"name", name},
       {"caption", orElse(caption, kTitle)},
       {"description", description},
       {"picture", picture},
       {"link", orElse(link, canvasPage())},
       {"actions", orElse(actions, usual)}},
      eventName);
}

void FBApi::showFeedDialog(Text title, Text text, Text image, Text link, Text eventName, int kind) {
  if (!isLoggedIn()) return dispathEvent(eventName, 1, "");
  listener_->setShareEventName(eventName);
  shareDialog({kind, orElse(link, canvasPage()), orElse(title, kTitle), text, image});
}
