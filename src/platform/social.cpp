// A social network where nobody ever logs in: every request is answered, and always with no.
#include "platform/stand_ins.h"

namespace platform {
namespace {

constexpr char kNobody[] = "Nobody is logged in.";

class NoSocial final : public Social {
 public:
  void listen(Listener l) override { listener_ = std::make_shared<Listener>(std::move(l)); }
  void login() override { refuse(&Listener::login); }
  void logout() override {}
  bool loggedIn() override { return false; }
  std::string token() override { return ""; }
  std::string userId() override { return ""; }
  Ids permissions() override { return {}; }
  void askPermission(const std::string&) override { refuse(&Listener::permission); }
  void graph(const std::string&, const std::string&, const Texts&, const std::string& tag) override {
    later([to = std::weak_ptr(listener_), tag] {
      const auto l = to.lock();
      if (l && l->graph) l->graph(tag, std::string(R"({"error":{"message":")") + kNobody + R"("}})");
    });
  }
  void sendGift(const Ids&, const std::string&, const std::string&, const std::string&) override {
    refuse(&Listener::sendGift);
  }
  void askGift(const Ids&, const std::string&, const std::string&) override { refuse(&Listener::askGift); }
  void invite(const Ids&, const std::string&, const std::string&) override { refuse(&Listener::invite); }
  void share(const Share&) override { refuse(&Listener::share); }

 private:
  void refuse(Outcome Listener::*kind) {
    later([to = std::weak_ptr(listener_), kind] {
      const auto l = to.lock();  // null: another listener has taken its place
      if (l && (*l).*kind) ((*l).*kind)(false, kNobody);
    });
  }
  std::shared_ptr<Listener> listener_ = std::make_shared<Listener>();
};

}  // namespace

std::shared_ptr<Social> makeSocial() {
  return std::make_shared<NoSocial>();
}

}  // namespace platform
