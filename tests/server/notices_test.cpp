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

TEST_F(Notices, AReturnBringsOneMachineAndNoneThatIsKnown) {
  p.control("switch?name=newMachine&value=" + std::to_string(kChoosingMachine));
  p.control("switch?name=comingSoon&value=" + std::to_string(kHttpMachine));
  ASSERT_EQ(1, p.connect());
  const auto play = [&](int kind) {
    ASSERT_EQ(1, jsonw::GetInt(p.ask(object({{"req", "enter"}, {"kind", kind}})), "retcode"));
    const Json spin = object({{"req", "spin"}, {"kind", kind}, {"bet", 10}, {"line", 3}, {"debug", "lose"}});
    ASSERT_EQ(1, jsonw::GetInt(p.ask(spin), "retcode"));
  };
  const auto announced = [&] {
    const jsonw::Document lobby = p.web("/api/mobile_info.php");
    std::string kinds;
    for (const jsonw::Value& machine : jsonw::getArray(lobby, "slot_list_mobile")->GetArray()) {
      if (jsonw::GetString(machine, "is_new") == "Y") kinds += "new ";
      if (jsonw::GetInt(machine, "remain_day") == 1) kinds += "soon ";
    }
    return kinds;
  };
  EXPECT_EQ(announced(), "") << "everything is new";
  play(kSocketMachine);
  EXPECT_EQ(announced(), "new ");
  EXPECT_EQ(announced(), "new ") << "asked again on the same return";
  world.now += 600;
  EXPECT_EQ(announced(), "soon new ");
  play(kChoosingMachine);
  EXPECT_EQ(announced(), "soon ");
}

TEST_F(Notices, TheCampaignsFolderLeadsToNoOtherAsset) {
  std::filesystem::create_directory(world.folder + "/assets/campaigns");
  world.write("assets/campaigns/a.png", "picture");
  EXPECT_EQ(p.get("/drovantica/mobile/campaigns/a.png"), "picture");
  EXPECT_EQ(p.get("/drovantica/mobile/campaigns/%2e%2e/itemInfo.json"), "");
}

}  // namespace
