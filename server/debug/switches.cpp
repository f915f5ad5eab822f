#include "server/debug/switches.h"

#include <map>
#include <set>

namespace server {
namespace {

auto& switches() {
  static std::map<std::string, const Switch*, std::less<>> all;
  return all;
}

auto& interruptions() {
  static std::set<std::string, std::less<>> all;
  return all;
}

}  // namespace

Switch::Switch(std::string_view name, Apply apply) : name(name), apply(apply) {
  switches()[this->name] = this;
}

const Switch* Switch::find(std::string_view name) {
  const auto found = switches().find(name);
  return found == switches().end() ? nullptr : found->second;
}

std::string Switch::value(const Core& core) const {
  return core.switches.contains(name) ? core.switches.at(name) : "";
}

std::string Switch::take(Core& core) const {
  const std::string once = value(core);
  core.switches.erase(name);
  return once;
}

Interruption::Interruption(std::string_view name) : name_(name) {
  interruptions().insert(name_);
}

bool Interruption::known(std::string_view name) {
  return interruptions().contains(name);
}

bool Interruption::allowed(const Core& core) const {
  return !core.setup.with || ("," + *core.setup.with + ",").find("," + name_ + ",") != std::string::npos;
}

}  // namespace server
