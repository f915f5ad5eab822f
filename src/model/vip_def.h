#pragma once

// The benefits of one VIP class: 10 bronze, 20 silver, 30 gold, 40 platinum, 50 sapphire, 60 ruby, 70 emerald,
// 80 diamond, 90 black diamond, 200 VVIP.
#include <cstdint>
#include <memory>
#include <string>

#include "base/json.h"
#include "model/field.h"

// Type, member, getter, key in the answers, first value.
#define VIP_DEF_NUMBERS(ROW)                                           \
  ROW(int, class_, getClass, "vip_class", 10)                          \
  ROW(int, point_, getPoint, "vip_point", 0)                           \
  ROW(int, coupon1Cnt_, getCoupon1Cnt, "coupon1_cnt", 0)               \
  ROW(int, coupon1Per_, getCoupon1Per, "coupon1_per", 0)               \
  ROW(int, coupon2Cnt_, getCoupon2Cnt, "coupon2_cnt", 0)               \
  ROW(int, coupon2Per_, getCoupon2Per, "coupon2_per", 0)               \
  ROW(int64_t, statusBonus_, getStatusBonus, "status_bonus", 0)        \
  ROW(int64_t, timeBonus_, getTimeBouns, "time_bonus", 0)              \
  ROW(int, friendGift_, getFriendGift, "friend_gift", 0)               \
  ROW(int, dailySpinPercent_, getDailSpinPercent, "dailyspin_per", -1) \
  ROW(int, gemReward_, getGemReward, "gem_reward", 0)                  \
  ROW(int, paymentGem_, getPaymentGem, "payment_gem", 0)

#define KEYED_FIELD(type, member, getter, key, initial) SHOWN(type, member, getter, initial);
#define KEYED_VISIT(type, member, getter, key, initial) visit(key, member);

class VIPDef {
 public:
  // The server's copy has every number as text, the shipped file as a number. Null: no object.
  static std::unique_ptr<VIPDef> create(jsonw::From definition, bool saved);
  bool init(jsonw::From definition, bool saved);

  VIP_DEF_NUMBERS(KEYED_FIELD)
  SHOWN(std::string, name_, getName, {});
  void setStatusBonus(int64_t bonus) { statusBonus_ = bonus; }

  // ---- kept for others: the game itself calls none of these ----
  void setPoint(int point) { point_ = point; }

 protected:
  template <class Visit>
  void eachNumber(Visit visit) {
    VIP_DEF_NUMBERS(KEYED_VISIT)
  }
};

#undef VIP_DEF_NUMBERS
