#include "bonus/lucky_vault_info_layer.h"

#include "base/numbers.h"
#include "base/sound_manager.h"
#include "base/spine_wrapper.h"
#include "base/times.h"
#include "model/lucky_vault_data.h"
#include "ui/popups.h"

namespace {
constexpr char kInfoFolder[] = "motion/luckyVault/open_start_popup/";

const char* hintFor(LuckyVaultInfoLayer::Mode mode) {
  if (mode == LuckyVaultInfoLayer::OpenIt) return "No more videos today.";
  return LuckyVaultData::getInstance()->isRemainVault() ? "You're unlocking another vault."
                                                        : "Another vault is ready to open.";
}
}  // namespace

bool LuckyVaultInfoLayer::init(Mode mode, int kind, int index) {
  index_ = index;
  engine::Node *vault = nullptr, *amount = nullptr, *videoAd = nullptr, *start = nullptr, *shine = nullptr,
               *hint = nullptr, *gems = nullptr;
  if (!PopupLayer::init() || !build("popup/bonus/luckyVault/popup/LuckyVaultInfoNode.csb",
                                    {{"spineBg", vault},
                                     {"btnClose", [this] { closePopup(false); }},
                                     {"bmWinToUp", amount},
                                     {"btnAdsOpen", videoAd},
                                     {"btnAdsOpen", [this, index] { watchAd(index); }},
                                     {"btnOpenItNow", [this, index] { watchAd(index); }},
                                     {"btnOpenItNow/bmOpenGem", gems},
                                     {"btnStartUnlock", start},
                                     {"btnStartUnlock", [this, index] { claim(Start, index); }},
                                     {"btnStartUnlock/spineStartBtn", shine},
                                     {"imgAnotherVault", hint}}))
    return false;
  const LuckyVaultData& vaults = *LuckyVaultData::getInstance();
  const std::string folder = kInfoFolder, atlas = folder + "open_start_popup.atlas";
  SpineWrapper::create(folder + "171102_open_start_popup_" + LuckyVaultData::getKindToStringShort(kind) + ".skel",
                       atlas, vault, "start", "loop");
  SpineWrapper::create(folder + "171102_open_start_popup_btn_start.skel", atlas, shine, "animation", 0);
  engine::setText(root()->child("title"), LuckyVaultData::getKindToString3(kind));
  engine::setText(amount,
                  getCurrencyString(static_cast<uint64_t>(std::max<int64_t>(0, vaults.getWinToUpCoin(kind))), "W $"));
  engine::setText(start->child("bmRemainTime"), getTimeString(vaults.getRemainTimeFix(kind)));
  start->setVisible(mode == StartIt);
  const bool video = mode != StartIt && hasVideo();
  videoAd->setVisible(video);
  hint->setVisible(mode == OtherBusy || (mode == OpenIt && !video));
  engine::setText(hint, hintFor(mode));
  if (mode != StartIt) engine::setText(gems, gemPrice(index));
  timers().every("lucky vault", 1, [mode, index, gems, hint](float) {
    engine::setText(hint, hintFor(mode));
    if (mode == OpenIt) engine::setText(gems, gemPrice(index));
  });
  SoundManager::getInstance()->playEffectSound("sounds/vault_show.mp3", false, 1);
  return prepare();
}

void LuckyVaultInfoLayer::claimed(PopupLayer* opened) {
  if (opened) presentPopup(opened, {}, parent());
  LuckyVaultData::getInstance()->setClaim(true);
  closePopup(false);
}
