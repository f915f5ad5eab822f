// The machines that are served over HTTP, against the real server: the road in, a series, and every way an answer can
// fail to come.
#include "tests/engine/loopback_server.h"
#include "tests/paths.h"
#include "tests/session/loopback_game.h"

namespace {

constexpr SlotRequest::Play kPlay{.kind = kHttpMachine, .channel = 0, .bet = 10, .lines = 3};
// One spin costs the bet on each line: 10 * 3 = 30 coins.
constexpr int64_t kCharge = 30;

// Signs a guest in and writes down what SlotRequest raises as words in said, so that a test can
// compare the whole course of a question with one string such as "again, Spin ok".
class HttpMachine : public LoopbackGame {
 protected:
  HttpMachine() {
    for (const char* name : {"Login", "Enter", "Bet", "Spin", "GiveUp"}) {
      listeners_.on(std::string("Slot::HTTP::") + name, [this, name](engine::Event& e) {
        const auto* answer = e.data<_slotProtoResponse>();
        // An answer must carry a document exactly when it is ok. The ASSERT leaves only this
        // listener, so after a breach nothing is heard and answer() waits until its time is up.
        ASSERT_TRUE(answer && answer->ok == (answer->document != nullptr));
        // Copied so that it can be read after the event is over. A bad answer leaves the document
        // of the one before in last.
        if (answer->ok) jsonw::copyDocument(*answer->document, last);
        hear(name + std::string(answer->ok ? " ok" : " bad"), true);
      });
    }
    // A retry is noted but does not end the matter, so answer() goes on waiting for the outcome
    // behind it.
    listeners_.on("Slot::Retry", [this](engine::Event&) { hear("again", false); });
    listeners_.on("Slot::Failed", [this](engine::Event&) { hear("failed", true); });
    listeners_.on("Slot::HTTP:Auth", [this](engine::Event&) { hear("refused", true); });
    EXPECT_EQ(signIn(), "100/4/");
  }
  static SlotRequest& session() { return *SlotRequest::getInstance(); }
  // All that is heard up to the end of the matter.
  std::string answer(const std::function<void()>& question) {
    // Both are reset before the question is put, so that an event raised within the call itself
    // still counts.
    said.clear();
    over_ = false;
    question();
    // The result of the wait is not looked at: if the time runs out, the words heard so far are
    // returned and the comparison in the test fails with them.
    until([&] { return over_; });
    return said;
  }
  // The key comes with the login, so it has to be over before the machine is entered. Both
  // outcomes are joined, as in "Login ok, Enter bad".
  std::string enter() {
    const std::string in = answer([] { session().Login(); });
    return in + ", " + answer([] { session().Enter(kHttpMachine); });
  }
  static void spin() { session().Spin(kPlay, false); }
  int64_t coins() { return jsonw::GetInt64(control("state?user=" + player().getUserId()), "coin"); }
  // Scripts the next spin as a loss, so that the balance moves by the charge alone: 1000000 - 30
  // after the first one.
  void lose() { control("next?user=" + player().getUserId() + "&script=lose"); }

  std::string said;
  jsonw::Document last;

 private:
  void hear(const std::string& what, bool over) {
    said += (said.empty() ? "" : ", ") + what;
    over_ = over;
  }
  bool over_ = false;
  engine::Listeners listeners_;
};

TEST_F(HttpMachine, AVisit) {
  EXPECT_EQ(answer(spin), "refused") << "without a login there is no key to ask with";
  // Listens on for a while, to see that the refusal is followed by neither a retry nor a second
  // refusal.
  wait(1);
  EXPECT_EQ(said, "refused");

  int entered = 0;
  // The handler's result decides between ok and bad. The counter is 1 at the first call, so that
  // answer is turned down; the second is accepted if it has its betchans.
  session().setHandler("enter", [&](jsonw::Document& answer) { return ++entered > 1 && answer.HasMember("betchans"); });
  EXPECT_EQ(enter(), "Login ok, Enter bad") << "whoever reads it may refuse it";
  EXPECT_EQ(enter(), "Login ok, Enter ok");
  EXPECT_EQ(answer([] { session().BetChange(kPlay); }), "Bet ok");
  lose();
  EXPECT_EQ(answer(spin), "Spin ok");
  EXPECT_EQ(jsonw::GetInt64(last, "coin"), 1000000 - kCharge);

  control("next?user=" + player().getUserId() + "&script=freespin:2");
  EXPECT_EQ(answer(spin), "Spin ok");
  const int owed = jsonw::GetInt(last, "freespin");
  // Without this the loop below could run no rounds at all and still pass.
  ASSERT_GE(owed, 2);
  for (int index = 0; index < owed; ++index) {
    SlotRequest::Play next = kPlay;
    next.next = true;
    // The index sent counts from 0 and the answer names the following one: 0 brings back 1, and 1
    // brings back 2.
    next.freeIndex = index;
    EXPECT_EQ(answer([&] { session().Spin(next, false); }), "Spin ok");
    EXPECT_EQ(jsonw::GetInt(last, "freeindx"), index + 1);
  }
  EXPECT_EQ(answer([] { session().GiveUp(kHttpMachine); }), "GiveUp ok");
}

TEST_F(HttpMachine, EveryQuestionEndsAndNoneIsChargedTwice) {
  const struct {
    const char *fault, *outcome;
    // How often the server takes kCharge, however many attempts were made. With "cut&count=2" two
    // answers are spoilt and the third arrives, yet the balance falls by 1 * 30. After three bad
    // statuses the game gives up, and the spin has still been charged once.
    int charges;
  } cases[] = {
      {"empty", "Spin bad", 1},
      {"nomarker", "Spin bad", 1},
      {"badjson", "Spin bad", 1},
      {"retcode", "Spin bad", 0},
      {"late&ms=300", "Spin ok", 1},
      {"status&status=503", "again, Spin ok", 1},
      {"cut&count=2", "again, again, Spin ok", 1},
      {"status&count=3", "again, again, failed", 1},
      {"sign", "refused", 0},
  };
  for (const auto& c : cases) {
    // Each case logs in and enters anew, so that a refusal in the round before does not decide
    // this one.
    ASSERT_EQ(enter(), "Login ok, Enter ok");
    const int64_t before = coins();
    lose();
    // The fault is tied to the path of the spin, so other questions do not use it up.
    fault(std::string(c.fault) + "&path=/hlimit/slot/spin.php");
    EXPECT_EQ(answer(spin), c.outcome) << c.fault;
    EXPECT_EQ(before - coins(), c.charges * kCharge) << c.fault;
  }
}

// The server has seen its answer leave.
TEST_F(HttpMachine, ASpinWhoseAnswerIsLostOnItsWayIsChargedOnce) {
  // A copy, because the relay needs the way to the real server after useServers() has pointed the
  // game at the relay.
  const Config direct = Config::config();
  // The port is what follows the last colon: an origin that ends in ":8080" gives 8080.
  const int web = std::stoi(direct.web.origin.substr(direct.web.origin.rfind(':') + 1));
  // Set by the test and counted down in the relay's callback, which may run on another thread.
  std::atomic<int> cuts = 0;
  // Passes a request on and takes in the whole answer before cutting it, so the server has already
  // dealt with the spin when the game loses sight of the result.
  LoopbackServer relay([&](const std::string& request) {
    GameLink server(web, direct);
    server.sendBytes(request);
    const std::string answer = LoopbackServer::receive(server.fd());
    // The counter is touched for spins only, since the path is checked first. With cuts = 2 the
    // first two spin answers are halved and the third passes whole.
    if (request.find("/slot/spin.php") == request.npos || cuts-- <= 0) return answer;
    world.now += 5;  // until the game asks again
    return answer.substr(0, answer.size() / 2);
  });
  // Both are taken down before the servers are changed, so that the next getInstance() builds them
  // under the new settings.
  SlotRequest::destroyInstance();
  GameWeb::destroyInstance();
  useServers(world.folder, std::stoi(relay.url("").substr(relay.url("").rfind(':') + 1)), direct.socket.ports.front());
  ASSERT_EQ(enter(), "Login ok, Enter ok");
  const char* outcomes[] = {"Spin ok", "again, Spin ok", "again, again, Spin ok"};
  for (const int lost : {0, 1, 2}) {
    const int64_t before = coins();
    lose();
    cuts = lost;
    EXPECT_EQ(answer(spin), outcomes[lost]);
    EXPECT_EQ(before - coins(), kCharge);
  }
}

// An answer to an earlier question takes nothing from the one behind it.
TEST_F(HttpMachine, ASpinBehindAChangeOfBet) {
  ASSERT_EQ(enter(), "Login ok, Enter ok");
  fault("status&path=/hlimit/slot/spin.php");
  said.clear();
  // The two questions go out back to back. When the answer about the bet arrives, the spin must
  // still have its own retry, or "again, Spin ok" would not follow.
  session().BetChange(kPlay);
  spin();
  EXPECT_TRUE(until([this] { return said == "Bet ok, again, Spin ok"; })) << said;

  said.clear();
  spin();
  session().logout();
  // Time enough for the answer to the abandoned spin to arrive and be dropped.
  wait(1);
  EXPECT_EQ(said, "") << "who has left is not called back";
}

// The keys are the server's to give, but they must be keys.
TEST(HttpMachineKeys, AShortOneIsRefused) {
  // The callback reads this by reference at each login, so a new round only has to change the
  // text. It is put in front of the closing brace, which is why the cases begin with a comma.
  std::string keys;
  LoopbackServer server([&keys](const std::string&) {
    // The cipher key is the MD5 of the device id in hex, 32 characters, which is the key length of
    // AES-256.
    AES256 cipher(base::toHex(base::md5(SystemUtil::getInstance()->getUid())), AES256::CBC, AES256::PKCS7);
    cipher.set_IV(std::string(16, '\0'));
    return LoopbackServer::answer(base::toBase64(cipher.encrypt(R"({"proto":"login","is_valid":"ok")" + keys + "}")));
  });
  engine::TestFolder folder;
  engine::EmptySceneApp app;
  engine::Headless game(app, engine::AppConfig{.assets = assetsDir(), .writable = folder.path(), .seed = 1});
  useServers(folder.path(), std::stoi(server.url("").substr(server.url("").rfind(':') + 1)), 1);
  int answers = 0;
  bool ok = false;
  engine::Listeners listeners;
  listeners.on("Slot::HTTP::Login", [&](engine::Event& e) {
    ++answers;
    ok = e.data<_slotProtoResponse>()->ok;
  });
  // Five letters are refused although a datakey is there, and 32 letters are refused without one.
  // Forty letters with a datakey are accepted.
  const std::pair<std::string, bool> cases[] = {
      {R"(,"sesskey":"short","datakey":"d")", false},
      {R"(,"sesskey":")" + std::string(32, 'k') + R"(")", false},
      {R"(,"sesskey":"","datakey":"")", true},
      {R"(,"sesskey":")" + std::string(40, 'k') + R"(","datakey":"d")", true},
  };
  for (const auto& [text, good] : cases) {
    keys = text;
    // Waiting for more answers than before makes the round judge its own login and not the outcome
    // left by the last one.
    const int before = answers;
    SlotRequest::getInstance()->Login();
    ASSERT_TRUE(game.until([&] { return answers > before; }, 1000));
    EXPECT_EQ(ok, good) << text;
    EXPECT_EQ(SlotRequest::getInstance()->isLogined(), good) << text;
  }
  forgetServices();
}

}  // namespace
