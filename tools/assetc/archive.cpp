#include "assetc/archive.h"

#include <zlib.h>

namespace art {

namespace {

void put(std::string& out, uint32_t v, int bytes) {
  for (int i = 0; i < bytes; ++i) out += static_cast<char>(v >> (8 * i));
}

std::string deflated(const std::string& data) {
  z_stream z{};
  if (deflateInit2(&z, 6, Z_DEFLATED, -15, 8, Z_DEFAULT_STRATEGY) != Z_OK) return {};
  std::string out(deflateBound(&z, data.size()), 0);
  z.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data())), z.avail_in = static_cast<uInt>(data.size());
  z.next_out = reinterpret_cast<Bytef*>(out.data()), z.avail_out = static_cast<uInt>(out.size());
  deflate(&z, Z_FINISH);
  out.resize(z.total_out);
  deflateEnd(&z);
  return out;
}

}  // namespace

std::string zip(const std::map<std::string, std::string>& files) {
  std::string out, directory;
  for (const auto& [name, data] : files) {
    const bool stored = name.ends_with(".png") || name.ends_with(".wav") || name.ends_with(".ogg");
    const std::string packed = stored ? data : deflated(data);
    std::string head;  // what the entry and the directory have in common
    put(head, 20, 2), put(head, 0x0800, 2), put(head, stored ? 0 : 8, 2);
    put(head, 0, 2), put(head, 0x5821, 2);  // one fixed date, so that equal contents give equal archives
    put(head,
        static_cast<uint32_t>(crc32(0, reinterpret_cast<const Bytef*>(data.data()), static_cast<uInt>(data.size()))),
        4);
    put(head, static_cast<uint32_t>(packed.size()), 4), put(head, static_cast<uint32_t>(data.size()), 4);
    put(head, static_cast<uint32_t>(name.size()), 2), put(head, 0, 2);
    put(directory, 0x02014b50, 4), put(directory, 20, 2);
    directory += head;
    put(directory, 0, 2), put(directory, 0, 2), put(directory, 0, 2), put(directory, 0, 4);
    put(directory, static_cast<uint32_t>(out.size()), 4);
    directory += name;
    put(out, 0x04034b50, 4);
    out += head + name + packed;
  }
  const auto at = static_cast<uint32_t>(out.size());
  out += directory;
  put(out, 0x06054b50, 4), put(out, 0, 4);
  put(out, static_cast<uint32_t>(files.size()), 2), put(out, static_cast<uint32_t>(files.size()), 2);
  put(out, static_cast<uint32_t>(directory.size()), 4), put(out, at, 4), put(out, 0, 2);
  return out;
}

}  // namespace art
