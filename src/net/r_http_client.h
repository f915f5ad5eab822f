#pragma once

// Web requests without waiting: each client has one worker that makes them one after the other, and the answers come
// back on the main thread in the same order. Everything here belongs to the main thread.
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/io/http.h"

class RHttpClient;
struct RHttpResponse;

struct RHttpRequest {
  enum Type { Get, Post, Put, Delete, Unset };
  using Callback = std::function<void(RHttpClient&, const RHttpResponse&)>;

  Type requestType = Unset;  // unset: answered as failed, without asking anybody
  std::string url{};
  std::string requestData{};                         // sent with Post and Put
  std::string tag{};                                 // the caller's own
  Callback callback{};                               // always called, unless the client ends before
  std::vector<std::string> headers{};                // "Name: value"
  bool (*lost)(const engine::HttpReply&) = nullptr;  // yes: sent once more before any other; the worker asks
};

struct RHttpResponse {
  RHttpRequest request{};
  bool succeed = false;      // some status came, 404 included
  int64_t responseCode = 0;  // -1: no answer
  std::string responseData{}, responseHeader{};
  std::string errorBuffer{};  // why not, when it did not succeed
};

class RHttpClient {
 public:
  static std::unique_ptr<RHttpClient> create();
  ~RHttpClient() { destory(); }
  RHttpClient(const RHttpClient&) = delete;
  RHttpClient& operator=(const RHttpClient&) = delete;

  void send(std::unique_ptr<RHttpRequest> request);  // null: nothing
  // No call-back runs any more and what waits is never sent. Does not wait for the exchange that is under way. A
  // call-back may end its own client.
  void destory();

  // Seconds, for exchanges that start from now on.
  void setTimeoutForConnect(int seconds);
  void setTimeoutForRead(int seconds);  // silence of the server

  // ---- kept for others: the game itself calls none of these ----
  int getTimeoutForConnect() const;
  int getTimeoutForRead() const;

 private:
  friend class RHttpWorkers;
  struct Line;  // shared with the worker, which may outlive the client
  RHttpClient();
  std::shared_ptr<Line> line_;
  bool started_ = false;
};
