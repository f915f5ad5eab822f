// Fortune Tent's record, its reels and the choice of free spins.
#include "machines/fortuneTent/theme.h"

#include <map>

#include "base/sound_manager.h"
#include "engine/anim/action.h"
#include "engine/core/random.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

namespace act = engine::act;

namespace {

constexpr int kWild = 512, kWild2 = 1024, kWild3 = 2048, kWild5 = 4096;
constexpr char kSeriesMusic[] = "freespin";

SymbolSpec symbols() {
  return {.icons = {{"icon/daduDoviWild1Waiting", "ICON_WILD_1_WAITING", 0.07f},
                    {"icon/daduDoviWild2Waiting", "ICON_WILD_2_WAITING", 0.07f},
                    {"icon/daduDoviWild3Waiting", "ICON_WILD_3_WAITING", 0.07f},
                    {"icon/daduDoviWild5Waiting", "ICON_WILD_5_WAITING", 0.07f},
                    {"icon/daduDoviScatterWaiting", "ICON_SCATTER_WAITING", 0.05f}},
          .seconds = {{"*", 2}},
          .moves = {{.ids = {kWild}, .when = When::Landed, .clip = "ICON_WILD_1_WAITING"},
                    {.ids = {kWild2}, .when = When::Landed, .clip = "ICON_WILD_2_WAITING"},
                    {.ids = {kWild3}, .when = When::Landed, .clip = "ICON_WILD_3_WAITING"},
                    {.ids = {kWild5}, .when = When::Landed, .clip = "ICON_WILD_5_WAITING"},
                    {.role = Role::Scatter, .when = When::Landed, .clip = "ICON_SCATTER_WAITING"},
                    {.when = When::Landed, .move = Move::None}}};
}

PopupSpec board(const char* file, SoundRow sound = {}) {
  return {.sound = sound, .enter = fade(1), .dim = false, .clip = timeline(file, true), .hold = 10, .autoClose = 0};
}

MachineSpec record() {
  return {
      .scene = {.winCoins = true},
      .reel = {.kind = ReelKind::Pooled,
               .cache = {50},
               .blur = {.sheet = "icon/daduDoviBlur",
                        .frames = {"blur_low_1.png", "blur_low_2.png", "blur_low_3.png", "blur_mid_1.png",
                                   "blur_mid_2.png", "blur_mid_3.png", "blur_high_1.png", "blur_high_2.png",
                                   "blur_jackpot.png", "blur_wild_1.png", "blur_wild_2.png", "blur_wild_3.png",
                                   "blur_wild_5.png", "blur_scatter.png"}}},
      .length = {.perTease = 35},
      .tease = {{.rule = TeaseRule::Sum, .perReel = true, .landing = Landing::All}},
      .accel = {AccelSpec{}},
      .symbols = symbols(),
      .sound = {.spin = {.name = "reel_spin", .number = Number::Random, .last = 3}, .musicOffOnBigWin = true},
      .count = {.least = 1, .inPopup = true},
      .notice = {.enter = fade(2),
                 .dim = false,
                 .clip = timeline("/freespin/selector/FreespinSelector.csb", true),
                 .hold = 10,
                 .fadeOut = 1,
                 .option = "5"},
      .summary = board("/popup/CongratulationNode.csb"),
      .bigWin = {.enter = fade(1), .dim = false, .autoClose = 0},
      .jackpot = board("/popup/JackpotNode.csb", {.name = "jackpot", .loop = true}),
      .free = {.shown = {"freespin_bg", "freespin_shadow"}, .hidden = {"left_logo", "right_logo"}},
      .wins = {.jackpotPay = JackpotPay::SpinWin},
  };
}

}  // namespace

DaduDovi::DaduDovi() : SlotMachine(record()) {}

// ---- the reels ----

void DaduDovi::checkSymbol(SlotSpinData& spin, SpinPlan&) {
  bigWin_.beginSpin();
  if (spin.getFreeIndex() < 1)
    seriesStrip_.clear();
  else if (seriesStrip_.empty())  // spins that are added later do not change it
    seriesStrip_ = freeSpinStrip(spin.getFreeSpin());
}

void DaduDovi::startSpin() {
  if (spin().isFreeSpin() && !SoundManager::getInstance()->isPlayingBGM()) sound.playBGMSound(kSeriesMusic);
  SlotMachine::startSpin();
}

bool DaduDovi::getSlotSpinArray(const SlotSpinData& spin, int reel, int size, std::vector<int>& strip) const {
  if (!SlotMachine::getSlotSpinArray(spin, reel, size, strip)) return false;
  if (seriesStrip_.empty()) return true;
  const size_t start = engine::rng().range(0, static_cast<int>(seriesStrip_.size()) - 1);
  for (size_t i = 0; i < strip.size(); ++i) strip[i] = seriesStrip_[(start + i) % seriesStrip_.size()];
  std::ranges::copy(spin.getReelSymbols(reel), strip.begin() + SlotModel::getInstance()->getSymbolBottomCacheCount());
  return true;
}

bool DaduDovi::isAnimationSymbol(int reel, int id) const {
  if (!currentSpin() || spin().getFreeSpinLastDisplay()) return false;
  return SlotModel::getInstance()->isWildSymbol(id) || SlotMachine::isAnimationSymbol(reel, id);
}

// Each teased reel has a livelier light than the one before.
void DaduDovi::displayReelStopAnimation(int reel, int) {
  engine::Node* light = part(numbered("reel%d_acc", reel + 1));
  if (reel >= 1 && light && light->visible())
    playClip(light, timeline(numbered("/accel/reelspin%d/ReelAccelNode.csb", reel), true));
}

void DaduDovi::playSpinSound() {
  if (spinActive() && !spin().isFreeSpin()) sound.play(spec.sound.spin);
}

void DaduDovi::playScatterSound(int reel) {
  static constexpr const char* kScatters[] = {"scatter", "scatter1", "scatter2"};
  static const std::map<int, std::string> kWilds = {
      {kWild, "wild1"}, {kWild2, "wild1"}, {kWild3, "wild2"}, {kWild5, "wild3"}};
  int scatters = 0;
  for (const int id : spin().getReelSymbols(reel)) {
    if (SlotModel::getInstance()->isScatterSymbol(id))
      sound.playSound(kScatters[std::min(scatters++, 2)], 1);
    else if (const auto wild = kWilds.find(id); wild != kWilds.end())
      sound.playSound(wild->second, 1);
  }
}

// ---- free spins ----

// An option is the strongest wild of its series. The server has not told the number of spins yet, but its card does.
void DaduDovi::closeFreeSpinNotiLayer(std::string option) {
  if (!popups.shown(Popup::Notice)) return;
  for (const auto& card : popupLayer(Popup::Notice)->children())
    if (!option.empty() && card->custom() == option) setFreeSpinCount(card->tag());
  SlotMachine::closeFreeSpinNotiLayer(std::move(option));
}

void DaduDovi::displayFreeSpinDisplayLayer(Step step) {
  if (!step.valid()) return;
  engine::setVisible(part("freeSpinDisplay"), true);
  setFreeSpinBackground(true);
  step.done();
}

void DaduDovi::setFreeSpinCount(int count) {
  SlotMachine::setFreeSpinCount(count);
  if (spin().getFreeSpin() == spin().getFreeIndex()) return;
  engine::Node* label = part("freeSpinDisplay/countText");
  engine::stop(label);
  engine::run(label, act::seq({act::scaleTo(0.3f, 1.4f), act::scaleTo(0.5f, 1.5f), act::scaleTo(0.4f, 1)}));
}

void DaduDovi::setFreeSpinBackground(bool on) {
  if (on) sound.playBGMSound(kSeriesMusic);
  SlotMachine::setFreeSpinBackground(on);
}

void DaduDovi::endFreeSpin() {
  sound.stopBGMSound();
  SlotMachine::endFreeSpin();
}
