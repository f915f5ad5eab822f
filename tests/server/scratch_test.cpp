// Scratch cards as the server sells them: the price and the win move together or not at all.
#include "tests/server/signed_in.h"

namespace {

using ScratchCards = SignedIn;

TEST_F(ScratchCards, CostGemsAndAlwaysPay) {
  p.control("set?user=" + p.id + "&gem=12000");
  const int64_t coins = p.coins();
  int64_t gems = 12000, won = 0;
  for (const int64_t price : {5000, 1000, 10000, 0, -1000, 999, 5000, 5000, 1000, 1000}) {
    const bool sold = price >= 1000 && price <= gems;
    const jsonw::Document card = p.web("/user/luckyball2.php", object({{"kind", "scratch"}, {"gem", price}}));
    gems -= sold ? price : 0;
    won += jsonw::GetInt64(card, "pay", -1);
    EXPECT_EQ(jsonw::GetInt(card, "retcode", -1), sold) << price;
    EXPECT_EQ(jsonw::GetInt64(card, "pay", -1) > 0, sold) << price;
    EXPECT_EQ(jsonw::GetInt64(card, "gem", -1), gems) << price;
    EXPECT_EQ(jsonw::GetInt64(card, "coin", -1), coins + won) << price;
  }
  EXPECT_EQ(p.coins(), coins + won);
}

}  // namespace
