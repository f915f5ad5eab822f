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
  for (const std::string& form :
       {"userid=" + writer.id + "&msg=a%26userid%3D" + other.id, std::string("msg=help"),
        "userid=" + other.id + "&msg=", std::string("userid=4711&msg=help"), std::string("&&=")}) {
    writer.post("/DVSend.php", form);
    EXPECT_EQ(writer.status, 200) << form;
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
