#include "net/url_resource.h"

#include "base/config.h"
#include "base/numbers.h"
#include "base/strings.h"
#include "engine/core/log.h"
#include "net/safe_path.h"
#include "platform/platform.h"

namespace {

constexpr int64_t kLookAgain = 8 << 20;  // bytes received between two looks at the disk

}  // namespace

std::unique_ptr<UrlResource> UrlResource::create(const std::string& name, float release, bool zip,
                                                 const std::string& eventName) {
  if (name.empty() || name.ends_with('/') || eventName.empty()) return nullptr;
  std::unique_ptr<UrlResource> r(new UrlResource);
  const bool named = name.find(".zip") != name.npos;
  r->name_ = r->fileName_ = name;
  if (zip && !named) r->fileName_ += (release != 0 ? engine::strf("-%.2f", release) : "") + ".zip";
  r->zip_ = zip || named;
  r->url_ = net::isAddress(r->fileName_)
                ? r->fileName_
                : Config::config().contentBase() + (name.starts_with('/') ? "" : "/") + r->fileName_;
  const size_t slash = r->fileName_.rfind('/');
  if (slash != 0 && slash != name.npos) {
    const size_t first = name.starts_with('/') ? 1 : 0;
    r->dirName_ = r->fileName_.substr(first, slash - first);
    r->fileName_ = r->fileName_.substr(slash + 1);
  }
  r->eventName_ = eventName;
  return r;
}

void UrlResource::cancle(bool silent) {
  if (silent) eventName_.clear();
  cancelled_ = true;
}

void UrlResource::setHttpResponHeader(std::string_view line) {
  if (line.starts_with("HTTP/")) announced_ = 0;  // what came before belonged to a redirect
  const size_t colon = line.find(':');
  if (colon == line.npos) return;
  std::string name(line.substr(0, colon)), value(line.substr(colon + 1));
  for (char& c : trim(name)) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  if (name != "content-length") return;
  const int64_t length = scanNumber<int64_t>(value).value_or(0);
  if (length < 1 || length >= kKeepFree) return;
  announced_ = length;
  checkFreeSpace();
}

bool UrlResource::updateLength(int64_t bytes) {
  const int64_t before = received_;
  received_ += bytes;
  return before / kLookAgain == received_ / kLookAgain || checkFreeSpace();
}

bool UrlResource::checkFreeSpace() {
  const int64_t free = platform::services().device->freeSpace();
  noStorage_ = free > 0 && free < kKeepFree;
  if (free > 0) {
    freeSpace_ = free;
    requiredSpace_ = 3 * announced_;
  }
  return !noStorage_;
}
