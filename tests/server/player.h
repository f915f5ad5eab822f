#pragma once

// A player as the server sees one: real connections, real ciphers, none of the game's code above them.
#include <arpa/inet.h>
#include <httplib.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <optional>
#include <string>
#include <vector>

#include "base/cipher.h"
#include "base/config.h"
#include "base/json.h"
#include "net/aes256.h"
#include "net/net_byte_buffer.h"
#include "net/packet_codec.h"
#include "server/web/json_text.h"

using server::Json;
using server::object;

inline jsonw::Document parsed(std::string_view text) {
  jsonw::Document doc;
  jsonw::parse(doc, text);
  return doc;
}

// ---- What the game posts

inline std::string signedForm(const Json& request, const Config& c) {
  const std::string digest = base::toHex(base::hmacSha1(c.web.key, request.text()));
  return "signed_request=" + base::toBase64(request.text() + "=" + digest);
}

inline std::string slotMessage(const std::string& aesKey, const std::string& dataKey, const Json& request) {
  AES256 cipher(aesKey, AES256::CBC, AES256::PKCS7);
  cipher.set_IV(std::string(16, '\0'));
  const std::string digest = base::toHex(base::hmacSha1(dataKey, request.text()));
  return "signed_request=" + base::toBase64(cipher.encrypt(request.text() + "|" + digest));
}

inline jsonw::Document webAnswer(const std::string& body) {
  const size_t at = body.find("signed_request=");
  return parsed(at == body.npos ? "" : base::fromBase64(body.substr(at + 15)).value_or(""));
}

// ---- The game socket

class GameLink {
 public:
  GameLink(int port, const Config& c) : fd_(socket(AF_INET, SOCK_STREAM, 0)), codec_(c.socket.key, c.socket.iv) {
    sockaddr_in at{};
    at.sin_family = AF_INET;
    at.sin_port = htons(static_cast<uint16_t>(port));
    at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const int on = 1;
    const timeval patience{5, 0};
    setsockopt(fd_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    setsockopt(fd_, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    open_ = connect(fd_, reinterpret_cast<sockaddr*>(&at), sizeof at) == 0;
  }
  ~GameLink() { close(fd_); }
  GameLink(const GameLink&) = delete;

  bool open() const { return open_; }
  int fd() const { return fd_; }
  bool sendBytes(std::string_view bytes) {
    return ::send(fd_, bytes.data(), bytes.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(bytes.size());
  }
  bool send(int protocol, std::string_view data) { return sendBytes(codec_.encode(protocol, data)); }
  bool sendJson(int protocol, const Json& json) {
    NetByteBuffer b;
    b.putString(json.text());
    return send(protocol, b.flip().view());
  }

  std::optional<net::Packet> receive() {  // none: closed, unreadable or silent for too long
    std::vector<char> piece(65536);
    while (got_.empty()) {
      const ssize_t count = recv(fd_, piece.data(), piece.size(), 0);
      if (count <= 0 || !codec_.decode({piece.data(), static_cast<size_t>(count)}, got_)) return std::nullopt;
    }
    net::Packet first = std::move(got_.front());
    got_.erase(got_.begin());
    return first;
  }
  jsonw::Document receiveJson() {
    const std::optional<net::Packet> p = receive();
    return parsed(p && p->data.size() > 4 ? std::string_view(p->data).substr(4) : "");
  }

 private:
  const int fd_;
  bool open_ = false;
  net::PacketCodec codec_;
  std::vector<net::Packet> got_;
};

// ---- All of it

class Player {
 public:
  Player(const Config& c, int webPort, int gamePort, std::string deviceId) : device(std::move(deviceId)), config_(c) {
    moveTo(webPort, gamePort);
  }
  void moveTo(int webPort, int gamePort) {  // where the server is now
    gamePort_ = gamePort;
    http_.emplace("127.0.0.1", webPort);
    http_->set_keep_alive(true);
    http_->set_tcp_nodelay(true);
  }

  std::string device, id = "0", token;
  int status = 0;  // of the last web answer

  std::string post(const std::string& path, const std::string& body) {
    const auto result = http_->Post("/quillora" + path, body, "application/x-www-form-urlencoded");
    status = result ? result->status : -1;
    return result ? result->body : "";
  }
  jsonw::Document web(const std::string& path, Json request = object()) {
    return webAnswer(post(path + "?v=1.00", signedForm(request.add("userid", id), config_)));
  }
  std::string get(const std::string& path) {
    const auto result = http_->Get(path);
    status = result ? result->status : -1;
    return result ? result->body : "";
  }
  jsonw::Document control(const std::string& what) { return parsed(get("/control/" + what)); }
  jsonw::Document state() { return control("state?user=" + id); }
  int64_t coins() { return jsonw::GetInt64(state(), "coin", -1); }

  bool signIn(const Json& more = object()) {
    Json request = object({{"proto", "login"}, {"kind", 2}, {"device_id", device}, {"firstname", "Guest"}});
    if (more.text() != "{}") request = more;
    const jsonw::Document answer = web("/DVMobile.php", request);
    const jsonw::Value* users = jsonw::getArray(jsonw::getObject(answer, "profile"), "jsonUser");
    if (!users || jsonw::GetString(answer, "login") != "success") return false;
    id = jsonw::GetString((*users)[0], "userid");
    token = jsonw::GetString(answer, "token");
    return true;
  }

  // The result of the login: 1 is welcome, -1 no answer.
  int connect() {
    link = std::make_unique<GameLink>(gamePort_, config_);
    NetByteBuffer b;
    b.putULongLong(std::strtoull(id.c_str(), nullptr, 10));
    b.putInt(1);
    for (const std::string& text : {device, session, id, token}) b.putString(text);
    b.putLongLong(20260101000000);
    for (const int n : {0, 1334, 750, 1}) b.putInt(n);
    link->send(70000, b.flip().view());
    const std::optional<net::Packet> answer = link->receive();
    if (!answer || answer->protocol != 70001) return -1;
    NetByteBuffer in;
    in.putBytes(answer->data.data(), static_cast<int>(answer->data.size()));
    in.flip();
    const int result = in.getInt();
    if (result == 1) {
      in.getInt();
      session = std::string(in.getRawByte(60)).c_str();
      answeredId = in.getULongLong();
      in.getUInt();
      answeredCoins = in.getULongLong();
    }
    return result;
  }
  jsonw::Document ask(const Json& request) {
    link->sendJson(60006, request);
    return link->receiveJson();
  }

  // One message of an HTTP machine. Nothing readable leaves a null document.
  jsonw::Document slot(const std::string& path, const std::string& proto, Json more = object()) {
    if (proto == "login") {
      aesKey_ = base::toHex(base::md5(device));
      dataKey_ = base::toHex(base::sha1(device));
    }
    const std::string body = post(slotPath(path), slotBody(proto, more));
    const auto sealed = base::fromBase64(body);
    if (status != 200 || !sealed || sealed->size() < 32) return {};
    AES256 cipher(aesKey_, AES256::CBC, AES256::PKCS7);
    cipher.set_IV(std::string(16, '\0'));
    jsonw::Document answer = parsed(cipher.decrypt(*sealed));
    if (proto == "login") {
      aesKey_ = jsonw::GetString(answer, "sesskey");
      dataKey_ = jsonw::GetString(answer, "datakey");
    }
    return answer;
  }

  std::string slotPath(const std::string& path) const { return "/hlimit" + path + "?sessid=" + device + "&appid=2"; }
  std::string slotBody(const std::string& proto, Json more) const {
    return slotMessage(aesKey_, dataKey_,
                       more.add("ts", 1).add("sessid", device).add("userid", id).add("proto", proto));
  }

  std::unique_ptr<GameLink> link;
  std::string session;
  uint64_t answeredId = 0, answeredCoins = 0;

 private:
  const Config& config_;
  int gamePort_ = 0;
  std::optional<httplib::Client> http_;
  std::string aesKey_, dataKey_;
};
