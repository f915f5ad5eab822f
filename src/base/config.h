#pragma once

// Where the servers are and which keys are shared with them: read once from the settings file, by game and server
// alike. The committed file serves this machine only; all secrets live in that file and nowhere else.
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

struct Config {
  struct Web {
    std::string origin, key;  // the key's characters themselves sign, not the bytes they spell
  } web;
  struct Content {
    std::string origin;
  } content;
  struct Socket {
    std::string hosts;  // joined by "|"
    std::array<int, 3> ports{};
    std::string key, iv;  // 16 bytes each
  } socket;
  struct Data {
    std::string key, iv;  // 16 bytes each
  } data;
  struct Reward {
    std::string word;  // nine characters
  } reward;
  struct Store {
    std::string key;
  } store;
  struct Ads {
    std::string origin, gameId;  // of the ad network that is told of an install
  } ads;
  struct Social {
    std::string graph, profile, canvas;  // pictures; a person's page, before the id; the game's page. See `address`
    std::string community = "/quillora/community";  // the players' page; older settings files do not name it
  } social;
  struct Server {
    std::string database, assets, archives;
    uint32_t seed = 0;  // 0: random
    bool control = false;
    struct NewAccount {
      uint64_t coin = 0;
      int64_t gem = 0;
      int level = 0, vipClass = 0;
    } newAccount;
  } server;

  std::string webBase() const { return web.origin + "/quillora"; }
  // A setting that is a whole address, or a path on the web server.
  std::string address(const std::string& setting) const {
    return setting.starts_with('/') ? web.origin + setting : setting;
  }
  std::string contentBase() const { return content.origin + "/drovantica/mobile"; }

  // Reads "config/loopback.json", or the file that GAME_CONFIG names, at the first call. A missing or unusable member
  // ends the program with its name.
  static const Config& config();
};

// Takes another file from now on, with the same strictness. For tests and tools, before any worker runs.
const Config& loadConfig(const std::string& path);

// A file or folder that ships with the program: beside the current folder, else beside or above the executable.
// "" when it is in neither place.
std::string findShipped(std::string_view relative);
