// The first half of the bonus: 24 pumpkins, opened until three are alike, and the wheel's introduction.
#include <algorithm>

#include "engine/core/log.h"
#include "machines/lanternPatch/theme.h"
#include "slot/core/features/await_tap.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_spin_data.h"

namespace act = engine::act;

namespace {

struct Find {
  int number, spins;
  bool doubled;
  const char* file;
};
constexpr Find kFinds[] = {{2, 2, false, "ani/pickBox/pickBox1.csb"},
                           {3, 3, false, "ani/pickBox/pickBox2.csb"},
                           {4, 1, true, "ani/pickBox/pickBox3.csb"},
                           {6, 3, true, "ani/pickBox/pickBox4.csb"}};
constexpr int kAlike = 3;
constexpr char kGlow[] = "ani/pickBoxEff/pickBoxEff.csb";

const Find* findOf(long long number) {
  const Find* found = std::ranges::find(kFinds, number, &Find::number);
  return found == std::end(kFinds) ? nullptr : found;
}

}  // namespace

MatchPickSpec PumpkinSpin::pickRecord() {
  MatchPickSpec record{.item = "pickBonusGameLayer/pickBox%d", .to = 24, .need = kAlike};
  for (const Find& find : kFinds) record.kinds.push_back(find.number);
  return record;
}

// The number to find, then segment and coins of each wheel spin.
PumpkinSpin::Bonus PumpkinSpin::readBonus(const SlotSpinData& spin) {
  const NumberList list = spin.numbers("freewheel");
  const Find* find = findOf(list.at(0));
  if (spin.getNumWheel() < 1 || !find || list.size() < 2 * find->spins + 1) return {};
  Bonus bonus{find->number, find->doubled};
  for (int i = 0; i < find->spins; ++i) {
    const auto coins = static_cast<uint64_t>(std::max(0LL, list.at(2 * i + 2)));
    bonus.spins.push_back({static_cast<int>(list.at(2 * i + 1)), find->doubled ? coins / 2 : coins});
  }
  return bonus;
}

void PumpkinSpin::displayBonusGame(SlotSpinData& spin, StepChain& chain) {
  if (!std::exchange(bonusPending_, false)) return;
  bonus_ = readBonus(spin);
  if (pickBoxes_.deals(bonus_.number)) {
    showPickGameLayer(chain);
    startBonusIntro(chain);
    startBonusWheelGame(chain);
  } else {
    engine::logf("Bonus without a wheel that can be shown");
  }
  chain.call([this] { releaseHeld(); });
}

void PumpkinSpin::showPickGameLayer(StepChain& chain) {
  engine::Node* layer = part(kPickLayer);
  playBonusSound("freespin1");
  chain.wait(2)
      .call([layer] {
        layer->setOpacity(0);
        layer->setVisible(true);
        layer->run(act::fadeIn(1));
      })
      .wait(1)
      .until([this](Done found) { startPickGame(std::move(found)); })
      .call([this] { endPickGame(); })
      .wait(3.5f);
}

void PumpkinSpin::startPickGame(Done found) {
  playPSBgmSound("pick_bgm");
  pickBoxes_.open(
      bonus_.number, [this, found](const MatchPick::Pick& pick) { pickBoxSelect(pick, found); }, [] {});
}

// The game is over when the third of a kind has finished opening.
void PumpkinSpin::pickBoxSelect(const MatchPick::Pick& pick, const Done& found) {
  const char* file = findOf(pick.kind)->file;
  engine::Node* opened = createPickBoxNode(*pick.item, file);
  engine::setVisible(pick.item->child("imgPick"), !opened);
  playBonusSound("pick");
  playClip(opened, timeline(file), pickBoxes_.found(pick.kind) == kAlike ? found : nullptr);
}

engine::Node* PumpkinSpin::createPickBoxNode(engine::Node& box, const std::string& file) {
  const engine::Node* shut = box.child("imgPick");
  engine::Node* node = shut ? loadMachineScene(file) : nullptr;
  if (!node) return nullptr;
  node->setPosition(shut->position());
  box.add(node);
  pickBoxNodes_.emplace_back(node);
  return node;
}

void PumpkinSpin::endPickGame() {
  for (const MatchPick::Pick& pick : pickBoxes_.picks())
    if (pick.kind == bonus_.number) playClip(createPickBoxNode(*pick.item, kGlow), timeline(kGlow, true));
  playBonusSound("pick_win");
}

void PumpkinSpin::closePickGame() {
  part(kPickLayer)->setVisible(false);
  for (const auto& node : std::exchange(pickBoxNodes_, {})) node->removeFromParent();
  for (const MatchPick::Pick& pick : pickBoxes_.picks()) engine::setVisible(pick.item->child("imgPick"), true);
}

// It comes in over the pumpkins, and the wheel over it: between them the reels would flash up.
void PumpkinSpin::startBonusIntro(StepChain& chain) {
  engine::Node* layer = part(kStartLayer);
  chain
      .call([this, layer] {
        layer->setOpacity(0);
        layer->setVisible(true);
        layer->run(act::fadeIn(1));
        if (engine::Node* wheel = layer->child("bonusWheelBg")) wheel->run(act::rotateBy(1, 360));
        engine::setVisible(layer->child("startBtn"), false);
        playPSBgmSound("wheel_bgm");
        playBonusSound("wheel_intro");
      })
      .wait(1)
      .call([this] { closePickGame(); })
      .until([this, layer](Done tapped) {
        engine::setVisible(layer->child("startBtn"), true);
        playClip(layer, timeline("bonusWheel/start/bonusWheelStartLayer.csb", true));
        awaitTap(*this, {.button = "bonusWheelStartLayer/startBtn"}, std::move(tapped));
      });
}
