// Lists over one scene file: a thousand rows, of which only those in sight exist.
#include "engine/headless_fixture.h"
#include "ui/table_cell_element.h"
#include "ui/table_view_controller.h"

namespace {

using engine::makeOwned;
using engine::RefPtr;

class Names : public TableViewController {
 public:
  int numberOfCellsInTableView() override { return rows; }
  bool setCellData(engine::Node* root, long index) override {
    if (index == refused) return false;
    ++made;
    engine::setText(root->child("name"), std::to_string(index));
    auto* button = root->child<engine::Button>("btn");
    button->setUserObject(TableCellElement::create(getType(), index));
    button->onTouch(buttonListener());
    return true;
  }
  void tableCellTouched(engine::TableCell* cell) override { touched = cell->tag(); }
  void dequeueCell(engine::TableCell* cell) override { freed += getTableCellRootNode(cell) != nullptr; }
  int rows = 1000, refused = -1, made = 0, freed = 0, touched = -1;
};

class TableTest : public engine::HeadlessTest {
 protected:
  TableTest() {
    put("rows.json", R"({"kids": {"name": {"text": ""}, "btn": {"button": "", "size": [60, 40], "at": [100, 0]}}})");
  }
  RefPtr<Names> names() {
    RefPtr<Names> n = makeOwned<Names>("rows.csb", engine::Size{300, 400}, 6);
    if (!n) return n;
    n->setCellSize({300, 50});
    add(n->getTableView());
    return n;
  }
  static int cells(const Names& n) { return static_cast<int>(n.getTableView()->children().size()); }
};

TEST_F(TableTest, AThousandRowsCostThoseInSight) {
  const RefPtr<Names> n = names();
  ASSERT_TRUE(n);
  n->reloadData();
  EXPECT_EQ(n->made, 8);
  EXPECT_EQ(n->getTableCellRootNode(n->getTableView()->cellAt(0))->position().x, 145);
  for (int i = 1; i <= 100; ++i) {
    n->getTableView()->scroll(static_cast<float>(i), 0, false);
    h.frames(1);
    EXPECT_LE(cells(*n), 9);
  }
  engine::TableCell* last = n->getTableView()->cellAt(999);
  ASSERT_TRUE(last);
  EXPECT_EQ(last->tag(), 999);
  EXPECT_EQ(n->getTableCellRootNode(last)->child<engine::Text>("name")->text(), "999");
  EXPECT_GT(n->freed, n->made - 30) << "every row that went was handed back";
}

TEST_F(TableTest, ButtonsKnowTheirRow) {
  const RefPtr<Names> n = names();
  n->refused = 1;
  std::string pressed;
  n->addButtonTouchEventListener([&](engine::Widget* b, engine::Touch phase) {
    const auto* e = b->userObject<TableCellElement>();
    if (phase == engine::Touch::Ended) pressed += std::to_string(const_cast<TableCellElement*>(e)->getIndex());
  });
  n->reloadData();
  EXPECT_TRUE(n->getTableView()->cellAt(1));
  EXPECT_FALSE(n->getTableCellRootNode(n->getTableView()->cellAt(1)));
  EXPECT_FALSE(n->getTableCellRootNode(nullptr));
  h.tap({245, 400 - 125});
  EXPECT_EQ(pressed, "2");
  EXPECT_EQ(n->touched, -1);
  h.tap({20, 400 - 175});
  EXPECT_EQ(n->touched, 3);
  n->rows = 2;
  n->reloadData();
  EXPECT_EQ(cells(*n), 2);
}

TEST_F(TableTest, TheViewOutlivesItsList) {
  RefPtr<Names> n = names();
  n->reloadData();
  const RefPtr<engine::TableView> view = n->getTableView();
  n = nullptr;
  view->scroll(50, 0, false);
  h.frames(2);
  h.tap({20, 200});
  view->reload();
  EXPECT_TRUE(view->children().empty());
}

TEST_F(TableTest, RefusesAnotherVersion) {
  put("rows.json", R"({"v": 3, "kids": {}})");
  EXPECT_FALSE(names());
  DesignerLoaderUtil::Data data;
  EXPECT_FALSE(DesignerLoaderUtil::loadData("rows.csb", data));
  EXPECT_FALSE(DesignerLoaderUtil::createNode(data));
}

TEST_F(TableTest, AnElementKeepsItsItem) {
  TableCellElement* e = TableCellElement::create(2, 5);
  EXPECT_EQ(e->getExtraType(), -1);
  engine::Weak<engine::Node> item;
  {
    const RefPtr<engine::Node> made = makeOwned<engine::Node>();
    item = made.get();
    e->setUserObject(made.get());
  }
  e->setUserObject(e->getUserObject());
  EXPECT_TRUE(item);
  e->setUserObject(nullptr);
  EXPECT_FALSE(item);
}

}  // namespace
