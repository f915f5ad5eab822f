// What the layers below want of the web server gets there.
#include "session/web_errands.h"

#include <set>

#include "base/report.h"
#include "net/url_downloader.h"
#include "tests/model/model_fixture.h"
#include "tests/net/web_peer.h"

namespace {

class Errands : public Model {
 protected:
  // Runs before the peer and the models of the base class are taken down, so the errands do not
  // outlive what they work with.
  ~Errands() override { WebErrands::destroyInstance(); }
  WebPeer peer{[](const WebPeer::Request&) { return webReply(R"({"code":"ok"})"); }};
};

TEST_F(Errands, AreRun) {
  // The instance has to exist before anything is raised, or nobody would be listening.
  WebErrands::getInstance();
  engine::raise(OneSignalPushManager::kUpdateDeviceInfo);  // nobody is logged in
  login(R"({"profile":{"jsonUser":[{"userid":"1000001"}]}})");
  player().setLoginState(GameUser::LoggedIn, true);
  report(21, "a line");
  engine::raise(OneSignalPushManager::kUpdateDeviceInfo);
  AppEvent::getInstance()->onConversionDataReceived(R"({"from":"ad"})");
  ASSERT_TRUE(turnUntil([this] { return peer.seen().size() == 4; }));

  // The requests may arrive in any order, but their number counts: profile2.php is expected twice.
  // The one update2.php belongs to the second kUpdateDeviceInfo; the first came before the login
  // and sent nothing.
  std::multiset<std::string> lines;
  // sizeof counts the closing zero as well, so 15 - 1 = 14 characters are cut off and the line
  // begins at the path.
  for (const auto& r : peer.seen()) lines.insert(r.line.substr(sizeof "POST /quillora" - 1));
  EXPECT_EQ(lines, (std::multiset<std::string>{"/api/tracker.php?v=1.00", "/help/profile2.php?v=1.00",
                                               "/help/profile2.php?v=1.00", "/user/update2.php?v=1.00"}));
  EXPECT_TRUE(turnUntil([] { return !AppEvent::getInstance()->hasConversionMsg(); }));

  LobbyItem* machine = LobbyModel::getInstance()->getItem(8);
  // A negative state and 100 both end the download. The machine is found by its resource name.
  for (const int state : {-5, 100}) {
    machine->setDownloading(true);
    UrlDownloadEvent news{.state = state, .resourceName = machine->getResourceName()};
    engine::raise(UrlDownloader::kEnded, news);
    EXPECT_FALSE(machine->isDownloading());
  }
  machine->setDownloading(true);
  engine::raise(UrlDownloader::kAllCancelled);
  EXPECT_FALSE(machine->isDownloading());
}

}  // namespace
