#include "machines/melodyAlley/theme.h"

#include "slot/core/features/effects.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

namespace {

constexpr char kScatterWin[] = "icon/ScatterWin/scatter";
constexpr float kWildFrame = 0.08f;  // seconds

const struct {
  const char *node, *clip;
} kLights[] = {{"lightLeft", "/effect/LightLeft.csb"}, {"lightRight", "/effect/LightRight.csb"}};

}  // namespace

RerozIredovu::RerozIredovu()
    : SlotMachine({
          .scene = {.winCoins = true, .background = 100, .required = {kLights[0].node, kLights[1].node}},
          .reel = {.kind = ReelKind::Bounce, .cache = {50}},
          .length = {.perTease = 20},
          .tease = {{.rule = TeaseRule::Sum, .lastStart = 4, .landing = Landing::All, .firstBy = 2}},
          .accel = {{.clip = timeline("/effect/ReelAccel.csb", true)}},
          .symbols =
              {.icons = {{"icon/ic_scatter_win", kScatterWin}},
               .moves = {{.role = Role::Scatter, .clip = kScatterWin},
                         {.role = Role::Scatter, .when = When::Landed, .sound = {"scatter", Number::ByReel}},
                         {.role = Role::Wild, .when = When::Landed, .times = 0, .sound = {"scatter", Number::ByReel}}}},
          .sound = {.spinInFree = false,
                    .winEnd = {"winend"},
                    .bigWin = {.name = "bigwin", .number = Number::Sequence, .last = 2, .gap = 0.1f, .loop = true},
                    .musicOffOnBigWin = true,
                    .winEndOnBig = true},
          .music = {.free = "freespin2", .atSpin = true},
          .count = {.empty = 0.5f},
          .notice = {.alarm = {"freespin1"},
                     .enter = Enter{Enter::Pop, 0.4f},
                     .dim = false,
                     .clip = timeline("/popup/FreeSpinSelectLayer.csb", true),
                     .hold = 5,
                     .musicAtClose = true,
                     .soundOff = true},
          .extra = {.dim = false, .clip = timeline("/popup/ExtraFreeSpinLayer.csb", true), .hold = 0, .clipAfter = 1},
          .summary = {.enter = fade(0.2f), .dim = false, .clip = timeline("/popup/CongLayer.csb", true), .hold = 5},
          .jackpot = {.enter = fade(0.2f), .clip = timeline("/popup/JackpotLayer.csb", true), .hold = 5},
          .free = {.shown = {"freespin_bg"}, .hidden = {"jackpot_bg", "progressive"}},
          .wins = {.common = true, .jackpotPay = JackpotPay::SpinWin},
      }) {}

bool RerozIredovu::initTheme() {
  const std::string wild = SlotModel::getInstance()->getSearchPath() + "/icon/wild/img";
  if (engine::Animation* animation = engine::animations().get(wild)) animation->setSecondsPerFrame(kWildFrame);
  for (const Popup popup : {Popup::Jackpot, Popup::Summary}) share.setFBShare(popupLayer(popup));  // nobody is told
  share.initFBShare(popupLayer(Popup::BigWin));
  return true;
}

void RerozIredovu::onSpinStart(SlotSpinData&) {
  for (const auto& light : kLights)
    if (engine::Node* node = part(light.node); node->runningActions() == 0) playClip(node, timeline(light.clip, true));
}

void RerozIredovu::afterReels(SlotSpinData& spin, StepChain&) {
  if (spin.isFreeSpin()) return;
  for (const auto& light : kLights) putAway(part(light.node));
}

void RerozIredovu::afterCloseLayout(int kind) {
  constexpr int kSeriesStory = 3;
  SlotMachine::afterCloseLayout(kind);
  if (!share.wanted() || kind == Closed::LuckyWin) return;
  if (kind != Closed::Summary)
    sendOpenGraph(-1);
  else if (getTotalWinCoin() != 0)
    sendOpenGraph(kSeriesStory);
}
