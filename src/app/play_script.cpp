#include "app/play_script.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "app/player.h"
#include "app/quillora_app.h"
#include "app/server_process.h"
#include "app/stage_view.h"
#include "base/config.h"
#include "engine/files.h"

namespace {

namespace fs = std::filesystem;

// Words with blanks stand in quotes; '#' at a word's beginning starts a comment.
play::Player::Words wordsOf(const std::string& line) {
  play::Player::Words words;
  for (size_t i = 0; i < line.size();) {
    if (std::isspace(static_cast<unsigned char>(line[i]))) {
      ++i;
      continue;
    }
    if (line[i] == '#') break;
    const bool quoted = line[i] == '"';
    const size_t from = quoted ? i + 1 : i;
    size_t to = quoted ? line.find('"', from) : line.find_first_of(" \t\r", from);
    if (to == line.npos) to = line.size();
    words.push_back(line.substr(from, to - from));
    i = to + 1;
  }
  return words;
}

// A port that nobody uses now.
int freePort() {
  sockaddr_in at{};
  at.sin_family = AF_INET;
  at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof at;
  const int link = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  bind(link, reinterpret_cast<sockaddr*>(&at), size);
  getsockname(link, reinterpret_cast<sockaddr*>(&at), &size);
  close(link);
  return ntohs(at.sin_port);
}

// The shipped settings with ports, database and seed of their own. Returns the web address.
std::string writeSettings(const std::string& file, const std::string& folder, uint32_t seed) {
  jsonw::Document d;
  jsonw::parse(d, engine::files().read(findShipped("config/loopback.json")).value_or(""));
  auto& a = d.GetAllocator();
  const std::string origin = engine::strf("http://127.0.0.1:%d", freePort());
  const int port = freePort();
  jsonw::Value ports(rapidjson::kArrayType);
  for (int i = 0; i < 3; ++i) ports.PushBack(port, a);
  d["web"]["origin"].SetString(origin, a);
  d["content"]["origin"].SetString(origin, a);
  d["socket"]["ports"] = ports;
  d["server"]["database"].SetString(folder + "server.db", a);
  d["server"]["seed"] = seed;
  engine::files().write(file, jsonw::toJsonString(d), 0600);
  return origin;
}

class Folder {
 public:
  Folder() {
    std::string name = fs::temp_directory_path() / "quillora-XXXXXX";
    path_ = mkdtemp(name.data()) ? name + "/" : "";
  }
  ~Folder() {
    std::error_code none;
    if (!path_.empty()) fs::remove_all(path_, none);
  }
  Folder(const Folder&) = delete;
  Folder& operator=(const Folder&) = delete;
  const std::string& path() const { return path_; }

 private:
  std::string path_;
};

int playLines(std::istream& script, play::Player& player, const std::string& name) {
  std::string line;
  for (int number = 1; std::getline(script, line); ++number) {
    const play::Player::Words words = wordsOf(line);
    if (words.empty()) continue;
    std::printf("%s\n", line.c_str());
    std::fflush(stdout);
    const std::string fault = player.run(words);
    if (fault.empty()) continue;
    const std::string picture = fs::path(name).stem().string() + "-failed.png";
    player.shot(picture);
    std::printf("line %d failed: %s. See %s. On stage, front to back:\n ", number, fault.c_str(), picture.c_str());
    size_t shown = 0;
    for (const std::string& n : play::namesOnStage()) {
      if (++shown <= 60) std::printf(" %s", n.c_str());
    }
    std::printf("\n");
    return 1;
  }
  return 0;
}

}  // namespace

int playScript(const PlayOptions& options) {
  std::ifstream script(options.script);
  if (!script) {
    std::printf("%s cannot be read\n", options.script.c_str());
    return 1;
  }
  const Folder folder;
  const std::string settings = folder.path() + "settings.json";
  const std::string origin = writeSettings(settings, folder.path(), options.seed);
  loadConfig(settings);
  ServerProcess server(settings, options.out + "/server.log");
  if (!server.start()) {
    std::printf("the game server does not start, see server.log\n");
    return 1;
  }
  engine::AppConfig config;
  config.assets = findShipped("build/assets");
  config.writable = folder.path() + "player/";
  config.seed = options.seed;
  if (options.tall) config.window = {1106, 830};
  QuilloraApp app;
  engine::Headless game(app, config);
  if (!game.launched()) {
    std::printf("the game does not start\n");
    return 1;
  }
  play::Player player(game, server, origin, options.out);
  return playLines(script, player, options.script);
}
