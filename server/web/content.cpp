#include "server/web/content.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "base/cipher.h"

namespace server {
namespace {

namespace fs = std::filesystem;

// An archive whose one file would land beside the folder that it is unpacked into.
std::string leadingOutside() {
  const std::string name = "../outside.txt", text = "outside";
  const auto number = [](uint64_t v, int bytes) {
    std::string s;
    for (; bytes > 0; --bytes, v >>= 8) s += static_cast<char>(v & 0xFF);
    return s;
  };
  // Version, flags, method (stored), time, date, CRC, both sizes, name, extra field: the same in both headers.
  const std::string common = number(20, 2) + number(0, 2) + number(0, 2) + number(0, 4) + number(base::crc32(text), 4) +
                             number(text.size(), 4) + number(text.size(), 4) + number(name.size(), 2) + number(0, 2);
  const std::string file = number(0x04034b50, 4) + common + name + text;
  const std::string list = number(0x02014b50, 4) + number(20, 2) + common + number(0, 14) + name;
  return file + list + number(0x06054b50, 4) + number(0, 4) + number(1, 2) + number(1, 2) + number(list.size(), 4) +
         number(file.size(), 4) + number(0, 2);
}

bool inside(const fs::path& folder, const fs::path& file) {
  const auto [end, rest] = std::mismatch(folder.begin(), folder.end(), file.begin(), file.end());
  return end == folder.end() && rest != file.end();
}

}  // namespace

WebAnswer contentFile(const std::string& folder, std::string_view name, const std::optional<Fault>& fault) {
  WebAnswer answer{404, "", "application/octet-stream"};
  if (fault && fault->kind == "outzip") {
    answer.status = 200;
    answer.body = leadingOutside();
    return answer;
  }
  std::error_code error;
  const fs::path root = fs::canonical(folder, error);
  if (error || name.find('\0') != name.npos) return answer;
  const fs::path file = fs::canonical(root / fs::path(name).relative_path(), error);
  if (error || !inside(root, file) || !fs::is_regular_file(file)) return answer;
  answer.status = 200;
  if (!fault) {
    answer.file = file;
    return answer;
  }
  std::ifstream in(file, std::ios::binary);  // a fault needs the bytes
  answer.body.assign(std::istreambuf_iterator<char>(in), {});
  if (fault->kind == "badzip") answer.body.resize(answer.body.size() / 2);
  return answer;
}

}  // namespace server
