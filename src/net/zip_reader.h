#pragma once

// Reads zip archives that nobody vouches for. minizip knows the format; this class adds the limits and checks that it
// leaves to its caller.
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace net {

class ZipReader {
 public:
  static constexpr uint64_t kMaxUnpacked = 128 << 20;  // bytes of all entries; a machine has a few megabytes

  struct Entry {
    std::string name{};  // as it stands there; folders end in "/"
    uint64_t size = 0;   // unpacked
    bool link = false;

   private:
    friend class ZipReader;
    uint64_t at = 0, number = 0;  // in the archive's directory
    bool readable = false;        // stored or deflated, and not encrypted
  };
  using Sink = std::function<bool(std::string_view piece)>;  // false: no more

  ZipReader() = default;
  ~ZipReader();
  ZipReader(const ZipReader&) = delete;

  bool open(const std::string& file);  // once. False: no archive, or too large a one
  const std::vector<Entry>& entries() const { return entries_; }
  // Never hands over more than the entry's size. False: damaged, or the sink said so.
  bool read(const Entry& e, const Sink& sink);
  int error() const { return error_; }  // of the last `read`, in minizip's numbers

 private:
  bool listCurrent();
  int readCurrent(uint64_t size, const Sink& sink);

  void* zip_ = nullptr;
  std::vector<Entry> entries_;
  int error_ = 0;
};

}  // namespace net
