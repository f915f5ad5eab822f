// The settings file and the plain and encrypted data files.
#include <unistd.h>

#include "base/cipher.h"
#include "base/json.h"
#include "base/json_crypto.h"
#include "base/paths.h"
#include "tests/base/game_files.h"
#include "tests/paths.h"

namespace {

class DataFiles : public GameFiles {
 protected:
  std::string encrypted(const std::string& padded) {
    return base::aesCbc(true, Config::config().data.key, Config::config().data.iv, padded).value();
  }
  int read(const std::string& name) { return JsonCrypto::getInstance()->readJsonFile(name, doc); }
  rapidjson::Document doc;
};

TEST_F(DataFiles, ReadsWhatIsThere) {
  const std::string text = R"({"a":12345678})";
  put("plain.json", text);
  put("secret.bin", encrypted(text + std::string(2, '\0')));
  put("full.bin", encrypted("[12345678901234]"));  // no ending zero
  put("both.json", "{");
  put("both.bin", encrypted("[12345678901234]"));
  put("empty.json", "");
  put("empty.bin", encrypted("[12345678901234]"));
  put("cut.bin", std::string(33, 'x'));
  put("hollow.bin", "");
  put("blank.bin", encrypted(std::string(16, '\0')));
  put("noise.bin", std::string(32, 'x'));

  const struct {
    const char* name;
    int result;
    const char* json;
  } cases[] = {{"plain", 0, R"({"a":12345678})"},
               {"secret", 0, R"({"a":12345678})"},
               {"full", 0, "[12345678901234]"},
               {"both", 0, ""},
               {"empty", 0, "[12345678901234]"},
               {"cut", -1, "true"},
               {"hollow", -1, "true"},
               {"absent", -2, "true"},
               {"", -2, "true"},
               {"blank", 0, "true"},
               {"noise", 0, ""}};
  for (const auto& c : cases) {
    doc.SetBool(true);  // what an untouched document still holds
    EXPECT_EQ(read(c.name), c.result) << c.name;
    EXPECT_EQ(jsonw::toJsonString(doc), c.json) << c.name;
  }
}

TEST_F(DataFiles, WritesEncryptedAndWhole) {
  auto& files = *JsonCrypto::getInstance();
  for (const int size : {0, 14, 15, 16, 17}) {
    const std::string text = size == 0 ? "" : "\"" + std::string(static_cast<size_t>(size) - 2, 'v') + "\"";
    EXPECT_EQ(files.writeJsonFile(text, "vipInfo"), 0);
    const std::string path = getWritablePath("resources/data") + "vipInfo";
    const std::string bytes = engine::files().read(path + ".bin").value();
    EXPECT_EQ(bytes.size(), static_cast<size_t>(size / 16 + 1) * 16);
    EXPECT_EQ(bytes.find("vvvv"), std::string::npos);
    doc.SetNull();
    EXPECT_EQ(read(path), 0);
    EXPECT_EQ(jsonw::toJsonString(doc), text);
  }
}

TEST_F(DataFiles, AFailedWriteIsToldAndHarmless) {
  if (geteuid() != 0) {
    std::filesystem::permissions(folder + "/player", std::filesystem::perms::owner_read);
  } else {
    std::ofstream(folder + "/player/resources") << "no folder";  // nothing stops the administrator else
  }
  EXPECT_EQ(JsonCrypto::getInstance()->writeJsonFile("{}", "vipInfo"), -5);
}

class Settings : public GameFiles {
 protected:
  std::string without(const std::string& part, const std::string& instead) {
    std::string text = engine::files().read(sourceDir() + "/config/loopback.json").value();
    const size_t at = text.find(part);
    EXPECT_NE(at, std::string::npos);
    const std::string path = folder + "/other.json";
    std::ofstream(path) << text.replace(at, part.size(), instead);
    return path;
  }
};

TEST_F(Settings, HoldTheDevelopmentValues) {
  const Config& c = Config::config();
  EXPECT_EQ(c.webBase(), "http://127.0.0.1:8080/quillora");
  EXPECT_EQ(c.socket.ports[2], 8443);
  EXPECT_EQ(base::toHex(c.data.iv), "303132333435363738393a3b3c3d3e3f");
  EXPECT_EQ(c.web.key.size(), 40u);
  EXPECT_EQ(c.server.newAccount.coin, 1000000u);
  EXPECT_EQ(loadConfig(without("[8443, 8443, 8443]", "[1, 2, 3]")).socket.ports[1], 2);
  EXPECT_EQ(loadConfig(without("\"community\"", "\"unknown\"")).social.community, "/quillora/community");
}

TEST_F(Settings, StopTheProgramWithTheNameOfWhatIsMissing) {
  const struct {
    const char *part, *instead, *name;
  } cases[] = {{"\"word\"", "\"wrd\"", "reward.word"},
               {"\"newAccount\"", "\"old\"", "server.newAccount.coin"},
               {"303132", "3031", "data.iv"},
               {"8443, 8443, 8443", "8443", "socket.ports"},
               {"http://127.0.0.1:8080", "http://127.0.0.1.example:80", "web.origin"},
               {"http://127.0.0.1:8080", "http://localhost:80@example", "web.origin"},
               {"{", "", "the file"}};
  for (const auto& c : cases) {
    EXPECT_EXIT(loadConfig(without(c.part, c.instead)), testing::ExitedWithCode(1), c.name);
  }
  EXPECT_EXIT(loadConfig("nowhere.json"), testing::ExitedWithCode(1), "nowhere.json");
}

}  // namespace
