#include "app/play_script.h"

#include <cstdio>
#include <filesystem>
#include <fstream>

#include "app/player.h"
#include "app/private_game.h"
#include "app/stage_view.h"

namespace {

// Words with blanks stand in quotes; '#' at a word's beginning starts a comment.
play::Player::Words wordsOf(const std::string& line) {
  play::Player::Words words;
  for (size_t i = 0; i < line.size();) {
    if (std::isspace(static_cast<unsigned char>(line[i]))) {
      ++i;
      continue;
    }
    if (line[i] == '#') break;
    const bool quoted = line[i] == '"';
    const size_t from = quoted ? i + 1 : i;
    size_t to = quoted ? line.find('"', from) : line.find_first_of(" \t\r", from);
    if (to == line.npos) to = line.size();
    words.push_back(line.substr(from, to - from));
    i = to + 1;
  }
  return words;
}

int playLines(std::istream& script, play::Player& player, const std::string& name) {
  std::string line;
  for (int number = 1; std::getline(script, line); ++number) {
    const play::Player::Words words = wordsOf(line);
    if (words.empty()) continue;
    std::printf("%s\n", line.c_str());
    std::fflush(stdout);
    const std::string fault = player.run(words);
    if (fault.empty()) continue;
    const std::string picture = std::filesystem::path(name).stem().string() + "-failed.png";
    player.shot(picture);
    std::printf("line %d failed: %s. See %s. On stage, front to back:\n ", number, fault.c_str(), picture.c_str());
    size_t shown = 0;
    for (const std::string& n : play::namesOnStage()) {
      if (++shown <= 60) std::printf(" %s", n.c_str());
    }
    std::printf("\n");
    return 1;
  }
  return 0;
}

}  // namespace

int playScript(const PlayOptions& options) {
  std::ifstream script(options.script);
  if (!script) {
    std::printf("%s cannot be read\n", options.script.c_str());
    return 1;
  }
  play::PrivateGame game(options.seed, options.tall, options.out);
  if (!game.fault().empty()) {
    std::printf("%s\n", game.fault().c_str());
    return 1;
  }
  play::Player player(game, options.out);
  return playLines(script, player, options.script);
}
