#pragma once

// Containers larger than their window: scroll, list, page and table views. `add`, `children`, `child` and
// `removeAllChildren` mean the inner container.
#include <functional>
#include <vector>

#include "engine/widgets.h"

namespace engine {

enum class Scroll { Scrolling, LeftEnd, RightEnd };

class ScrollView : public Layout {
 public:
  static ScrollView* create(Size view, bool vertical = false);
  bool init(Size view, bool vertical);
  Node* inner() const { return inner_.get(); }  // its size and position may be set and moved by actions
  void scroll(float percent, float seconds, bool slowDown);  // 0 = left or top end
  void onScroll(std::function<void(ScrollView*, Scroll)> f) { onScroll_ = std::move(f); }

  void add(Node* child) override;
  using Node::add;
  const std::vector<RefPtr<Node>>& children() const override;
  void removeAllChildren() override;
  void update(float dt) override;

 protected:
  bool touchBegan(const TouchInfo& t) override;
  void touchMoved(const TouchInfo& t) override;
  void touchEnded(const TouchInfo& t) override;
  void touchCancelled(const TouchInfo& t) override;
  bool takesOver(const TouchInfo& t) override;
  virtual void scrolled() {}  // the inner container has moved
  bool vertical() const { return vertical_; }

 private:
  void moveTo(float along, bool clamp);
  float along() const;
  float farthest() const;  // the most negative (or highest) place of the inner container
  void tellScroll();

  RefPtr<Node> inner_;
  std::function<void(ScrollView*, Scroll)> onScroll_;
  bool vertical_ = false, dragging_ = false;
  float speed_ = 0, from_ = 0, to_ = 0, time_ = 0, length_ = 0;  // run-out and programmed scrolling
  float last_ = 0, grabbed_ = 0;
  bool slowDown_ = false;
};

class ListView : public ScrollView {  // lays its children out in a row
 public:
  static ListView* create(Size view, bool vertical = true);
  void setGap(float points) { gap_ = points; }
  void add(Node* child) override;
  using Node::add;
  void relayout();

 private:
  float gap_ = 0;
};

class PageView : public Layout {
 public:
  static PageView* create(Size view);
  bool init(Size view);
  void addPage(Node* page);
  void insertPage(Node* page, int index);
  void removePage(int index);
  void removeAllPages();
  int pageCount() const { return static_cast<int>(pages_.size()); }
  Node* page(int index) const;
  int current() const { return current_; }
  void scrollTo(int index);
  void jumpTo(int index);
  void onTurned(std::function<void(PageView*)> f) { onTurned_ = std::move(f); }
  void setThreshold(float points) { threshold_ = points; }  // drag that turns the page; 0: half the width

  void add(Node* child) override { addPage(child); }
  using Node::add;
  const std::vector<RefPtr<Node>>& children() const override { return pages_; }
  void removeAllChildren() override { removeAllPages(); }
  void update(float dt) override;

 protected:
  bool touchBegan(const TouchInfo& t) override;
  void touchMoved(const TouchInfo& t) override;
  void touchEnded(const TouchInfo& t) override;
  void touchCancelled(const TouchInfo& t) override;
  bool takesOver(const TouchInfo& t) override;

 private:
  void place();
  void rest();

  std::vector<RefPtr<Node>> pages_;
  std::function<void(PageView*)> onTurned_;
  int current_ = 0, told_ = 0;
  float offset_ = 0, grabbed_ = 0, threshold_ = 0;
  bool dragging_ = false;
};

class TableView;

class TableCell : public Node {  // its tag is the row
 public:
  static TableCell* create();
};

struct TableSource {
  std::function<int()> count{};
  std::function<Size()> cellSize{};
  std::function<TableCell*(TableView*, int row)> cell{};
  std::function<void(TableCell*, Vec2 touch)> touched{};  // may be empty
};

class TableView : public ScrollView {
 public:
  static TableView* create(Size view, TableSource source);
  bool init(Size view, TableSource source);
  void reload();
  TableCell* cellAt(int row) const;  // null when the row has no cell now
  TableCell* dequeue();              // a cell scrolled out, or null

 protected:
  bool touchBegan(const TouchInfo& t) override;
  void touchEnded(const TouchInfo& t) override;
  void scrolled() override;

 private:
  TableSource source_;
  Size cell_;
  int rows_ = 0;
  std::vector<RefPtr<TableCell>> shown_, spare_;
};

}  // namespace engine
