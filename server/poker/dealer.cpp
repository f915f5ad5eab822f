// A round from the deal to the end of its gamble. Every win is booked when it is decided, so none waits for the client.
#include "server/poker/dealer.h"

#include <algorithm>
#include <span>

#include "server/slots/last_win.h"

namespace poker {
namespace {

using server::Json;
using Phase = Round::Phase;

// Plays video poker as a chain of phases kept in Round. answer picks a handler by the request's
// name, loads the account and the round, and saves the round only if the handler gave an answer. A
// handler that moves the round on first checks its phase, books the coins and sets the next phase;
// its reply is then built from the round, which is how a repeated request gets the same result.
// settle closes a round from whatever phase it is in.
constexpr int kMaxGambles = 5, kHigher = 1, kLower = 2;
constexpr int kPerExperience = 1000;  // coins; ten times as many as in the machines, which give back less

std::vector<int> deckWithout(int size, std::span<const int> gone) {
  std::vector<int> deck;
  for (int card = 0; card < size; ++card) {
    if (std::ranges::find(gone, card) == gone.end()) deck.push_back(card);
  }
  return deck;
}

// The table pays per credit and the bet covers all credits of a hand, so a pay of 9 on a bet of
// 500 gives 4500. The credits only decide which royal pay applies.
int64_t payOf(const Game& game, const Round& round, const Hand& hand) {
  return game.pay(game.value(hand).id, round.credits) * round.bet;
}

bool holds(const odds::Numbers& list, int64_t value) {
  return std::ranges::find(list, value) != list.end();
}

}  // namespace

struct Dealer::Call {
  const jsonw::Value& request;
  const std::string name;
  const Game& game;
  server::Account player;
  Round round;

  int number(const char* member) const { return jsonw::GetInt(request, member); }
  // The kind must match as well, so a request that names another game cannot carry on this round.
  bool at(Phase phase) const { return round.phase == phase && round.kind == game.kind; }

  // `unseen`: coins that are booked, but come with later answers.
  Json reply(int64_t unseen = 0) const {
    return server::object({{"rep", name},
                           {"retcode", 1},
                           {"coin", std::max<int64_t>(0, player.coin - unseen)},
                           {"userlevel", player.level},
                           {"userxp", player.xpShown}});
  }
  Json replyWith(const Hand& hand, int64_t unseen = 0) const {
    return reply(unseen)
        .add("cards", std::vector<int>(hand.begin(), hand.end()))
        .add("cardval", game.value(hand).number())
        .add("pay", payOf(game, round, hand));
  }
};

Dealer::Dealer(server::Core& core, server::SlotPlay& play) : core_(core), play_(play), rules_(kRules(core)) {}

std::vector<std::string> Dealer::answer(int64_t user, const jsonw::Value& request) {
  static const std::map<std::string_view, Answers (Dealer::*)(Call&)> handlers = {
      {"init", &Dealer::enterOrLeave}, {"leave", &Dealer::enterOrLeave}, {"pay", &Dealer::payTable},
      {"deal", &Dealer::deal},         {"draw", &Dealer::draw},          {"double", &Dealer::stake},
      {"hilo", &Dealer::highLow},      {"collect", &Dealer::collect}};
  const std::string name = jsonw::GetString(request, "req");
  const auto handler = handlers.find(name);
  const Game* game = gameOf(jsonw::GetInt(request, "kind"));
  if (handler == handlers.end() || !game) return {};

  // Opened before the account and the round are read, so that reading, booking and saving belong
  // to one transaction.
  server::Transaction whole(core_.database);
  Call call{request, name, *game, core_.accounts.find(user).value(), Round::load(core_.database, user)};
  std::vector<std::string> texts;
  for (const Json& json : (this->*handler->second)(call)) texts.push_back(json.text());
  // No answer means refused: the round is not saved and the commit is not reached, even if the
  // handler has settled an older round by then.
  if (texts.empty()) return {};
  call.round.save(core_.database, user);
  whole.commit();
  return texts;
}

// ---- Coming and going

Dealer::Answers Dealer::enterOrLeave(Call& c) {
  // A client that leaves may still ask for the answers it has missed. The lobby settles the rest.
  if (c.name == "init") settle(c.player, c.round);
  return {c.reply()};
}

Dealer::Answers Dealer::payTable(Call& c) {
  // The whole table goes out in the order of HandId, zeros included; rownum counts just the
  // entries that pay.
  const std::vector<int> base(c.game.base.begin(), c.game.base.end());
  const auto rows = std::ranges::count_if(base, [](int pay) { return pay > 0; });
  return {c.reply().add("name", c.game.name).add("rownum", rows).add("base", base)};
}

void Dealer::settle(server::Account& player) {
  Round round = Round::load(core_.database, player.id);
  if (round.phase == Phase::Over) return;
  settle(player, round);
  round.save(core_.database, player.id);
}

// In the phases Drawn and Revealed the wins are booked already, so only Dealt and Staked move
// coins here. Clearing the round afterwards keeps a second call from paying again. A dealt round
// whose kind is no longer in the rules is cleared without pay.
void Dealer::settle(server::Account& player, Round& round) {
  if (const Game* game = gameOf(round.kind); game && round.phase == Phase::Dealt) {
    core_.accounts.book(player, "poker win", round.hands * payOf(*game, round, round.dealt));
  }
  if (round.phase == Phase::Staked) core_.accounts.book(player, "poker gamble", round.amount);
  round = {};
}

// ---- Deal and draw

Dealer::Answers Dealer::deal(Call& c) {
  const int hands = c.number("hand"), credits = c.number("level");
  const int64_t bet = jsonw::GetInt64(c.request, "bet");
  // The range check on credits has to come first, as it keeps the remainder from dividing by zero.
  // A bet of 500 at 5 credits makes a coin value of 100, which the rules must list.
  if (credits < 1 || credits > kMaxCredits || bet % credits != 0) return {};
  if (!holds(rules_.hands, hands) || !holds(rules_.coins, bet / credits)) return {};
  // Only an undrawn deal with the same figures counts as a repeat; after the draw the same request
  // starts a new round.
  const bool repeated =
      c.at(Phase::Dealt) && c.round.hands == hands && c.round.bet == bet && c.round.credits == credits;
  if (!repeated) {
    // Settling comes before the check of the coins, so a returned stake or a standing hand can
    // help to pay the new bet.
    settle(c.player, c.round);
    if (hands * bet > c.player.coin) return {};
    startRound(c, hands, bet, credits);
  }
  return {c.replyWith(c.round.dealt).add("hold", c.round.hold).add("award", c.round.award)};
}

void Dealer::startRound(Call& c, int hands, int64_t bet, int credits) {
  Round& round = c.round;
  // Fields that are not named here fall back to their defaults, which empties the drawn hands and
  // sets the amount and the gambles to 0. drawHands adds to that amount and relies on it.
  round = {.phase = Phase::Dealt, .kind = c.game.kind, .hands = hands, .credits = credits, .bet = bet};
  core_.accounts.book(c.player, "poker bet", -hands * bet);
  round.award = play_.advance(c.player, {"poker bet", hands * bet, kPerExperience}, false);
  core_.accounts.book(c.player, "level", round.award);
  if (round.award > 0) server::last_win::levelUp(core_.database, c.player.id, round.award);
  core_.accounts.save(c.player);

  std::vector<int> deck = deckWithout(c.game.deckSize(), {});
  for (int& card : round.dealt) card = takeCard(deck);
  const std::vector<int> named = namedCards(c);
  // Named cards replace the deal only as a full set of five that fits the deck, so they never mix
  // with random cards, and a joker is refused in a deck of 52.
  if (named.size() == kHandSize && std::ranges::max(named) < c.game.deckSize())
    std::ranges::copy(named, round.dealt.begin());
  if (c.number("assist") == 1) round.hold = advisor(c.game, credits).advise(round.dealt).hold;
}

// Asked again, "hand" is the number of hands that the client still misses: the last ones.
Dealer::Answers Dealer::draw(Call& c) {
  const Round& round = c.round;
  // Must be worked out before drawHands, which changes the phase: a first draw sends every hand, a
  // repeat at most as many as were dealt.
  const int wanted = c.at(Phase::Dealt) ? round.hands : std::min(c.number("hand"), round.hands);
  if (c.at(Phase::Dealt)) drawHands(c, c.number("hold"));
  if (!c.at(Phase::Drawn)) return {};
  Answers answers;
  // All wins are booked at once, but the coins shown rise hand by hand. With pays of 0, 200 and
  // 100 the answers show the final balance less 300, less 100 and less 0.
  int64_t unseen = round.amount;
  for (int number = 1; const Hand& hand : round.drawn) {
    unseen -= payOf(c.game, round, hand);
    // Of 10 hands with 3 wanted, numbers 8, 9 and 10 are sent. Skipped hands still lower `unseen`.
    if (round.hands - number < wanted) answers.push_back(c.replyWith(hand, unseen).add("hand", number).add("award", 0));
    ++number;
  }
  return answers;
}

void Dealer::drawHands(Call& c, int hold) {
  Round& round = c.round;
  const std::vector<int> rest = deckWithout(c.game.deckSize(), round.dealt);
  round.drawn.assign(round.hands, round.dealt);
  for (Hand& hand : round.drawn) {
    // Each hand draws from its own copy of the rest, so two hands may get the same card, but none
    // gets back a card of the deal.
    std::vector<int> deck = rest;
    for (int i = 0; i < kHandSize; ++i) {
      if (!(hold >> i & 1)) hand[i] = takeCard(deck);
    }
    round.amount += payOf(c.game, round, hand);
  }
  core_.accounts.book(c.player, "poker win", round.amount);
  round.phase = Phase::Drawn;
}

// ---- The gamble

// The open card is always an eight: 24 cards are higher and 24 lower, so neither choice is the better one.
Dealer::Answers Dealer::stake(Call& c) {
  Round& round = c.round;
  if (c.at(Phase::Drawn) || c.at(Phase::Revealed)) {
    // An amount of 0 means nothing was won or the last gamble was lost. The coins are checked
    // because the win was booked and may have been spent since.
    if (round.amount == 0 || round.amount > c.player.coin || round.gambles == kMaxGambles) return {};
    core_.accounts.book(c.player, "poker gamble", -round.amount);
    round.phase = Phase::Staked;
    ++round.gambles;
    round.card = std::uniform_int_distribution(0, kSuits - 1)(core_.random) * kRanks + kEight;
  }
  if (!c.at(Phase::Staked)) return {};
  return {c.reply().add("pay", round.amount).add("card", round.card)};
}

Dealer::Answers Dealer::highLow(Call& c) {
  Round& round = c.round;
  const int choice = c.number("choice");
  if (c.at(Phase::Staked) && (choice == kHigher || choice == kLower)) {
    // The gamble uses 52 cards in every variant, without the joker and the open card. Of the 51
    // left, 24 win, 24 lose and 3 are eights, so the average return equals the stake.
    std::vector<int> deck = deckWithout(kJoker, {&round.card, 1});
    const std::vector<int> named = namedCards(c);
    round.card = named.size() == 1 && named[0] != kJoker ? named[0] : takeCard(deck);
    const int rank = rankOf(round.card);
    // Another eight leaves the amount alone, which hands the stake back. The stake was taken in
    // `stake`, so a win on 200 books 400.
    if (rank != kEight) round.amount *= (rank > kEight) == (choice == kHigher) ? 2 : 0;
    core_.accounts.book(c.player, "poker gamble", round.amount);
    round.phase = Phase::Revealed;
  }
  if (!c.at(Phase::Revealed)) return {};
  return {c.reply().add("pay", round.amount).add("card", round.card).add("award", 0)};
}

Dealer::Answers Dealer::collect(Call& c) {
  settle(c.player, c.round);
  return {c.reply()};
}

// ---- Rules and cards

const Game* Dealer::gameOf(int kind) const {
  const auto found = std::ranges::find(rules_.games, kind, &Game::kind);
  return found == rules_.games.end() ? nullptr : &*found;
}

// Building an Advisor walks through all hands of the deck, so each is kept. Only the royal's pay
// depends on the credits, so 1 to 4 credits share one entry.
const Advisor& Dealer::advisor(const Game& game, int credits) {
  return advisors_.try_emplace({game.kind, game.pay(kRoyal, credits)}, game, credits).first->second;
}

// Swapping the chosen card to the end makes its removal cheap. The deck must not be empty, or
// size() - 1 would wrap around.
int Dealer::takeCard(std::vector<int>& deck) {
  std::swap(deck[std::uniform_int_distribution<size_t>(0, deck.size() - 1)(core_.random)], deck.back());
  const int card = deck.back();
  deck.pop_back();
  return card;
}

std::vector<int> Dealer::namedCards(const Call& c) {
  return cardsNamed(play_.nextScript(c.player, jsonw::GetString(c.request, "debug")));
}

}  // namespace poker
