// A push service that starts and then never has anything to say: the push token stays empty.
#include "platform/stand_ins.h"

namespace platform {
namespace {

class SilentPush final : public Push {
 public:
  bool start(Listener) override { return true; }
  void askIds() override {}
  void subscribe(bool) override {}
};

}  // namespace

std::shared_ptr<Push> makePush() {
  return std::make_shared<SilentPush>();
}

}  // namespace platform
