#include "bonus/lucky_vault_claim_layer.h"

#include "base/json.h"
#include "base/sound_manager.h"
#include "bonus/lucky_vault_cong_layer.h"
#include "engine/files.h"
#include "model/game_user.h"
#include "model/lucky_vault_data.h"
#include "net/game_web.h"
#include "session/web_request.h"
#include "ui/message_layer.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace {

constexpr char kZone[] = "luckyvault";
constexpr int kProgressZ = 999;
constexpr float kPatience = 30;  // seconds

const PopupLayer* watching = nullptr;  // who started the film that runs; only compared

void say(const char* text) {
  presentPopup(MessageLayer::create(MessageLayer::Ok, text));
}

}  // namespace

bool LuckyVaultClaimLayer::prepare() {
  progress_ = ProgressingLayer::create();
  if (!progress_) return false;
  add(progress_, kProgressZ);
  progress_->setVisible(false);
  on(answer_, [this](engine::Event& e) { onResponseLuckyVaultClaim(e); });
  on("ADS::EVENT::POPUP::RESULT", [this](engine::Event& e) { onResponseAdsLuckyVaultClaim(e); });
  return true;
}

void LuckyVaultClaimLayer::showPopup(engine::Node* parent, float unused) {
  PopupLayer::showPopup(parent, unused);
  SoundManager::getInstance()->playEffectSound("sounds/popup_show.mp3", false, 1);
}

void LuckyVaultClaimLayer::claim(Claim what, int vault) {
  vault_ = vault;
  kind_ = LuckyVaultData::getInstance()->getVaultKind(vault);
  progress_->setVisible(true);
  progress_->setTimeOut(kPatience);
  if (!WebRequest::requestLuckyVAultClaim(what, vault, answer_)) fail();
}

void LuckyVaultClaimLayer::watchAd(int vault) {
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  if (!scene) return;
  vault_ = vault;
  watching = this;
  scene->showAds(kZone, 0, vault);
}

void LuckyVaultClaimLayer::onResponseAdsLuckyVaultClaim(engine::Event& event) {
  const auto* answer = event.data<jsonw::Document>();
  if (watching != this || !answer || jsonw::GetString(*answer, "rewardType") != kZone) return;
  watching = nullptr;
  const int error = jsonw::GetInt(*answer, "errorCode", -1);
  engine::logf("Ad for a lucky vault ended with %d", error);
  if (error == 0) return claim(Open, vault_);
  say(error == 2 ? "You have already received coins for this.\nPlease try after a moment."
                 : "Please try after a moment or contact us.");
}

void LuckyVaultClaimLayer::onResponseLuckyVaultClaim(engine::Event& event) {
  const auto* answer = event.data<jsonw::Document>();
  if (GameWeb::isHttpError(answer) || !LuckyVaultData::getInstance()->setLuckyVaultData(*answer, false)) return fail();
  progress_->setVisible(false);
  const uint64_t pay = jsonw::GetUInt64(*answer, "paycoin"), coins = jsonw::GetUInt64(*answer, "usercoin");
  if (pay != 0 && coins != 0) GameUser::getInstance()->setCoin(coins);
  claimed(pay != 0 ? LuckyVaultCongLayer::create(kind_, pay, coins) : nullptr);
}

void LuckyVaultClaimLayer::fail() {
  progress_->setVisible(false);
  say("Fail to check network status.");
}
