// The rolling banner beside the machines. The same few pages stand in it three times over, so that it can turn on for
// ever: at either end it jumps, unseen, to the same picture in the middle.
#include <algorithm>

#include "engine/files.h"
#include "lobby/lobby_scene.h"
#include "model/dv_slot_data.h"
#include "ui/node_list.h"

namespace {

constexpr engine::Size kPage{236, 500};
constexpr int kCycles = 3, kMost = 3;
constexpr float kTurnAfter = 3, kDotsY = 40;  // seconds; points
constexpr float kDotsX[kMost][kMost] = {{129}, {107, 148}, {89, 129, 169}};

engine::Button* createMachineBanner(const LobbyItem& item, const char* picture) {
  engine::Button* banner = engine::Button::create(picture, picture);
  if (!banner) return nullptr;
  const engine::Vec2 middle{banner->size().w / 2, banner->size().h / 2};
  engine::Sprite* actor = engine::Sprite::create(item.getPath() + "/hero.png");
  if (!actor) actor = engine::Sprite::create(item.getImage());
  if (actor) {
    actor->setScale(std::min(1.0f, 190 / actor->size().w));
    actor->setPosition({middle.x, middle.y + 8});
    banner->add(actor);
  }
  constexpr engine::Color kInk{0x3A, 0x08, 0x22};
  if (engine::Text* name = engine::Text::create(item.getName(), 26, "Lemonada")) {
    name->setColor({0xFF, 0xF3, 0xB0});
    name->setOutline(kInk, 7);
    name->setScale(std::min(1.0f, 200 / name->size().w));
    name->setPosition({middle.x, middle.y - 130});
    banner->add(name);
  }
  return banner;
}

}  // namespace

std::vector<LobbyItem*> LobbyScene::machinesToPraise() const {
  LobbyModel* lobby = LobbyModel::getInstance();
  const DVSlotData* open = DVSlotData::getInstance();
  std::vector<int> kinds = lobby->getFeaturedSlotList();
  if (const LobbyItem* fresh = lobby->getNewSlot()) kinds.insert(kinds.begin(), fresh->getKind());
  if (kinds.empty()) {
    for (const SlotRank& rank : lobby->getPopularList()) kinds.push_back(rank.getKind());
  }
  std::vector<LobbyItem*> machines;
  for (const int kind : kinds) {
    LobbyItem* item = lobby->getItem(kind);
    if (item && open->isSlotOpen(kind) && !open->isSlotComming(kind) && machines.size() < kMost) {
      machines.push_back(item);
    }
  }
  return machines;
}

bool LobbyScene::initMultiBanner() {
  engine::Node* holder = nullptr;
  if (!findNodes(slotLobbyLayer_, "lobby",
                 {{"multiBanner", holder}, {"multiBanner/bannerPageView", bannerPageView_}})) {
    return false;
  }
  bannerPageView_->onTurned([this](engine::PageView*) { onBannerTurned(); });
  const std::vector<LobbyItem*> machines = machinesToPraise();
  for (int cycle = 0; cycle < kCycles; ++cycle) {
    for (size_t i = 0; i < machines.size(); ++i) {
      LobbyItem* item = machines[i];
      engine::Button* banner = createMachineBanner(
          *item, item->isNewSlot() ? "lobby/banner/banner_newslot.png" : "lobby/banner/banner_featured.png");
      engine::Layout* page = banner ? engine::Layout::create() : nullptr;
      if (!page) return false;
      page->setSize(kPage);
      page->setTag(static_cast<int>(i));
      banner->setPosition({kPage.w / 2, kPage.h / 2});
      banner->onClick([this, item](engine::Widget*) { onTouchSlot(item); });
      page->add(banner);
      bannerPageView_->addPage(page);
    }
  }
  bannerDots_.clear();
  for (size_t i = 0; i < machines.size(); ++i) {
    engine::CheckBox* dot =
        engine::CheckBox::create("lobby/banner/lobby_banner_navi0.png", "lobby/banner/lobby_banner_navi1.png");
    if (!dot) continue;
    dot->setTouchable(false);
    dot->setPosition({kDotsX[machines.size() - 1][i], kDotsY});
    holder->add(dot);
    bannerDots_.push_back(dot);
  }
  if (machines.empty()) return true;
  bannerPageView_->jumpTo(engine::rng().range(0, static_cast<int>(machines.size()) - 1));
  onBannerTurned();
  return true;
}

void LobbyScene::onBannerTurned() {
  bannerPageView_->timers().once("callbackBannerSchedule", kTurnAfter,
                                 [this](float) { bannerPageView_->scrollTo(bannerPageView_->current() + 1); });
  const int pages = bannerPageView_->pageCount(), cycle = pages / kCycles, page = bannerPageView_->current();
  const int shown = page % cycle;
  for (int i = 0; i < int(bannerDots_.size()); ++i) bannerDots_[static_cast<size_t>(i)]->setSelected(i == shown);
  if (cycle > 1 && page == pages - 1) bannerPageView_->jumpTo(cycle - 1);
  if (cycle > 1 && page == 0) bannerPageView_->jumpTo(cycle);
}
