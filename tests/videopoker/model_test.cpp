// The client's pay data against answers that are too long, repeated or incomplete.
#include <gtest/gtest.h>

#include "videopoker/video_poker_model.h"

namespace {

// The parsed document dies on return, so what the tests read from the model afterwards is read
// without its source.
bool take(VideoPokerModel& model, const char* text) {
  jsonw::Document answer;
  jsonw::parse(answer, text);
  return model.setJsonPayTable(&answer);
}

TEST(VideoPokerModel, PayTablesReplaceEachOtherAndStayWithinTheRows) {
  VideoPokerModel model;
  model.initVideoPokerModel(1);
  // Both the row number and the values exceed the room: of 22, the table keeps 18 and the row
  // count stops at 13.
  ASSERT_TRUE(take(model, R"({"name":"Long","rownum":22,"base":[1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1]})"));
  EXPECT_EQ(model.getPayTable().size(), 18u);
  EXPECT_EQ(model.getPayRowCount(), 13);

  // Ten values serve nine rows because the first belongs to no row: row 8 takes the 250. Four
  // coins give 4 * 250 = 1000, but five give 4000 and not 1250, so the top row isn't linear.
  ASSERT_TRUE(take(model, R"({"name":"Jacks","rownum":9,"base":[0,1,2,3,4,6,9,25,50,250]})"));
  EXPECT_EQ(model.getPayRowCount(), 9);
  EXPECT_EQ(model.getCardName(8).name, "ROYAL FLUSH");
  EXPECT_EQ(model.getRowAmount(8, 4), 1000);
  EXPECT_EQ(model.getRowAmount(8, 5), 4000);

  // A refused answer still replaces the name and clears the rows of the table before it.
  EXPECT_FALSE(take(model, R"({"name":"Cut"})"));
  EXPECT_EQ(model.getGameName(), "Cut");
  EXPECT_EQ(model.getPayRowCount(), 0);
}

TEST(VideoPokerModel, OnlyKnownHandsAndHighPairsAreNamed) {
  // The same value can be a hand in one kind and nothing in another: 108'000'000 is named in kind
  // 7 but not in kind 1, which starts at 109'000'000. Values beyond the known hands and negative
  // ones give 0.
  const struct {
    int kind, cardval, id;
  } cases[] = {{1, 108'000'000, 0},    {7, 108'000'000, 1},   {1, 109'000'000, 1},
               {6, 1'700'000'000, 17}, {6, 1'900'000'000, 0}, {1, -300'000'000, 0}};
  for (const auto& c : cases) {
    VideoPokerModel model;
    model.initVideoPokerModel(c.kind);
    EXPECT_EQ(model.getCardNumber(c.cardval), c.id) << c.kind << ' ' << c.cardval;
  }
}

}  // namespace
