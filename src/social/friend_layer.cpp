// The popup's frame and tabs.
#include "social/friend_layer.h"

#include "base/config.h"
#include "base/game_setting.h"
#include "base/strings.h"
#include "engine/widgets/widgets.h"
#include "session/facebook/fb_api.h"
#include "session/facebook/friend_manager.h"
#include "session/web_request.h"
#include "social/guest_layer.h"

namespace {

constexpr float kRowHeight = 100;

bool mayReadFriends() {
  return FBApi::getInstance()->hasFacebookPermission(FBApi::kUserFriends);
}

}  // namespace

bool FriendLayer::init() {
  if (!PopupLayer::init() || !initRootLayer()) return false;
  facebook_ = GameSetting::getInstance()->isFacebookUser();
  if (facebook_) {
    FriendManager::getInstance()->clearFriendView();
    if (!initSendLayer() || !initInviteLayer() || !initMeLayer()) return false;
    listen();
  } else if (!initGuestLayer()) {
    return false;
  }
  showSendLayer();
  setOnEnter([this] {
    if (facebook_ && !mayReadFriends()) FBApi::getInstance()->requestUserFriendsPermission();
  });
  return true;
}

bool FriendLayer::initRootLayer() {
  return build("popup/friends/FriendLayer.csb", {{"closeBtn", [this] { onTouchCloseBtn(); }},
                                                 {"sendTabBtn", tabButtons_[Tab::Send]},
                                                 {"sendTabBtn", [this] { showSendLayer(); }},
                                                 {"inviteTabBtn", tabButtons_[Tab::Invite]},
                                                 {"inviteTabBtn", [this] { onTouchInviteTabBtn(); }},
                                                 {"meTabBtn", tabButtons_[Tab::AddMe]},
                                                 {"meTabBtn", [this] { onTouchMeTabBtn(); }},
                                                 {"sendLayer", layers_[Tab::Send]},
                                                 {"inviteLayer", layers_[Tab::Invite]},
                                                 {"meLayer", layers_[Tab::AddMe]}});
}

template <class Table>
engine::RefPtr<Table> FriendLayer::addTable(Tab tab, const char* view, const char* cellFile,
                                            const FBUser::List& users) {
  engine::Node* area = layers_[tab]->child(view);
  const engine::RefPtr<Table> table = area ? engine::makeOwned<Table>(cellFile, area->size(), tab) : nullptr;
  if (!table) return nullptr;
  table->setCellSize({area->size().w, kRowHeight});
  table->addButtonTouchEventListener([this](engine::Widget* control, engine::Touch phase) {
    if (phase == engine::Touch::Ended) onTouchCell(control);
  });
  table->setData(users);
  area->add(table->getTableView());
  return table;
}

bool FriendLayer::initSendLayer() {
  giftTable_ =
      addTable<GiftSendTableViewController>(Tab::Send, "sendView", "popup/friends/GiftSendCell.csb", sendList_);
  if (!giftTable_ || !findNodes(layers_[Tab::Send], "friends",
                                {{"searchText", search_},
                                 {"searchBtn", [this] { onTouchSearchBtn(); }},
                                 {"selectAllBtn", sendAllBox_},
                                 {"sendBtn", [this] { sendGift(); }}}))
    return false;
  sendAllBox_->onSelect([this](engine::CheckBox*, bool on) {
    giftTable_->setSelectAll(on);
    enableSendBtn();
  });
  if (FBApi::getInstance()->isLoggedIn()) initFriends();
  return true;
}

bool FriendLayer::initInviteLayer() {
  engine::Node* layer = layers_[Tab::Invite];
  inviteTable_ =
      addTable<FriendInviteTableViewController>(Tab::Invite, "inviteView", "popup/friends/InviteCell.csb", inviteList_);
  if (!inviteTable_ ||
      !findNodes(layer, "friends",
                 {{"inviteBtn", [this] { onTouchInviteBtn(); }, NodeSlot::Optional}, {"selectAllBtn", inviteAllBox_}}))
    return false;
  inviteAllBox_->onSelect([this](engine::CheckBox*, bool on) { inviteTable_->setSelectAll(on); });
  return true;
}

bool FriendLayer::initMeLayer() {
  const auto post = [this] {
    if (WebRequest::requestAddMe(0, 1, "")) enablePostBtn(false);
  };
  addMeTable_ =
      addTable<FriendAddMeTableViewController>(Tab::AddMe, "meView", "popup/friends/FriendMeCell.csb", addMeList_);
  findNodes(layers_[Tab::AddMe], "friends",
            {{"postBtn", postButton_, NodeSlot::Optional}, {"postBtn", post, NodeSlot::Optional}});
  enablePostBtn(false);
  return static_cast<bool>(addMeTable_);
}

bool FriendLayer::initGuestLayer() {
  for (engine::Node*& layer : layers_) {
    layer->setVisible(false);
    layer = GuestLayer::create();
    if (!layer) return false;
    layer->setPosition({0, -44});
    add(layer);
  }
  for (const char* line : {"line_bottom_1", "line_bottom_2"}) engine::setVisible(root()->child(line), false);
  return true;
}

void FriendLayer::listen() {
  on(WebRequest::kAddMeAnswer, [this](engine::Event& e) { onFriendAddMeCallback(e.data<jsonw::Document>()); });
  on(FriendManager::kListEvent, [this](engine::Event&) { initFriends(); });
  on(FriendManager::kInviteListEvent, [this](engine::Event&) { onInviteCallback(); });
  on(engine::TextField::kEntered, [this](engine::Event&) {
    if (search_->focused()) onTouchSearchBtn();
  });
  on(FBApi::kInvite, [this](engine::Event& e) { onFBInviteResultCallback(e.data<FacebookResult>()); });
  on(FBApi::kSend, [this](engine::Event& e) { onFBSendGiftCallback(e.data<FacebookResult>()); });
  on(FBApi::kPermission, [](engine::Event& e) {
    const auto* result = e.data<FacebookResult>();
    if (result && result->code == 0 && mayReadFriends()) FriendManager::getInstance()->loadFriends();
  });
}

void FriendLayer::showTab(Tab tab) {
  for (const Tab each : {Tab::Send, Tab::Invite, Tab::AddMe}) {
    layers_[each]->setVisible(each == tab);
    tabButtons_[each]->setHighlighted(each == tab);
  }
  if (search_ && tab != Tab::Send) search_->blur();
}

void FriendLayer::onTouchCloseBtn() {
  FriendImageCache::stopWaiting();
  closePopup();
  if (search_) search_->blur();
}

void FriendLayer::onTouchCell(engine::Widget* control) {
  FBUser* user = FriendTableViewController::userOf(control);
  if (!user) return;
  if (const auto* box = dynamic_cast<engine::CheckBox*>(control)) {
    user->setChecked(!box->selected());  // toggles next
    return onCheckOne();
  }
  const Config& config = Config::config();
  platform::services().device->openUrl(config.address(config.social.profile) + UriEncode(user->getId()));
}
