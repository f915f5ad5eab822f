/*
 * Reads and writes JSON data files, either plain or AES-CBC encrypted and padded with zeros.
 * Reading tries the plain form first and hands the text to jsonw::parse, which stops at the first
 * zero and so drops the padding. Both directions take key and iv from the same settings.
 */
#include "base/json_crypto.h"

#include "base/cipher.h"
#include "base/config.h"
#include "base/json.h"
#include "base/paths.h"
#include "engine/io/files.h"

namespace {

constexpr size_t kCipherBlock = 16;
constexpr char kFolder[] = "resources/data";

int readEither(const std::string& name, rapidjson::Document& doc) {
  const auto plain = engine::files().read(name + ".json");
  if (plain && !plain->empty()) {
    jsonw::parse(doc, *plain);
    return JsonCrypto::kDone;
  }
  // Asked separately, so that an absent file is told from one that is there but cannot be read or
  // decrypted.
  if (!engine::files().exists(name + ".bin")) return JsonCrypto::kMissing;
  const auto bytes = engine::files().read(name + ".bin");
  const Config::Data& data = Config::config().data;
  const auto text = bytes && !bytes->empty() ? base::aesCbc(false, data.key, data.iv, *bytes) : std::nullopt;
  if (!text) return JsonCrypto::kDamaged;
  if (text->front() != '\0') jsonw::parse(doc, *text);
  return JsonCrypto::kDone;
}

}  // namespace

int JsonCrypto::readJsonFile(const std::string& name, rapidjson::Document& doc) {
  // A second call during a read returns at once instead of waiting.
  if (busy_.exchange(true)) return kBusy;
  const int result = name.empty() ? kMissing : readEither(name, doc);
  busy_ = false;
  return result;
}

int JsonCrypto::writeJsonFile(const std::string& text, const std::string& name) {
  std::string padded = text.substr(0, text.find('\0'));
  // 15 characters grow to 16, 16 to 32, and an empty text to 16 zeros.
  padded.resize((padded.size() / kCipherBlock + 1) * kCipherBlock);  // at least one zero ends the text
  const Config::Data& data = Config::config().data;
  const auto bytes = base::aesCbc(true, data.key, data.iv, padded);
  const std::string path = getFullPath(getWritablePath(kFolder), name + ".bin");
  return bytes && createResourcePath(kFolder) && engine::files().write(path, *bytes) ? kDone : kNotWritten;
}
