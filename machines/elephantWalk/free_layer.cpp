#include "machines/elephantWalk/free_layer.h"

#include <algorithm>

#include "engine/core/log.h"
#include "slot/core/features/await_tap.h"
#include "slot/core/machine/clip.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"

namespace act = engine::act;

namespace {

constexpr engine::Vec2 kAway{0, 800};  // where the wheel waits
constexpr float kSlide = 0.3f, kWinSeconds = 3.2f;
constexpr char kUntouched[] = "arrow that nobody pushes";

}  // namespace

RireruVevFreeLayer::RireruVevFreeLayer(SlotMachine& machine)
    : machine_(machine),
      wheel_(machine, {.wheel = "freeSpinNotice/wheelLayer/wheel",
                       .values = {4, 1, 2, 3, 4, 1, 2, 3},
                       .seconds = 3.5f,
                       .clockwise = false,
                       .eases = {{engine::Curve::InOut, 2}},
                       .tick = {"wheel_tick"}}) {}

engine::Node* RireruVevFreeLayer::part(const std::string& path) const {
  return machine_.part("freeSpinNotice/" + path);
}

bool RireruVevFreeLayer::init(std::function<void()> onStart) {
  auto* start = dynamic_cast<engine::Widget*>(part("congLayer/startBtn"));
  const auto has = [this](const char* path) { return part(path) != nullptr; };
  const auto others = {"wheelLayer/wheel", "arrowLayer/arrow", "winEffect",
                       "congLayer/lwf",    "congLayer/10",     "congLayer/12"};
  if (!start || !dynamic_cast<engine::Widget*>(part("arrowLayer/arrowBtn")) ||
      !dynamic_cast<engine::Sprite*>(part("congLayer/symSprite")) || !std::ranges::all_of(others, has)) {
    engine::logf("Elephant Walk without a part of its wheel");
    return false;
  }
  wheelLayerPosition_ = part("wheelLayer")->position();
  part("wheelLayer")->setPosition(wheelLayerPosition_ + kAway);
  start->onClick([onStart = std::move(onStart)](engine::Widget*) { onStart(); });
  return true;
}

void RireruVevFreeLayer::play(StepChain& chain, int kind, int symbol, int freeSpins) {
  showWheel();
  chain.until([this](Done done) { awaitArrow(std::move(done)); }).until([this, kind](Done done) {
    part("arrowLayer/arrowBtn")->setVisible(false);
    showOnArrow("disable");
    wheel_.spinTo(std::max(0, wheel_.segmentOf(kind)), [done](int) { done(); });
  });
  chain.call([this] { showWin(); }).wait(kWinSeconds).call([this, symbol, freeSpins] {
    stopClip(part("arrowLayer/arrow"));
    stopClip(part("winEffect"));
    part("wheelLayer")->run(act::seq({act::moveTo(kSlide, wheelLayerPosition_ + kAway), act::call([this] {
                                        clearWheel();
                                      })}));
    showCong(symbol, freeSpins);
  });
  chain.wait(0.9f).call([this] {
    part("congLayer/startBtn")->setVisible(true);
    closable_ = true;
  });
}

// ---- the wheel ----

void RireruVevFreeLayer::showWheel() {
  clearCong();
  clearWheel();
  wheel_.reset();
  for (const char* name : {"wheelLayer", "arrowLayer", "winEffect"}) part(name)->setVisible(true);
  part("arrowLayer/arrowBtn")->setVisible(false);
  const auto arrived = [this] {
    machine_.sound.playBGMSound("wheel_bgm");
    part("arrowLayer/arrowBtn")->setVisible(true);
  };
  part("wheelLayer")->run(act::seq({act::moveTo(kSlide, wheelLayerPosition_), act::call(arrived)}));
  showOnArrow("start");
}

void RireruVevFreeLayer::awaitArrow(Done done) {
  engine::Node* clock = part("arrowLayer");
  const Done go = once([clock, done = std::move(done)] {
    clock->timers().cancel(kUntouched);
    done();
  });
  static_cast<engine::Widget*>(part("arrowLayer/arrowBtn"))->onTouch([this, go](engine::Widget*, engine::Touch touch) {
    if (touch == engine::Touch::Began) showOnArrow("push");
    if (touch == engine::Touch::Ended) go();
  });
  whenLeftAlone(machine_, clock->timers(), kUntouched, {}, go);
}

void RireruVevFreeLayer::showOnArrow(const char* key) {
  stopClip(part("arrowLayer/arrow"));
  playClip(part("arrowLayer/arrow"), movie("bonus", key));
}

void RireruVevFreeLayer::showWin() {
  const Clip effect = movie("bonus", "winEffect");
  machine_.sound.stopBGMSound();
  playClip(part("winEffect"), effect);
  if (hasClip(effect)) machine_.playSound({.name = "wheel_win", .forced = true});
  showOnArrow("win");
}

void RireruVevFreeLayer::clearWheel() {
  for (const char* name : {"winEffect", "arrowLayer/arrow"}) stopClip(part(name));
  for (const char* name : {"wheelLayer", "arrowLayer", "winEffect"}) part(name)->setVisible(false);
}

// ---- the panel ----

void RireruVevFreeLayer::showCong(int symbol, int freeSpins) {
  engine::Node* panel = part("congLayer");
  for (const char* name : {"10", "12", "symSprite", "startBtn"}) panel->child(name)->setVisible(false);
  panel->child(freeSpins == 10 ? "10" : "12")->run(act::seq({act::delay(0.6f), act::show()}));
  if (engine::SpriteFrame* frame = engine::frames().get(SlotModel::getInstance()->getSymbolName(symbol))) {
    auto* picture = panel->child<engine::Sprite>("symSprite");
    picture->setFrame(frame);
    picture->run(act::seq({act::delay(0.83f), act::show()}));
  }
  playClip(panel, movie("freeCong", "default"));
  machine_.playSound({.name = "freespin_cong", .forced = true});
}

void RireruVevFreeLayer::clearCong() {
  closable_ = false;
  stopClip(part("congLayer"));
  part("congLayer")->setVisible(false);
}
