// Everything a machine shows, made from its record and its model file.
#include <algorithm>
#include <cmath>

#include "assetc/build.h"
#include "assetc/catalogue.h"
#include "assetc/parts.h"
#include "assetc/records.h"
#include "assetc/symbols.h"

namespace art {

namespace {

struct Machine {
  Theme theme;
  int reels = 5, rows = 3;
  double w = 194, h = 150;  // one cell with its gap
  std::string sheet = "symbols";
  std::vector<Symbol> symbols;
  bool sign = true, board = true;
};

constexpr double kTall = 830, kMiddleY = 415 - 375;  // pictures for both designs: 40 more above and below

using rapidjson::Value;

std::vector<int64_t> ids(const Value& symbol, const char* key) {
  std::vector<int64_t> all;
  if (symbol.HasMember(key) && symbol[key].IsArray())
    for (const auto& v : symbol[key].GetArray())
      if (v.IsInt64()) all.push_back(v.GetInt64());
  return all;
}

// Symbols in the model's order: wild and bonus by their ids, the rest from the record's set, then letters.
void readModel(const std::string& path, Recipe& r, Machine& m) {
  rapidjson::Document d;
  std::string fault;
  const std::string text = readFile(sourceOf(path + "/model.json"));
  if (!text.empty() && !readJson(d, text, fault)) throw Fault("model.json: " + fault);
  if (text.empty() || !d.IsObject() || !d.HasMember("symbol") || !d["symbol"].IsObject())
    d.Parse(R"({"symbol": {"list": ["s01","s02","s03","s04","s05","s06","s07","s08","s09","s10","s11","s12"],
                           "wild": [1024], "scatter": [2048]}})");
  if (d.HasMember("reelCount") && d["reelCount"].IsInt()) m.reels = d["reelCount"].GetInt();
  if (d.HasMember("rowCount") && d["rowCount"].IsInt()) m.rows = d["rowCount"].GetInt();
  const Value& symbol = d["symbol"];
  if (symbol.HasMember("plist") && symbol["plist"].IsArray() && !symbol["plist"].Empty() &&
      symbol["plist"][0].IsString())
    m.sheet = symbol["plist"][0].GetString();
  const auto keys = ids(symbol, "key"), wild = ids(symbol, "wild"), scatter = ids(symbol, "scatter"),
             bonus = ids(symbol, "bonus");
  const auto has = [](const std::vector<int64_t>& list, int64_t id) {
    return std::find(list.begin(), list.end(), id) != list.end();
  };
  std::vector<std::string> pictures = m.theme.set;
  const size_t actors = pictures.size();
  for (const char* letter : {"A", "K", "Q", "J", "10", "9"}) pictures.emplace_back(letter);
  size_t next = 0;
  if (!symbol.HasMember("list") || !symbol["list"].IsArray()) throw Fault("model.json lists no symbols");
  const auto& list = symbol["list"];
  for (unsigned i = 0; i < list.Size(); ++i) {
    if (!list[i].IsString() || !list[i].GetStringLength()) continue;
    const int64_t id = i < keys.size() ? keys[i] : int64_t(1) << i;
    Symbol s{list[i].GetString(), {}};
    if (has(wild, id))
      s.picture = m.theme.wild, s.face = Face::Wild, s.label = "WILD";
    else if (has(scatter, id) || has(bonus, id))
      s.picture = m.theme.bonus, s.face = Face::Bonus, s.label = "BONUS";
    else {
      s.face = next < 2 ? Face::Top : next < actors ? Face::Plain : Face::Letter;
      s.picture = pictures[std::min(next, pictures.size() - 1)];
      ++next;
    }
    m.symbols.push_back(std::move(s));
  }
  // Single symbols by name; names that the model does not list are drawn too (overlays, stages of a feature).
  const auto* own = r.get("symbols");
  if (!own) return;
  if (!own->IsObject()) throw Fault("\"symbols\" must be an object");
  static const std::map<std::string, Face> faces = {{"top", Face::Top},       {"plain", Face::Plain},
                                                    {"letter", Face::Letter}, {"wild", Face::Wild},
                                                    {"bonus", Face::Bonus},   {"none", Face::Bare}};
  for (const auto& one : own->GetObject()) {
    const std::string name = one.name.GetString();
    auto it = std::find_if(m.symbols.begin(), m.symbols.end(), [&](const Symbol& s) { return s.name == name; });
    if (it == m.symbols.end()) it = m.symbols.insert(it, {name, {}});
    if (one.value.IsString()) {
      it->picture = one.value.GetString();
      continue;
    }
    Recipe s(one.value, r.where());
    it->picture = s.text("pic", it->picture), it->label = s.text("text", it->label), it->scale = s.number("scale", 1);
    const std::string face = s.text("face");
    if (!face.empty() && !faces.count(face)) throw Fault(name + ": no such face: " + face);
    if (!face.empty()) it->face = faces.at(face);
    s.checkAllRead();
  }
}

void checkNames(const Machine& m) {
  // The machine gathers a symbol's frames by the beginning of their names.
  for (const Symbol& a : m.symbols)
    for (const Symbol& b : m.symbols)
      if (&a != &b && b.name.starts_with(a.name))
        throw Fault("symbol " + b.name + " begins with the name of " + a.name);
}

Machine readMachine(Recipe& r, const std::string& path) {
  const auto* v = r.get("machine");
  if (!v || !v->IsObject()) throw Fault("\"machine\" needs the machine's record");
  Recipe own(*v, r.where());
  Machine m;
  m.theme = readTheme(own);
  readModel(path, own, m);
  const Size grid = own.size("grid", {double(m.reels), double(m.rows)});
  m.reels = std::max(1, static_cast<int>(grid.w)), m.rows = std::max(1, static_cast<int>(grid.h));
  m.w = std::min(234., std::floor(970. / m.reels)), m.h = std::floor(450. / m.rows);
  if (const Size cell = own.size("cell", {}); cell.w > 0) m.w = cell.w, m.h = cell.h;
  m.sign = own.flag("sign", true), m.board = own.flag("board", true);
  own.checkAllRead();
  checkNames(m);
  return m;
}

// ---- the stage; (0,0) is the upper left corner of the wide screen ----

struct Box {
  double x, y, w, h;
};
Box boardBox(const Machine& m) {  // the outer edge of the wells
  const double w = m.reels * m.w - 8 + 44, h = m.rows * m.h - 6 + 44;
  return {667 - w / 2, 382 - h / 2, w, h};
}

void board(Canvas& c, const Machine& m) {
  const Theme& t = m.theme;
  const Box b = boardBox(m);
  c.rr(b.x - 8, b.y + 3, b.w + 16, b.h + 10, 42, edge, {.shadow = sh(12, 30, .55)});
  c.rr(b.x - 8, b.y - 8, b.w + 16, b.h + 14, 42, lin({white, paper, paper2}));
  c.rr(b.x, b.y, b.w, b.h - 2, 34, lin({lit(t.land[0], .12), t.land[1]}));
  c.rr(b.x + 8, b.y + 8, b.w - 16, b.h - 18, 27, t.ink);
  const int n = std::max(5, static_cast<int>(std::round(b.w / 59)));
  for (int i = 0; i < n; ++i) {
    const double x = b.x + 50 + i * (b.w - 100) / (n - 1);
    for (const double y : {b.y + 4, b.y + b.h - 6})
      if (!m.sign || y > 300 || std::abs(x - 667) > 225)
        c.c(x, y, 4.2, i % 2 ? white : gold.b, {.shadow = sh(0, 8, .9, gold.b)});
  }
  for (int i = 0; i < m.reels; ++i)
    c.rr(b.x + 22 + i * m.w - 3, b.y + 18, m.w - 8 + 6, m.rows * m.h, 22, mix(t.land[1], t.ink, .4));
}

void sign(Canvas& c, double x, double y, const Theme& t) {
  const double w = std::max(300., Canvas::textWidth(t.title, 33, {.font = "joy"}) + 130);
  c.rr(x - w / 2 - 5, y - 27, w + 10, 54, 27, paper, {.shadow = sh(5, 12, .5)});
  c.rr(x - w / 2, y - 22, w, 44, 22, lin({lit(t.land[0], .15), t.land[1]}));
  title(c, x, y, t.title, 33, t.accent, t.ink);
}

void stageOf(Canvas& c, const Machine& m, bool free) {
  const Theme& t = m.theme;
  landscape(c, 1334, kTall, t, 1.6, 21, false);
  c.rr(0, 0, 1334, kTall, 0, fade(t.ink, .10));
  if (free) {  // the same place under a starry night
    c.rr(0, 0, 1334, kTall, 0, lin({fade("#1B1464", .82), fade("#6A35B0", .45), fade(t.ink, .35)}));
    raysOf(c, 667, 300, 1100, 18, gold.a, .13);
    c.c(667, 330, 620, rad({fade(lemon, .45), fade(lemon, 0)}));
    for (int i = 0; i < 60; ++i)
      c.twinkle(std::fmod(i * 353.7, 1334), 60 + std::fmod(i * 197.3, 640), 4 + i % 9, i % 3 ? white : gold.a,
                .5 + .05 * (i % 9));
  }
  const Family& cloth = *findFamily(free && t.drape != "gold" ? "gold" : t.drape);
  curtain(c, -8, -10, 150, 800, false, cloth), curtain(c, 1342, -10, 150, 800, true, cloth);
  c.at(0, kMiddleY, 0, 1, 1, [&] {
    if (m.board) board(c, m);
    if (m.sign) sign(c, 667, 118, t);
  });
}

std::string picture(double w, double h, double originX, double originY, const std::function<void(Canvas&)>& draw) {
  Canvas c(static_cast<int>(w), static_cast<int>(h), originX, originY);
  draw(c);
  return png(c);
}

// ---- the lobby ----

void tile(Canvas& c, double w, double h, const Theme& t, bool lettered) {  // without its paper frame
  c.clip(box(0, 0, w, h, 24), [&] {
    landscape(c, w, h, t, 1, t.kind + 2);
    c.rr(0, h * .60, w, h * .42, 0, lin({fade(t.ink, 0), fade(t.ink, .80)}));
    struct Actor {
      double x, y, px, turn;
    };
    static const Actor sides[3][2] = {{{.19, .51, 78, -10}, {.82, .54, 78, 9}},
                                      {{.80, .30, 72, 10}, {.76, .58, 82, -6}},
                                      {{.19, .30, 72, -10}, {.25, .58, 82, 6}}};
    static const Actor heroes[3] = {{.5, .395, 134, 0}, {.37, .395, 134, -5}, {.62, .395, 134, 4}};
    const int stage = std::clamp(t.stage, 0, 2);
    const auto play = [&](const std::string& who, const Actor& a, const Rim& rim) {
      actor(c, who, w * a.x, h * a.y, a.px, a.turn, rim);
    };
    for (int i = 0; i < 2; ++i) play(t.side[i], sides[stage][i], {2.6, paper, sh(4, 7, .42)});
    play(t.hero, heroes[stage], {3.2, paper, sh(6, 10, .45)});
    c.rr(1, 1, w - 2, h - 2, 23, {}, {.stroke = fade(ink9, .22), .width = 2});
    if (lettered) title(c, w / 2, h - 27, t.title, t.title.size() < 13 ? 28 : 25, t.accent, t.ink);
  });
}

void loadingScene(Canvas& c, const Theme& t) {  // the cast hangs over the stage, the hero stands in the light
  landscape(c, 1334, kTall, t, 1.6, 9, true);
  c.path(Path().m(667, -60).l(380, 690).q(667, 760, 954, 690).z(), lin({fade(white, .55), fade(t.glow, .08)}),
         {.soften = 10});
  const auto play = [&](const std::string& who, double x, double y, double px, double turn) {
    actor(c, who, x, y, px, turn, {3.2, paper, sh(8, 14, .45)});
  };
  for (size_t i = 0; i < std::min<size_t>(t.set.size(), 6); ++i) {
    const double x = 312 + i * 142, y = i % 2 ? 170 : 238;
    c.line(Path().m(x, -10).l(x, y - 40), fade(paper, .5), 1.6);
    play(t.set[i], x, y, 88, i % 2 ? 7 : -7);
  }
  c.path(disc(667, 500, 260, 30), fade(ink9, .25), {.soften = 6});
  play(t.side[0], 510, 440, 112, -10), play(t.side[1], 824, 444, 112, 9), play(t.hero, 667, 424, 136, 0);
  const Family& cloth = *findFamily(t.drape);
  curtain(c, -8, -10, 240, 850, false, cloth), curtain(c, 1342, -10, 240, 850, true, cloth);
  title(c, 667, 590, t.title, 62, t.accent, t.ink);
}

// ---- all files ----

Sheet symbolSheet(const Machine& m) {
  constexpr int kFrames = 8;
  std::vector<Frame> frames;
  for (const Symbol& s : m.symbols)
    for (int i = 0; i < kFrames; ++i) {
      auto c = std::make_unique<Canvas>(static_cast<int>(m.w), static_cast<int>(m.h), m.w / 2, m.h / 2);
      cell(*c, m.w, m.h, m.theme, s, i == 0 ? 0 : std::sin(M_PI * i / kFrames));
      frames.emplace_back(s.name + "_0" + std::to_string(i), std::move(c));
    }
  return pack(std::move(frames));
}

Sheet blurSheet(const Machine& m) {
  std::vector<Frame> frames;
  for (const Symbol& s : m.symbols) {
    auto c = std::make_unique<Canvas>(static_cast<int>(m.w), static_cast<int>(m.h), m.w / 2, m.h / 2);
    cell(*c, m.w, m.h, m.theme, s, 0, true);
    frames.emplace_back("blur_" + s.name, std::move(c));
  }
  return pack(std::move(frames));
}

// The parts of the stage by themselves, and small pictures for popups and effects.
void singleParts(const Machine& m, const std::string& in, Files& files) {
  const Theme& t = m.theme;
  const Box b = boardBox(m);
  const double reelW = m.w, reelH = m.rows * m.h, shadeW = b.w - 16, shadeH = b.h - 18;
  files[in + "board.png"] = picture(b.w + 80, b.h + 80, 40 - b.x, 40 - b.y, [&](Canvas& c) { board(c, m); });
  files[in + "sign.png"] = picture(500, 80, 250, 40, [&](Canvas& c) { sign(c, 0, 0, t); });
  files[in + "shade.png"] = picture(shadeW, shadeH, 0, 0, [&](Canvas& c) {
    c.clip(box(0, 0, shadeW, shadeH, 27), [&] {
      c.rr(0, 0, shadeW, 40, 0, lin({fade(t.ink, .55), fade(t.ink, 0)}));
      c.rr(0, shadeH - 40, shadeW, 40, 0, lin({fade(t.ink, 0), fade(t.ink, .5)}));
    });
  });
  files[in + "curtain.png"] =
      picture(178, 648, 14, 14, [&](Canvas& c) { curtain(c, 0, 0, 150, 620, false, *findFamily(t.drape)); });
  files[in + "hero.png"] = picture(176, 176, 88, 84, [&](Canvas& c) {
    actor(c, t.hero, 0, 0, 134, 0, {3.2, paper, sh(6, 10, .45)});
  });
  files[in + "icon.png"] = picture(96, 96, 48, 48, [&](Canvas& c) {
    c.c(0, 1, 44, paper, {.shadow = sh(2, 4, .4)});
    c.clip(disc(0, 1, 40), [&] { c.at(-52, -42, 0, .42, .42, [&] { tile(c, 248, 218, t, false); }); });
  });
  files[in + "glow.png"] = picture(reelW + 24, reelH + 24, 0, 0, [&](Canvas& c) {  // light over a teased reel
    c.rr(12, 12, reelW, reelH, 22, lin({fade(t.accent, .42), fade(white, .10), fade(t.accent, .42)}),
         {.stroke = lit(t.accent, .4), .width = 6, .shadow = sh(0, 20, 1, t.accent)});
  });
  files[in + "spark.png"] = picture(56, 56, 28, 28, [&](Canvas& c) {
    c.c(0, 0, 28, rad({fade(t.accent, .8), fade(t.accent, 0)}));
    c.twinkle(0, 0, 24, lit(t.accent, .7));
  });
}

// A machine without a model file is still to come: only the lobby shows it.
Files makeMachine(Recipe& r, const std::string& path) {
  const CatalogueEntry* e = catalogueEntry(path);
  if (!e) throw Fault("there is no machines/" + path + "/machine.json");
  Machine m = readMachine(r, path);
  m.theme.kind = e->kind, m.theme.title = e->title;
  const Theme& t = m.theme;
  const std::string in = path + "/";
  Files files;
  files[e->image()] = picture(248, 218, 0, 0, [&](Canvas& c) { tile(c, 248, 218, t, true); });
  if (!std::filesystem::exists(sourceOf(path + "/model.json"))) return files;
  files[e->background()] = picture(1334, kTall, 0, 0, [&](Canvas& c) { loadingScene(c, t); });
  files[in + "bg.png"] = picture(1334, kTall, 0, 0, [&](Canvas& c) { stageOf(c, m, false); });
  files[in + "bg_free.png"] = picture(1334, kTall, 0, 0, [&](Canvas& c) { stageOf(c, m, true); });
  singleParts(m, in, files);
  const Sheet symbols = symbolSheet(m), blurred = blurSheet(m);
  files[in + m.sheet + ".plist"] = symbols.plist, files[in + m.sheet + ".png"] = symbols.picture;
  files[in + "blur.plist"] = blurred.plist, files[in + "blur.png"] = blurred.picture;
  return files;
}

}  // namespace

void addMachines(Kinds& k) {
  k["machine"] = {.files = makeMachine};
}

}  // namespace art
