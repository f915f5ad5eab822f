// Numbers, texts, times and paths as the screens and the servers expect them.
#include <ctime>

#include "base/numbers.h"
#include "base/paths.h"
#include "base/r_timer.h"
#include "base/strings.h"
#include "base/times.h"
#include "tests/base/game_files.h"

namespace {

constexpr unsigned long long kMax = ~0ULL;

TEST(Numbers, Amounts) {
  const struct {
    unsigned long long value;
    const char *commas, *brief, *canvas;
  } cases[] = {
      {0, "0", "0", "0"},
      {999, "999", "999", "999"},
      {1000, "1,000", "1K", "1K"},
      {1001, "1,001", "1.00K", "1K"},
      {1050, "1,050", "1.05K", "1K"},
      {1500, "1,500", "1.50K", "1.50K"},
      {98500, "98,500", "98.50K", "98.50K"},
      {99500, "99,500", "99.50K", "100K"},
      {100000, "100,000", "100K", "100K"},
      {999999, "999,999", "1000.00K", "1000K"},
      {1234567, "1,234,567", "1.23M", "1.23M"},
      {12345678, "12,345,678", "12.35M", "12.35M"},
      {123456789, "123,456,789", "123.46M", "123M"},
      {5000000000, "5,000,000,000", "5G", "5B"},
      {2000000000000000, "2,000,000,000,000,000", "2P", "2Z"},
      {kMax, "18,446,744,073,709,551,615", "18446.74P", "18447Z"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(getCurrencyString(c.value), c.commas);
    EXPECT_EQ(getShortString(c.value), c.brief);
    EXPECT_EQ(getShortCanvasString(c.value), c.canvas);
  }
  EXPECT_EQ(getCurrencyString(1234567, "$ "), "$ 1,234,567");
  EXPECT_EQ(getShortString(1500, "%.1f%c"), "1.5K");
  EXPECT_EQ(minusFloor0(5, 7), 0u);
  EXPECT_EQ(minusFloor0(kMax, 1), kMax - 1);
}

TEST(Numbers, FromTexts) {
  EXPECT_EQ(getInt(" -12abc"), -12);
  EXPECT_EQ(getInt("x"), -1);
  EXPECT_EQ(getInt(nullptr), -1);
  EXPECT_EQ(getInt("3000000000"), -1);
  EXPECT_EQ(convertLongLong("-9223372036854775808"), std::numeric_limits<long long>::min());
  EXPECT_EQ(convertLongLong("9223372036854775808"), 0);
  EXPECT_EQ(convertLongLong(std::string()), 0);
  EXPECT_EQ(scanNumber<unsigned>("-1"), 4294967295u);
  EXPECT_FALSE(scanNumber<int>("--1"));
}

TEST(Strings, TrimSplitReplace) {
  std::string text = "\t a b \r\n";
  EXPECT_EQ(trim(text), "a b");
  text = " \n";
  EXPECT_EQ(trim(text), "");

  const std::pair<const char*, std::vector<std::string>> lists[] = {
      {"a,,b", {"a", "", "b"}}, {"a,b,", {"a", "b"}}, {",a", {"", "a"}}, {",", {""}}, {"", {}}, {"a", {"a"}}};
  for (const auto& [list, pieces] : lists) {
    std::vector<std::string> got;
    splitString(list, got, ',');
    EXPECT_EQ(got, pieces) << list;
  }

  const struct {
    std::string text, from, to, result;
  } replaced[] = {{"2.0.6", ".", "", "206"}, {"aaaa", "aa", "a", "aa"}, {"ab", "b", "bb", "abb"}, {"a", "", "x", "a"}};
  for (auto c : replaced) {
    replaceStr(c.text, c.from, c.to);
    EXPECT_EQ(c.text, c.result);
  }
  EXPECT_FALSE(startWith(std::string(), std::string("a")));
  EXPECT_TRUE(startWith("", "a"));
  EXPECT_FALSE(startWith("ab", "a"));
}

TEST(Strings, PercentAndHexForms) {
  EXPECT_EQ(UriEncode("a b/c\xff"), "a%20b%2Fc%FF");
  for (const auto& [text, plain] : std::initializer_list<std::pair<const char*, const char*>>{
           {"%41%2b%20", "A+ "}, {"a%4", "a%4"}, {"a+", "a "}, {"%zz%", "%zz%"}}) {
    EXPECT_EQ(UriDecode(text), plain);
  }
  char out[8];
  EXPECT_TRUE(bin2hex("\x00\xab\xff", 3, out, 7));
  EXPECT_STREQ(out, "00abff");
  EXPECT_FALSE(bin2hex("\x00\xab\xff", 3, out, 6));
  EXPECT_TRUE(hex2bin("00aBff", out, 4));
  EXPECT_EQ(std::string(out, 4), std::string("\x00\xab\xff\x00", 4));
  EXPECT_FALSE(hex2bin("00aBff", out, 2));
}

class Times : public GameFiles {};

TEST_F(Times, Texts) {
  EXPECT_EQ(getTimeString(59), "00:00:59");
  EXPECT_EQ(getTimeString(90000), "25:00:00");
  EXPECT_EQ(getTimeStringMS(3725), "02:05");
  EXPECT_EQ(getTimeStringHour(7260), "2H");
  for (const auto& [seconds, text] :
       std::initializer_list<std::pair<int, const char*>>{{59, "0H"}, {60, "1M"}, {7200, "2H"}, {7260, "2H:1M"}}) {
    EXPECT_EQ(getTimeStringHM(seconds), text);
  }
  EXPECT_EQ(convertTimeyyyyMMdd(20261205), "December 5");
  for (const long long bad : {0LL, 20261305LL, 2026120LL, -2026120LL, 202612055LL}) {
    EXPECT_EQ(convertTimeyyyyMMdd(bad), "") << bad;
  }
}

TEST_F(Times, LocalClock) {
  setenv("TZ", "XYZ-2", 1);  // two hours east
  tzset();
  clock->now = 1'796'455'812'345;  // 5 December 2026, 07:30:12 UTC
  EXPECT_EQ(getTimeMillSec(), 1'796'455'812'345);
  EXPECT_EQ(getTimeSec(), 1'796'455'812);
  EXPECT_EQ(getCurrentTimeyyyyMMddHHmmss(), 20261205093012);
  EXPECT_EQ(convertISOTime("2026-12-05T09:30:12+0000"), 1'796'455'812);
  EXPECT_EQ(convertISOTime(""), 0);
  EXPECT_EQ(convertISOTime("soon"), 0);
  unsetenv("TZ");
  tzset();
}

class Paths : public GameFiles {};

TEST_F(Paths, JoinAndCreate) {
  EXPECT_EQ(getFullPath("a/", "/b"), "a/b");
  EXPECT_EQ(getFullPath("a", "b"), "a/b");
  EXPECT_EQ(getFullPath("", "/b"), "/b");
  EXPECT_EQ(getWritablePath("x/y"), folder + "/player/x/y/");
  EXPECT_FALSE(createResourcePath(""));
  EXPECT_FALSE(isExistResource(getWritablePath(""), "x/y"));
  EXPECT_TRUE(createResourcePath("x/y"));
  EXPECT_TRUE(isExistResource(getWritablePath(""), "x/y"));

  put("which", "shipped");
  std::ofstream(getWritablePath("x/y") + "which") << "own";
  EXPECT_TRUE(setResourcePath("x/y"));
  EXPECT_EQ(engine::files().read("which"), "own");
}

struct Count : RTimerTask {
  void run(float) override {
    if (++calls == 3) timer->cancel();
  }
  int calls = 0;
  engine::RefPtr<RTimer> timer;
};

struct NoGame : engine::App {
  bool launch() override { return true; }
};

TEST(Timer, RepeatsUntilItsTaskCancelsIt) {
  NoGame app;
  engine::Headless game(app, {.writable = testing::TempDir()});
  const auto task = engine::RefPtr<Count>::adopt(new Count);
  task->timer = RTimer::create();
  EXPECT_FALSE(task->timer->schedule(task, -1, 0));
  EXPECT_TRUE(task->timer->schedule(task, 0.1f, 0.05f));
  game.frames(5);
  EXPECT_EQ(task->calls, 0);
  game.frames(4);
  EXPECT_EQ(task->calls, 2);
  game.frames(30);
  EXPECT_EQ(task->calls, 3);
  EXPECT_FALSE(task->timer->scheduled());
  task->timer = nullptr;
}

}  // namespace
