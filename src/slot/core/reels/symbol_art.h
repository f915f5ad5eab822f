#pragma once

// The pictures and movements of a machine's symbols: loads them into the shared caches and takes out exactly those when
// the machine goes. Names of sheets and timelines are relative to the machine's folder.
#include <map>
#include <string>
#include <vector>

#include "engine/anim/action.h"
#include "engine/gfx/picture.h"
#include "engine/scenefile/scenefile.h"
#include "slot/core/machine/machine_spec.h"

class SlotMachine;

// A winner's light: from bright to half and back. It never vanishes.
engine::ActionPtr blinkOnce(float seconds);

class SymbolArt {
 public:
  static constexpr int kBlurred = 10000;  // added to an id: its blurred picture

  explicit SymbolArt(SlotMachine& machine) : machine_(machine) {}

  bool init();  // the model's symbols, then the record's icons and blurred strips

  // These take out again what was loaded here.
  void release();  // all of it
  void removeAnimation();
  void removeSpriteFrame();
  void removeActionTimeline();

  // The movement that the record, or the base, gives a symbol. Null: it rests.
  engine::ActionPtr action(int id, When when);
  // Plays the sound of the row that moves a landing symbol; true when that row has one of its own.
  bool landingSound(int id, int reel);
  Move move(int id, When when) const;          // the kind of `action`
  engine::SpriteFrame* blurred(int id) const;  // null: it has no such picture
  bool landsAlways(int id) const;              // without asking the machine whether it may

  // `delay`: seconds a frame; 0: a second for all; from 60 on sixtieths of a second for all.
  bool addSymbolAnimation(engine::Animation* animation, const std::string& name);
  bool addSymbolAnimation(engine::SpriteFrame* frame, const std::string& name);  // a still one
  bool addSymbolAnimation(std::vector<engine::RefPtr<engine::SpriteFrame>> frames, const std::string& name, float delay,
                          bool repeatFirst);
  bool addSymbolAnimation(const std::string& sheet, const std::string& name, float delay, bool repeatFirst);
  bool addSymbolsAnimationPlist(const std::string& sheet, const std::string& match, const std::string& name,
                                float delay, bool repeatFirst);
  bool addSlotSymbols(const std::string& sheet, const std::map<int, std::string>& symbols, float delay, bool firstLast);
  bool initSlotBlurSymbols(const std::vector<std::string>& names, const std::string& sheet, int baseId);
  // Kept as long as the machine. The picture lies beside the sheet unless it is named.
  bool addSpriteFramesWithFile(const std::string& plist, const std::string& texture = "");
  bool addSpriteFrameWithFileAndLocalCache(const std::string& sheet,
                                           std::map<std::string, engine::RefPtr<engine::SpriteFrame>>& out);
  bool addActionTimelineCache(const std::string& file);  // dropped with the machine
  engine::Timeline* createActionTimeline(const std::string& file) const;

  void setAnimationRate(float rate);  // seconds a frame, for symbols of one picture
  void setAnimationRate(const std::string& name, float rate);
  void setAnimationDelayPerUnit(const std::string& name, float seconds);  // one run lasts so long

 private:
  bool initSlotSymbols();
  bool initBlur();
  bool addSheet(const std::string& sheet, std::vector<std::string>& names);
  bool addSymbols(const std::map<int, std::string>& symbols, const std::vector<std::string>& names, float delay,
                  bool firstLast);
  const SymbolMove* moveOf(int id, When when) const;

  SlotMachine& machine_;
  std::map<int, engine::RefPtr<engine::SpriteFrame>> blurred_;
  std::vector<std::string> animations_, sheets_, timelines_;
  std::vector<engine::RefPtr<engine::SpriteFrame>> kept_;
};
