#pragma once

// The three tables of the friends popup. A row's check box or button carries a TableCellElement with its FBUser.
#include "session/facebook/fb_user.h"
#include "ui/friend_image_cache.h"
#include "ui/table_view_controller.h"

class FriendTableViewController : public TableViewController {
 public:
  enum Type { Send = 0, Invite = 1, AddMe = 2 };

  void setData(const FBUser::List& users);  // not copied; reload after each change
  static FBUser* userOf(const engine::Node* control);

 protected:
  const FBUser::List& users() const;
  FBUser* userAt(long index) const;  // null outside the list
  bool showUser(engine::Node* slot, FBUser& user, long index, engine::Widget* control);
  void resetTableCellData(engine::Node* slot, const char* control);

 private:
  FriendImageCache::Type pictureType();
  const FBUser::List* users_ = nullptr;
};

// Two friends in a row, each with a check box.
class GiftSendTableViewController : public FriendTableViewController {
 public:
  int numberOfCellsInTableView() override { return static_cast<int>(users().size() + 1) / 2; }
  bool setCellData(engine::Node* root, long row) override;
  void dequeueCell(engine::TableCell* cell) override;
  void setSelectAll(bool on, int limit = 0);  // the first `limit` friends; 0: all
};

class FriendInviteTableViewController : public GiftSendTableViewController {};  // told apart by its type

// One player in a row, with a button that opens their page.
class FriendAddMeTableViewController : public FriendTableViewController {
 public:
  int numberOfCellsInTableView() override { return static_cast<int>(users().size()); }
  bool setCellData(engine::Node* root, long row) override;
  void dequeueCell(engine::TableCell* cell) override { resetTableCellData(getTableCellRootNode(cell), "addMeBtn"); }
};
