#pragma once

// The game without screens, turned by hand, against a real server on free ports: what a player's session is made of.
#include <map>
#include <optional>
#include <set>
#include <thread>

#include "base/game_setting.h"
#include "base/system_util.h"
#include "engine/core/log.h"
#include "model/game_user.h"
#include "model/lobby_model.h"
#include "model/one_signal_push_manager.h"
#include "net/game_socket.h"
#include "net/game_web.h"
#include "platform/stand_ins.h"
#include "session/facebook/fb_api.h"
#include "session/facebook/friend_manager.h"
#include "session/game_protocol.h"
#include "session/login_protocol.h"
#include "session/request_manager.h"
#include "session/slot_request.h"
#include "tests/engine/headless_fixture.h"
#include "tests/paths.h"
#include "tests/server/small_world.h"
#include "tests/session/one_person.h"

// The committed settings, but for the ports.
inline void useServers(const std::string& folder, int web, int game) {
  std::string text = engine::files().read(sourceDir() + "/config/loopback.json").value_or("");
  // In two rounds: a free port may hold the digits of a committed one.
  for (const auto& [old, now] : {std::pair<std::string, std::string>{"8080", "<web>"},
                                 {"8443", "<game>"},
                                 {"<web>", std::to_string(web)},
                                 {"<game>", std::to_string(game)}}) {
    for (size_t at; (at = text.find(old)) != text.npos;) text.replace(at, old.size(), now);
  }
  std::ofstream(folder + "/client.json") << text;
  loadConfig(folder + "/client.json");
}

// What is in memory is gone, the player's folder stays.
inline void forgetServices() {
  LoginProtocol::destroyInstance();
  FriendManager::destroyInstance();
  FBApi::destroyInstance();
  SlotRequest::destroyInstance();
  RequestManager::destroyInstance();
  GameProtocol::destroyInstance();
  GameSocket::destroyInstance();
  GameWeb::destroyInstance();
  platform::services().social = platform::makeSocial();
  LobbyModel::destoryInstance();
  GameUser::destroyInstance();
  GameSetting::destroyInstance();
  SystemUtil::destroyInstance();
}

// Everything that the login reports, as "100/4/" or "-1/4/why".
inline std::string signIn(engine::Headless& game, bool facebook = false) {
  std::string reports;
  bool over = false;
  LoginProtocol::getInstance()->login(
      facebook, [&](float percent, LoginProtocol::WebLoginState state, const char* message) {
        reports += engine::strf("%s%d/%d/%s", reports.empty() ? "" : " ", static_cast<int>(percent), state,
                                message ? message : "");
        over = percent < 0 || percent >= 100;
      });
  game.until([&] { return over; }, 3600);
  return reports;
}

// Whatever a test does, neither log ever tells a secret.
class LoopbackGame : public testing::Test {
 protected:
  LoopbackGame() {
    engine::watchLog([](void* log, const std::string& line) { *static_cast<std::string*>(log) += line + "\n"; }, &log_);
    server::Setup setup = world.setup();
    setup.config = &settings_;
    server_.emplace(setup);
    host_.emplace(*server_, std::vector{0}, std::vector{0});
    useServers(world.folder, host_->webPort(), host_->gamePort());
    thread_ = std::thread([this] { host_->run(); });
    game_.emplace(app_, engine::AppConfig{.assets = assetsDir(), .writable = world.folder + "/", .seed = 1});
    for (const char* name :
         {"Slot::Retry", "Slot::Failed", "Slot::HTTP:Auth", "RequestManager::Login::Success",
          "RequestManager::Login::ChangePW", "RequestManager::Socket::Error", "DuplicationUserEvent", "PingEvent"}) {
      listeners_.on(name, [this, name](engine::Event&) { ++heard[name]; });
    }
    listeners_.on("RequestManager::Login::Success", [this](engine::Event&) { secret(player().getSessionId()); });
    const Config& c = Config::config();
    for (const std::string& key : {base::toHex(c.socket.key), base::toHex(c.socket.iv), base::toHex(c.data.key),
                                   c.web.key, c.reward.word, SystemUtil::getInstance()->getUid()}) {
      secret(key);
    }
  }
  ~LoopbackGame() override {
    forgetServices();
    game_.reset();
    host_->stop();
    thread_.join();
    engine::watchLog(nullptr, nullptr);
    for (const std::string& log : {log_, world.log()}) {
      for (const std::string& s : secrets_) EXPECT_EQ(log.find(s), log.npos) << s << " in " << log;
    }
  }
  void secret(const std::string& text) {
    EXPECT_GT(text.size(), 5u) << "too short to be told from other words";
    secrets_.insert(text);
  }

  bool until(const std::function<bool()>& done, float seconds = 60) {
    return game_->until(done, static_cast<int>(seconds * 60));
  }
  void wait(float seconds) { game_->frames(static_cast<int>(seconds * 60)); }

  std::string signIn(bool facebook = false) {
    const std::string reports = ::signIn(*game_, facebook);
    if (player().isValid()) secret(player().getPassword());
    return reports;
  }
  bool connect() {
    const int before = heard["RequestManager::Login::Success"];
    return RequestManager::getInstance()->login() &&
           until([&] { return heard["RequestManager::Login::Success"] > before; });
  }
  // Asks, and hands the answer to `read` as its screen would. False: not exactly one event, or a failed answer.
  bool ask(const std::string& event, const std::function<bool()>& question,
           const std::function<bool(jsonw::From)>& read) {
    int events = 0;
    bool good = false;
    engine::Listeners screen;
    screen.on(event, [&](engine::Event& e) {
      const auto* answer = e.data<jsonw::Document>();
      ++events;
      good = !GameWeb::isHttpError(answer) && read(answer);
    });
    EXPECT_TRUE(question()) << event;
    until([&] { return events > 0; });
    wait(0.1f);
    EXPECT_EQ(events, 1) << event;
    return good;
  }

  jsonw::Document control(const std::string& what) {
    httplib::Client client("127.0.0.1", host_->webPort());
    const auto answer = client.Get("/control/" + what);
    EXPECT_TRUE(answer && answer->status == 200) << what;
    return parsed(answer ? answer->body : "");
  }
  void fault(const std::string& what) { control("fault?kind=" + what); }

  static LoginProtocol& login() { return *LoginProtocol::getInstance(); }
  static GameUser& player() { return *GameUser::getInstance(); }

  SmallWorld world;
  std::map<std::string, int> heard;

 private:
  std::string log_;
  std::set<std::string> secrets_;
  Config settings_ = world.config;  // the game reads another file
  std::optional<server::GameServer> server_;
  std::optional<server::Host> host_;
  std::thread thread_;
  engine::EmptySceneApp app_;
  std::optional<engine::Headless> game_;
  engine::Listeners listeners_;
};
