/*
 * Runs the VIP lounge: the player's status, the help and point panels, the ways to the shops and
 * the claim of the month's gems. init refuses to build without a VIP record, and the later
 * handlers rely on that. A flag on the current scene marks the lounge as open from showPopup to
 * closePopup and keeps a second one from being made. A claim goes out through WebRequest, and its
 * answer returns by one of two events that share customEventVipGamClaim, which sets the button for
 * what comes next.
 */
#include "vip/vip_home_layer.h"

#include "base/times.h"
#include "engine/anim/action.h"
#include "model/game_user.h"
#include "model/place.h"
#include "net/game_web.h"
#include "session/web_request.h"
#include "ui/lobby_events.h"
#include "ui/message_layer.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"

namespace act = engine::act;

namespace {

ParentScene* scene() {
  return SceneResource::getInstance()->getCurrentScene();
}

bool refused(const jsonw::Document* answer) {
  return GameWeb::isHttpError(answer) || jsonw::GetInt(answer, "rc") < 0;
}

// The reward is marked as used even when the answer holds no amount or there is no scene; only the
// gems' flight to the counter is left out then.
void takeGems(const jsonw::Document* answer) {
  if (VIP* vip = club::record()) vip->setGemRewardUse(1);
  const auto gems = jsonw::amount(answer, "usergem");
  if (gems && scene()) scene()->setGemTopParticleAction(*gems, 0, 1);
}

}  // namespace

bool VIPHomeLayer::init() {
  // Checked before the scene file is built, so a refused lounge costs nothing and create() has
  // nothing to show.
  if (!PopupLayer::init() || !club::record() || (scene() && scene()->getShowVipHomeLayer())) return false;
  const auto vipShop = [this] {
    club::playSound("common_click");
    replaceBy("vipShop", {});
  };
  // Some names appear twice: one entry stores the node in a member, the other sets its click
  // handler. The handlers and the lines below use these members without a check, so a failed build
  // has to end init.
  if (!build("vip/HomeLayer.csb", {{"closeBtn", [this] { closePopup(false); }},
                                   {"faqBtn", [this] { openAbove("vipFaq"); }},
                                   {"benefitBtn", [this] { openAbove("vipBenefits"); }},
                                   {"helpBtn", helpBtn_},
                                   {"helpBtn", [this] { onClickHelpButton(); }},
                                   {"btnHelpClose", btnHelpClose_},
                                   {"btnHelpClose", [this] { onClickHelpButton(); }},
                                   {"helpLayer", helpLayer_},
                                   {"vipPointLayer", vipPointLayer_},
                                   {"vipPointLayer/btnClose", [this] { vipPointLayer_->setVisible(false); }},
                                   {"btnGetMore", [this] { onClickShopButton(); }},
                                   {"btnVipShop", vipShop},
                                   {"couponPageView", couponPageView_}}))
    return false;
  showHelp(false);
  vipPointLayer_->setVisible(false);
  on(LobbyEvents::kGemsClaimed, [this](engine::Event& event) { customEventVipGamClaim(event); });
  on(WebRequest::kGemClaimAnswer, [this](engine::Event& event) { onGemClaimAnswer(event); });
  return initCouponVipLayer() && initMyStatus() && initMyGemLayer();
}

void VIPHomeLayer::showPopup(engine::Node* parent, float) {
  if (scene()) scene()->setShowVipHomeLayer(true);
  PopupLayer::showPopup(parent);
  standOn("vip_bg");
  club::playSound("common_popup");
}

// The flag goes first: closing lets the lobby show its next notice, which may be a lounge again.
void VIPHomeLayer::closePopup(bool force) {
  if (scene()) scene()->setShowVipHomeLayer(false);
  PopupLayer::closePopup(force);
}

int64_t VIPHomeLayer::getRemainTime(int64_t time, int64_t flag) {
  return flag == 0 ? 0 : std::max<int64_t>(0, time == 0 ? getTimeSec() : time);
}

void VIPHomeLayer::onClickHelpButton() {
  club::playSound("common_click");
  showHelp(!helpLayer_->visible());
}

void VIPHomeLayer::showHelp(bool on) {
  helpLayer_->setVisible(on);
  btnHelpClose_->setVisible(on);
  helpBtn_->setVisible(!on);
}

void VIPHomeLayer::onClickPointInfoButton() {
  const VIP& vip = *club::record();
  const std::pair<const char*, int> lines[] = {{"txtLastMonth", vip.getVipPointM2()},
                                               {"txtPreviousMonth", vip.getVipPointM1()},
                                               {"txtThisMonth", vip.getVipPointM0()},
                                               {"txtTotalPoint", vip.getPoint()}};
  bool complete = true;
  for (const auto& [name, points] : lines) {
    // The loop does not stop at a missing label: the others are still filled, but the panel opens
    // only when all four exist.
    complete &= vipPointLayer_->child(name) != nullptr;
    engine::setText(vipPointLayer_->child(name), club::amountText(points));
  }
  vipPointLayer_->setVisible(complete);
}

void VIPHomeLayer::onClickShopButton() {
  club::playSound("common_click");
  goToCoinShop();
}

void VIPHomeLayer::openAbove(const char* popup) {
  club::playSound("common_click");
  openPopup(popup);
}

// Shows the one caption that matches and hides the rest. A false result means that a caption node
// is missing, and the gem layer then fails to build.
bool VIPHomeLayer::showCaption(engine::Node* button, std::string_view caption) {
  for (const char* name : {"claim_now", "close", "shop", "use_now"}) {
    if (!button->child(name)) return false;
    button->child(name)->setVisible(name == caption);
  }
  return true;
}

// ---- The month's gems

bool VIPHomeLayer::initMyGemLayer() {
  engine::Label* amount = nullptr;
  if (!findNodes(root(), "VIP lounge",
                 {{"gemLayer/gem_no", noGems_},
                  {"gemLayer/gemNode", gems_},
                  {"gemLayer/gemNode/txtGemCnt", amount},
                  {"gemLayer/btnVip", gemButton_}}) ||
      !showCaption(gemButton_, "claim_now"))
    return false;
  const VIP& vip = *club::record();
  amount->setText(club::amountText(vip.getGemReward()));
  gemButton_->onClick([this](engine::Widget*) { claimGems(); });
  // Nothing to claim, or claimed already: the button starts out as a way to the shop.
  if (vip.getGemReward() < 1 || vip.getGemRewardUse() != 0) showNoGems();
  return true;
}

void VIPHomeLayer::showNoGems() {
  noGems_->setVisible(true);
  gems_->setVisible(false);
  showCaption(gemButton_, "shop");
  gemButton_->onClick([this](engine::Widget*) { onClickShopButton(); });
}

void VIPHomeLayer::claimGems() {
  club::playSound("common_click");
  // A request that went out disables the button, so a second tap cannot send another;
  // customEventVipGamClaim enables it again. If none was sent, the button stays ready.
  gemButton_->setEnabled(!WebRequest::requestGemClaim());
}

// Outside the lobby nobody else counts the gems or tells of a failure.
void VIPHomeLayer::onGemClaimAnswer(engine::Event& event) {
  const auto* answer = event.data<jsonw::Document>();
  if (GameUser::getInstance()->getPlace() == Place::Lobby) return;
  // The button is settled first, for success and failure alike. After that an accepted answer has
  // its gems counted here, and a refused one that names a user ends without a message.
  customEventVipGamClaim(event);
  if (!refused(answer)) return takeGems(answer);
  if (!jsonw::GetString(answer, "userid").empty()) return;
  WebRequest::requestUserInfo();  // the server may have paid all the same
  presentPopup(MessageLayer::create(MessageLayer::Ok, "Gem collection failed.\nPlease try again later."));
}

void VIPHomeLayer::customEventVipGamClaim(engine::Event& event) {
  constexpr float kFlight = 2;  // seconds
  const auto* answer = event.data<jsonw::Document>();
  // Three outcomes follow. An accepted claim turns the button into the shop's. A refusal with
  // reward_use set does the same, but counts the gems here. A plain refusal just gives the button
  // back for another try.
  const bool paidBefore = refused(answer) && jsonw::GetInt(answer, "reward_use") != 0;  // and that answer was lost
  if (paidBefore) takeGems(answer);
  if (!paidBefore && refused(answer)) return gemButton_->setEnabled(true);
  showNoGems();  // the button leads to the shop now, and a second tap still means the gems
  gemButton_->run(act::seq({act::delay(kFlight), act::call([this] { gemButton_->setEnabled(true); })}));
}
