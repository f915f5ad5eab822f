// What a machine's reels stand in, and the scene that puts the reel nodes in the very same places.
#include <algorithm>
#include <cmath>
#include <set>

#include "assetc/machine.h"
#include "assetc/parts.h"
#include "assetc/placing.h"
#include "assetc/scenes.h"

namespace art {

namespace {

using rapidjson::Value;

// ---- pictures; (0,0) is the middle of the screen ----

std::unique_ptr<Canvas> screen() {
  return std::make_unique<Canvas>(kWide, kTall, kWide / 2, kTall / 2);
}

Path grown(const Bounds& b, double by, double r) {
  return box(b.x - by, b.y - by, b.w + 2 * by, b.h + 2 * by, r);
}

// A line around all reels, with a step wherever neighbours differ in height.
Path around(const Machine& m, double by, double r) {
  if (m.apart) {
    Path each;
    for (const Reel& reel : m.reels) each.add(grown(m.window(reel), by, r));
    return each;
  }
  const Bounds first = m.window(m.reels.front()), last = m.window(m.reels.back());
  std::vector<std::pair<double, double>> top{{first.x - by, first.y - by}}, low{{first.x - by, first.y + first.h + by}};
  for (size_t i = 1; i < m.reels.size(); ++i) {
    const Bounds a = m.window(m.reels[i - 1]), b = m.window(m.reels[i]);
    const double x = b.h > a.h ? b.x - by : a.x + a.w + by;
    if (a.y != b.y) top.insert(top.end(), {{x, a.y - by}, {x, b.y - by}});
    if (a.y + a.h != b.y + b.h) low.insert(low.end(), {{x, a.y + a.h + by}, {x, b.y + b.h + by}});
  }
  top.emplace_back(last.x + last.w + by, last.y - by), low.emplace_back(last.x + last.w + by, last.y + last.h + by);
  top.insert(top.end(), low.rbegin(), low.rend());
  return roundedPolygon(top, r * 1.2);
}

void drawTheatre(Canvas& c, const Machine& m, bool free) {
  const Theme& t = m.theme;
  const Family& cloth = *findFamily(free ? "gold" : t.drape);
  curtain(c, -675, -425, 150, 800, false, cloth), curtain(c, 675, -425, 150, 800, true, cloth);
  c.at(0, 8, 0, 1, 1, [&] { c.path(around(m, 26, 42), edge, {.shadow = sh(12, 30, .55)}); });
  c.path(around(m, 26, 42), lin({white, paper, paper2}));
  c.path(around(m, 18, 34), lin({lit(t.land[0], .12), t.land[1]}));
  Finish{.bulbs = 59, .bulbSize = 7}.drawBulbs(c, around(m, 14, 30));
  const double w = std::max(300., Canvas::textWidth(t.title, 33, {.font = "joy"}) + 130), y = m.window().y - 39;
  c.rr(-w / 2 - 5, y - 27, w + 10, 54, 27, paper, {.shadow = sh(5, 12, .5)});
  c.rr(-w / 2, y - 22, w, 44, 22, lin({lit(t.land[0], .15), t.land[1]}));
  title(c, 0, y, t.title, 33, t.accent, t.ink);
}

void drawNight(Canvas& c, const Theme& t) {
  c.rr(-kWide / 2, -kTall / 2, kWide, kTall, 0, lin({fade("#1B1464", .82), fade("#6A35B0", .45), fade(t.ink, .35)}));
  raysOf(c, 0, -115, 1100, 18, gold.a, .13);
  c.c(0, -85, 620, rad({fade(lemon, .45), fade(lemon, 0)}));
  for (int i = 0; i < 60; ++i)
    c.twinkle(std::fmod(i * 353.7, kWide) - kWide / 2, std::fmod(i * 197.3, 640) - 355, 4 + i % 9,
              i % 3 ? white : gold.a, .5 + .05 * (i % 9));
}

// The frame around the reels, the hollow in it and a band behind each reel.
void drawWindow(Canvas& c, const Machine& m, Recipe& record) {
  const Theme& t = m.theme;
  if (const Value* v = record.get("frame")) {
    Recipe r(*v, record.where());
    const double width = r.number("width", 22), round = r.number("r", 34);
    const Finish f = readFinish(r, {.fill = t.accent, .bevel = 4, .shadow = 8});
    r.checkAllRead();
    f.draw(c, around(m, 8 + width, round)), f.drawBulbs(c, around(m, 8 + width / 2, round - width / 2));
  }
  const Value* v = record.get("wells");
  if (v && v->IsFalse()) return;
  const Value none(rapidjson::kObjectType);
  Recipe r(v ? *v : none, record.where());
  const double round = r.number("r", 22);
  const Color behind = r.color("behind", t.ink);
  const Finish f = readFinish(r, {.fill = mix(t.land[1], t.ink, .4)});
  r.checkAllRead();
  c.path(around(m, 9, round + 5), behind);
  for (const Reel& reel : m.reels) f.draw(c, grown(m.window(reel), -1, round));
}

void addBackgrounds(const Machine& m, Recipe& record, Files& files) {
  const auto land = screen(), cabinet = screen();
  land->at(-kWide / 2, -kTall / 2, 0, 1, 1, [&] { landscape(*land, kWide, kTall, m.theme, 1.6, 21, false); });
  placedPieces(record, "backdrop")(*land);
  placedPieces(record, "cabinet")(*cabinet), drawWindow(*cabinet, m, record), placedPieces(record, "trim")(*cabinet);
  for (const bool free : {false, true}) {
    const auto c = screen();
    c->paste(*land, -kWide / 2, -kTall / 2);
    if (free) record.has("backdrop_free") ? placedPieces(record, "backdrop_free")(*c) : drawNight(*c, m.theme);
    if (!record.has("cabinet")) drawTheatre(*c, m, free);
    c->paste(*cabinet, -kWide / 2, -kTall / 2);
    if (free) placedPieces(record, "trim_free")(*c);
    files[record.where() + (free ? "bg_free.png" : "bg.png")] = png(*c);
  }
}

// ---- the scene ----

std::string inScene(double x, double y) {
  return point(553 + x, 375 + y);
}

// What lies over the reels: their ends in shadow, and the cabinet's front. Cut to what is painted.
void addFront(const Machine& m, Recipe& record, Members& kids, Files& files) {
  const auto all = screen();
  const Color shade = record.color("shade", fade(m.theme.ink, .5));
  for (const Reel& reel : m.reels) {
    const Bounds b = m.window(reel);
    const double part = std::min(.3, 30 / b.h);
    all->clip(around(m, 2, 22), [&] {
      all->rr(b.x, b.y - 1, b.w, b.h + 2, 0, lin({shade, {fade(shade, 0), part}, {fade(shade, 0), 1 - part}, shade}));
    });
  }
  placedPieces(record, "front")(*all);
  const Bounds b = all->paintedBounds();
  if (b.w == 0) return;
  Canvas cut(static_cast<int>(b.w), static_cast<int>(b.h));
  cut.paste(*all, -b.x, -b.y);
  files[record.where() + "front.png"] = png(cut);
  kids.add("shade",
           join(R"({"sprite": "./front.png", "at": )", inScene(b.x + (b.w - kWide) / 2, (kTall - b.h) / 2 - b.y), "}"));
}

std::string numbered(std::string name, size_t number) {
  const size_t mark = name.find('#');
  if (mark == name.npos) throw Fault(name + " needs a # for its number");
  return name.replace(mark, 1, join(number));
}

void addReels(const Machine& m, Recipe& record, Members& kids) {
  const auto panel = [&](const Reel& reel) {
    const Bounds b = m.window(reel);
    return join(R"({"panel": )", point(b.w, b.h), R"(, "at": )", inScene(b.x, -b.y - b.h), "}");
  };
  for (const Reel& reel : m.reels) kids.add(reel.name, panel(reel));
  for (const std::string& name : record.texts("over_reels"))
    for (size_t i = 0; i < m.reels.size(); ++i) kids.add(numbered(name, i), panel(m.reels[i]));
  for (const std::string& name : record.texts("over_cells"))
    for (size_t i = 0; i < m.reels.size(); ++i)
      for (int row = 0; row < m.reels[i].rows; ++row) {
        const Reel& reel = m.reels[i];
        kids.add(numbered(name, row * m.reels.size() + i),
                 join(R"({"at": )", inScene(reel.x, reel.y + ((reel.rows - 1) / 2. - row) * m.cell.h), "}"));
      }
}

void addTeaseLights(const Machine& m, Recipe& record, Members& kids, Files& files) {
  const Color light = m.theme.accent;
  const std::string name = record.text("tease", record.text("effects") == "skeleton" ? "reelAccel#" : "reel#_acc");
  for (size_t i = 0; i < m.reels.size(); ++i) {
    const Reel& reel = m.reels[i];
    const Size s{m.cell.w, m.cell.h * reel.rows};
    const std::string file = join(record.where(), "tease", reel.rows, ".png");
    if (!files.count(file))
      files[file] =
          drawPng({s, {24, 24}, [&](Canvas& c) {
                     c.path(outline("rect", s, 22), lin({fade(light, .42), fade(white, .10), fade(light, .42)}),
                            {.stroke = lit(light, .4), .width = 6, .shadow = sh(0, 20, 1, light)});
                   }});
    kids.add(numbered(name, i), join(R"({"use": "slot/machine#tease", "at": )", inScene(reel.x, reel.y),
                                     R"(, "kids": {"glow": {"sprite": )", quote(file), "}}}"));
  }
}

// The record's own nodes; their places count from the middle of the screen, like those of its pieces.
void addNodes(Recipe& record, const char* key, Members& kids) {
  const Value* nodes = record.get(key);
  if (!nodes) return;
  if (!nodes->IsObject()) throw Fault(join("\"", key, "\" is an object of names and nodes"));
  for (const auto& [name, node] : nodes->GetObject()) {
    const Size at = Recipe(node, "").size("at", {});
    Members keys;
    keys.add("at", inScene(at.w, at.h));
    for (const auto& [key, value] : node.GetObject())
      if (key != "at") keys.add(key.GetString(), writeJson(value));
    kids.add(name.GetString(), keys.object());
  }
}

void addDisplays(Recipe& record, Members& kids) {
  if (record.has("jackpot")) {
    const Size at = record.size("jackpot", {});
    kids.add("jackpot_bg", join(R"({"sprite": "./jackpot_plate.png", "at": )", inScene(at.w, at.h), "}"));
    kids.add("progressive",
             join(R"({"use": "slot/machine#figure", "room": 142, "at": )", inScene(at.w + 43, at.h + 1), "}"));
  }
  if (record.has("counter")) {
    const Size at = record.size("counter", {});
    kids.add("freeSpinDisplay", join(R"({"use": "slot/machine#counter", "at": )", inScene(at.w, at.h),
                                     R"(, "kids": {"plate": {"sprite": "./counter_plate.png"}}})"));
  }
}

}  // namespace

Files cabinetFiles(const Machine& m, Recipe& record) {
  Files files;
  addBackgrounds(m, record, files);
  Members kids;
  kids.add(R"("bg": {"sprite": "./bg.png", "at": [553, 375]},
    "freespin_bg": {"sprite": "./bg_free.png", "at": [553, 375], "hide": true},
    "ambient": {"use": "slot/machine#ambient"})");
  addNodes(record, "scenery", kids);
  addReels(m, record, kids), addFront(m, record, kids, files), addTeaseLights(m, record, kids, files);
  const std::string effects = record.text("effects");
  if (!effects.empty() && effects != "skeleton" && effects != "movie") throw Fault("\"effects\" is skeleton or movie");
  if (!effects.empty()) kids.add("reelAniLayer", "{}");
  addDisplays(record, kids), addNodes(record, "nodes", kids);
  kids.add(R"("payLineLayer": {"panel": [1106, 750]})");
  files.merge(
      sceneFiles(record.where() + "cabinet", join(R"({"use": "./popups", "kids": )", kids.object(), "}"), record));
  return files;
}

}  // namespace art
