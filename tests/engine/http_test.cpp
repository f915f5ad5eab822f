// HTTP against real servers on this machine: what goes out, what counts as an answer, and who is not talked to.
#include "engine/io/http.h"

#include <atomic>
#include <chrono>
#include <cstdio>
#include <thread>

#include "engine/core/log.h"
#include "engine/headless_fixture.h"
#include "engine/loopback_server.h"

namespace engine {
namespace {

// Takes what stands between the first two spaces: "GET /hop/5 HTTP/1.1" gives "/hop/5".
std::string pathOf(const std::string& request) {
  const size_t from = request.find(' ') + 1;
  return request.substr(from, request.find(' ', from) - from);
}

std::string redirect(const std::string& to) {
  return LoopbackServer::answer("moved", "302 Found", "Location: " + to + "\r\n");
}

TEST(HttpTest, BodyAndHeadersGoOutAsTheyAre) {
  // Written on the server's thread before it answers, read here once the answer is in. It is
  // declared before the server so as to outlive it.
  std::string seen;
  const LoopbackServer server([&](const std::string& request) {
    seen = request;
    return LoopbackServer::answer("here", "200 OK", "Set-Cookie: a=b\r\nX-Kind: test\r\n");
  });
  // The length is given because the text holds a zero byte, at which a plain C string would end.
  const std::string body = std::string("a+b=c d&\0\xff", 10) + std::string(5000, '+');
  const struct {
    const char* method;
    std::string sent;
  } cases[] = {{"GET", ""}, {"POST", body}, {"POST", ""}, {"PUT", body}, {"DELETE", ""}};
  for (const auto& c : cases) {
    // Only the first header is well formed. The line without a colon must not go out, and the line
    // break inside the third must not turn X-Worse into a header.
    const HttpReply r = httpCall({.method = c.method,
                                  .url = server.url("/e?q=a+b"),
                                  .body = c.sent,
                                  .headers = {"X-Mine: 7", "no colon", "X-Bad: 1\r\nX-Worse: 2"}});
    EXPECT_EQ(r.status, 200) << r.reason;
    EXPECT_EQ(r.body, "here");
    EXPECT_NE(r.headers.find("X-Kind: test\r\n"), r.headers.npos);
    const size_t head = seen.find("\r\n\r\n");
    EXPECT_TRUE(seen.starts_with(std::string(c.method) + " /e?q=a+b HTTP/1.1\r\n")) << seen.substr(0, head);
    EXPECT_EQ(seen.substr(head + 4), c.sent);
    // A header that is missing gives npos, which is greater than head, so this fails both when it
    // is absent and when it stands only in the body.
    EXPECT_LT(seen.find("\r\nX-Mine: 7\r\n"), head);
    for (const char* name : {"Expect:", "Cookie:", "Accept-Encoding:", "no colon", "X-Worse"}) {
      // The other way round: npos passes. Each answer sets a cookie, so a client that kept it
      // would send it from the second case on.
      EXPECT_GT(seen.find(name), head) << name;
    }
  }
}

TEST(HttpTest, WhatCountsAsAnAnswer) {
  const LoopbackServer server([](const std::string& request) -> std::string {
    const std::string path = pathOf(request);
    if (path == "/silent") return "";
    // 17 MiB without a stated length, more than the client is expected to take.
    if (path == "/endless") return "HTTP/1.1 200 OK\r\n\r\n" + std::string(17 << 20, '.');
    // Promises 1000 bytes and ends after four, so the part that came must not pass for an answer.
    if (path == "/half") return "HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\nhalf";
    if (path == "/none") return LoopbackServer::answer("no such page", "404 Not Found");
    // The last digit counts the redirects still to come: "/hop/5" leads through five of them to
    // "end". One more, "/hop/6", is expected to fail.
    const int hops = path.back() - '0';
    return hops == 0 ? LoopbackServer::answer("end") : redirect("/hop/" + std::to_string(hops - 1));
  });
  std::string closed;  // a port where nobody listens any more
  {
    // Lives only for this block. Its destructor closes the port, so the address is well formed but
    // refuses connections.
    const LoopbackServer gone([](const std::string&) { return ""; });
    closed = gone.url();
  }
  const struct {
    std::string url;
    int status;
    std::string body, reason;  // "*": any
  } cases[] = {
      {server.url("/none"), 404, "no such page", ""},
      {server.url("/hop/5"), 200, "end", ""},
      {server.url("/hop/6"), -1, "", "*"},
      {server.url("/half"), -1, "", "*"},
      {server.url("/endless"), -1, "", "*"},
      {server.url("/silent"), -1, "", "*"},
      {closed, -1, "", "connect failed"},
      {"", -1, "", "address refused"},
      {"file:///etc/passwd", -1, "", "address refused"},
  };
  for (const auto& c : cases) {
    const HttpReply r = httpCall({.url = c.url, .readSeconds = 1});
    EXPECT_EQ(r.status, c.status) << c.url;
    EXPECT_EQ(r.body, c.body) << c.url;
    EXPECT_TRUE(c.reason == "*" || r.reason == c.reason) << c.url << ": " << r.reason;
    // A reason is given exactly when there is no status. A 404 is an answer like others and has
    // none.
    EXPECT_EQ(r.reason.empty(), c.status != -1) << c.url;
  }
}

TEST(HttpTest, PlainHttpStaysOnThisMachine) {
  // Raised on the server's thread and read on the test's, hence atomic.
  std::atomic<int> reached{0};
  const auto count = [&](const std::string&) {
    ++reached;
    return LoopbackServer::answer("far");
  };
  const LoopbackServer far(count, "127.0.0.2");  // stands for any other machine
  // The first address is allowed and sends the client on to the far one, so the rule has to hold
  // at every redirect and not just at the start.
  const LoopbackServer near([&](const std::string&) { return redirect(far.url()); });
  for (const std::string& url :
       {far.url(), near.url(), std::string("http://localhost.example/"), "http://127.0.0.1@" + far.url().substr(7)}) {
    EXPECT_EQ(httpCall({.url = url}).status, -1) << url;
  }
  // A status of -1 could also follow a request that went out, so the count shows that nothing
  // arrived.
  EXPECT_EQ(reached, 0);
}

TEST(HttpTest, AStrangersCertificateIsRefused) {
  const TestFolder folder;
  const std::string key = folder.path() + "key", cert = folder.path() + "cert";
  // The certificate is signed with its own key, so no authority that the client knows vouches for
  // it, although the name localhost fits.
  const std::string make = "openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=localhost -keyout " + key +
                           " -out " + cert + " 2>/dev/null";
  if (std::system(make.c_str()) != 0) GTEST_SKIP() << "needs the openssl program";
  // Port 0 lets the system choose, and the program prints its choice in the ACCEPT line read
  // below. The timeout ends it even if nobody connects, so pclose cannot wait for ever.
  const std::string serve =
      "timeout 20 openssl s_server -accept 127.0.0.1:0 -naccept 1 -www -key " + key + " -cert " + cert + " 2>&1";
  FILE* server = popen(serve.c_str(), "r");
  ASSERT_TRUE(server);
  int port = 0;
  char line[200];
  while (port == 0 && std::fgets(line, sizeof line, server)) std::sscanf(line, "ACCEPT 127.0.0.1:%d", &port);
  ASSERT_GT(port, 0);
  std::string log;
  // The reply says no more than "connect failed". The log has to show that the certificate was the
  // cause.
  watchLog([](void* who, const std::string& l) { *static_cast<std::string*>(who) += l; }, &log);
  EXPECT_EQ(httpCall({.url = "https://localhost:" + std::to_string(port) + "/"}).reason, "connect failed");
  watchLog(nullptr, nullptr);
  EXPECT_NE(log.find("certificate"), std::string::npos) << log;
  pclose(server);
}

class HttpSendTest : public HeadlessTest {
 protected:
  // Ends the exchanges while the game in the base class still exists.
  ~HttpSendTest() override { httpStop(); }
};

// The first answer takes 300 ms, and the later ones, even the refused address that needs no
// network, must wait their turn behind it.
TEST_F(HttpSendTest, AnswersInOrderOfSendingOnTheMainThread) {
  const LoopbackServer server([](const std::string& request) {
    if (pathOf(request) == "/slow") std::this_thread::sleep_for(std::chrono::milliseconds(300));
    return LoopbackServer::answer(pathOf(request));
  });
  std::string order;
  const auto note = [&](const HttpReply& r) {
    EXPECT_TRUE(isMainThread());
    order += r.status == -1 ? "failed " : r.body + " ";
  };
  httpSend({.url = server.url("/slow")}, note);
  httpSend({.url = "http://elsewhere.example/"}, note);
  // Sent from another thread, yet note must be called on the main one. The join fixes its place in
  // the order.
  std::thread([&] { httpSend({.url = server.url("/fast")}, note); }).join();
  // A call without a receiver is allowed and leaves no trace in the order.
  httpSend({.url = server.url("/fast")}, nullptr);
  // Not even the refused address is reported from within httpSend.
  EXPECT_EQ(order, "");
  EXPECT_TRUE(h.until([&] { return order == "/slow failed /fast "; }, 120)) << "frames outran the server: " << order;
}

TEST_F(HttpSendTest, AnEndedRunIsOwedNothing) {
  const LoopbackServer server(
      [](const std::string& request) { return pathOf(request) == "/hang" ? "" : LoopbackServer::answer("here"); });
  const auto held = std::make_shared<int>(0);
  // Each callback holds a copy of the pointer, so its use count tells whether the callbacks still
  // exist.
  for (int i = 0; i < 2; ++i) httpSend({.url = server.url("/hang")}, [held](const HttpReply&) { ++*held; });
  h.frames(5);
  const auto start = std::chrono::steady_clock::now();
  httpStop();
  // Both servers' answers would never come, so stopping must break the calls off and not wait for
  // them.
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
  EXPECT_EQ(held.use_count(), 1) << "what the answers would have needed is let go";
  std::string body;
  // Stopping is not final: the next send starts afresh.
  httpSend({.url = server.url()}, [&](const HttpReply& r) { body = r.body; });
  EXPECT_TRUE(h.until([&] { return body == "here"; }, 120));
  EXPECT_EQ(*held, 0);
}

}  // namespace
}  // namespace engine
