#pragma once

// Containers larger than their window: scroll, list, page and table views. `add`, `children`, `child` and
// `removeAllChildren` mean the inner container.
#include <functional>
#include <vector>

#include "engine/widgets/pull.h"
#include "engine/widgets/widgets.h"

namespace engine {

enum class Scroll { Scrolling, LeftEnd, RightEnd };  // a vertical view's upper and lower ends are left and right

class ScrollView : public Layout {
 public:
  static ScrollView* create(Size view, bool vertical = false);
  bool init(Size view, bool vertical);
  Node* inner() const { return inner_.get(); }               // its size and position may be set and moved by actions
  void scroll(float percent, float seconds, bool slowDown);  // 0 = left or top end
  void scrollBy(float points);  // toward the right or lower end, from where it is heading; a touch goes first
  void setPage(float length) { page_ = length; }  // points; 0: comes to rest anywhere, else on a whole page
  int page() const;                               // it shows, or is heading for
  void turn(int pages, float seconds, bool slowDown);
  void onScroll(std::function<void(ScrollView*, Scroll)> f) { onScroll_ = std::move(f); }
  bool vertical() const { return vertical_; }

  void add(Node* child) override;
  using Node::add;
  const std::vector<RefPtr<Node>>& children() const override;
  void removeAllChildren() override;
  void setSize(Size s) override;
  void update(float dt) override;

 protected:
  void touchMoved(const TouchInfo& t) override;
  void touchEnded(const TouchInfo& t) override;
  void touchCancelled(const TouchInfo& t) override;
  bool takesOver(const TouchInfo& t) override;
  void enter() override;
  void exit() override;
  virtual void scrolled() {}  // the inner container has moved, whoever moved it

 private:
  struct Limits {
    float low, high;  // of the inner container's place
    bool hold(float place) const { return place >= low && place <= high; }
  };
  Limits limits() const;
  float place() const;    // of the inner container, along the axis
  float heading() const;  // points between the left or upper end and where it comes to rest
  void goTo(float way, float seconds, bool slowDown);
  void moveTo(float place);
  void notice();
  void letGo(float speed);

  RefPtr<Node> inner_;
  std::function<void(ScrollView*, Scroll)> onScroll_;
  bool vertical_ = false;
  float page_ = 0;
  Vec2 known_;           // where the container stood when this view last looked
  bool caught_ = false;  // in full run, by the touch that begins
  Pull pull_;
  Glide glide_;
};

class ListView : public ScrollView {  // lays its children out in a row, or in a column from the top
 public:
  static ListView* create(Size view, bool vertical = true);
  void setGap(float points) { gap_ = points; }
  void add(Node* child) override;
  using Node::add;
  void removeAllChildren() override;
  void relayout();  // after children were removed or changed their size

 private:
  float gap_ = 0;
};

// Pages side by side, as wide as the view; each keeps the place it was given within its page.
class PageView : public Layout {
 public:
  static PageView* create(Size view);
  bool init(Size view);
  void addPage(Node* page) { insertPage(page, pageCount()); }
  void insertPage(Node* page, int index);
  void removePage(int index);
  void removeAllPages();
  int pageCount() const { return static_cast<int>(children().size()); }
  Node* page(int index) const;  // null outside the pages
  int current() const { return current_; }
  void scrollTo(int index);
  void jumpTo(int index);
  void onTurned(std::function<void(PageView*)> f) { onTurned_ = std::move(f); }
  void setThreshold(float points) { threshold_ = points; }  // drag that turns the page; 0: half the width

  void add(Node* child) override { addPage(child); }
  using Node::add;
  const std::vector<RefPtr<Node>>& children() const override;
  void removeAllChildren() override { removeAllPages(); }
  void setSize(Size s) override;
  void update(float dt) override;

 protected:
  void touchMoved(const TouchInfo& t) override;
  void touchEnded(const TouchInfo& t) override;
  void touchCancelled(const TouchInfo& t) override;
  bool takesOver(const TouchInfo& t) override;
  void enter() override;
  void exit() override;

 private:
  class Strip;
  float placeOf(int index) const { return -size().w * static_cast<float>(index); }
  void shift(int pages);
  void letGo(bool turn);

  RefPtr<Strip> strip_;
  std::function<void(PageView*)> onTurned_;
  int current_ = 0, told_ = 0;  // the page that shows or comes; the one last spoken of
  float threshold_ = 0;
  Pull pull_;
  Glide glide_;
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
  std::function<void(TableCell*, Vec2 touch)> touched{};  // a tap, in world points; may be empty
};

// A column of rows of one size. Only rows in sight have cells; `reload` reads the source and goes to the top.
class TableView : public ScrollView {
 public:
  static TableView* create(Size view, TableSource source);
  bool init(Size view, TableSource source);
  void reload();
  TableCell* cellAt(int row) const;  // null when the row has no cell now
  TableCell* dequeue();              // a cell scrolled out, or null

 protected:
  void touchEnded(const TouchInfo& t) override;
  void clicked() override;
  void scrolled() override;

 private:
  void show(int row);

  TableSource source_;
  Size cell_;
  int rows_ = 0;
  Vec2 tap_;
  std::vector<RefPtr<TableCell>> shown_, spare_;
};

}  // namespace engine
