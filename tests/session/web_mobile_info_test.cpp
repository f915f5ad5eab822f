// The mobile-info answer reaches every model, and whatever is wrong with it, no model ever holds a figure that no
// server sent.
#include "model/ads_zones.h"
#include "session/web_mobile_info_parser.h"
#include "tests/model/model_fixture.h"
#include "tests/model/spoil.h"

namespace {

using P = WebMobileInfoParser;

// Figures are sent both as numbers and as text, "coin":5000 beside "cash":"6000", because the
// parser has to read either. The jackpots also name the machines "-1" and "", which must do no
// harm to the entry of machine 8.
constexpr char kAnswer[] = R"({
  "profile":{"jsonUser":[{"userid":"1000001","logindt":1700000000,"firstname":"Ann","nicname":"a\",\"coin\":\"9",
    "coin":5000,"cash":"6000","level":3,"xp":150,"payment":"2","timediff":1,"buddies":4,"sex":2,"kind":2,"gem":70}]},
  "jackpot":{"8":{"last_jp":"123456789"},"-1":{"last_jp":"5"},"":{"last_jp":"5"},"9":{"last_jp":"0"}},
  "timebonus":{"kind":"time","every":3600,"remain":"60","indx":1,"status":"ok","paycoin":"7","usercoin":8},
  "inbox":{"kind":"allcount","count":3,"giftnum":1,"giftmax":50,"giftlast":9,"inbox_gifts":2},
  "vipinfo":{"vip":{"vip_class":30,"vip_point":40,"now":1700000000},"deal":[]},
  "daily":{"dailyspin":{"next":70},"dailybonus":80},
  "reply":{"reply":"a%20b"},
  "bingo":{"code":"ok"},
  "slot_list_mobile":[{"kind":8,"slotname":"Demo","slotcode":"8","is_new":"Y","is_comming":"N","is_jackpot":"N",
    "is_featured":"N","is_view_dt":0,"remain_day":0}],
  "luckyvault":{"kind":2,"usergem":70,"vault1":2,"vault1_remain":90,"vault1_open":1,"openGem_bronze":"11"},
  "ad_info":{"enable":true,"max":5,"cur":1,"remain":4,"next":0,"reward_coin":"12","store":[{"ad_type":1,"onoff":1}]},
  "ad_config":{"config":{"adchannel":[0],"adtype":[
    {"type":"sequential","active":true,"coin":"13","remainTime":5,"info":[{"min":1,"max":2,"multiple":[3],"times":[4],"coin":"500"}]},
    {"type":"bigwin","active":true,"info":[{"max":9,"multiple":[2,3],"coin":500}]}]}},
  "coinshop_items":{"skulist":[9100005,9100010,9100020,9100040,"9100060"]},
  "gemshop_items":{"skulist":[2100010,2100020,2100030,2100040,2100050]},
  "mvpshop_items":{"skulist":{"payid":"p1","start_ts":1699999999,"expire_ts":1700009999,"issued_sku":9200005}}})";

class MobileInfo : public Model {
 protected:
  // What money, timers and vaults say, by name.
  std::map<std::string, int64_t> figures() {
    // The names serve as keys, so a failed comparison says which figure is wrong. A player without
    // VIP and a list without machine 8 count as 0, and so does a negative vault kind.
    const GameUser& p = player();
    const LobbyItem* machine = LobbyModel::getInstance()->getItem(8);
    return {{"coin", p.getCoin()},
            {"cash", p.getCash()},
            {"gem", p.getGem()},
            {"level", p.getLevel()},
            {"xp", p.getXp()},
            {"payment", p.getPayment()},
            {"vip class", p.getVIP() ? p.getVIP()->getClass() : 0},
            {"jackpot", machine ? static_cast<int64_t>(machine->getJackpot()) : 0},
            {"vault", std::max(0, LuckyVaultData::getInstance()->getVaultKind(1))},
            {"support gifts", p.getPiluGiftCount()},
            {"friend gifts", p.getFBGiftCount()},
            {"daily spin", p.remainDailySpinTime()},
            {"daily bonus", p.remainDailyBonusTime()}};
  }
};

TEST_F(MobileInfo, ReachesTheModels) {
  player().setLoginState(GameUser::LoggedIn, true);
  ASSERT_TRUE(P::parse(json(kAnswer)));
  EXPECT_TRUE(player().isValidMobileInfo());
  // The support gifts are the inbox's count of 3 and the friend gifts its inbox_gifts of 2; the
  // giftnum of 1 goes into neither.
  EXPECT_EQ(figures(), (std::map<std::string, int64_t>{{"coin", 5000},
                                                       {"cash", 6000},
                                                       {"gem", 70},
                                                       {"level", 3},
                                                       {"xp", 150},
                                                       {"payment", 2},
                                                       {"vip class", 30},
                                                       {"jackpot", 123456789},
                                                       {"vault", 2},
                                                       {"support gifts", 3},
                                                       {"friend gifts", 2},
                                                       {"daily spin", 70},
                                                       {"daily bonus", 80}}));
  EXPECT_EQ(player().getNickName(), R"(a","coin":"9)");
  EXPECT_EQ(player().remainTimeBonusTime(), 60);
  // 7 + 8 = 15, the first sent as text and the second as a number.
  EXPECT_EQ(player().getTimeBonusInfo().payCoin + player().getTimeBonusInfo().userCoin, 15u);
  // "a%20b" is unescaped and gets a line break at its end.
  EXPECT_EQ(player().getTTLReply(), "a b\n");
  EXPECT_EQ(jsonw::GetString(EventNews::getInstance()->bingo(), "code"), "ok");
  EXPECT_EQ(DVSlotData::getInstance()->getNewSlotKind(), 8);
  EXPECT_EQ(LuckyVaultData::getInstance()->getVaultRemainTime(1), 90);
  // The remaining time is negative and sent as text. It is read as 0, so no timer runs backwards.
  EXPECT_TRUE(P::pareseLuckyVaultInfo(json(R"({"vault1":2,"vault1_remain":"-5"})")));
  EXPECT_EQ(LuckyVaultData::getInstance()->getVaultRemainTime(1), 0);
  EXPECT_EQ(player().getAdInfo().rewardCoin, 12);
  EXPECT_EQ(AdsZones::getAdsInfoData("sequential")[0].coin, 500);
  EXPECT_EQ(AdsZones::getAdsInfoData("bigwin")[0].coin, 0);  // only steps of the other kind pay
  // The second entry of "multiple":[2,3], given back as text.
  EXPECT_EQ(AdsZones::getAdsMultiple("bigwin", 0, 1), "3");
  // All five, although the last number of the list is sent as text.
  EXPECT_EQ(player().getCoinShopItems().size(), 5u);
  EXPECT_EQ(player().getMvpInfo().payId, "p1");

  // An ad_config without adtype leaves the two known kinds as they are, while the empty list
  // further down removes them. The same answer shows that the MVP offer ends when it is not sent,
  // but the coin shop stays.
  EXPECT_TRUE(P::parse(json(R"({"ad_config":{"config":{"adchannel":[0]}}})")));
  EXPECT_EQ(AdsZones::adsTypeCount(), 2);
  EXPECT_EQ(player().getMvpInfo().payId, "");  // the offer has ended
  EXPECT_EQ(player().getCoinShopItems().size(), 5u);
  EXPECT_TRUE(P::parse(json(R"({"ad_config":{"config":{"adtype":[]}}})")));
  EXPECT_EQ(AdsZones::adsTypeCount(), 0);
}

TEST_F(MobileInfo, CataloguesCountOnlyTogether) {
  const auto version = [] { return GameSetting::getInstance()->getConfigVersion(); };
  // What the server calls the newest version. The game takes it over as its own only after an
  // answer with both catalogues, and until then stays at 1.
  player().setConfVer(7);
  // One catalogue alone is refused, whichever of the two it is.
  EXPECT_FALSE(P::parseMobileConfig(json(R"({"vipinfo":[{"vip_class":"10"}]})")));
  EXPECT_FALSE(P::parseMobileConfig(json(R"({"iteminfo":[{"productid":"9100005","paycoin":"77"}]})")));
  EXPECT_EQ(version(), 1);
  EXPECT_TRUE(P::parseMobileConfig(json(R"({"iteminfo":[{"productid":"9100005","actamount":"4.99","paycoin":"78"}],
               "vipinfo":[{"vip_class":"10","name":"BRONZE","payment_gem":"5"}]})")));
  EXPECT_EQ(version(), 7);
  player().setConfVer(8);
  // A list without a single object is as good as an empty one: neither the 7 nor the null
  // describes a VIP class.
  for (const char* nothing : {"[]", "[7,null]"}) {
    EXPECT_FALSE(P::parseMobileConfig(
        json(std::string(R"({"iteminfo":[{"productid":"9100005","paycoin":"78"}],"vipinfo":)") + nothing + "}")));
  }
  // Version 8 was not taken over, because its VIP list was of no use.
  EXPECT_EQ(version(), 7);
  EXPECT_EQ(ProductCatalogue::getInstance()->getIAPResource(9100005)->getPayCoin(), 78u);
  // The definition from the last full answer has outlived the two empty lists.
  EXPECT_EQ(VIPInfo::getInstance()->getVipDefinition(10)->getPaymentGem(), 5);
}

TEST_F(MobileInfo, NoFigureThatNoServerSent) {
  // Each figure differs from the one in kAnswer, so a value tells which answer it came from: a
  // level of 4 is the old one and 3 the new one.
  constexpr char kBefore[] = R"({
    "profile":{"jsonUser":[{"userid":"1000001","coin":"1","cash":"2","level":4,"xp":5,"payment":"6","gem":7}]},
    "jackpot":{"8":{"last_jp":"8"}},"inbox":{"kind":"allcount","count":1,"inbox_gifts":4},
    "vipinfo":{"vip":{"vip_class":20}},"daily":{"dailyspin":{"next":10},"dailybonus":11},
    "luckyvault":{"vault1":1}})";
  jsonw::Document good = json(kAnswer);
  good["luckyvault"].EraseMember("vault1_remain");  // a thousand reminders say no more than one
  P::parse(json(kBefore));
  // Both snapshots are taken with the good answer untouched. They are the yardstick for the rounds
  // below.
  const auto before = figures();
  P::parse(good);
  const auto after = figures();
  int tried = 0;
  // The callback gets a description of the change just made to good. The checks below use its
  // beginning, the path, and its end, the new value.
  spoil(good, good, "", [&](const std::string& what) {
    // Goes back to the known state first. The ASSERT shows that the spoilt answer of the round
    // before has left nothing in these figures.
    P::parse(json(kBefore));
    ASSERT_EQ(figures(), before);
    P::parse(good);
    ++tried;
    for (const auto& [name, value] : figures()) {
      // A figure was sent if it is the one of the good answer or the very value put in by the
      // change: 0 coins are fine after a change that ends in "= 0".
      const bool sent = value == after.at(name) || what.ends_with("= " + std::to_string(value));
      // Two kinds of zero are allowed that were not sent as such: a daily timer after a change to
      // -5, since a time below zero is over, and the vault after a change within luckyvault.
      const bool over = value == 0 && (name.starts_with("daily") ? what.ends_with("= -5")
                                                                 : name == "vault" && what.starts_with("/luckyvault/"));
      // The third way out is the old value, for a member that could not be read and was therefore
      // left alone.
      EXPECT_TRUE(sent || over || value == before.at(name)) << name << " is " << value << " after " << what;
    }
  });
  // Makes sure that the loop had work to do; with no changes to try, all the checks above would
  // pass unseen.
  EXPECT_GT(tried, 1000);

  P::parse(json(kBefore));
  // An error reply, and JSON that is no object at all. All are refused as a whole, before any
  // model is touched.
  for (const char* text : {R"({"rc":-1,"GameWebHttpResponseCode":500})", "[1]", "5", "[null]"}) {
    EXPECT_FALSE(P::parse(json(text))) << text;
    EXPECT_EQ(figures(), before);
  }
  EXPECT_FALSE(P::parse(nullptr));
}

}  // namespace
