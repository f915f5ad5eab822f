// Messages to the support, and the answer that comes with the next login, once.
#include <gtest/gtest.h>

#include "base/strings.h"
#include "tests/server/small_world.h"

namespace {

TEST(Support, AnswersWhoHasWritten) {
  SmallWorld world;
  Listening server(world);
  Player writer = server.player("phone"), other = server.player("tablet");
  ASSERT_TRUE(writer.signIn() && other.signIn());
  const auto answer = [](Player& p) {
    const Json login = object({{"proto", "login"}, {"kind", 2}, {"device_id", p.device}, {"firstname", "Guest"}});
    return UriDecode(jsonw::GetString(p.web("/DVMobile.php", login), "ttl_replymsg"));
  };
  std::string longest;  // that the form takes
  for (int i = 0; i < 1000; ++i) longest += "%F0%9F%8E%B0";
  const std::pair<std::string, int> forms[] = {{"userid=" + writer.id + "&msg=a%26userid%3D" + other.id, 200},
                                               {"userid=" + writer.id + "&msg=" + longest + "%0ALocation", 200},
                                               {"userid=" + other.id + "&msg=" + longest + longest, 403},
                                               {"userid=" + other.id + "&msg=", 403},
                                               {"userid=4711&msg=help", 403},
                                               {"msg=help", 403},
                                               {"&&=", 403}};
  for (const auto& [form, status] : forms) {
    writer.post("/DVSend.php", form);
    EXPECT_EQ(writer.status, status) << form.substr(0, 60);
  }
  EXPECT_EQ(answer(other), "");
  EXPECT_TRUE(answer(writer).starts_with("Thank you for your message!\n"));
  EXPECT_EQ(answer(writer), "");
}

TEST(Support, ShowsTheSitesPagesInABrowser) {
  SmallWorld world;
  Listening server(world);
  Player guest = server.player("phone");
  for (const char* page : {"terms.php", "privacy.php", "community", "update"}) {
    EXPECT_NE(guest.get("/quillora/" + std::string(page)).find("</h1><p>"), std::string::npos) << page;
  }
  guest.get("/quillora/DVMobile.php");
  EXPECT_EQ(guest.status, 404);
}

}  // namespace
