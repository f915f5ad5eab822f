/*
 * Fills the rows of the friends popup's tables and cleans a row up when its cell is dequeued. The
 * list of users is borrowed and read by index through userAt. showUser draws a user into a slot
 * and hangs a TableCellElement on the control, through which userOf later finds the user again;
 * resetTableCellData follows the same element to hand the portrait back. Tick marks live in the
 * users as well as in the check boxes, so a row that is filled again shows the right state.
 */
#include "social/friend_tables.h"

#include "base/numbers.h"
#include "model/game_user.h"
#include "social/short_name.h"
#include "ui/fit_text.h"
#include "ui/node_list.h"
#include "ui/table_cell_element.h"

namespace {

constexpr float kPortrait = 40;  // radius
constexpr float kNameRoom = 40, kNamePx = 27;
constexpr const char* kSlots[] = {"userLayout01", "userLayout02"};

engine::Sprite* portraitOf(engine::Node* slot) {
  return slot->find<engine::Sprite>("profileLayout/profileSpr");
}

}  // namespace

void FriendTableViewController::setData(const FBUser::List& users) {
  users_ = &users;
  reloadData();
}

// An empty list stands in until setData is called, so row counts and userAt need no null check of
// their own.
const FBUser::List& FriendTableViewController::users() const {
  static const FBUser::List kNobody;
  return users_ ? *users_ : kNobody;
}

FBUser* FriendTableViewController::userAt(long index) const {
  return index >= 0 && index < std::ssize(users()) ? users()[static_cast<size_t>(index)].get() : nullptr;
}

FBUser* FriendTableViewController::userOf(const engine::Node* control) {
  const auto* element = control ? control->userObject<TableCellElement>() : nullptr;
  return element ? dynamic_cast<FBUser*>(element->getUserObject()) : nullptr;
}

FriendImageCache::Type FriendTableViewController::pictureType() {
  return getType() == AddMe    ? FriendImageCache::ADD_ME
         : getType() == Invite ? FriendImageCache::INVITE
                               : FriendImageCache::FRIEND;
}

bool FriendTableViewController::showUser(engine::Node* slot, FBUser& user, long index, engine::Widget* control) {
  engine::Layout* frame = nullptr;
  engine::Text* name = nullptr;
  // The control and both nodes must be there before anything in the slot is changed.
  if (!control || !findNodes(slot, "friend", {{"profileLayout", frame}, {"userText", name}})) return false;
  frame->setClipCircle(kPortrait);
  FriendImageCache::show(user.getId(), pictureType(), portraitOf(slot));
  fitText(name, shownName(user.getFirstName()), kNameRoom, kNamePx);
  TableCellElement* element = TableCellElement::create(getType(), static_cast<unsigned long>(index));
  element->setUserObject(&user);
  control->setUserObject(element);
  control->onTouch(buttonListener());
  return true;
}

void FriendTableViewController::resetTableCellData(engine::Node* slot, const char* control) {
  const FBUser* user = slot ? userOf(slot->child(control)) : nullptr;
  if (!user) return;
  // The element on the control names the user, so the picture goes back first. Clearing the
  // element then makes a second reset of the same slot do nothing.
  FriendImageCache::takeBack(user->getId(), pictureType(), portraitOf(slot));
  slot->child(control)->setUserObject(nullptr);
}

// ---- Gifts and invitations

bool GiftSendTableViewController::setCellData(engine::Node* root, long row) {
  for (const long side : {0, 1}) {
    engine::Node* slot = root->child(kSlots[side]);
    // Five users make three rows: row 2 asks for indexes 4 and 5, and index 5 gives null, so the
    // second slot is hidden.
    FBUser* user = userAt(2 * row + side);
    engine::setVisible(slot, user != nullptr);
    if (!slot || !user) continue;
    auto* box = slot->child<engine::CheckBox>("userCheckBtn");
    if (showUser(slot, *user, 2 * row + side, box)) box->setSelected(user->getChecked());
  }
  return true;
}

void GiftSendTableViewController::dequeueCell(engine::TableCell* cell) {
  engine::Node* root = getTableCellRootNode(cell);
  for (const char* slot : kSlots) resetTableCellData(root ? root->child(slot) : nullptr, "userCheckBtn");
}

void GiftSendTableViewController::setSelectAll(bool on, int limit) {
  // Ends at the limit or at the first null user, which is the end of the list. Index 5 belongs to
  // row 2, second slot. A user whose cell is not there is marked all the same, and setCellData
  // ticks the box later.
  for (long index = 0; userAt(index) && (limit <= 0 || index < limit); ++index) {
    userAt(index)->setChecked(on);
    engine::Node* root = getTableCellRootNode(getTableView()->cellAt(static_cast<int>(index / 2)));
    engine::Node* slot = root ? root->child(kSlots[index % 2]) : nullptr;
    if (auto* box = slot ? slot->child<engine::CheckBox>("userCheckBtn") : nullptr) box->setSelected(on);
  }
}

// ---- Players who want friends

bool FriendAddMeTableViewController::setCellData(engine::Node* root, long row) {
  FBUser* user = userAt(row);
  auto* button = root->child<engine::Button>("addMeBtn");
  if (!user || !portraitOf(root) || !showUser(root, *user, row, button)) return false;
  engine::setText(root->child("coinText"), getCurrencyString(user->getCoin(), "$ "));
  // Set both ways, because the button may have been turned off for the player's own row before.
  const bool other = user->getId() != GameUser::getInstance()->getUserId();
  button->setEnabled(other);
  button->setBright(other);
  return true;
}
