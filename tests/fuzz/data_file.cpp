// The game's encrypted data files after a bad disk or a curious player.
#include <cstdlib>
#include <filesystem>

#include "base/cipher.h"
#include "base/json.h"
#include "base/json_crypto.h"
#include "engine/io/files.h"
#include "tests/net/keys.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const Config& config = settings();
  static const std::string folder = [] {
    char name[] = "/tmp/fuzz_data.XXXXXX";
    const std::string made = mkdtemp(name);
    engine::files().reset(made, made);
    return made + "/";
  }();
  if (size < 1) return 0;
  std::string text(reinterpret_cast<const char*>(data + 1), size - 1);
  const bool sealed = data[0] & 1, plain = data[0] & 2;
  if (sealed) {  // under the right key, which no fuzzer finds by itself
    text.resize((text.size() / 16 + 1) * 16);
    text = base::aesCbc(true, config.data.key, config.data.iv, text).value_or("");
  }
  engine::files().write(folder + (plain ? "x.json" : "x.bin"), text);
  jsonw::Document json;
  const int result = JsonCrypto::getInstance()->readJsonFile(folder + "x", json);
  if (result == JsonCrypto::kDone) jsonw::toJsonString(json);
  const bool nothing = plain && text.empty();  // an empty file counts as none
  if (result == JsonCrypto::kBusy || (result == JsonCrypto::kMissing) != nothing) std::abort();
  engine::files().removeFile(folder + (plain ? "x.json" : "x.bin"));
  return 0;
}
