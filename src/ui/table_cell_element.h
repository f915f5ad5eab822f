#pragma once

// Tells the one handler of all buttons in a table which row a pressed button belongs to: the button's user object.
#include "engine/core/ref.h"

class TableCellElement : public engine::Ref {
 public:
  static TableCellElement* create(int type, unsigned long index) { return engine::make<TableCellElement>(type, index); }
  bool init(int type, unsigned long index) {
    type_ = type;
    index_ = index;
    return true;
  }
  virtual int getType() { return type_; }                     // of the table
  virtual void setUserData(void* data) { userData_ = data; }  // not owned
  engine::Ref* getUserObject() const { return userObject_.get(); }
  void setUserObject(engine::Ref* object) { userObject_ = object; }  // the row's item, kept

  // ---- kept for others: the game itself calls none of these ----
  virtual unsigned long getIndex() { return index_; }
  virtual int getExtraType() { return extraType_; }
  virtual void setExtraType(int type) { extraType_ = type; }
  virtual void* getUserData() { return userData_; }

 private:
  int type_ = -1, extraType_ = -1;
  unsigned long index_ = 0;
  void* userData_ = nullptr;
  engine::RefPtr<engine::Ref> userObject_;
};
