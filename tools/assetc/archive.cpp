/*
 * Writes one ZIP archive for each downloadable catalogue entry that has a folder, and removes
 * archives that no entry claims. The release is part of the file name, so an archive that exists
 * is taken as current and its contents aren't compared. Each archive is built under a temporary
 * name and renamed once complete. A failed one is reported in the list of faults and doesn't stop
 * the others.
 */
#include "assetc/archive.h"

#include <minizip/zip.h>

#include <map>
#include <set>

#include "assetc/build.h"
#include "assetc/catalogue.h"

namespace art {

namespace fs = std::filesystem;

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

// Whole or not at all; pictures and sounds are stored as they are, the rest is deflated.
bool writeZip(const fs::path& archive, const std::map<std::string, std::string>& files) {
  const fs::path part = archive.string() + ".part";
  std::error_code error;
  fs::create_directories(archive.parent_path(), error);
  const zipFile zip = zipOpen64(part.c_str(), APPEND_STATUS_CREATE);
  if (!zip) return false;
  bool whole = true;
  // After the first failure no more files are added, but the archive is still closed below.
  for (const auto& [name, data] : files) whole = whole && add(zip, name, data);
  // zipClose() stands on the left so that it runs even when an entry has failed; otherwise the
  // file would stay open.
  whole = zipClose(zip, nullptr) == ZIP_OK && whole;
  if (whole) fs::rename(part, archive, error);
  // The outcome is fixed before the clean-up, which overwrites the error code.
  whole = whole && !error;
  if (!whole) fs::remove(part, error);
  return whole;
}

}  // namespace

int packMachines(const fs::path& folder, std::vector<std::string>& faults) {
  int count = 0;
  std::set<std::string> names;
  for (const CatalogueEntry& e : catalogue()) {
    const std::string& path = e.path;
    if (!e.download || !fs::exists(folder / path)) continue;
    const std::string name = path + "-" + std::to_string(e.release) + ".00.zip";
    // Noted before any check for an existing archive, or the sweep at the end would delete those
    // that are skipped here.
    names.insert(name);
    // Changed files under an unchanged release are not packed again; the release has to rise.
    if (fs::exists(folder / name)) continue;
    std::map<std::string, std::string> files;
    for (const auto& f : fs::recursive_directory_iterator(folder / path))
      if (f.is_regular_file()) files[fs::relative(f.path(), folder).string()] = readFile(f.path());
    if (writeZip(folder / name, files))
      ++count;
    else
      faults.push_back(name + ": cannot be written");
  }
  std::error_code ignored;
  if (fs::exists(folder))
    for (const auto& f : fs::directory_iterator(folder))
      if (f.path().extension() == ".zip" && !names.count(f.path().filename().string())) fs::remove(f.path(), ignored);
  return count;
}

}  // namespace art
