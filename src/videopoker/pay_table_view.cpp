// Both tables have a tall form with narrow rows for variants of eleven rows and more.
#include "videopoker/pay_table_view.h"

#include "engine/anim/action.h"
#include "engine/core/log.h"
#include "ui/node_list.h"

namespace act = engine::act;
using engine::strf;

namespace {
constexpr char kTable[] = "video poker";
constexpr int kShortRows = 10;
constexpr float kBlink = 0.3f;
constexpr engine::Color kWhite{255, 255, 255, 255}, kChosen{255, 241, 0, 255}, kHit{255, 255, 0, 255};

VideoPokerModel& model() {
  return *VideoPokerModel::getInstance();
}

bool isTall() {
  return model().getPayRowCount() > kShortRows;
}

bool showBackground(engine::Node* parent, const char* shortName, const char* tallName) {
  engine::Node *shortOne = nullptr, *tallOne = nullptr;
  if (!findNodes(parent, kTable, {{shortName, shortOne}, {tallName, tallOne}})) return false;
  shortOne->setVisible(!isTall());
  tallOne->setVisible(isTall());
  return true;
}
}  // namespace

bool PayTableView::initPayList(engine::Node* list) {
  for (int i = 0; i < kRows; ++i) {
    Slot& slot = slots_[i];
    if (!findNodes(list, kTable,
                   {{strf("txtCardName%d", i + 1), slot.name}, {strf("txtWinning%d", i + 1), slot.winning}})) {
      return false;
    }
    const int shortRow = i - (kRows - kShortRows);
    for (engine::Label* label : {slot.name, slot.winning}) {
      label->setText("");
      if (!isTall() && shortRow >= 0) label->setY(-146.0f + 30.0f * shortRow);
    }
  }
  return showBackground(list, "payinfo_bg", "payinfo_bg2");
}

bool PayTableView::initPayTable(engine::Node* table) {
  const int rows = model().getPayRowCount();
  const float step = isTall() ? 15.2f : 20.0f;
  const float first = isTall() ? -86.5f + step * (kRows - rows) : -87.0f + step * (kShortRows - rows);
  const auto fill = [&](const std::string& name, int row, const std::string& text) {
    engine::Label* label = nullptr;
    if (!findNodes(table, kTable, {{name, label}})) return label;
    label->setText(text);
    label->setVisible(row < rows);
    label->setY(first + step * row);
    return label;
  };
  for (int row = 0; row < kRows; ++row) {
    if (!fill(strf("txtCardSign%d", row + 1), row, model().getCardName(row).name)) return false;
    for (int credits = 1; engine::Label * &amount : amounts_[row]) {
      amount = fill(strf("txtBet%d_%d", credits, row + 1), row, std::to_string(model().getRowAmount(row, credits)));
      if (!amount) return false;
      ++credits;
    }
  }
  table->setVisible(false);
  return showBackground(table, "paytable_bg_1", "paytable_bg_2");
}

void PayTableView::showCredits() {
  for (int row = 0; row < model().getPayRowCount(); ++row) {
    for (int column = 0; column < kColumns; ++column) {
      amounts_[row][column]->setColor(column + 1 == model().getLastBet() ? kChosen : kWhite);
    }
    const CardNameInfo info = model().getCardName(row);
    if (info.pay < 1) continue;
    engine::Label* name = slotOf(row)->name;
    name->stopActions();
    name->setColor(kWhite);
    name->setText(info.name);
    showWinning(row, 0);
  }
}

void PayTableView::showHit(int handId) {
  const CardNameInfo info = model().getCardNameInfo(handId);
  model().setPayCount(handId, info.count + 1);
  const int row = model().getRowIndex(handId);
  Slot* slot = slotOf(row);
  if (!slot || info.pay < 1) return;
  showWinning(row, info.count + 1);
  if (info.count == 0)
    slot->name->run(act::forever(act::seq({act::tintTo(kBlink, kHit), act::tintTo(kBlink, kWhite)})));
}

void PayTableView::showWinning(int row, int hits) {
  engine::Label* label = slotOf(row)->winning;
  label->setText(strf("%d X %d", hits, model().getRowAmount(row, model().getLastBet())));
  label->setColor(hits ? kChosen : kWhite);
}

PayTableView::Slot* PayTableView::slotOf(int row) {
  const int rows = model().getPayRowCount();
  return row < rows ? &slots_[row + kRows - rows] : nullptr;
}
