// What this device keeps and reports: held purchases, push tokens, where the player came from.
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "model/sqlite3_wrapper.h"
#include "platform/platform.h"
#include "tests/model/model_fixture.h"

namespace {

class Device : public Model {
 protected:
  GameDB& db() { return *GameDB::getInstance(); }
  std::string file() { return folder + "/player/resources/dvp.db"; }
};

TEST_F(Device, HeldPurchases) {
  const IAPResult bought{
      .productId = "p", .orderId = "O'Brien-1", .price = "4.99", .receipt = "{\"a\":1}", .couponPer = 5};
  EXPECT_TRUE(db().writePayment(bought));
  EXPECT_FALSE(db().writePayment(bought));
  EXPECT_TRUE(db().writePurchaseInfo("a", 2, 30));
  EXPECT_TRUE(db().writePurchaseInfo("", 0, 0));
  restart();
  EXPECT_EQ(db().readPurchaseInfo("nobody").resultCode, -1);
  EXPECT_EQ(db().readPurchaseInfo("a").couponPer, 30);
  EXPECT_EQ(db().readPayment(), 2);
  ASSERT_NE(db().getIAPResult("O'Brien-1"), nullptr);
  EXPECT_EQ(db().getIAPResult("O'Brien-1")->receipt, "{\"a\":1}");

  std::vector<std::string> again;
  engine::Listeners store;
  store.on(GameDB::kHeldPayments, [&](engine::Event& e) {
    for (const IAPResult& r : *e.data<std::vector<IAPResult>>()) again.push_back(r.orderId);
  });
  db().autoPaidPayment();
  EXPECT_EQ(again, (std::vector<std::string>{"O'Brien-1", "a"}));

  db().deletePayment("' OR 1=1 --");
  db().deletePayment("O'Brien-1");
  db().deletePayment("");
  EXPECT_EQ(db().readPayment(), 1);
}

// The program dies before it could close anything.
TEST_F(Device, ACrashRightAfterAWriteLosesNothing) {
  db();
  const pid_t child = fork();
  if (child == 0) {
    CSQLite3 open(file());
    open.exec("INSERT INTO payment (payid) VALUES ('kept'); BEGIN; INSERT INTO payment (payid) VALUES ('half')");
    _exit(0);
  }
  waitpid(child, nullptr, 0);
  EXPECT_EQ(db().readPayment(), 1);
  EXPECT_NE(db().getIAPResult("kept"), nullptr);
  EXPECT_TRUE(db().writePurchaseInfo("next", 0, 0));
}

TEST_F(Device, AFullDiskKeepsWhatIsHeld) {
  EXPECT_TRUE(db().writePurchaseInfo("kept", 0, 0));
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  const rlimit full{std::filesystem::file_size(file()), before.rlim_max};
  setrlimit(RLIMIT_FSIZE, &full);
  const IAPResult large{.orderId = "large", .receipt = std::string(100'000, 'r')};
  EXPECT_FALSE(db().writePayment(large));
  setrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, handler);
  restart();
  EXPECT_EQ(db().readPayment(), 1);
  EXPECT_TRUE(db().writePayment(large)) << "there is room now";
}

TEST_F(Device, AnUnusableFileIsReplaced) {
  std::filesystem::create_directories(folder + "/player/resources");
  for (const std::string& content : {std::string(), std::string(5000, 'x')}) {  // died at the first start; overwritten
    GameDB::destroyInstance();
    std::ofstream(file(), std::ios::binary) << content;
    EXPECT_TRUE(db().writePurchaseInfo("a", 0, 0)) << content.size();
    EXPECT_EQ(db().readPayment(), 1);
  }
  EXPECT_EQ(std::filesystem::file_size(file() + ".damaged"), 5000u);
}

TEST_F(Device, QueriesKnowTheirColumns) {
  CSQLite3 memory(":memory:");
  CQuery none(memory, "SELECT 1 AS one, NULL AS empty WHERE 0");
  EXPECT_FALSE(none.read_one_row());
  EXPECT_EQ(none.getColIdx("empty"), 1);
  EXPECT_EQ(none.getVal(0), nullptr);
  CQuery one(memory, "SELECT 1 AS one, NULL AS empty");
  ASSERT_TRUE(one.read_one_row());
  EXPECT_STREQ(one["one"], "1");
  EXPECT_EQ(one[1], nullptr);
  EXPECT_EQ(one[2], nullptr);
  EXPECT_EQ(memory.execInt("SELECT 5 WHERE 0"), -1);
  EXPECT_THROW(memory.exec("SELEC"), CException);
}

struct ScriptedPush : platform::Push {
  Listener heard;
  std::string said;
  bool start(Listener l) override {
    heard = std::move(l);
    return true;
  }
  void askIds() override { said += "ask "; }
  void subscribe(bool on) override { said += on ? "on " : "off "; }
};

TEST_F(Device, PushTokensAndLinks) {
  const auto push = std::make_shared<ScriptedPush>();
  const auto real = std::exchange(platform::services().push, push);
  int updates = 0;
  std::string link;
  engine::Listeners session;
  session.on(OneSignalPushManager::kUpdateDeviceInfo, [&](engine::Event&) { ++updates; });
  session.on(OneSignalPushManager::kAppLink, [&](engine::Event& e) { link = *e.data<std::string>(); });

  OneSignalPushManager& manager = *OneSignalPushManager::getInstance();
  EXPECT_TRUE(manager.init());
  push->heard.ids("u", "token");
  push->heard.ids("u", "token");
  EXPECT_EQ(updates, 1);
  EXPECT_EQ(GameSetting::getInstance()->getPushDeviceToken(), "token");
  manager.registerPushNotification(false);
  push->heard.ids("u", "token");
  EXPECT_EQ(updates, 2);
  EXPECT_EQ(push->said, "ask on off ask ");

  push->heard.received(R"({"a":"1","b":2,"c":"","d":"4"})");
  EXPECT_EQ(link, "a=1&d=4");
  push->heard.opened(R"({"notification":{"payload":{"additionalData":"{\"reward\":\"7\"}"}}})");
  EXPECT_EQ(link, "reward=7");
  link.clear();
  for (const char* nothing : {"", "[]", "{", R"({"notification":[]})"}) push->heard.opened(nothing);
  OneSignalPushManager::Dispose();
  push->heard.received(R"({"a":"1"})");  // a late report finds nobody
  EXPECT_EQ(link, "");
  platform::services().push = real;
}

TEST_F(Device, WhereThePlayerCameFromIsSentUntilTheServerHasIt) {
  std::vector<std::string> sent;
  engine::Listeners session;
  session.on(AppEvent::kSendConversion, [&](engine::Event& e) {
    auto& out = *e.data<AppEvent::Conversion>();
    sent.push_back(out.message);
    out.sent = true;
  });
  AppEvent& events = *AppEvent::getInstance();
  events.onConversionDataReceived("first");
  events.onConversionDataReceived("second");
  EXPECT_TRUE(sent.empty());  // nobody is signed in
  login("{}");
  login("{}");
  EXPECT_EQ(sent, std::vector<std::string>{"first"});
  engine::raise(AppEvent::kConversionEvent);
  login("{}");
  EXPECT_EQ(sent.size(), 2u);
  EXPECT_TRUE(GameSetting::getInstance()->getInstallLaunch());
  jsonw::Document answer = json(R"({"code":"ok"})");
  engine::raise(AppEvent::kConversionEvent, answer);
  login("{}");
  EXPECT_EQ(sent.size(), 2u);
  EXPECT_FALSE(GameSetting::getInstance()->getInstallLaunch());
}

TEST_F(Device, EventsOfHigherLayers) {
  int heard = 0;
  engine::Listeners games;
  games.on(EventNews::kAchievement, [&](engine::Event& e) { heard += e.data<EventNews::Achievement>()->propId; });
  games.on(EventNews::kBingo, [&](engine::Event& e) { heard += jsonw::GetInt(*e.data<jsonw::Document>(), "stage"); });
  login(R"({"achievement":{"propid":5,"remain":60,"is_completed":"Y"}})");
  EventNews::getInstance()->setBingo(json(R"({"stage":30})"));
  EXPECT_EQ(heard, 35);
  EXPECT_EQ(EventNews::getInstance()->achievement().stampTime, now());
  EXPECT_TRUE(EventNews::getInstance()->achievement().completed);
}

}  // namespace
