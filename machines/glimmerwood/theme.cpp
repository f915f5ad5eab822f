// Glimmerwood's record, its reels, free spins, popups and music.
#include "machines/glimmerwood/theme.h"

#include "engine/anim/action.h"
#include "slot/core/features/swell.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/pays/pay_line_node.h"

namespace act = engine::act;

namespace {

constexpr int kHighestBlinking = 256, kFreeSpins = 7;
constexpr char kFlareSheet[] = "/effect/multiply/FairyForestMultiplyWildBg";

SymbolSpec symbols() {
  SymbolSpec spec = {.icons = {{"icon/FairyForestScatterWaiting", "scatter_waiting"}},
                     .seconds = {{"scatter_win", 2}},
                     .moves = {{.role = Role::Scatter, .when = When::Landed, .clip = "scatter_waiting"},
                               {.when = When::Landed, .move = Move::None}}};
  for (int n = 1; n <= 4; ++n) spec.seconds[numbered("high_%d", n)] = 1.75f;
  for (int factor = 1; factor <= 5; ++factor) spec.seconds[numbered("wild_x%d", factor)] = 2;
  for (int factor = 2; factor <= 5; ++factor) {
    const std::string name = numbered("multiply_wild_x%d", factor);
    spec.icons.push_back({.sheet = "effect/multiply/factors", .name = name, .firstAgain = true, .match = name});
  }
  return spec;
}

MachineSpec record(float wildScale) {
  return {
      .scene = {.winCoins = true, .background = 153, .required = {"freespin_bg"}},
      .reel = {.kind = ReelKind::Bounce,
               .cache = {50},
               .bounce = {0.02909091f, 0.07597402f, 0.1067532f, 0.1263636f, 0.1406493f, 0.148961f, 0.1532468f,
                          0.1557143f, 0.1558442f, 0.1553247f, 0.148961f, 0.1337662f, 0.1123377f, 0.09168831f,
                          0.05181818f, 0.03571429f, 0.01480519f, 0.003116883f, 0},
               .scale =
                   {{8192, wildScale}, {16384, wildScale}, {32768, wildScale}, {65536, wildScale}, {131072, wildScale}},
               .fresh = true},
      .accel = {{.clip = timeline("/effect/accel/Accel.csb", true)}},
      .symbols = symbols(),
      .sound = {.stop = {.name = "reel_stop", .number = Number::Fixed}, .payLine = {"-"}},
      .music = {.main = "main_bgm", .free = "freespin", .onlyWhenSilent = true},
      .start = {.stopEffects = false},
      .pays = {.firstAll = 0.001f, .first = 0.001f, .together = true, .others = 100},
      .count = {.rest = 0, .restBig = 0, .empty = 0.5f, .cutRest = 0, .cutFade = 0.25f},
      .notice = {.alarm = {"freespin1"}, .sound = {"freespin_popup"}, .wait = 4, .hold = 5, .musicOff = true},
      .extra = {.texts = {{"countText", "+ %s", Value::Extra}}},
      .summary = {.hold = 5, .autoClose = 2},
      .bigWin = {.sound = {.name = "bigwin", .music = true},
                 .enter = fade(0.5f),
                 .texts = {{"linebetMulText", "%s", Value::PerLine}},
                 .hold = 30,
                 .musicOff = true},
      .jackpot = {.sound = {"-"}, .enter = Enter{.kind = Enter::Drop}, .hold = 10},
      .free = {.hidden = {"main_title"}},
      .payTable = {.y = -52},
      .text = {.amount = "$", .progressive = ""},
      .wins = {.jackpotPay = JackpotPay::SpinWin},
  };
}

}  // namespace

FairyForest::FairyForest() : SlotMachine(record(kWildScale)) {}

int FairyForest::factorOf(int id) {
  for (int factor = 1; factor <= kHighestFactor; ++factor)
    if (id == kWild << (factor - 1)) return factor;
  return 0;
}

bool FairyForest::initTheme() {
  const std::string sheet = SlotModel::getInstance()->getSearchPath() + kFlareSheet;
  art.addSpriteFramesWithFile(sheet + ".plist", sheet + ".png");
  for (int factor = 2; factor <= kHighestFactor; ++factor)
    if (!engine::frames().get(numbered("bg_wild_x%d.png", factor))) return false;
  return true;
}

// ---- reels ----

void FairyForest::checkSymbol(SlotSpinData&, SpinPlan& plan) {
  const float acc = SlotModel::getInstance()->getReelAcc();
  const float perReel = static_cast<float>(static_cast<int>(acc * 23 + 2)) * 0.75f;
  for (int reel = 0; reel < static_cast<int>(getReels().size()); ++reel) {
    const int plain = static_cast<int>(static_cast<float>(reel) * perReel + 25);
    plan.roll(reel, plan.teased(reel) ? static_cast<int>(acc * 113.75f + static_cast<float>(plain)) : plain);
  }
}

void FairyForest::onSpinStart(SlotSpinData&) {
  const SlotModel& model = *SlotModel::getInstance();
  for (int cell = 0; cell < model.getReelCount() * model.getRowCount(); ++cell)
    if (engine::Node* symbol = symbolNode(cell)) symbol->setOpacity(255);  // it may have been blinking
}

// A wild's own picture is its light. The jar in it is not enlarged, and so stays sharp.
void FairyForest::decorateSymbol(engine::Sprite& sprite, int id, int, int) {
  engine::SpriteFrame* picture =
      factorOf(id) > 0 ? engine::frames().get(numbered("jar_x%d.png", factorOf(id))) : nullptr;
  if (!picture) return;
  engine::Sprite* jar = engine::Sprite::create(picture);
  jar->setPosition({sprite.size().w / 2, sprite.size().h / 2});
  jar->setScale(1 / kWildScale);
  sprite.add(jar);
}

// A scatter waits as long as it may still be one of three.
bool FairyForest::isAnimationSymbol(int reel, int id) const {
  if (id != kScatter) return SlotMachine::isAnimationSymbol(reel, id);
  return reel == 0 || (reel == 2 ? spin().scatters(0) > 0 : spin().isFreeSpinMaster());
}

void FairyForest::playScatterSound(int reel) {
  if (spin().scatters(reel) > 0 && isAnimationSymbol(reel, kScatter)) sound.playSound("scatter", 1);
}

engine::ActionPtr FairyForest::getSymbolAction(int id, int reel, When when) {
  if (when != When::Paid || id > kHighestBlinking) return SlotMachine::getSymbolAction(id, reel, when);
  return act::forever(blinkOnce(1));
}

// Plain lines also for a single pay: its amount would lie behind the symbols.
void FairyForest::onPayShown(const PayData&, bool) {
  if (payLineNode()) payLineNode()->displayPayLine(SlotPayLine::Line, -1);
}

// ---- free spins and popups ----

void FairyForest::setFreeSpinCount(int count) {
  if (spin().isFreeSpinMaster()) return SlotMachine::setFreeSpinCount(kFreeSpins);
  SlotMachine::setFreeSpinCount(count);
  if (engine::Node* label = part("freeSpinDisplay/countText")) {
    label->stopActions();
    label->run(act::seq({act::scaleTo(0.3f, 1.4f), act::scaleTo(0.5f, 1.7f), act::scaleTo(0.4f, 1)}));
  }
}

void FairyForest::setFreeSpinBackground(bool free) {
  SlotMachine::setFreeSpinBackground(free);
  if (free) restartBGM();
}

void FairyForest::popupEnters(Popup popup, const PopupSpec&, engine::Node& layer) {
  if (engine::Node* actor = popup == Popup::Notice ? layer.child("actor") : nullptr) {
    actor->stopActions();
    playClip(actor, timeline("/popup/freespin/Actor.csb"));
  }
  if (popup == Popup::BigWin) swellIn(layer.child("title"));
}

// ---- music ----

void FairyForest::playBGM() {
  sound.keepMusicPlaying();
}

void FairyForest::restartBGM() {
  sound.stopBGMSound();
  playBGM();
}

void FairyForest::displayWinPopup() {
  if (isBigWin() && !isCurrentSpinDataJackpot())
    sound.stopBGMSound();
  else if (spin().getFreeSpinLastDisplay())
    restartBGM();
  SlotMachine::displayWinPopup();
}

void FairyForest::afterCloseLayout(int kind) {
  SlotMachine::afterCloseLayout(kind);
  if (kind != Closed::Summary) restartBGM();  // a summary's count is still to come
}

// A big win may have ended without a popup of this machine.
void FairyForest::beforeEnd(SlotSpinData&, StepChain&) {
  playBGM();
}
