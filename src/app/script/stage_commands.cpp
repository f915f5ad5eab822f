// Commands that wait for what is on stage, and check what is seen and heard.
#include <cstdio>

#include "app/script/player.h"
#include "app/script/stage_view.h"
#include "engine/core/log.h"
#include "lobby/loading_scene.h"
#include "lobby/lobby_scene.h"
#include "model/game_user.h"
#include "ui/popups.h"

namespace play {
namespace {

constexpr double kTimeout = 20;  // seconds

Fault scene(Player& p, const Words& w) {
  const auto isRunning = SceneName::find(w[0]);
  if (!isRunning) return "no scene of that name";
  return p.until(isRunning, number(w, 1, kTimeout)) ? "" : "another scene runs";
}

Fault wait(Player& p, const Words& w) {
  return p.find(w[0], number(w, 1, kTimeout)) ? "" : "it is not there";
}

Fault gone(Player& p, const Words& w) {
  return p.until([&] { return !seen(w[0]); }, number(w, 1, kTimeout)) ? "" : "it is still there";
}

Fault popup(Player&, const Words& w) {
  return openPopup(w[0]) ? "" : "no scene to show it on";
}

Fault idle(Player& p, const Words& w) {
  p.idle(number(w, 0));
  return {};
}

Fault expect(Player& p, const Words& w) {
  const engine::Node* n = p.find(w[0]);
  if (!n) return "it is not there";
  const std::string text = textOf(n);
  const bool right = w[1].starts_with("~") ? text.find(w[1].substr(1)) != text.npos : text == w[1];
  return right ? "" : "it reads \"" + text + "\"";
}

Fault print(Player& p, const Words& w) {
  const engine::Node* n = p.find(w[0]);
  if (!n) return "it is not there";
  std::printf("  %s\n", describe(n).c_str());
  return {};
}

Fault sound(Player& p, const Words& w) {
  if (p.until([&] { return p.heard().contains(w[0]); }, number(w, 1, 5))) return {};
  Fault fault = "it was not played, only:";
  for (const std::string& name : p.heard()) fault += " " + name;
  return fault;
}

Fault took(Player& p, const Words& w) {
  return p.took() >= number(w, 0) && p.took() <= number(w, 1) ? "" : engine::strf("it took %.2f s", p.took());
}

uint64_t coinsShown() {
  const ParentScene* scene = running<ParentScene>();
  uint64_t coins = 0;
  for (const char c : scene && scene->getCoinText() ? scene->getCoinText()->text() : "") {
    if (c >= '0' && c <= '9') coins = coins * 10 + static_cast<uint64_t>(c - '0');
  }
  return coins;
}

Fault coins(Player& p, const Words& w) {
  const GameUser* user = GameUser::getInstance();
  p.until([&] { return coinsShown() == user->getCoin(); }, 10);
  jsonw::Document state;
  if (const Fault fault = p.control("state", {}, &state); !fault.empty()) return fault;
  const uint64_t server = jsonw::amount(state, "coin").value_or(0);
  int64_t booked = 0;
  for (const auto& entry : state["ledger"].GetObject()) booked += jsonw::GetInt64(entry.value, "coin");
  if (booked != static_cast<int64_t>(server)) return "the ledger's sum is " + std::to_string(booked);
  const uint64_t wanted = w.empty() ? server : static_cast<uint64_t>(number(w, 0));
  if (coinsShown() == wanted && user->getCoin() == wanted && server == wanted) return {};
  return "counter " + std::to_string(coinsShown()) + ", player " + std::to_string(user->getCoin()) + ", server " +
         std::to_string(server);
}

Fault allow(Player& p, const Words& w) {
  p.session().log().allow(w[0]);
  return {};
}

const SceneName kLoading{"loading", runs<LoadingScene>}, kLobby{"lobby", runs<LobbyScene>};

const Commands kStageCommands{
    {"scene NAME [SECONDS]", scene, Command::Waits}, {"wait NAME [SECONDS]", wait, Command::Waits},
    {"gone NAME [SECONDS]", gone, Command::Waits},   {"popup NAME", popup},
    {"idle SECONDS", idle, Command::Waits},          {"expect NAME TEXT", expect, Command::Looks},
    {"print NAME", print, Command::Looks},           {"sound NAME [SECONDS]", sound, Command::Looks},
    {"took MIN MAX", took, Command::Looks},          {"coins [N]", coins, Command::Looks},
    {"allow TEXT", allow, Command::Looks},
};

}  // namespace
}  // namespace play
