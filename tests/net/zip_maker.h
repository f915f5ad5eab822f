#pragma once

// Archives as a careless or hostile server packs them.
#include <zlib.h>

#include <cstdint>
#include <string>
#include <vector>

#include "base/cipher.h"

struct ZipFile {
  std::string name{}, data{};
  bool packed = true;
  uint32_t attributes = 0;  // the Unix kind of file in the upper half
  uint32_t size = 0;        // other than 0: what the archive claims
};

inline std::string deflated(const std::string& data) {
  z_stream z{};
  deflateInit2(&z, 9, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY);
  std::string out(deflateBound(&z, data.size()), '\0');
  z.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
  z.avail_in = static_cast<uInt>(data.size());
  z.next_out = reinterpret_cast<Bytef*>(out.data());
  z.avail_out = static_cast<uInt>(out.size());
  deflate(&z, Z_FINISH);
  out.resize(z.total_out);
  deflateEnd(&z);
  return out;
}

inline std::string makeZip(const std::vector<ZipFile>& files) {
  std::string out, directory;
  const auto put = [](std::string& to, uint64_t n, int bytes) {
    for (; bytes > 0; --bytes, n >>= 8) to += static_cast<char>(n);
  };
  for (const ZipFile& f : files) {
    const std::string body = f.packed ? deflated(f.data) : f.data;
    std::string common;
    put(common, f.packed ? 8 : 0, 2);
    put(common, 0, 4);
    put(common, base::crc32(f.data), 4);
    put(common, body.size(), 4);
    put(common, f.size != 0 ? f.size : f.data.size(), 4);
    put(common, f.name.size(), 2);
    put(common, 0, 2);
    put(directory, 0x02014b50, 4);
    put(directory, 0x0314, 2);  // made on Unix
    put(directory, 20, 4);
    directory += common;
    put(directory, 0, 6);
    put(directory, f.attributes, 4);
    put(directory, out.size(), 4);
    directory += f.name;
    put(out, 0x04034b50, 4);
    put(out, 20, 4);
    out += common + f.name + body;
  }
  const size_t at = out.size();
  out += directory;
  put(out, 0x06054b50, 4);
  put(out, 0, 4);
  put(out, files.size(), 2);
  put(out, files.size(), 2);
  put(out, directory.size(), 4);
  put(out, at, 4);
  put(out, 0, 2);
  return out;
}
