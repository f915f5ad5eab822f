#include "machines/lemonSquare/bonus_layer.h"

#include <algorithm>

#include "engine/app/dissolve.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "engine/gfx/picture.h"
#include "slot/core/machine/clip.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "ui/number_action.h"

namespace act = engine::act;

namespace {

constexpr int kJackpot = -1, kRespin = -2;  // values; all others are multipliers
constexpr int kBlankSymbol = 1025, kJackpotSymbol = 1026, kRespinSymbol = 1028, kMultiplierSymbols = 2048;
constexpr int kMultipliers[] = {10, 20, 30, 40, 50, 60, 70, 100, 200, 300, 400, 500, 1000, 2000};
constexpr int kStripless = 60;
constexpr int kTopValues[] = {100, 300, 500, 1000, 2000};  // by reel

constexpr int kRows = 3;
constexpr int kSpinLength = 51;               // symbols; the last three come to rest in the window
constexpr int kFirstKept = 48, kLanded = 49;  // tags
constexpr int kFirstBlurred = 4, kLastBlurred = 37;
constexpr float kStagger = 0.125f, kSlide = 0.3f;  // seconds from reel to reel; of the opening and closing move

int symbolOf(int value) {
  return value == kJackpot ? kJackpotSymbol : value == kRespin ? kRespinSymbol : kMultiplierSymbols + value;
}

// Empty when there is no such picture.
engine::Sprite* spriteOf(int id) {
  engine::Sprite* sprite = engine::Sprite::create();
  engine::SpriteFrame* frame = engine::frames().get(SlotModel::getInstance()->getSymbolName(id));
  if (!frame) engine::logf("The bonus reels have no picture of symbol %d", id);
  sprite->setFrame(frame);
  return sprite;
}

void addCentred(engine::Node& parent, engine::Node* child) {
  if (!child) return;
  child->setPosition({parent.size().w / 2, parent.size().h / 2});
  parent.add(child);
}

engine::Node* totalLabel(long long total) {
  engine::Node* label = engine::BitmapText::create(std::to_string(total),
                                                   SlotModel::getInstance()->getSearchPath() + "/font/bonus_num.fnt");
  if (label) label->setScale(0.6f, 0.7f);
  return label;
}

void dropPassedSymbols(engine::Node& container) {
  for (const auto& symbol : std::vector(container.children()))
    if (symbol->tag() < kFirstKept || symbol->tag() >= kSpinLength) symbol->removeFromParent();
}

}  // namespace

DirazirBonusLayer::DirazirBonusLayer(SlotMachine& machine)
    : machine_(machine),
      reelStrips_{{{10, 100, 50, 30, kRespin, 50, 100, 20, kRespin, 40},
                   {30, 300, 100, 30, kRespin, 100, 300, 40, kRespin, 50},
                   {300, 500, 70, 100, kRespin, 200, 500, 50, kRespin, 100},
                   {100, 1000, 300, 500, kRespin, 300, 1000, 200, kRespin, 400},
                   {200, 2000, 500, 400, kRespin, 300, 1000, 400, kJackpot, 300}}} {}

bool DirazirBonusLayer::init() {
  bonusNode_ = machine_.part("bonusLayer");
  SlotModel& model = *SlotModel::getInstance();
  if (!machine_.art.addSpriteFramesWithFile(model.getSearchPath() + "/icon/BNIconBlur.plist")) return false;
  const auto load = [&](int id, const std::string& sheet, const std::string& name) {
    machine_.art.addSlotSymbols("icon/BNIconBonus" + sheet, {{id, name}}, 0.05f, false);
    if (id != kBlankSymbol) model.setSymbolName(id + SymbolArt::kBlurred, "blur_" + name + ".png");
  };
  load(kBlankSymbol, "Blank", "bonus_blank");
  load(kJackpotSymbol, "Jackpot", "bonus_jackpot");
  load(kRespinSymbol, "Respin", "bonus_respin");
  for (const int times : kMultipliers) load(symbolOf(times), numbered("%dx", times), numbered("bonus_%dx", times));
  return true;
}

void DirazirBonusLayer::displayBonusGame(StepChain& chain, const std::vector<int>& values, int lastBonusReel) {
  const float staggered = static_cast<float>(lastBonusReel) * kStagger;
  chain
      .call([this, values, lastBonusReel] {
        open(lastBonusReel);
        writeTotals(values);
      })
      .wait(staggered + 2);
  for (int i = 0; i < std::ssize(values); ++i) {
    const int reel = i % (lastBonusReel + 1), value = values[i];
    if (reel == 0 && i > 0) chain.until([this](Done done) { respinToDirazir(done); });
    chain.until([this, reel, value](Done done) { spinToDirazir(reel, value, done); })
        .call([this, reel, value] { playSymbolWinAni(reel, value); })
        .wait(0.5f)
        .until([this, reel, value](Done done) {
          value == kRespin ? playRespinWinAni(reel, done) : playCoinWinAni(value, done);
        });
  }
  chain.call([this] { lastToDirazir(); }).wait(staggered + 1).call([this] { closeBonusLayer(); });
}

// Forced: while its prize is held back, a hurried spin would pass for one without a win and stay silent.
void DirazirBonusLayer::play(const std::string& name) {
  machine_.sound.play({.name = name, .forced = true});
}

engine::ActionPtr DirazirBonusLayer::playing(std::string name) {
  return act::call([this, name = std::move(name)] { play(name); });
}

engine::Node* DirazirBonusLayer::addSymbol(const Reel& reel, int id, float place, int tag) {
  engine::Sprite* sprite = spriteOf(id);
  sprite->setPosition({reel.cell.w / 2, (place + 0.5f) * reel.cell.h});
  sprite->setTag(tag);
  reel.container->add(sprite);
  return sprite;
}

// ---- opening ----

void DirazirBonusLayer::open(int lastBonusReel) {
  engine::dissolve();
  lastBonusReel_ = lastBonusReel;
  totalPoint_ = 0;
  respinCount_ = 0;
  initReels();
  for (const char* name : {"progressive", "respin_ani", "point", "respin", "respin_bg"}) child(name)->setVisible(true);
  child("title")->setVisible(false);
  play("bonus_intro");
  reverseToStart();
  bonusNode_->setVisible(true);
}

// Each window shows what the machine's reel does; the head of its strip waits below.
void DirazirBonusLayer::initReels() {
  const SlotSpinData& spin = machine_.spin();
  for (int i = 0; i < kReels; ++i) {
    engine::setVisible(child(numbered("dark%d", i)), i > lastBonusReel_);
    engine::setVisible(child(numbered("free%d", i)), spin.isFreeSpin());
    engine::Node* window = child(numbered("reel%d", i));
    Reel& reel = reels_.emplace_back();
    reel.container = engine::Node::create();
    reel.container->setVisible(window != nullptr);
    (window ? window : bonusNode_)->add(reel.container);
    if (window) reel.cell = {window->size().w, window->size().h / kRows};
    for (int j = 0; j < 2 * kRows; ++j)
      addSymbol(reel, j < kRows ? spin.getSymbol(i, j) : symbolOf(reelStrips_[i][j - kRows]), kRows - 1 - j,
                kSpinLength + kRows - 1 - j);
  }
}

void DirazirBonusLayer::reverseToStart() {
  for (int i = 0; i <= lastBonusReel_; ++i)
    reels_[i].container->run(act::seq({act::delay(i * kStagger), act::moveTo(kSlide, {0, kRows * reels_[i].cell.h})}));
}

// On the machine's own symbols, where the player finds them when the fountain has closed.
void DirazirBonusLayer::writeTotals(const std::vector<int>& values) {
  const SlotSpinData& spin = machine_.spin();
  for (int reel = 0; reel <= lastBonusReel_; ++reel) {
    long long total = 0;
    for (size_t k = reel; k < values.size(); k += lastBonusReel_ + 1) total += std::max(values[k], 0);
    bool written = false;
    for (int row = 0; row < kRows; ++row) {
      engine::Node* symbol = machine_.symbolNode(row * kReels + reel);
      if (!symbol || spin.getSymbol(reel, row) != kBonusSymbol) continue;
      if (std::exchange(written, true))
        addCentred(*symbol, spriteOf(kBonusSymbol));
      else if (reel == kReels - 1 && spin.getJackpot() >= 1)
        addCentred(*symbol, spriteOf(kJackpotSymbol));
      else
        addCentred(*symbol, totalLabel(total));
    }
  }
}

// ---- one spin ----

// 60 is on no strip: it takes some entry's place, for good.
int DirazirBonusLayer::landingIndex(int reel, int value) {
  Strip& strip = reelStrips_[reel];
  if (value == kStripless && strip[0] != value) {
    const int index = engine::rng().range(0, kStripLength - 1);
    strip[index] = value;
    return index;
  }
  const auto found = std::ranges::find(strip, value);
  if (found != strip.end()) return static_cast<int>(found - strip.begin());
  engine::logf("Bonus reel %d has no place for %d", reel, value);
  return 0;
}

void DirazirBonusLayer::spinToDirazir(int number, int value, Done stopped) {
  Reel& reel = reels_[number];
  dropPassedSymbols(*reel.container);
  const int index = landingIndex(number, value), foot = kSpinLength * reel.spins++;
  for (int i = 0; i < kSpinLength; ++i) {
    const int id = symbolOf(reelStrips_[number][(index + 1 + i) % kStripLength]);
    const bool blurred = i >= kFirstBlurred && i <= kLastBlurred;
    engine::Node* symbol = addSymbol(reel, blurred ? id + SymbolArt::kBlurred : id, foot + i, i);
    if (i == kLanded) reel.landed = symbol;
  }
  const std::string start =
      number == 2 || number == 3 ? "bonus_slot_spin3_4" : numbered("bonus_slot_spin%d", number + 1);
  const std::string fall = numbered("bonus_reel_spin%d", number + 1);
  const char* win = value == kRespin              ? "bonus_win_respin"
                    : value == kTopValues[number] ? "bonus_win_big"
                                                  : "bonus_win_normal";
  const float h = reel.cell.h;
  reel.container->run(act::seq({
      act::delay(number * kStagger),
      playing(start),
      act::moveBy(0.1f, {0, 15}),
      act::moveBy(0.2f, {0, 15}),
      act::delay(0.1f),
      playing(fall),
      act::moveBy(2, {0, -44 * h}),
      act::moveBy(1, {0, -5 * h}),
      act::moveBy(1, {0, -(2 * h + 30)}),
      act::call([this, fall] { machine_.sound.stopSound(fall); }),
      act::delay(0.1f),
      playing("bonus_reel_stop"),
      act::delay(0.5f),
      playing(win),
      act::call(std::move(stopped)),
  }));
}

void DirazirBonusLayer::playSymbolWinAni(int reel, int value) {
  if (engine::Node* coins = child(numbered("coin%d", reel)); coins && value >= 0)
    playClip(coins, timeline("/effect/bonusCoin/bonusCoin.csb"), [coins] {
      coins->setVisible(false);
      coins->stopActions();
    });
  reels_[reel].landed->run(act::seq({act::scaleTo(0.1f, 0.8f), act::scaleTo(0.25f, 1.1f), act::scaleTo(0.15f, 1)}));
}

void DirazirBonusLayer::playCoinWinAni(int value, Done counted) {
  const uint64_t before = totalPoint_;
  totalPoint_ += std::max(value, 0);
  child("point")->run(act::seq({act::delay(0.5f), playing("bonus_win1"),
                                NumberAction::create(before, totalPoint_, value > 70 ? 0.4f : 0.3f),
                                act::call([this] { machine_.sound.stopSound("bonus_win1"); }), playing("bonus_win2"),
                                act::delay(1), act::call(std::move(counted))}));
}

void DirazirBonusLayer::playRespinWinAni(int reel, Done arrived) {
  const std::string count = std::to_string(++respinCount_);
  engine::Sprite* symbol = spriteOf(kRespinSymbol);
  symbol->setName("respin_flight");
  symbol->setPosition({reel * 174.0f - 348, -100});
  bonusNode_->add(symbol);
  play("bonus_respin_count");
  symbol->run(act::seq({act::together({act::fadeTo(0.5f, 200), act::moveTo(0.5f, {454, 98}), act::scaleTo(0.5f, 0.5f)}),
                        act::call([this, count] { engine::setText(child("respin"), count); }), act::delay(0.5f),
                        act::call(std::move(arrived)), act::remove()}));
}

// The counter only shows: the rounds follow the list.
void DirazirBonusLayer::respinToDirazir(Done shown) {
  engine::setText(child("respin"), std::to_string(--respinCount_));
  play("bonus_respin_popup");
  bonusNode_->stopActions();
  playClip(bonusNode_, timeline("/popup/respin/Respin.csb"), std::move(shown));
}

// ---- closing ----

// The spin's own symbols come back from above.
void DirazirBonusLayer::lastToDirazir() {
  play("bonus_outro");
  for (int i = 0; i <= lastBonusReel_; ++i) {
    const Reel& reel = reels_[i];
    dropPassedSymbols(*reel.container);
    for (int row = 0; row < kRows; ++row)
      addSymbol(reel, machine_.spin().getSymbol(i, row), kSpinLength * reel.spins + kRows - 1 - row, -1);
    reel.container->run(act::seq({act::delay(i * kStagger), act::moveBy(kSlide, {0, -kRows * reel.cell.h})}));
  }
}

void DirazirBonusLayer::closeBonusLayer() {
  if (bonusNode_->visible()) engine::dissolve();
  bonusNode_->setVisible(false);
  bonusNode_->stopActions();
  for (const char* name : {"point", "respin"}) engine::setText(child(name), "0");
  for (const Reel& reel : std::exchange(reels_, {})) reel.container->removeFromParent();
}
