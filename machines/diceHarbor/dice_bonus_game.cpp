// The course of a dice game: sets, throws and the end.
#include "machines/diceHarbor/dice_bonus_game.h"

#include "base/game_setting.h"
#include "base/numbers.h"
#include "engine/core/log.h"
#include "engine/scenefile/scenefile.h"
#include "slot/core/features/await_tap.h"
#include "slot/core/machine/clip.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"

namespace act = engine::act;

namespace {

constexpr char kScheduler[] = "DICE_GAME_SCHEDULER", kUntouched[] = "dice that nobody throws";
// At 4:3 the dice roll over the upper part of the felt, so the words of a result stand below them.
constexpr std::pair<const char*, float> kWordsBelowDice[] = {
    {"gamePopup", -112}, {"gameText", -160}, {"scoreboard/endText", -328}};

}  // namespace

std::unique_ptr<DiceBonusGame> DiceBonusGame::create(engine::Node& table, SlotMachine& machine) {
  std::unique_ptr<DiceBonusGame> game(new DiceBonusGame(table, machine));
  return game->init() ? std::move(game) : nullptr;
}

bool DiceBonusGame::init() {
  if (!physics_.initBox2DWorld(table_)) return false;
  for (Die& die : dice_) {
    die.node = table_.child(die.name);
    if (!die.node) return false;
    die.start = die.node->position();
    physics_.initDiceFixture(*die.node);
    machine_.art.addActionTimelineCache(die.timeline);
  }
  playFaces(1, 5);
  for (const char* sheet : {"/bonusGame/roll_popup/dice_roll", "/bonusGame/dice_score"}) {
    const std::string path = SlotModel::getInstance()->getSearchPath() + sheet;
    machine_.art.addSpriteFramesWithFile(path + ".plist", path + ".png");
  }
  for (const auto& [path, y] : kWordsBelowDice) {
    engine::Node* words = table_.find(path);
    if (words && GameSetting::getInstance()->isScreenHd()) words->setY(y);
  }
  if (auto* button = table_.find<engine::Widget>("rollDice/startBtn"))
    button->onClick([this](engine::Widget*) { onTouchRollButton(); });
  return true;
}

const char* DiceBonusGame::getActionName(uint64_t face) {
  static constexpr const char* kNames[] = {"", "one", "two", "three", "four", "five", "six"};
  return face < std::size(kNames) ? kNames[face] : "";
}

void DiceBonusGame::playFaces(uint64_t red, uint64_t white) {
  const uint64_t faces[] = {red, white};
  for (size_t i = 0; i < dice_.size(); ++i) {
    dice_[i].node->stopActions();
    engine::Timeline* tumble = machine_.art.createActionTimeline(dice_[i].timeline);
    if (!tumble) continue;
    tumble->setSpeed(1.0f / 3);
    dice_[i].node->run(tumble);
    tumble->playRange(getActionName(faces[i]), false);
  }
}

void DiceBonusGame::initGameTable(const Rolls& rolls, uint64_t pot) {
  machine_.sound.playBGMSound("dice_game_bgm");
  gameTable_ = rolls;
  rollIndex_ = 0;
  gameSetNumber_ = 1;
  totalWinCoin_ = 0;
  potCoin_ = pot;
  scoreCellX_ = 10;
  engine::setVisible(table_.child("gameText"), false);
  engine::setText(table_.child("winText"), "0");
  engine::setText(table_.child("potText"), getCurrencyString(pot));
  if (engine::Node* scores = table_.child("diceScore")) scores->removeAllChildren();
  setGameRollSet(getGameSetName());
}

void DiceBonusGame::showTable(bool show) {
  if (show && gameTable_.empty()) return engine::raise(kFinishEvent, totalWinCoin_);
  isTableOpen_ = show;
  if (!show) return table_.run(act::seq({act::fadeOut(0.5f), act::hide()}));
  table_.setOpacity(0);
  table_.run(act::seq({act::show(), act::scaleTo(0.1f, 0.1f), act::fadeIn(0.2f), act::scaleTo(0.1f, 1)}));
}

std::string DiceBonusGame::getGameSetName() {
  static constexpr const char* kFirst[] = {"1st", "2nd", "3rd"};
  const int number = gameSetNumber_++;
  machine_.sound.playSound(numbered("dice_roll_%d", number));
  return number <= 3 ? kFirst[number - 1] : numbered("%dth", number);
}

void DiceBonusGame::setGameRollSet(const std::string& name) {
  engine::setText(table_.find("gameRoll/tryText"), name);
  engine::setVisible(table_.find("scoreboard/betText"), true);
  engine::setVisible(table_.find("scoreboard/endText"), false);
  for (const Die& die : dice_) die.node->setPosition(die.start);
  for (const char* name : {"outLine", "rollDice"}) stopClip(table_.child(name));
  playClip(table_.child("rollDice"), timeline("/bonusGame/DiceRollSignPost.csb", true));
  playClip(table_.child("outLine"), timeline("/bonusGame/DiceOutline.csb", true));
  showInvitation(true);
  whenLeftAlone(machine_, machine_.timers(), kUntouched, {}, [this] { onTouchRollButton(); });
}

void DiceBonusGame::showInvitation(bool show) {
  for (const char* name : {"gameRoll", "rollDice", "outLine"}) engine::setVisible(table_.child(name), show);
}

void DiceBonusGame::onTouchRollButton() {
  if (!isTableOpen_ || isRolling_) return;
  machine_.timers().cancel(kUntouched);
  showInvitation(false);
  const std::vector<uint64_t>& row = gameTable_[rollIndex_++];
  rollDiceAndSetGame({row[0], row[1], row[2]});
}

void DiceBonusGame::rollDiceAndSetGame(Roll roll) {
  engine::notef("DiceBonusGame::onTouchRollButton -> index [%d/%d] red: %s white: %s win: %llu", gameSetNumber_ - 1,
                static_cast<int>(gameTable_.size()), getActionName(roll.red), getActionName(roll.white),
                static_cast<unsigned long long>(roll.win));
  isRolling_ = true;
  table_.run(act::seq({act::call([this, roll] { throwDice(roll); }), act::delay(DicePhysics::kThrowSeconds),
                       act::call([this, roll] { showResult(roll); }), act::delay(2),
                       act::call([this, roll] { endRoll(roll); })}));
}

void DiceBonusGame::throwDice(Roll roll) {
  machine_.timers().every(kScheduler, 0, [this](float) { physics_.update(engine::kStep); });
  machine_.sound.playSound("dice_game_throw");
  playFaces(roll.red, roll.white);
  physics_.throwDice();
}

void DiceBonusGame::showResult(Roll roll) {
  machine_.timers().cancel(kScheduler);
  engine::setVisible(table_.find("scoreboard/betText"), false);
  engine::setVisible(table_.find("scoreboard/endText"), true);
  machine_.sound.playSound("dice_game_eachresult");
  setWinCoin(roll.win);
  setWinPopup(roll);
  setScoreboard(roll);
  setDiceScore(roll);
}

void DiceBonusGame::endRoll(Roll roll) {
  if (rollIndex_ < gameTable_.size() && !roll.isSeven()) {
    setGameRollSet(getGameSetName());
  } else {
    engine::notef("DiceBonusGame::rollDiceAndSetGame -> End of Game");
    machine_.sound.stopAllSound();
    machine_.sound.playSound("dice_game_end");
    showTable(false);
    engine::raise(kFinishEvent, totalWinCoin_);
  }
  isRolling_ = false;
}
