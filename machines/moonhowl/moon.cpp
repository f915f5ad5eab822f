// From the moons on the reels to a jackpot: their flight, the big moon, the twelve clouds and the popup.
#include <algorithm>

#include "machines/moonhowl/theme.h"
#include "slot/core/machine/clip.h"
#include "slot/core/machine/sound_rows.h"
#include "slot/core/model/slot_model.h"

namespace act = engine::act;

namespace {

constexpr float kAnimation = 1;  // seconds of a small moon's and of a cloud's frames
constexpr float kLinger = 0.05f, kFlight = 0.3f;
constexpr int kClouds = 12;

constexpr struct {
  const char *animation, *effect;
} kTiers[] = {{"Grand", "/jackpot/grand/Effect.csb"},
              {"Mega", "/jackpot/mega/Effect.csb"},
              {"Major", "/jackpot/major/Effect.csb"},
              {"Minor", "/jackpot/minor/Effect.csb"}};

}  // namespace

void WolfJackpot::afterReels(SlotSpinData& spin, StepChain& chain) {
  clearNode(kReelAniLayer);
  if (!result() || spin.getFreeSpinLastDisplay() || result()->getMoonSymbols().empty()) return;
  for (const WolfJackpotMoonJackpotInfo& moon : result()->getMoonSymbols()) displayMoonJackpotSymbol(moon);
  playSound(forced("jackpot_symbol"));
  chain.wait(kAnimation + kLinger + kFlight);
  displayMoonEffect(chain);
  if (result()->isJackpotBonus()) displayBonus(result()->getBucks(), chain);
}

// ---- moons ----

void WolfJackpot::displayMoonJackpotSymbol(const WolfJackpotMoonJackpotInfo& moon) {
  setStickerSymbol(moon);
  SlotModel& model = *SlotModel::getInstance();
  const std::string name = model.getSymbolName(SpinData::kMoon);
  const int cell = moon.row * model.getReelCount() + moon.reel;
  engine::Sprite* whole = addReelAniSprite(cell);
  whole->setFrame(engine::frames().get(name));
  whole->run(act::seq({getAnimate(name), act::hide()}));

  engine::Sprite* small = addReelAniSprite(cell);
  const engine::Vec2 goal = small->parent()->toLocal(getSlotLayer()->toWorld(part("moon")->position()));
  small->setScale(2);
  small->run(act::seq({getAnimate("moonSmall"), act::delay(kLinger),
                       act::ease(engine::Curve::SineIn, act::moveTo(kFlight, goal)), act::hide()}));
}

void WolfJackpot::displayMoonEffect(StepChain& chain) {
  engine::Node* effect = part("moonEffect");
  chain
      .call([this] {
        playClip(part("moon"), timeline("/moon/bigMoon.csb"));
        later(getSlotLayer(), 0.4f, [this] { playSound(forced("jackpot_symbol_take")); });
      })
      .call([effect] { effect->setVisible(true); })
      .play(effect, timeline("/moon/Effect/Effect.csb"))
      .call([effect] { effect->setVisible(false); });
}

// ---- clouds ----

void WolfJackpot::displayBonus(int tier, StepChain& chain) {
  chain
      .call([this] {
        clearNode(kReelAniLayer);
        sound.stopBGMSound();
      })
      .wait(0.4f)
      .call([this] { initBuckSymbols(); })
      .play(part(kBonusLayer), timeline("/bonus/BonusLayer.csb"))
      .until([this, tier](Done picked) { startWaitAction(tier, std::move(picked)); })
      .wait(kAnimation + 0.2f)
      .call([this, tier] { stopBonus(tier); })
      .wait(kAnimation + 1.5f)
      .call([this, tier] { displayBonusJackpot(tier); })
      .popup(Popup::Jackpot);
}

engine::Sprite* WolfJackpot::pickSprite(int number) const {
  return clouds_.item(number) ? clouds_.item(number)->child<engine::Sprite>("Sprite") : nullptr;
}

void WolfJackpot::initBuckSymbols() {
  for (int number = 0; number < kClouds; ++number) {
    engine::Sprite* cloud = pickSprite(number);
    if (!cloud) continue;
    cloud->stopActions();
    cloud->setColor({});
    if (engine::SpriteFrame* shut = engine::frames().get("WJWait_00.png")) cloud->setFrame(shut);
  }
  playSound(forced("bonus_intro"));
  part(kBonusLayer)->setVisible(true);
}

void WolfJackpot::startWaitAction(int tier, Done picked) {
  sound.stopSound("bonus_intro");
  sound.playBGMSound("bonus_bgm");
  for (int number = 0; number < kClouds; ++number)
    engine::run(pickSprite(number), act::forever(act::seq({getAnimate("Wait"), act::delay(3)})));
  const auto reveal = [this](const MatchPick::Pick& pick) {
    playSound(forced("bonus_select"));
    engine::stop(pickSprite(pick.number));
    engine::run(pickSprite(pick.number), getAnimate(kTiers[pick.kind].animation));
  };
  clouds_.open(tier, reveal, std::move(picked));
}

// Stop opens a cloud, and hurries nothing.
void WolfJackpot::forceStop() {
  if (!clouds_.running()) SlotMachine::forceStop();
}

// All move once more, and only the three alike stay bright.
void WolfJackpot::stopBonus(int tier) {
  sound.stopBGMSound();
  playSound(forced("bonus_win"));
  const std::vector<MatchPick::Pick>& picks = clouds_.picks();
  for (int number = 0; number < kClouds; ++number) {
    const auto pick = std::ranges::find(picks, number, &MatchPick::Pick::number);
    const bool open = pick != picks.end();
    engine::Sprite* cloud = pickSprite(number);
    engine::stop(cloud);
    engine::run(cloud, getAnimate(open ? kTiers[pick->kind].animation : "Wait"));
    if (!open || pick->kind != tier)
      engine::run(cloud, act::seq({act::delay(0.5f), act::tintTo(0.5f, {75, 75, 75, 255})}));
  }
}

void WolfJackpot::displayBonusJackpot(int tier) {
  part(kBonusLayer)->stopActions();
  part(kBonusLayer)->setVisible(false);
  tiers_.light(tier, timeline(kTiers[tier].effect, true));
}
