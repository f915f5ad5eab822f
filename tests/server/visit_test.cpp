// Signing in and looking round: accounts, the socket's login, what the lobby asks for.
#include <gtest/gtest.h>

#include "tests/server/small_world.h"

namespace {

const jsonw::Value& user(const jsonw::Document& profile) {
  return (*jsonw::getArray(profile, "jsonUser"))[0];
}

TEST(Visit, OneDeviceIsOnePlayer) {
  SmallWorld world;
  Listening server(world);
  Player first = server.player("phone"), again = server.player("phone"), other = server.player("tablet");
  ASSERT_TRUE(first.signIn() && again.signIn() && other.signIn());
  EXPECT_EQ("1000001", first.id);
  EXPECT_EQ(first.id, again.id);
  EXPECT_EQ("1000002", other.id);

  other.id = first.id;  // somebody else's number, from the own device
  ASSERT_TRUE(other.signIn());
  EXPECT_EQ("1000002", other.id);

  ASSERT_EQ(1, again.connect());
  EXPECT_EQ(1000001u, again.answeredId);
  EXPECT_EQ(1000000u, again.answeredCoins);
  EXPECT_FALSE(again.session.empty());
  EXPECT_EQ(3, first.connect()) << "the second login gave a new token";
}

TEST(Visit, TheSocialServiceVouchesForItsPlayers) {
  SmallWorld world;
  Listening server(world);
  Player guest = server.player("phone"), friendly = server.player("phone"), moved = server.player("tablet");
  ASSERT_TRUE(guest.signIn());
  const auto social = [](const Player& p, const std::string& token) {
    return object({{"proto", "login"}, {"kind", 0}, {"device_id", p.device}, {"name", "Ann"}, {"accessToken", token}});
  };
  friendly.id = moved.id = "5005";
  EXPECT_FALSE(friendly.signIn(social(friendly, "guessed")));
  EXPECT_TRUE(friendly.signIn(social(friendly, "fb-5005")));
  EXPECT_TRUE(friendly.signIn(social(friendly, ""))) << "a known device needs no proof";
  EXPECT_FALSE(moved.signIn(social(moved, "")));
  EXPECT_TRUE(moved.signIn(social(moved, "fb-5005")));
  EXPECT_EQ("5005", moved.id);
  friendly.id = guest.id;
  EXPECT_FALSE(friendly.signIn(social(friendly, "fb-" + guest.id))) << "a guest's account is no social one";
}

// His number dies with the guest who connects: it is nobody's, and nobody plays under it any more.
TEST(Visit, AConnectedGuestLeavesNothingToTheNextOne) {
  SmallWorld world;
  Listening server(world);
  Player guest = server.player("phone"), friendly = server.player("phone"), next = server.player("tablet");
  ASSERT_TRUE(guest.signIn());
  ASSERT_EQ(1, guest.connect());
  guest.web("/user/merge.php", object({{"fbid", "7001"}, {"ts", 1}}));
  friendly.id = "7001";
  ASSERT_TRUE(friendly.signIn(object({{"kind", 0}, {"device_id", "phone"}, {"accessToken", "fb-7001"}})));
  char more;
  EXPECT_EQ(0, recv(guest.link->fd(), &more, 1, 0)) << "the link is closed";
  ASSERT_TRUE(next.signIn());
  EXPECT_NE(guest.id, next.id);
}

TEST(Visit, ANameIsOnlyAName) {
  SmallWorld world;
  Listening server(world);
  Player p = server.player("phone");
  const std::string name = "a\",\"coin\":\"9";
  const Json login = object({{"proto", "login"}, {"kind", 2}, {"device_id", "phone"}, {"firstname", name}});
  ASSERT_TRUE(p.signIn(login));
  ASSERT_TRUE(p.signIn(login));
  const jsonw::Document profile = p.web("/user/profile.php");
  EXPECT_EQ(name, jsonw::GetString(user(profile), "nicname"));
  EXPECT_EQ("1000000", jsonw::GetString(user(profile), "coin"));
}

TEST(Visit, TheLastLoginWins) {
  SmallWorld world;
  Listening server(world);
  Player here = server.player("phone"), there = server.player("phone");
  ASSERT_TRUE(here.signIn());
  there.id = here.id;
  there.token = here.token;
  ASSERT_EQ(1, here.connect());
  ASSERT_EQ(1, there.connect());
  const auto notice = here.link->receive();
  ASSERT_TRUE(notice);
  EXPECT_EQ(1109, notice->protocol);
  EXPECT_FALSE(here.link->receive());
  there.link->send(1006, std::string("\0\0\x04\xd2", 4));
  EXPECT_EQ(1007, there.link->receive().value_or(net::Packet{}).protocol);
}

TEST(Visit, TheLobbyFindsAllItAsksFor) {
  SmallWorld world;
  Listening server(world);
  Player p = server.player("phone");
  ASSERT_TRUE(p.signIn());
  const jsonw::Document info = p.web("/api/mobile_info.php", object({{"mobile_config", 1}}));
  for (const char* section : {"profile", "jackpot", "timebonus", "inbox", "vipinfo", "daily", "luckyvault", "ad_config",
                              "coinshop_items", "gemshop_items", "mobile_config"}) {
    EXPECT_TRUE(jsonw::getObject(info, section)) << section;
  }
  std::map<int, std::string> coming;
  for (const auto& m : info["slot_list_mobile"].GetArray()) {
    coming[jsonw::GetInt(m, "kind")] = jsonw::GetString(m, "is_comming");
  }
  EXPECT_EQ((std::map<int, std::string>{{8, "N"}, {9, "N"}, {10, "N"}, {11, "Y"}}), coming);
  EXPECT_EQ("500000", jsonw::GetString(info["jackpot"]["8"], "last_jp"));
  EXPECT_TRUE(info["mobile_config"]["vipinfo"][0]["vip_point"].IsString());

  EXPECT_TRUE(jsonw::getObject(p.web("/event/nothing_yet.php"), "") == nullptr && p.status == 200);
  EXPECT_EQ("signed_request=e30=",
            p.post("/event/nothing_yet.php", signedForm(object({{"userid", p.id}}), world.config)));
}

// Bytes that any correct server gives and takes.
TEST(Visit, KnownBytes) {
  SmallWorld world;
  Listening server(world);
  GameLink link(server.host.gamePort(), world.config);
  link.sendBytes(*base::fromHex("0ea40a624fa1414634f37ba110fe232dee7aa01d090bcdfed28a7df15be737da"));
  std::string bytes(32, '\0');
  ASSERT_EQ(32, recv(link.fd(), bytes.data(), bytes.size(), MSG_WAITALL));
  EXPECT_EQ("a23eda60f42ce556fdcfdd013b84102f8e83f5655deaa9fe8d08a3fae94f9e04", base::toHex(bytes));

  Player p = server.player("phone");
  ASSERT_TRUE(p.signIn());
  const Json rank = object({{"userid", "1000001"},
                            {"kind", "all"},
                            {"proto", "slot_rank"},
                            {"ts", "1700000000"},
                            {"code", "f23f97d785934acb03fad0ab9f9407c0c664aa9b"}});
  const std::string answer = p.post("/slot/slot_rank_mobile.php?v=1.00", "data=" + base::toBase64(rank.text()));
  EXPECT_EQ(200, p.status);
  EXPECT_TRUE(jsonw::getObject(webAnswer(answer), "popular"));
}

TEST(Visit, DownloadsComeFromTheArchivesOnly) {
  SmallWorld world;
  world.write("archives/slotA-1.50.zip", "an archive");
  world.write("secret.txt", "not yours");
  Listening server(world);
  Player p = server.player("phone");
  EXPECT_EQ("an archive", p.get("/drovantica/mobile/slotA-1.50.zip"));
  EXPECT_EQ(200, p.status);
  for (const char* name : {"slotB.zip", "../secret.txt", "%2e%2e/secret.txt", "/etc/passwd", "", "."}) {
    EXPECT_EQ("", p.get("/drovantica/mobile/" + std::string(name))) << name;
    EXPECT_EQ(404, p.status) << name;
  }
}

}  // namespace
