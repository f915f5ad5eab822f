#pragma once

// A whole server in a folder of its own: the game's tables, four small machines, a clock to turn and free ports.
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <thread>

#include "server/wire/host.h"
#include "tests/paths.h"
#include "tests/server/player.h"

constexpr int kSocketMachine = 8, kHttpMachine = 9, kChoosingMachine = 10, kComing = 11;

class SmallWorld {
 public:
  SmallWorld() : config(loadConfig(sourceDir() + "/config/loopback.json")) {
    config.server.control = true;
    const std::filesystem::path memory = "/dev/shm";  // no waiting for a disk
    const bool there = std::filesystem::is_directory(memory);
    std::string name = ((there ? memory : std::filesystem::temp_directory_path()) / "server-XXXXXX").string();
    folder = mkdtemp(name.data());
    for (const char* sub : {"assets/data", "assets/demo", "assets/choosing", "home/server", "home/machines/demo",
                            "home/machines/choosing", "archives"}) {
      std::filesystem::create_directories(folder + "/" + sub);
    }
    for (const char* file : {"data/vip.json", "data/level.json", "data/prizes.json", "itemInfo.json"}) {
      std::filesystem::copy_file(sourceDir() + "/assets/" + file, folder + "/assets/" + file);
    }
    std::filesystem::copy(sourceDir() + "/server/rules", folder + "/home/server/rules");
    write("assets/data/lobby.json", R"({"slots":[
      {"kind":8,"name":"Demo One","path":"demo","permanent":true,"release":1.0},
      {"kind":9,"name":"Demo Two","path":"demo","permanent":true,"release":1.0,"http":true},
      {"kind":10,"name":"Demo Three","path":"choosing","permanent":true,"release":1.0},
      {"kind":11,"name":"Demo Four","path":"coming","permanent":true,"release":1.0}],"videopoker":{"kind":1}})");
    write("assets/demo/model.json", model("false"));
    write("assets/choosing/model.json", model("true"));
    for (const char* path : {"demo", "choosing"}) write("home/machines/" + std::string(path) + "/odds.json", kRules);
  }
  ~SmallWorld() { std::filesystem::remove_all(folder); }
  SmallWorld(const SmallWorld&) = delete;

  void write(const std::string& file, const std::string& text) const { std::ofstream(folder + "/" + file) << text; }

  server::Setup setup() {
    server::Setup s;
    s.config = &config;
    s.database = folder + "/server.db";
    s.assets = folder + "/assets";
    s.home = folder + "/home";
    s.archives = folder + "/archives";
    s.now = [this] { return now.load(); };
    s.seed = seed;
    s.log = [this](const std::string& line) {
      const std::lock_guard hold(lock_);
      log_ += line + "\n";
    };
    return s;
  }
  std::string log() {
    const std::lock_guard hold(lock_);
    return log_;
  }

  Config config;
  std::string folder;
  std::atomic<int64_t> now = 1700000000;
  uint64_t seed = 7;

 private:
  static std::string model(const std::string& request) {
    return R"({"slotName":"Demo","kind":8,"version":1.0,"release":1.0,"reelCount":5,"rowCount":3,
      "symbol":{"plist":["symbols"],"list":["s01","s02","s03","s04","s05","s06","s07","s08"],"wild":[64],"scatter":[128]},
      "reel":{"ui":["reel0","reel1","reel2","reel3","reel4"],
        "reelArray":[[1,2,4,8,16,32,64,128],[2,4,8,16,32,64,128,1],[4,8,16,32,64,128,1,2],[8,16,32,64,1,2,4],[16,32,64,1,2,4,8]]},
      "progressive":{"ui":[["jp0"],["jp1"]],"betchange":["p0","p1"],"spin":[0]},
      "freespin":{"request":)" +
           request + R"(,"notice":{"layer":"freeSpinNotice","buttons":["spinBtn"]},"extra":{"layer":"freeSpinExtra"}},
      "congratulation":{"layer":"congratulation","coinText":["coinText"]},"bigwin":{"layer":"bigWin","coinText":["coinText"]},
      "payLine":{"layer":"payLineLayer","type":"rect"}})";
  }
  static constexpr const char* kRules = R"({"lines":[[5,6,7,8,9],[0,1,2,3,4],[10,11,12,13,14]],
    "linebet":[10,25,50,100,250,500,1000],"rows":[0,2],
    "pay":{"1":[0,0,5,10,25],"32":[0,0,10,40,150],"64":[0,0,20,100,500]},
    "scatter":{"pay":[0,0,2],"free":[0,0,5],"line":-1},
    "jackpots":[{"start":100000,"rate":0.005},{"start":500000,"rate":0.01}],
    "mechanics":[{"use":"jackpot","oddsRiseTo":3000,"shows":64}]})";

  std::mutex lock_;
  std::string log_;
};

// The server of a small world, listening in a thread of its own.
class Listening {
 public:
  explicit Listening(SmallWorld& w)
      : server(w.setup()), host(server, {0}, {0}), config_(w.config), thread_([this] { host.run(); }) {}
  ~Listening() {
    host.stop();
    thread_.join();
  }
  Player player(const std::string& device) const { return {config_, host.webPort(), host.gamePort(), device}; }

  server::GameServer server;  // only while no player speaks
  server::Host host;

 private:
  const Config& config_;
  std::thread thread_;
};

// The same in a process of its own, to be killed or crowded. No other thread may run when it starts.
class ServerProcess {
 public:
  explicit ServerProcess(SmallWorld& world, rlim_t mostFiles = 0) : config_(world.config) {
    int ends[2];
    if (pipe(ends) != 0) std::abort();
    process_ = fork();
    if (process_ == 0) {
      const rlimit files{mostFiles, mostFiles};
      if (mostFiles > 0) setrlimit(RLIMIT_NOFILE, &files);
      server::GameServer game(world.setup());
      server::Host host(game, {0}, {0});
      const int ports[] = {host.webPort(), host.gamePort()};
      if (write(ends[1], ports, sizeof ports) > 0) host.run();
      _exit(0);
    }
    close(ends[1]);
    if (read(ends[0], ports_, sizeof ports_) != sizeof ports_) std::abort();
    close(ends[0]);
  }
  ~ServerProcess() {
    kill();
    waitpid(process_, nullptr, 0);
  }
  ServerProcess(const ServerProcess&) = delete;

  void kill() const { ::kill(process_, SIGKILL); }
  int64_t mostMegabytes() const {  // of memory, at any time so far
    std::ifstream status("/proc/" + std::to_string(process_) + "/status");
    int64_t kilobytes = 0;
    for (std::string word; status >> word && word != "VmHWM:";) {
    }
    status >> kilobytes;
    return kilobytes / 1024;
  }
  int gamePort() const { return ports_[1]; }
  int webPort() const { return ports_[0]; }
  Player player(const std::string& device) const { return {config_, webPort(), gamePort(), device}; }

 private:
  const Config& config_;
  pid_t process_ = 0;
  int ports_[2] = {};
};

inline int64_t paysOf(const jsonw::Value& answer) {
  int64_t sum = 0;
  if (const jsonw::Value* pays = jsonw::getArray(answer, "pays")) {
    for (const auto& p : pays->GetArray()) sum += jsonw::GetInt64(p, "pay");
  }
  return sum;
}
