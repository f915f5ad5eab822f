// What goes to the web server, and that every question ends with one event, whatever comes back.
#include "net/game_web.h"

#include <thread>

#include "net/web_answer.h"
#include "tests/net/web_peer.h"

namespace {

constexpr char kNobody[] = R"({"rc":-1,"GameWebHttpResponseCode":-1})";

jsonw::Document json(std::string_view text) {
  jsonw::Document doc;
  jsonw::parse(doc, text);
  return doc;
}

// Each event that came, as text; "none" without data, "null" for an unreadable answer.
class Heard {
 public:
  explicit Heard(const std::string& tag) {
    listeners_.on(tag, [this](engine::Event& e) {
      const auto* answer = e.data<jsonw::Document>();
      all.push_back(!answer ? "none" : answer->IsNull() ? "null" : jsonw::toJsonString(*answer));
      failed = GameWeb::isHttpError(answer);
    });
  }
  std::vector<std::string> all;
  bool failed = false;

 private:
  engine::Listeners listeners_;
};

TEST(GameWebTest, Forms) {
  WebPeer peer([](const WebPeer::Request&) { return webReply("{}"); });
  GameWeb& web = *GameWeb::getInstance();
  Heard answer("t");
  const jsonw::Document one = json(R"({"a":1})");
  const std::string sealed = "signed_request=eyJhIjoxfT1iZTFmMTAwNDQ2YTQ3NDE5OWY1NDU4MDQ2ZGY2NjU5MGNhOGY0YmVh",
                    start = "POST /quillora";
  const struct {
    bool sent;
    std::string line, body;
  } cases[] = {
      {web.sendPostSignedRequest("/user/daily.php", one, "t"), start + "/user/daily.php?v=1.00", sealed},
      {web.sendPostSignedRequest("/a.php", R"({"a":1})", "t"), start + "/a.php?v=1.00", sealed},
      {web.sendPostSignedRequestOldWay("/a.php", one, "t"), start + "/a.php?v=1.00", sealed + "&pv=oldway"},
      {web.sendPost("/a.php", one, "t"), start + "/a.php?v=1.00", "data=eyJhIjoxfQ=="},
      {web.sendPost("/a.php", "x=+/", "t"), start + "/a.php?v=1.00", "x=+/"},
  };
  ASSERT_TRUE(turnUntil([&] { return answer.all.size() == std::size(cases); }));
  const auto seen = peer.seen();
  ASSERT_EQ(seen.size(), std::size(cases));
  for (size_t i = 0; i < std::size(cases); ++i) {
    EXPECT_TRUE(cases[i].sent);
    EXPECT_EQ(seen[i].line, cases[i].line);
    EXPECT_EQ(seen[i].body, cases[i].body);
    EXPECT_NE(seen[i].headers.find("\r\nConnection: Keep-Alive\r\n"), std::string::npos);
  }
  EXPECT_FALSE(web.sendPost("", one, "t"));
  EXPECT_FALSE(web.sendGet(""));
  EXPECT_EQ(web.createRHttpRequest("https://h/a?b", RHttpRequest::Post, nullptr, "1.00")->url, "https://h/a?b?v=1.00");
}

TEST(GameWebTest, LogLinesExpectNoAnswer) {
  WebPeer peer([](const WebPeer::Request&) { return webReply("{}"); });
  Heard nobody("");
  EXPECT_TRUE(GameWeb::getInstance()->sendLogStat(1, json(R"({"a":1})")));
  ASSERT_TRUE(turnUntil([&] { return peer.seen().size() == 1; }));
  for (int i = 0; i < 5; ++i) engine::runMainQueue(true);
  EXPECT_EQ(peer.seen()[0].line, "POST /quillora/help/profile2.php?v=1.00");
  EXPECT_EQ(peer.seen()[0].body, R"(kind=1&data=[{"signed_request":"eyJhIjoxfQ=="}])");
  EXPECT_TRUE(nobody.all.empty());
}

TEST(GameWebTest, EveryQuestionEndsWithOneEvent) {
  const auto answer = [](std::string_view body, std::string_view status = "200 OK") {
    return LoopbackServer::answer(body, status);
  };
  const std::string cut = "HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\nsigned_request=e30=";
  const struct {
    const char* what;
    std::string sent, heard;
    bool failed;
  } cases[] = {
      {"plain", answer("signed_request=eyJwb3B1bGFyIjp7fX0="), R"({"popular":{}})", false},
      {"behind other bytes", answer("<br>signed_request=e30="), "{}", false},
      {"with a line break", answer("signed_request=e30=\r\n"), "{}", false},
      {"late", "late", R"({"late":1})", false},
      {"empty", answer(""), "none", true},
      {"refused", answer("signed_request=e30=", "403 Forbidden"), R"({"rc":-1,"GameWebHttpResponseCode":403})", true},
      {"broken", answer("", "500 Oh"), R"({"rc":-1,"GameWebHttpResponseCode":500})", true},
      {"somebody else's page", answer("<html>log in</html>"), kNobody, true},
      {"cut", cut, kNobody, true},
      {"no HTTP", "hello", kNobody, true},
      {"no base64", answer("signed_request=???"), "null", true},
      {"no JSON", answer("signed_request=" + base::toBase64("{")), "null", true},
  };
  size_t now = 0;
  WebPeer peer([&](const WebPeer::Request&) {
    if (cases[now].sent != "late") return cases[now].sent;
    std::this_thread::sleep_for(std::chrono::milliseconds(150));
    return webReply(R"({"late":1})");
  });
  for (; now < std::size(cases); ++now) {
    Heard heard("t");
    ASSERT_TRUE(GameWeb::getInstance()->sendPost("/x.php", json("{}"), "t"));
    EXPECT_TRUE(turnUntil([&] { return !heard.all.empty(); })) << cases[now].what;
    for (int i = 0; i < 3; ++i) engine::runMainQueue(true);
    EXPECT_EQ(heard.all, std::vector<std::string>{cases[now].heard}) << cases[now].what;
    EXPECT_EQ(heard.failed, cases[now].failed) << cases[now].what;
  }
}

TEST(GameWebTest, AStampedQuestionIsAskedOnceMoreWhenItsAnswerIsLost) {
  const std::string whole = webReply(R"({"n":1})"), stamped = R"({"ts":"5"})";
  const struct {
    const char* what;
    std::string first;
    const char* path;
    std::string asks;
    size_t asked;
  } cases[] = {
      {"cut", whole.substr(0, whole.size() - 1), "/x.php", stamped, 2},
      {"broken", LoopbackServer::answer("", "500 Oh"), "/x.php", stamped, 2},
      {"empty", LoopbackServer::answer(""), "/x.php", stamped, 2},
      {"somebody else's", LoopbackServer::answer("<html>log in</html>"), "/x.php", stamped, 2},
      {"unreadable", webReply("{"), "/x.php", stamped, 2},
      {"refused", LoopbackServer::answer("", "403 Forbidden"), "/x.php", stamped, 1},
      {"not stamped", LoopbackServer::answer("", "500 Oh"), "/x.php", "{}", 1},
      {"a login", LoopbackServer::answer("", "500 Oh"), "/DVMobile.php", stamped, 1},
  };
  for (const auto& c : cases) {
    bool first = true;
    WebPeer peer([&](const WebPeer::Request&) { return std::exchange(first, false) ? c.first : whole; });
    Heard heard("t"), next("next");
    GameWeb& web = *GameWeb::getInstance();
    ASSERT_TRUE(web.sendPostSignedRequest(c.path, json(c.asks), "t"));
    ASSERT_TRUE(web.sendPostSignedRequest("/next.php", json("{}"), "next"));
    ASSERT_TRUE(turnUntil([&] { return !next.all.empty(); })) << c.what;
    const auto seen = peer.seen();
    ASSERT_EQ(seen.size(), c.asked + 1) << c.what;
    EXPECT_EQ(seen[0].body, seen[c.asked - 1].body) << c.what;
    ASSERT_EQ(heard.all.size(), 1u) << c.what;
    EXPECT_EQ(heard.all[0] == R"({"n":1})", c.asked == 2) << c.what << ": " << heard.all[0];
  }
}

TEST(GameWebTest, PlainGet) {
  WebPeer peer([](const WebPeer::Request& r) {
    return r.line == "GET /good" ? LoopbackServer::answer(R"({"n":"[1]"})") : LoopbackServer::answer("", "404 No");
  });
  const std::string origin = Config::config().web.origin;
  Heard heard("Get");
  EXPECT_TRUE(GameWeb::getInstance()->sendGet(origin + "/good"));
  ASSERT_TRUE(turnUntil([&] { return heard.all.size() == 1; }));
  EXPECT_TRUE(GameWeb::getInstance()->sendGet(origin + "/bad"));
  ASSERT_TRUE(turnUntil([&] { return heard.all.size() == 2; }));
  EXPECT_EQ(heard.all, (std::vector<std::string>{R"({"n":[1]})", "{}"}));
}

// Players write their names themselves; the server quotes objects.
TEST(WebAnswer, TextsStayTextsAndQuotedObjectsAreRead) {
  const struct {
    const char *sent, *read;
  } cases[] = {
      {R"({"nicname":"a\",\"coin\":\"9","coin":"5"})", R"({"nicname":"a\",\"coin\":\"9","coin":"5"})"},
      {R"({"t":"[Sale] 50%","u":"{","v":"}\\","w":"\"["})", R"({"t":"[Sale] 50%","u":"{","v":"}\\","w":"\"["})"},
      {R"({"k":"{\"n\":1,\"l\":\"[2,{\\\"m\\\":\\\"x\\\"}]\"}"})", R"({"k":{"n":1,"l":[2,{"m":"x"}]}})"},
      {R"(["[1]","5","true"])", R"([[1],"5","true"])"},
      {R"({"k":"{"n":1}","l":"["a"]"})", R"({"k":{"n":1},"l":["a"]})"},  // quoted without care
      {R"(""{\}"")", "{}"},                                              // and twice
      {R"({"coin":"5","nicname":"x\"})", ""},                            // cut within a name
      {R"({"coin":"5","nicname":"x\",\"gem\":7}")", ""},
      {"[9402e305,1]", "[null,1]"},
      {"", ""},
  };
  for (const auto& c : cases) {
    jsonw::Document doc;
    net::readWebJson(c.sent, doc);
    EXPECT_EQ(jsonw::toJsonString(doc), c.read) << c.sent;
  }
}

// ---- the client behind it

std::unique_ptr<RHttpRequest> get(const std::string& path, RHttpRequest::Callback done) {
  auto request = std::make_unique<RHttpRequest>();
  request->requestType = RHttpRequest::Get;
  request->url = Config::config().web.origin + path;
  request->callback = std::move(done);
  return request;
}

TEST(RHttpClientTest, OneAfterTheOtherAndInOrder) {
  WebPeer peer([](const WebPeer::Request& r) {
    if (r.line == "GET /1") std::this_thread::sleep_for(std::chrono::milliseconds(50));
    return LoopbackServer::answer(r.line, r.line == "GET /2" ? "404 No" : "200 OK");
  });
  std::vector<std::string> got;
  const auto take = [&](RHttpClient&, const RHttpResponse& r) {
    got.push_back(r.responseData + " " + std::to_string(r.responseCode) + (r.succeed ? "" : " " + r.errorBuffer));
  };
  const auto client = RHttpClient::create();
  for (const char* path : {"/1", "/2", "/3"}) client->send(get(path, take));
  client->send(std::make_unique<RHttpRequest>(RHttpRequest{.url = "x", .callback = take}));
  auto nobody = get("", take);
  nobody->url = "http://127.0.0.1:1/";
  client->send(std::move(nobody));
  ASSERT_TRUE(turnUntil([&] { return got.size() == 5; }));
  EXPECT_EQ(got, (std::vector<std::string>{"GET /1 200", "GET /2 404", "GET /3 200", " 0 ", " -1 connect failed"}));
}

TEST(RHttpClientTest, EndsWithoutAWordAndWithoutWaiting) {
  WebPeer peer([](const WebPeer::Request& r) { return r.line == "GET /mute" ? "" : LoopbackServer::answer("x"); });
  int answers = 0;
  const auto held = std::make_shared<int>();
  auto client = RHttpClient::create();
  for (const char* path : {"/mute", "/a", "/b"}) {
    client->send(get(path, [&answers, held](RHttpClient&, const RHttpResponse&) { ++answers; }));
  }
  ASSERT_TRUE(turnUntil([&] { return peer.seen().size() == 1; }));
  const auto start = std::chrono::steady_clock::now();
  client.reset();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(100));
  engine::httpStop();  // as at the end of the game
  EXPECT_TRUE(turnUntil([&] { return held.use_count() == 1; }));
  EXPECT_EQ(answers, 0);
  EXPECT_EQ(peer.seen().size(), 1u);

  // From within its own call-back.
  client = RHttpClient::create();
  client->send(get("/c", [&](RHttpClient&, const RHttpResponse&) { client.reset(), ++answers; }));
  client->send(get("/d", [&](RHttpClient&, const RHttpResponse&) { ++answers; }));
  EXPECT_TRUE(turnUntil([&] { return answers == 1; }));
  for (int i = 0; i < 5; ++i) engine::runMainQueue(true);
  EXPECT_EQ(answers, 1);
}

}  // namespace
