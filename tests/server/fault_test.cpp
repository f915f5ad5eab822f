// Faults on purpose do what they say, and no more often than asked.
#include "tests/server/signed_in.h"

namespace {

class Faults : public SignedIn {
 protected:
  void fault(const std::string& what) {
    p.control("fault?" + what);
    ASSERT_EQ(200, p.status);
  }
  jsonw::Document spin() {
    return p.ask(object({{"req", "spin"}, {"kind", 8}, {"bet", 10}, {"line", 3}, {"debug", "lose"}}));
  }
};

TEST_F(Faults, OnTheWeb) {
  const std::string good = signedForm(object({{"userid", p.id}}), world.config);
  const struct {
    std::string kind;
    int status;
    std::string body;
  } cases[] = {{"status&status=503", 503, ""},
               {"sign", 403, ""},
               {"nomarker", 200, "ok"},
               {"empty", 200, ""},
               {"cut", -1, ""},
               {"badjson", 200, "signed_request=" + base::toBase64("{")}};
  for (const auto& c : cases) {
    fault("kind=" + c.kind + "&path=/user/profile.php");
    p.post("/user/location.php", good);
    EXPECT_EQ(200, p.status) << "another path";
    EXPECT_EQ(c.body, p.post("/user/profile.php", good)) << c.kind;
    EXPECT_EQ(c.status, p.status) << c.kind;
    p.post("/user/profile.php", good);
    EXPECT_EQ(200, p.status) << "once only";
  }
  fault("kind=late&ms=300&path=/user/profile.php");
  const auto begin = std::chrono::steady_clock::now();
  p.post("/user/profile.php", good);
  EXPECT_EQ(200, p.status);
  EXPECT_GE(std::chrono::steady_clock::now() - begin, std::chrono::milliseconds(290));

  fault("kind=status&count=0");
  for (const int status : {500, 200, 500, 200}) {
    p.post("/user/profile.php", good);
    EXPECT_EQ(status, p.status) << "every second answer";
  }
  fault("kind=none");

  fault("kind=status&count=5");
  fault("kind=none");
  p.post("/user/profile.php", good);
  EXPECT_EQ(200, p.status);
  p.control("fault?kind=earthquake");
  EXPECT_EQ(400, p.status);
}

TEST_F(Faults, HalfADownloadThenSilenceUntilAllAreCut) {
  world.write("archives/a.zip", "0123456789");
  fault("kind=half");
  GameLink link(server.host.webPort(), world.config);
  link.sendBytes("GET /drovantica/mobile/a.zip HTTP/1.1\r\nHost: 127.0.0.1\r\n\r\n");
  std::string got;
  for (char c; !got.ends_with("\r\n\r\n01234") && recv(link.fd(), &c, 1, 0) == 1;) got += c;
  EXPECT_TRUE(got.ends_with("01234") && got.find("Content-Length: 10") != got.npos) << got;
  char more;
  p.coins();
  EXPECT_EQ(-1, recv(link.fd(), &more, 1, MSG_DONTWAIT)) << "open, and silent";
  fault("kind=cut");
  EXPECT_EQ(0, recv(link.fd(), &more, 1, 0));
}

TEST_F(Faults, OnTheSocket) {
  ASSERT_EQ(1, p.connect());
  fault("kind=retcode&path=60006");
  EXPECT_EQ(0, jsonw::GetInt(spin(), "retcode", -1));
  EXPECT_EQ(1000000, p.coins()) << "a refused spin costs nothing";
  fault("kind=short&path=60007");
  EXPECT_EQ(7u, spin()["symbols"].Size());
  fault("kind=badpacket");
  EXPECT_TRUE(spin().IsNull());

  fault("kind=otheruser&path=70000");
  ASSERT_EQ(1, p.connect());
  EXPECT_NE(p.id, std::to_string(p.answeredId));
  fault("kind=duplicate");
  p.link->send(1006, std::string("\0\0\x04\xd2", 4));
  EXPECT_EQ(1109, p.link->receive().value_or(net::Packet{}).protocol);
  EXPECT_FALSE(p.link->receive());

  ASSERT_EQ(1, p.connect());
  spin();  // the unreadable one again
  fault("kind=half");
  const int64_t before = p.coins();
  p.link->sendJson(60006, object({{"req", "spin"}, {"kind", 8}, {"bet", 10}, {"line", 3}, {"debug", "lose"}}));
  std::string piece(4096, '\0');
  EXPECT_GT(recv(p.link->fd(), piece.data(), piece.size(), 0), 0);
  EXPECT_EQ(before - 30, p.coins());
  ASSERT_EQ(1, p.connect());
  spin();
  EXPECT_EQ(before - 30, p.coins()) << "half an answer is a lost one";

  fault("kind=cut");
  EXPECT_FALSE(p.link->receive()) << "all links drop at once";
  fault("kind=refuse");
  EXPECT_FALSE(GameLink(server.host.gamePort(), world.config).open());
  fault("kind=none");
  EXPECT_EQ(1, p.connect());
}

TEST_F(Faults, OnDownloads) {
  world.write("archives/a.zip", "0123456789");
  fault("kind=badzip");
  EXPECT_EQ("01234", p.get("/drovantica/mobile/a.zip"));
  fault("kind=outzip");
  EXPECT_NE(std::string::npos, p.get("/drovantica/mobile/a.zip").find("../outside.txt"));
  EXPECT_EQ("0123456789", p.get("/drovantica/mobile/a.zip"));
}

TEST_F(Faults, WaitForWhatTheyCanSpoil) {
  world.write("archives/a.zip", "0123456789");
  ASSERT_EQ(1, p.connect());
  for (const char* kind : {"badzip", "retcode", "otheruser"}) fault("kind=" + std::string(kind));
  p.link->send(1006, std::string("\0\0\x04\xd2", 4));
  EXPECT_EQ(1007, p.link->receive().value_or(net::Packet{}).protocol);
  EXPECT_TRUE(jsonw::getArray(p.web("/user/profile.php"), "jsonUser"));
  EXPECT_EQ(0, jsonw::GetInt(spin(), "retcode", -1));
  EXPECT_EQ("01234", p.get("/drovantica/mobile/a.zip"));
  ASSERT_EQ(1, p.connect());
  EXPECT_NE(p.id, std::to_string(p.answeredId));
}

}  // namespace
