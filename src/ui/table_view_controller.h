#pragma once

// A scrolling table whose rows are built from one scene file. A list says how many rows it has and fills each of them;
// only rows in sight exist.
#include <functional>
#include <string>

#include "engine/widgets/views.h"
#include "ui/designer_loader_util.h"

class TableViewController : public engine::Ref {
 public:
  using ButtonListener = std::function<void(engine::Widget* sender, engine::Touch phase)>;

  // Made with engine::makeOwned; the owner keeps it as long as the table is on screen.
  virtual bool init(const std::string& cellFile, engine::Size viewSize, int type);
  virtual bool initFlatBufferWithFile(const std::string& file);

  virtual int numberOfCellsInTableView() = 0;
  virtual bool setCellData(engine::Node* root, long index) = 0;  // false: the row stays empty
  virtual void tableCellTouched(engine::TableCell*) {}
  virtual void dequeueCell(engine::TableCell*) {}  // a row that scrolled out is about to go

  virtual engine::TableCell* tableCellAtIndex(engine::TableView* view, long index);
  virtual engine::Size cellSizeForTable() { return cellSize_; }
  virtual engine::Node* getTableCellRootNode(engine::TableCell* cell);  // null for an empty row
  virtual int getType() { return type_; }                               // chosen by the list; -1 until init

  engine::TableView* getTableView() const { return view_.get(); }
  void setCellSize(engine::Size s) { cellSize_ = s; }
  void setGap(int points);  // left free at the right of each row; below 0: nothing happens
  void addButtonTouchEventListener(ButtonListener f) { buttonListener_ = std::move(f); }  // for the lists to bind
  void reloadData();

  // ---- kept for others: the game itself calls none of these ----
  virtual void setType(int type) { type_ = type; }

 protected:
  ~TableViewController() override;
  const ButtonListener& buttonListener() const { return buttonListener_; }

 private:
  int type_ = -1, gap_ = 10;
  DesignerLoaderUtil::Data cellFile_;
  engine::RefPtr<engine::TableView> view_;
  engine::Size cellSize_;
  ButtonListener buttonListener_;
};
