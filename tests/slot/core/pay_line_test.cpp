// The paths of pay lines: what the light is written along.
#include "slot/core/machine_fixture.h"
#include "slot/core/pays/pay_line_node2.h"

namespace {

template <class Base>
class Traced : public Base {  // notes its strokes in place of writing them
 public:
  struct Stroke {
    engine::Vec2 from, to;
    engine::Color color;
  };
  std::vector<Stroke> strokes;

 protected:
  void drawLine(engine::Vec2 from, engine::Vec2 to, engine::Color color) override {
    strokes.push_back({from, to, color});
  }
};

template <class Lines>
class Drawing : public PlainMachine {
 public:
  Lines* lines = nullptr;

 protected:
  PayLineNode* createPayLineNode(engine::Size size) override { return lines = engine::make<Lines>(size, this); }
};

class PayLine : public MachineTest {
 protected:
  template <class Lines>
  Lines* enterWith(const std::string& pays) {
    auto* machine = enter<Drawing<Lines>>();
    if (!machine) return nullptr;
    SlotModel::getInstance()->setJsonPayLine(&parse(
        R"({"retcode":1,"kind":8,"lines":3,"linebet":[10],"linedata":[[5,6,7,8,9],[0,6,12,8,4],[14,8,2,6,10]]})"));
    answer("\"pays\":[" + pays + "]");
    h.until([&] { return machine->spin().getState() == Step::Pays; }, 60 * 10);  // the reels stand
    return machine->lines;
  }
  static std::string pay(int line, int cells, int coins = 10) {
    return "{\"line\":" + std::to_string(line) + ",\"pos\":" + std::to_string(cells) +
           ",\"pay\":" + std::to_string(coins) + "}";
  }
};

TEST_F(PayLine, RunsThatKeepTheirDirectionAreOneStroke) {
  using Lines = Traced<PayLineNode>;
  struct Row {
    const char* what;
    int line, cells;
    SlotPayLine::PayLineType type;
    size_t strokes;
  };
  constexpr int kThree = 1 << 5 | 1 << 6 | 1 << 7;
  for (const Row& r : {Row{"level", 0, kThree, SlotPayLine::Line, 1},
                       {"down and up", 1, 1 | 1 << 6 | 1 << 12, SlotPayLine::Line, 4},
                       {"from the right", 2, 1 << 14 | 1 << 8, SlotPayLine::Line, 4},
                       {"three frames, two links, the rest of the line", 0, kThree, SlotPayLine::Rect, 15},
                       {"on no line", -1, kThree, SlotPayLine::Rect, 0}}) {
    Lines* lines = enterWith<Lines>(pay(r.line, r.cells));
    ASSERT_TRUE(lines);
    lines->clearLines();
    lines->strokes.clear();
    EXPECT_TRUE(lines->displayPayLine(r.type, 0));
    EXPECT_TRUE(lines->displayPayLine(r.type, 0)) << "once is enough";
    EXPECT_EQ(lines->strokes.size(), r.strokes) << r.what;
    if (r.line < 0) {
      lines->setDrawNegativePayLine(true);
      lines->clearLines();
      lines->displayPayLine(r.type, 0);
      EXPECT_EQ(lines->strokes.size(), 12u);
    } else {
      const float first = lines->strokes.front().from.x, last = lines->strokes.back().to.x;
      EXPECT_EQ(first < last, r.line != 2) << r.what;
    }
    scene()->removeAllChildren();
    SlotModel::getInstance()->clear();
  }
}

TEST_F(PayLine, AllAtOnceInTheirColours) {
  using Lines = Traced<PayLineNode>;
  Lines* lines = enterWith<Lines>(pay(1, 1, 30) + "," + pay(-1, 1, 20) + "," + pay(0, 32, 10));
  ASSERT_TRUE(lines);
  lines->strokes.clear();
  lines->displayPayLine(SlotPayLine::Rect, -1);
  ASSERT_EQ(lines->strokes.size(), 5u) << "as lines, whatever the type; the pay on no line has none";
  EXPECT_EQ(lines->strokes.front().color, (engine::Color{25, 25, 255}));
  EXPECT_EQ(lines->strokes.back().color, (engine::Color{255, 25, 25}));
  lines->strokes.clear();
  constexpr engine::Color kMarked{1, 2, 3};
  lines->displayHitAllPayLine({}, kMarked);
  EXPECT_TRUE(lines->strokes.empty());
  lines->displayHitAllPayLine({0}, kMarked);
  ASSERT_EQ(lines->strokes.size(), 5u);
  EXPECT_EQ(lines->strokes.back().color, kMarked);
}

TEST_F(PayLine, OneAfterTheOther) {
  using Lines = Traced<PayLineNode2>;
  Lines* lines = enterWith<Lines>(pay(1, 1, 30) + "," + pay(-1, 1, 20) + "," + pay(0, 32, 10));
  ASSERT_TRUE(lines);
  int through = 0;
  lines->strokes.clear();
  lines->setShowAllCallback([&] { ++through; });
  lines->displayPayLine(SlotPayLine::Line, -1);
  std::vector<size_t> seen;
  for (int frame = 0; frame < 5; ++frame) {
    h.frames(1);
    if (seen.empty() || lines->strokes.size() != seen.back()) seen.push_back(lines->strokes.size());
  }
  EXPECT_EQ(seen, (std::vector<size_t>{6, 12})) << "each piece is a stroke of its own";
  EXPECT_EQ(through, 1);
}

}  // namespace
