#include "model/saved_data.h"

#include <algorithm>

#include "base/game_setting.h"
#include "base/json_crypto.h"
#include "base/paths.h"
#include "engine/core/log.h"
#include "engine/io/files.h"
#include "model/game_user.h"

namespace saved_data {
namespace {

constexpr int kFirstVersion = 1;

void forget(const std::string& path) {
  engine::logf("%s cannot be read: back to the shipped one", path.c_str());
  engine::files().removeFile(path);
  GameSetting::getInstance()->setConfigVersion(kFirstVersion);
  GameUser::getInstance()->setConfVer(kFirstVersion);
}

}  // namespace

Source readArray(const std::string& saved, const std::string& shipped, jsonw::Document& doc) {
  const std::string path = getWritablePath("resources/data") + saved;
  if (engine::files().exists(path + ".bin")) {
    const int result = JsonCrypto::getInstance()->readJsonFile(path, doc);
    if (result == JsonCrypto::kBusy) return Source::None;
    if (result == JsonCrypto::kDone && doc.IsArray()) return Source::Saved;
    forget(path + ".bin");
    doc.SetNull();
  }
  const int result = JsonCrypto::getInstance()->readJsonFile(shipped, doc);
  return result == JsonCrypto::kDone && doc.IsArray() ? Source::Shipped : Source::None;
}

bool writeArray(jsonw::From array, const std::string& name) {
  const auto isEntry = [](const jsonw::Value& element) { return element.IsObject(); };
  if (!array.get() || !array.get()->IsArray()) return false;
  if (std::none_of(array.get()->Begin(), array.get()->End(), isEntry)) return false;  // nothing to sell, no classes
  return JsonCrypto::getInstance()->writeJsonFile(jsonw::toJsonString(*array.get()), name) == JsonCrypto::kDone;
}

}  // namespace saved_data
