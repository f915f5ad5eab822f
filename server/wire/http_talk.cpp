#include "server/wire/http_talk.h"

#include <algorithm>
#include <charconv>
#include <optional>

namespace server {
namespace {

constexpr size_t kMostHead = 16384, kMostBody = 1 << 20;
constexpr std::string_view kBlankLine = "\r\n\r\n";

class Memory : public httplib::Stream {
 public:
  explicit Memory(std::string_view in) : in_(in) {}
  std::string out;

  bool is_readable() const override { return !in_.empty(); }
  bool is_writable() const override { return true; }
  ssize_t read(char* to, size_t size) override {
    const size_t count = in_.copy(to, size);
    in_.remove_prefix(count);
    return static_cast<ssize_t>(count);
  }
  ssize_t write(const char* from, size_t size) override {
    out.append(from, size);
    return static_cast<ssize_t>(size);
  }
  void get_remote_ip_and_port(std::string&, int&) const override {}
  void get_local_ip_and_port(std::string&, int&) const override {}
  socket_t socket() const override { return -1; }

 private:
  std::string_view in_;
};

// The value of a header line; the names come in any case.
std::optional<std::string_view> headerOf(std::string_view head, std::string_view name) {
  const auto same = [](char a, char b) { return (a | 0x20) == (b | 0x20); };
  for (size_t at = head.find("\r\n"); at != head.npos; at = head.find("\r\n", at + 2)) {
    std::string_view line = head.substr(at + 2);
    if (line.size() <= name.size() || line[name.size()] != ':') continue;
    if (!std::equal(name.begin(), name.end(), line.begin(), same)) continue;
    line = line.substr(name.size() + 1, line.find("\r\n") - name.size() - 1);
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    return line;
  }
  return std::nullopt;
}

}  // namespace

HttpTalk::HttpTalk(Answer answer) : answer_(std::move(answer)) {
  set_keep_alive_max_count(1000000);
  set_keep_alive_timeout(300);
  set_pre_routing_handler([this](const httplib::Request& in, httplib::Response& out) {
    WebRequest request{in.method, in.path, {}, std::string(body_)};
    for (const auto& [name, value] : in.params) request.query.emplace(name, value);
    given_ = answer_(request);
    out.status = given_.status;
    out.set_content(given_.body, given_.type);
    return HandlerResponse::Handled;
  });
}

int64_t HttpTalk::requestSize(std::string_view stream) {
  const size_t end = stream.substr(0, kMostHead).find(kBlankLine);
  if (end == stream.npos) return stream.size() < kMostHead ? 0 : -1;
  const std::string_view head = stream.substr(0, end + 2);
  if (headerOf(head, "transfer-encoding")) return -1;
  size_t body = 0;
  if (const auto length = headerOf(head, "content-length")) {
    const auto [last, error] = std::from_chars(length->data(), length->data() + length->size(), body);
    if (error != std::errc() || last != length->data() + length->size() || body > kMostBody) return -1;
  }
  const size_t size = end + kBlankLine.size() + body;
  return stream.size() >= size ? static_cast<int64_t>(size) : 0;
}

HttpTalk::Spoken HttpTalk::speak(std::string_view request) {
  body_ = request.substr(request.find(kBlankLine) + kBlankLine.size());
  given_ = {400};
  Memory memory(request);
  bool last = false;
  const bool written = process_request(memory, false, last, nullptr);
  return {std::move(memory.out), std::move(given_), last || !written};
}

}  // namespace server
