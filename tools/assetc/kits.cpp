// Scenes that many machines need, each laid out around (0,0): jackpot ladder, stepped meter, pick board.
#include <algorithm>
#include <cmath>

#include "assetc/records.h"
#include "assetc/scenes.h"

namespace art {

namespace {

// The record's "places", or a row around the middle.
std::vector<Size> placesOf(Recipe& r, size_t count, Size usualStep) {
  std::vector<Size> places = r.points("places");
  if (!places.empty() && places.size() != count) throw Fault(join("\"places\" needs ", count, " of [x,y]"));
  const Size step = r.size("step", usualStep);
  // Centres the row on 0: three places with a step of 34 land at -34, 0 and 34. Both parts of the
  // step count, so a row may also run upwards or aslant.
  for (size_t i = places.size(); i < count; ++i)
    places.push_back({(i - (count - 1) / 2.) * step.w, (i - (count - 1) / 2.) * step.h});
  return places;
}

// Gives the value back as JSON text, ready to be spliced into a larger recipe. Without a fallback
// the key is required.
std::string recipeAt(Recipe& r, const char* key, const std::string& otherwise = {}) {
  const auto* v = r.get(key);
  if (!v && otherwise.empty()) throw Fault(join("\"", key, "\" is missing"));
  return v ? writeJson(*v) : otherwise;
}

// The text in more goes in just before the closing brace, so it has to start with a comma.
std::string sprite(const std::string& picture, Size at, const char* more = "") {
  return join(R"({"sprite": )", picture, R"(, "at": )", point(at.w, at.h), more, "}");
}

Files makeLadder(Recipe& r, const std::string& name) {
  const auto nodes = r.texts("ladder");
  auto words = r.texts("words"), families = r.texts("families");
  if (families.empty()) families = {"coral", "plum", "blue", "green", "bronze"};
  // Words may be fewer than nodes: the rest are the node names in capitals.
  for (size_t i = words.size(); i < nodes.size(); ++i) {
    words.push_back(nodes[i]);
    std::ranges::transform(words[i], words[i].begin(), ::toupper);
  }
  const Size s = r.size("size", {210, 40});
  // The step is negative because y grows upwards here: three rungs 40 high stand at 50, 0 and -50,
  // the first on top.
  const auto places = placesOf(r, nodes.size(), {0, -s.h - 10});
  const bool stacked = s.h >= 56;  // the word above the amount
  const Size tag = stacked ? Size{s.w * .6, 24} : Size{std::round(s.w * .33), s.h - 14};
  const std::string fill = recipeAt(r, "color", R"(["#070C2A", "#1A2468"])"), rim = recipeAt(r, "rim", R"("gold")");
  Members kids;
  for (size_t i = 0; i < nodes.size(); ++i) {
    // The smaller of two sizes: .66 of the tag's height, or what fits its width less 12. With the
    // usual size the tag is 69 × 26, so a word measuring 100 at 20 px gets min(17.16, 20 * 57 /
    // 100) = 11.4.
    const double px = std::min(tag.h * .66, 20 * (tag.w - 12) / Canvas::textWidth(words[i], 20));
    const std::string plate = join(
        R"({"shape": "rect", "size": )", point(s.w, s.h), R"(, "r": 19, "shadow": 4, "bevel": -3, "color": )", fill,
        R"(, "line": [3, )", rim, R"(], "pad": 20, "with": [{"pill": )", quote(families[i % families.size()]),
        R"(, "size": )", point(tag.w, tag.h), R"(, "px": )", px, R"(, "text": )", quote(words[i]), R"(, "at": )",
        stacked ? point(0, s.h / 2 - 4) : point((tag.w - s.w) / 2 + 8, 1), "}]}");
    kids.add(nodes[i] + "_plate", sprite(plate, places[i]));
    // Beside the tag the amount has 210 - 69 - 28 = 113 of room at the usual size, and its middle
    // moves right by half the tag and 3 more.
    kids.add(nodes[i], join(R"({"use": "slot/machine#figure", "px": )", stacked ? s.h * .46 : s.h * .56,
                            R"(, "room": )", stacked ? s.w - 20 : s.w - tag.w - 28, R"(, "at": )",
                            point(places[i].w + (stacked ? 0 : tag.w / 2 + 3), places[i].h + (stacked ? -7 : 1)), "}"));
  }
  return sceneFiles(name, join(R"({"kids": )", kids.object(), "}"), r);
}

Files makeMeter(Recipe& r, const std::string& name) {
  const int count = r.whole("meter", 0), from = r.whole("from", 1), shown = r.whole("shown", 0);
  // From here on there is at least one place, which places[0] and places.back() below rely on.
  if (count < 1 || count > 200) throw Fault("\"meter\" is the number of its steps");
  const auto places = placesOf(r, count, {34, 0});
  const std::string prefix = r.text("name", "step"), on = recipeAt(r, "on", R"({"star": 30})");
  const std::string off =
      recipeAt(r, "off", R"({"shape": "circle", "size": [24, 24], "color": "#FFFFFF30", "bevel": -3})");
  // Spans from the first place to the last: five steps 34 apart need 136 + 50 = 186 by 46. Places
  // of the record's own need not lie in a line, so they get no trough unless "board" is given.
  const std::string trough =
      join(R"({"shape": "rect", "r": 23, "color": ["#070C2A", "#1A2468"], "line": [3, "gold"], "shadow": 4, "size": )",
           point(std::abs(places.back().w - places[0].w) + 50, std::abs(places.back().h - places[0].h) + 46), "}");
  const std::string board = recipeAt(r, "board", r.has("places") ? "false" : trough);
  Members kids;
  if (board != "false") kids.add("board", sprite(board, {}));
  for (int i = 0; i < count; ++i) kids.add(join("socket", from + i), sprite(off, places[i]));
  // shown counts steps, not their numbers: with "from" 5 and "shown" 2, the visible ones end in 5
  // and 6. The others are written too, but hidden.
  for (int i = 0; i < count; ++i)
    kids.add(join(prefix, from + i), sprite(on, places[i], i < shown ? "" : R"(, "hide": true)"));
  return sceneFiles(name, join(R"({"kids": )", kids.object(), "}"), r);
}

Files makePicks(Recipe& r, const std::string& name) {
  const Size grid = r.size("picks", {}), cell = r.size("cell", {156, 176});
  const int columns = static_cast<int>(grid.w), count = columns * static_cast<int>(grid.h), from = r.whole("from", 1);
  if (columns < 1 || count < 1 || count > 200) throw Fault("\"picks\" is [columns, rows]");
  std::vector<Size> places = r.points("places");
  // Fills row by row from the top left. In a grid of [3, 2] pick 4 is column 1, row 1, so it lies
  // at (0, -88) with the usual cell.
  if (places.empty())
    for (int i = 0; i < count; ++i)
      places.push_back({(i % columns - (grid.w - 1) / 2) * cell.w, ((grid.h - 1) / 2 - i / columns) * cell.h});
  const std::string prefix = r.text("name", "pick"), item = recipeAt(r, "item"), title = r.text("title");
  Members kids;
  if (const int dim = r.whole("dim", 0); dim > 0)
    kids.add("dark", join(R"({"panel": [1700, 1840], "at": [-850, -920], "fill": "#0B1238", "alpha": )", dim, "}"));
  if (r.has("board")) kids.add("board", sprite(recipeAt(r, "board"), {}));
  if (!title.empty())
    kids.add("title",
             sprite(join(R"({"ribbon": )", recipeAt(r, "family", R"("gold")"), R"(, "px": 30, "text": )", quote(title),
                         R"(, "size": )", point(Canvas::textWidth(title, 30, {.font = "joy"}) + 70, 52), "}"),
                    {0, grid.h * cell.h / 2 + 36}));
  // Goes by the places, so a record with its own list decides the number of picks. A panel is
  // placed by its corner, hence the half cell taken off here and given back to the item inside.
  for (size_t i = 0; i < places.size(); ++i)
    kids.add(join(prefix, from + i), join(R"({"panel": )", point(cell.w, cell.h), R"(, "touch": true, "at": )",
                                          point(places[i].w - cell.w / 2, places[i].h - cell.h / 2),
                                          R"(, "kids": {"item": )", sprite(item, {cell.w / 2, cell.h / 2}), "}}"));
  return sceneFiles(name, join(R"({"kids": )", kids.object(), "}"), r);
}

}  // namespace

void addKits(Kinds& k) {
  k["ladder"] = {.files = makeLadder};
  k["meter"] = {.files = makeMeter};
  k["picks"] = {.files = makePicks};
}

}  // namespace art
