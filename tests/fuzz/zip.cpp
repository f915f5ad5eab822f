// Archives: no entry gives more than it promised, and nothing is read outside the bytes.
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>

#include "net/safe_path.h"
#include "net/zip_reader.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const int file = memfd_create("archive", 0);
  if (ftruncate(file, 0) != 0 || pwrite(file, data, size, 0) != static_cast<ssize_t>(size)) std::abort();
  net::ZipReader zip;
  if (!zip.open("/proc/self/fd/" + std::to_string(file))) return 0;
  uint64_t all = 0;
  for (const net::ZipReader::Entry& e : zip.entries()) {
    uint64_t sum = 0;
    const bool whole = zip.read(e, [&](std::string_view piece) { return (sum += piece.size()) < 1 << 20; });
    if (sum > e.size || (whole && sum != e.size)) std::abort();
    const std::string path = "/a/" + e.name;
    if (net::staysInside(e.name) && (path + "/").find("/../") != path.npos) std::abort();
    if ((all += sum) > 4 << 20) break;
  }
  return 0;
}
