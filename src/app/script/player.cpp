#include "app/script/player.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <filesystem>
#include <stdexcept>
#include <thread>

#include "app/script/stage_view.h"
#include "base/sound_manager.h"
#include "engine/core/log.h"
#include "engine/io/http.h"
#include "model/game_user.h"

namespace play {
namespace {

int framesOf(double seconds) {
  return static_cast<int>(std::lround(seconds / engine::kStep));
}

std::string urlEncoded(std::string_view text) {
  std::string all;
  for (const char c : text) {
    const auto byte = static_cast<unsigned char>(c);
    all += std::isalnum(byte) ? std::string(1, c) : engine::strf("%%%02X", byte);
  }
  return all;
}

}  // namespace

Player::Player(PrivateGame& session, std::string out) : session_(session), out_(std::move(out)), dice_(session.seed()) {
  listeners_.on(SoundManager::kPlayed,
                [this](engine::Event& e) { heard_.insert(std::filesystem::path(*e.data<std::string>()).stem()); });
}

Fault Player::run(const Words& line) {
  const Command* command = Commands::find(line);
  if (!command) return "no such command";
  const Words arguments(line.begin() + std::ssize(command->name()), line.end());
  if (!command->takes(arguments.size())) return "usage: " + std::string(command->usage);
  if (command->kind == Command::Acts) heard_.clear();
  startStopwatch();
  try {
    const Fault fault = command->run(*this, arguments);
    if (command->kind != Command::Looks) took_ = static_cast<double>(engine::nowMs() - started_) / 1000;
    return fault;
  } catch (const std::invalid_argument& wrong) {
    return wrong.what();
  }
}

bool Player::until(const std::function<bool()>& done, double seconds) {
  return game().until(done, std::max(1, framesOf(seconds)));
}

void Player::idle(double seconds) {
  game().frames(framesOf(seconds));
}

engine::Node* Player::find(const std::string& name, double seconds) {
  engine::Node* n = nullptr;
  until([&] { return (n = seen(name)) != nullptr; }, seconds);
  return n;
}

std::string Player::outFile(const std::string& name) const {
  return std::filesystem::path(out_) / name;
}

Fault Player::control(std::string_view page, Query query, jsonw::Document* answer) {
  std::string url = session_.origin() + "/control/" + std::string(page);
  url += "?user=" + urlEncoded(GameUser::getInstance()->getUserId());
  for (const auto& [name, value] : query) url += "&" + std::string(name) + "=" + urlEncoded(value);
  engine::HttpReply reply;
  std::thread([&] { reply = engine::httpCall({.url = url}); }).join();
  jsonw::Document own;
  jsonw::Document& json = answer ? *answer : own;
  jsonw::parse(json, reply.body);
  if (reply.status == 200) return {};
  const std::string why = jsonw::GetString(json, "error");
  return why.empty() ? "the server does not listen" : why;
}

}  // namespace play
