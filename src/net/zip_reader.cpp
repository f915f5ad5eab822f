#include "net/zip_reader.h"

#include <minizip/unzip.h>

#include <algorithm>
#include <array>

namespace net {
namespace {

constexpr uint64_t kMaxEntries = 65535, kMaxNames = 16 << 20;  // the latter in bytes

bool isLink(const unz_file_info64& info) {  // file kinds are known to archives made on Unix
  constexpr uLong kUnix = 3, kKind = 0170000, kLink = 0120000;
  return info.version >> 8 == kUnix && (info.external_fa >> 16 & kKind) == kLink;
}

}  // namespace

ZipReader::~ZipReader() {
  if (zip_) unzClose(zip_);
}

bool ZipReader::open(const std::string& file) {
  zip_ = unzOpen64(file.c_str());
  unz_global_info64 all{};
  if (!zip_ || unzGetGlobalInfo64(zip_, &all) != UNZ_OK || all.number_entry > kMaxEntries) return false;
  uint64_t unpacked = 0, names = 0;
  for (uint64_t i = 0; i < all.number_entry; ++i) {
    if ((i > 0 && unzGoToNextFile(zip_) != UNZ_OK) || !listCurrent()) return false;
    const Entry& e = entries_.back();
    if (e.size > kMaxUnpacked - unpacked || (names += e.name.size()) > kMaxNames) return false;
    unpacked += e.size;
  }
  return true;
}

bool ZipReader::listCurrent() {
  unz_file_info64 info{};
  unz64_file_pos place{};
  if (unzGetCurrentFileInfo64(zip_, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK) return false;
  if (unzGetFilePos64(zip_, &place) != UNZ_OK) return false;
  Entry& e = entries_.emplace_back();
  e.name.resize(info.size_filename);
  e.size = info.uncompressed_size;
  e.link = isLink(info);
  e.at = place.pos_in_zip_directory;
  e.number = place.num_of_file;
  e.readable = (info.flag & 1) == 0 && (info.compression_method == 0 || info.compression_method == Z_DEFLATED);
  return unzGetCurrentFileInfo64(zip_, nullptr, e.name.data(), e.name.size(), nullptr, 0, nullptr, 0) == UNZ_OK;
}

bool ZipReader::read(const Entry& e, const Sink& sink) {
  const unz64_file_pos place{e.at, e.number};
  error_ = e.readable ? unzGoToFilePos64(zip_, &place) : UNZ_BADZIPFILE;
  if (error_ == UNZ_OK) error_ = unzOpenCurrentFile(zip_);
  if (error_ != UNZ_OK) return false;
  const int read = readCurrent(e.size, sink), checksum = unzCloseCurrentFile(zip_);
  error_ = read != UNZ_OK ? read : checksum;
  return error_ == UNZ_OK;
}

// minizip stops at the promised size, but says nothing of an entry that ends before it.
int ZipReader::readCurrent(uint64_t size, const Sink& sink) {
  std::array<char, 8192> piece;
  while (size > 0) {
    const int count =
        unzReadCurrentFile(zip_, piece.data(), static_cast<unsigned>(std::min<uint64_t>(size, piece.size())));
    if (count <= 0) return count < 0 ? count : UNZ_BADZIPFILE;
    if (!sink({piece.data(), static_cast<size_t>(count)})) return UNZ_ERRNO;
    size -= static_cast<uint64_t>(count);
  }
  return UNZ_OK;
}

}  // namespace net
