#include "machines/melodyAlley/theme.h"

#include "base/sound_manager.h"
#include "engine/io/files.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

namespace {

constexpr char kScatterWin[] = "icon/ScatterWin/scatter", kSeriesMusic[] = "freespin2";
constexpr float kWildFrame = 0.08f;  // seconds

const struct {
  const char *node, *clip;
} kLights[] = {{"lightLeft", "/effect/LightLeft.csb"}, {"lightRight", "/effect/LightRight.csb"}};

}  // namespace

RerozIredovu::RerozIredovu()
    : SlotMachine({
          .scene = {.winCoins = true,
                    .background = 100,
                    .required = {kLights[0].node, kLights[1].node},
                    .winCoinFile = "common/winCoinDropLayer.csb"},
          .reel = {.kind = ReelKind::Bounce, .cache = {50}},
          .length = {.perTease = 20},
          .tease = {{.rule = TeaseRule::Sum, .lastStart = 4, .landing = Landing::None}},
          .accel = {{.clip = timeline("/effect/ReelAccel.csb", true)}},
          .symbols = {.icons = {{"icon/ic_scatter_win", kScatterWin}},
                      .moves = {{.role = Role::Scatter, .clip = kScatterWin},
                                {.role = Role::Scatter, .when = When::Landed}}},
          .sound = {.spinInFree = false,
                    .winEnd = {"winend"},
                    .bigWin = {.name = "bigwin", .number = Number::Sequence, .last = 2, .gap = 0.1f, .loop = true}},
          .count = {.empty = 0.5f, .dimOnBig = false},
          .notice = {.alarm = {"freespin1"},
                     .enter = Enter{Enter::Pop, 0.4f},
                     .dim = false,
                     .clip = timeline("/popup/FreeSpinSelectLayer.csb", true),
                     .hold = 5},
          .extra = {.dim = false},
          .summary = {.enter = fade(0.2f), .dim = false, .clip = timeline("/popup/CongLayer.csb", true), .hold = 5},
          .jackpot = {.enter = fade(0.2f), .clip = timeline("/popup/JackpotLayer.csb", true), .hold = 5},
          .free = {.shown = {"freespin_bg"}, .hidden = {"jackpot_bg", "progressive"}},
          .wins = {.common = true, .jackpotPay = JackpotPay::TotalWin},
      }) {}

bool RerozIredovu::initTheme() {
  const std::string wild = SlotModel::getInstance()->getSearchPath() + "/icon/wild/img";
  if (engine::Animation* animation = engine::animations().get(wild)) animation->setSecondsPerFrame(kWildFrame);
  for (const Popup popup : {Popup::Jackpot, Popup::Summary}) share.setFBShare(popupLayer(popup));  // nobody is told
  share.initFBShare(popupLayer(Popup::BigWin));
  return true;
}

// Scatters land moving, and are heard, when the first of them lies on one of the first three reels.
void RerozIredovu::checkSymbol(SlotSpinData& spin, SpinPlan& plan) {
  constexpr int kEarly = 3;
  bool early = false;
  for (int reel = 0; reel < kEarly; ++reel) early = early || spin.scatters(reel) > 0;
  for (int reel = 0; early && reel < SlotModel::getInstance()->getReelCount(); ++reel) plan.land(reel);
}

void RerozIredovu::onSpinStart(SlotSpinData& spin) {
  for (const auto& light : kLights)
    if (engine::Node* node = part(light.node); node->runningActions() == 0) playClip(node, timeline(light.clip, true));
  if (spin.isFreeSpin() && !SoundManager::getInstance()->isPlayingBGM()) sound.playBGMSound(kSeriesMusic);
}

void RerozIredovu::afterReels(SlotSpinData& spin, StepChain&) {
  if (spin.isFreeSpin()) return;
  for (const auto& light : kLights) {
    part(light.node)->stopActions();
    part(light.node)->setVisible(false);
  }
}

void RerozIredovu::playScatterSound(int reel) {
  for (const int id : spin().getReelSymbols(reel))
    if (isAnimationSymbol(reel, id)) return sound.playSound("scatter", reel + 1);
}

// ---- free spins ----

void RerozIredovu::displayFreeSpinNoticeLayer() {
  const SlotSpinData& now = spin();
  if (!now.isFreeSpin() && !now.getFreeSpinLastDisplay() && now.getExtraFreeSpin() == 0) sound.stopAllSound();
  SlotMachine::displayFreeSpinNoticeLayer();
}

void RerozIredovu::closeFreeSpinNotiLayer(std::string option) {
  if (!popups.shown(Popup::Notice)) return;
  SlotMachine::closeFreeSpinNotiLayer(std::move(option));
  sound.playBGMSound(kSeriesMusic);
}

void RerozIredovu::endFreeSpin() {
  sound.stopBGMSound();
  SlotMachine::endFreeSpin();
}

// ---- wins ----

void RerozIredovu::beforeCount(SlotSpinData& spin, StepChain&) {
  if (!isBigWin()) return;
  if (spin.isFreeSpin()) sound.stopBGMSound();
  later(getSlotLayer(), getCoinAnimationDuration(), [this] { playSound(spec.sound.winEnd); });
}

void RerozIredovu::popupShown(Popup popup, StepChain& chain) {
  if (popup != Popup::Extra) return;
  chain.wait(1).call([this] { playClip(popupLayer(Popup::Extra), timeline("/popup/ExtraFreeSpinLayer.csb", true)); });
}

void RerozIredovu::afterCloseLayout(int kind) {
  constexpr int kSummary = 2, kLucky = 5, kSeriesStory = 3;
  SlotMachine::afterCloseLayout(kind);
  if (!share.wanted() || kind == kLucky) return;
  if (kind != kSummary)
    sendOpenGraph(-1);
  else if (getTotalWinCoin() != 0)
    sendOpenGraph(kSeriesStory);
}
