#include "app/script/private_game.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "base/config.h"
#include "base/json.h"
#include "engine/core/log.h"
#include "engine/io/files.h"

namespace play {
namespace {

namespace fs = std::filesystem;

// The shipped settings with ports, database and seed of their own. Returns the web address.
std::string writeSettings(const std::string& file, const std::string& folder, uint32_t seed, int webPort, int port) {
  jsonw::Document d;
  std::stringstream shipped;
  shipped << std::ifstream(findShipped("config/loopback.json")).rdbuf();
  if (!jsonw::parse(d, shipped.str()) || !d.IsObject()) return {};
  auto& a = d.GetAllocator();
  const std::string origin = engine::strf("http://127.0.0.1:%d", webPort);
  jsonw::Value ports(rapidjson::kArrayType);
  for (int i = 0; i < 3; ++i) ports.PushBack(port, a);
  d["web"]["origin"].SetString(origin, a);
  d["content"]["origin"].SetString(origin, a);
  d["socket"]["ports"] = ports;
  d["server"]["database"].SetString(folder + "server.db", a);
  d["server"]["seed"] = seed;
  d["server"]["control"] = true;
  engine::files().write(file, jsonw::toJsonString(d), 0600);
  return origin;
}

std::string optionFor(const Words& with) {
  std::string option = "--with=";
  for (const std::string& name : with) option += name + ",";
  return option;
}

std::string newFolder() {
  std::string name = fs::temp_directory_path() / "quillora-XXXXXX";
  return mkdtemp(name.data()) ? name + "/" : "";
}

}  // namespace

ReservedPort::ReservedPort() : socket_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  const int on = 1;
  setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  sockaddr_in at{};
  at.sin_family = AF_INET;
  at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof at;
  bind(socket_, reinterpret_cast<sockaddr*>(&at), size);
  getsockname(socket_, reinterpret_cast<sockaddr*>(&at), &size);
  number_ = ntohs(at.sin_port);
}

ReservedPort::~ReservedPort() {
  close(socket_);
}

PrivateGame::PrivateGame(uint32_t seed, bool tall, const std::string& out, const Words& with)
    : folder_(newFolder()),
      origin_(writeSettings(folder_ + "settings.json", folder_, seed, webPort_.number(), gamePort_.number())),
      serverOption_(optionFor(with)),
      log_(out + "/server.log"),
      server_(folder_ + "settings.json", out + "/server.log", serverOption_) {
  loadConfig(folder_ + "settings.json");
  config_.assets = findShipped("build/assets");
  config_.writable = folder_ + "player/";
  config_.seed = seed;
  if (tall) config_.window = {1106, 830};
  if (folder_.empty() || origin_.empty())
    fault_ = "no folder or no settings for a game";
  else if (!server_.start())
    fault_ = "the game server does not start, see server.log";
  else
    restart();
}

PrivateGame::~PrivateGame() {
  game_.reset();
  app_.reset();
  server_.end();
  std::error_code none;
  if (!folder_.empty()) fs::remove_all(folder_, none);
}

void PrivateGame::away(float seconds) {
  app_->background();
  game_->skip(seconds);
  app_->foreground();
}

bool PrivateGame::restart() {
  game_.reset();
  app_.reset();
  app_ = std::make_unique<QuilloraApp>();
  game_ = std::make_unique<engine::Headless>(*app_, config_);
  fault_ = game_->launched() ? "" : "the game does not start";
  return fault_.empty();
}

}  // namespace play
