#include "server/debug/faults.h"

#include <iterator>

namespace server {
namespace {

constexpr unsigned kWeb = Faults::Page | Faults::HttpMachine, kMachines = Faults::HttpMachine | Faults::SocketMachine,
                   kSocket = Faults::SocketLogin | Faults::SocketMachine | Faults::KeepAlive,
                   kAll = kWeb | kSocket | Faults::Download;

struct Kind {
  std::string_view name;
  unsigned answerers;
};
constexpr Kind kKinds[] = {
    {"late", kAll},
    {"cut", kAll},
    {"half", kAll},
    {"sign", kWeb},
    {"status", kWeb | Faults::Download},
    {"nomarker", kWeb | Faults::SocketMachine},
    {"empty", kWeb | Faults::SocketMachine | Faults::Download},
    {"badjson", kWeb | Faults::SocketMachine},
    {"retcode", kMachines},
    {"short", kMachines},
    {"absurd", kMachines},
    {"otheruser", Faults::SocketLogin},
    {"duplicate", kSocket},
    {"badpacket", kSocket},
    {"badzip", Faults::Download},
    {"outzip", Faults::Download},
};

unsigned answerersOf(std::string_view kind) {
  const auto found = std::find_if(std::begin(kKinds), std::end(kKinds), [&](const Kind& k) { return k.name == kind; });
  return found == std::end(kKinds) ? 0 : found->answerers;
}

}  // namespace

bool Faults::known(std::string_view kind) {
  return answerersOf(kind) != 0;
}

std::optional<Fault> Faults::take(Answerer who, std::initializer_list<std::string_view> names,
                                  std::string_view request) {
  for (auto f = waiting_.begin(); f != waiting_.end(); ++f) {
    if (!(answerersOf(f->kind) & who)) continue;
    if (!f->path.empty() && std::find(names.begin(), names.end(), f->path) == names.end()) continue;
    const Fault taken = *f;
    if (taken.count == Fault::kEverySecond) {
      const auto [asked, fresh] = spoiled_.insert(std::string(*names.begin()) + std::string(request));
      if (fresh) return taken;
      spoiled_.erase(asked);
      continue;
    }
    if (--f->count <= 0) waiting_.erase(f);
    return taken;
  }
  return std::nullopt;
}

}  // namespace server
