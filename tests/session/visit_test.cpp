// A player's whole visit against the real server: in as guest, onto the socket, cut off and back, out, in as somebody
// else. The same again with answers that are late, failed, empty, cut short or nonsense.
#include "base/times.h"
#include "engine/io/store.h"
#include "model/lobby_model.h"
#include "session/web_mobile_info_parser.h"
#include "session/web_request.h"
#include "tests/session/loopback_game.h"

namespace {

constexpr char kIn[] = "100/4/", kOut[] = "-1/4/Quillora Web Server Login Failed";
constexpr char kWebLogin[] = "DVWebUserLoginEvent";

class Visit : public LoopbackGame {
 public:
  // The questions of the loading scene and of a room, with their readers.
  bool mobileInfo() {
    // ask() takes the event to wait for, the question and the reader of the answer. The tests rely
    // on it being false when the answer is spoilt.
    return ask(
        "WebRequest::MobileInfo", [] { return WebRequest::requestMobileInfo(true); }, WebMobileInfoParser::parse);
  }
  bool ranks() {
    return ask(
        "slotRankEvent", [] { return WebRequest::requestSlotRank(nullptr, "all", "slot_rank"); },
        WebMobileInfoParser::parseSlotRank);
  }
  bool profile() {
    return ask(
        "WebReqUserInfo", [] { return WebRequest::requestUserInfo(); }, WebMobileInfoParser::parseProfile);
  }
  // A snapshot of the player that is compared as a whole, so one assertion shows that none of
  // these figures moved. Without a VIP record the class counts as 0.
  std::map<std::string, uint64_t> figures() {
    const GameUser& p = player();
    return {{"id", p.getUserIdULong()},
            {"coin", p.getCoin()},
            {"cash", p.getCash()},
            {"gem", static_cast<uint64_t>(p.getGem())},
            {"level", static_cast<uint64_t>(p.getLevel())},
            {"vip", p.getVIP() ? static_cast<uint64_t>(p.getVIP()->getClass()) : 0}};
  }
};

TEST_F(Visit, FromTheGuestsLoginToASecondAccount) {
  // The name holds quotes and a coin member. Put into JSON without escaping, it would close its
  // own string and add "coin":"9", so the name and the million coins are both checked after the
  // login and again after the later answers.
  GameSetting::getInstance()->setGuestNickName(R"(a","coin":"9)");
  ASSERT_EQ(signIn(), kIn);
  EXPECT_EQ(player().getNickName(), R"(a","coin":"9)");
  EXPECT_EQ(player().getCoin(), 1000000u);
  EXPECT_TRUE(login().isWebLogined() && player().isValid());
  EXPECT_TRUE(mobileInfo() && ranks() && profile());
  EXPECT_TRUE(player().isValidMobileInfo());
  EXPECT_EQ(player().getNickName(), R"(a","coin":"9)");
  EXPECT_EQ(player().getCoin(), 1000000u);
  const std::string guest = player().getUserId();
  // The settings are read from the disk while the game is still running, so the guest's id must
  // have been written by now and not first at the end.
  engine::Store disk;  // what a crash would leave of him
  disk.open(world.folder + "/settings.json");
  EXPECT_EQ(disk.getText("guestUserId", "none"), base::toBase64(guest));

  // The balance is changed at the server behind the game's back, and the login on the socket must
  // bring the new one.
  control("set?user=" + guest + "&coin=777");
  ASSERT_TRUE(connect());
  EXPECT_EQ(player().getCoin(), 777u) << "the game server's word is the newest";

  fault("cut");  // all connections
  ASSERT_TRUE(until([&] { return heard["RequestManager::Socket::Error"] == 1; }));
  EXPECT_FALSE(RequestManager::getInstance()->isLogined());
  // With the link down a question is turned away at once instead of being kept for later.
  EXPECT_FALSE(RequestManager::getInstance()->requestSlotEnter(kSocketMachine));
  ASSERT_TRUE(connect());

  // The HTTP machines are logged in too, so that the logout below is seen to end both sessions.
  SlotRequest::getInstance()->Login();
  ASSERT_TRUE(until([] { return SlotRequest::getInstance()->isLogined(); }));
  login().logout();
  EXPECT_FALSE(RequestManager::getInstance()->isLogined() || SlotRequest::getInstance()->isLogined());
  EXPECT_FALSE(login().isWebLogined() || player().isValid());
  EXPECT_EQ(player().getCoin(), 0u);

  // The account is not signed in yet, so signIn() passes through two more steps before the end.
  // The text given to secret() is what OnePerson::token() returns for this id.
  platform::services().social = std::make_shared<OnePerson>("5000000001");
  secret("fb-5000000001");
  EXPECT_EQ(signIn(true), "30/1/ 50/2/ 100/4/");
  EXPECT_EQ(player().getUserId(), "5000000001");
  EXPECT_EQ(player().getCoin(), 1000000u);
  ASSERT_TRUE(connect());
  EXPECT_EQ(signIn(true), kIn) << "known by now: Facebook is asked behind the login";
  // The login is over before the profile has been answered, so the later state has to be waited
  // for.
  ASSERT_TRUE(until([] { return login().getWebLoginState() == LoginProtocol::ProfileAnswered; }));

  login().logout();
  // The guest gets his old id back, and with it the 777 coins that the server kept for him.
  EXPECT_EQ(signIn(), kIn);
  EXPECT_EQ(player().getUserId(), guest);
  EXPECT_EQ(player().getCoin(), 777u);
}

TEST_F(Visit, AFailedAnswerChangesNothing) {
  ASSERT_EQ(signIn(), kIn);
  ASSERT_TRUE(mobileInfo() && ranks() && profile());
  const auto before = figures();
  const size_t ranked = LobbyModel::getInstance()->getPopularList().size();
  const struct {
    const char* path;
    // A pointer to one of the fixture's questions, so that the same faults can be run through all
    // three.
    bool (Visit::*question)();
  } questions[] = {{"/api/mobile_info.php", &Visit::mobileInfo},
                   {"/slot/slot_rank_mobile.php", &Visit::ranks},
                   {"/user/profile.php", &Visit::profile}};
  for (const auto& q : questions) {
    for (const char* kind : {"status", "sign", "nomarker", "empty", "badjson", "cut"}) {
      // Two spoilt answers in a row are enough to make the question fail, so it ends as false and
      // not with a late success.
      fault(std::string(kind) + "&count=2&path=" + q.path);
      EXPECT_FALSE((this->*q.question)()) << kind << " " << q.path;
      // Takes away what may be left of the fault, so that it cannot hit the next kind.
      fault("none");
      EXPECT_EQ(figures(), before) << kind << " " << q.path;
    }
    // A slow answer is no failure: 300 ms late, it is still read.
    fault(std::string("late&ms=300&path=") + q.path);
    EXPECT_TRUE((this->*q.question)()) << q.path;
  }
  EXPECT_EQ(figures(), before);
  EXPECT_EQ(LobbyModel::getInstance()->getPopularList().size(), ranked);
}

TEST_F(Visit, ALoginHasSixAttempts) {
  for (const char* kind : {"status", "sign", "nomarker", "empty", "badjson", "cut"}) {
    // With six spoilt answers all attempts are used up; with five, further down, the sixth one
    // gets through.
    fault(std::string(kind) + "&path=/DVMobile.php&count=6");
    EXPECT_EQ(signIn(), kOut) << kind;
    // From the second kind on, a login has succeeded just before, so 0 coins show that nothing of
    // it is left.
    EXPECT_EQ(figures()["coin"], 0u) << kind;
    EXPECT_FALSE(player().isValid()) << kind;
    fault(std::string(kind) + "&path=/DVMobile.php&count=5");
    EXPECT_EQ(signIn(), kIn) << kind;
  }
}

// The first login's answer comes while the second one waits for its own.
TEST_F(Visit, ALateLoginIsNotSomebodyElses) {
  fault("late&ms=300&path=/DVMobile.php");
  int first = 0;
  login().login(false, [&](float, LoginProtocol::WebLoginState, const char*) { ++first; });
  // Shorter than the 300 ms of delay, so the first login is still open when the second begins.
  wait(0.1f);
  platform::services().social = std::make_shared<OnePerson>("5000000002", true);
  GameSetting::getInstance()->setFBUserId("5000000002");
  int answers = 0;
  engine::Listeners listeners;
  listeners.on(kWebLogin, [&](engine::Event&) {
    ++answers;
    // The guest's answer comes first and must not fill the player, who still has 0 coins then. The
    // second answer brings the million.
    EXPECT_EQ(player().getCoin(), answers == 1 ? 0u : 1000000u);
  });
  signIn(true);
  // The callback of the login that was overtaken is not called at all, not even to report a
  // failure.
  EXPECT_EQ(first, 0);
  EXPECT_EQ(answers, 2);
  EXPECT_EQ(player().getUserId(), "5000000002");
}

TEST_F(Visit, TheSocketsTroubles) {
  RequestManager& session = *RequestManager::getInstance();
  ASSERT_EQ(signIn(), kIn);
  const auto before = figures();

  fault("otheruser&path=70000");
  EXPECT_TRUE(connect()) << "the second attempt";
  EXPECT_EQ(heard["Slot::Retry"], 1);
  EXPECT_EQ(figures(), before);

  session.disconnect(false);
  // Three wrong answers use up the attempts: three retries are announced and then the failure.
  fault("otheruser&path=70000&count=3");
  // Asking again while a login is under way is no error, so the second call is true as well.
  EXPECT_TRUE(session.login() && session.login() && session.isLoginProcessing());
  ASSERT_TRUE(until([&] { return heard["Slot::Failed"] == 1; }));
  EXPECT_EQ(heard["Slot::Retry"], 3);
  EXPECT_EQ(player().getSessionId().find("other"), std::string::npos);
  EXPECT_EQ(figures(), before);
  EXPECT_FALSE(session.isLoginProcessing());

  // Half a packet is never completed, so a shorter timeout is needed for it to end as an error
  // within the wait.
  GameSocket::getInstance()->setReceiveTimeout(300);
  for (const char* kind : {"cut&path=70000", "badpacket&path=70000", "half&path=70000"}) {
    fault(kind);
    // The count goes on through the rounds, so each one waits for more errors than it began with.
    const int errors = heard["RequestManager::Socket::Error"];
    EXPECT_TRUE(session.login());
    EXPECT_TRUE(until([&] { return heard["RequestManager::Socket::Error"] > errors; })) << kind;
    EXPECT_EQ(figures(), before) << kind;
  }
  EXPECT_TRUE(connect());

  fault("duplicate");
  EXPECT_TRUE(session.requestSlotEnter(kSocketMachine));
  ASSERT_TRUE(until([&] { return heard["DuplicationUserEvent"] == 1; }));
  EXPECT_TRUE(session.isDuplicateUser());
  EXPECT_FALSE(session.isLogined());
  // A new login takes back the mark of the duplicate user, which would otherwise outlast the
  // session it was set in.
  EXPECT_TRUE(connect());
  EXPECT_FALSE(session.isDuplicateUser());
}

TEST_F(Visit, AQuietLinkIsKeptForTwoMinutes) {
  ASSERT_EQ(signIn(), kIn);
  until([] { return getTimeMillSec() % 1000 < 100; });  // so that no answer crosses a second
  ASSERT_TRUE(connect());
  // Still short of the 15 seconds after which the first ping goes out; two more seconds take the
  // clock past them.
  wait(14);
  EXPECT_EQ(heard["PingEvent"], 0);
  wait(2);
  EXPECT_EQ(heard["PingEvent"], 1);
  wait(200);
  // (125 - 15) / 5 + 1 = 23. The wait reaches second 216, so the pings are seen to stop and not
  // just to be counted too early.
  EXPECT_EQ(heard["PingEvent"], 23) << "from the 15th to the 125th second, every five";
  EXPECT_TRUE(RequestManager::getInstance()->requestSlotEnter(kSocketMachine));
  wait(20);  // the answer came between two looks at the clock
  EXPECT_EQ(heard["PingEvent"], 24) << "a game's answer begins the count anew";
}

// Without a host there is nothing to wait for, and the next login is free to try.
TEST_F(Visit, ARefusedConnectionIsNoLoginInProgress) {
  ASSERT_EQ(signIn(), kIn);
  RequestManager& session = *RequestManager::getInstance();
  // Gives the player another session host by way of a web answer that holds nothing else.
  const auto host = [](const std::string& name) {
    jsonw::Document answer;
    jsonw::addString(jsonw::setObject(answer), "sess_host", name, answer.GetAllocator());
    player().setWebUserInfo(answer);
  };
  host("|");
  EXPECT_FALSE(session.login());
  EXPECT_FALSE(session.isLoginProcessing());
  host("127.0.0.1");
  EXPECT_TRUE(connect());
}

}  // namespace
