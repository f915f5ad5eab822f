#pragma once

// The club's news: new coupons, a class that has come, and one that will come or go. None is made without a VIP record.
#include "model/balance.h"
#include "vip/club_popup.h"

class VIPNewCouponLayer : public ClubPopup {
 public:
  static VIPNewCouponLayer* create() { return engine::make<VIPNewCouponLayer>(); }
  bool init() override;

 private:
  void initCouponLayer(engine::Node* block, club::Coupon::Kind kind);
};

enum class VipGradeUpLayerType : int { Platinum = 0, Gold = 1, Silver = 2, FirstSilver = 3 };

// In the lobby, for a class that the server has issued. The balance holds its bonus already.
class VIPGradeUpLayer : public ClubPopup {
 public:
  static VIPGradeUpLayer* create(VipGradeUpLayerType type) { return engine::make<VIPGradeUpLayer>(type); }
  bool init(VipGradeUpLayerType type);
  void showPopup(engine::Node* parent, float unused = 0) override;
  void closePopup(bool force = false) override;

 private:
  bool initGrade(engine::Node* panel, VipGradeUpLayerType type);
  bool initGradePlatinum(engine::Node* panel);

  uint64_t bonus_ = 0;
  Balance::Held held_;  // the bonus, until the notice is closed
};

enum class VipGradeChangeLayerType : int { Congratulation = 0, DropWarning = 1 };

// What the first of next month will bring.
class VIPGradeChangeLayer : public ClubPopup {
 public:
  static VIPGradeChangeLayer* create(VipGradeChangeLayerType type) { return engine::make<VIPGradeChangeLayer>(type); }
  bool init(VipGradeChangeLayerType type);
  void showPopup(engine::Node* parent, float unused = 0) override;
};

// After a purchase that has raised the class. The store has held the bonus back from the counter, and this adds it.
class VIPCongLayer : public ClubPopup {
 public:
  static VIPCongLayer* create() { return engine::make<VIPCongLayer>(); }
  bool init() override;

 private:
  void onTouchCloseCallback();

  Balance::Held held_;  // the class's bonus
};
