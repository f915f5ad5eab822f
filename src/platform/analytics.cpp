// Nobody counts visitors on the desktop: the log tells what would have been counted.
#include "engine/core/log.h"
#include "platform/stand_ins.h"

namespace platform {
namespace {

// The further texts may name the player or an order, so they stay out of the log.
class LogAnalytics final : public Analytics {
 public:
  void screen(std::string_view name) override {
    engine::notef("analytics: screen %.*s", static_cast<int>(name.size()), name.data());
  }
  void event(std::string_view name, float value, const Texts&) override {
    engine::notef("analytics: %.*s %g", static_cast<int>(name.size()), name.data(), value);
  }
  void purchase(float amount, std::string_view currency, const Texts&) override {
    engine::notef("analytics: purchase %.2f %.*s", amount, static_cast<int>(currency.size()), currency.data());
  }
  std::string installId() override { return ""; }
};

}  // namespace

std::shared_ptr<Analytics> makeAnalytics() {
  return std::make_shared<LogAnalytics>();
}

}  // namespace platform
