// The bonus: the view climbs to the windmill, its wheel turns onto the prize, and the view comes down again.
#include <algorithm>

#include "base/numbers.h"
#include "engine/core/log.h"
#include "machines/bumperCrop/theme.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

namespace act = engine::act;

namespace {

constexpr int kJackpot = -1;
constexpr unsigned kWheelReels = 0b01110;  // the bonus reels that choose the wheel
constexpr float kClimb = 625;

// Line bets by segment, clockwise from the pointer.
const std::vector<int>& wheelTable(int number) {
  static const std::array<std::vector<int>, 3> kTables = {{
      {80, 200, 50, 700, 60, 100, 70, 250, 80, 50, 2000, 60, 70, 300,  //
       80, 200, 50, 500, 60, 100, 70, 250, 80, 50, 1000, 60, 70, 300},
      {250, 600, 100, 2000, 150, 500, 200, 700, 250, 100, 4000, 150, 200, 800,  //
       250, 600, 100, 1000, 150, 500, 200, 700, 250, 100, 3000, 150, 200, 800},
      {500, 1500, 200, 5000, 300, 1000, 400, 2000, 500, 200, kJackpot, 300, 400, 2500,  //
       500, 1500, 200, 5000, 300, 1000, 400, 2000, 500, 200, kJackpot, 300, 400, 2500},
  }};
  return kTables.at(number - 1);
}

}  // namespace

bool VazazOzAzorava::initWheelBonusNotiLayer() {
  wheelNotice_ = loadMachineScene("/WheelBonusNotiLayer.csb");
  if (!wheelNotice_ || !wheelNotice_->child("wheelBonusNoti")) return false;
  wheelNotice_->setName("WheelBonusNotiLayer");
  part("bonusWinLayer")->setOpacity(0);
  return true;
}

void VazazOzAzorava::displayBonusGame(SlotSpinData& spin, StepChain& chain) {
  const PayData* pay = spin.getPayData(kWheelLine);
  const int number = pay ? std::popcount(pay->getBucks() & kWheelReels) : 0;
  if (number == 0) return releaseHeld();
  for (int n = 1; n <= kWheels; ++n) part(numbered("wheel/wheel_%d", n))->setVisible(n == number);
  sound.playSound("bonus_intro");
  showWheelNotice();
  getSlotLayer()->run(act::seq({act::delay(1), act::moveBy(1.5f, {0, -kClimb})}));
  chain.wait(4)
      .until([this, number, pay](Done stopped) { startWheel(number, *pay, std::move(stopped)); })
      .call([this, pay] { stopWheel(*pay); })
      .wait(7)
      .until([this](Done closed) { closeBonusWinLayer(std::move(closed)); })
      .call([this] {
        stopClip(part("wheelDirector"));
        part("wheelDirector")->setVisible(false);
        releaseHeld();
      });
}

void VazazOzAzorava::showWheelNotice() {
  if (!wheelNotice_->parent()) getSlotScene()->addChildToRootLayer(wheelNotice_.get(), 0);
  engine::Node* moving = wheelNotice_->child("wheelBonusNoti");
  wheelNotice_->setOpacity(0);
  wheelNotice_->run(
      act::seq({act::show(), act::fadeIn(1.5f),
                act::call([moving] { playClip(moving, timeline("/wheel/WheelBonusNoti.csb", true)); }), act::delay(3),
                act::fadeOut(1.5f), act::hide(), act::call([moving] { stopClip(moving); })}));
}

// Two turns, plus or minus the way from the last prize. A value that the wheel lacks ends one degree past segment 0.
void VazazOzAzorava::startWheel(int number, const PayData& pay, Done stopped) {
  sound.playBGMSound("bonus_bg");
  sound.playSound("bonus_game");
  const std::vector<int>& values = wheelTable(number);
  const auto found = std::ranges::find(values, spin().getJackpot() == 1 ? kJackpot : pay.getMultiply());
  if (found == values.end()) engine::logf("Windmill %d has no place for %d", number, pay.getMultiply());
  const int segment = found == values.end() ? 0 : static_cast<int>(found - values.begin());
  const int last = std::exchange(restingSegments_[number - 1], segment);
  wheel_.emplace(*this, PrizeWheelSpec{.wheel = numbered("wheel/wheel_%d", number),
                                       .values = values,
                                       .first = found == values.end() ? 1.0f : 0.0f,
                                       .turns = segment < last ? 1 : 2,
                                       .seconds = 5,
                                       .clockwise = false,
                                       .eases = {{engine::Curve::SineInOut}},
                                       .pointer = "wheelArrow"});
  wheel_->spinTo(segment, [stopped = std::move(stopped)](int) { stopped(); });
}

void VazazOzAzorava::stopWheel(const PayData& pay) {
  sound.playSound("bigwin3");
  sound.stopBGMSound();
  playClip(part("wheelDirector"), timeline("/wheel/WheelDirector.csb", true));
  const bool jackpot = spin().getJackpot() == 1;
  engine::Node* layer = part("bonusWinLayer");
  layer->child("multiText")->setVisible(!jackpot);
  engine::setText(layer->child("multiText"), getCurrencyString(std::max(0, pay.getMultiply())));
  engine::setText(layer->child("betText"),
                  jackpot ? getCurrencyString(pay.getPay())
                          : getCurrencyString(SlotModel::getInstance()->getCurrentLineBet(), "X "));
  engine::setVisible(layer->child("jackpotWord"), jackpot);
  layer->run(act::seq({act::delay(2), act::show(), act::fadeIn(1), act::delay(3), act::fadeOut(1), act::hide()}));
}

void VazazOzAzorava::closeBonusWinLayer(Done closed) {
  getSlotLayer()->run(act::seq({act::moveBy(3, {0, kClimb}), act::call(std::move(closed))}));
}
