#pragma once

// Files through search paths, the settings store, random numbers, log lines.
#include <rapidjson/document.h>

#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <random>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

class Files {  // any thread
 public:
  std::string find(std::string_view name) const;  // full path, "" when missing
  bool exists(std::string_view name) const;       // file or folder
  bool isFolder(std::string_view name) const;
  std::optional<std::string> read(std::string_view name) const;
  rapidjson::Document dict(std::string_view name) const;                        // {} when missing or unreadable
  bool write(const std::string& path, std::string_view data, int mode = 0644);  // whole or not at all
  bool makeFolder(const std::string& path);                                     // with its parents, mode 0755
  bool removeFolder(const std::string& path);                                   // with its contents
  bool removeFile(const std::string& path);
  bool rename(const std::string& from, const std::string& to);
  int64_t modified(const std::string& path) const;             // seconds, -1 when missing
  const std::string& writable() const { return writable_; }    // ends in "/"
  void addSearchPath(std::string folder, bool first = false);  // else at the end; a known one: nothing
  void removeSearchPath(std::string_view folder);

  // For the loop, before launch(): forgets all paths, then takes the assets' two and the player's folder.
  void reset(const std::string& assets, std::string writable);

 private:
  mutable std::mutex lock_;
  std::vector<std::string> paths_;
  std::string writable_;
};
Files& files();
// JSON as people write it: comments and trailing commas are allowed. False leaves a null document and logs the place.
bool parseRelaxed(rapidjson::Document& d, std::string_view text, std::string_view name);

class Store {  // settings
 public:
  bool getBool(std::string_view key, bool otherwise = false) const;
  int getInt(std::string_view key, int otherwise = 0) const;
  float getFloat(std::string_view key, float otherwise = 0) const;
  double getDouble(std::string_view key, double otherwise = 0) const;
  std::string getText(std::string_view key, std::string_view otherwise = {}) const;
  void setBool(std::string_view key, bool v);
  void setInt(std::string_view key, int v);
  void setFloat(std::string_view key, float v);
  void setDouble(std::string_view key, double v);
  void setText(std::string_view key, std::string_view v);
  bool flush();  // false: not written, the old file stands

  void open(std::string file);  // for the loop: reads the file that flush replaces
  bool changed() const { return changed_; }

 private:
  struct Value {
    char kind = 't';  // b, i, f, d, t
    std::string text;
  };
  const Value* get(std::string_view key, char kind) const;
  void set(std::string_view key, char kind, std::string text);
  std::map<std::string, Value, std::less<>> all_;
  std::string file_;
  bool changed_ = false;
};
Store& store();

class Random {
 public:
  int range(int low, int high);  // both ends included
  float unit();                  // 0 <= x < 1
  template <class List>
  void shuffle(List& l) {
    for (int i = static_cast<int>(l.size()) - 1; i > 0; --i) std::swap(l[i], l[range(0, i)]);
  }
  void seed(uint32_t s) { twister_.seed(s); }

 private:
  std::mt19937 twister_;
};
Random& rng();

[[gnu::format(printf, 1, 2)]] std::string strf(const char* format, ...);
[[gnu::format(printf, 1, 2)]] void logf(const char* format, ...);  // any thread
// Tests listen to the log; null ends it.
void watchLog(void (*f)(void* who, const std::string& line), void* who);

}  // namespace engine
