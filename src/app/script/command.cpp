#include "app/script/command.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <map>
#include <sstream>
#include <stdexcept>

namespace play {
namespace {

std::map<Words, Command>& commands() {
  static std::map<Words, Command> all;
  return all;
}

auto& scenes() {
  static std::map<std::string_view, bool (*)()> all;
  return all;
}

Words split(std::string_view text) {
  std::istringstream words{std::string(text)};
  return {std::istream_iterator<std::string>(words), {}};
}

}  // namespace

Words Command::name() const {
  Words words = split(usage);
  words.erase(std::find_if(words.begin(), words.end(), [](const auto& w) { return w[0] < 'a' || w[0] > 'z'; }),
              words.end());
  return words;
}

bool Command::takes(size_t arguments) const {
  const size_t words = name().size() + arguments;
  return words >= split(usage.substr(0, usage.find('['))).size() &&
         (words <= split(usage).size() || usage.find("...") != usage.npos);
}

Commands::Commands(std::initializer_list<Command> rows) {
  for (const Command& c : rows) commands().emplace(c.name(), c);
}

const Command* Commands::find(const Words& line) {
  for (auto length = std::min<std::ptrdiff_t>(2, std::ssize(line)); length > 0; --length) {
    const auto found = commands().find({line.begin(), line.begin() + length});
    if (found != commands().end()) return &found->second;
  }
  return nullptr;
}

SceneName::SceneName(std::string_view name, bool (*runs)()) {
  scenes()[name] = runs;
}

bool (*SceneName::find(std::string_view name))() {
  return scenes().contains(name) ? scenes().at(name) : nullptr;
}

double number(const Words& w, size_t at, double otherwise) {
  if (at >= w.size()) return otherwise;
  char* end = nullptr;
  const double value = std::strtod(w[at].c_str(), &end);
  if (w[at].empty() || *end) throw std::invalid_argument("\"" + w[at] + "\" is no number");
  return value;
}

}  // namespace play
