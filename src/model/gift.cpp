#include "model/gift.h"

#include <climits>

#include "base/numbers.h"
#include "base/strings.h"
#include "base/times.h"
#include "model/ads_zones.h"
#include "model/take.h"

namespace {

constexpr char kGift[] = "Gift";

// What the support persona's entries say. "{}" is the pay in short form; a null text stays as it came.
enum class Needs { Nothing, Pay, Coin };
const struct {
  const char* kind;
  int first, last;  // event numbers
  Needs needs;
  const char *title, *message;
} kWords[] = {
    {"freechip", INT_MIN, INT_MAX, Needs::Pay, nullptr, "You received ${} Free Coins. Enjoy Now!"},
    {"gift", 1, 2, Needs::Pay, nullptr, "You received ${} Free Coins. Enjoy Now!"},
    {"gift", 10001, 10001, Needs::Pay, nullptr, "You received ${} Free Coins. Enjoy Now!"},
    {"gift", 3, 3, Needs::Coin, nullptr, "Open Gift Box"},
    {"gift", 4, 4, Needs::Pay, nullptr, "You received {} Diamonds. Enjoy Now!"},
    {"gift", 10002, 10002, Needs::Pay, nullptr, "You received {} Diamonds. Enjoy Now!"},
    {"gift", 101, 101, Needs::Nothing, "Happy New Year, my Quillora Friends!",
     "I received a Special New Year Gift from Quillora!"},
    {"gift", 1225, 1225, Needs::Pay, "$ {} Christmas Bonus Coins",
     "Santa’s Christmas gift has arrived. Open the gift box and try your luck!"},
    {"gift", 10003, 10007, Needs::Nothing, nullptr, "Claim your scratch coupon."},
    {"gift", 10008, 10008, Needs::Nothing, nullptr, "Claim your daily spin coupon."},
    {"gift", 10009, 10009, Needs::Nothing, nullptr, "Claim your daily spin +1 coupon."},
    {"gift", 10010, 10010, Needs::Nothing, nullptr, "Claim your daily spin +4 coupon."},
    {"gift", 10011, 10011, Needs::Nothing, nullptr, "Claim your daily spin +8 coupon."},
    {"gift", 30001, 30002, Needs::Pay, nullptr, "You received {} FREE GEMS. Enjoy Now!"},
};

void say(std::string& to, const char* words, uint64_t pay) {
  if (!words) return;
  to = words;
  replaceStr(to, "{}", getShortString(pay));
}

bool isThree(jsonw::From value, const char* key) {
  int64_t number = 0;
  return take::integer(value, key, number) ? number == 3 : jsonw::GetString(value, key) == "3";
}

}  // namespace

std::unique_ptr<Gift> Gift::create(GiftType type, jsonw::From value) {
  auto gift = std::make_unique<Gift>();
  bool usable = false;
  switch (type) {
    case Pilu:
      usable = gift->initPiluGift(value);
      break;
    case Facebook:
      usable = gift->initFacebookGift(value);
      break;
    case FacebookServer:
      usable = gift->initFacebookServerGift(value);
      break;
    case Ads:
      usable = gift->initAdsGift();
      break;
  }
  return usable ? std::move(gift) : nullptr;
}

bool Gift::initPiluGift(jsonw::From value) {
  type_ = Pilu;
  if (!take::text(value, "kind", kind_) || !take::integer(value, "id", piluId_)) return false;
  take::text(value, "title", title_);
  take::text(value, "content", message_);
  take::text(value, "fromid", fromId_);
  take::integer(value, "event", event_);
  take::integer(value, "pay", pay_);
  take::number(value, "coin", coin_);
  take::integer(value, "dt", date_);
  from_ = "Pilu";
  setPiluGiftTitle();
  checkPiluGiftDisabled();
  return true;
}

void Gift::setPiluGiftTitle() {
  for (const auto& row : kWords) {
    if (kind_ != row.kind || event_ < row.first || event_ > row.last) continue;
    if ((row.needs == Needs::Pay && pay_ == 0) || (row.needs == Needs::Coin && coin_ == 0)) return;
    say(title_, row.title, pay_);
    say(message_, row.message, pay_);
    return;
  }
}

void Gift::checkPiluGiftDisabled() {
  const bool coupon = event_ >= 10003 && event_ <= 10011;
  if (kind_ == "gift" && (event_ == 3 || event_ == 20001 || coupon)) state_ = 0;
}

void Gift::askForGiftBack() {
  title_ = from_;
  message_ = "Open the Gift and send back to " + from_ + "?";
}

bool Gift::initFacebookGift(jsonw::From value) {
  type_ = Facebook;
  take::text(value, "data", kind_);
  if (kind_ != kGift || !take::text(value, "id", requestId_)) return false;
  createdTime_ = convertISOTime(jsonw::GetString(value, "created_time"));
  const jsonw::Value* sender = jsonw::getObject(value, "from");
  take::text(sender, "name", from_);
  take::text(sender, "id", fromId_);
  askForGiftBack();
  return true;
}

bool Gift::initFacebookServerGift(jsonw::From value) {
  type_ = Facebook;
  kind_ = kGift;
  if (!isThree(value, "type") || !take::text(value, "sender", fromId_) || !take::text(value, "sender_name", from_) ||
      !take::integer(value, "expiry", expiry_)) {
    return false;
  }
  if (from_.find('%') != std::string::npos) from_.clear();  // a name that was never decoded
  createdTime_ = getTimeSec();
  askForGiftBack();
  return true;
}

bool Gift::initAdsGift() {
  type_ = Ads;
  const int64_t coins = AdsZones::getAdsCoin("inbox");
  title_ = "WATCH VIDEO & GET FREE Coins";
  say(message_, "Get {} Free Coins Now!", coins > 0 ? static_cast<uint64_t>(coins) : 0);
  return true;
}
