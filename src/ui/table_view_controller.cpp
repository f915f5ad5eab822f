#include "ui/table_view_controller.h"

namespace {
constexpr auto kRoot = "TABLE_CELL_ROOT_NODE";
}

TableViewController::~TableViewController() = default;

bool TableViewController::init(const std::string& cellFile, engine::Size viewSize, int type) {
  if (!initFlatBufferWithFile(cellFile)) return false;
  // The table may stay on screen a moment longer than its list.
  const engine::Weak<TableViewController> list(this);
  view_ = engine::TableView::create(
      viewSize, {.count = [list] { return list ? list.get()->numberOfCellsInTableView() : 0; },
                 .cellSize = [list] { return list ? list.get()->cellSizeForTable() : engine::Size{}; },
                 .cell = [list](engine::TableView* view,
                                int row) { return list ? list.get()->tableCellAtIndex(view, row) : nullptr; },
                 .touched =
                     [list](engine::TableCell* cell, engine::Vec2) {
                       if (list) list.get()->tableCellTouched(cell);
                     }});
  type_ = type;
  return static_cast<bool>(view_);
}

bool TableViewController::initFlatBufferWithFile(const std::string& file) {
  return DesignerLoaderUtil::loadData(file, cellFile_);
}

engine::TableCell* TableViewController::tableCellAtIndex(engine::TableView* view, long index) {
  if (engine::TableCell* old = view->dequeue()) dequeueCell(old);
  engine::TableCell* cell = engine::TableCell::create();
  engine::Node* root = DesignerLoaderUtil::createNode(cellFile_);
  if (!cell || !root || !setCellData(root, index)) return cell;
  root->setName(kRoot);
  root->setPosition({(cellSize_.w - static_cast<float>(gap_)) / 2, cellSize_.h / 2});
  cell->add(root);
  cell->setTag(static_cast<int>(index));
  return cell;
}

engine::Node* TableViewController::getTableCellRootNode(engine::TableCell* cell) {
  return cell ? cell->child(kRoot) : nullptr;
}

void TableViewController::setGap(int points) {
  if (points >= 0) gap_ = points;
}

void TableViewController::reloadData() {
  if (view_) view_->reload();
}
