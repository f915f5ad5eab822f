#pragma once

// What the club has to read: the benefits of all classes, questions and answers, a page of help and an announcement.
#include "engine/widgets/views.h"
#include "vip/club_popup.h"

class VIPBenefitInfoLayer : public ClubPopup {
 public:
  static VIPBenefitInfoLayer* create() { return engine::make<VIPBenefitInfoLayer>(); }
  bool init() override;
  void showPopup(engine::Node* parent, float unused = 0) override;

 private:
  bool addCard(const VIPDef& def, int index, bool own);
  void move(int pages);
  void onScrollViewCallback(engine::Scroll event);
  float range() const { return list_->inner()->size().w - list_->size().w; }

  engine::ListView* list_ = nullptr;
  engine::Button *left_ = nullptr, *right_ = nullptr;
  engine::Size pageSize_;
};

class VIPFaqLayer : public ClubPopup {
 public:
  static VIPFaqLayer* create() { return engine::make<VIPFaqLayer>(); }
  bool init() override;
  void showPopup(engine::Node* parent, float unused = 0) override;

 private:
  void scrollTo(float percent, const char* sound);
  engine::ScrollView* view_ = nullptr;
};

class VIPHelpLayer : public ClubPopup {
 public:
  static VIPHelpLayer* create() { return engine::make<VIPHelpLayer>(); }
  bool init() override;
  void showPopup(engine::Node* parent, float unused = 0) override;
};

// Told the players of October 2016 of the new club, once. It grants nothing itself. Kept for others: the game itself
// makes none.
class VIPNotiLayer : public ClubPopup {
 public:
  static VIPNotiLayer* create() { return engine::make<VIPNotiLayer>(); }
  static bool isEnabled();
  bool init() override;
  int getType() const { return getResult(); }  // 1: closed by the reward button

 private:
  void closeAs(int type);
};
