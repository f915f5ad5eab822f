#include "slot/core/popups/common_win_layer.h"

#include "engine/anim/action.h"
#include "model/ads_zones.h"
#include "model/lucky_vault_data.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/popups/shared_win.h"
#include "ui/node_list.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"

namespace {
constexpr float kBeside = 154;  // two buttons stand so far from the middle
}  // namespace

CommonWinLayer* CommonWinLayer::create(SlotMachine* machine, const std::string& sceneFile) {
  return engine::make<CommonWinLayer>(machine, sceneFile);
}

bool CommonWinLayer::init(SlotMachine* machine, const std::string& sceneFile) {
  machine_ = machine;
  engine::Node* holder = createParent(sceneFile.empty() ? "common/popup/BigWinLayer.csb" : sceneFile);
  if (!machine || !holder) return false;
  if (!findNodes(holder, "CommonWinLayer",
                 {{"coinText", coins_},
                  {"mulText", multiplier_},
                  {"closeBtn", close_},
                  {"shareBtn", share_},
                  {"collectBtn", collect_},
                  {"AdsBtn", ad_}}))
    return false;
  for (engine::Node* node : std::initializer_list<engine::Node*>{coins_, multiplier_, close_, share_, collect_, ad_})
    node->setVisible(false);
  holder->add(this);
  ad_->onClick([this](engine::Widget*) { onClickAdstBtn(); });
  on(ParentScene::kAdResult, [this](engine::Event& event) { onCallbackAdsResult(event); });
  return true;
}

void CommonWinLayer::runWinUI() {
  playShow(getParent());
  countWin({coins_, multiplier_, close_, collect_}, machine_->getBigWinPay());
}

std::string CommonWinLayer::getWinSkeleton(int kind) {
  static constexpr const char* kTitles[] = {"Big_Win", "Mega_Win", "Incredible", "Great_Win", "Lucky_Win"};
  return kind >= 1 && kind <= 5 ? std::string("common/popup/common_popup_") + kTitles[kind - 1] + ".skel" : "";
}

void CommonWinLayer::runWinSpine(std::string skeleton, std::string atlas) {
  static constexpr const char* kWords[] = {"", "word_bigwin", "word_megawin", "word_incredible"};
  const int kind = machine_->getKindOfWin();
  showAdOffer(kind == 1 && AdsZones::isAdsActive(offer_.zone) && !SlotModel::getInstance()->inSeries());
  dressHolder(getParent());
  if (skeleton.empty() && kind >= 1 && kind <= 3 && showMachineWord(getParent(), kWords[kind])) return;
  playSpine(skeleton.empty() ? getWinSkeleton(kind) : skeleton, atlas.empty() ? kTitleAtlas : atlas);
}

void CommonWinLayer::showAdOffer(bool on) {
  ad_->setVisible(false);
  ad_->setX(kBeside);
  collect_->setX(on ? -kBeside : 0);
  if (!on) return;
  const auto coins = static_cast<int64_t>(machine_->getCurrentTotalWinCoin());
  engine::setText(ad_->child("Text"), "x" + AdsZones::getAdsBigWinMultiple(offer_.zone, coins));
  comeIn(ad_);
}

void CommonWinLayer::runLuckySpine(std::string skeleton, std::string atlas) {
  const LuckyVaultData& vaults = *LuckyVaultData::getInstance();
  const stLuckyWinInfo& win = vaults.getCurrentLuckyWinInfo();
  collect_->setX(0);
  if (skeleton.empty()) skeleton = getWinSkeleton(machine_->getKindOfWin());
  std::string number = "1", skin;
  if (win.text == "ok") {
    skin = LuckyVaultData::getKindToStringShort(win.kind);
    if (SceneResource::getInstance()->getCurrentScene() &&
        (vaults.getOpenVaultIndex() >= 0 || vaults.getRemmainVaultIndex() >= 0 ||
         machine_->getSlotScene()->isLuckyVaultIconVisible()))
      number = "2";
  } else if (win.text == "full") {
    skeleton = "common/popup/common_popup_Lucky_Win_02.skel";
    number = "2";
    skin = "full_vault";
  }
  SpineWrapper* title = playSpine(skeleton, atlas.empty() ? kTitleAtlas : atlas, "start_" + number, "loop_" + number);
  if (title && !skin.empty()) title->setSkin(skin);
}

void CommonWinLayer::onClickAdstBtn() {
  offer_.start(machine_->getCurrentTotalWinCoin());
}

void CommonWinLayer::onCallbackAdsResult(engine::Event& event) {
  offer_.ended(
      event, [this] { machine_->popups.stopBigwinLayer(); },
      [machine = engine::Weak<SlotMachine>(machine_)] {
        if (machine) machine->popups.closeAdsAfterBigwinLayer();
      });
}
