// Every question to the web server, asked once: where it goes, what it says, and whether the server could check it.
#include "session/web_request.h"

#include <ctime>

#include "base/strings.h"
#include "base/system_util.h"
#include "engine/app/stage.h"
#include "engine/core/log.h"
#include "model/place.h"
#include "session/web_body.h"
#include "tests/model/model_fixture.h"
#include "tests/net/web_peer.h"
#include "tests/server/small_world.h"

namespace {

// Written as the server reads it. "$id" and "$os" are this device's.
struct Asked {
  std::function<bool()> ask;
  // The tag is the event that brings the answer. It is empty for a question whose answer nobody is
  // told about. In the JSON, "$code" is filled in by check().
  std::string path, tag, json;
  // The text under the signature in the data form. If it is empty, the question is expected in the
  // signed_request form, which is signed as a whole.
  std::string code{};  // what the data form signs
};

// Lets the game ask a peer that writes the requests down, then shows the same bodies to a real
// server. The player is filled with values that are easy to tell apart and hard to write, such as
// a name with quotes and the largest 64-bit number of coins.
class WebRequests : public Model {
 protected:
  WebRequests() {
    // Some bodies hold the local time as text. In UTC the time 1700000000 is "2023-11-14 22:13:20"
    // on any machine. tzset() makes the change count for the calls that follow.
    setenv("TZ", "UTC", 1);
    tzset();
    for (const char* device : {"one", "two"}) {  // players 1000001 and 1000002
      // A guest's login with user id 0 opens an account for its device, so two devices make two
      // accounts, numbered in this order. Without them the server would not know the players named
      // in the bodies.
      const Json request = object({{"proto", "login"}, {"userid", "0"}, {"kind", 2}, {"device_id", device}});
      server.web({.path = "/quillora/DVMobile.php", .body = signedForm(request, Config::config())});
    }
    // The answer sets the time to 1700000000, from which the "ts" of the bodies comes, and gives
    // the VIP class, the last gift time and the propid that return in the cases below.
    login(R"({"vip":{"jsonUser":[{"vip_class":"30","now":1700000000}]},"inboxinfo":{"kind":"allcount",
        "giftlast":1699999999},"achievement":{"propid":77},"profile":{"jsonUser":[{"userid":"1000001",
        "firstname":"Ann","lastname":"Lee","nicname":"a\",\"coin\":\"9","locale":"en_US","coin":"18446744073709551615",
        "level":3,"buddies":4,"sex":2}]}})");
    player().setLoginState(GameUser::LoggedIn, true);
    // These three come back in the bodies as "place":9, "roomid":18 and "allin":6.
    player().setPlace(Place::SlotRoom);
    player().setRoomId(18);
    player().setAllinKey(6);
  }
  void check(const std::vector<Asked>& cases);
  // Puts in what differs from device to device, so that the expected texts can be written as
  // constants.
  static std::string here(std::string text) {
    replaceStr(text, "$id", SystemUtil::getInstance()->getUid());
    replaceStr(text, "$os", SystemUtil::getInstance()->getOsDesc());
    return text;
  }
  // The same key that the game signs with, from its current settings. The result is 40 hex digits,
  // as SHA-1 has 20 bytes.
  static std::string sign(const std::string& text) {
    return base::toHex(base::hmacSha1(Config::config().web.key, text));
  }

  SmallWorld world;
  const Config settings = world.config;  // the game reads another file
  // Declared behind world and settings, because its setup points to both: they are built before it
  // and destroyed after it.
  server::GameServer server{[this] {
    server::Setup setup = world.setup();
    setup.config = &settings;
    return setup;
  }()};
  // Answers anything with an empty object, so that the questions end well whatever they ask. The
  // real server sees the bodies only later, in check().
  WebPeer peer{[](const WebPeer::Request&) { return webReply(std::string_view("{}")); }};
};

// The JSON within a body, and whether its signature is right.
std::string opened(std::string body, const std::string& key, bool oldWay) {
  // A signed_request body is this mark and the Base64 of the JSON, an equals sign and the
  // signature. The old way appends one more parameter in plain text, which has to go before the
  // rest is decoded.
  const std::string mark = "signed_request=", old = "&pv=oldway";
  if (oldWay != body.ends_with(old)) return "other form";
  if (oldWay) body.resize(body.size() - old.size());
  // The data form carries its signature within the JSON, as "code". It is not checked here but by
  // the comparison with the expected text.
  if (body.starts_with("data=")) return base::fromBase64(body.substr(5)).value_or("no base64");
  // substr() throws if it starts behind the end, so for a body shorter than the mark the start is
  // held at its length. What is left is then turned down below.
  const std::string text = base::fromBase64(body.substr(std::min(mark.size(), body.size()))).value_or("");
  // 41 is the equals sign and 40 hex digits. A JSON text of 7 characters makes 48 in all, and the
  // cut below gives back the first 7.
  if (!body.starts_with(mark) || text.size() < 41) return "no form";
  const std::string json = text.substr(0, text.size() - 41);
  return text.substr(json.size()) == "=" + base::toHex(base::hmacSha1(key, json)) ? json : "wrong signature";
}

// Asks all the questions, waits for the requests and the answers, and then goes through them one
// by one: the address, the form, the exact JSON, and whether the real server takes the body. The
// order of the members counts, since the texts are compared as they stand.
void WebRequests::check(const std::vector<Asked>& cases) {
  std::map<std::string, int> heard, expected;
  engine::Listeners listeners;
  size_t answers = 0;
  for (const Asked& c : cases) {
    // A question without a tag still has to arrive as a request, but no answer to it is counted.
    if (c.tag.empty()) continue;
    ++answers;
    // One listener for each tag, however many cases share it. A second one would count the same
    // answer twice.
    if (++expected[c.tag] == 1) listeners.on(c.tag, [&heard, tag = c.tag](engine::Event&) { ++heard[tag]; });
  }
  // All are asked before the first is waited for, and the requests are matched with the cases by
  // position further down. They must therefore arrive in the order of asking.
  for (const Asked& c : cases) EXPECT_TRUE(c.ask()) << c.path;
  const auto sum = [&heard] {
    size_t n = 0;
    for (const auto& [tag, count] : heard) n += static_cast<size_t>(count);
    return n;
  };
  // Both conditions are needed: a request is seen before its answer is, and the cases without a
  // tag add to the first number only.
  ASSERT_TRUE(turnUntil([&] { return peer.seen().size() == cases.size() && sum() == answers; }));
  // The sum alone could hide an answer that came under the wrong tag; comparing the maps shows
  // where it went.
  EXPECT_EQ(heard, expected);
  const auto seen = peer.seen();
  for (size_t i = 0; i < cases.size(); ++i) {
    const Asked& c = cases[i];
    std::string json = here(c.json);
    // Done after the device's own values, so that the signature is compared as plain hex in the
    // finished text.
    replaceStr(json, "$code", sign(c.code));
    EXPECT_EQ(seen[i].line, "POST /quillora" + c.path + "?v=1.00");
    // The bingo questions are the ones expected with the old way's ending.
    EXPECT_EQ(opened(seen[i].body, Config::config().web.key, c.tag.starts_with("bingo")), json) << c.path;
    // A case with a text to sign must come in the data form and one without must not, so a
    // question that changes its form is noticed.
    EXPECT_EQ(seen[i].body.starts_with("data="), !c.code.empty()) << c.path;
    // The body as it was sent goes to the real server, which checks it by its own rules. If it is
    // turned down, the server's log is added to the message.
    EXPECT_EQ(server.web({.path = "/quillora" + c.path, .body = seen[i].body}).status, 200) << c.path << world.log();
  }
}

using W = WebRequest;

TEST_F(WebRequests, LoginAndAccount) {
  GameSetting::getInstance()->setGuestNickName("Guest7");
  // Both logins describe the device in the same words; the second differs by "force":1 alone.
  const std::string device =
      R"("device_id":"$id","device_info":"$os","push_id":"","push_onoff":1,"device_type":2,"utm_source":"android_organic",)"
      R"("utm_medium":"direct","utm_content":"$os","app_version":"2.0.6")";
  const std::string time = R"("ts":"1700000000")";
  // The order matters: the updates still carry the nickname of the fixture, while the reward link
  // behind the logins already says "Guest7".
  check({
      {[] { return W::requestUpdateUserInfo(); }, "/user/update2.php", "DVWebUpdateUserEvent",
       R"({"proto":"update","userid":"1000001","device_type":2,"first_name":"Ann","last_name":"Lee",)"
       R"("name":"a\",\"coin\":\"9","locale":"en_US","buddies":4,"localtime":"2023-11-14 22:13:20","buddy":4,)"
       R"("f_name":"Ann","l_name":"Lee","screen_width":)" +
           std::to_string(static_cast<int>(engine::stage().frame().w)) + R"(,"screen_height":)" +
           std::to_string(static_cast<int>(engine::stage().frame().h)) +
           R"(,"platform":"quillora-2d 1.0","gender":2,"playas":"guest","ts":"1700000000"})"},
      {[] { return W::requestUpdateDeviceInfo(); }, "/user/update2.php", "DVWebUpdateDeviceEvent",
       R"({"proto":"update","userid":"1000001","first_name":"Ann","last_name":"Lee","name":"a\",\"coin\":\"9",)"
       R"("locale":"en_US","localtime":"2023-11-14 22:13:20","playas":"guest","device_id":"$id","device_info":"$os",)"
       R"("push_id":"","push_onoff":1,"device_type":2,"ts":"1700000000"})"},
      {[] { return W::requestDVWebLogin(0); }, "/DVMobile.php", "DVWebUserLoginEvent",
       R"({"userid":"1000001","proto":"login","firstname":"Guest7","locale":"en_US","kind":2,)" + time + "," + device +
           R"(,"mobile_guest":1,"config_ver":1,"isTest":0})"},
      {[] { return W::requestDVWebLogin(1); }, "/DVMobile.php", "DVWebUserLoginEvent",
       R"({"userid":"1000001","proto":"login","firstname":"Guest7","locale":"en_US","kind":2,)" + time + "," + device +
           R"(,"force":1,"mobile_guest":1,"config_ver":1,"isTest":0})"},
      {[] { return W::requestMerge("55", "userMergeEvent"); }, "/user/merge.php", "userMergeEvent",
       R"({"proto":"merge","userid":"1000001","fbid":"55","ts":"1700000000","device_type":2})"},
      {[] {
         // The caller's user id 7 gives way to the player's own, while utm_source is passed on.
         return W::requestAppLinkReward("appLinkRewardEvent", {{"userid", "7"}, {"utm_source", "x"}});
       },
       "/DVReward.php", "appLinkRewardEvent",
       R"({"utm_source":"x","ts":"1700000000","mobile":1,"fname":"Guest7","proto":"reward","userid":"1000001","device_type":2})"},
      {[] {
         // The pairs go out sorted by their names, a before b. The caller's "ts" of 0 is replaced
         // by the current time.
         return W::requestTTL("t", {{"b", "2"}, {"a", "1"}, {"ts", "0"}});
       },
       "/ttl/reply.php", "t",
       R"({"a":"1","b":"2","proto":"ttl","userid":"1000001","ts":"1700000000","device_type":2})"},
      {[] { return W::requestConfig(); }, "/config/mobile_config.php", "configureEvent",
       R"({"proto":"config","userid":"1000001","ts":"1700000000","device_type":2})"},
      {[] { return W::requestUserInfo(); }, "/user/profile.php", "WebReqUserInfo",
       R"({"ts":"1700000000","userid":"1000001","action":"mobile_info","device_type":2})"},
      {[] { return W::requestMobileInfo(true); }, "/api/mobile_info.php", "WebRequest::MobileInfo",
       R"({"userid":"1000001","ts":"1700000000","device_type":2,"level":3,"vip_class":30,"mobile_config":1,"newbingo":"Y"})"},
      {[] { return W::requestCommonLogin("begin"); }, "/api/commonLog.php", "",
       R"({"category":"begin","ts":"1700000000","userid":"1000001","storeid":1,"app_version":"2.0.6","device_id":"$id",)"
       R"("utm_source":"android_organic","device_type":2,"utm_medium":"direct","utm_content":"$os"})"},
      {[] { return W::requestGDPRAccept("g"); }, "/api/post_checker.php", "g",
       R"({"proto":"consenting","ts":"1700000000","userid":"1000001","device_type":2,"agreement":"GDPR"})"},
  });
  EXPECT_EQ(player().getNickName(), "Guest7");  // the login made the guest's name his own
}

TEST_F(WebRequests, DailyRewardsAndBonuses) {
  // The pieces shared by most of these bodies. They are joined as text, so a piece holds its
  // members in the order in which they are sent.
  const std::string u = R"("userid":"1000001","ts":"1700000000")", daily = "/user/daily.php";
  const std::string end = R"(,"device_type":2})", who = R"("device_type":2,"level":3,"vip_class":30)";
  // The last text of a case is what "code" signs: the values one after another with nothing
  // between them. For the first daily spin these are dailyspin, 1000001, 1700000000, 2, 5, 6 and
  // 0, the last for the payment id that was given as null. Some tags stand here twice, as two
  // addresses answer under the same event.
  check({
      {[] { return W::requestDailyInfo(); }, daily, "dailyinfo",
       R"({"req":"dailyinfo",)" + u + R"(,"code":"$code")" + end, "dailyinfo10000011700000000"},
      {[] { return W::requestLuckBonus(); }, daily, "luckyslot",
       R"({"req":"luckyslot",)" + u + R"(,"kind":2,"code":"$code")" + end, "luckyslot100000117000000002"},
      {[] { return W::requestDailySpin(5, 6, nullptr); }, daily, "dailyspin",
       R"({"req":"dailyspin",)" + u + R"(,"code":"$code","kind":2,"friends":"5","active":"6","payid":"0")" + end,
       "dailyspin100000117000000002560"},
      {[] { return W::requestDailySpin2(5, nullptr); }, "/user/dailyspin2.php", "dailyspin",
       R"({"req":"dailyspin",)" + u + R"(,"kind":2,"friends":5,"payid":"0")" + end},
      {[] { return W::requestDailySpinPay("p"); }, "/user/dailyspinpay.php", "dailyspinpay",
       R"({"req":"dailyspin",)" + u + R"(,"payid":"p")" + end},
      {[] { return W::requestDailyStamp(); }, daily, "dailystamp",
       R"({"req":"dailystamp",)" + u + R"(,"stamp":"2023111422:13:20","kind":2,"code":"$code")" + end,
       "dailystamp100000117000000002023111422:13:202"},
      {[] { return W::request2xChance(8, "o"); }, daily, "2xchance",
       R"({"req":"2xchance",)" + u + R"(,"shareid":8,"otp":"o","code":"$code")" + end, "2xchance100000117000000008o"},
      {[] { return W::request2xChance2(8, "o"); }, "/user/dailyspin2.php", "2xchance",
       R"({"req":"2xchance",)" + u + R"(,"shareid":8,"otp":"o")" + end},
      {[] { return W::requestLuckyBall("12"); }, "/user/luckyball.php", "luckyball",
       R"({"userid":"1000001","kind":"luckyball","diamond":"12","ts":"1700000000","code":"$code")" + end,
       "1000001luckyball121700000000"},
      {[] { return W::requestDailyBonus(); }, "/user/dailybonus_v2.php", "dailyBonus",
       R"({"userid":"1000001","proto":"dailybonus","kind":"timetoevent","ts":"1700000000")" + end},
      {[] { return W::requestDailyBonusClick(); }, "/user/dailybonus_v2.php", "dailyBonusClick",
       R"({"userid":"1000001","proto":"dailybonus","kind":"clicktoevent","ts":"1700000000")" + end},
      {[] { return W::reqeustFiveClick("k", "d", "c", "fc", "b"); }, "/user/clicker.php", "fc",
       R"({"proto":"user.clicker","userid":"1000001","kind":"k","descript":"d","ts":"1700000000","device_type":2,)"
       R"("bonus":"b","click_key":")" +
           sign("c") + "\"}"},
      {[] { return W::reqeustFiveClick("k", "d", "c", "fc", ""); }, "/user/clicker.php", "fc",
       R"({"proto":"user.clicker","userid":"1000001","kind":"k","descript":"d","ts":"1700000000","device_type":2,)"
       R"("click_key":")" +
           sign("c") + "\"}"},
      {[] { return W::requestTimeBonus(true, "t"); }, "/user/timebonus.php", "t",
       R"({"proto":"timebonus",)" + u + R"(,"kind":"timetoevent")" + end},
      {[] { return W::requestTimeBonusGem(false, "t"); }, "/user/timebonus_v2.php", "t",
       R"({"proto":"timebonus",)" + u + R"(,"kind":"clickevent","device_type":2,"vip_class":30,"level":3})"},
      {[] { return W::reqeustMobileBonus(nullptr, 3); }, "/user/mobilebonus.php", "mobileBonusEvent",
       R"({"proto":"mobilebonus","userid":"1000001","kind":3,"device_type":2,"ts":"1700000000"})"},
      {[] { return W::requestLuckyBall2(5); }, "/user/luckyball2.php", "luckyball",
       R"({"ts":"1700000000","userid":"1000001","kind":"scratch","gem":5,)" + who + "}"},
      {[] { return W::requestLuckyVaultCheck(1, -1); }, "/event/luckyvault/luckyvault.php", "luckyvault_check",
       R"({"proto":"luckyvault","userid":"1000001","kind":1,"bet":18446744073709551615,)" + who +
           R"(,"ts":"1700000000"})"},
      {[] { return W::requestLuckyVAultClaim(2, 3, "c"); }, "/event/luckyvault/claim.php", "c",
       R"({"proto":"luckyvault","userid":"1000001","kind":2,"vault_no":3,)" + who + R"(,"ts":"1700000000"})"},
  });
}

TEST_F(WebRequests, FriendsGiftsAndInbox) {
  const std::string end = R"(,"device_type":2})", gift = R"({"proto":"friend_gift","job":")";
  // Both coupon questions send the same body and differ in their address. The pair {1, 2} becomes
  // active and friends, and the kind 10003 is sent as text.
  const std::string coupon =
      R"({"proto":"coupon","userid":"1000001","kind":"10003","giftid":"9","active":1,"friends":2,"mobile":1,"ts":"1700000000")";
  // With addme 1 the player's own id is sent and the "77" is left aside; with 0 the given id is
  // used, which is why the server needs a second account. In both, the signed text has the flag
  // before the start: 1, 4 and 0, 4.
  check({
      {[] { return W::requestFriendList("a,b"); }, "/user/friends3.php", "friends",
       R"({"friends":"a,b","ts":"1700000000","code":"$code")" + end, "a,b1700000000"},
      {[] { return W::requestUserLikeUpdate(1); }, "/user/update2.php", "like",
       R"({"req":"like","userid":"1000001","liked":1,"ts":"1700000000","code":"$code")" + end,
       "like1000001117000000002"},
      {[] { return W::requestAddMe(4, 1, "77"); }, "/user/addme.php", "addme",
       R"({"req":"get","userid":"1000001","addme":1,"start":4,"ts":"1700000000","code":"$code")" + end,
       "get1000001141700000000"},
      {[] { return W::requestAddMe(4, 0, "1000002"); }, "/user/addme.php", "addme",
       R"({"req":"get","userid":"1000002","addme":0,"start":4,"ts":"1700000000","code":"$code")" + end,
       "get1000002041700000000"},
      {[] { return W::requestPiluMsg("allcount", "get", "p", ""); }, "/user/inbox.php", "p",
       R"({"userid":"1000001","kind":"allcount","id":"","action":"get","ts":"1700000000","code":"$code","level":"3",)"
       R"("vip_class":"30","device_type":"2"})",
       "1000001allcountget1700000000"},
      {[] { return W::requestGiftPay("[]", "giftPay"); }, "/user/giftbox.php", "giftPay",
       R"({"userid":"1000001","proto":"user.giftbox","action":"get","giftlast":1699999999,"appreqs":"[]","ts":"1700000000","code":"$code")" +
           end,
       "1000001user.giftboxget1699999999[]1700000000"},
      {[] {
         return W::requestCoupon(10003, 9, "c", {1, 2});
       },
       "/coupon/coupon.php", "c", coupon + end},
      {[] {
         return W::requestCoupon2(10003, 9, "c", {1, 2});
       },
       "/coupon/coupon2.php", "c", coupon + end},
      {[] {
         // Here the receivers are sent as a JSON array.
         return W::requestSentGift("s", {"a", "b"}, true);
       },
       "/user/sent-gift.php", "s",
       R"({"proto":"sent-gift","userid":"1000001","ts":"1700000000","act":"get","device_type":2,"tousers":["a","b"]})"},
      {[] { return W::requestFriendGiftSentList("f"); }, "/DVGift.php", "f",
       gift + R"(sentlist","ts":"1700000000","userid":"1000001")" + end},
      {[] {
         // The same receivers, but this address gets them as one text joined by commas: "a,b".
         return W::requestFriendGiftSend("f", {"a", "b"}, "o");
       },
       "/DVGift.php", "f",
       gift +
           R"(set","ts":"1700000000","objectid":"o","userid":"1000001","type":"3","device_type":2,"tousers":"a,b"})"},
      {[] { return W::requestFriendGiftList("f"); }, "/DVGift.php", "f",
       gift + R"(list","ts":"1700000000","userid":"1000001","type":"3")" + end},
      {[] { return W::requestFriendGiftGet("f", "a,b"); }, "/DVGift.php", "f",
       gift + R"(get","ts":"1700000000","userid":"1000001","sender":"a,b","type":"3")" + end},
  });
}

TEST_F(WebRequests, PurchasesOffersAndAds) {
  const std::string who = R"("device_type":2,"level":3,"vip_class":30)";
  // The five receipts differ in their reqid alone, so the rest is written once. The receipt "r+/="
  // has the signs of Base64 that a form could spoil, and it must arrive unchanged.
  const auto receipt = [](const char* coupon) {
    return R"({"proto":"payment","userid":"1000001","productid":"p","actamount":"4.99","ts":"1700000000","is_sandbox":0,)"
           R"("place":9,"roomid":18,"pos":0,"receipt":"r+/=","transactionid":"t","reqid":")" +
           std::string(coupon) + R"(","level":3,"allin":6,"isTest":0})";
  };
  const std::string ad = R"({"place":9,"slotid":18,"proto":"adservice","kind":)",
                    shop = "/payment/paycheck_playstore.php";
  // The reward key signs the time, the player and the device. The device id is put in before
  // signing, since the signature has to cover the real id and not the "$id" of the text.
  const auto adKey = [&](const std::string& time) {
    return Asked{
        [] { return W::requestAdsRewardKey("bigwin", "ADS::EVENT::SETKEY", 5, 1); }, "/www2/reward.php",
        "ADS::EVENT::SETKEY",
        ad + R"("ins","userid":"1000001","device_type":2,"reward_key":")" +
            sign(here(time + "-1000001-2-$id-loopbacks")) +
            R"(","reward_type":"bigwin","storeid":1,"level":3,"vip_class":30,"bigwincoin":5,"vault_no":1,"ts":")" +
            time + R"("})"};
  };
  // A coupon of 2 with 30 becomes "Y_2_30", and without a coupon the 30 is dropped and "N" is
  // sent. The last argument picks the shop's address: 2 and 3 have their own, and leaving it out
  // leads to the Play Store's.
  check({
      {[] { return W::requestVerifyReceipt("p", "4.99", "r+/=", "t", 2, 30, "v"); }, shop, "v", receipt("Y_2_30")},
      {[] { return W::requestVerifyReceipt("p", "4.99", "r+/=", "t", 0, 30, "v"); }, shop, "v", receipt("N")},
      {[] { return W::requestVerifyReceipt("p", "4.99", "r+/=", "t", 0, 0, "v", 2); }, "/payment/paycheck_appstore.php",
       "v", receipt("N")},
      {[] { return W::requestVerifyReceipt("p", "4.99", "r+/=", "t", 0, 0, "v", 3); }, "/payment/paycheck_amazon.php",
       "v", receipt("N")},
      {[] { return W::requestVIPStatus(nullptr, "status"); }, "/vip/status_ok.php", "vipStatusEvent",
       R"({"proto":"status","userid":"1000001","ts":"1700000000","device_type":2})"},
      {[] { return W::requestVIPInfo(nullptr, "vipinfo"); }, "/vip/vipinfo2.php", "vipInfoEvent",
       R"({"userid":"1000001",)" + who + R"(,"ts":"1700000000"})"},
      {[] { return W::requestDVWinoffer(nullptr, 18); }, "/DVWinoffer.php", "GreatWinOffer",
       R"({"proto":"winoffer","userid":"1000001","device_type":2,"slotkind":18})"},
      {[] { return W::requestGemClaim(); }, "/vip/vipreward.php", "WebReqGemClaim",
       R"({"ts":"1700000000","proto":"gem","userid":"1000001",)" + who + "}"},
      adKey("1700000000"),
      adKey("1700000001"),  // in the same second
      {[] { return W::requestAdsRewardState(1, "k", "inbox", 5, "ADS::EVENT::STATE", 0); }, "/www2/reward.php",
       "ADS::EVENT::STATE",
       ad +
           R"("upd","ts":"1700000000","userid":"1000001","device_type":2,"ad_type":1,"reward_key":"k","reward_type":"inbox",)"
           R"("state":5,"reward":0,"storeid":1,"level":3,"vip_class":30})"},
  });
}

TEST_F(WebRequests, MachinesEventsAndReports) {
  const std::string end = R"(,"device_type":2})", event = "/event/AchievementEvent.php",
                    bingo = "/event/bingo/bingo.v1.php";
  // The player's coins from the fixture, 2^64 - 1. They must be written unsigned and in full, as a
  // signed or floating number would lose them.
  const std::string job = R"({"ts":"1700000000","userid":"1000001","job":)", max = "18446744073709551615";
  // The three bingo questions share all of this. The job in front of it decides the event they are
  // answered with: 16 for the info, 32 for the progress and 48 for the game.
  const std::string card =
      R"(,"proto":"bingo","kind":"normal","userid":"1000001","storeid":2,"ts":"1700000000","device_type":2})";
  // The first code is written out and not worked out by sign(), so a change that hit the game and
  // the test alike would still show. Its signed text has the proto before the kind, although the
  // body has them the other way round. In the conversion questions, a message that is JSON is
  // embedded as an object, and one that is not becomes null but is still sent.
  check({
      {[] { return W::requestSlotRank(nullptr, "all", "slot_rank"); }, "/slot/slot_rank_mobile.php", "slotRankEvent",
       R"({"userid":"1000001","kind":"all","proto":"slot_rank","ts":"1700000000",)"
       R"("code":"f23f97d785934acb03fad0ab9f9407c0c664aa9b")" +
           end,
       "1000001slot_rankall1700000000"},
      {[] { return W::requestJackpot(nullptr, 18, "jp"); }, "/slot/jackpot.php", "slotJackpotEvent",
       R"({"userid":"1000001","kind":18,"proto":"jp","ts":"1700000000","code":"$code")" + end, "1000001jp181700000000"},
      {[] { return W::requestSendStat("p", "k", -2, "t"); }, "/user/stats.php", "t",
       R"({"proto":"p","userid":"1000001","kind":"k","num":-2,"ts":"1700000000","code":"$code")" + end,
       "p1000001k-21700000000"},
      {[] { return W::requestUserLocation("userLocationEvent"); }, "/user/location.php", "userLocationEvent",
       R"({"proto":"location","userid":"1000001","ts":"1700000000","place":9,"roomid":18,"mobile":2)" + end},
      {[] { return W::requestSlotList(); }, "/slot/slot_list_mobile.php", "slotListEvent",
       R"({"proto":"slotlist","userid":"1000001","ts":"1700000000")" + end},
      {[] { return W::logFreeSpin("l", 18, -5, 1, 2, 3, "s"); }, "/slot/freespin_log.php", "",
       R"({"proto":"freespin_log","userid":"1000001","logid":"l","kind":18,"bet":-5,"numfs":1,"recvfs":2,"spinfs":3,"status":"s")" +
           end},
      {[] { return W::requestAchievementEvent(1, "a"); }, event, "a", job + R"(1,"device_type":2,"expert":1})"},
      {[] { return W::requestAchievementEvent(2, "a"); }, event, "a", job + R"(2,"device_type":2,"propid":77})"},
      {[] {
         // The pair is sent as turnseq and groupid. In the case above it is not given, and both
         // members are left out.
         return W::requestAchievementEvent(4, "a", {2, 3});
       },
       event, "a", job + R"(4,"device_type":2,"propid":77,"turnseq":2,"groupid":3})"},
      {[] {
         // The update is sent as job 3 with the result of the spin, and without the propid that
         // jobs 2 and 4 carry.
         return W::requestAchievementEventUpdate(
             {.slotId = 18, .pay = 1, .bet = 2, .bonusPay = 3, .fsp = 1, .bns = 0, .symb = "x"}, "achievement_update",
             {2, 3});
       },
       event, "achievement_update",
       job + R"(3,"turnseq":2,"groupid":3,"slotid":18,"pay":1,"bet":2,"symb":"x","bonuspay":3,"fsp":1,"bns":0)" + end},
      {[] { return W::requestTourneyEnter("tourney_enter"); }, "/slot/tourney_new/enter.php", "tourney_enter",
       R"({"ts":"1700000000","userid":"1000001","level":3,"kind":18,"usercoin":)" + max + end},
      {[] { return W::requestAllinLog(); }, "/api/allin.php", "allin_log",
       R"({"ts":"1700000000","proto":"allin","device_type":2,"userid":"1000001","kind":18,"level":3,"place":1,"balance":)" +
           max + "}"},
      {[] { return W::requestBingoGame(16); }, bingo, "bingo_info", R"({"job":16)" + card},
      {[] { return W::requestBingoGame(32); }, bingo, "bingo_progress", R"({"job":32)" + card},
      {[] { return W::requestBingoGame(48); }, bingo, "bingo_game", R"({"job":48)" + card},
      {[] { return W::requestConversionMsg(R"({"c":[1]})", "v", "a", "AppEvent::ConversionEvent"); },
       "/api/tracker.php", "AppEvent::ConversionEvent",
       R"({"userid":"1000001","vnm":"APPSFLYER","vid":"v","adid":"a","store":1,"ts":"1700000000","conversion":{"c":[1]})" +
           end},
      {[] { return W::requestConversionMsg("no json", "v", "a", "AppEvent::ConversionEvent"); }, "/api/tracker.php",
       "AppEvent::ConversionEvent",
       R"({"userid":"1000001","vnm":"APPSFLYER","vid":"v","adid":"a","store":1,"ts":"1700000000","conversion":null)" +
           end},
  });
}

// Signed in full, sent as far as it fits.
TEST_F(WebRequests, AGiftTimeOfTheFarFuture) {
  // 4294967301 is 2^32 + 5, so 5 is left of it in 32 bits.
  player().setInBoxInfo(json(R"({"kind":"allcount","giftlast":4294967301})"));
  EXPECT_TRUE(W::requestGiftPay("[]", "giftPay"));
  ASSERT_TRUE(turnUntil([this] { return !peer.seen().empty(); }));
  // The body says 5 while its code covers the long number. The key plays no part here, since
  // opened() returns the data form before it looks at it.
  EXPECT_EQ(
      opened(peer.seen()[0].body, "", false),
      R"({"userid":"1000001","proto":"user.giftbox","action":"get","giftlast":5,"appreqs":"[]","ts":"1700000000",)"
      R"("code":")" +
          sign("1000001user.giftboxget4294967301[]1700000000") + R"(","device_type":2})");
}

TEST_F(WebRequests, AFacebookPlayerSaysWhoHeIs) {
  GameSetting::getInstance()->setFacebookUser(true);
  // Compared with a guest's login, mobile_guest is 0 and the kind is 0 instead of 2. The names and
  // the access token are sent as well.
  const std::string tail =
      R"("ts":"1700000000","device_id":"$id","device_info":"$os","push_id":"","push_onoff":1,)"
      R"("device_type":2,"utm_source":"android_organic","utm_medium":"direct","utm_content":"$os","app_version":"2.0.6",)"
      R"("mobile_guest":0,"config_ver":1,"isTest":0})";
  const std::string start = R"({"userid":"1000001","proto":"login","firstname":"Ann","name":"a\",\"coin\":\"9",)"
                            R"("lastname":"Lee","locale":"en_US","accessToken":"",)";
  // The first login still names the guest the player has been. The second is asked after that id
  // was set to "0", and guestid is then left out altogether.
  check({{[] { return W::requestDVWebLogin(0); }, "/DVMobile.php", "DVWebUserLoginEvent",
          start + R"("guestid":"1000001","kind":0,"sex":2,)" + tail},
         {[] {
            GameSetting::getInstance()->setGuestUserId("0");
            return W::requestDVWebLogin(0);
          },
          "/DVMobile.php", "DVWebUserLoginEvent", start + R"("kind":0,"sex":2,)" + tail}});
}

TEST_F(WebRequests, MisspeltMembersAreRefusedByName) {
  std::vector<std::string> errors;
  // The watcher holds a reference to errors, so it has to be taken off before the test can end.
  engine::watchErrors([&](const std::string& line) { errors.push_back(line); });
  // A row lists the members of a body by name. The user id is filled in by WebBody itself, while
  // the name with a question mark takes its value from the list given to fill().
  const WebRow right{"/x.php", nullptr, WebRow::Signed, "userid kind?"};
  const WebRow wrong{"/x.php", nullptr, WebRow::Signed, "usrid kind?"};
  EXPECT_TRUE(WebBody().fill(right, {1}));
  // The list is empty, so kind has no value.
  EXPECT_FALSE(WebBody().fill(right, {}));
  EXPECT_FALSE(WebBody().fill(wrong, {1}));
  engine::watchErrors(nullptr);
  // Two messages for three calls: the body that could be filled has reported nothing.
  ASSERT_EQ(errors.size(), 2u);
  EXPECT_NE(errors[0].find(R"(request /x.php: nobody says what "kind" is)"), std::string::npos) << errors[0];
  EXPECT_NE(errors[1].find(R"(request /x.php: nobody says what "usrid" is)"), std::string::npos) << errors[1];
}

TEST_F(WebRequests, WhatIsMissingIsNotAsked) {
  // Here it is the arguments that are wanting: an empty id, an empty click key, a like of 0, no
  // receivers and no log id. The player is still logged in, so nothing else stands in the way.
  EXPECT_FALSE(W::requestMerge("", "t"));
  EXPECT_FALSE(W::reqeustFiveClick("k", "d", "", "t", "b"));
  EXPECT_FALSE(W::requestUserLikeUpdate(0));
  EXPECT_FALSE(W::requestSentGift("t", {}, true));
  EXPECT_FALSE(W::requestFriendGiftSend("t", {}, "o"));
  EXPECT_FALSE(W::logFreeSpin(nullptr, 1, 1, 1, 1, 1, "s"));

  restart();  // nobody is logged in, so there is no VIP record either
  int reported = 0;
  engine::Listeners listeners;
  // Counts an event only if it comes without a document. This is how a caller who waits for "t"
  // learns that his question was not put.
  listeners.on("t", [&](engine::Event& e) { reported += !e.data<jsonw::Document>(); });
  EXPECT_FALSE(W::requestAdsRewardState(1, "k", "inbox", 5, "t", 1));
  EXPECT_EQ(reported, 1);
  EXPECT_FALSE(W::requestAppLinkReward("t", {}));
  EXPECT_FALSE(W::requestUserInfo());
  EXPECT_FALSE(W::requestMobileInfo(false));
  EXPECT_FALSE(W::requestAllinLog());
  // Now there is a user id but still no VIP record. The gem bonus needs the record and is refused,
  // while the mobile info goes out and just leaves vip_class away.
  player().setUserId("5");
  EXPECT_FALSE(W::requestTimeBonusGem(true, "t"));
  EXPECT_TRUE(W::requestMobileInfo(false));
  ASSERT_TRUE(turnUntil([this] { return !peer.seen().empty(); }));
  EXPECT_EQ(opened(peer.seen()[0].body, Config::config().web.key, false),
            R"({"userid":"5","ts":"1700000000","device_type":2,"level":0,"mobile_config":0,"newbingo":"Y"})");
  // The peer has been there since the start of the test, so none of the refused questions above
  // has reached it.
  EXPECT_EQ(peer.seen().size(), 1u);
}

}  // namespace
