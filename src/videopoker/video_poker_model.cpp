// The rows and names of each variant; the pays come from the server.
#include "videopoker/video_poker_model.h"

#include <algorithm>

#include "engine/io/store.h"

namespace {

constexpr char kHands[] = "video_poker_hands", kCoins[] = "video_poker_coins", kCredits[] = "video_poker_credits",
               kAutoHold[] = "video_poker_auto_hold";

constexpr int kDeuces = 2, kJoker = 3, kTens = 7;  // kinds
constexpr int kPair = 1, kRoyal = 9;               // hand ids
constexpr int kTopPrize = 4000;                    // the royal flush at five credits

constexpr std::array<int, VideoPokerModel::kRows> PayRowHandIds[] = {
    {},
    {1, 2, 3, 4, 5, 6, 7, 8, 9},
    {3, 4, 5, 6, 7, 8, 10, 11, 12, 9},
    {1, 2, 3, 4, 5, 6, 7, 8, 11, 10, 9},
    {1, 2, 3, 4, 5, 6, 7, 8, 9},
    {1, 2, 3, 4, 5, 6, 8, 13, 14, 15, 9},
    {1, 2, 3, 4, 5, 6, 8, 13, 14, 15, 16, 17, 9},
    {1, 2, 3, 4, 5, 6, 7, 8, 9},
    {1, 2, 3, 4, 5, 6, 13, 14, 8, 15, 9},
};

constexpr const char* kHandNames[VideoPokerModel::kHandIds] = {"",
                                                               "JACKS OR BETTER",
                                                               "TWO PAIR",
                                                               "THREE OF A KIND",
                                                               "STRAIGHT",
                                                               "FLUSH",
                                                               "FULL HOUSE",
                                                               "FOUR OF A KIND",
                                                               "STRAIGHT FLUSH",
                                                               "ROYAL FLUSH",
                                                               "FIVE OF A KIND",
                                                               "WILD ROYAL FLUSH",
                                                               "FOUR DEUCES",
                                                               "FOUR 5-K",
                                                               "FOUR 2,3 OR 4",
                                                               "FOUR ACES",
                                                               "FOUR 2,3,4 + ACE~4",
                                                               "FOUR ACES + 2,3,4"};

template <class List>
auto entry(const List& list, int index) {
  using Entry = std::remove_cvref_t<decltype(list[0])>;
  return index >= 0 && index < std::ssize(list) ? list[index] : Entry{};
}

}  // namespace

void VideoPokerModel::initVideoPokerModel(int kind) {
  clearVideoPokerModel();
  kind_ = kind;
  initCardName(kind);
}

void VideoPokerModel::initCardName(int kind) {
  for (int id = 0; id < kHandIds; ++id) cardNames_[id].name = kHandNames[id];
  if (kind == kJoker) cardNames_[kPair].name = "KINGS OR BETTER";
  if (kind == kTens) cardNames_[kPair].name = "TENS OR BETTER";
  if (kind == kDeuces || kind == kJoker) cardNames_[kRoyal].name = "NATURAL ROYAL FLUSH";
}

void VideoPokerModel::clearVideoPokerModel() {
  payTable_.clear();
  payRowCount_ = 0;
  cardNames_.fill({});
}

bool VideoPokerModel::setJsonPayTable(const jsonw::Value* answer) {
  if (!answer) return false;
  initVideoPokerModel(kind_);
  if (readPayTable(*answer)) return true;
  clearVideoPokerModel();
  return false;
}

bool VideoPokerModel::readPayTable(const jsonw::Value& answer) {
  if (!jsonw::getString(answer, "name")) return false;
  setGameName(jsonw::GetString(answer, "name"));
  if (!jsonw::getInt(answer, "rownum")) return false;
  setRowNum(jsonw::GetInt(answer, "rownum"));
  const jsonw::Value* base = jsonw::getArray(answer, "base");
  if (!base) return false;
  for (int id = 0; id < std::min<int>(base->Size(), kHandIds); ++id) {
    if (!(*base)[id].IsNumber()) return false;
    const int pay = static_cast<int>(std::clamp((*base)[id].GetDouble(), 0.0, double{INT32_MAX / kMaxCredits}));
    payTable_.push_back(pay);
    initCardPay(id, pay);
    if (pay > 0 && payRowCount_ < kRows) ++payRowCount_;
  }
  return true;
}

CardNameInfo VideoPokerModel::getCardName(int row) const {
  return cardNames_[entry(entry(PayRowHandIds, kind_), row)];
}

int VideoPokerModel::getRowIndex(int handId) const {
  const auto rows = entry(PayRowHandIds, kind_);
  const auto found = std::ranges::find(rows, handId);
  return found == rows.end() ? 0 : static_cast<int>(found - rows.begin());
}

int VideoPokerModel::getRowAmount(int row, int credits) const {
  return row == payRowCount_ - 1 && credits == kMaxCredits ? kTopPrize : getCardName(row).pay * credits;
}

int VideoPokerModel::getCardNumber(int cardval) const {
  constexpr int kTen = 8, kJack = 9;  // ranks
  const int id = cardval / 100'000'000, rank = cardval / 1'000'000 % 100;
  if (id == kPair) return rank >= (kind_ == kTens ? kTen : kJack) ? id : 0;
  return id > 0 && id < kHandIds ? id : 0;
}

void VideoPokerModel::resetPayCount() {
  for (CardNameInfo& info : cardNames_) info.count = 0;
}

int VideoPokerModel::getHandCountList(int index) {
  return entry(HandCountList, index);
}

int VideoPokerModel::getBetCoinList(int index) {
  return entry(BetCoinList, index);
}

void VideoPokerModel::setMaxBet() {
  lastBet_ = kMaxCredits;
  betCoinIndex_ = BetCoinList.size() - 1;
}

void VideoPokerModel::keepChoices() const {
  engine::store().setInt(kHands, handCountIndex_);
  engine::store().setInt(kCoins, betCoinIndex_);
  engine::store().setInt(kCredits, lastBet_);
  engine::store().setInt(kAutoHold, autoHoldState_);
}

void VideoPokerModel::recallChoices() {
  const auto recall = [](const char* key, int& value, int least, int most) {
    value = std::clamp(engine::store().getInt(key, value), least, most);
  };
  recall(kHands, handCountIndex_, 0, HandCountList.size() - 1);
  recall(kCoins, betCoinIndex_, 0, BetCoinList.size() - 1);
  recall(kCredits, lastBet_, 1, kMaxCredits);
  recall(kAutoHold, autoHoldState_, 0, 1);
}
