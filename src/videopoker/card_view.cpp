// Faces are frames of the five card sheets, named by the server's card ids.
#include "videopoker/card_view.h"

#include "engine/core/log.h"
#include "ui/node_list.h"

namespace act = engine::act;

namespace {
constexpr char kPrefix[] = "videoPoker/cards/card";
}

std::string plainCardFace(int card) {
  return engine::strf("%s%02d.png", kPrefix, card);
}

std::string cardFace(int card, int kind) {
  const bool wild = kind == 2 && (card == 0 || card == 13 || card == 26 || card == 39);
  return wild ? engine::strf("%s%02d_wild.png", kPrefix, card) : plainCardFace(card);
}

void showCardBack(engine::Sprite* card) {
  card->stopActions();
  card->setScale(1);
  card->setRotationY(0);
  card->setPicture("videoPoker/cards/card_back.png");
}

engine::ActionPtr cardTurn(engine::Sprite* card, std::string face, float half, std::function<void()> faceShown) {
  const auto change = [card, face = std::move(face), faceShown = std::move(faceShown)] {
    card->setPicture(face);
    if (faceShown) faceShown();
  };
  return act::seq({act::scaleTo(half, 0, 1), act::call(change), act::scaleTo(half, 1, 1)});
}

bool CardRow::bind(engine::Node* row, const std::string& cardName, const std::string& signName) {
  for (int i = 0; i < kHandSize; ++i) {
    if (!findNodes(row, "video poker", {{cardName + std::to_string(i + 1), cards[i]}})) return false;
  }
  return findNodes(row, "video poker", {{signName, sign}, {signName + "/txtCardSign", signText}});
}

void CardRow::showName(const std::string& name) const {
  signText->setText(name);
  sign->setVisible(!name.empty());
}

void CardRow::clear() const {
  sign->stopActions();
  showName("");
  for (engine::Sprite* card : cards) showCardBack(card);
}
