// Scratch cards as the server sells them: the price and the win move together or not at all.
#include <gtest/gtest.h>

#include "tests/server/small_world.h"

namespace {

TEST(ScratchCards, CostGemsAndAlwaysPay) {
  SmallWorld world;
  Listening listening(world);
  Player player = listening.player("phone");
  ASSERT_TRUE(player.signIn());
  player.control("set?user=" + player.id + "&gem=12000");
  const int64_t coins = player.coins();
  int64_t gems = 12000, won = 0;
  for (const int64_t price : {5000, 1000, 10000, 0, -1000, 999, 5000, 5000, 1000, 1000}) {
    const bool sold = price >= 1000 && price <= gems;
    const jsonw::Document card = player.web("/user/luckyball2.php", object({{"kind", "scratch"}, {"gem", price}}));
    gems -= sold ? price : 0;
    won += jsonw::GetInt64(card, "pay", -1);
    EXPECT_EQ(jsonw::GetInt(card, "retcode", -1), sold) << price;
    EXPECT_EQ(jsonw::GetInt64(card, "pay", -1) > 0, sold) << price;
    EXPECT_EQ(jsonw::GetInt64(card, "gem", -1), gems) << price;
    EXPECT_EQ(jsonw::GetInt64(card, "coin", -1), coins + won) << price;
  }
  EXPECT_EQ(player.coins(), coins + won);
}

}  // namespace
