#include "machines/ghostTrain/gauge.h"

#include <algorithm>

#include "engine/core/random.h"
#include "slot/core/machine/clip.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"

namespace act = engine::act;

namespace {

constexpr int kTopLevel = 7;

}  // namespace

int PumpkinGauge::getGaugeLevel(long long value) {
  constexpr long long kFrom[kTopLevel] = {50, 150, 250, 350, 550, 750, 1000};
  return static_cast<int>(std::ranges::upper_bound(kFrom, value) - kFrom);
}

void PumpkinGauge::initGauge() {
  gaugeOrgPos_ = machine_.part("gauge")->position();
  engine::setVisible(machine_.part("gauge/gaugeText"), false);
  idleGaugeAction();
}

// ---- levels ----

void PumpkinGauge::play(const std::string& first, const std::string& then) {
  playClip(machine_.part("gauge/pumpkin"), skeleton("pumpkin", first, then));
}

void PumpkinGauge::setValue(long long value) {
  gaugeLevel_ = getGaugeLevel(value);
  if (const auto now = scatterInfo_.find(spinIndex_); now != scatterInfo_.end()) now->second.level = gaugeLevel_;
}

void PumpkinGauge::showLevel(int level) {
  if (gaugeShowLevel_ == level) return;
  gaugeShowLevel_ = level;
  play(numbered("up_0%d", level), numbered("idle_0%d", level));
}

// Also for the pumpkins that are still on their way.
void PumpkinGauge::settle(int level) {
  gaugeLevel_ = gaugeShowLevel_ = level;
  for (auto& [spin, pumpkins] : scatterInfo_) pumpkins.level = level;
}

void PumpkinGauge::idleGaugeAction() {
  settle(0);
  play("idle_00", "idle_00");
}

void PumpkinGauge::maxGaugeAction(bool animate) {
  settle(kTopLevel);
  if (animate) play("up_07", "idle_07");
}

void PumpkinGauge::donwGaugeAction() {
  play("down", "");
}

// ---- flights ----

engine::Vec2 PumpkinGauge::placeOf(int cell) const {
  const SlotModel& model = *SlotModel::getInstance();
  const engine::Rect rect = machine_.getSymbolRect(model.getReelIndex(cell), model.getRowIndex(cell));
  return {rect.x, rect.y};
}

// Flies and arrives without its picture too.
engine::Node* PumpkinGauge::createPumpkinShoot(engine::Vec2 at) {
  engine::Node* pumpkin = engine::make<engine::Node>();
  machine_.part("pumpkinAniLayer")->add(pumpkin);
  pumpkin->setPosition(at);
  playClip(pumpkin, skeleton("pumpkin_shoot", "shoot", "shoot"));
  return pumpkin;
}

void PumpkinGauge::beginSpin(int pumpkins) {
  waiting_ = nullptr;
  ++spinIndex_;
  if (pumpkins > 0) scatterInfo_[spinIndex_] = {pumpkins, gaugeLevel_};
}

void PumpkinGauge::collect(int cell) {
  const engine::Vec2 start = placeOf(cell), way = gaugeOrgPos_ - start;
  const engine::Vec2 control{start.x + way.x * engine::rng().unit(), start.y + way.y * engine::rng().unit()};
  machine_.playSound({.name = "pumpkin_collect", .forced = true});
  createPumpkinShoot(start)->run(
      act::seq({act::ease(engine::Curve::SineIn, act::bezierTo(0.5f, control, control, gaugeOrgPos_)),
                act::call([this, spin = spinIndex_] { arrive(spin); }), act::remove()}));
}

void PumpkinGauge::arrive(int64_t spin) {
  const auto found = scatterInfo_.find(spin);
  if (found != scatterInfo_.end() && --found->second.flying == 0) displayPumpkinHit(spin);
}

// It rises to the level of its own spin: the next one may turn already, and its level would tell what it brings.
void PumpkinGauge::displayPumpkinHit(int64_t spin) {
  engine::Node* holder = machine_.part("gauge/pumpkinHit");
  playClip(holder, skeleton("pumpkin_shine", "attack", "attack"));
  machine_.later(holder, 1, [this, holder, spin] {
    holder->setVisible(false);
    showLevel(scatterInfo_[spin].level);
    scatterInfo_.erase(spin);
    if (spin == spinIndex_ && waiting_) std::exchange(waiting_, nullptr)();
  });
}

void PumpkinGauge::afterHit(Done done) {
  if (scatterInfo_.contains(spinIndex_))
    waiting_ = std::move(done);
  else
    done();
}

void PumpkinGauge::shoot(int cell, float delay, Done landed) {
  createPumpkinShoot(gaugeOrgPos_)
      ->run(act::seq({act::hide(), act::delay(delay), act::show(), act::moveTo(0.3f, placeOf(cell)),
                      act::call(std::move(landed)), act::remove()}));
}
