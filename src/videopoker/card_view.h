#pragma once

// Cards on the table: their pictures, the turn of one card, and a row of five with the sign for its name.
#include <array>
#include <functional>
#include <string>

#include "engine/anim/action.h"
#include "engine/widgets/widgets.h"

constexpr int kHandSize = 5;
inline constexpr std::array CardImageName = {"videoPoker/cards/cardClover", "videoPoker/cards/cardDiamond",
                                             "videoPoker/cards/cardSpade", "videoPoker/cards/cardHeart",
                                             "videoPoker/cards/cardEtc"};

std::string plainCardFace(int card);
std::string cardFace(int card, int kind);  // the deuces of kind 2 are marked as wild
void showCardBack(engine::Sprite* card);   // at once; ends a turn that is under way
// Closes in `half` seconds, takes the face, tells `faceShown`, and opens in as many.
engine::ActionPtr cardTurn(engine::Sprite* card, std::string face, float half, std::function<void()> faceShown = {});

struct CardRow {
  std::array<engine::Sprite*, kHandSize> cards{};
  engine::Node* sign = nullptr;
  engine::Label* signText = nullptr;

  // The cards are the children `cardName` 1 to 5. False when a node is missing.
  bool bind(engine::Node* row, const std::string& cardName, const std::string& signName);
  void showName(const std::string& name) const;  // an empty one hides the sign
  void clear() const;
};
