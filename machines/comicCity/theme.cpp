#include "machines/comicCity/theme.h"

#include <algorithm>

#include "slot/core/machine/clip.h"
#include "slot/core/machine/common_records.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/pays/short_amount.h"

namespace act = engine::act;

namespace {

constexpr int kScatter = 256, kJackpot = 512, kReels = 5;
constexpr char kGoodLuck[] = "GOOD LUCK !";
const std::map<int, int> kWildEffects = {{2048, 16384}, {4096, 32768}, {8192, 65536}};  // the symbol that draws it

SymbolSpec symbols() {
  constexpr float kFrame = 0.0125f;
  SymbolSpec s = {.icons = {{"icon/WBIconScatterWaiting", "scatter_waiting", kFrame},
                            {"icon/WBIconJackpotWaiting", "jackpot_waiting", kFrame}},
                  .moves = {{.ids = {kScatter}, .when = When::Landed, .clip = "scatter_waiting"},
                            {.ids = {kJackpot}, .when = When::Landed, .clip = "jackpot_waiting"},
                            {.when = When::Landed, .move = Move::None}}};
  for (const char* name :
       {"low_1", "low_2", "low_3", "mid_1", "mid_2", "mid_3", "high_1", "high_2", "scatter_win", "jackpot_win"})
    s.seconds[name] = 0.5f;
  return s;
}

PopupSpec winPopup(const char* sound, bool musicAtClose, std::vector<PopupText> texts = {}) {
  return {.sound = {sound},
          .enter = fade(0.5f),
          .texts = std::move(texts),
          .hold = 5,
          .autoClose = 2,
          .musicAtClose = musicAtClose};
}

MachineSpec record() {
  return {
      .scene = {.winCoins = true,
                .background = 153,
                .required = {"freespin_bg", "progressive_backlight", "freespin_info", "normal_info", "normal_backlight",
                             "payline_info", "payline_backlight", "effectFreespinWild"}},
      .reel = {.kind = ReelKind::Bounce,
               .cache = {50},
               .bounce = {0.02909091f, 0.07597402f, 0.1067532f, 0.1263636f, 0.1406493f, 0.1532468f, 0.1557143f,
                          0.1558442f, 0.1337662f, 0.09168831f, 0.05181818f, 0.04818182f, 0.02415584f, 0.008311688f,
                          0.003116883f, 0}},
      .length = {.perTease = 20},
      .tease = {{.rule = TeaseRule::Sum, .perReel = true, .landing = Landing::All}},
      .accel = {{.clip = timeline("/effect/accel/Accel.csb", true)}},
      .symbols = symbols(),
      .sound = {.spin = {.name = "reel_spin", .number = Number::Random, .last = 2},
                .spinTooAfter = 0,
                .spinInFree = false,
                .stop = {"reel_stop", Number::Fixed},
                .payLine = {.name = "payline", .forced = true}},
      .music = {.free = "freespin", .onlyWhenSilent = true, .ringsOut = true},
      .count = {.soundThroughRest = true},
      .notice = skippableNotice(),
      .extra = {.texts = {{"countText", "+ %s", Value::Extra}}},
      .summary = winPopup("congratulation_notice", false),
      .bigWin = winPopup("bigwin_notice", true, {{"linebetMulText", "%s", Value::PerLine}}),
      .jackpot = winPopup("jackpot_notice", true, {{"linebetMulText", "%s", Value::PerLine}}),
      .free = {.shown = {"freespin_bg"}},
      .payTable = {.y = -48},
      .text = {.amount = "$", .progressive = ""},
      .wins = {.jackpotPay = JackpotPay::SpinWin},
  };
}

}  // namespace

RezoDivovaz::RezoDivovaz() : SlotMachine(record()) {}

bool RezoDivovaz::initTheme() {
  showPanel(Panel::Normal);
  return true;
}

void RezoDivovaz::onSpinStart(SlotSpinData& spin) {
  scatters_ = jackpots_ = 0;
  wilds_.clear();
  sound.playSound("slot_spin");
  if (!spin.isFreeSpin()) return setNormalInfo(kGoodLuck);
  if (isExistingFreespinWild())
    for (const RezoDivovazFreespinWildInfo& wild : wilds_) placeWild(wild);
  showPanel(Panel::FreeSpin);
}

void RezoDivovaz::afterReels(SlotSpinData& spin, StepChain&) {
  if (!spin.isFreeSpin()) return setNormalInfo("GAME OVER !");
  fadeWilds(spin.getPayCount() > 0 ? 1.5f : 0);
}

// ---- the message panel ----

void RezoDivovaz::showPanel(Panel mode) {
  static constexpr std::pair<const char*, Panel> kLabels[] = {
      {"normal_info", Panel::Normal},     {"normal_backlight", Panel::Normal},
      {"payline_info", Panel::PayLine},   {"payline_backlight", Panel::PayLine},
      {"freespin_info", Panel::FreeSpin}, {"freeSpinDisplay/countText", Panel::FreeSpin}};
  for (const auto& [label, itsMode] : kLabels) engine::setVisible(part(label), itsMode == mode);
}

void RezoDivovaz::setNormalInfo(const std::string& text) {
  for (const char* label : {"normal_info", "normal_backlight"}) engine::setText(part(label), text);
  showPanel(Panel::Normal);
}

void RezoDivovaz::setPaylineInfo(const std::string& text) {
  for (const char* label : {"payline_info", "payline_backlight"}) engine::setText(part(label), text);
  showPanel(Panel::PayLine);
}

std::string RezoDivovaz::convertCoin(uint64_t amount) {
  return shortAmount(amount);
}

void RezoDivovaz::onPayShown(const PayData& pay, bool) {
  if (pay.getLine() < 0) return setNormalInfo(kGoodLuck);
  setPaylineInfo(engine::strf("LINE %d PAYS %s", pay.getLine() + 1, convertCoin(pay.getPay()).c_str()));
}

// ---- the wilds of free spins ----

bool RezoDivovaz::isExistingFreespinWild() {
  for (int reel = 0; reel < kReels; ++reel)
    for (int row = 0; row < SlotModel::getInstance()->getRowCount(); ++row)
      if (const int id = spin().getSymbol(reel, row); kWildEffects.contains(id))
        wilds_.push_back({id, reel + kReels * row});
  return !wilds_.empty();
}

// The burst plays over its own last picture, which fades in beneath it and stays.
void RezoDivovaz::placeWild(const RezoDivovazFreespinWildInfo& wild) {
  const std::string effect = SlotModel::getInstance()->getSymbolName(kWildEffects.at(wild.symbol));
  engine::Sprite* last = wildSlots_.frame(wild.cell, effect + "_029.png");
  if (!last) return;
  last->setOpacity(0);
  if (!wildSlots_.play(wild.cell, effect)) return;
  sound.playSound("freespin_wild");
  last->run(act::fadeIn(1));
}

void RezoDivovaz::fadeWilds(float after) {
  for (const RezoDivovazFreespinWildInfo& wild : wilds_)
    if (engine::Node* slot = wildSlots_.at(wild.cell))
      for (const auto& picture : slot->children())
        picture->run(act::seq({act::delay(after), act::fadeOut(0.15f), act::remove()}));
}

// ---- landing ----

bool RezoDivovaz::scattersMayWin(int reel) const {
  return (reel >= 0 && reel < 3) || (reel == 3 && scatters_ >= 2) || spin().isFreeSpinMaster();
}

void RezoDivovaz::playScatterSound(int reel) {
  if (sound.isSoundStopState()) return;
  const int landed = spin().scatters(reel);
  scatters_ += landed;
  if (landed > 0 && scattersMayWin(reel)) sound.playSound("scatter", 1);
  iconJackpotSound(reel);
}

void RezoDivovaz::iconJackpotSound(int reel) {
  const auto landed = static_cast<int>(std::ranges::count(spin().getReelSymbols(reel), kJackpot));
  jackpots_ += landed;
  if (landed > 0 && (jackpots_ > reel || isCurrentSpinDataJackpot()))
    sound.playSound(numbered("jackpot%d", std::min(jackpots_, kReels)));
}

bool RezoDivovaz::isAnimationSymbol(int reel, int id) const {
  if (id == kScatter) return scattersMayWin(reel);
  return id == kJackpot ? jackpots_ > reel : SlotMachine::isAnimationSymbol(reel, id);
}

// ---- popups and music ----

void RezoDivovaz::popupEnters(Popup popup, const PopupSpec&, engine::Node& layer) {
  engine::Node* actor = popup == Popup::Notice ? layer.child("actor") : nullptr;
  if (!actor) return;
  actor->stopActions();
  playClip(actor, timeline("/popup/freespin/Actor.csb"));
}

WinSounds RezoDivovaz::getWinSounds() const {
  SoundRow count = {.name = "win",
                    .number = Number::Sequence,
                    .first = 0,
                    .last = 1,
                    .gap = getCoinAnimationDuration(),
                    .loop = true};
  if (isCurrentSpinDataJackpot() || isBigWin())
    return {{.name = isCurrentSpinDataJackpot() ? "jackpot" : "bigwin", .music = true}, count};
  if (spin().isFreeSpin() || spin().isFreeSpinMaster()) return {count};
  return {{.name = "win", .number = Number::Sequence, .first = 1, .last = 2, .gap = count.gap}};
}

void RezoDivovaz::setFreeSpinBackground(bool free) {
  SlotMachine::setFreeSpinBackground(free);
  showPanel(free ? Panel::FreeSpin : Panel::Normal);
  if (!free) return;
  sound.stopBGMSound();
  playBGM();
}

// The music of a series goes on while its sum is counted.
void RezoDivovaz::afterCount(SlotSpinData& spin, StepChain&) {
  if (spin.getFreeSpinLastDisplay()) sound.stopBGMSound();
}

// Only a series has music.
void RezoDivovaz::playBGM() {
  sound.keepMusicPlaying();
}
