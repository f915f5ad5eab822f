#pragma once

// The pick of gift boxes. The server has decided which symbols turn wild; whichever box is touched shows the highest
// that is still owed.
#include <vector>

#include "engine/widgets/widgets.h"
#include "slot/core/features/step_chain.h"

class ZezireveVeDirereBonus {
 public:
  // `wildCollector`: the machine's mask of wild symbols, to which each pick adds its own.
  ZezireveVeDirereBonus(SlotMachine& machine, int& wildCollector) : machine_(machine), wildCollector_(wildCollector) {}

  bool init(engine::Node* parentLayer);
  // `formation`: the milestone. `mask`: all that is wild after this spin; with nothing new it is closed at once.
  void open(int formation, int mask, Done closed);

 private:
  struct Box {
    engine::Node* node;
    engine::Widget* button;
    bool shut() const { return node->visible() && button->visible(); }
  };
  void setBoxFormation(int formation);
  void setBonusTitle(const char* panel);
  void showResult(int id);
  void awaitPick();
  void onTouchBoxButton(const Box& box, engine::Touch touch);
  int getCurrTransWild() const;  // 0: nothing is owed
  void openBox(const Box& box, int id);
  void nextBox(int id);
  void closeBonus();
  void reset();
  void play(const char* sound);

  SlotMachine& machine_;
  int& wildCollector_;
  engine::Node *parentLayer_ = nullptr, *title_ = nullptr;
  engine::Node* waiting_ = nullptr;  // there while a touch may open a box
  std::vector<Box> boxes_;
  int mask_ = 0;
  Done closed_;
};
