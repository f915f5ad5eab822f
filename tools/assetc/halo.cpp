// A rim of light as large as one of the machine's cells, or as its tallest reel.
#include <algorithm>

#include "assetc/machine.h"
#include "assetc/shapes.h"

namespace art {

namespace {

Piece makeHalo(Recipe& r) {
  Recipe record = machineRecord(r.where());
  const Machine m = readMachine(record);
  const std::string around = r.text("halo");
  if (around != "cell" && around != "reel") throw Fault("\"halo\" is cell or reel");
  // Without symbols there is no first tile to copy, so a plain rectangle stands in.
  const Tile tile = around == "cell" && !m.symbols.empty() ? m.symbols.front().tile : Tile{.shape = "rect"};
  // A cell of 100 by 100 with a gap of 8 gives 98 by 100. For a reel, rows of 3, 4 and 3 give four
  // cells of height.
  const Size size = around == "cell" ? Size{m.cell.w - tile.gap + 6, m.cell.h - tile.gap * .75 + 6}
                                     : Size{m.cell.w, m.cell.h * std::ranges::max(m.reels, {}, &Reel::rows).rows};
  const Path rim = outline(tile.shape == "none" ? "circle" : tile.shape, size, tile.r);
  const Color light = r.color("color", lemon);
  // Captures by value, because the drawing may run after the locals are gone. The wide soft line
  // goes first so that the thin bright one stays visible on it.
  return {size, {36, 36}, [=](Canvas& c) {
            c.line(rim, light, 22, {.soften = 9});
            if (tile.shape != "none") c.line(rim, lit(light, .7), 5);
          }};
}

}  // namespace

void addHalo(Kinds& k) {
  k["halo"] = {.piece = makeHalo};
}

}  // namespace art
