// HTTP over libcurl, and the one worker behind httpSend.
#include "engine/io/http.h"

#include <curl/curl.h>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

#include "engine/app/app.h"
#include "engine/core/log.h"
#include "engine/io/silence.h"
#include "engine/io/transfer_rules.h"

namespace engine {
namespace {

const CURLcode kReady = curl_global_init(CURL_GLOBAL_DEFAULT);  // before main, while there is one thread

std::atomic<unsigned> runs{0};  // counts httpStop: an exchange ends with the run it began in

struct Free {
  void operator()(CURL* c) const { curl_easy_cleanup(c); }
  void operator()(curl_slist* l) const { curl_slist_free_all(l); }
};
using Lines = std::unique_ptr<curl_slist, Free>;

constexpr size_t kMaxBody = 16 << 20;  // bytes; an answer without end is none

size_t takeBody(char* data, size_t one, size_t count, void* reply) {
  std::string& body = static_cast<HttpReply*>(reply)->body;
  if (body.size() + one * count > kMaxBody) return 0;
  body.append(data, one * count);
  return one * count;
}

size_t takeHeader(char* data, size_t one, size_t count, void* reply) {
  std::string& headers = static_cast<HttpReply*>(reply)->headers;
  const std::string_view line(data, one * count);
  if (line.starts_with("HTTP/")) {
    headers.clear();  // those before belong to a redirect
  } else if (line != "\r\n") {
    headers += line;
  }
  return one * count;
}

// What an exchange waits for.
struct Wait {
  CURL* easy;
  unsigned run;
  Silence silence;
};

// Asked before each request of the exchange, so also before the ones that a redirect adds.
int checkAddress(void* wait, char*, char*, int, int) {
  auto& w = *static_cast<Wait*>(wait);
  const char* address = nullptr;
  curl_easy_getinfo(w.easy, CURLINFO_EFFECTIVE_URL, &address);
  w.silence.begin();
  return reachOf(address) == Reach::Refused ? CURL_PREREQFUNC_ABORT : CURL_PREREQFUNC_OK;
}

// Called at least once a second. Anything but 0 ends the exchange.
int checkWait(void* wait, curl_off_t, curl_off_t got, curl_off_t, curl_off_t sent) {
  auto& w = *static_cast<Wait*>(wait);
  return w.run != runs.load() || w.silence.tooLong(got, sent);
}

Lines headerLines(const HttpCall& c) {
  Lines lines(curl_slist_append(nullptr, "Expect:"));  // without a value: not sent
  for (const std::string& h : c.headers) {
    const bool sound = h.find(':') != h.npos && h.find_first_of("\r\n") == h.npos;
    if (lines && sound) curl_slist_append(lines.get(), h.c_str());  // the head of the list stays
  }
  return lines;
}

void setMethod(CURL* easy, const HttpCall& c) {
  if (c.method == "POST" || c.method == "PUT") {
    curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(c.body.size()));
    curl_easy_setopt(easy, CURLOPT_POSTFIELDS, c.body.data());
  }
  if (c.method == "HEAD") {
    curl_easy_setopt(easy, CURLOPT_NOBODY, 1L);
  } else if (c.method != "GET" && c.method != "POST") {
    curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, c.method.c_str());
  }
}

HttpReply exchange(const HttpCall& c, unsigned run) {
  const Pending open;
  HttpReply reply;
  const std::unique_ptr<CURL, Free> easy(curl_easy_init());
  if (!easy || reachOf(c.url.c_str()) == Reach::Refused) {
    reply.reason = easy ? "address refused" : "no memory";
    return reply;
  }
  Wait wait{easy.get(), run, {easy.get(), std::chrono::seconds(c.readSeconds)}};
  const Lines lines = headerLines(c);
  char fault[CURL_ERROR_SIZE] = "";
  setTransferRules(easy.get(), c.url, "http,https", c.connectSeconds);
  setMethod(easy.get(), c);
  curl_easy_setopt(easy.get(), CURLOPT_HTTPHEADER, lines.get());
  curl_easy_setopt(easy.get(), CURLOPT_ERRORBUFFER, fault);
  curl_easy_setopt(easy.get(), CURLOPT_WRITEFUNCTION, takeBody);
  curl_easy_setopt(easy.get(), CURLOPT_WRITEDATA, &reply);
  curl_easy_setopt(easy.get(), CURLOPT_HEADERFUNCTION, takeHeader);
  curl_easy_setopt(easy.get(), CURLOPT_HEADERDATA, &reply);
  curl_easy_setopt(easy.get(), CURLOPT_PREREQFUNCTION, checkAddress);
  curl_easy_setopt(easy.get(), CURLOPT_PREREQDATA, &wait);
  curl_easy_setopt(easy.get(), CURLOPT_XFERINFOFUNCTION, checkWait);
  curl_easy_setopt(easy.get(), CURLOPT_XFERINFODATA, &wait);
  curl_easy_setopt(easy.get(), CURLOPT_NOPROGRESS, 0L);

  const CURLcode result = curl_easy_perform(easy.get());
  if (result == CURLE_OK) {
    long status = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    reply.status = static_cast<int>(status);
    return reply;
  }
  long sent = 0;  // bytes of requests: none before a connection stands and its certificate is accepted
  curl_easy_getinfo(easy.get(), CURLINFO_REQUEST_SIZE, &sent);
  const std::string why = *fault ? fault : curl_easy_strerror(result);
  if (sent == 0 && run == runs) logf("http: %s", why.c_str());  // the end of a run is no fault
  return {.reason = sent == 0 ? "connect failed" : why};        // half an answer is none
}

HttpReply callInRun(const HttpCall& c, unsigned run) {
  HttpReply reply = exchange(c, run);
  return c.lost && c.lost(reply) ? exchange(c, run) : reply;
}

// Makes the exchanges of httpSend one after the other, so the answers keep the order of sending.
class Sender {
 public:
  ~Sender() { stop(); }

  void send(HttpCall c, std::function<void(const HttpReply&)> done) {
    std::lock_guard hold(lock_);
    jobs_.push_back({std::move(c), std::move(done), std::make_unique<Pending>()});
    if (!worker_.joinable()) worker_ = std::thread([this] { work(); });
    wake_.notify_one();
  }

  void stop() {
    std::thread worker;
    {
      std::lock_guard hold(lock_);
      ++runs;
      ending_ = true;
      worker.swap(worker_);
    }
    wake_.notify_one();
    if (worker.joinable()) worker.join();
    std::deque<Job> forgotten;  // their closures hold nodes: they end here, on the caller's thread
    std::lock_guard hold(lock_);
    ending_ = false;
    forgotten.swap(jobs_);
  }

 private:
  struct Job {
    HttpCall call;
    std::function<void(const HttpReply&)> done;
    std::unique_ptr<Pending> open;
  };

  void work() {
    std::unique_lock hold(lock_);
    while (true) {
      wake_.wait(hold, [this] { return ending_ || !jobs_.empty(); });
      if (ending_) return;
      const Job& next = jobs_.front();  // stays in the queue, where a push moves nothing
      const unsigned run = runs;        // read before anybody can end it
      hold.unlock();
      HttpReply reply = callInRun(next.call, run);
      hold.lock();
      if (ending_) return;
      Job job = std::move(jobs_.front());
      jobs_.pop_front();
      onMain([done = std::move(job.done), reply = std::move(reply)] {
        if (done) done(reply);
      });
    }
  }

  std::mutex lock_;
  std::condition_variable wake_;
  std::deque<Job> jobs_;
  std::thread worker_;
  bool ending_ = false;
};

Sender& sender() {
  static Sender s;
  return s;
}

}  // namespace

HttpReply httpCall(const HttpCall& c) {
  return callInRun(c, runs);
}

void httpSend(HttpCall c, std::function<void(const HttpReply&)> done) {
  sender().send(std::move(c), std::move(done));
}

void httpStop() {
  sender().stop();
}

}  // namespace engine
