// The daily bonuses, from the server's answer to what the player sees. With LOOK set to a folder, pictures go there.
#include "bonus/daily_bonus.h"

#include "bonus/daily_bonus_week.h"
#include "bonus/gdpr_popup.h"
#include "bonus/welcome_bonus.h"
#include "bonus/welcome_pick_game.h"
#include "engine/core/log.h"
#include "engine/headless_fixture.h"
#include "model/ads_zones.h"
#include "model/game_user.h"

namespace {

jsonw::Document json(const std::string& text) {
  jsonw::Document d;
  EXPECT_TRUE(jsonw::parse(d, text));
  return d;
}

std::string calendar(int before, int now) {
  std::string days;
  for (int day = 1; day <= 28; ++day)
    days += engine::strf(R"("%d":{"kind":%d,"pay":%d},)", day, day % 7 == 5 ? 2 : 1, day % 7 ? 50000 * day : 1500000);
  return engine::strf(R"({"proto":"dailybonus","kind":"normal","remain_time":60,"pay":5,"old_days":%d,"new_days":%d,)",
                      before, now) +
         R"("table":{)" + days + R"("x":{"kind":1},"29":{"kind":1},"0":{"kind":1}}})";
}

std::string welcome(int collected, int wait, const char* more = "") {
  return engine::strf(R"({"proto":"dailybonus","kind":"featured","old_days":0,"new_days":%d,"day_left":%d,)"
                      R"("remain_time":%d%s})",
                      collected, 5 - collected, wait, more);
}

class DailyBonus : public engine::HeadlessTest {
 protected:
  DailyBonus() {
    AdsZones::ClearAdsTypeList();
    AdsZones::addAdsType({.type = "dailybonus", .active = true, .info = {{.multiple = std::vector<int>(28, 2)}}});
    AdsZones::addAdsType({.type = "welcomebonus", .active = true, .info = {{.multiple = {2}}}});
  }
  ~DailyBonus() override {
    AdsZones::ClearAdsTypeList();
    GameUser::destroyInstance();
  }
  void show(PopupLayer* popup, const std::string& name) {
    popup->showPopup(scene());
    h.frames(150);
    if (const char* folder = std::getenv("LOOK")) h.shot(std::string(folder) + "/" + name + ".png");
  }
  static engine::Node* part(engine::Node* popup, const std::string& path) {
    return popup->children().front()->find(path);
  }
  static std::string text(engine::Node* label) { return dynamic_cast<engine::Label*>(label)->text(); }
  static PopupLayer* other(PopupLayer* than) {  // that is on stage
    for (const auto& n : scene()->children()) {
      auto* popup = dynamic_cast<PopupLayer*>(n.get());
      if (popup && popup != than && popup->visible()) return popup;
    }
    return nullptr;
  }
  // "345" for the third to the fifth of these nodes, "" for none.
  static std::string visible(engine::Node* popup, const char* name, int most) {
    std::string all;
    for (int i = 1; i <= most; ++i)
      if (part(popup, engine::strf(name, i))->visible()) all += std::to_string(i);
    return all;
  }
};

TEST_F(DailyBonus, TheCalendarKnowsWhatWasCollected) {
  const struct {
    int before, now;
    std::string done, left;  // weeks over, days to come
    int page, stamps;
    bool buttons;
  } cases[] = {{0, 1, "", "27", 0, 1, true},
               {5, 0, "", "23", 0, 5, false},
               {7, 8, "1", "20", 1, 8, true},
               {27, 28, "123", "00", 3, 28, true}};
  for (const auto& c : cases) {
    const std::string name = engine::strf("calendar_%d_%d", c.before, c.now);
    SCOPED_TRACE(name);
    DailyBonusWeekLayer* popup = DailyBonusWeekLayer::create();
    ASSERT_TRUE(popup);
    const jsonw::Document answer = json(calendar(c.before, c.now));
    ASSERT_TRUE(popup->setDailyBonusJson(&answer));
    show(popup, name);
    EXPECT_EQ(visible(popup, "weekClear%d", 4), c.done);
    EXPECT_EQ(text(part(popup, "day1")) + text(part(popup, "day2")), c.left);
    auto* pages = dynamic_cast<engine::PageView*>(part(popup, "pageView"));
    EXPECT_EQ(pages->current(), c.page);
    EXPECT_EQ(part(popup, "collectBtn")->visible(), c.buttons);
    int stamps = 0, day = 0;
    for (int week = 0; week < 4; ++week) {
      for (const auto& cell : pages->page(week)->children()) {
        stamps += cell->child("clear")->visible();
        EXPECT_EQ(cell->child("toDayAni")->visible(), ++day == (c.now ? c.now : c.before)) << "day " << day;
      }
    }
    EXPECT_EQ(stamps, c.stamps);
    const auto& days = pages->page(0)->children();
    EXPECT_EQ(text(days[6]->child("payText")), "$1,500,000");
    EXPECT_EQ(text(days[4]->child("payText")), "250,000") << "gems";
    popup->closePopup();
    h.frames(5);
  }
}

TEST_F(DailyBonus, WhoeverAskedHearsOfTheEndOnce) {
  const struct {
    const char* what;
    std::string answer;
    bool automatic, opens;
  } cases[] = {{"due", calendar(0, 1), true, true},
               {"had", calendar(1, 0), true, false},
               {"had, but asked for", calendar(1, 0), false, true},
               {"no table", R"({"proto":"dailybonus","kind":"normal","remain_time":0,"new_days":1})", false, false},
               {"an error", R"({"retcode":"fail"})", false, false},
               {"welcome", welcome(0, 0), true, true},
               {"welcome tomorrow", welcome(1, 3600), true, false},
               {"a sixth day", welcome(5, 0), false, false}};
  int ended = 0;
  scene()->on("LOBBY::CLOSE_POPUP::EVENT", [&](engine::Event&) { ++ended; });
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    ended = 0;
    int told = 0;
    DailyBonusWrapperLayer* popup = DailyBonusWrapperLayer::create();
    ASSERT_TRUE(popup);
    popup->setAutoCheck(c.automatic);
    popup->setPopuName("dailyBonus");
    popup->setCallBackFunc2([&](PopupLayer*, int) { ++told; });
    popup->showPopup(scene());
    jsonw::Document answer = json(c.answer);
    engine::raise("dailyBonus", answer);
    h.frames(60);
    EXPECT_EQ(ended, c.opens ? 0 : 1);
    if (PopupLayer* next = c.opens ? other(popup) : nullptr) {
      next->closePopup();
      h.frames(10);
    }
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(scene()->children().empty()) << "something stays";
  }
}

TEST_F(DailyBonus, NobodyWaitsForEver) {
  DailyBonusWrapperLayer* popup = DailyBonusWrapperLayer::create();
  ASSERT_TRUE(popup);
  popup->pauseEvents();  // no answer reaches it
  show(popup, "waiting");
  h.frames(25 * 60);
  EXPECT_TRUE(other(nullptr));
  h.frames(3 * 60);
  EXPECT_TRUE(scene()->children().empty());
}

TEST_F(DailyBonus, TheWelcomeDays) {
  const struct {
    int collected, wait;
    std::string done, today, tomorrow;
    bool collect, ad;
  } cases[] = {{0, 0, "", "1", "2", true, true},    {1, 0, "1", "2", "3", true, false},
               {0, 5, "", "1", "2", false, false},  {3, 3600, "123", "3", "4", false, false},
               {4, 0, "1234", "5", "", true, true}, {5, 9, "12345", "5", "", false, false}};
  for (const auto& c : cases) {
    const std::string name = engine::strf("welcome_%d_%d", c.collected, c.wait);
    SCOPED_TRACE(name);
    WelcomeBonusLayer* popup = WelcomeBonusLayer::create();
    const jsonw::Document answer = json(welcome(c.collected, c.wait));
    ASSERT_TRUE(popup->setJsonData(&answer));
    show(popup, name);
    EXPECT_EQ(visible(popup, "Clear_bg_%d", 5), c.done);
    EXPECT_EQ(visible(popup, "Label_today_%d", 5), c.today);
    EXPECT_EQ(visible(popup, "Label_tomorrow_%d", 5), c.tomorrow);
    EXPECT_EQ(part(popup, "collectBtn")->visible(), c.collect);
    EXPECT_EQ(part(popup, "adsBtn")->visible(), c.ad);
    EXPECT_EQ(part(popup, "btnGood")->visible(), !c.collect);
    popup->closePopup();
    h.frames(5);
  }
}

TEST_F(DailyBonus, OneBoxIsOpened) {
  for (const int day : {2, 4}) {
    SCOPED_TRACE(day);
    WelcomePickGameLayer* game = WelcomePickGameLayer::create();
    const jsonw::Document empty = json(welcome(day, 60, R"(,"pay":150000,"box":[])"));
    EXPECT_FALSE(game->setJsonData(&empty));
    game = WelcomePickGameLayer::create();
    const jsonw::Document answer = json(welcome(day, 60, R"(,"pay":150000,"box":[75000,37500])"));
    ASSERT_TRUE(game->setJsonData(&answer));
    show(game, engine::strf("boxes_%d", day));
    const char* box = day == 2 ? "btnLuckyBox_%d" : "btnSpecialBox_%d";
    h.tap(part(game, engine::strf(box, 2)));
    h.tap(part(game, engine::strf(box, 3)));
    h.frames(30);
    h.frames(90);
    EXPECT_EQ(text(part(game, "bmCoin_1")), "75,000");
    EXPECT_EQ(text(part(game, "bmCoin_2")), "150,000");
    EXPECT_EQ(text(part(game, "bmCoin_3")), "37,500");
    if (const char* folder = std::getenv("LOOK")) h.shot(engine::strf("%s/boxes_%d_open.png", folder, day));
    h.tap(part(game, "adsBtn"));
    EXPECT_EQ(game->getResult(), 1);
    h.frames(5);
  }
}

TEST_F(DailyBonus, ConsentIsGivenByOneButtonOnly) {
  GDPRPopup* popup = GDPRPopup::create();
  ASSERT_TRUE(popup);
  int answers = 0;
  popup->setCallBackFunc([&](PopupLayer*) { ++answers; });
  show(popup, "gdpr");
  h.tap(part(popup, "terms_btn"));
  h.tap(part(popup, "privacy_btn"));
  h.frames(5);
  EXPECT_EQ(answers, 0);
  h.tap(part(popup, "accept_btn"));
  h.frames(5);
  EXPECT_EQ(answers, 1);
}

}  // namespace
