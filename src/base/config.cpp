#include "base/config.h"

#include <rapidjson/document.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>
#include <optional>

#include "base/cipher.h"
#include "base/loopback_ports.h"
#include "engine/io/files.h"

namespace fs = std::filesystem;

namespace {

[[noreturn]] void stop(const std::string& file, std::string_view what) {
  std::fprintf(stderr, "%s: %.*s is missing or unusable\n", file.c_str(), static_cast<int>(what.size()), what.data());
  std::exit(1);
}

// One overload per kind of member; false refuses the value.
bool take(const rapidjson::Value& v, std::string& out) {
  if (!v.IsString()) return false;
  out.assign(v.GetString(), v.GetStringLength());
  return true;
}
bool take(const rapidjson::Value& v, bool& out) {
  if (!v.IsBool()) return false;
  out = v.GetBool();
  return true;
}
bool take(const rapidjson::Value& v, int& out) {
  if (!v.IsInt()) return false;
  out = v.GetInt();
  return true;
}
bool take(const rapidjson::Value& v, uint32_t& out) {
  if (!v.IsUint()) return false;
  out = v.GetUint();
  return true;
}
bool take(const rapidjson::Value& v, int64_t& out) {
  if (!v.IsInt64()) return false;
  out = v.GetInt64();
  return true;
}
bool take(const rapidjson::Value& v, uint64_t& out) {
  if (!v.IsUint64()) return false;
  out = v.GetUint64();
  return true;
}
bool take(const rapidjson::Value& v, std::array<int, 3>& out) {
  if (!v.IsArray() || v.Size() != out.size()) return false;
  for (rapidjson::SizeType i = 0; i < v.Size(); ++i) {
    if (!take(v[i], out[i]) || out[i] < 1 || out[i] > 65535) return false;
  }
  return true;
}

class Reader {
 public:
  explicit Reader(std::string file) : file_(std::move(file)) {
    std::ifstream in(file_, std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(in), {}};
    if (!in || !engine::parseRelaxed(root_, text, file_) || !root_.IsObject()) stop(file_, "the file");
  }

  template <class T>
  void read(std::string_view path, T& out, bool needed = true) const {
    const rapidjson::Value* at = &root_;
    for (std::string_view rest = path; !rest.empty();) {
      const std::string name(rest.substr(0, rest.find('.')));
      rest.remove_prefix(std::min(rest.size(), name.size() + 1));
      const auto member = at->IsObject() ? at->FindMember(name) : rapidjson::Value::ConstMemberIterator();
      if (!at->IsObject() || member == at->MemberEnd()) return needed ? stop(file_, path) : void();
      at = &member->value;
    }
    if (!take(*at, out)) stop(file_, path);
  }

  // 16 bytes, written as hex.
  void readKey(std::string_view path, std::string& out) const {
    std::string hex;
    read(path, hex);
    const auto bytes = base::fromHex(hex);
    if (!bytes || bytes->size() != 16) stop(file_, path);
    out = *bytes;
  }

  // Plain HTTP never leaves this machine.
  void readOrigin(std::string_view path, std::string& out) const {
    read(path, out);
    bool good = out.starts_with("https://");
    for (const std::string_view host : {"http://127.0.0.1", "http://localhost"}) {
      good |= out.starts_with(host) && (out.size() == host.size() || out[host.size()] == ':');
    }
    if (!good || out.find('@') != std::string::npos) stop(file_, path);
  }

 private:
  std::string file_;
  rapidjson::Document root_;
};

std::unique_ptr<Config> readFile(const std::string& path) {
  auto c = std::make_unique<Config>();
  const Reader r(path);
  r.readOrigin("web.origin", c->web.origin);
  r.read("web.key", c->web.key);
  r.readOrigin("content.origin", c->content.origin);
  r.read("socket.hosts", c->socket.hosts);
  r.read("socket.ports", c->socket.ports);
  r.readKey("socket.key", c->socket.key);
  r.readKey("socket.iv", c->socket.iv);
  r.readKey("data.key", c->data.key);
  r.readKey("data.iv", c->data.iv);
  r.read("reward.word", c->reward.word);
  r.read("store.key", c->store.key);
  r.readOrigin("ads.origin", c->ads.origin);
  r.read("ads.gameId", c->ads.gameId);
  r.read("social.graph", c->social.graph);
  r.read("social.profile", c->social.profile);
  r.read("social.canvas", c->social.canvas);
  r.read("social.community", c->social.community, false);
  r.read("server.database", c->server.database);
  r.read("server.seed", c->server.seed);
  r.read("server.control", c->server.control);
  r.read("server.newAccount.coin", c->server.newAccount.coin);
  r.read("server.newAccount.gem", c->server.newAccount.gem);
  r.read("server.newAccount.level", c->server.newAccount.level);
  r.read("server.newAccount.vip_class", c->server.newAccount.vipClass);
  r.read("server.assets", c->server.assets);
  r.read("server.archives", c->server.archives);
  return c;
}

std::unique_ptr<Config> readUsual() {
  const char* named = std::getenv("GAME_CONFIG");
  if (named && *named) return readFile(named);
  const std::string usual = "config/loopback.json", found = findShipped(usual);
  return readFile(found.empty() ? usual : found);
}

std::unique_ptr<Config>& current() {
  static std::unique_ptr<Config> config;
  return config;
}

}  // namespace

const Config& Config::config() {
  static const bool first = [] {  // workers may ask first, and at once
    if (!current()) current() = readUsual();
    return true;
  }();
  static_cast<void>(first);
  return *current();
}

const Config& loadConfig(const std::string& path) {
  current() = readFile(path);
  return *current();
}

void useLoopbackPorts(int web, int game) {
  Config::config();
  Config& c = *current();
  c.web.origin = c.content.origin = "http://127.0.0.1:" + std::to_string(web);
  c.socket.ports.fill(game);
}

std::string findShipped(std::string_view relative) {
  std::error_code none;
  if (fs::exists(relative, none)) return fs::absolute(relative);
  fs::path folder = fs::read_symlink("/proc/self/exe", none).parent_path();
  for (; folder.has_relative_path(); folder = folder.parent_path()) {
    if (fs::exists(folder / relative, none)) return folder / relative;
  }
  return {};
}
