#include "server/wire/web_port.h"

#include <fcntl.h>
#include <microhttpd.h>
#include <sys/epoll.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <optional>
#include <stdexcept>
#include <utility>

#include "server/wire/sockets.h"

namespace server {
namespace {

using Clock = std::chrono::steady_clock;

constexpr size_t kMaxHead = 16384, kMaxBody = 1 << 20, kMaxOfAllBodies = 16 << 20;
constexpr unsigned kIdleSeconds = 300;
constexpr unsigned kLeaving = 32;  // dropped connections that the library has not closed yet
constexpr int kIdleSweepMs = 5000;

WebPort::Name nextWebName() {
  static WebPort::Name last = 0;
  return ++last;
}

MHD_Response* fileResponse(const std::string& path) {
  const int fd = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (fd < 0) return nullptr;
  struct stat file {};
  MHD_Response* response = fstat(fd, &file) == 0 ? MHD_create_response_from_fd64(file.st_size, fd) : nullptr;
  if (!response) close(fd);
  return response;
}

}  // namespace

struct WebPort::Client {
  WebPort& port;
  MHD_Connection* const connection;
  const int fd;
  const Name name = nextWebName();
  Clock::time_point lastHeard = Clock::now();
  std::string body{};
  std::optional<WebAnswer> answer{};  // on its way
  Receipt last{};                     // gone out since the client has last spoken
  bool paused = false, stalled = false, dropped = false;
};

struct WebPort::Callbacks {
  static MHD_Result accept(void* self, const sockaddr* client, socklen_t) {
    return ofOwnUser(*client, static_cast<WebPort*>(self)->number_) ? MHD_YES : MHD_NO;
  }

  static void connection(void* self, MHD_Connection* c, void** context, MHD_ConnectionNotificationCode what) {
    WebPort& port = *static_cast<WebPort*>(self);
    if (what == MHD_CONNECTION_NOTIFY_STARTED) {
      if (port.open_ >= mostConnections()) port.dropQuietest(false);
      const int fd = MHD_get_connection_info(c, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd;
      auto client = std::make_unique<Client>(Client{port, c, fd});
      *context = client.get();
      port.clients_[client->name] = std::move(client);
      ++port.open_;
    } else if (auto* client = static_cast<Client*>(*context)) {
      port.endExchange(*client);
      port.open_ -= !client->dropped;
      port.clients_.erase(Name{client->name});
    }
  }

  // Called for the head, for each piece of the body, at the request's end, and once more after a pause.
  static MHD_Result request(void*, MHD_Connection* c, const char* path, const char* method, const char*,
                            const char* piece, size_t* size, void** context) {
    auto& client =
        *static_cast<Client*>(MHD_get_connection_info(c, MHD_CONNECTION_INFO_SOCKET_CONTEXT)->socket_context);
    client.lastHeard = Clock::now();
    if (client.dropped) return MHD_NO;
    client.last = {};
    if (!std::exchange(*context, &client)) return MHD_YES;
    const bool good = *size > 0       ? client.port.takeBody(client, {piece, std::exchange(*size, 0)})
                      : client.answer ? client.port.send(client)
                                      : client.port.answer(client, method, path);
    return good ? MHD_YES : MHD_NO;
  }

  static void completed(void*, MHD_Connection*, void** context, MHD_RequestTerminationCode how) {
    auto* client = static_cast<Client*>(*context);
    if (!client) return;
    const Receipt receipt = client->answer ? client->answer->delivery.receipt : Receipt{};
    if (how == MHD_REQUEST_TERMINATED_COMPLETED_OK && receipt.player) client->port.goneOut_(client->last = receipt);
    client->port.endExchange(*client);
  }

  static MHD_Result queryMember(void* request, MHD_ValueKind, const char* name, const char* value) {
    static_cast<WebRequest*>(request)->query.emplace(name, value ? value : "");
    return MHD_YES;
  }

  // Half of the body, then silence for as long as an idle connection lasts.
  static ssize_t firstHalf(void* context, uint64_t at, char* to, size_t most) {
    Client& client = *static_cast<Client*>(context);
    const std::string_view half(client.answer->body.data(), client.answer->body.size() / 2);
    if (at < half.size()) return static_cast<ssize_t>(half.copy(to, most, at));
    if (client.paused) return 0;
    if (std::exchange(client.stalled, true)) return MHD_CONTENT_READER_END_WITH_ERROR;
    client.port.pause(client, kIdleSeconds * 1000);
    return 0;
  }
};

WebPort::WebPort(Loop& loop, int port, Heard goneOut, Heard unread, Answer answer)
    : loop_(loop), goneOut_(std::move(goneOut)), unread_(std::move(unread)), answer_(std::move(answer)), number_(port) {
  const int listener = listenOn(number_);
  if (listener < 0) throw std::runtime_error("port " + std::to_string(port) + " is taken");
  std::signal(SIGPIPE, SIG_IGN);  // sendfile has no flag against it
  // clang-format off
  daemon_ = MHD_start_daemon(MHD_USE_EPOLL | MHD_ALLOW_SUSPEND_RESUME, 0, Callbacks::accept, this, Callbacks::request, this,
                             MHD_OPTION_LISTEN_SOCKET, listener,
                             MHD_OPTION_NOTIFY_CONNECTION, Callbacks::connection, this,
                             MHD_OPTION_NOTIFY_COMPLETED, Callbacks::completed, this,
                             MHD_OPTION_CONNECTION_LIMIT, static_cast<unsigned>(mostConnections()) + kLeaving,
                             MHD_OPTION_CONNECTION_MEMORY_LIMIT, kMaxHead,
                             MHD_OPTION_CONNECTION_TIMEOUT, kIdleSeconds,
                             MHD_OPTION_SIGPIPE_HANDLED_BY_APP, 1,
                             MHD_OPTION_END);
  // clang-format on
  if (!daemon_) throw std::runtime_error("no web server on port " + std::to_string(number_));
  events_ = MHD_get_daemon_info(daemon_, MHD_DAEMON_INFO_EPOLL_FD)->epoll_fd;
  loop_.watch(events_, EPOLLIN, [this](uint32_t) { run(); });
  sweep();
}

WebPort::~WebPort() {
  *alive_ = false;
  loop_.forget(events_);
  for (const auto& [name, client] : clients_) resume(*client);  // the library insists
  MHD_stop_daemon(daemon_);
}

// ---- driving the library

void WebPort::run() {
  for (const auto& [name, client] : clients_) {
    if (client->last.player && wasReset(client->fd)) unread_(std::exchange(client->last, {}));
  }
  MHD_run(daemon_);
  MHD_UNSIGNED_LONG_LONG ms = 0;
  const bool more = MHD_get_timeout(daemon_, &ms) == MHD_YES && ms == 0;
  if (!more || std::exchange(runDue_, true)) return;
  later(0, [this] {  // after everybody else's turn
    runDue_ = false;
    run();
  });
}

void WebPort::sweep() {
  run();  // closes idle connections
  later(kIdleSweepMs, [this] { sweep(); });
}

void WebPort::later(int ms, std::function<void()> what) {
  loop_.after(ms, [alive = alive_, what = std::move(what)] {
    if (*alive) what();
  });
}

// ---- one exchange

bool WebPort::takeBody(Client& client, std::string_view piece) {
  if (client.body.size() + piece.size() > kMaxBody) return false;
  client.body += piece;
  held_ += piece.size();
  while (held_ > kMaxOfAllBodies) dropQuietest(true);
  return true;
}

bool WebPort::answer(Client& client, const char* method, const char* path) {
  held_ -= client.body.size();
  const auto header = [&](const char* name) {
    const char* value = MHD_lookup_connection_value(client.connection, MHD_HEADER_KIND, name);
    return std::string(value ? value : "");
  };
  WebRequest request{method, path, {}, std::exchange(client.body, {}), header("Host"), header("Origin")};
  MHD_get_connection_values(client.connection, MHD_GET_ARGUMENT_KIND, Callbacks::queryMember, &request);
  client.answer = answer_(client.name, request);
  if (client.answer->delivery.lateMs <= 0) return send(client);
  pause(client, client.answer->delivery.lateMs);
  return true;
}

bool WebPort::send(Client& client) {
  WebAnswer& a = *client.answer;
  if (a.delivery.cut || hungUp(client.fd)) return false;
  MHD_Response* response =
      a.delivery.half  ? MHD_create_response_from_callback(std::max<size_t>(a.body.size(), 1), kMaxHead,
                                                           Callbacks::firstHalf, &client, nullptr)
      : a.file.empty() ? MHD_create_response_from_buffer(a.body.size(), a.body.data(), MHD_RESPMEM_MUST_COPY)
                       : fileResponse(a.file);
  if (!response) return false;
  MHD_add_response_header(response, MHD_HTTP_HEADER_CONTENT_TYPE, a.type.c_str());
  const bool queued = MHD_queue_response(client.connection, static_cast<unsigned>(a.status), response) == MHD_YES;
  MHD_destroy_response(response);
  return queued;
}

void WebPort::endExchange(Client& client) {
  held_ -= std::exchange(client.body, {}).size();
  client.answer.reset();
}

// ---- holding up and sending away

void WebPort::pause(Client& client, int ms) {
  MHD_suspend_connection(client.connection);
  client.paused = true;
  later(ms, [this, name = client.name] {
    if (const auto still = clients_.find(name); still != clients_.end()) resume(*still->second);
  });
}

void WebPort::resume(Client& client) {
  if (!std::exchange(client.paused, false)) return;
  MHD_resume_connection(client.connection);
  later(0, [this] { run(); });
}

// The library closes a connection once it finds it shut.
void WebPort::drop(Client& client) {
  open_ -= !std::exchange(client.dropped, true);
  held_ -= std::exchange(client.body, {}).size();
  shutdown(client.fd, SHUT_RDWR);
  resume(client);
}

void WebPort::dropQuietest(bool withBody) {
  Client* quietest = nullptr;
  for (const auto& [name, client] : clients_) {
    if (withBody ? client->body.empty() : client->dropped || client->paused) continue;
    if (!quietest || client->lastHeard < quietest->lastHeard) quietest = client.get();
  }
  if (quietest) drop(*quietest);
}

void WebPort::dropAll(Name except) {
  for (const auto& [name, client] : clients_) {
    if (name != except) drop(*client);
  }
}

}  // namespace server
