#include "app/player.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdlib>
#include <thread>

#include "app/stage_view.h"
#include "base/numbers.h"
#include "engine/app/stage.h"
#include "engine/io/files.h"
#include "engine/io/http.h"
#include "engine/widgets/widgets.h"
#include "lobby/loading_scene.h"
#include "lobby/lobby_scene.h"
#include "model/game_user.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/room/slot_loading_scene.h"
#include "slot/core/room/slot_scene.h"
#include "ui/scene_resource.h"

namespace play {
namespace {

double seconds(const Player::Words& w, size_t at, double otherwise) {
  return at < w.size() ? std::strtod(w[at].c_str(), nullptr) : otherwise;
}

template <class Scene>
Scene* running() {
  return dynamic_cast<Scene*>(SceneResource::getInstance()->getCurrentScene());
}

struct SceneName {
  std::string_view name;
  bool (*runs)();
};
const SceneName kScenes[] = {
    {"loading", [] { return running<LoadingScene>() != nullptr; }},
    {"lobby", [] { return running<LobbyScene>() != nullptr; }},
    {"entering", [] { return running<SlotLoadingScene>() != nullptr; }},
    {"room", [] { return running<SlotScene>() != nullptr; }},
};

// Buttons that end what keeps the player from playing: popups that only wait for a tap, and spins that start alone.
constexpr std::string_view kClosers[] = {"closeBtn",   "btnClose",      "close",      "close_button", "collectBtn",
                                         "btnCollect", "btnClaim",      "btnOk",      "okBtn",        "btnNo",
                                         "noBtn",      "spinBtnNotice", "autoStopBtn"};

// The front-most of them; the others may lie below it.
engine::Node* waitingButton() {
  for (const std::string& name : namesOnStage()) {
    if (std::find(std::begin(kClosers), std::end(kClosers), name) == std::end(kClosers)) continue;
    engine::Node* n = seen(name);
    const auto* button = dynamic_cast<engine::Widget*>(n);
    if (button && button->enabled()) return n;
  }
  return nullptr;
}

bool readyToSpin() {
  const SlotScene* room = running<SlotScene>();
  const auto* button = dynamic_cast<engine::Widget*>(seen("spinBtn"));
  return room && room->getSpinButtonState() == SlotScene::SPIN_BUTTON_SPIN && button && button->enabled();
}

std::string inAddress(std::string_view text) {
  std::string all;
  for (const char c : text) {
    const auto byte = static_cast<unsigned char>(c);
    all += std::isalnum(byte) ? std::string(1, c) : engine::strf("%%%02X", byte);
  }
  return all;
}

uint64_t digitsOf(std::string_view text) {
  uint64_t n = 0;
  for (const char c : text) {
    if (c >= '0' && c <= '9') n = n * 10 + static_cast<uint64_t>(c - '0');
  }
  return n;
}

}  // namespace

const std::map<std::string, Player::Row, std::less<>>& Player::commands() {
  static const std::map<std::string, Row, std::less<>> all = {
      {"scene", {&Player::scene, 1, 2, "scene NAME [s]"}},
      {"wait", {&Player::wait, 1, 2, "wait NAME [s]"}},
      {"gone", {&Player::gone, 1, 2, "gone NAME [s]"}},
      {"tap", {&Player::tap, 1, 1, "tap NAME"}},
      {"drag", {&Player::drag, 3, 3, "drag NAME DX DY"}},
      {"back", {&Player::back, 0, 0, "back"}},
      {"restart", {&Player::restart, 0, 0, "restart"}},
      {"slot", {&Player::slot, 1, 1, "slot KIND"}},
      {"spin", {&Player::spin, 0, 1, "spin [RESULT]"}},
      {"expect", {&Player::expect, 2, 2, "expect NAME TEXT"}},
      {"coins", {&Player::coins, 0, 1, "coins [N]"}},
      {"idle", {&Player::idle, 1, 1, "idle s"}},
      {"server", {&Player::serverFault, 1, 3, "server FAULT"}},
      {"shot", {&Player::picture, 1, 1, "shot FILE"}},
      {"print", {&Player::print, 1, 1, "print NAME"}},
      {"away", {&Player::away, 1, 1, "away s"}},
      {"type", {&Player::type, 1, 1, "type TEXT"}},
  };
  return all;
}

Player::Player(PrivateGame& sitting, std::string out) : sitting_(sitting), out_(std::move(out)) {}

std::string Player::run(const Words& line) {
  const auto row = commands().find(line.front());
  if (row == commands().end()) return "no such command";
  const Words words(line.begin() + 1, line.end());
  if (words.size() < row->second.least || words.size() > row->second.most) {
    return std::string("usage: ") + row->second.usage;
  }
  return (this->*row->second.run)(words);
}

bool Player::until(const std::function<bool()>& done, double s) {
  return game().until(done, std::max(1, static_cast<int>(std::lround(s * 60))));
}

engine::Node* Player::find(const std::string& name, double s) {
  engine::Node* n = nullptr;
  until([&] { return (n = seen(name)) != nullptr; }, s);
  return n;
}

// ---- What is on stage

std::string Player::scene(const Words& w) {
  for (const SceneName& s : kScenes) {
    if (s.name == w[0]) return until(s.runs, seconds(w, 1, 20)) ? "" : "another scene runs";
  }
  return "no scene of that name";
}

std::string Player::wait(const Words& w) {
  return find(w[0], seconds(w, 1, 20)) ? "" : "it is not there";
}

std::string Player::gone(const Words& w) {
  return until([&] { return !seen(w[0]); }, seconds(w, 1, 20)) ? "" : "it is still there";
}

std::string Player::expect(const Words& w) {
  engine::Node* n = find(w[0]);
  if (!n) return "it is not there";
  const std::string text = textOf(n);
  const bool right = w[1].starts_with("~") ? text.find(w[1].substr(1)) != text.npos : text == w[1];
  return right ? "" : "it reads \"" + text + "\"";
}

std::string Player::print(const Words& w) {
  const engine::Node* n = find(w[0]);
  if (!n) return "it is not there";
  std::printf("  %s\n", describe(n).c_str());
  return {};
}

std::string Player::picture(const Words& w) {
  const std::string file = w[0].starts_with("/") ? w[0] : out_ + "/" + w[0];
  return game().shot(file) ? "" : "the picture cannot be written";
}

void Player::shot(const std::string& file) {
  picture({file});
}

// ---- The finger

std::string Player::tap(const Words& w) {
  engine::Node* n = find(w[0]);
  if (!n) return "it is not there";
  game().tap(n);
  game().frames(1);
  return {};
}

std::string Player::drag(const Words& w) {
  const engine::Node* n = find(w[0]);
  if (!n) return "it is not there";
  const engine::Rect box = n->worldBox();
  const engine::Vec2 from{box.x + box.w / 2, box.y + box.h / 2};
  game().drag(from, from + engine::Vec2{static_cast<float>(seconds(w, 1, 0)), static_cast<float>(seconds(w, 2, 0))},
              20);
  return {};
}

std::string Player::type(const Words& w) {
  engine::TextField::typed(w[0]);
  game().frames(1);
  return {};
}

std::string Player::back(const Words&) {
  game().key(engine::Key::Back);
  game().frames(1);
  return {};
}

std::string Player::idle(const Words& w) {
  game().frames(static_cast<int>(std::lround(seconds(w, 0, 0) * 60)));
  return {};
}

std::string Player::away(const Words& w) {
  sitting_.away(static_cast<float>(seconds(w, 0, 0)));
  return {};
}

std::string Player::restart(const Words&) {
  return sitting_.restart() ? "" : sitting_.fault();
}

// ---- The casino

std::string Player::slot(const Words& w) {
  if (!running<LobbyScene>()) return "the lobby is not open";
  const int kind = scanNumber<int>(w[0]).value_or(-1);
  engine::Node* tile = nullptr;
  do {  // the lobby may still have something to tell
    if (!untilFree([] { return true; }, 60)) return "something covers the lobby";
    until([&] { return !running<LobbyScene>() || (tile = running<LobbyScene>()->showMachine(kind)); }, 5);
    if (!tile) return "the lobby has no such machine";
    game().frames(30);
  } while (waitingButton());
  game().tap(tile);
  game().frames(1);
  return {};
}

bool Player::untilFree(const std::function<bool()>& ready, double s) {
  int frame = 0;
  return until(
      [&] {
        engine::Node* closer = waitingButton();
        if (closer && ++frame % 60 == 0) game().tap(closer);
        return !closer && ready();
      },
      s);
}

std::string Player::spin(const Words& w) {
  constexpr double kLongest = 1800;  // a long series of free spins
  if (!running<SlotScene>()) return "no machine is open";
  if (!untilFree(readyToSpin, kLongest)) return "the machine is not ready";
  if (!w.empty() && !serverFault({"next", w[0]}).empty()) return "the server does not listen";
  // A room that has just opened may still be busy with itself.
  for (int tries = 0; readyToSpin(); ++tries) {
    if (tries == 5) return "the spin button does nothing";
    game().tap(seen("spinBtn"));
    until([] { return !readyToSpin(); }, 1);
  }
  return untilFree(readyToSpin, kLongest) ? "" : "the spin does not end";
}

std::string Player::coins(const Words& w) {
  const auto shown = [] {
    ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
    return scene && scene->getCoinText() ? digitsOf(scene->getCoinText()->text()) : 0;
  };
  const GameUser* user = GameUser::getInstance();
  until([&] { return shown() == user->getCoin(); }, 10);
  jsonw::Document state;
  jsonw::parse(state, control("state?user=" + user->getUserId()));
  const uint64_t server = jsonw::amount(state, "coin").value_or(0);
  const uint64_t wanted = w.empty() ? server : scanNumber<uint64_t>(w[0]).value_or(0);
  if (shown() == wanted && user->getCoin() == wanted && server == wanted) return {};
  return engine::strf("counter %llu, player %llu, server %llu", static_cast<unsigned long long>(shown()),
                      static_cast<unsigned long long>(user->getCoin()), static_cast<unsigned long long>(server));
}

// ---- The server's plug

std::string Player::control(const std::string& path) {
  engine::HttpReply reply;
  std::thread([&] { reply = engine::httpCall({.url = sitting_.origin() + "/control/" + path}); }).join();
  return reply.status == 200 ? reply.body : "";
}

std::string Player::serverFault(const Words& w) {
  const std::string& what = w[0];
  const std::string second = w.size() > 1 ? w[1] : "", third = w.size() > 2 ? w[2] : "";
  if (what == "kill") return sitting_.server().kill(), "";
  if (what == "down") return sitting_.server().end(), "";
  if (what == "up") {
    if (sitting_.server().running()) return control("fault?kind=none").empty() ? "the server does not listen" : "";
    return sitting_.server().start() ? "" : "the server does not start";
  }
  const std::string user = "user=" + GameUser::getInstance()->getUserId();
  std::string order;
  if (what == "next") order = "next?" + user + "&script=" + second;  // the result of the next spin
  if (what == "purse") order = "set?" + user + "&coin=" + second;
  if (what == "later") order = "clock?add=" + second;  // bonuses and vaults come nearer
  if (what == "gems") order = "set?" + user + "&gem=" + second;
  if (what == "gift") order = "gift?" + user + "&pay=" + second + "&title=" + inAddress(third);
  if (!order.empty()) return control(order).empty() ? "the server does not listen" : "";
  std::string fault;
  if (what == "cut") fault = "kind=cut";
  if (what == "late") fault = engine::strf("kind=late&ms=%.0f", seconds(w, 1, 1) * 1000);
  if (what == "status") fault = "kind=status&status=" + second + "&path=" + third;
  if (what == "fault") fault = "kind=" + second + "&path=" + third;
  if (what == "nonsense") fault = "kind=badjson&path=" + second;
  if (what == "elsewhere") fault = "kind=duplicate&path=60006";  // what the machines ask
  if (fault.empty()) return "no such fault";
  return control("fault?" + fault).empty() ? "the server does not listen" : "";
}

}  // namespace play
