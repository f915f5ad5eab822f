#include "machines/heartLetters/heart_pick.h"

#include <set>

#include "base/numbers.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "machines/heartLetters/symbols.h"
#include "slot/core/features/effects.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

namespace act = engine::act;

namespace {

constexpr int kHearts = 20;
constexpr long long kPicked = 1000000;  // added to the prizes that the player gets; alone it is the end heart
constexpr long long kGolden = 1000;
constexpr size_t kJackpotPicks = 3;
constexpr float kPatience = 10, kAutoPickAfter = 30;
constexpr char kAutoPickTimer[] = "WTBonusAutoPick_Timer";
constexpr char kOpening[] = "bonusPick", kGoldenHeart[] = "bonus1000", kEndHeart[] = "bonusEnd",
               kGlow[] = "pickWinName";
const std::set<long long> kPrizeNumbers = {10, 20, 50, 100, 200, 300, 500};

bool wire(engine::Node& parent, const char* name, std::function<void()> clicked) {
  auto* button = parent.child<engine::Widget>(name);
  if (button) button->onClick([clicked = std::move(clicked)](engine::Widget*) { clicked(); });
  return button != nullptr;
}

}  // namespace

// ---- building ----

bool HeartPick::initBonusLayer(int sexMode) {
  bonusIntroLayer_ = machine_.part("bonusIntroLayer");
  bonusLayer_ = machine_.part("bonusLayer");
  winLayer_ = machine_.part("bonusLayer/winLayer");
  if (!bonusIntroLayer_ || !winLayer_) return false;
  engine::setVisible(bonusLayer_->child("High1"), sexMode != 2);
  engine::setVisible(bonusLayer_->child("High2"), sexMode == 2);
  totalWinText_ = bonusLayer_->child<engine::Label>("totalWin");
  winCoinText_ = winLayer_->child<engine::Label>("coinText");
  return totalWinText_ && winCoinText_ && initHearts() && initAnimations() &&
         wire(*bonusIntroLayer_, "startBtn", [this] { closeBonusIntro(); }) &&
         wire(*winLayer_, "closeBtn", [this] { closeBonusLayer(); });
}

bool HeartPick::initHearts() {
  for (int i = 0; i < kHearts; ++i) {
    auto* layout = bonusLayer_->child<engine::Widget>(numbered("Pick%d", i));
    auto* sprite = layout ? layout->child<engine::Sprite>("sprite") : nullptr;
    if (!sprite) return false;
    layout->onClick([this, i](engine::Widget*) { pickBouns(hearts_[i]); });
    hearts_.push_back({layout, sprite});
  }
  return true;
}

bool HeartPick::initAnimations() {
  SymbolArt& art = machine_.art;
  if (!art.addSymbolAnimation("pick_plist/Icon/Pick", kOpening, 0, false) ||
      !art.addSymbolAnimation("pick_plist/Heart1000/H1000", kGoldenHeart, 0, false) ||
      !art.addSymbolAnimation("pick_plist/HeartEnd/End", kEndHeart, 0, false) ||
      !art.addSpriteFrameWithFileAndLocalCache("pick/Num", numberFrames_))
    return false;
  std::vector<engine::RefPtr<engine::SpriteFrame>> glow;
  for (int i = 48; i <= 119; ++i)
    if (engine::SpriteFrame* frame = engine::frames().get(engine::strf("Heart1000_%03d.png", i)))
      glow.emplace_back(frame);
  if (!glow.empty()) art.addSymbolAnimation(std::move(glow), kGlow, 0, false);
  return true;
}

engine::ActionPtr HeartPick::cue(const char* sound) {
  return act::call([this, sound] { machine_.playSound({.name = sound, .forced = true}); });
}

engine::ActionPtr HeartPick::enter(State state) {
  return act::call([this, state] { bonusState_ = state; });
}

// ---- the way in ----

bool HeartPick::takePrizes(const SlotSpinData& spin) {
  const NumberList list = spin.numbers("freewheel");
  prizes_.clear();
  if (list.size() != kHearts) return false;
  for (int i = 0; i < kHearts; ++i) prizes_.push_back(list.at(i));
  return true;
}

void HeartPick::displayBonusIntro(Done closed) {
  closed_ = std::move(closed);
  const auto music = [this] {
    machine_.sound.stopBGMSound();
    machine_.sound.playBGMSound("pick_bgm");
  };
  bonusIntroLayer_->setOpacity(0);
  bonusIntroLayer_->run(act::seq({act::delay(1.5f), act::show(), act::call(music), cue("pick_popup"), act::fadeIn(0.2f),
                                  enter(Intro), act::delay(kPatience), act::call([this] { closeBonusIntro(); })}));
}

void HeartPick::closeBonusIntro() {
  if (bonusState_ != Intro) return;
  bonusState_ = IntroClosing;
  bonusIntroLayer_->stopActions();
  bonusIntroLayer_->run(act::seq({act::fadeOut(0.2f), act::hide()}));
  startPickBonus();
}

void HeartPick::startPickBonus() {
  clearBonusLayer();
  const auto startTimer = [this] {
    machine_.timers().once(kAutoPickTimer, kAutoPickAfter, [this](float) { autoBonusPick(); });
  };
  bonusLayer_->setOpacity(0);
  bonusLayer_->run(
      act::seq({act::delay(0.3f), act::call([this] { machine_.sound.stopSound("freespin1"); }), cue("pick_intro"),
                act::show(), act::fadeIn(0.5f), enter(Picking), act::call(startTimer)}));
}

void HeartPick::clearBonusLayer() {
  pickCount_ = totalMultiplier_ = 0;
  totalWinText_->setText(getCurrencyString(0));
  winLayer_->setVisible(false);
  for (Heart& heart : hearts_) {
    heart.picked = false;
    heart.layout->setTouchable(true);
    heart.sprite->stopActions();
    heart.sprite->setOpacity(255);
    heart.sprite->setScale(1);
    heart.sprite->setFrame(engine::frames().get("WTPick00.png"));
  }
}

void HeartPick::hurry() {
  if (bonusState_ == Won) closeBonusLayer();
  if (bonusState_ == Picking) autoBonusPick();
  if (bonusState_ == Intro) closeBonusIntro();
}

// ---- picking ----

std::vector<HeartPick::Heart*> HeartPick::freeHearts() {
  std::vector<Heart*> free;
  for (Heart& heart : hearts_)
    if (heart.layout->touchable()) free.push_back(&heart);
  return free;
}

void HeartPick::autoBonusPick() {
  const std::vector<Heart*> free = freeHearts();
  if (!free.empty()) pickBouns(*free[engine::rng().range(0, static_cast<int>(free.size()) - 1)]);
}

// Whichever pick leaves no heart to touch ends the game, so a list without an end heart cannot hold up the spin.
void HeartPick::pickBouns(Heart& heart) {
  if (bonusState_ != Picking || !heart.layout->touchable()) return;
  machine_.timers().cancel(kAutoPickTimer);
  heart.layout->setTouchable(false);
  const long long prize = prizes_[pickCount_];
  if (prize < kPicked) return freeHearts().empty() ? stopBounsPick() : void();

  heart.picked = true;
  ++pickCount_;
  totalMultiplier_ += prize - kPicked;
  if (prize == kPicked || (machine_.spin().getJackpot() == 1 && pickCount_ == kJackpotPicks))
    for (Heart& other : hearts_) other.layout->setTouchable(false);

  Steps steps = createPickAction(*heart.sprite, prize);
  steps.push_back(act::call([this] { totalWinText_->setText(getCurrencyString(totalMultiplier_)); }));
  if (const engine::ActionPtr glow = prize == kPicked + kGolden ? animate(kGlow) : nullptr)
    steps.push_back(act::call([sprite = heart.sprite, glow] { sprite->run(act::forever(glow)); }));
  if (freeHearts().empty()) steps.push_back(act::call([this] { stopBounsPick(); }));
  heart.sprite->run(act::seq(std::move(steps)));
}

HeartPick::Steps HeartPick::createPickAction(engine::Sprite& sprite, long long prize) {
  if (prize == kPicked)
    return {cue("pick_open"), animate(kOpening), cue("pick_open_heart"), animate(kEndHeart), cue("pick_no_heart")};
  const bool picked = prize > kPicked;
  const long long value = picked ? prize - kPicked : prize;
  Steps steps;
  if (picked)
    steps = {cue("pick_open"), animate(kOpening), cue(value == kGolden ? "pick_open_heart" : "pick_open_num")};
  else
    sprite.setOpacity(128);
  if (value == kGolden) {
    steps.push_back(animate(kGoldenHeart));
    return steps;
  }
  const auto number = numberFrames_[std::to_string(kPrizeNumbers.contains(value) ? value : 10) + ".png"];
  steps.push_back(act::call([&sprite, number] {
    sprite.setFrame(number.get());
    sprite.setScale(0.1f);
  }));
  steps.push_back(act::scaleTo(0.5f, 1));
  return steps;
}

// ---- the way out ----

void HeartPick::stopBounsPick() {
  bonusState_ = Revealing;
  for (const Heart& heart : hearts_)
    if (!heart.picked) heart.sprite->run(act::seq(createPickAction(*heart.sprite, prizes_[pickCount_++])));
  const PayData* jackpot = machine_.spin().getJackpot() == 1 ? machine_.spin().getPayData(PayData::Bonus) : nullptr;
  winCoinText_->setText(getCurrencyString(jackpot ? jackpot->getPay()
                                                  : totalMultiplier_ * SlotModel::getInstance()->getCurrentLineBet()));
  winLayer_->setScale(0.1f);
  winLayer_->run(
      act::seq({act::delay(0.5f), act::show(), cue("pick_end"), act::scaleTo(0.3f, 1.2f), act::delay(0.2f),
                act::scaleTo(0.2f, 1), enter(Won), act::delay(kPatience), act::call([this] { closeBonusLayer(); })}));
}

void HeartPick::closeBonusLayer() {
  if (bonusState_ != Won) return;
  bonusState_ = Closed;
  winLayer_->stopActions();
  const auto leave = [this] {
    clearBonusLayer();
    std::exchange(closed_, nullptr)();
  };
  bonusLayer_->run(act::seq({act::fadeOut(0.5f), act::hide(), act::call(leave)}));
}
