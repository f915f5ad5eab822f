#include "bonus/daily_bonus_week.h"

#include <algorithm>

#include "base/numbers.h"
#include "base/times.h"
#include "engine/anim/action.h"
#include "engine/core/event.h"
#include "engine/core/log.h"
#include "engine/scenefile/scenefile.h"
#include "model/ads_zones.h"
#include "model/game_user.h"
#include "model/gift.h"
#include "session/web_mobile_info_parser.h"
#include "ui/gains.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"
#include "ui/timeline_loop.h"

namespace act = engine::act;

namespace {

constexpr int kWeeks = 4, kWeekDays = 7, kDays = kWeeks * kWeekDays;
constexpr char kToday[] = "popup/bonus/bonusWeek/TodayAni.csb", kWeekZone[] = "dailybonus";
constexpr char kHighlighted[] = "YELLOW", kNormal[] = "NORMAL";

struct Reward {  // by kind, from `first` to `last`
  int64_t first, last;
  const char *icon, *highlightedIcon;
  const char* prefix;  // of the amount; null: it has none
};
constexpr Reward kRewards[] = {
    {1, 1, "Coin01.png", "Coin02.png", "$"},
    {10001, 10001, "Coin01.png", "Coin02.png", "$"},
    {2, 2, "Dia.png", "Dia.png", ""},
    {10002, 10002, "Dia.png", "Dia.png", ""},
    {10003, 10007, "Scratcher.png", "Scratcher.png", nullptr},
    {10008, 10008, "DailySpin.png", "DailySpin.png", nullptr},
};

std::string picture(const std::string& name) {
  return "popup/bonus/bonusWeek/" + name;
}

void showReward(engine::Node* cell, engine::Sprite* icon, engine::Node* amount, int64_t kind, uint64_t pay) {
  const auto* reward = std::find_if(std::begin(kRewards), std::end(kRewards),
                                    [kind](const Reward& r) { return kind >= r.first && kind <= r.last; });
  icon->setVisible(reward != std::end(kRewards));
  if (reward == std::end(kRewards)) return;
  icon->setPicture(picture(cell->name() == kHighlighted ? reward->highlightedIcon : reward->icon));
  amount->setVisible(reward->prefix != nullptr);
  if (reward->prefix) engine::setText(amount, getCurrencyString(pay, reward->prefix));
}

void stamp(engine::Node* mark, bool now) {
  mark->setVisible(true);
  mark->setOpacity(now ? 0 : 255);
  mark->setScale(now ? 0.3f : 1);
  if (now) mark->run(act::together({act::seq({act::scaleTo(1, 1.4f), act::scaleTo(0.5f, 1)}), act::fadeIn(1)}));
}

}  // namespace

DailyBonusWeekLayer::~DailyBonusWeekLayer() {
  engine::dropSceneFile(kToday);
}

bool DailyBonusWeekLayer::init() {
  engine::Button* close = nullptr;
  if (!PopupLayer::init() ||
      !build("popup/bonus/bonusWeek/BonusLayer.csb", {{"closeBtn", close},
                                                      {"closeBtn", [this] { onTouchCollectButton(); }},
                                                      {"collectBtn", collectBtn_},
                                                      {"collectBtn", [this] { onTouchCollectButton(); }},
                                                      {"adsBtn", adsBtn_},
                                                      {"adsBtn", [this] { onTouchAdsButton(); }},
                                                      {"week1", [this] { onTouchWeekButton(1); }},
                                                      {"week2", [this] { onTouchWeekButton(2); }},
                                                      {"week3", [this] { onTouchWeekButton(3); }},
                                                      {"week4", [this] { onTouchWeekButton(4); }},
                                                      {"pageView", pageView_}}) ||
      !engine::frames().addSheet(picture("icon.plist")))
    return false;
  fitTallScreen();
  root()->setVisible(false);
  setCloseButton(close);
  for (int week = 0; week < kWeeks; ++week) addWeek(week);
  if (days_.size() != kDays) return false;
  pageView_->onTurned([this](engine::PageView*) { lightTab(); });
  setEnableWaitingLayer(false);
  return true;
}

void DailyBonusWeekLayer::addWeek(int week) {
  const engine::Size room = pageView_->size();
  engine::Layout* page = engine::Layout::create();
  page->setSize(room);
  for (int i = 0; i < kWeekDays; ++i) {
    engine::Node* cell = engine::loadScene(picture("BonusDay.csb"));
    if (!cell) return;
    const bool highlighted = i == 2 || i == 6;
    cell->setName(highlighted ? kHighlighted : kNormal);
    cell->setPosition({(static_cast<float>(i) + 0.5f) * room.w / kWeekDays, room.h / 2});
    engine::setText(cell->child("dayText"), std::to_string(week * kWeekDays + i + 1));
    if (highlighted) {
      if (auto* card = cell->child<engine::Sprite>("bg")) card->setPicture(picture("Frame2.png"));
      if (engine::Node* amount = cell->child("payText")) amount->setColor({0, 0, 0});
    }
    page->add(cell);
    days_.push_back(cell);
  }
  pageView_->addPage(page);
}

bool DailyBonusWeekLayer::setDailyBonusJson(const jsonw::Document* answer) {
  if (!answer || jsonw::GetString(*answer, "proto") != "dailybonus") return false;
  const jsonw::Value* table = jsonw::getObject(*answer, "table");
  if (!table) return false;
  const int before = jsonw::GetInt(*answer, "old_days"), now = jsonw::GetInt(*answer, "new_days");
  setAdsButtonMultiple(now);
  if (jsonw::getValue(*answer, "remain_time"))
    GameUser::getInstance()->setDailyBonusTime(getTimeSec(), jsonw::GetInt64(*answer, "remain_time"));
  GameUser::getInstance()->coins().win(prize_, jsonw::amount(*answer, "pay").value_or(0));
  const int current = now != 0 ? now : before;
  setCurrentWeek(current);
  for (const auto& member : table->GetObject()) {
    if (!member.value.IsObject() || !jsonw::getValue(member.value, "kind")) continue;
    const int day = scanNumber<int>(member.name.GetString()).value_or(0);
    const bool credited = now >= 1 && day == now;
    setDailyBonusNode(day, jsonw::GetInt64(member.value, "kind"), jsonw::amount(member.value, "pay").value_or(0),
                      day <= before && !credited, day == current, credited);
    if (day >= 1 && day <= kDays)
      engine::setVisible(days_[static_cast<size_t>(day - 1)]->child("coupon"),
                         jsonw::GetInt(member.value, "coupon") != 0);
  }
  if (const jsonw::Value* inbox = jsonw::getObject(*answer, "inbox")) {  // today's coupon lies there now
    if (WebMobileInfoParser::parseInboxInfo(inbox)) engine::raise(Gift::kCounted);
  }
  root()->setVisible(true);
  return true;
}

void DailyBonusWeekLayer::setAdsButtonMultiple(int day) {
  const int times = AdsZones::getAdsMultipleInt(kWeekZone, 0, day - 1);
  if (times <= 0) {
    collectBtn_->setVisible(false);
    adsBtn_->setVisible(false);
    engine::setVisible(root()->child("later"), true);
    return;
  }
  engine::setText(adsBtn_->child("Text"), "x" + std::to_string(times));
}

void DailyBonusWeekLayer::setCurrentWeek(int day) {
  const int week = day >= 1 && day <= kDays ? (day - 1) / kWeekDays + 1 : kWeeks;
  showWeek(week);
  for (int i = 1; i <= kWeeks; ++i) engine::setVisible(root()->child("weekClear" + std::to_string(i)), i < week);
  const int left = kDays - day;
  engine::setText(root()->child("day1"), std::to_string(left > 9 ? left / 10 : 0));
  engine::setText(root()->child("day2"), std::to_string(left % 10));
}

void DailyBonusWeekLayer::showWeek(int week) {
  pageView_->scrollTo(week - 1);
  lightTab();
}

void DailyBonusWeekLayer::lightTab() {
  for (int i = 1; i <= kWeeks; ++i) {
    const char* state = i == pageView_->current() + 1 ? "On" : "Off";
    const std::string tab = picture(engine::strf("Tab_%dWeek_%s.png", i, state));
    root()->child<engine::Button>("week" + std::to_string(i))->setPictures(tab, tab);
  }
}

void DailyBonusWeekLayer::onTouchWeekButton(int week) {
  showWeek(week);
}

void DailyBonusWeekLayer::setDailyBonusNode(int day, int64_t kind, uint64_t pay, bool stamped, bool today,
                                            bool stampNow) {
  if (day < 1 || day > static_cast<int>(days_.size())) return;
  engine::Node* cell = days_[static_cast<size_t>(day - 1)];
  auto* icon = cell->child<engine::Sprite>("sprite");
  engine::Node *amount = cell->child("payText"), *mark = cell->child("clear"), *ring = cell->child("toDayAni");
  if (!icon || !amount || !mark || !ring) return;
  showReward(cell, icon, amount, kind, pay);
  ring->setVisible(today);
  if (today) loopTimeline(ring, kToday);
  mark->setVisible(false);
  if (stampNow || stamped) stamp(mark, stampNow);
}

void DailyBonusWeekLayer::onTouchCollectButton() {
  collectCoins(prize_);
  closePopup(false);
}

void DailyBonusWeekLayer::onTouchAdsButton() {
  collectCoins(prize_);
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->showAds(kWeekZone);
  closePopup(false);
}
