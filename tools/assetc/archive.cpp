#include "assetc/archive.h"

#include <minizip/zip.h>

namespace art {
namespace {

bool add(zipFile zip, const std::string& name, const std::string& data) {
  const bool stored = name.ends_with(".png") || name.ends_with(".wav") || name.ends_with(".ogg");
  zip_fileinfo info{};
  info.dosDate = 0x5821 << 16;  // one fixed date, so that equal contents give equal archives
  return zipOpenNewFileInZip(zip, name.c_str(), &info, nullptr, 0, nullptr, 0, nullptr, stored ? 0 : Z_DEFLATED,
                             stored ? 0 : Z_DEFAULT_COMPRESSION) == ZIP_OK &&
         zipWriteInFileInZip(zip, data.data(), static_cast<unsigned>(data.size())) == ZIP_OK &&
         zipCloseFileInZip(zip) == ZIP_OK;
}

}  // namespace

bool writeZip(const std::filesystem::path& archive, const std::map<std::string, std::string>& files) {
  const std::filesystem::path part = archive.string() + ".part";
  std::error_code error;
  std::filesystem::create_directories(archive.parent_path(), error);
  const zipFile zip = zipOpen64(part.c_str(), APPEND_STATUS_CREATE);
  if (!zip) return false;
  bool whole = true;
  for (const auto& [name, data] : files) whole = whole && add(zip, name, data);
  whole = zipClose(zip, nullptr) == ZIP_OK && whole;
  if (whole) std::filesystem::rename(part, archive, error);
  whole = whole && !error;
  if (!whole) std::filesystem::remove(part, error);
  return whole;
}

}  // namespace art
