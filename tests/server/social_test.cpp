// Who may take over a guest's account, and whom a story's link pays.
#include "tests/server/direct_server.h"

namespace {

class Social : public DirectServer {
 protected:
  bool connect(const std::string& as, const std::string& device, bool proven = true) {
    const std::string before = std::exchange(id, as);
    const Json login = object({{"kind", 0}, {"device_id", device}, {"accessToken", proven ? "fb-" + as : "x"}});
    const bool in = jsonw::GetString(web("/DVMobile.php", login), "login") == "success";
    if (!in) id = before;
    return in;
  }
  jsonw::Document ask(const std::string& path, Json request) { return web(path, request.add("ts", ++second_)); }

 private:
  int second_ = 0;
};

TEST_F(Social, AGuestMovesOnlyToTheProvenIdAskedForOnTheSameDevice) {
  control("set", {{"coin", "777"}});
  control("gift", {{"pay", "5"}});
  ASSERT_EQ(jsonw::GetString(ask("/user/merge.php", object({{"fbid", "7001"}})), "status"), "ok");
  EXPECT_FALSE(connect("7001", "phone", false));
  EXPECT_FALSE(connect("900001", "phone")) << "a neighbour";
  ASSERT_TRUE(connect("7002", "phone"));
  EXPECT_EQ(coins(), 1000000) << "another id";
  ASSERT_TRUE(connect("7001", "phone"));
  EXPECT_EQ(coins(), 777);
  EXPECT_EQ(jsonw::GetInt(jsonw::getObject(ask("/api/mobile_info.php", object()), "inbox"), "count"), 2)
      << "that gift and the one welcome";

  id = signIn("phone");
  control("set", {{"coin", "888"}});
  ask("/user/merge.php", object({{"fbid", "7003"}}));
  ASSERT_TRUE(connect("7003", "tablet"));
  EXPECT_EQ(coins(), 1000000) << "another device";
  id = signIn("phone");
  EXPECT_EQ(coins(), 888);
  EXPECT_EQ(jsonw::GetString(ask("/user/merge.php", object({{"fbid", "7001"}})), "status"), "exists");
}

TEST_F(Social, AGiftRequestWithoutEndStaysSmall) {
  ASSERT_TRUE(connect("7001", "phone"));
  std::string friends;
  for (int i = 0; i < 50000; ++i) friends += "900001,900002,";
  const Json gift = object({{"job", "set"}, {"tousers", friends}, {"objectid", std::string(100000, 'x')}});
  EXPECT_EQ(ask("/DVGift.php", gift)["body"].Size(), 200u);
  auto longest = server.core().database.select("SELECT max(length(request)) FROM friend_gift");
  ASSERT_TRUE(longest.next());
  EXPECT_LE(longest.number(0), 100);
}

TEST_F(Social, ALinkPaysTheFirstFiveOthersOnce) {
  const auto follow = [this](const char* key) {
    return jsonw::GetInt(ask("/DVReward.php", object({{"reward_key", key}})), "reward_pay", -1);
  };
  ASSERT_TRUE(connect("7001", "phone"));
  ASSERT_EQ(jsonw::GetString(ask("/user/clicker.php", object({{"click_key", "abc"}})), "click_key"), "abc");
  EXPECT_EQ(follow("abc"), 0) << "the author";
  for (int reader = 1; reader <= 6; ++reader) {
    id = signIn("reader" + std::to_string(reader));
    EXPECT_EQ(follow("abd"), 0);
    EXPECT_EQ(follow("abc"), reader <= 5 ? 20000 : 0);
    EXPECT_EQ(follow("abc"), 0);
  }
}

}  // namespace
