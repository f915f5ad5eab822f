// One row a player. The cards are one text of numbers: the deal, then each drawn hand.
#include "server/poker/round.h"

#include <sstream>

#include "server/data/tables.h"

namespace poker {
namespace {

// Stores a Round as one database row and reads it back. save replaces the player's row, writing
// the deal and the drawn hands through `written`; load rebuilds them in that order through `read`.
// The phase is stored as its number, so reordering the enum would change the meaning of saved
// rows.
const server::Tables kTables{"poker", {R"sql(
CREATE TABLE IF NOT EXISTS poker_round(
  user INTEGER PRIMARY KEY, phase INTEGER, kind INTEGER, hands INTEGER, credits INTEGER, bet INTEGER, hold INTEGER,
  award INTEGER, amount INTEGER, gambles INTEGER, card INTEGER, cards TEXT);
)sql"}};

bool read(std::istream& in, Hand& hand) {
  for (int& card : hand) in >> card;
  // Fails unless all five numbers are there, which is what ends the loop over the drawn hands in
  // load.
  return !in.fail();
}

std::string written(const Hand& hand) {
  std::string text;
  // The space after every number, the last included, lets hands be joined without running
  // together.
  for (const int card : hand) text += std::to_string(card) + ' ';
  return text;
}

}  // namespace

Round Round::load(server::Database& database, int64_t user) {
  auto row = database.select(
      "SELECT phase, kind, hands, credits, bet, hold, award, amount, gambles, card, cards FROM poker_round WHERE user "
      "= ?",
      user);
  // A player without a row gets a default round, whose phase is Over.
  if (!row.next()) return {};
  const auto small = [&row](int column) { return static_cast<int>(row.number(column)); };
  Round round{.phase = static_cast<Phase>(small(0)),
              .kind = small(1),
              .hands = small(2),
              .credits = small(3),
              .bet = row.number(4),
              .hold = small(5),
              .award = row.number(6),
              .amount = row.number(7),
              .gambles = small(8),
              .card = small(9)};
  std::istringstream cards(row.text(10));
  read(cards, round.dealt);
  for (Hand hand; read(cards, hand);) round.drawn.push_back(hand);
  return round;
}

void Round::save(server::Database& database, int64_t user) const {
  std::string cards = written(dealt);
  for (const Hand& hand : drawn) cards += written(hand);
  // The values go in by position and must follow the column order of CREATE TABLE.
  database.run("INSERT OR REPLACE INTO poker_round VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)", user,
               static_cast<int>(phase), kind, hands, credits, bet, hold, award, amount, gambles, card, cards);
}

}  // namespace poker
