/*
 * Plays a slot room from entry to exit with a headless client and a server in the same process,
 * the server's host running on its own thread. The constructor writes the small machines' files,
 * starts the server and signs in; the destructor takes it all down again. A test opens a room
 * through the loading scene, taps, and then runs frames until the client has caught up. What the
 * player sees is read from the current scene, what the server has recorded is asked over
 * /control/, and tests compare the two. Client singletons outlive a scene, so state carries over
 * between visits within a test.
 */
#pragma once

// A player in the rooms of three small machines, against the real server on free ports. Touches and frames by hand.
#include "session/slot_request.h"
#include "slot/core/machine/slot_machine_factory.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/room/http_slot_scene.h"
#include "slot/core/room/slot_loading_scene.h"
#include "tests/paths.h"
#include "tests/session/loopback_game.h"
#include "ui/popup_layer.h"
#include "ui/processing_layer.h"
#include "ui/scene_resource.h"

class PlainMachine : public SlotMachine {
 public:
  PlainMachine() : SlotMachine({}) {}
};

class RoomVisit : public testing::Test {
 protected:
  // `narrow`: on a 4:3 screen. `guided`: the socket machine is where new players are shown how to play.
  explicit RoomVisit(bool narrow = false, bool guided = false) {
    // The flag has to be in the file before the server starts. It goes in right in front of the
    // "kind" key and so lands in that machine's own object; if the kind is not in the catalogue,
    // insert throws.
    if (guided) {
      std::string catalogue = engine::files().read(world.folder + "/assets/data/lobby.json").value_or("");
      const std::string kind = "\"kind\":" + std::to_string(kSocketMachine);
      catalogue.insert(catalogue.find(kind), "\"tutorial\":true,");
      world.write("assets/data/lobby.json", catalogue);
    }
    // Has to come before useServers, which needs the real port numbers in web_ and game_; until
    // the first start both are 0.
    startServer();
    useServers(world.folder, web_, game_);
    h.emplace(app_, engine::AppConfig{.assets = assetsDir(), .writable = world.folder + "/", .seed = 1});
    engine::files().addSearchPath(world.folder + "/assets", true);
    world.write("assets/demo/MainLayer.json", kMachine);
    world.write("assets/choosing/MainLayer.json", kMachine);
    for (const char* file : {"symbols.plist", "symbols.webp"}) {
      for (const char* machine : {"/assets/demo/", "/assets/choosing/"}) {
        std::filesystem::copy_file(assetsDir() + "/starVoyage/" + file, world.folder + machine + file);
      }
    }
    SlotMachineFactory::getInstance()->add<PlainMachine>(SlotMachineFactory::kPlain);
    SlotMachineFactory::getInstance()->add<PlainMachine>(SlotMachineFactory::kPlainHttp);
    HttpSlotScene::readAnswers();
    GameSetting::getInstance()->setScreenHd(narrow);
    engine::stage().setDesign(narrow ? engine::Size{1106, 830} : engine::Size{1334, 750});
    EXPECT_EQ(signIn(*h), "100/4/");
  }
  // The client ends while the server still runs. The model and the factory are singletons and
  // would hand their state to the next test.
  ~RoomVisit() override {
    forgetServices();
    h.reset();
    SlotModel::getInstance()->clear();
    SlotMachineFactory::destroyInstance();
    stopServer();
  }

  // After the first time on the same ports, with the same database.
  void startServer() {
    server::Setup setup = world.setup();
    setup.config = &settings_;
    server_.emplace(setup);
    server_->core().switches["winoffer"] = "off";  // it would wait for a tap after any lucky series
    // Ports of 0 let the system choose. The chosen numbers are kept, so a later start listens
    // where the client already looks.
    host_.emplace(*server_, std::vector{web_}, std::vector{game_});
    web_ = host_->webPort();
    game_ = host_->gamePort();
    thread_ = std::thread([this] { host_->run(); });
  }
  // Does nothing without a running thread, so the destructor may call it after a test has stopped
  // the server. The thread is inside host_->run(), so it is joined before the host goes, and the
  // host goes before the server it was built on.
  void stopServer() {
    if (!thread_.joinable()) return;
    host_->stop();
    thread_.join();
    host_.reset();
    server_.reset();
  }
  // As a power cut would: nothing that a server does when it is told to end is in the database.
  void killServer() {
    namespace fs = std::filesystem;
    // The database is copied while the server runs and put back over what its orderly end writes.
    // The prefix takes companion files of server.db along, so the copy holds together.
    const std::string aside = world.folder + "/aside";
    fs::create_directory(aside);
    for (const auto& file : fs::directory_iterator(world.folder))
      if (file.path().filename().string().starts_with("server.db")) fs::copy(file, aside);
    stopServer();
    fs::copy(aside, world.folder, fs::copy_options::overwrite_existing);
    fs::remove_all(aside);
    // Game time runs faster than the news of a broken link.
    for (int tries = 0; tries < 5000 && GameSocket::getInstance()->isConnected(); ++tries)
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }

  // The limit is game time at 60 frames a second: 0.5 seconds are 30 frames. False means that the
  // time ran out.
  bool until(const std::function<bool()>& done, float seconds = 60) {
    return h->until(done, static_cast<int>(seconds * 60));
  }
  void wait(float seconds) { h->frames(static_cast<int>(seconds * 60)); }

  // Through the loading scene, as the lobby sends its players.
  void open(int kind) {
    // Whatever scene runs now counts as the lobby, so a room has to be opened from there. Tests
    // compare with this pointer to see that the player is back.
    lobby = engine::stage().running();
    // This machine has a login and an entry of its own, both answered before the loading scene
    // comes. The results of the waits are dropped: a failure shows as a room that does not open.
    if (kind == kHttpMachine) {
      SlotRequest::getInstance()->Login();
      until([] { return SlotRequest::getInstance()->isLogined(); });
      SlotRequest::getInstance()->Enter(kind);
      engine::Listeners listeners;
      bool entered = false;
      listeners.on("Slot::HTTP::Enter", [&entered](engine::Event&) { entered = true; });
      until([&entered] { return entered; });
    } else if (!RequestManager::getInstance()->isLogined()) {
      RequestManager::getInstance()->login();
      until([] { return RequestManager::getInstance()->isLogined(); });
    }
    engine::stage().push(SlotLoadingScene::createScene(LobbyModel::getInstance()->getItem(kind)));
  }
  SlotScene* enter(int kind) {  // null: no room opened
    open(kind);
    // A room that is there but did not become ready in a minute is returned all the same.
    until(ready);
    return room();
  }
  static SlotScene* room() { return dynamic_cast<SlotScene*>(SceneResource::getInstance()->getCurrentScene()); }
  // The player may spin: nobody waits for a server, and no box asks for a tap.
  static bool ready() { return lit("spinBtn") && lit("payTableBtn") && !busy() && !box(); }
  // Having no scene counts as busy, so ready stays false between two scenes.
  static bool busy() {
    ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
    if (!scene) return true;
    for (const auto& n : scene->children())
      if (dynamic_cast<ProcessingLayer*>(n.get())) return n->visible();
    return false;
  }
  // Of the room's own scene file.
  static engine::Widget* part(const std::string& path) {
    if (!room()) return nullptr;
    for (const auto& file : room()->children())
      if (file->child("slotPanel")) return file->find<engine::Widget>(path);
    return nullptr;
  }
  static bool shown(const std::string& path) {
    const engine::Widget* w = part(path);
    return w && w->visible();
  }
  static bool lit(const std::string& path) { return shown(path) && part(path)->enabled() && part(path)->bright(); }
  // Does not look whether the button is lit, so a test can also tap a dark one.
  void tap(const std::string& path) { h->tap(part(path)); }
  // A button of the box that is up. False: none came, or it has no such button.
  bool press(const std::string& name) {
    engine::Node* button = nullptr;
    until([&] { return (button = buttonOfBox(name)) != nullptr; }, 20);
    wait(0.5f);
    if (button) h->tap(button);
    wait(0.1f);
    return button != nullptr;
  }
  static engine::Node* buttonOfBox(const std::string& name) { return box() ? visibleChild(box(), name) : nullptr; }
  static engine::Node* box() {  // the front one
    ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
    const std::vector<engine::RefPtr<engine::Node>> none;
    const auto& all = scene ? scene->children() : none;
    for (auto n = all.rbegin(); n != all.rend(); ++n)
      if (dynamic_cast<PopupLayer*>(n->get())) return n->get();
    return nullptr;
  }
  // Closes the popup of a new level on the way.
  bool spun(float seconds = 60) {
    // Goes in slices of half a second, up to 120 for a minute. A front box without an okBtn is
    // left alone, and if it stays, the result is false.
    for (; seconds > 0; seconds -= 0.5f) {
      if (until(ready, 0.5f)) return true;
      if (engine::Node* ok = buttonOfBox("okBtn")) h->tap(ok);
    }
    return false;
  }
  void script(const std::string& results) { control("next?user=" + player().getUserId() + "&script=" + results); }
  jsonw::Document account() { return control("state?user=" + player().getUserId()); }
  int64_t coins() { return jsonw::GetInt64(account(), "coin"); }
  void fault(const std::string& what) { control("fault?kind=" + what); }
  // Blocks without running a frame. The host has to be up: between killServer and startServer
  // host_ is empty.
  jsonw::Document control(const std::string& what) {
    httplib::Client client("127.0.0.1", host_->webPort());
    const auto answer = client.Get("/control/" + what);
    EXPECT_TRUE(answer && answer->status == 200) << what;
    return parsed(answer ? answer->body : "");
  }
  static GameUser& player() { return *GameUser::getInstance(); }

  SmallWorld world;
  std::optional<engine::Headless> h;
  engine::Scene* lobby = nullptr;

 private:
  // Goes depth first and skips a hidden node with all that is below it, so a button in a closed
  // part is not found.
  static engine::Node* visibleChild(engine::Node* node, const std::string& name) {
    for (const auto& n : node->children()) {
      if (!n->visible()) continue;
      if (n->name() == name) return n.get();
      if (engine::Node* deeper = visibleChild(n.get(), name)) return deeper;
    }
    return nullptr;
  }
  static constexpr const char* kMachine = R"({"size": [1106, 750],
    "parts": {"popup": {"at": [553, 375], "hide": true, "kids": {
      "board": {"use": "common/parts#board"}, "coinText": {"digits": "0", "px": 60}}}},
    "kids": {
      "bg":            {"sprite": "starVoyage/bg.png", "at": [553, 375]},
      "reel{0-4}":     {"panel": [194, 450], "at": [68, 143], "step": [194, 0]},
      "shade":         {"sprite": "starVoyage/shade.png", "at": [553, 368]},
      "payLineLayer":  {"panel": [1106, 750]},
      "jp{0-1}":       {"digits": "0", "at": [250, 690], "step": [600, 0]},
      "freeSpinNotice": {"use": "popup", "kids": {"coinText": null,
                         "spinBtn": {"use": "common/parts#green", "title": "START", "at": [0, -120], "data": "0"}}},
      "freeSpinExtra": {"use": "popup"}, "congratulation": {"use": "popup"}, "bigWin": {"use": "popup"}}})";

  Config settings_ = world.config;  // the game reads another file
  int web_ = 0, game_ = 0;          // ports
  std::optional<server::GameServer> server_;
  std::optional<server::Host> host_;
  std::thread thread_;
  // Handed to h, which is declared earlier and by member order would outlive it; the destructor's
  // h.reset() ends h in time.
  engine::EmptySceneApp app_;
};
