// The lounge's status panels: period, points and card, and a row for each class that next month may bring.
#include <optional>

#include "engine/core/log.h"
#include "model/game_user.h"
#include "model/vip_info.h"
#include "vip/vip_home_layer.h"

namespace {

using Line = std::optional<std::string>;  // nothing: the scene file's text stays

std::string lineName(int row, int line) {
  return engine::strf("txtNextGrade%d_%d", row, line);
}

void setRow(engine::Node* layer, int row, const Line& above, const Line& middle, const Line& below) {
  int line = 0;
  for (const Line& text : {above, middle, below}) {
    if (text) engine::setText(layer->child(lineName(row, line)), *text);
    ++line;
  }
}

std::string nameOf(int vipClass) {
  const VIPInfo* table = VIPInfo::getInstance();
  const VIPDef* def = table ? table->getVipDefinition(vipClass) : nullptr;
  return def ? def->getName() : "";
}

std::string missing(int row) {
  const VIP& vip = *club::record();
  return club::amountText(row == 1 ? vip.getRemain1VipPoint() : vip.getRemain2VipPoint()) + " pts.";
}

void setNeedRow(engine::Node* layer, int row, const char* below) {
  setRow(layer, row, {}, "NEED " + missing(row), below);
}

void setSmallPictures(engine::Node* layer) {
  club::setPicture(layer->child("imgNextGrade1"), club::getClassSmallImage(club::record()->getNext1VipClass()));
  club::setPicture(layer->child("imgNextGrade2"), club::getClassSmallImage(club::record()->getNext2VipClass()));
}

}  // namespace

bool VIPHomeLayer::initMyStatus() {
  for (const char* name : {"status1Layer", "status2Layer", "statusVVIPLayer"}) {
    if (!root()->child(name)) return false;
    root()->child(name)->setVisible(false);
  }
  const VIP& vip = *club::record();
  if (vip.getClass() == club::VVip) return loadStatusVVIPLayer();
  const bool top =
      vip.getClass() == club::BlackDiamond || (vip.getClass() == club::Diamond && vip.getNextVipStatus() > 1);
  const bool oneRow = top || vip.getNext1VipClass() == vip.getNext2VipClass();
  return oneRow ? loadStatusBlackDiamondLayer() : loadStatusNormalLayer();
}

// The layer, shown and with all but its rows filled. Null: it lacks a node.
engine::Node* VIPHomeLayer::loadStatusHead(const char* name, int rows) {
  engine::Node *layer = root()->child(name), *period = nullptr, *total = nullptr, *card = nullptr;
  layer->setVisible(true);
  if (!findNodes(
          layer, name,
          {{"txtThisMonth", period}, {"txtTotalVipPoint", total}, {"imgThisGrade", card}, {"pointInfoBtn", [this] {
                                                                                             onClickPointInfoButton();
                                                                                           }}}))
    return nullptr;
  const VIP& vip = *club::record();
  engine::setText(period, vip.getStartDate() + "~" + vip.getEndDate());
  engine::setText(total, club::amountText(vip.getPoint()));
  club::setPicture(card, club::getClassBigImage(vip.getClass()));
  for (int row = 1; row <= rows; ++row) {
    for (const std::string& part :
         {lineName(row, 0), lineName(row, 1), lineName(row, 2), engine::strf("imgNextGrade%d", row)}) {
      if (!layer->child(part)) return nullptr;
    }
  }
  return layer;
}

bool VIPHomeLayer::loadStatusVVIPLayer() {
  root()->child("statusVVIPLayer")->setVisible(true);
  engine::Node* greeting = root()->find("statusVVIPLayer/txtUserName");
  const GameUser& player = *GameUser::getInstance();
  engine::setText(greeting, player.isFacebookUser() ? "Dear. " + player.getName() : "Dear. GUEST");
  return greeting != nullptr;
}

bool VIPHomeLayer::loadStatusBlackDiamondLayer() {
  engine::Node* layer = loadStatusHead("status1Layer", 1);
  if (!layer) return false;
  const VIP& vip = *club::record();
  const bool top = vip.getClass() == club::BlackDiamond || vip.getNext2VipClass() == club::BlackDiamond;
  const int status = vip.getNextVipStatus();
  setRow(layer, 1, {}, missing(1), top && status == 0 ? "MORE TO STAY AT" : "MORE TO BE");
  if (top && (status == 1 || status == 2)) setRow(layer, 1, "", "CONGRATULATIONS!", "");
  club::setPicture(layer->child("imgNextGrade1"), club::getClassBigImage(vip.getNext1VipClass()));
  return true;
}

bool VIPHomeLayer::loadStatusNormalLayer() {
  engine::Node* layer = loadStatusHead("status2Layer", 2);
  if (!layer) return false;
  if (club::record()->getNextVipStatus() == 0) {
    setRow(layer, 1, "NEED", missing(1), "MORE TO STAY AT");
  } else {
    setRow(layer, 1, "EXPECTED STATUS", "", "FOR NEXT MONTH");
    engine::setText(layer->child("txtExpected"), nameOf(club::record()->getNext1VipClass()));
  }
  setRow(layer, 2, "NEED", missing(2), "MORE TO BE");
  setSmallPictures(layer);
  return true;
}

bool VIPHomeLayer::loadStatusBronzeLayer() {
  engine::Node* layer = loadStatusHead("status2Layer", 2);
  const int status = club::record()->getNextVipStatus();
  if (!layer || status == 0) return layer != nullptr;
  setNeedRow(layer, status == 1 ? 1 : 2, "MORE TO BE");
  setSmallPictures(layer);
  return true;
}

bool VIPHomeLayer::loadStatusDropLayer() {
  engine::Node* layer = loadStatusHead("status2Layer", 2);
  if (!layer) return false;
  setNeedRow(layer, 1, "MORE TO STAY AT");
  setNeedRow(layer, 2, "MORE TO BE");
  setSmallPictures(layer);
  return true;
}

bool VIPHomeLayer::loadStatusSameLayer() {
  if (!loadStatusDropLayer()) return false;
  setRow(root()->child("status2Layer"), 1, {}, "EXPECTED STATUS", "FOR NEXT MONTH");
  return true;
}
