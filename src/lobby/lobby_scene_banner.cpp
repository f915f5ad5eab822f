// The rolling banner beside the machines: at most three things worth a look. The same few pages stand in it three times
// over, so that it can turn on for ever: at either end it jumps, unseen, to the same picture in the middle.
#include <algorithm>

#include "base/game_setting.h"
#include "engine/core/random.h"
#include "lobby/lobby_scene.h"
#include "model/ads_zones.h"
#include "model/analytics_events.h"
#include "model/dv_slot_data.h"
#include "net/url_downloader.h"
#include "ui/lobby_events.h"
#include "ui/node_list.h"
#include "ui/popups.h"
#include "ui/web_pages.h"

namespace {

constexpr engine::Size kPage{236, 500};
constexpr int kCycles = 3, kMax = 3;
constexpr char kAd[] = "sequential", kTurnTimer[] = "callbackBannerSchedule";
constexpr float kTurnAfter = 3, kDotsY = 40;  // seconds; points
constexpr float kDotsX[kMax][kMax] = {{129}, {107, 148}, {89, 129, 169}};

bool isBingoEvent() {
  bool open = false;
  engine::raise(LobbyEvents::kIsBingoOpen, open);
  return open;
}

// The machine's actor over its name, or its picture, which bears the name, while the machine itself is not here.
void addMachine(engine::Button* banner, const LobbyItem& item) {
  const engine::Vec2 middle{banner->size().w / 2, banner->size().h / 2};
  engine::Sprite* actor = engine::Sprite::create(item.getPath() + "/hero.png");
  const bool named = !actor;
  if (named) actor = engine::Sprite::create(item.getImage());
  if (actor) {
    actor->setScale(std::min(1.0f, 190 / actor->size().w));
    actor->setPosition({middle.x, middle.y + 16});
    banner->add(actor);
  }
  if (actor && named) return;
  constexpr engine::Color kInk{0x3A, 0x08, 0x22};
  if (engine::Text* name = engine::Text::create(item.getName(), 26, "Lemonada")) {
    name->setColor({0xFF, 0xF3, 0xB0});
    name->setOutline(kInk, 7);
    name->setScale(std::min(1.0f, 200 / name->size().w));
    name->setPosition({middle.x, middle.y - 116});
    banner->add(name);
  }
}

}  // namespace

std::vector<LobbyScene::Banner> LobbyScene::bannersToShow() {
  LobbyModel* lobby = LobbyModel::getInstance();
  std::vector<Banner> banners;
  if (AdsZones::adsTypeCount() > 0) {
    banners.push_back({"AdsBonus_banner", nullptr, [this] {
                         if (!openPopup("adsKeepReward", {{"zone", kAd}})) showAds(kAd);
                       }});
  }
  if (isBingoEvent()) banners.push_back({"bannerimg_bingo", nullptr, [] { engine::raise(LobbyEvents::kBingoBanner); }});
  if (GameSetting::getInstance()->isUpdateBanner()) {
    banners.push_back({"bannerimg_updatenow", nullptr, openStorePage});
  } else if (LobbyItem* item = lobby->getItem(DVSlotData::getInstance()->getNewSlotKind())) {
    banners.push_back({"banner_newslot", item, [this, item] { enterFromBanner(item); }});
  }
  for (const int kind : lobby->getFeaturedSlotList()) {
    LobbyItem* item = lobby->getItem(kind);
    if (item && banners.size() < kMax) {
      banners.push_back({"banner_featured", item, [this, item] { enterFromBanner(item); }});
    }
  }
  return banners;
}

// A machine that has to come first is shown in the grid, where its ring tells how far it is.
void LobbyScene::enterFromBanner(LobbyItem* item) {
  if (!UrlDownloader::getInstance()->isExistResource(item->getResourceName())) scrollToMachine(item);
  onTouchSlot(item);
}

engine::Node* LobbyScene::createBannerPage(const Banner& banner) {
  const std::string picture = std::string("lobby/banner/") + banner.picture + ".png";
  engine::Button* button = engine::Button::create(picture, picture);
  engine::Layout* page = button ? engine::Layout::create() : nullptr;
  if (!page) return nullptr;
  if (banner.machine) addMachine(button, *banner.machine);
  button->setPosition({kPage.w / 2, kPage.h / 2});
  button->onClick([clicked = banner.clicked](engine::Widget*) { clicked(); });
  page->setSize(kPage);
  page->add(button);
  return page;
}

bool LobbyScene::initMultiBanner() {
  engine::Node* holder = nullptr;
  const auto scratch = [this] {
    FBEvent::logEvent("m_Touch_lobby_scratcher");
    onTouchScratch();
  };
  if (!findNodes(slotLobbyLayer_, "lobby",
                 {{"multiBanner", holder}, {"multiBanner/bannerPageView", bannerPageView_}}) ||
      !findNodes(getTopLayer(), "lobby", {{"scratchBtn", scratch}})) {
    return false;
  }
  setRollingBanner(holder);
  if (LobbyItem* fresh = LobbyModel::getInstance()->getNewSlot()) tellDownloaded(fresh);
  return true;
}

void LobbyScene::setRollingBanner(engine::Node* holder) {
  int banners = 0;
  for (int cycle = 0; cycle < kCycles; ++cycle) banners = createRollingBanner();
  bannerDots_.clear();
  for (int i = 0; i < banners; ++i) {
    engine::CheckBox* dot =
        engine::CheckBox::create("lobby/banner/lobby_banner_navi0.png", "lobby/banner/lobby_banner_navi1.png");
    if (!dot) continue;
    dot->setTouchable(false);
    dot->setPosition({kDotsX[banners - 1][i], kDotsY});
    holder->add(dot);
    bannerDots_.push_back(dot);
  }
  if (banners == 0) return;
  bannerPageView_->onTurned([this](engine::PageView*) { callbackBannerPageView(); });
  bannerPageView_->jumpTo(engine::rng().range(0, banners - 1));
  callbackBannerPageView();
}

// One cycle. A banner without its picture is left out.
int LobbyScene::createRollingBanner() {
  int made = 0;
  for (const Banner& banner : bannersToShow()) {
    engine::Node* page = createBannerPage(banner);
    if (!page) continue;
    bannerPageView_->addPage(page);
    ++made;
  }
  return made;
}

void LobbyScene::callbackBannerPageView() {
  // Repeating, because a turn that falls due under the player's touch does not happen.
  bannerPageView_->timers().cancel(kTurnTimer);
  bannerPageView_->timers().every(kTurnTimer, kTurnAfter,
                                  [this](float) { bannerPageView_->scrollTo(bannerPageView_->current() + 1); });
  const int pages = bannerPageView_->pageCount(), cycle = pages / kCycles, page = bannerPageView_->current();
  int dot = 0;
  for (engine::CheckBox* one : bannerDots_) one->setSelected(dot++ == page % cycle);
  if (page == pages - 1) bannerPageView_->jumpTo(cycle - 1);
  if (page == 0) bannerPageView_->jumpTo(cycle);
}
