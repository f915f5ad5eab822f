// Machines come whole or not at all, and nothing that a server sends leaves its folder or fills the disk.
#include "net/url_downloader.h"

#include <atomic>
#include <map>
#include <set>

#include "engine/io/files.h"
#include "net/safe_path.h"
#include "tests/net/web_peer.h"
#include "tests/net/zip_maker.h"
#include "tests/platform/quiet_device.h"

namespace {

namespace fs = std::filesystem;

struct Disk : QuietDevice {
  std::atomic<int64_t> free = 0;  // unknown
  int64_t freeSpace() override { return free; }
};

constexpr char kEvent[] = "SLOT::DN::PROGRESS", kStart[] = "GET /drovantica/mobile/";

class Downloads : public testing::Test {
 protected:
  Downloads() : real_(std::exchange(platform::services().device, disk)) {
    char name[] = "/tmp/downloads.XXXXXX";
    folder = std::string(mkdtemp(name)) + "/";
    engine::files().reset(folder + "assets", folder + "player/");
    listeners_.on(kEvent, [this](engine::Event& e) {
      const auto* news = e.data<UrlDownloadEvent>();
      last = *news;
      states[news->resourceName].push_back(news->state);
      if (hook) hook(news->state);
    });
  }
  ~Downloads() override {
    UrlDownloader::destroyInstance();
    platform::services().device = real_;
    fs::remove_all(folder);
  }
  UrlDownloader& loader() { return *UrlDownloader::getInstance(); }
  int end(const std::string& name) {  // the last state; 1000: it never came
    const auto over = [&] { return !states[name].empty() && (states[name].back() == 100 || states[name].back() < 0); };
    return turnUntil(over) ? states[name].back() : 1000;
  }
  std::set<std::string> files() const {  // all below the test's folder
    std::set<std::string> names;
    for (const auto& f : fs::recursive_directory_iterator(folder)) {
      if (!f.is_directory()) names.insert(f.path().string().substr(folder.size()));
    }
    return names;
  }
  std::set<std::string> folders() const {
    std::set<std::string> names;
    for (const auto& f : fs::directory_iterator(loader_folder())) names.insert(f.path().filename());
    return names;
  }
  std::string loader_folder() const { return folder + "player/resources"; }

  const std::shared_ptr<Disk> disk = std::make_shared<Disk>();
  std::string folder;
  std::map<std::string, std::vector<int>> states;
  UrlDownloadEvent last;
  std::function<void(int)> hook;

  // The server's side.
  std::map<std::string, std::string> content;  // by address, or whole answers
  WebPeer peer{[this](const WebPeer::Request& r) {
    const auto found = r.line.starts_with(kStart) ? content.find(r.line.substr(sizeof kStart - 1)) : content.end();
    if (found == content.end()) return LoopbackServer::answer("none", "404 No");
    return found->second.starts_with("HTTP/") || found->second.empty() ? found->second
                                                                       : LoopbackServer::answer(found->second);
  }};

 private:
  const std::shared_ptr<platform::Device> real_;
  engine::Listeners listeners_;
};

TEST_F(Downloads, AMachineComesWithItsProgressAndGoesAgain) {
  const std::string picture = base::randomBytes(3'000'000), model(100'000, 'm');
  content["slotA-1.50.zip"] = makeZip(
      {{"slotA/", "", false}, {"slotA/img/a.png", picture, false}, {"slotA/model.json", model}, {"other/x", "x"}});
  EXPECT_FALSE(loader().isExistResource("slotA"));
  ASSERT_TRUE(loader().downloadResource("slotA", 1.5, true, kEvent));
  EXPECT_FALSE(loader().downloadResource("slotA", 1.5, true, kEvent));  // on its way
  EXPECT_EQ(end("slotA"), 100);
  const std::vector<int>& steps = states["slotA"];
  EXPECT_TRUE(std::is_sorted(steps.begin(), steps.end()));
  ASSERT_GE(steps.size(), 2u);
  EXPECT_EQ(steps[steps.size() - 2], 89);

  EXPECT_EQ(files(), (std::set<std::string>{"player/resources/slotA/img/a.png", "player/resources/slotA/model.json"}));
  EXPECT_EQ(engine::files().read("slotA/img/a.png"), picture);  // searched like the assets
  EXPECT_EQ(engine::files().read("slotA/model.json"), model);
  EXPECT_TRUE(loader().isExistResource("slotA"));
  EXPECT_FALSE(loader().downloadResource("slotA", 1.5, true, kEvent));  // there
  EXPECT_TRUE(loader().deleteResource("slotA"));
  EXPECT_TRUE(files().empty());

  content["pic/one.png"] = "picture";
  ASSERT_TRUE(loader().downloadResource("pic/one.png", 1, false, kEvent));
  EXPECT_EQ(end("pic/one.png"), 100);
  EXPECT_EQ(files(), std::set<std::string>{"player/resources/pic/one.png"});
}

TEST_F(Downloads, WhatIsNotWholeLeavesNothing) {
  const std::string good = makeZip({{"bad/a", std::string(5000, 'a')}}), start = "HTTP/1.1 200 OK\r\n";
  std::string damaged = good;
  damaged[60] ^= 1;
  const auto link = ZipFile{.name = "bad/l", .data = "/etc/passwd", .packed = false, .attributes = 0120777u << 16};
  std::string locked = makeZip({{.name = "bad/a", .data = "a", .packed = false}});
  locked[6] = locked[locked.find("PK\1\2") + 8] = 1;  // the flag of encryption, in both heads
  const std::string zeros(65 << 20, '\0');
  const struct {
    const char* what;
    std::string sent;
    int state;
  } cases[] = {
      {"missing", LoopbackServer::answer("none", "404 No"), -3},
      {"other success", LoopbackServer::answer(good, "203 Maybe"), -3},
      {"cut", start + "Content-Length: 5000\r\n\r\n" + good, -3},
      {"elsewhere", LoopbackServer::answer("", "302 Found", "Location: http://127.0.0.1:1/\r\n"), -3},
      {"no archive", "hello", -4},
      {"half an archive", good.substr(0, good.size() / 2), -4},
      {"damaged", damaged, -4},
      {"without its folder", makeZip({{"other/a", "a"}}), -4},
      {"nothing in it", makeZip({}), -4},
      {"climbs", makeZip({{"bad/a", "a"}, {"../bad", "x"}}), -4},
      {"climbs within", makeZip({{"bad/a", "a"}, {"bad/../../climbed-out", "x"}}), -4},
      {"absolute", makeZip({{"bad/a", "a"}, {folder + "x", "x"}}), -4},
      {"backslash", makeZip({{"bad/a", "a"}, {"bad\\..\\x", "x"}}), -4},
      {"link", makeZip({{"bad/a", "a"}, link}), -4},
      {"file as folder", makeZip({{"bad/a", "a"}, {"bad/a/b", "b"}}), -4},
      {"more than it says", makeZip({{.name = "bad/a", .data = std::string(9000, 'a'), .size = 10}}), -4},
      {"less than it says", makeZip({{.name = "bad/a", .data = "a", .size = 10}}), -4},
      {"a name that ends early", makeZip({{std::string("bad/a\0b", 7), "a"}}), -4},
      {"encrypted", locked, -4},
      {"too much unpacked", makeZip({{"bad/a", zeros}, {"bad/b", zeros}}), -4},
  };
  for (const auto& c : cases) {
    content["bad.zip"] = c.sent;
    states.clear();
    ASSERT_TRUE(loader().downloadResource("bad", 0, true, kEvent)) << c.what;
    EXPECT_EQ(end("bad"), c.state) << c.what;
    EXPECT_EQ(folders(), std::set<std::string>()) << c.what;
    EXPECT_TRUE(files().empty()) << c.what;
  }
  EXPECT_FALSE(fs::exists("/tmp/climbed-out"));
}

TEST_F(Downloads, TheDiskStaysFree) {
  constexpr int64_t mega = 1 << 20;
  content["a.zip"] = content["b.zip"] =
      makeZip({{"a/a", std::string(10 * mega, '\0')}});  // unpacks to a thousand times
  loader();
  disk->free = 105 * mega;
  ASSERT_TRUE(loader().downloadResource("a", 0, true, kEvent));
  EXPECT_EQ(end("a"), -4);
  EXPECT_TRUE(files().empty());

  std::vector<ZipFile> folders;  // nothing in them, but a block each
  for (int i = 0; i < 20; ++i) {
    std::string deep = "d/" + std::to_string(i);
    for (int level = 0; level < 100; ++level) deep += "/x";
    folders.push_back({deep + "/"});
  }
  content["d.zip"] = makeZip(folders);
  ASSERT_TRUE(loader().downloadResource("d", 0, true, kEvent));
  EXPECT_EQ(end("d"), -4);
  EXPECT_TRUE(std::filesystem::is_empty(loader_folder()));

  disk->free = 50 * mega;
  states.clear();
  ASSERT_TRUE(loader().downloadResource("a", 0, true, kEvent));
  ASSERT_TRUE(loader().downloadResource("b", 0, true, kEvent));
  EXPECT_EQ(end("a"), -7);
  const int other = end("b");  // given up with the first, unless it had found out by itself
  EXPECT_TRUE(other == -8 || other == -7) << other;
  EXPECT_EQ(last.freeSpace, other == -8 ? 0 : 50 * mega);
  EXPECT_EQ(states["a"].size() + states["b"].size(), 2u);

  // Also when the server does not say how much will come.
  content["c.zip"] = "HTTP/1.1 200 OK\r\n\r\n" + std::string(20 * mega, 'x');
  ASSERT_TRUE(loader().downloadResource("c", 0, true, kEvent));
  EXPECT_EQ(end("c"), -7);
  EXPECT_EQ(last.freeSpace, 50 * mega);
  EXPECT_TRUE(files().empty());
}

TEST_F(Downloads, Cancelling) {
  content["mute.zip"] = "";  // silent for ever
  const auto started = [this](size_t n) { return turnUntil([this, n] { return peer.seen().size() == n; }); };
  for (const char* name : {"mute", "b", "c"}) ASSERT_TRUE(loader().downloadResource(name, 0, true, kEvent));
  ASSERT_TRUE(started(1));
  EXPECT_TRUE(loader().cancelResource("b"));
  loader().cancelAll();
  EXPECT_EQ(end("mute"), -5);
  EXPECT_EQ(states.size(), 1u);

  // At the end of the game nobody hears anything, and nobody waits.
  ASSERT_TRUE(loader().downloadResource("mute", 0, true, kEvent));
  states.clear();
  const auto start = std::chrono::steady_clock::now();
  UrlDownloader::destroyInstance();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
  for (int i = 0; i < 5; ++i) engine::runMainQueue(true);
  EXPECT_TRUE(states.empty());
  EXPECT_TRUE(files().empty());
}

TEST_F(Downloads, NamesStayInsideTheFolder) {
  engine::files().makeFolder(loader().getResourcePath() + "keep");
  engine::files().write(folder + "player/secret", "s");
  for (const char* name :
       {"", ".zip", "/", "..", "../secret", "a/../..", "/../secret", "./keep", "a//b", "a\\b", "a/"}) {
    EXPECT_FALSE(loader().deleteResource(name)) << name;
    EXPECT_FALSE(loader().downloadResource(name, 0, true, kEvent)) << name;
    EXPECT_EQ(loader().isExistResource(name), !*name) << name;
  }
  EXPECT_FALSE(loader().downloadResource("http://h/a.zip", 0, true, kEvent));
  EXPECT_FALSE(loader().downloadResource("a", 0, true, ""));
  EXPECT_TRUE(loader().isExistResource("/keep.zip") && loader().isExistResource("http://h/x/keep.zip"));
  EXPECT_EQ(files(), std::set<std::string>{"player/secret"});
}

TEST_F(Downloads, PopupPictures) {
  engine::files().makeFolder(folder + "player/webpopup");
  const std::string origin = Config::config().content.origin + "/drovantica/mobile/";
  content["a.png"] = "picture";
  UrlDownloader::downloadWebPopupImg(
      {{"WebPopup7.png", origin + "a.png"}, {"WebPopup8.png", origin + "none.png"}, {"../x.png", origin + "a.png"}});
  ASSERT_TRUE(turnUntil([this] { return peer.seen().size() == 2; }));
  for (int i = 0; i < 5; ++i) engine::runMainQueue(true);
  EXPECT_EQ(files(), std::set<std::string>{"player/webpopup/WebPopup7.png"});
}

}  // namespace
