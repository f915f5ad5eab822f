#pragma once

// The two tables of pays: the list at the side, which counts the round's hits at the chosen credits, and the full table
// for one to five credits, which stands in place of the extra hands.
#include <array>

#include "engine/widgets/widgets.h"
#include "videopoker/video_poker_model.h"

class PayTableView {
 public:
  // False when a node is missing.
  bool initPayList(engine::Node* list);
  bool initPayTable(engine::Node* table);

  void showCredits();  // those of the model; all hits go back to 0
  void showHit(int handId);

 private:
  static constexpr int kRows = VideoPokerModel::kRows, kColumns = VideoPokerModel::kMaxCredits;
  struct Slot {
    engine::Label *name = nullptr, *winning = nullptr;
  };
  void showWinning(int row, int hits);
  Slot* slotOf(int row);  // null: beyond the list

  std::array<Slot, kRows> slots_;  // from the bottom; a short table takes the upper ones
  std::array<std::array<engine::Label*, kColumns>, kRows> amounts_{};
};
