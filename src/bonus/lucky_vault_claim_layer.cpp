#include "bonus/lucky_vault_claim_layer.h"

#include <utility>

#include "base/json.h"
#include "base/numbers.h"
#include "bonus/catch_up.h"
#include "bonus/lucky_vault_cong_layer.h"
#include "model/ads_zones.h"
#include "model/lucky_vault_data.h"
#include "net/game_web.h"
#include "session/web_request.h"
#include "ui/message_layer.h"
#include "ui/parent_scene.h"

namespace {
constexpr float kClaimPatience = 30;  // seconds
}  // namespace

bool LuckyVaultClaimLayer::prepare() {
  progress_ = ProgressingLayer::over(this);
  if (!progress_) return false;
  on(answer_, [this](engine::Event& e) { onResponseLuckyVaultClaim(e); });
  on(ParentScene::kAdResult, [this](engine::Event& e) {
    if (videoAd_.paidBy(e)) claim(Open, vault_);
  });
  on(ProgressingLayer::kTimeout, [this](engine::Event&) {
    if (std::exchange(asked_, false)) catchUpOnVaults();  // the popup can be closed now, and would miss the answer
  });
  return true;
}

void LuckyVaultClaimLayer::claim(Claim what, int vault) {
  vault_ = vault;
  kind_ = LuckyVaultData::getInstance()->getVaultKind(vault);
  asked_ = true;
  progress_->setVisible(true);
  progress_->setTimeOut(kClaimPatience);
  if (!WebRequest::requestLuckyVAultClaim(what, vault, answer_)) fail();
}

std::string LuckyVaultClaimLayer::gemPrice(int vault) {
  const int64_t gems = LuckyVaultData::getInstance()->getLuckyVaultOpenNeedGem(vault);
  return getCurrencyString(static_cast<uint64_t>(std::max<int64_t>(gems, 0)));
}

void LuckyVaultClaimLayer::watchAd(int vault) {
  constexpr int kReady = 2;  // state of a vault: it opens without one
  if (LuckyVaultData::getInstance()->getLuckyVaultBoxState(vault) == kReady) return claim(Open, vault);
  vault_ = vault;
  videoAd_.start(0, vault);
}

bool LuckyVaultClaimLayer::hasVideo() const {
  const AdsType zone = AdsZones::getAdsType(videoAd_.zone);
  return zone.active || zone.type.empty();
}

void LuckyVaultClaimLayer::onResponseLuckyVaultClaim(engine::Event& event) {
  const auto* answer = event.data<jsonw::Document>();
  asked_ = false;
  if (GameWeb::isHttpError(answer) || !LuckyVaultData::getInstance()->setLuckyVaultData(*answer, false)) return fail();
  progress_->setVisible(false);
  const uint64_t pay = jsonw::GetUInt64(*answer, "paycoin");
  claimed(pay != 0 ? LuckyVaultCongLayer::create(kind_, pay) : nullptr);
}

void LuckyVaultClaimLayer::fail() {
  progress_->setVisible(false);
  catchUpOnVaults();
  showMessage("Fail to check network status.");
}
