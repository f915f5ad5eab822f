#include "net/r_http_client.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/app/app.h"

struct RHttpClient::Line {
  struct Job {
    std::shared_ptr<RHttpResponse> response;
    std::unique_ptr<engine::Pending> open;
  };
  std::mutex lock;                // for all but the first
  RHttpClient* client = nullptr;  // main thread; null once it has ended
  std::condition_variable wake;
  std::deque<Job> jobs;
  int connectSeconds = 30, readSeconds = 60;
  bool ending = false, ended = false;
};

namespace {

constexpr const char* kMethods[] = {"GET", "POST", "PUT", "DELETE"};

void exchange(RHttpResponse& r, int connectSeconds, int readSeconds) {
  if (r.request.requestType >= RHttpRequest::Unset) return;
  const engine::HttpReply reply = engine::httpCall({.method = kMethods[r.request.requestType],
                                                    .url = r.request.url,
                                                    .body = r.request.requestData,
                                                    .headers = r.request.headers,
                                                    .connectSeconds = connectSeconds,
                                                    .readSeconds = readSeconds,
                                                    .lost = r.request.lost});
  r.succeed = reply.status != -1;
  r.responseCode = reply.status;
  r.responseData = reply.body;
  r.responseHeader = reply.headers;
  r.errorBuffer = reply.reason;
}

}  // namespace

// The worker and what becomes of it. A worker whose client has gone may still be inside an exchange: it is waited for
// when the program ends, after the engine has broken off all exchanges.
class RHttpWorkers {
 public:
  using Line = std::shared_ptr<RHttpClient::Line>;

  ~RHttpWorkers() {
    for (Worker& w : all_) {
      end(*w.line);
      w.thread.join();
    }
  }
  void start(const Line& line) {
    clearAway();
    all_.push_back({line, std::thread([line] { work(line); })});
  }

  static void end(RHttpClient::Line& line) {
    std::deque<RHttpClient::Line::Job> dropped;  // ends after the lock
    {
      const std::lock_guard hold(line.lock);
      line.ending = true;
      dropped.swap(line.jobs);
    }
    line.wake.notify_one();
  }

 private:
  struct Worker {
    Line line;
    std::thread thread;
  };

  void clearAway() {
    std::erase_if(all_, [](Worker& w) {
      {
        const std::lock_guard hold(w.line->lock);
        if (!w.line->ended) return false;
      }
      w.thread.join();
      return true;
    });
  }

  static void work(const Line& line) {
    std::unique_lock hold(line->lock);
    while (true) {
      line->wake.wait(hold, [&] { return line->ending || !line->jobs.empty(); });
      if (line->ending) break;
      RHttpClient::Line::Job job = std::move(line->jobs.front());
      line->jobs.pop_front();
      const int connect = line->connectSeconds, read = line->readSeconds;
      hold.unlock();
      exchange(*job.response, connect, read);
      // Also when the client has gone: what the call-back holds must end on the main thread.
      engine::onMain([line, response = std::move(job.response)] {
        const RHttpRequest::Callback& callback = response->request.callback;
        if (line->client && callback) callback(*line->client, *response);
      });
      hold.lock();
    }
    line->ended = true;
  }

  std::vector<Worker> all_;
};

namespace {
RHttpWorkers workers;
}

std::unique_ptr<RHttpClient> RHttpClient::create() {
  return std::unique_ptr<RHttpClient>(new RHttpClient);
}

RHttpClient::RHttpClient() : line_(std::make_shared<Line>()) {
  line_->client = this;
}

void RHttpClient::send(std::unique_ptr<RHttpRequest> request) {
  if (!request || !line_->client) return;
  auto response = std::make_shared<RHttpResponse>();
  response->request = std::move(*request);
  {
    const std::lock_guard hold(line_->lock);
    line_->jobs.push_back({std::move(response), std::make_unique<engine::Pending>()});
  }
  line_->wake.notify_one();
  if (!started_) workers.start(line_);
  started_ = true;
}

void RHttpClient::destory() {
  line_->client = nullptr;
  RHttpWorkers::end(*line_);
}

void RHttpClient::setTimeoutForConnect(int seconds) {
  const std::lock_guard hold(line_->lock);
  line_->connectSeconds = seconds;
}
int RHttpClient::getTimeoutForConnect() const {
  const std::lock_guard hold(line_->lock);
  return line_->connectSeconds;
}
void RHttpClient::setTimeoutForRead(int seconds) {
  const std::lock_guard hold(line_->lock);
  line_->readSeconds = seconds;
}
int RHttpClient::getTimeoutForRead() const {
  const std::lock_guard hold(line_->lock);
  return line_->readSeconds;
}
