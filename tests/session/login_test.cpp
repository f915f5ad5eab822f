// What the login makes of each answer, of Facebook's moods, and of the links that open the game.
#include "tests/engine/loopback_server.h"
#include "tests/paths.h"
#include "tests/session/loopback_game.h"

namespace {

class Login : public testing::Test {
 protected:
  Login() {
    const std::string url = server.url("");
    useServers(folder.path(), std::stoi(url.substr(url.rfind(':') + 1)), 1);
  }
  ~Login() override { forgetServices(); }
  static LoginProtocol& login() { return *LoginProtocol::getInstance(); }
  static GameUser& player() { return *GameUser::getInstance(); }

  std::atomic<int> asked = 0;
  std::string body = "{}";
  LoopbackServer server{[this](const std::string& request) {
    const bool in = request.find("/DVMobile.php") != request.npos;
    asked += in;
    return LoopbackServer::answer("signed_request=" + base::toBase64(in ? body : "{}"));
  }};
  engine::TestFolder folder;
  engine::EmptySceneApp app;
  engine::Headless game{app, engine::AppConfig{.assets = assetsDir(), .writable = folder.path(), .seed = 1}};
};

TEST_F(Login, OnlyAKnownPlayerIsIn) {
  const std::string failed = "-1/4/Quillora Web Server Login Failed";
  const auto user = [](const std::string& members) {
    return R"({"login":"success","profile":{"jsonUser":[{)" + members + "}]}}";
  };
  const struct {
    std::string body, report;
    int asked;
    uint64_t coin;
  } cases[] = {
      {"{}", failed, 6, 0},
      {"[]", failed, 6, 0},
      {R"({"login":7})", failed, 6, 0},
      {R"({"login":"success"})", failed, 6, 0},
      {R"({"login":"success","profile":[{"userid":"7","coin":"9"}]})", failed, 6, 0},
      {user(R"("userid":"0","coin":"9")"), failed, 6, 0},
      {user(R"("userid":7,"coin":"9")"), failed, 6, 0},
      {user(R"("userid":"x","coin":"9")"), failed, 6, 0},
      {R"({"login":"later"})", "-1/4/", 6, 0},
      {R"({"login":"maintenance"})", "-1/4/Maintenance now. Please try again later.", 1, 0},
      {R"({"login":"appupdate","reward":500})", "-1/4/Update app now please", 1, 0},
      {user(R"("userid":"7","coin":[9],"gem":"x","level":{})"), "100/4/", 1, 0},
      {user(R"("userid":"7","coin":"9")"), "100/4/", 1, 9},
  };
  for (const auto& c : cases) {
    body = c.body;
    asked = 0;
    EXPECT_EQ(signIn(game), c.report) << c.body;
    EXPECT_EQ(asked, c.asked) << c.body;
    EXPECT_EQ(player().getCoin(), c.coin) << c.body;
    EXPECT_EQ(player().isValid(), c.report == "100/4/") << c.body;
  }
  EXPECT_EQ(player().getUpdateReward(), 500);
}

TEST_F(Login, FacebookMayRefuse) {
  body = R"({"login":"success","profile":{"jsonUser":[{"userid":"7","coin":"9"}]}})";
  platform::services().social = std::make_shared<OnePerson>("");
  EXPECT_EQ(signIn(game, true), "-1/1/Facebook Login Failed");
  EXPECT_EQ(asked, 0);
  GameSetting::getInstance()->setFBUserId("7");
  EXPECT_EQ(signIn(game, true), "100/4/") << "in with the stored id, whatever Facebook says later";
  game.frames(10);
  EXPECT_TRUE(player().isValid());

  // Somebody else has signed in there meanwhile.
  platform::services().social = std::make_shared<OnePerson>("8");
  std::string news;
  engine::Listeners listeners;
  listeners.on(LoginProtocol::kReplaceScene, [&](engine::Event& e) { news = *e.data<bool>() ? "choose" : "again"; });
  EXPECT_EQ(signIn(game, true), "100/4/");
  ASSERT_TRUE(game.until([&] { return !news.empty(); }, 60));
  EXPECT_EQ(news, "again");
  EXPECT_EQ(player().getUserId(), "8");
  EXPECT_FALSE(player().isValid());
}

// Or every start would end with the same refusal. Trouble that may pass forgets nobody.
TEST_F(Login, AStoredIdIsForgottenWhenItIsRefused) {
  GameSetting& setting = *GameSetting::getInstance();
  const auto start = [&](const std::string& answer) {
    setting.setFBUserId("7");
    body = answer;
    const std::string report = signIn(game, true);
    return report + " " + setting.getFBUserId() + (setting.isFacebookUser() ? " stays" : " may play as guest");
  };
  EXPECT_EQ(start(R"({"login":"refused"})"), "-1/4/Facebook Login Failed 0 may play as guest");
  EXPECT_EQ(start(R"({"login":"later"})"), "-1/4/ 7 stays");
  EXPECT_EQ(start("{}"), "-1/4/Quillora Web Server Login Failed 7 stays");
}

TEST_F(Login, ALinkMayBringAReward) {
  body = R"({"login":"success","profile":{"jsonUser":[{"userid":"7"}]}})";
  login().setAppLinkQueryString("utm_source=a&b=c");
  EXPECT_TRUE(login().getAppLinkQuery().empty()) << "nothing to ask for";
  int answers = 0;
  engine::Listeners listeners;
  listeners.on("appLinkRewardEvent", [&answers](engine::Event&) { ++answers; });
  std::string query = "utm_source=a&nothing&reward_cat=mobile_push&utm_source=b";
  engine::raise(OneSignalPushManager::kAppLink, query);
  EXPECT_EQ(player().getUtmSource(), "b");
  EXPECT_EQ(login().getAppLinkQuery(), (LoginProtocol::Query{{"reward_cat", "mobile_push"}, {"utm_source", "a"}}));
  ASSERT_EQ(signIn(game), "100/4/");
  ASSERT_TRUE(game.until([&] { return answers == 1; }, 600));
  EXPECT_TRUE(login().getAppLinkQuery().empty());
  EXPECT_EQ(login().getFiveClickMessage(), "Sorry");
  EXPECT_EQ(login().getRewardJson(), nullptr);

  jsonw::Document reward;
  jsonw::parse(reward, R"({"reward_pay":500,"reward_cat":"mobile_push"})");
  for (int n = 0; n < 12; ++n) engine::raise("appLinkRewardEvent", reward);
  EXPECT_EQ(GameSetting::getInstance()->getPushRewardCount(), 9);
  ASSERT_TRUE(login().getRewardJson());
  EXPECT_EQ(jsonw::GetInt(login().getRewardJson(), "reward_pay"), 500);
  login().clearRewardJson();
  listeners.on(LoginProtocol::kAppLinkAnswer,
               [](engine::Event& e) { e.data<LoginProtocol::AppLinkAnswer>()->shown = true; });
  engine::raise("appLinkRewardEvent", reward);
  EXPECT_EQ(login().getRewardJson(), nullptr) << "a screen has shown it";
}

}  // namespace
