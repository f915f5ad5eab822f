#include "minigames/bingo/bingo_gauge.h"

#include <algorithm>
#include <cmath>

#include "base/game_setting.h"
#include "engine/core/log.h"
#include "engine/scenefile/scenefile.h"
#include "minigames/bingo/bingo_effects.h"
#include "ui/node_list.h"

namespace act = engine::act;

namespace {

constexpr float kFull = 100;
constexpr int kMax = BingoState::kMaxDraws;

class Fill : public engine::Interval {
 public:
  bool init(float from, float to) {
    constexpr float kSecondsPerPercent = 0.008f;
    from_ = from;
    to_ = to;
    return Interval::init(std::max(0.0f, to - from) * kSecondsPerPercent);
  }
  engine::ActionPtr clone() const override { return engine::make<Fill>(from_, to_); }

 private:
  void update(float t) override { static_cast<engine::Gauge*>(target())->setPercent(std::lerp(from_, to_, t)); }
  float from_ = 0, to_ = 0;
};

}  // namespace

bool BingoGauge::init(BingoState& state, std::function<void()> play) {
  constexpr char kFile[] = "event/bingo/bingoGageNode.csb";
  state_ = &state;
  engine::Node* root = engine::loadScene(kFile);
  engine::LoadingBar* bar = nullptr;
  gaugeTimer_ = engine::Gauge::bar("event/bingo/bingogage/gag_bar.png", {0, 0}, {1, 0});
  if (!Node::init() || !root || !gaugeTimer_ ||
      !findNodes(root, kFile,
                 {{"bingoGageBig", big_},
                  {"bingoGageBig/imgSaved", savedImage_},
                  {"bingoGageBig/imgDraw", drawImage_},
                  {"bingoGageBig/btnPlay", gaugePlayButton_},
                  {"bingoGageBig/btnPlay", std::move(play)},
                  {"bingoGageBig/iconNew", newIcon_},
                  {"bingoGageBig/bmDrawCnt", drawCountLabel_},
                  {"bingoGageBig/bmGagePer", percentLabel_},
                  {"bingoGageBig/bingoGage", bar},
                  {"bingoGageBig/max", maxMark_},
                  {"bingoGageBig/btnUp2", [this] { fold(true); }},
                  {"bingoGageSmall", small_},
                  {"bingoGageSmall/btnDown2", [this] { fold(false); }}})) {
    return false;
  }
  add(root);
  bar->setPercent(0);
  gaugeTimer_->setAnchor({0, 0});
  bar->add(gaugeTimer_);
  const bool tall = GameSetting::getInstance()->isScreenHd();
  setScale(tall ? 0.65f : 1);
  setPosition(tall ? engine::Vec2{50, 290} : engine::Vec2{76, 460});
  fold(tall);  // there the open panel reaches over the first reel
  showDraws();
  showSaved(shownDraws_ != 0);
  showProgress();
  showWhenFull();
  return true;
}

void BingoGauge::fold(bool folded) {
  big_->setVisible(!folded);
  small_->setVisible(folded);
}

void BingoGauge::showDraws() {
  shownDraws_ = state_->getLeftDraws();
  drawCountLabel_->setText(std::to_string(shownDraws_));
}

void BingoGauge::showSaved(bool saved) {
  drawImage_->setVisible(!saved);
  for (engine::Node* n : {savedImage_, newIcon_, static_cast<engine::Node*>(drawCountLabel_)}) n->setVisible(saved);
}

void BingoGauge::showProgress() {
  showPercent();
  showMax(false);
  gaugeTimer_->setPercent(state_->getProgress());
}

void BingoGauge::showPercent() {
  const float percent = state_->getLeftDraws() >= kMax ? kFull : std::clamp(state_->getProgress(), 0.0f, kFull);
  percentLabel_->setText(engine::strf("%d%%", static_cast<int>(percent)));
}

void BingoGauge::showMax(bool on) {
  percentLabel_->setVisible(!on);
  maxMark_->setVisible(on);
}

void BingoGauge::showWhenFull() {
  if (shownDraws_ < kMax) return;
  showMax(true);
  gaugeTimer_->setPercent(kFull);
}

void BingoGauge::updateBingoGage() {
  showSaved(state_->getLeftDraws() != 0);
  aniBingoGague();
  showPercent();
}

void BingoGauge::updateBingoInfo() {
  showDraws();
  showSaved(true);
}

void BingoGauge::showSpentDraw() {
  showDraws();
  showSaved(shownDraws_ != 0);
  if (shownDraws_ < kMax) showProgress();
}

void BingoGauge::setPlayButtonEnable(bool on) {
  gaugePlayButton_->setEnabled(on);
  gaugePlayButton_->setBright(on);
}

void BingoGauge::aniBingoGague() {
  float rest = std::min(state_->getFinalguage(), (kMax + 1) * kFull), from = gaugeTimer_->percent();
  state_->setFinalguage(0);
  if (rest <= 0) {  // no room for more; the answer that brought the last draw may have been lost
    showDraws();
    return showWhenFull();
  }
  std::vector<engine::ActionPtr> steps;
  const auto fill = [&](float to) {
    steps.push_back(engine::make<Fill>(std::exchange(from, 0), to));
    if (to == kFull) steps.push_back(act::call([this] { aniLeftDraw(); }));
  };
  int earned = 0;
  for (; rest > kFull; rest -= kFull, ++earned) fill(kFull);
  bool atMax = earned > 0 && state_->getLeftDraws() >= kMax;
  if (earned == 0 || shownDraws_ + earned < kMax) {
    fill(rest);
    atMax |= rest == kFull;
  }
  steps.push_back(act::call([this] { showDraws(); }));  // an answer that was lost may have brought one
  if (atMax) {
    steps.push_back(act::call([this] { showMax(true); }));
  } else {
    showMax(false);
  }
  gaugeTimer_->run(act::seq(std::move(steps)));
}

void BingoGauge::aniLeftDraw() {
  if (shownDraws_ >= kMax) {
    shownDraws_ = kMax;
    return;
  }
  drawCountLabel_->setText(std::to_string(++shownDraws_));
  bingo::playMovie(big_, "171017_gauge_bar", 0.9f);
}
