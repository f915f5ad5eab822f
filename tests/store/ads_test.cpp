// From a watched ad to the player's balance, against the real server: paid once, whatever becomes of the answer.
#include "platform/stand_ins.h"
#include "store/ads_manager.h"
#include "tests/slot/room/lobby_visit.h"
#include "ui/scene_resource.h"

namespace {

constexpr char kReport[] = "&path=/www2/reward.php";

class Ads : public LobbyVisit {
 protected:
  Ads() {
    platform::services().ads = platform::makeAds();
    AdsManager::init();
    AdsManager::addActiveAd(0);
    listeners.on("ADS::EVENT::POPUP::RESULT",
                 [this](engine::Event& e) { results.push_back(jsonw::toJsonString(*e.data<jsonw::Document>())); });
  }
  ~Ads() override {
    AdsManager::dispose();
    platform::services().ads = platform::makeAds();
  }
  // Until the picture is up: the key has been given, the report is still to come.
  bool start() {
    AdsManager::load("inbox", 0, 0);
    return until([] { return engine::stage().running()->child("advertisement") != nullptr; });
  }
  bool ends() {
    return until([this] { return !results.empty(); });
  }

  engine::Listeners listeners;
  std::vector<std::string> results;
};

TEST_F(Ads, ALostAnswerIsAskedForAgainAndARepeatedOneIsDropped) {
  ASSERT_TRUE(start());
  fault(std::string("status&count=2") + kReport);
  ASSERT_TRUE(ends());
  jsonw::Document again = parsed(results[0]);
  EXPECT_EQ(jsonw::GetInt(again, "rewardCoin"), 20'000);
  engine::raise(AdsManager::kState, again);
  wait(10);
  EXPECT_EQ(results.size(), 1u);
  EXPECT_EQ(coins(), 1'020'000);
  EXPECT_EQ(player().getCoin(), 1'020'000u);
  EXPECT_FALSE(AdsManager::isAdsPlaying());
}

TEST_F(Ads, WhenNoAnswerEverComesTheBalanceIsFetched) {
  ASSERT_TRUE(start());
  fault(std::string("status&count=100") + kReport);
  ASSERT_TRUE(ends());
  EXPECT_NE(jsonw::GetInt(parsed(results[0]), "errorCode"), 0);
  EXPECT_TRUE(until([] { return player().getCoin() == 1'020'000u; }));
  EXPECT_EQ(coins(), 1'020'000);
}

}  // namespace
