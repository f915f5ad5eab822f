#pragma once

// The game's web server and content server as a test wants them: remembers what was asked and answers what it is told.
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <mutex>
#include <sstream>
#include <string>
#include <vector>

#include "base/cipher.h"
#include "base/config.h"
#include "engine/app/loop.h"
#include "engine/core/event.h"
#include "engine/io/http.h"
#include "net/game_web.h"
#include "tests/engine/loopback_server.h"
#include "tests/paths.h"

inline std::string webReply(std::string_view json) {
  return LoopbackServer::answer("signed_request=" + base::toBase64(json));
}

// The main queue turns until then; false: ten seconds were not enough.
inline bool turnUntil(const std::function<bool()>& done) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  while (!done() && std::chrono::steady_clock::now() < end) engine::runMainQueue(true);
  return done();
}

class WebPeer {
 public:
  struct Request {
    std::string line{}, body{};  // "POST /quillora/x.php?v=1.00"
    std::string headers{};
  };
  using Answer = std::function<std::string(const Request&)>;

  explicit WebPeer(Answer answer)
      : server_([this, answer = std::move(answer)](const std::string& raw) {
          Request r{.line = raw.substr(0, raw.find(" HTTP/"))};
          r.headers = raw.substr(0, raw.find("\r\n\r\n") + 2);
          r.body = raw.substr(r.headers.size() + 2);
          {
            const std::lock_guard hold(lock_);
            seen_.push_back(r);
          }
          return answer(r);
        }) {
    engine::becomeMainThread();
    std::ostringstream text;
    text << std::ifstream(sourceDir() + "/config/loopback.json").rdbuf();
    std::string config = text.str();
    const std::string origin = "http://127.0.0.1:8080";
    for (size_t at; (at = config.find(origin)) != config.npos;) config.replace(at, origin.size(), server_.url(""));
    char file[] = "/tmp/config.XXXXXX";
    close(mkstemp(file));
    std::ofstream(file) << config;
    loadConfig(file);
    std::filesystem::remove(file);
    GameWeb::destroyInstance();
  }
  ~WebPeer() {
    GameWeb::destroyInstance();
    engine::httpStop();
    engine::clearMainQueue();
  }

  std::vector<Request> seen() {
    const std::lock_guard hold(lock_);
    return seen_;
  }

 private:
  std::mutex lock_;
  std::vector<Request> seen_;
  LoopbackServer server_;
};
