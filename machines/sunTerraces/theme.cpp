// The record, the bonus reel and the lights of a win. The bet buttons are in bonus_bet.cpp.
#include "machines/sunTerraces/theme.h"

#include "engine/core/log.h"
#include "engine/core/random.h"
#include "engine/scenefile/scenefile.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/reels/batch_reel.h"

namespace {

constexpr int kSeven = 16, k2x = 256, k3x = 512, k5x = 1024, k15x = 8192, kBlank = 32768;
constexpr int kMainReels = 3, kBonusReel = 3, kRows = 5, kPayRow = 2;
constexpr int kBonusLines = 4, kBonusLength = 47;
constexpr char kReelLine[] = "/main/ReelLine.csb", kBonusLine[] = "/main/BonusReelLine.csb";
constexpr char kBonusAni[] = "/main/BonusAniLayer.csb";

// The odd places of the bonus reel's strip; the even ones, first and last among them, are blanks.
constexpr int kMultipliers[] = {
    256,  1024, 512,  2048, 256,  512,  1024, 256,  512,  256,  512,  1024, 256,  1024, 512, 1024, 256, 2048, 512, 1024,
    4096, 512,  2048, 256,  2048, 256,  2048, 512,  256,  1024, 256,  512,  1024, 2048, 256, 512,  256, 512,  256, 512,
    256,  1024, 512,  1024, 512,  1024, 512,  2048, 512,  256,  512,  8192, 256,  2048, 512, 1024, 512, 2048, 256, 512,
    4096, 256,  1024, 512,  256,  512,  1024, 512,  4096, 512,  1024, 256,  512,  2048, 512, 1024, 256, 1024};
constexpr int kStripLength = 2 * std::size(kMultipliers) + 1;

std::vector<int> betReelArray(int start, int count) {
  std::vector<int> ids;
  for (int k = 0; k < count; ++k) {
    const int place = (start + k) % kStripLength;
    ids.push_back(place % 2 == 0 ? kBlank : kMultipliers[place / 2]);
  }
  return ids;
}

int anyPlace() {
  return engine::rng().range(0, kStripLength - 1);
}

BlurSpec blur() {
  BlurSpec spec{.sheet = "icon/ic_blur"};
  for (const char* name :
       {"Cherry", "Bar1", "Bar2", "Bar3", "SevenBlack", "VodAveri", "Jackpot", "SevenGold", "2X", "3X", "5X", "7X"})
    spec.frames.push_back(std::string("vodAveri/icon/blur/") + name + "a.png");
  return spec;
}

SymbolSpec symbols() {
  constexpr char kWaiting[] = "vodAveri/icon/jackpot_waiting/jackpot";
  return {.icons = {{"icon/ic_jackpot_win", "NORMAL_JACKPOT_WIN"}},
          .seconds = {{"vodAveri/icon/cherry/cherry", 1},
                      {"vodAveri/icon/bar1/bar1", 2},
                      {"vodAveri/icon/bar2/bar2", 2},
                      {"vodAveri/icon/bar3/bar3", 2},
                      {"vodAveri/icon/seven/seven", 2},
                      {kWaiting, 0.5f},
                      {"vodAveri/icon/GoldSeven/GoldSeven", 0.5f},
                      {"vodAveri/icon/GoldJackpot/GoldJackpot", 1},
                      {"vodAveri/icon/2x/2x", 0.5f},
                      {"vodAveri/icon/3x/3x", 0.5f},
                      {"vodAveri/icon/5x/5x", 0.5f},
                      {"vodAveri/icon/7x/7x", 0.5f}},
          .moves = {{.role = Role::Bonus, .clip = "NORMAL_JACKPOT_WIN"},
                    {.role = Role::Bonus, .when = When::Landed, .clip = kWaiting, .sound = {"wild1"}}}};
}

MachineSpec record() {
  const PopupSpec popup = {.wait = 0.2f, .enter = Enter{Enter::Slide, 0.3f, 500}, .hold = 5};
  return {
      .scene = {.winCoins = true, .background = 100, .required = {"bonusreel", "bonusreel_cover"}},
      .reel = {.kind = ReelKind::PooledLow,
               .cache = {40, 40, 40, 20},
               .speed = 0.55f,
               .parts = 4,
               .blur = blur(),
               .blank = kBlank,
               .edgeRows = kPayRow},
      .length = {.plus = 12, .start = 29},
      .symbols = symbols(),
      .count = {.plain = 1.5f, .empty = 0.5f},
      .bigWin = popup,
      .jackpot = popup,
      .wins = {.jackpotPay = JackpotPay::SpinWin},
  };
}

}  // namespace

bool VodAveri::SpinData::init(const jsonw::Value& answer) {
  const bool usable = SlotSpinData::init(answer);
  freeSpin_ = freeIndex_ = 0;
  return usable;
}

VodAveri::VodAveri() : SlotMachine(record()) {}

bool VodAveri::initTheme() {
  engine::Node* window = part("bonusreel");
  betReel_ = BatchReel::createSide(*this, kBonusReel, window->size(), kRows);
  if (!betReel_) return false;
  betReel_->setReelAccelator(0.5f);
  betReel_->showStill(betReelArray(anyPlace(), kRows));
  window->setAnchor({0, 0});
  window->add(betReel_);
  engine::setVisible(part("bonusreel_cover"), true);
  return initBonusLayer() && initWinLayer();
}

bool VodAveri::initWinLayer() const {
  static constexpr std::pair<const char*, const char*> kNodes[] = {
      {"winLayer", "Win Layer"},        {"bonusLayer", "Bonus Win Layer"}, {"reel0_line", "Win Line Layer"},
      {"reel1_line", "Win Line Layer"}, {"reel2_line", "Win Line Layer"},  {"bonusreel_line", "Bonus Win Line Layer"}};
  for (const auto& [node, title] : kNodes)
    if (!part(node)) {
      engine::logf("VodAveri::initWinLayer -> Not Found %s", title);
      return false;
    }
  return true;
}

void VodAveri::onSpinStart(SlotSpinData&) {
  engine::setVisible(part("bonusBetLayer"), false);
  engine::setVisible(part("bonusreel_cover"), true);
}

// ---- the bonus reel ----

std::vector<int> VodAveri::getBonusBetSlotSpinArray(int start, int first) {
  const bool blank = first == kBlank;
  if ((start % 2 == 0) != blank) start = (start + 1) % kStripLength;
  return betReelArray(start == 0 && !blank ? 1 : start, kBonusLength);
}

void VodAveri::displayPayLine() {
  const NumberList wheel = spin().numbers("freewheel");
  if (spin().getTotalWinCoin() == 0 || SlotModel::getInstance()->getCurrentPayLines() != kBonusLines ||
      wheel.size() < kRows)
    return checkPayLine();
  std::vector<int> ids;
  for (int row = 0; row < kRows; ++row) ids.push_back(static_cast<int>(wheel.at(row)));
  engine::setVisible(part("bonusreel_cover"), false);
  playClip(part("bonusLayer"), timeline(kBonusAni, true));
  sound.playSound("reel_accel", 0);
  betReel_->spinAlone(getBonusBetSlotSpinArray(anyPlace(), ids.front()), kBonusLength, ids, [this, now = step()] {
    stopClip(part("bonusLayer"));
    engine::setVisible(part("bonusLayer"), false);
    sound.stopSound("reel_accel");
    if (now.valid()) checkPayLine();
  });
}

// The bonus reel stops with the sounds of the first reel.
void VodAveri::playReelStopSound(int reel) {
  SlotMachine::playReelStopSound(reel == kBonusReel ? 0 : reel);
}

// 5X and more always; 3X only with the jackpot, 2X only with a seven on the first reel.
bool VodAveri::celebratesBonus() const {
  const long long paid = spin().numbers("freewheel").at(kPayRow);
  if (paid == k2x) return spin().getSymbol(0, kPayRow) == kSeven;
  if (paid == k3x) return spin().getJackpot() != 0;
  return paid >= k5x && paid <= k15x;
}

engine::ActionPtr VodAveri::getSymbolAction(int id, int reel, When when) {
  return reel != kBonusReel || celebratesBonus() ? SlotMachine::getSymbolAction(id, reel, when) : nullptr;
}

// ---- a win ----

bool VodAveri::showPayLine(int pay, bool show) {
  show ? betReel_->runAnimation(kPayRow, When::Paid) : betReel_->stopAnimation(kPayRow);
  return SlotMachine::showPayLine(pay, show);
}

void VodAveri::stopAnimation() {
  SlotMachine::stopAnimation();
  betReel_->stopAllAnimation();
}

void VodAveri::runWinCoinAction(float seconds) {
  displayWinAction();
  SlotMachine::runWinCoinAction(seconds);
}

void VodAveri::displayWinAction() {
  playClip(part("winLayer"), timeline("/main/WinLayer.csb", true));
  for (int reel = 0; reel < kMainReels; ++reel)
    playClip(part(numbered("reel%d_line", reel)), timeline(kReelLine, true));
  if (!celebratesBonus()) return;
  playClip(part("bonusLayer"), timeline(kBonusAni, true));
  playClip(part("bonusreel_line"), timeline(kBonusLine, true));
}

void VodAveri::stopWinAction() {
  for (const char* layer : {"winLayer", "bonusLayer"}) {
    stopClip(part(layer));
    engine::setVisible(part(layer), false);
  }
  for (int reel = 0; reel < kMainReels; ++reel) rewind(numbered("reel%d_line", reel), kReelLine);
  rewind("bonusreel_line", kBonusLine);
}

// The node keeps the look of the timeline's first frame.
void VodAveri::rewind(std::string_view node, const char* file) {
  if (engine::Timeline* first = art.createActionTimeline(file)) {
    part(node)->run(first);
    first->pauseAt(0);
  }
  part(node)->stopActions();
}
