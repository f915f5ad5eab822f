#include "net/zip_reader.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <optional>

#include "base/cipher.h"

namespace net {
namespace {

constexpr size_t kPiece = 8192;
constexpr uint64_t kMaxDirectory = 16 << 20;  // bytes
constexpr size_t kEndSize = 22, kLongestComment = 65535, kRowSize = 46, kHeadSize = 30;
constexpr uint32_t kEndMark = 0x06054b50, kRowMark = 0x02014b50, kHeadMark = 0x04034b50;
constexpr int kStored = 0, kDeflated = 8;

uint32_t number(std::string_view bytes, size_t at, int size) {  // little-endian
  uint32_t n = 0;
  while (size-- > 0) n = n << 8 | static_cast<unsigned char>(bytes[at + static_cast<size_t>(size)]);
  return n;
}

bool isLink(uint32_t madeBy, uint32_t attributes) {  // file kinds are known to archives made on Unix
  constexpr uint32_t kUnix = 3, kKind = 0170000, kLink = 0120000;
  return madeBy >> 8 == kUnix && (attributes >> 16 & kKind) == kLink;
}

// What came out so far must fit in what was promised.
class Check {
 public:
  Check(uint64_t size, uint32_t crc) : left_(size), crc_(crc) {}
  bool take(std::string_view piece, const ZipReader::Sink& sink) {
    if (piece.size() > left_) return false;
    left_ -= piece.size();
    sum_ = base::crc32(piece, sum_);
    return piece.empty() || sink(piece);
  }
  int end() const { return left_ == 0 && sum_ == crc_ ? Z_OK : Z_DATA_ERROR; }

 private:
  uint64_t left_;
  uint32_t crc_, sum_ = 0;
};

}  // namespace

std::string ZipReader::take(uint64_t at, uint64_t size) {
  std::string bytes(size, '\0');
  in_.clear();
  in_.seekg(static_cast<std::streamoff>(at));
  in_.read(bytes.data(), static_cast<std::streamsize>(size));
  return in_ ? bytes : "";
}

bool ZipReader::open() {
  entries_.clear();
  in_.clear();
  in_.seekg(0, std::ios::end);
  const auto whole = static_cast<int64_t>(in_.tellg());
  if (whole < static_cast<int64_t>(kEndSize)) return false;
  const auto size = static_cast<uint64_t>(whole);
  const uint64_t tailSize = std::min<uint64_t>(size, kEndSize + kLongestComment);
  const std::string tail = take(size - tailSize, tailSize);
  if (tail.empty()) return false;
  for (size_t at = tail.size() - kEndSize + 1; at-- > 0;) {  // a comment may follow
    if (number(tail, at, 4) != kEndMark || number(tail, at + 20, 2) != tail.size() - at - kEndSize) continue;
    const uint64_t directorySize = number(tail, at + 12, 4), start = number(tail, at + 16, 4);
    if (directorySize > kMaxDirectory || start + directorySize > size) return false;
    return readDirectory(take(start, directorySize), number(tail, at + 10, 2));
  }
  return false;
}

bool ZipReader::readDirectory(std::string_view all, size_t count) {
  for (; count > 0; --count) {
    if (all.size() < kRowSize || number(all, 0, 4) != kRowMark) return false;
    const size_t name = number(all, 28, 2), row = kRowSize + name + number(all, 30, 2) + number(all, 32, 2);
    if (all.size() < row) return false;
    Entry& e = entries_.emplace_back();
    e.name = all.substr(kRowSize, name);
    e.secret = number(all, 8, 2) & 1;
    e.method = static_cast<int>(number(all, 10, 2));
    e.crc = number(all, 16, 4);
    e.packed = number(all, 20, 4);
    e.size = number(all, 24, 4);
    e.link = isLink(number(all, 4, 2), number(all, 38, 4));
    e.at = number(all, 42, 4);
    all.remove_prefix(row);
  }
  return true;
}

bool ZipReader::read(const Entry& e, const Sink& sink) {
  error_ = readBody(e, sink);
  return error_ == Z_OK;
}

int ZipReader::readBody(const Entry& e, const Sink& sink) {
  const std::string head = take(e.at, kHeadSize);
  if (head.empty() || number(head, 0, 4) != kHeadMark || e.secret) return Z_DATA_ERROR;
  in_.seekg(number(head, 26, 2) + number(head, 28, 2), std::ios::cur);
  if (e.method == kStored) return copy(e, sink);
  return e.method == kDeflated ? inflate(e, sink) : Z_VERSION_ERROR;
}

int ZipReader::copy(const Entry& e, const Sink& sink) {
  std::array<char, kPiece> piece;
  Check check(e.size, e.crc);
  for (uint64_t left = e.packed; left > 0;) {
    const size_t n = std::min<uint64_t>(left, piece.size());
    if (!in_.read(piece.data(), static_cast<std::streamsize>(n))) return Z_ERRNO;
    if (!check.take({piece.data(), n}, sink)) return Z_DATA_ERROR;
    left -= n;
  }
  return check.end();
}

int ZipReader::inflate(const Entry& e, const Sink& sink) {
  std::array<char, kPiece> in, out;
  z_stream z{};
  if (inflateInit2(&z, -MAX_WBITS) != Z_OK) return Z_MEM_ERROR;
  Check check(e.size, e.crc);
  int result = Z_OK;
  for (uint64_t left = e.packed; result == Z_OK;) {
    if (z.avail_in == 0 && left > 0) {
      const size_t n = std::min<uint64_t>(left, in.size());
      if (!in_.read(in.data(), static_cast<std::streamsize>(n))) {
        result = Z_ERRNO;
        break;
      }
      z.next_in = reinterpret_cast<Bytef*>(in.data());
      z.avail_in = static_cast<uInt>(n);
      left -= n;
    }
    z.next_out = reinterpret_cast<Bytef*>(out.data());
    z.avail_out = out.size();
    result = ::inflate(&z, Z_NO_FLUSH);
    if (!check.take({out.data(), out.size() - z.avail_out}, sink)) result = Z_DATA_ERROR;
  }
  inflateEnd(&z);
  return result == Z_STREAM_END ? check.end() : result;
}

}  // namespace net
