#include "vip/info_popups.h"

#include "base/game_setting.h"
#include "engine/core/log.h"
#include "model/game_user.h"
#include "model/vip_info.h"
#include "vip/class_cards.h"

bool VIPBenefitInfoLayer::init() {
  const VIPInfo* table = VIPInfo::getInstance();
  const VIP* vip = club::record();
  if (!PopupLayer::init() || !table || table->getVipList().empty() ||
      !build("vip/BenefitLayer.csb", {{"closeBtn", [this] { closePopup(false); }},
                                      {"helpBtn", [] { openPopup("vipHelp"); }},
                                      {"leftBtn", left_},
                                      {"leftBtn", [this] { move(-1); }},
                                      {"rightBtn", right_},
                                      {"rightBtn", [this] { move(1); }},
                                      {"statusView", list_}}))
    return false;
  const auto& classes = table->getVipList();
  const int pages = static_cast<int>(classes.size()) - (vip && vip->getVVip() != 0 ? 0 : 1);
  int ownPage = 0;
  for (int i = 0; i < pages; ++i) {
    const VIPDef& def = classes[static_cast<size_t>(i)];
    const bool own = vip && def.getClass() == vip->getClass();
    if (!addCard(def, i, own)) return false;
    if (own) ownPage = i;
  }
  // Several cards are in sight, so the last ones cannot come to the left edge.
  const float way = std::max(0.0f, std::min(pageSize_.w * static_cast<float>(ownPage), range()));
  list_->inner()->setX(-way);
  list_->setPage(pageSize_.w);
  list_->onScroll([this](engine::ScrollView*, engine::Scroll event) { onScrollViewCallback(event); });
  onScrollViewCallback(way == 0         ? engine::Scroll::LeftEnd
                       : way == range() ? engine::Scroll::RightEnd
                                        : engine::Scroll::Scrolling);
  return true;
}

bool VIPBenefitInfoLayer::addCard(const VIPDef& def, int index, bool own) {
  constexpr float kLower = 11.5f;
  VIPLevelLayer* card = VIPLevelLayer::create(&def);
  if (!card) {
    engine::logf("VIPBenefitInfoLayer::init -> Not enough memory..");
    return false;
  }
  if (index == 0) pageSize_ = card->getLevelBoxSize();
  card->setName(engine::strf("vip%d", index));
  card->setPosition({pageSize_.w / 2, pageSize_.h / 2 - kLower});
  if (own) card->setMyStatus();
  engine::Layout* page = engine::Layout::create();
  page->setSize(pageSize_);
  page->add(card);
  list_->add(page);
  return true;
}

void VIPBenefitInfoLayer::move(int pages) {
  club::playSound(pages < 0 ? "rewards_left" : "rewards_right");
  list_->turn(pages, 0.3f, true);
}

void VIPBenefitInfoLayer::onScrollViewCallback(engine::Scroll event) {
  club::setUsable(left_, event != engine::Scroll::LeftEnd);
  club::setUsable(right_, event != engine::Scroll::RightEnd);
}

void VIPBenefitInfoLayer::showPopup(engine::Node* parent, float) {
  setAddBgImg(false);
  showAtOnce(parent);
  standOn("benefit_bg");
}

bool VIPFaqLayer::init() {
  return PopupLayer::init() && build("vip/FaqLayer.csb", {{"closeBtn", [this] { closePopup(false); }},
                                                          {"upBtn", [this] { scrollTo(0, "rewards_right"); }},
                                                          {"downBtn", [this] { scrollTo(100, "rewards_left"); }},
                                                          {"faqView", view_}});
}

void VIPFaqLayer::scrollTo(float percent, const char* sound) {
  club::playSound(sound);
  view_->scroll(percent, 0.2f, true);
}

void VIPFaqLayer::showPopup(engine::Node* parent, float) {
  showAtOnce(parent);
  standOn("vip_bg");
}

bool VIPHelpLayer::init() {
  if (!PopupLayer::init() || !build("vip/benefit/HelpLayer.csb", {{"closeBtn", [this] { closePopup(false); }}}))
    return false;
  stretchForWideScreen();
  return true;
}

void VIPHelpLayer::showPopup(engine::Node* parent, float) {
  setAddBgImg(false);
  showAtOnce(parent);
}

bool VIPNotiLayer::isEnabled() {
  constexpr int64_t kBefore = 1475247599, kEnd = 1477926000;
  const GameUser& player = *GameUser::getInstance();
  if (!GameSetting::getInstance()->isVipNoti()) return false;
  if (!player.isNewUser() && player.getServerLoginTime() < kEnd) return player.getServerLoginTime() > kBefore;
  GameSetting::getInstance()->setVIPNoti(false);
  return false;
}

bool VIPNotiLayer::init() {
  if (!PopupLayer::init() || !build("vip/noti/VipNotiLayer.csb",
                                    {{"closeBtn", [this] { closeAs(0); }}, {"rewardBtn", [this] { closeAs(1); }}}))
    return false;
  stretchForWideScreen();
  return true;
}

void VIPNotiLayer::closeAs(int type) {
  GameSetting::getInstance()->setVIPNoti(false);
  closeWith(type);
}
