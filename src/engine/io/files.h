#pragma once

// Files through search paths.
#include <rapidjson/document.h>

#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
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
  bool makeFolder(const std::string& path, int mode = 0755);                    // with its parents
  bool removeFolder(const std::string& path);                                   // with its contents
  bool removeFile(const std::string& path);
  bool rename(const std::string& from, const std::string& to);
  bool sync(const std::string& path);                          // onto the disk itself; a folder with its contents
  int64_t modified(const std::string& path) const;             // seconds, -1 when missing
  bool diskFull() const;                                       // the player's folder has no room for a save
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

}  // namespace engine
