#pragma once

// Reads zip archives that nobody vouches for: stored and deflated files, checked against their size and checksum.
#include <cstdint>
#include <functional>
#include <istream>
#include <string>
#include <string_view>
#include <vector>

namespace net {

class ZipReader {
 public:
  struct Entry {
    std::string name{};  // as it stands there; folders end in "/"
    uint64_t size = 0;   // unpacked
    bool link = false;

   private:
    friend class ZipReader;
    uint32_t crc = 0;
    uint64_t packed = 0, at = 0;
    int method = 0;
    bool secret = false;
  };
  using Sink = std::function<bool(std::string_view piece)>;  // false: no more

  explicit ZipReader(std::istream& in) : in_(in) {}
  bool open();  // false: no archive
  const std::vector<Entry>& entries() const { return entries_; }
  // Never hands over more than the entry's size. False: damaged, or the sink said so.
  bool read(const Entry& e, const Sink& sink);
  int error() const { return error_; }  // of the last `read`, in zlib's numbers

 private:
  std::string take(uint64_t at, uint64_t size);  // "" when that much is not there
  bool readDirectory(std::string_view all, size_t count);
  int readBody(const Entry& e, const Sink& sink);
  int inflate(const Entry& e, const Sink& sink);
  int copy(const Entry& e, const Sink& sink);

  std::istream& in_;
  std::vector<Entry> entries_;
  int error_ = 0;
};

}  // namespace net
