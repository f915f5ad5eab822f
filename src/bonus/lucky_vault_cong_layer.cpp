#include "bonus/lucky_vault_cong_layer.h"

#include "base/game_setting.h"
#include "base/numbers.h"
#include "base/spine_wrapper.h"
#include "base/system_util.h"
#include "engine/anim/action.h"
#include "model/game_user.h"
#include "model/lucky_vault_data.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"

namespace act = engine::act;

namespace {
constexpr char kVault[] = "motion/luckyVault/congratulations/";
constexpr char kBurst[] = "motion/luckyVault/congratulations_coin_eff/";
constexpr float kOpening = 1.5f, kFarewell = 1.5f, kRaysTurn = 30;  // seconds
}  // namespace

bool LuckyVaultCongLayer::init(int kind, uint64_t pay) {
  GameUser::getInstance()->coins().win(prize_, pay);
  engine::Node *amount = nullptr, *vault = nullptr, *treasure = nullptr, *rays = nullptr;
  if (!PopupLayer::init() ||
      !build("popup/bonus/luckyVault/popup/LuckyVaultCongNode.csb", {{"btnClaim", claim_},
                                                                     {"btnClaim", [this] { onClickButtonClaim(); }},
                                                                     {"bmCoin", amount},
                                                                     {"treasure", treasure},
                                                                     {"rays", rays},
                                                                     {"spine", vault},
                                                                     {"spineCoin", burst_}}))
    return false;
  const std::string folder = kVault;
  SpineWrapper::create(folder + "171031_congratulations_" + LuckyVaultData::getKindToStringShort(kind) + ".skel",
                       folder + "congratulations.atlas", vault, "start", "loop");
  engine::setText(amount, getCurrencyString(pay, "C "));
  rays->run(act::forever(act::rotateBy(kRaysTurn, 360)));
  for (engine::Node* later : {static_cast<engine::Node*>(claim_), amount, treasure}) {
    later->setVisible(false);
    later->run(act::seq({act::delay(kOpening), act::show()}));
  }
  return true;
}

void LuckyVaultCongLayer::showPopup(engine::Node* parent, float unused) {
  LuckyVaultPopup::showPopup(parent, unused);
  SystemUtil::getInstance()->cancelLoaclPush();  // the reminder of this vault
}

void LuckyVaultCongLayer::onClickButtonClaim() {
  claim_->setEnabled(false);
  const std::string folder = kBurst, screen = GameSetting::getInstance()->isScreenHd() ? "pad" : "phone";
  SpineWrapper::create(folder + "171031_congratulation_coin_02_" + screen + ".skel",
                       folder + "congratulations_coin_eff.atlas", false, burst_, "animation");
  run(act::seq({act::delay(kFarewell), act::call([this] { closePopup(false); })}));
  Balance::release(prize_);
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->refreshCoin();
  LuckyVaultData::getInstance()->setClaim(true);
}
