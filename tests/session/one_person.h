/*
 * Plays a social network with one account, whose answers are handed to engine::onMain and raised
 * there as events instead of being returned. login() settles the signed-in state that token() and
 * loggedIn() follow, while userId() gives the id in either state. A graph question is answered
 * with a fixed profile under the caller's own tag, signed in or not.
 */
#pragma once

// A social network where this one person signs in.
#include "engine/app/app.h"
#include "engine/core/event.h"
#include "platform/platform.h"
#include "session/facebook_result.h"

class OnePerson : public platform::Social {
 public:
  explicit OnePerson(std::string id, bool in = false) : id_(std::move(id)), in_(in) {}
  void listen(Listener) override {}
  void login() override {
    // An empty id is the way to a failed login: the event then carries code 1 and token() stays
    // empty.
    in_ = !id_.empty();
    tell("FB::EVENT::LOGIN", in_ ? 0 : 1, "");
  }
  void logout() override { in_ = false; }
  bool loggedIn() override { return in_; }
  std::string token() override { return in_ ? "fb-" + id_ : ""; }
  std::string userId() override { return id_; }
  Ids permissions() override { return {}; }
  void askPermission(const std::string&) override {}
  void graph(const std::string&, const std::string&, const platform::Texts&, const std::string& tag) override {
    tell(tag, 0, R"({"id":")" + id_ + R"(","first_name":"Ann","name":"Ann Lee"})");
  }
  void sendGift(const Ids&, const std::string&, const std::string&, const std::string&) override {}
  void askGift(const Ids&, const std::string&, const std::string&) override {}
  void invite(const Ids&, const std::string&, const std::string&) override {}
  void share(const Share&) override {}

 private:
  // The closure holds its own event name and result, so an answer still waiting does not need this
  // object to be alive.
  static void tell(const std::string& event, int code, std::string text) {
    engine::onMain([event, result = FacebookResult{code, std::move(text)}]() mutable { engine::raise(event, result); });
  }
  const std::string id_;
  bool in_ = false;
};
