// What the server tells on the way in, and the coins that go with it: once.
#include "tests/server/signed_in.h"

namespace {

class Notices : public SignedIn {
 protected:
  jsonw::Document login(const char* version = "2.0.6") {
    return p.web("/DVMobile.php",
                 object({{"proto", "login"}, {"kind", 2}, {"device_id", p.device}, {"app_version", version}}));
  }
  // Beside the first day's.
  int gifts() { return jsonw::GetInt(jsonw::getObject(p.web("/api/mobile_info.php"), "inbox"), "count") - 1; }
};

TEST_F(Notices, AnUpdateIsDemandedByNumbersAndRewardedOnce) {
  p.control("switch?name=lowestVersion&value=2.0.7");
  const struct {
    const char *version, *answer;
    int gifts;
  } logins[] = {{"2.0.7", "success", 0},  {"2.0.6", "appupdate", 0}, {"1.10.9", "appupdate", 0},
                {"2.0.10", "success", 1}, {"2.0.6", "appupdate", 1}, {"2.0.7", "success", 1}};
  for (const auto& c : logins) {
    EXPECT_EQ(jsonw::GetString(login(c.version), "login"), c.answer) << c.version;
    EXPECT_EQ(gifts(), c.gifts) << c.version;
  }
}

TEST_F(Notices, AWeekAwayIsWelcomedOnce) {
  const struct {
    int days;
    bool welcomed;
    int gifts;
  } visits[] = {{6, false, 0}, {6, false, 0}, {7, true, 1}, {0, false, 1}, {30, true, 2}};
  for (const auto& c : visits) {
    world.now += c.days * 86400;
    EXPECT_EQ(jsonw::GetInt(login(), "popup_show") == 2, c.welcomed) << c.days;
    EXPECT_EQ(gifts(), c.gifts) << c.days;
  }
}

TEST_F(Notices, TheCampaignsFolderLeadsToNoOtherAsset) {
  std::filesystem::create_directory(world.folder + "/assets/campaigns");
  world.write("assets/campaigns/a.png", "picture");
  EXPECT_EQ(p.get("/drovantica/mobile/campaigns/a.png"), "picture");
  EXPECT_EQ(p.get("/drovantica/mobile/campaigns/%2e%2e/itemInfo.json"), "");
}

}  // namespace
