// The game finds its own server, whoever else listens on this machine.
#include "app/server_process.h"

#include <gtest/gtest.h>
#include <httplib.h>
#include <unistd.h>

#include <fstream>

#include "base/config.h"
#include "base/strings.h"
#include "server/wire/sockets.h"
#include "tests/engine/headless_fixture.h"
#include "tests/paths.h"

namespace {

TEST(OwnServer, StartsWhileItsUsualPortsAreTakenAndObeysNoControlAddress) {
  const engine::TestFolder folder;
  std::string settings = engine::files().read(sourceDir() + "/config/loopback.json").value_or("");
  replaceStr(settings, "server.db", folder.path() + "/server.db");
  const std::string file = folder.path() + "/settings.json";
  std::ofstream(file) << settings;
  int web = 8080, game = 8443;
  const int strangers[] = {server::listenOn(web), server::listenOn(game)};  // if that fails, they are taken too

  loadConfig(file);
  ServerProcess server(file, folder.path() + "/server.log", ServerProcess::kOnFreePorts);
  ASSERT_TRUE(server.start());
  server.useItsPorts();
  EXPECT_NE(Config::config().socket.ports[0], game);
  httplib::Client client(Config::config().content.origin);
  for (const auto& [path, status] : {std::pair{"/quillora/terms.php", 200}, {"/control/clock?add=1", 404}}) {
    const auto answer = client.Get(path);
    EXPECT_EQ(answer ? answer->status : -1, status) << path;
  }
  for (const int stranger : strangers) close(stranger);
}

}  // namespace
