#pragma once

// The player's three lucky vaults, each opening after a time, or at once for a video ad. Kinds: 1 wood, 2 bronze,
// 3 silver, 4 gold. Main thread.
#include <cstdint>
#include <string>
#include <vector>

#include "base/json.h"
#include "base/singleton.h"
#include "model/field.h"

struct stLuckyVaultBox {
  int kind = 0;                        // 0: empty
  int64_t remain = 0, updateTime = 0;  // seconds left at that moment
  int gem = 0;
  bool open = false;  // being unlocked
  std::string animationName{};

  int64_t remainTime() const;
};

struct stLuckyVaultInfo {  // of one kind
  int64_t winToUp = 0, openTime = 0, openGem = 0;
};

struct stLuckyWinInfo {
  int kind = 0;
  std::string text{};  // "ok", "fail" or "full"
};

class LuckyVaultData : public Singleton<LuckyVaultData> {
 public:
  // `config`: the answer also brings the table of kinds, and the reminder is planned anew. False, and nothing changed:
  // it tells of no vaults.
  bool setLuckyVaultData(jsonw::From value, bool config);

  // Vaults count from 1.
  const std::vector<stLuckyVaultBox>& getLuckyVaultBoxs() const { return boxes_; }
  const stLuckyVaultBox* getLuckyVaultBox(int index) const;
  int getVaultKind(int index) const;  // -1: no such vault
  int64_t getVaultRemainTime(int index) const;
  int getLuckyVaultBoxState(int index) const;  // 0 empty, 1 unlocking, 2 ready to open, 3 waiting
  int getLuckyVaultState() const;              // the same of all together
  bool isRemainVault() const { return getRemmainVaultIndex() > 0; }
  bool isOpenVault() const { return getOpenVaultIndex() > 0; }
  int isOpenItNow() const;           // the last one that is ready; 0 none
  int getRemmainVaultIndex() const;  // the last one unlocking; -1 none
  int getOpenVaultIndex() const;     // the first one whose unlocking was started; -1 none
  int64_t getLuckyVaultOpenNeedGem(int index) const;

  int64_t getRemainTimeFix(int kind) const { return ofKind(kind).openTime; }
  int64_t getWinToUpCoin(int kind) const { return ofKind(kind).winToUp; }
  static std::string getKindToString(int kind);       // "woodVault"
  static std::string getKindToString2(int kind);      // "WoodVault"
  static std::string getKindToString3(int kind);      // "Wood Vault"
  static std::string getKindToStringShort(int kind);  // "wood"

  void setVaultAnimationName(int index, const std::string& name);
  void setCurrentLuckyWinInfo(int kind, const std::string& text) { lastWin_ = {kind, text}; }
  const stLuckyWinInfo& getCurrentLuckyWinInfo() const { return lastWin_; }
  FIELD(bool, claim_, getClaim, setClaim, false);

  // ---- kept for others: the game itself calls none of these ----
  int64_t getOpenGemFix(int kind) const { return ofKind(kind).openGem; }

 private:
  stLuckyVaultInfo ofKind(int kind) const;  // zeros: unknown
  void readKinds(jsonw::From value);
  void planReminder() const;

  std::vector<stLuckyVaultBox> boxes_;
  std::vector<stLuckyVaultInfo> kinds_;
  stLuckyWinInfo lastWin_;
};
