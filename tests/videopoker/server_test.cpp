// The server's side of video poker: hand ranks, exact holds, and rounds that are repeated, forged or left.
#include "server/poker/dealer.h"
#include "tests/server/direct_server.h"

namespace {

class Poker : public DirectServer {
 protected:
  // The dealer is built from this object, so it has to be declared first.
  server::SlotPlay play{server.core()};
  poker::Dealer dealer{server.core(), play};
  const std::vector<poker::Game>& games = poker::kRules(server.core()).games;

  // Adds the request's name and game kind 1 to what the caller gives, and passes it to the dealer
  // directly. The result holds one JSON text for each answer, and is empty when the request is
  // refused.
  std::vector<std::string> ask(const char* name, Json request = object()) {
    return dealer.answer(std::stoll(id), parsed(request.add("req", name).add("kind", 1).text()));
  }
  // The script must be set before the request, since it fixes the cards of the next deal. With the
  // default of ten hands at 100 a deal costs 1000 coins.
  std::vector<std::string> deal(const char* cards, int hands = 10) {
    control("next", {{"script", cards}});
    return ask("deal", object({{"hand", hands}, {"bet", 100}, {"level", 1}, {"assist", 1}}));
  }
  // The copy doesn't check the room in the hand, so the names must not give more cards than it
  // holds.
  static poker::Hand hand(const char* names) {
    poker::Hand cards{};
    std::ranges::copy(poker::cardsNamed(names), cards.begin());
    return cards;
  }
};

TEST_F(Poker, AllDealsOfJacksOrBetterFallIntoTheKnownRanks) {
  std::vector<int> counts(10);
  // Each index stays below the one before it, so every set of five cards comes up once: 2,598,960
  // hands, which is also the sum of the expected counts. Low pairs fall under id 0 with the hands
  // that pay nothing.
  for (int a = 0; a < 52; ++a)
    for (int b = 0; b < a; ++b)
      for (int c = 0; c < b; ++c)
        for (int d = 0; d < c; ++d)
          for (int e = 0; e < d; ++e) ++counts[games.at(0).value({a, b, c, d, e}).id];
  EXPECT_EQ(counts, (std::vector{2'062'860, 337'920, 123'552, 54'912, 10'200, 5'108, 3'744, 624, 36, 4}));
}

TEST_F(Poker, BestHoldsReachTheKnownReturns) {
  // Percentages in the order of the kinds, which count from 1: kind 1 is looked up at index 0.
  const double known[] = {98.4498, 98.4846, 98.0854, 98.4898, 97.8062, 97.8729, 97.9598, 98.0147};
  ASSERT_EQ(games.size(), std::size(known));
  for (const poker::Game& game : games) {
    EXPECT_NEAR(100 * poker::Advisor(game, 5).perfectReturn(), known[game.kind - 1], 0.0001) << game.name;
  }
}

TEST_F(Poker, AdviceNamesTheCardsWhereTheyLie) {
  const poker::Advisor advisor(games.at(0), 5);
  // Bit 0 is the first card. Here only bit 1, the 3H, is let go; in the next hand bits 1 and 3
  // keep the two fours.
  EXPECT_EQ(advisor.advise(hand("KH,3H,AH,QH,JH")).hold, 0b11101);  // a made flush gives way to four of a royal
  EXPECT_EQ(advisor.advise(hand("KS,4H,9D,4C,2S")).hold, 0b01010);
}

TEST_F(Poker, RepeatedRequestsGetTheSameAnswersAndCostNothing) {
  const int64_t before = coins();
  const auto dealt = deal("AS,AH,2D,7C,9H");
  // No script is set this time, so equal answers mean that the first deal was repeated and not
  // dealt anew.
  EXPECT_EQ(ask("deal", object({{"hand", 10}, {"bet", 100}, {"level", 1}})), dealt);
  EXPECT_EQ(coins(), before - 1000);

  const auto drawn = ask("draw", object({{"hand", 10}, {"hold", 3}}));
  ASSERT_EQ(drawn.size(), 10u);
  // A client that still misses six of the ten hands gets the last six as they were drawn, although
  // it now names another hold.
  EXPECT_EQ(ask("draw", object({{"hand", 6}, {"hold", 31}})), std::vector(drawn.begin() + 4, drawn.end()));
  int64_t balance = before - 1000;
  for (const std::string& answer : drawn) {
    // Each answer carries the balance after its own pay, so the sum has to grow hand by hand from
    // the balance after the stake.
    balance += jsonw::GetInt64(parsed(answer), "pay");
    EXPECT_EQ(jsonw::GetInt64(parsed(answer), "coin"), balance);
  }
  EXPECT_EQ(coins(), balance);
}

TEST_F(Poker, CardsAndStakesOfARequestAreNotBelieved) {
  const int64_t before = coins();
  // Nothing has been dealt yet, so there is nothing to draw. A negative bet would add coins if it
  // were taken.
  EXPECT_TRUE(ask("draw", object({{"hand", 1}})).empty());
  EXPECT_TRUE(ask("deal", object({{"hand", 1}, {"bet", -100}, {"level", 1}})).empty());
  deal("AS,AH,2D,7C,9H", 1);
  // Only the hold counts. The pair of aces stands and returns the 100 staked on one hand, so the
  // balance is back where it began, whatever hands, bet and cards are claimed.
  ask("draw", object({{"hand", 100}, {"hold", 31}, {"bet", 1'000'000}, {"cards", std::vector{8, 9, 10, 11, 12}}}));
  EXPECT_EQ(coins(), before);
  // The stake is the win of 100, not the 500,000 named, and five wins double it to 3200. The card
  // the client names has no say either. A sixth double is refused, and the second collect pays
  // nothing.
  for (int round = 1; round <= 5; ++round) {
    ask("double", object({{"bet", 500'000}}));
    control("next", {{"script", "9C"}});
    ask("hilo", object({{"bet", 500'000}, {"card", 12}, {"choice", 1}}));
  }
  EXPECT_TRUE(ask("double").empty());
  ask("collect");
  ask("collect");
  EXPECT_EQ(coins(), before - 100 + 3200);
}

TEST_F(Poker, ARoundThatWasLeftIsSettledOnce) {
  const int64_t before = coins();
  // The round is left before the draw, so the dealt cards are settled as they lie: 1000 staked,
  // twice that won. The second init must find nothing to pay.
  deal("AS,AH,2D,2C,9H");
  ask("init");
  ask("init");
  EXPECT_EQ(coins(), before + 1000);  // two pairs stand in ten hands

  deal("AS,AH,2D,2C,9H");
  ask("draw", object({{"hold", 31}}));
  // The draw has brought the balance to 2000 above the start, and the double takes that win out
  // again as its stake. Leaving now returns the stake, in the lobby's figure and after the next
  // init, but not twice.
  ask("double");
  EXPECT_EQ(coins(), before);
  const jsonw::Document lobby = web("/api/mobile_info.php", object());
  EXPECT_EQ(jsonw::GetInt64(lobby["profile"]["jsonUser"][0], "coin"), before + 2000) << "the lobby shows it at once";
  ask("init");
  EXPECT_EQ(coins(), before + 2000);
}

}  // namespace
