#include "bonus/lucky_vault_help_layer.h"

#include "base/spine_wrapper.h"
#include "engine/core/log.h"
#include "engine/scenefile/scenefile.h"

bool LuckyVaultHelpLayer::init() {
  engine::Node* title = nullptr;
  if (!PopupLayer::init() || !build("popup/bonus/luckyVault/help/LuckyVaultHelpNode.csb",
                                    {{"btnClose", [this] { closePopup(false); }},
                                     {"pageView", pages_},
                                     {"page1", dots_[0]},
                                     {"page2", dots_[1]},
                                     {"page3", dots_[2]},
                                     {"btnNaviLeft", left_},
                                     {"btnNaviLeft", [this] { pages_->scrollTo(pages_->current() - 1); }},
                                     {"btnNaviRight", right_},
                                     {"btnNaviRight", [this] { pages_->scrollTo(pages_->current() + 1); }},
                                     {"spineTitle", title}}))
    return false;
  for (int i = 1; i <= kPages; ++i) {
    engine::Node* page = engine::loadScene(engine::strf("popup/bonus/luckyVault/help/helpPage%d.csb", i));
    if (!page) return false;
    page->setPosition({pages_->size().w / 2, pages_->size().h / 2});
    pages_->addPage(page);
  }
  pages_->onTurned([this](engine::PageView* view) { setPageDot(view->current()); });
  setPageDot(0);
  SpineWrapper::create("motion/luckyVault/help_popup/171031_help_popup_title.skel",
                       "motion/luckyVault/help_popup/help_popup.atlas", title, "animation", 0);
  return true;
}

void LuckyVaultHelpLayer::setPageDot(int page) {
  for (int i = 0; i < kPages; ++i) engine::setVisible(dots_[static_cast<size_t>(i)]->child("dot"), i == page);
  for (const auto& [arrow, end] : {std::pair(left_, 0), std::pair(right_, kPages - 1)}) {
    arrow->setEnabled(page != end);
    arrow->setBright(page != end);
  }
}
