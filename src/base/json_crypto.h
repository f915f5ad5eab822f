#pragma once

// The game's data files: "name.json" in plain text, or "name.bin" encrypted with the data key of the settings file.
#include <rapidjson/document.h>

#include <atomic>
#include <string>

#include "base/singleton.h"

class JsonCrypto : public Singleton<JsonCrypto> {
 public:
  static constexpr int kDone = 0, kBusy = 1, kDamaged = -1, kMissing = -2, kNotWritten = -5;

  static void destoryInstance() { destroyInstance(); }

  // The plain form wins unless it is empty. With kDone the document holds what was read; its root is null when that was
  // no JSON, and an empty encrypted text leaves the document as it was.
  int readJsonFile(const std::string& name, rapidjson::Document& doc);
  // Always encrypted, into the player's "resources/data"; whole or not at all.
  int writeJsonFile(const std::string& text, const std::string& name);

 private:
  std::atomic<bool> busy_ = false;
};
