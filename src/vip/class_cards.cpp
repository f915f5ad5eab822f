#include "vip/class_cards.h"

#include "base/numbers.h"
#include "engine/scenefile/scenefile.h"
#include "vip/club_popup.h"

namespace {

using club::amountText;
using club::percentText;

std::string orDash(int64_t benefit, const std::string& text) {
  return benefit != 0 ? text : "-";
}

void fill(engine::Node* root, const VIPDef& def, std::initializer_list<std::pair<const char*, std::string>> own) {
  engine::setText(root->child("timeBonus"), getShortString(static_cast<uint64_t>(def.getTimeBouns())));
  engine::setText(root->child("maxFriendGift"), amountText(def.getFriendGift()));
  engine::setText(root->child("couponPlatinum"), orDash(def.getCoupon2Cnt(), std::to_string(def.getCoupon2Cnt())));
  for (const auto& [name, text] : own) engine::setText(root->child(name), text);
}

}  // namespace

bool VIPLevelLayer::init(const VIPDef* def) {
  constexpr char kFile[] = "vip/LevelLayer.csb";
  engine::Node *box = nullptr, *grade = nullptr;
  root_ = Layout::init() && def ? engine::loadScene(kFile) : nullptr;
  if (!root_ || !findNodes(root_, kFile, {{"benefit_level_box", box}, {"grade", grade}})) return false;
  add(root_);
  levelBoxSize_ = box->size();
  club::setPicture(grade, club::getGradeImage(def->getClass()));
  fill(root_, *def,
       {{"point", orDash(def->getClass() == club::VVip ? 0 : def->getPoint(), amountText(def->getPoint()))},
        {"couponGold", orDash(def->getCoupon1Cnt(), percentText(def->getCoupon1Per()))},
        {"gemProvided", orDash(def->getGemReward(), amountText(def->getGemReward()))},
        {"gemBonus", orDash(def->getPaymentGem(), percentText(def->getPaymentGem()))},
        {"dailySpinBonus", percentText(def->getDailSpinPercent())}});
  for (const char* name : {"vipLounge", "vipGiftExchange", "timeBonus"}) engine::setVisible(root_->child(name), false);
  return true;
}

void VIPLevelLayer::setMyStatus() {
  engine::setVisible(root_->child("yourState"), true);
}

bool VIPStatusLayer::init(const VIPDef* def, engine::SpriteFrame* levelFrame) {
  constexpr char kFile[] = "vip/home/Benefits.csb";
  engine::Sprite* level = nullptr;
  engine::Node* root = Layout::init() && def ? engine::loadScene(kFile) : nullptr;
  if (!root || !findNodes(root, kFile, {{"level", level}, {"statusTabs", marker_}})) return false;
  add(root);
  level->setFrame(levelFrame);
  marker_->setVisible(false);
  fill(root, *def,
       {{"statusUpBonus", orDash(def->getStatusBonus(), getShortString(static_cast<uint64_t>(def->getStatusBonus())))},
        {"couponGold", orDash(def->getCoupon1Cnt(), std::to_string(def->getCoupon1Cnt()))}});
  return true;
}

void VIPStatusLayer::setCardStatus(engine::SpriteFrame* frame) {
  marker_->setFrame(frame);
  marker_->setVisible(true);
}
