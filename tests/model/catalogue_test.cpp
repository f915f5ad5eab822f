// Tables that ship with the game and come anew from the server: machines, products, VIP classes.
#include "base/json_crypto.h"
#include "model/ads_zones.h"
#include "model/gift.h"
#include "tests/model/model_fixture.h"

namespace {

class Catalogue : public Model {
 protected:
  std::string order(const LobbyModel::Ranks& ranks) {
    std::string text;
    for (const SlotRank& r : ranks) text += std::to_string(r.getKind()) + ":" + std::to_string(r.getSpins()) + " ";
    return text;
  }
  void machines(const std::string& slots) {
    put("data/lobby.json", R"({"slots":[)" + slots + R"(],"videopoker":{"kind":3,"name":"Poker"}})");
    restart();
  }
  LobbyModel& lobby() { return *LobbyModel::getInstance(); }
};

TEST_F(Catalogue, ShippedMachinesAreUsable) {
  ASSERT_NE(LobbyModel::getInstance(), nullptr);
  ASSERT_FALSE(lobby().getSlotList().empty());
  for (const LobbyItem& item : lobby().getSlotList()) {
    EXPECT_EQ(lobby().getItem(item.getKind()), &item) << item.getName() << " shares its kind";
    EXPECT_EQ(lobby().getItem(item.getPath()), &item) << item.getName() << " shares its folder";
    EXPECT_GT(item.getRelease(), 0) << item.getName();
  }
}

TEST_F(Catalogue, StrangeMachineFiles) {
  for (const char* bad : {"[]", "{}", R"({"slots":{},"videopoker":{}})", R"({"slots":[]})", "nonsense"}) {
    put("data/lobby.json", bad);
    restart();
    EXPECT_EQ(LobbyModel::getInstance(), nullptr) << bad;
  }
  put("data/lobby.json",
      R"({"slots":[7,{"kind":5,"path":"a","release":2},{"kind":5,"path":"a","release":2.0},{"kind":"x"}],
                             "videopoker":{}})");  // tried again without a restart
  ASSERT_NE(LobbyModel::getInstance(), nullptr);
  EXPECT_EQ(lobby().getSlotList().size(), 3u);
  EXPECT_EQ(lobby().getSlotList()[0].getRelease(), 0);
  EXPECT_EQ(lobby().getItem("a")->getRelease(), 2);
  EXPECT_EQ(order(lobby().getPopularList()), "5:100000 5:99999 -1:99998 ");
}

TEST_F(Catalogue, RanksAndBadges) {
  std::string slots;
  for (int kind = 1; kind <= 8; ++kind) slots += R"({"kind":)" + std::to_string(kind) + R"(,"badge":"file"},)";
  machines(slots + R"({"kind":9,"newSlot":true,"badge":"file"})");
  std::string open;
  for (int kind : {1, 2, 3, 4, 5, 6, 9}) {
    const std::string yes = kind == 9 ? R"("is_new":"Y","is_featured":"Y",)" : kind < 3 ? R"("is_featured":"Y",)" : "";
    open += "{" + yes + R"("kind":")" + std::to_string(kind) + "\"},";
  }
  open += R"({"kind":50,"is_comming":"Y","remain_day":3},{"kind":51,"is_comming":"Y","remain_day":"1"},{"is_new":"y"})";
  EXPECT_TRUE(DVSlotData::getInstance()->insertSlotListMap(json("[" + open + "]")));
  EXPECT_EQ(lobby().getNewSlot()->getKind(), 9);
  EXPECT_EQ(DVSlotData::getInstance()->getCommingSoonSlotKind(), 51);
  EXPECT_EQ(lobby().getFeaturedSlotList(), (std::vector<int>{1, 2}));

  player().setUserId("77");
  lobby().setSlotRank(json(R"({"popular":{"a":{"kind":2,"spins":300},"b":{"kind":"7","spins":"400"},"c":5},
      "classic":[{"kind":3,"spins":1},{"kind":2,"spins":1}],"recommend":[{"kind":"60","spins":"9"}],
      "77":{"x":{"kind":"4","spins":"5"},"y":{"kind":"6","spins":"8"}}})"));
  const std::string popular = "7:400 2:300 1:0 3:0 4:0 5:0 6:0 8:0 9:0 50:0 51:0 ";
  EXPECT_EQ(order(lobby().getPopularList()), popular);
  EXPECT_EQ(order(lobby().getClassicList()), "2:300 3:1 ");
  EXPECT_EQ(order(lobby().getFavoriteList()), "6:8 4:5 ");
  EXPECT_EQ(order(lobby().getRecommendList()), "60:9 ");
  const auto badges = [this] {
    std::string text;
    for (const LobbyItem& item : lobby().getSlotList()) text += item.getBadge() + ",";
    return text;
  };
  EXPECT_EQ(badges(), "hot,hot,hot,hot,hot,,,,file,");  // 7 is not open

  for (const char* failed : {"{}", R"({"rc":-1})", "[]", R"({"popular":[],"classic":{}})"}) {
    lobby().setSlotRank(json(failed));
    EXPECT_EQ(order(lobby().getPopularList()), popular) << failed;
    EXPECT_EQ(order(lobby().getClassicList()), "2:300 3:1 ") << failed;
    EXPECT_EQ(badges(), "hot,hot,hot,hot,hot,,,,file,") << failed;
  }
}

TEST_F(Catalogue, ProductsFollowTheServersList) {
  ProductCatalogue& shop = *ProductCatalogue::getInstance();
  const IAPResource& pack = *shop.getIAPResource("com.tobrakin.quillora.9500001");
  EXPECT_EQ(pack.getType(), 2);
  EXPECT_FALSE(pack.getPrice().empty());
  EXPECT_FALSE(shop.hasIAPItem(9999999));
  EXPECT_TRUE(shop.saveItemInfo(json(R"([5,{"productid":"9500001","actamount":"4.99","paycoin":"1500000","gem":0,
      "vippoint":"50","per":"30"},{"productid":"9999999","actamount":"5.00"},{"productid":7}])")));
  shop.updateItemInfo();
  EXPECT_EQ(pack.getType(), 2);
  EXPECT_EQ(pack.getAmount() + " " + pack.getGem() + " " + pack.getVipPoint() + " " + pack.getVcPer(),
            "1,500,000 0 50 30");
  EXPECT_EQ(pack.getPriceInt(), 5);
  EXPECT_EQ(shop.getIAPResource(9999999)->getPriceInt(), 5);
  restart();
  EXPECT_TRUE(ProductCatalogue::getInstance()->hasIAPItem(9999999));  // the copy lasts
}

// Both tables: a copy of the server's that cannot be read gives way to the shipped one and is asked for again.
TEST_F(Catalogue, DamagedCopies) {
  const std::string copies = folder + "/player/resources/data/";
  ASSERT_TRUE(VIPInfo::getInstance()->saveVIPInfo(json(R"([{"vip_class":"10","name":"PAPER","friend_gift":"7"},
      {"vip_class":"10","name":"TIN","dailyspin_per":"x"},{"vip_class":"20"}])")));
  ASSERT_TRUE(VIPInfo::getInstance()->loadVIPInfo());
  EXPECT_EQ(VIPInfo::getInstance()->getVipList().size(), 3u);
  EXPECT_EQ(VIPInfo::getInstance()->getVipDefinition(10)->getName(), "TIN");
  EXPECT_EQ(VIPInfo::getInstance()->getVipList()[0].getFriendGift(), 7);

  for (const char* name : {"vipInfo", "itemInfo"}) {
    for (const std::string& damage : {std::string("sixteen strange."), std::string("short"), std::string()}) {
      std::filesystem::create_directories(copies);
      std::ofstream(copies + name + ".bin", std::ios::binary) << damage;
      restart();
      GameSetting::getInstance()->setConfigVersion(9);
      EXPECT_EQ(player().getConfVer(), 9);
      ASSERT_NE(VIPInfo::getInstance(), nullptr);
      EXPECT_FALSE(ProductCatalogue::getInstance()->getProductPrice("com.tobrakin.quillora.9100005").empty());
      EXPECT_EQ(player().getConfVer(), 1) << name << " " << damage;
      EXPECT_EQ(GameSetting::getInstance()->getConfigVersion(), 1);
      EXPECT_FALSE(std::filesystem::exists(copies + name + ".bin"));
    }
  }
  EXPECT_EQ(VIPInfo::getInstance()->getVipDefinition(30)->getName(), "GOLD");
}

TEST_F(Catalogue, ACopyThatCannotBeWrittenLeavesTheOldOne) {
  ASSERT_TRUE(VIPInfo::getInstance()->saveVIPInfo(json(R"([{"vip_class":"10","name":"PAPER"}])")));
  const std::string file = folder + "/player/resources/data";
  std::filesystem::rename(file, file + "2");
  std::ofstream(file) << "in the way";
  EXPECT_FALSE(VIPInfo::getInstance()->saveVIPInfo(json("[]")));
  EXPECT_FALSE(VIPInfo::getInstance()->saveVIPInfo(nullptr));
  std::filesystem::remove(file);
  std::filesystem::rename(file + "2", file);
  EXPECT_TRUE(VIPInfo::getInstance()->loadVIPInfo());
  EXPECT_EQ(VIPInfo::getInstance()->getVipDefinition(10)->getName(), "PAPER");
}

TEST_F(Catalogue, AdMultipliers) {
  AdsZones::ClearAdsTypeList();
  AdsZones::addAdsType({.type = "inbox", .coin = 2500});
  AdsZones::addAdsType(
      {.type = "levelup",
       .info = {{.max = 10, .multiple = {2}}, {.max = 50, .multiple = {3}}, {.max = 100, .multiple = {5}}}});
  const int expected[][2] = {{1, 2}, {10, 2}, {11, 3}, {100, 5}, {500, 5}};
  for (const auto& [level, multiple] : expected) EXPECT_EQ(AdsZones::getAdsLevelUpMultiple("levelup", level), multiple);
  EXPECT_EQ(AdsZones::getAdsMultiple("levelup", 3, 0) + AdsZones::getAdsBigWinMultiple("nowhere", 5), "");
  EXPECT_EQ(Gift::create(Gift::Ads, nullptr)->getMessage(), "Get 2.50K Free Coins Now!");
  AdsZones::ClearAdsTypeList();
}

TEST_F(Catalogue, InboxEntries) {
  const struct {
    Gift::GiftType type;
    const char* entry;
    std::string words;  // title, message; "-": no entry
  } cases[] = {
      {Gift::Pilu, R"({"kind":"gift","id":1,"event":1,"pay":1500000,"content":"c"})",
       "|You received $1.50M Free Coins. Enjoy Now!"},
      {Gift::Pilu, R"({"kind":"gift","id":1,"event":1,"pay":0,"title":"t","content":"c"})", "t|c"},
      {Gift::Pilu, R"({"kind":"gift","id":1,"event":1225,"title":"t","content":"c"})", "t|c"},
      {Gift::Pilu, R"({"kind":"gift","id":1,"event":3,"coin":"250"})", "|Open Gift Box"},
      {Gift::Pilu, R"({"kind":"gift","id":"1"})", "-"},
      {Gift::Facebook, R"({"data":"Gift","id":"r"})", "|Open the Gift and send back to ?"},
      {Gift::Facebook, R"({"data":"Ask","id":"r"})", "-"},
      {Gift::FacebookServer, R"({"type":3,"sender":"5","sender_name":"Bo","expiry":9})",
       "Bo|Open the Gift and send back to Bo?"},
      {Gift::FacebookServer, R"({"type":"3","sender":"5","sender_name":"B%6f","expiry":9})",
       "|Open the Gift and send back to ?"},
      {Gift::FacebookServer, R"({"type":"03","sender":"5","sender_name":"Bo","expiry":9})", "-"},
  };
  for (const auto& c : cases) {
    const auto gift = Gift::create(c.type, json(c.entry));
    EXPECT_EQ(gift ? gift->getTitle() + "|" + gift->getMessage() : "-", c.words) << c.entry;
  }
}

}  // namespace
