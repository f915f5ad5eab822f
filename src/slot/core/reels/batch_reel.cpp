#include "slot/core/reels/batch_reel.h"

#include <algorithm>
#include <cmath>

#include "engine/io/files.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

namespace {

constexpr int kHiddenTag = 9999;  // see getSymbolSprite
constexpr int kHurried = 5;       // entries above the last window at which a hurried reel goes on

}  // namespace

BatchReel* BatchReel::create(SlotMachine& machine, int reel, engine::Size size) {
  return engine::make<BatchReel>(machine, reel, size);
}

bool BatchReel::init(SlotMachine& machine, int reel, engine::Size size) {
  if (!ReelView::init(machine, reel, size) || rows() < 1) return false;
  below_ = std::max(0, SlotModel::getInstance()->getSymbolBottomCacheCount());
  drawInnerLayer();
  setSymbolData();
  return startSpin();
}

// Entries of the strip that are in the window when it stands, with those next to it.
int BatchReel::window() const {
  return rows() + 2 * below_;
}

void BatchReel::drawInnerLayer() {
  const std::vector<int>& caches = look().cache;
  const size_t reel = getReelIndex();
  const int above = std::max(below_, reel < caches.size() ? caches[reel] : caches.empty() ? 5 : caches.back());
  const float middle = look().kind == ReelKind::PooledLow ? 0 : 0.5f;  // low ones show half a symbol at both ends
  for (int place = 0; place < rows() + below_ + above; ++place) {
    engine::Sprite* sprite = engine::Sprite::create();
    sprite->setPosition({size().w / 2, (static_cast<float>(place - below_) + middle) * height_});
    sprite->setZ(look().front == Front::Upper ? place : look().front == Front::Lower ? -place : 0);
    sprite->setUserObject(engine::RefPtr<SymbolData>::adopt(new SymbolData).get());
    inner_->add(sprite);
    pool_.push_back(sprite);
  }
}

// ---- the strip ----

bool BatchReel::setSymbolData() {
  complete_ = forced_ = false;
  stopPending_ = true;
  state_ = Ready;
  std::vector<int> ids;
  const bool rolls = result() && spinArray(ids) && static_cast<int>(ids.size()) >= window();
  if (!rolls) ids = standing();
  still_ = !rolls || result()->getFreeSpinLastDisplay();
  if (still_) ids.resize(window());
  const int entries = static_cast<int>(ids.size());
  std::vector<Entry> strip;
  for (int i = 0; i < entries; ++i) {
    const int row = i - below_;
    strip.push_back({ids[i], drawn(ids[i], row >= 0 && row < rows() ? row : -1)});
  }
  strip_ = std::move(strip);
  drawIndex_ = entries - 1;
  drawSymbol(still_ ? 0 : keepScreen(drawIndex_));
  return rolls || !result();
}

// A window of the model's strip, with the result in it when there is one.
std::vector<int> BatchReel::standing() const {
  const SlotModel::Strips& strips = SlotModel::getInstance()->getReelArray();
  const size_t reel = getReelIndex();
  std::vector<int> ids(window(), -1);
  if (reel < strips.size() && !strips[reel].empty()) {
    const size_t length = strips[reel].size(), start = engine::rng().range(0, static_cast<int>(length) - 1);
    for (size_t i = 0; i < ids.size(); ++i) ids[i] = strips[reel][(start + i) % length];
  }
  for (int row = 0; result() && row < rows(); ++row) ids[below_ + row] = result()->getSymbol(getReelIndex(), row);
  return ids;
}

// Copies what is on the screen into the strip, from this entry down, so that a batch that begins there goes on with the
// same picture. The result's own entries stay. Answers how far into the batch the screen is.
float BatchReel::keepScreen(int entry) {
  const float scrolled = -offset_ / height_;
  const int first = std::clamp(static_cast<int>(std::floor(scrolled + 0.001f)), 0, static_cast<int>(pool_.size()) - 1);
  const int places = std::min(rows() + below_ + 1, static_cast<int>(pool_.size()) - first);
  for (int i = 0; i < places && entry - i >= below_ + rows(); ++i) {
    const SymbolData* symbol = pool_[first + i]->userObject<SymbolData>();
    strip_[entry - i] = {symbol->id, symbol->shown};
  }
  return (scrolled - static_cast<float>(first)) * height_;
}

// ---- rolling ----

// The next batch; `ahead` points of it have already passed.
void BatchReel::drawSymbol(float ahead) {
  const int places = static_cast<int>(pool_.size());
  for (int place = 0; place < places; ++place) {
    const int entry = drawIndex_ - place, tag = entry - below_;
    const Entry symbol = entry >= 0 ? strip_[entry] : Entry();
    pool_[place]->setTag(entry < 0 ? -1 : tag < 0 ? tag + kHiddenTag : tag);
    if (look().fresh) pool_[place]->removeAllChildren();
    show(*pool_[place], symbol.id, symbol.shown);
  }
  const bool last = drawIndex_ < places;
  const int symbols = std::min(drawIndex_, places) - window() + 1;
  drawIndex_ = last ? 0 : drawIndex_ - symbols;
  // A batch takes one frame more than its way needs; low reels hurry one symbol.
  const float way = static_cast<float>(look().kind == ReelKind::PooledLow && !last ? symbols - 1 : symbols) * height_;
  const float frames = std::ceil(way / speed_ - 0.001f) + 1;
  batch_ = static_cast<float>(symbols) * height_;
  remain_ = batch_ - ahead;
  pace_ = remain_ / (frames * speed_);
  moveTo(-ahead);
}

void BatchReel::roll() {
  remain_ -= speed_ * pace_;
  if (remain_ > 0.01f) return moveTo(remain_ - batch_);
  if (drawIndex_ > 0) return drawSymbol();
  moveTo(-batch_);
  state_ = Stopping;
}

void BatchReel::forceEndSpin() {
  if (forced_ || still_ || state_ < Ready || state_ > Rolling) return;
  forced_ = true;
  state_ = Rolling;
  step_ = 0;
  const int entry = rows() + kHurried;
  const float left = remain_ / height_ + static_cast<float>(drawIndex_ > 0 ? drawIndex_ + 1 - window() : 0);
  if (left <= static_cast<float>(entry + 1 - window())) return;
  const float ahead = keepScreen(entry);
  drawIndex_ = entry;
  drawSymbol(ahead);
}

int BatchReel::getVisibleTopSymbol() const {
  const size_t place = below_ + rows() + static_cast<int>(std::ceil(-offset_ / height_ - 0.001f));
  return state_ == Rolling && place < pool_.size() ? pool_[place]->userObject<SymbolData>()->id : -1;
}
