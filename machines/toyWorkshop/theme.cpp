// Toy Workshop's record, its symbols and how they move in a pay.
#include "machines/toyWorkshop/theme.h"

#include <bit>

#include "engine/anim/action.h"
#include "machines/toyWorkshop/symbols.h"
#include "slot/core/machine/common_records.h"
#include "slot/core/machine/sound_rows.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/reels/soft_bounce.h"

namespace act = engine::act;
using namespace workshop;

namespace {

struct ZezireveVeDirereAnicons {
  int id;
  const char *sheet, *name;
  float delay = 0.05f;
  bool firstFrameLast = true;
};
constexpr ZezireveVeDirereAnicons kAnicons[] = {{2049, "anicon/MHAniconBoxOpen", "box_open", 0.075f, false},
                                                {2050, "anicon/MHAniconBoxTouch", "box_touch", 0.05f, false},
                                                {kWildForm + kTeddy, "anicon/MHAniconWildHigh", "wild_high"},
                                                {kWildForm + 1, "anicon/MHAniconWildLow1", "wild_low1"},
                                                {kWildForm + 2, "anicon/MHAniconWildLow2", "wild_low2"},
                                                {kWildForm + 4, "anicon/MHAniconWildLow3", "wild_low3"},
                                                {kWildForm + 8, "anicon/MHAniconWildLow4", "wild_low4"},
                                                {kWildForm + 16, "anicon/MHAniconWildLow5", "wild_low5"},
                                                {kWildForm + 32, "anicon/MHAniconWildLow6", "wild_low6"},
                                                {kWildForm + 64, "anicon/MHAniconWildMid1", "wild_mid1"},
                                                {kWildForm + 128, "anicon/MHAniconWildMid2", "wild_mid2"},
                                                {kWildForm + 256, "anicon/MHAniconWildMid3", "wild_mid3"},
                                                {kWildForm + 512, "anicon/MHAniconWildMid4", "wild_mid4"},
                                                {kWildForm + kScatter, "anicon/MHAniconWildScatter", "wild_scatter"},
                                                {4097, "icon/MHIconScatterWait", "scatter_wait", 0.075f}};

SymbolSpec symbolRecord() {
  return {
      .moves = {{.ids = {kTeddy, kScatter}},
                {.move = Move::Pulse},
                {.ids = {kScatter}, .when = When::Landed, .clip = "scatter_wait", .sound = {"scatter", Number::Fixed}},
                {.when = When::Landed, .move = Move::None}},
      .landAtStop = true,
      .landHurried = false};
}

MachineSpec record() {
  return {
      .scene = {.required = {"title", "reel_bg", "effectLayer", "freeSpinDisplay/title", "freeSpinDisplay/spinCounter",
                             "freeSpinDisplay/wildCounter", "congratulation/congratulate"}},
      .reel = {.cache = {23, 32, 41, 50, 59, 22}, .bounce = softBounce()},
      .length = {.list = {17, 26, 35, 44, 53}, .perTease = 17},
      .tease = {{.rule = TeaseRule::Sum, .freeSpins = false, .before = {0, 0, 0, 1, 2}}},
      .accel = {{.clip = timeline("/effect/accel/Accel.csb", true)}},
      .symbols = symbolRecord(),
      .sound = {.stop = {"reel_stop", Number::Fixed}},
      .start = {.hideBackground = true},
      .count = {.rest = 0.25f},
      .notice = noticeAfterAlarm(forced("freegame_popup"), {{"spinText", "%s", Value::Count}}),
      .extra = {.alarm = {"extra_popup"}, .wait = 1, .texts = {{"spinText", "%s", Value::Extra}}},
      .summary = congratulateSummary(),
      .free = {.countAfterExtra = true, .shown = {"reel_bg", "freeSpinDisplay/title"}, .hidden = {"title"}},
      .payTable = {.x = -1.5f, .y = -51},
      .finish = {0.5f, 0.25f, 0.25f}};
}

}  // namespace

ZezireveVeDirere::ZezireveVeDirere() : NewerMachine(record()) {}

bool ZezireveVeDirere::initTheme() {
  for (const ZezireveVeDirereAnicons& row : kAnicons)
    if (!art.addSlotSymbols(row.sheet, {{row.id, row.name}}, row.delay, row.firstFrameLast)) return false;
  for (const int id : {kTeddy, kScatter}) art.setAnimationRate(SlotModel::getInstance()->getSymbolName(id), 1);
  return bonus_.init(part("bonusLayer")) && closesLayout("congratulation/completed/okBtn");
}

bool ZezireveVeDirere::isCollectedWild(int id) const {
  return id > 0 && std::has_single_bit(static_cast<unsigned>(id)) && (wildCollector_ & id) != 0;
}

bool ZezireveVeDirere::isWildAt(int cell) const {
  return spin().symbolAt(cell) == kWild || isCollectedWild(spin().symbolAt(cell));
}

int ZezireveVeDirere::getDrawSymbol(int id, int, int) const {
  return isCollectedWild(id) ? id + kWildForm : id;
}

// Wilds rest in a pay: their effect lies over them.
engine::ActionPtr ZezireveVeDirere::getSymbolAction(int id, int reel, When when) {
  if (when == When::Paid && (id == kWild || id > kWildForm || isCollectedWild(id))) return nullptr;
  if (art.move(id, when) != Move::Pulse) return NewerMachine::getSymbolAction(id, reel, when);
  return act::seq({act::scaleTo(0.4f, 1.2f), act::delay(0.2f), act::scaleTo(0.4f, 1)});
}

void ZezireveVeDirere::onPayShown(const PayData& pay, bool) {
  for (const int cell : pay.getPayPosition())
    if (isWildAt(cell)) showWildEffect(winCells_, cell, timeline("/effect/win/Win.csb", true), 2, 1);
}

void ZezireveVeDirere::stopAnimation() {
  winCells_.clear();
  NewerMachine::stopAnimation();
}

// The clip's two sprites take their pictures from the animation of the wild in that cell.
void ZezireveVeDirere::showWildEffect(CellOverlay& cells, int cell, const Clip& clip, size_t brightFrame,
                                      size_t normalFrame) {
  const int id = spin().symbolAt(cell);
  const engine::Animation* wild =
      engine::animations().get(SlotModel::getInstance()->getSymbolName(id == kWild ? id : id + kWildForm));
  engine::Node* effect = wild ? cells.play(cell, clip) : nullptr;
  if (!effect) return;
  for (const auto& [name, frame] : {std::pair{"bright", brightFrame}, {"normal", normalFrame}})
    if (auto* sprite = effect->find<engine::Sprite>(name); sprite && frame < wild->frames().size())
      sprite->setFrame(wild->frames()[frame].get());
}
