// The stand-ins as the game meets them: answers come in a later frame, and purchases outlive the program.
#include "platform/platform.h"

#include <gtest/gtest.h>
#include <rapidjson/document.h>
#include <sys/stat.h>

#include <chrono>
#include <cstdlib>
#include <set>
#include <thread>

#include "engine/core/log.h"
#include "engine/headless_fixture.h"
#include "engine/io/files.h"
#include "platform/billing.h"
#include "platform/stand_ins.h"
#include "tests/paths.h"

namespace platform {
namespace {

using engine::files;

class PlatformTest : public engine::HeadlessTest {
 protected:
  PlatformTest() {
    engine::watchLog([](void* who, const std::string& l) { static_cast<PlatformTest*>(who)->log += l + "\n"; }, this);
  }
  ~PlatformTest() override { engine::watchLog(nullptr, nullptr); }
  std::string log;
};

TEST_F(PlatformTest, TheDeviceNamesOnePlayerFolder) {
  const std::shared_ptr<Device> device = makeDevice();
  const std::string id = device->id();
  EXPECT_EQ(id.size(), 32u);
  EXPECT_EQ(makeDevice()->id(), id) << "the next start";
  struct stat s;
  ASSERT_EQ(stat((files().writable() + "device").c_str(), &s), 0);
  EXPECT_EQ(s.st_mode & 0777, 0600u);
  files().reset(assetsDir(), folder.path() + "other");
  EXPECT_NE(device->id(), id) << "another player's folder is another guest";
  EXPECT_EQ(log.find(id), std::string::npos);
  EXPECT_GT(device->freeSpace(), 0);
}

// A save belongs to the name that stands there.
TEST_F(PlatformTest, TheDevicesNameOutlivesAnEditor) {
  const std::string id(32, 'a'), file = files().writable() + "device";
  const struct {
    std::string text;
    bool known;
  } cases[] = {{id, true},  {id + "\n", true}, {"\n" + id + "\r\n", true},
               {"", false}, {id + "a", false}, {std::string(32, '\0'), false}};
  for (const auto& c : cases) {
    ASSERT_TRUE(files().write(file, c.text));
    const std::string now = makeDevice()->id();
    EXPECT_EQ(now == id, c.known) << c.text;
    EXPECT_EQ(makeDevice()->id(), now) << c.text;
    EXPECT_EQ(files().read(file + ".broken") == c.text, !c.known) << c.text;
  }
}

TEST_F(PlatformTest, AppLinks) {
  const struct {
    const char *address, *query;
  } cases[] = {{"quillora://open?a=1&b=2#top", "a=1&b=2"}, {"quillora://open", ""}, {"?x=1", "x=1"}, {"", ""}};
  for (const auto& c : cases) {
    setAppLink(c.address);
    EXPECT_EQ(makeDevice()->appLink(), c.query) << c.address;
  }
}

TEST_F(PlatformTest, OpensWebAddressesOnlyAndWithoutAShell) {
  const auto device = makeDevice();
  for (const char* url : {"file:///etc/passwd", "-x", "", "javascript:x", "https://a b", "https://a\nb", "HTTPS//x"}) {
    EXPECT_FALSE(device->openUrl(url)) << url;
  }
  EXPECT_TRUE(device->openUrl("https://shop.example/page?token=s3cret"));
  EXPECT_NE(log.find("https://shop.example/page"), std::string::npos);
  EXPECT_EQ(log.find("s3cret"), std::string::npos);

  // A program of the opener's name that notes what it is given.
  const std::string bin = folder.path() + "bin/", seen = folder.path() + "seen", path = getenv("PATH");
  files().makeFolder(bin);
  ASSERT_TRUE(files().write(
      bin + "xdg-open", "#!/bin/sh\nprintf '%s|' \"$#\" \"$@\" > " + seen + ".new\nmv " + seen + ".new " + seen + "\n",
      0755));
  setenv("PATH", (bin + ":" + path).c_str(), 1);
  const std::string url = "https://a.example/?x=$(id)&y='1';touch";
  EXPECT_TRUE(startOpener(url));
  for (int i = 0; i < 500 && !files().exists(seen); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  setenv("PATH", path.c_str(), 1);
  EXPECT_EQ(files().read(seen), "1|" + url + "|");
}

TEST_F(PlatformTest, TellsWhenNoBrowserOpens) {
  const std::string path = getenv("PATH"), url = "http://127.0.0.1/terms";
  std::string told;
  engine::Listeners listeners;
  listeners.on("Device::NoBrowser", [&](engine::Event& e) { told = *e.data<std::string>(); });
  for (const bool opener : {false, true}) {  // none at all, and one that finds no browser
    if (opener) files().write(folder.path() + "xdg-open", "#!/bin/sh\nexit 3\n", 0755);
    told.clear();
    setenv("PATH", folder.path().c_str(), 1);
    startOpener(url);
    setenv("PATH", path.c_str(), 1);
    for (int i = 0; i < 3000 && told.empty(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
      h.frames(1);
    }
    EXPECT_EQ(told, url) << opener;
  }
}

TEST_F(PlatformTest, WithoutASignInEveryRequestIsRefusedInALaterFrame) {
  const auto social = makeSocial();
  std::string heard;
  const auto note = [&](const char* name) {
    return [&heard, name](bool ok, const std::string& why) {
      heard += std::string(name) + (ok || why.empty() ? "! " : " ");
    };
  };
  Social::Listener all{.login = note("login"),
                       .permission = note("permission"),
                       .invite = note("invite"),
                       .sendGift = note("gift"),
                       .askGift = note("ask"),
                       .share = note("share")};
  all.graph = [&](const std::string& tag, const std::string& answer) {
    rapidjson::Document d;
    d.Parse(answer);
    EXPECT_TRUE(d.IsObject() && d.HasMember("error"));
    heard += tag;
  };
  const auto askAll = [&] {
    social->askPermission("user_friends");
    social->invite({"1"}, "", "");
    social->sendGift({"1"}, "", "", "");
    social->askGift({"1"}, "", "");
    social->share({});
    social->graph("/me", "GET", {}, "FB::EVENT::ME");
  };
  social->listen(all);
  askAll();
  EXPECT_EQ(heard, "");
  h.frames(2);
  EXPECT_EQ(heard, "permission invite gift ask share FB::EVENT::ME");
  heard.clear();
  askAll();
  social->listen({});  // whoever asked is gone
  h.frames(3);
  EXPECT_EQ(heard, "");

  int button = -1;
  makeDevice()->ask("Leave?", "", {"No", "Yes"}, [&](int b) { button = b; });
  EXPECT_EQ(button, -1);
  h.frames(2);
  EXPECT_EQ(button, 0);
}

TEST_F(PlatformTest, PurchasesStayUntilTheyAreFinished) {
  std::vector<std::pair<int, std::string>> results;
  const Billing::Result note = [&](int code, const std::string& text) { results.emplace_back(code, text); };
  const auto read = [](const std::string& text) {
    rapidjson::Document d;
    d.Parse(text);
    return std::array<std::string, 4>{d["orderId"].GetString(), d["purchaseToken"].GetString(),
                                      d["productId"].GetString(), d["developerPayload"].GetString()};
  };
  const std::string coupon = R"({"couponkind":1,"couponper":20})";
  auto shop = std::make_shared<TestStore>();
  ASSERT_TRUE(shop->start({{"GooglePlayAppKey", "k3y"}}, note));
  EXPECT_EQ(shop->unfinished(), "");

  shop->pay({{"IAPId", "coin_1"}, {"IAPSecKey", coupon}});
  h.frames(59);
  EXPECT_TRUE(results.empty());
  h.frames(1);
  ASSERT_EQ(results.size(), 1u);
  EXPECT_EQ(results[0].first, 0);
  const auto first = read(results[0].second);
  EXPECT_EQ(first[0].rfind("GTEST", 0), 0u);
  EXPECT_EQ(first[0].find_first_not_of("0123456789", 5), std::string::npos);
  EXPECT_EQ(first[2], "coin_1");
  EXPECT_EQ(first[3], coupon);

  shop->answerNext(-1005, "cancelled");
  shop->pay({{"IAPId", "coin_2"}});
  h.frames(60);
  shop->pay({{"IAPId", "coin_3"}});
  h.frames(60);
  ASSERT_EQ(results.size(), 3u);
  EXPECT_EQ(results[1], std::pair(-1005, std::string("cancelled")));
  const auto third = read(results[2].second);
  EXPECT_NE(third[0], first[0]);
  EXPECT_NE(third[1], first[1]);

  shop = std::make_shared<TestStore>();  // the next start
  EXPECT_EQ(read(shop->unfinished()), first);
  shop->finish("unknown");
  shop->finish(first[0]);
  EXPECT_EQ(read(shop->unfinished()), third);
  shop->finish(third[1]);
  EXPECT_EQ(shop->unfinished(), "");
  for (const std::string& secret : {first[1], third[1], std::string("k3y")}) {
    EXPECT_EQ(log.find(secret), std::string::npos);
  }
}

TEST_F(PlatformTest, WhatCannotBeKeptIsNotPaid) {
  TestStore shop;
  int code = 0;
  shop.start({}, [&](int c, const std::string&) { code = c; });
  shop.pay({{"IAPId", "coin_1"}});
  files().removeFolder(files().writable());
  h.frames(60);
  EXPECT_NE(code, 0);
  EXPECT_EQ(shop.unfinished(), "");
}

TEST_F(PlatformTest, ABrokenListOfPurchasesIsPutAsideAndTheShopGoesOn) {
  const std::string file = files().writable() + "purchases.json", broken = R"({"paid": [{"orderId": "GTEST1", "purc)";
  ASSERT_TRUE(files().write(file, broken));
  TestStore shop;
  EXPECT_EQ(shop.unfinished(), "");
  shop.pay({{"IAPId", "coin_1"}});
  h.frames(60);
  EXPECT_NE(shop.unfinished(), "");
  EXPECT_EQ(files().read(file + ".broken"), broken);
}

TEST_F(PlatformTest, AnAdCoversTheScreenForThreeSeconds) {
  const auto ads = makeAds();
  std::string states;
  ads->start([&](int network, int state, const std::string& key, const std::string& type, const std::string&) {
    EXPECT_EQ(network, 1);
    EXPECT_EQ(type, "inbox");
    states += key + std::to_string(state) + " ";
  });
  EXPECT_LT(ads->ready(), 0);
  EXPECT_FALSE(ads->load("a", "inbox"));
  EXPECT_FALSE(ads->enable(4));
  EXPECT_TRUE(ads->enable(1));
  EXPECT_GE(ads->ready(), 0);

  int taps = 0;
  scene()->listenTouch({.began = [&](const engine::TouchInfo&) { return ++taps > 0; }});
  ASSERT_TRUE(ads->load("a", "inbox"));
  EXPECT_EQ(states, "");
  h.frames(2);
  EXPECT_EQ(states, "a2 a3 a4 ");
  ads->clear();
  h.frames(177);
  EXPECT_TRUE(scene()->child("advertisement"));
  h.tap(engine::Vec2{600, 300});
  EXPECT_EQ(taps, 0);
  EXPECT_EQ(states, "a2 a3 a4 ");
  h.frames(1);
  EXPECT_EQ(states, "a2 a3 a4 a5 a6 a7 ");
  EXPECT_FALSE(scene()->child("advertisement"));

  states.clear();
  ads->load("b", "inbox");
  h.frames(60);
  engine::stage().replace(engine::Scene::create());  // its picture goes with the scene
  h.frames(10);
  ads->load("c", "inbox");
  h.frames(200);
  EXPECT_EQ(states, "b2 b3 b4 c2 c3 c4 c5 c6 c7 ");
}

}  // namespace
}  // namespace platform
