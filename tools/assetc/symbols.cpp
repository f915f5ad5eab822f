/*
 * Draws the symbols of a reel and reads how their tiles look. A tile begins with its face's
 * colours from the theme, takes on the keys of a recipe and is then carried in the Symbol. From
 * symbol and phase symbolPiece works out hop, growth and sway, and returns a piece that lays tile,
 * picture, label and twinkles over each other when it is drawn. The picture is a recipe of its own
 * if the symbol has one, and otherwise a coin, a gem, letters or an emoji. An unknown face or
 * shape ends in a Fault.
 */
#include "assetc/symbols.h"

#include <cmath>

#include "assetc/parts.h"

namespace art {

namespace {

const std::map<std::string, Face> kFaces = {{"top", Face::Top},   {"plain", Face::Plain}, {"letter", Face::Letter},
                                            {"wild", Face::Wild}, {"bonus", Face::Bonus}, {"none", Face::Bare}};

Paint tintOf(Face face, const Theme& t) {
  const Color sky = t.sky[1];
  const Family& drape = *findFamily(t.drape);
  switch (face) {
    case Face::Top:
      return lin({lit(t.accent, .80), lit(t.accent, .42)});
    case Face::Letter:
      return lin({lit(sky, .80), lit(sky, .45)});
    case Face::Wild:
      return lin({drape.b, drape.d});
    case Face::Bonus:
      return lin({lit(t.land[0], .45), t.land[0]});
    default:
      return lin({lit(sky, .93), lit(sky, .60)});
  }
}

Path tileOutline(const Tile& tile, Size s, double grown) {
  // Corners grow along with the outline, so that the rings around it keep an even width; a ticket
  // keeps its r. A rect of 100 by 80 with r 60 and grown 3.5 comes to 107 by 87 with r 43.5.
  const double r = std::min(tile.r, s.h * (tile.shape == "arch" ? 1 : .5));
  return outline(tile.shape, {s.w + 2 * grown, s.h + 2 * grown}, r + (tile.shape == "ticket" ? 0 : grown));
}

void drawTile(Canvas& c, Size s, const Theme& t, const Symbol& symbol, double win) {
  const Tile& tile = symbol.tile;
  const double shine = std::min(1., win * 3), less = win > 0 ? -3 : 0;
  const bool special = symbol.face == Face::Top || symbol.face == Face::Wild || symbol.face == Face::Bonus;
  if (tile.shape == "none") {
    const Color light = special ? tile.finish.fill.stops[0].color : gold.b;
    // Without a tile, wild and bonus glow even at rest; the others light up only with the win.
    const double strength = std::max(win, special && symbol.face != Face::Top ? .85 : 0);
    return c.path(disc(0, 0, s.w / 2, s.h / 2),
                  rad({fade(lit(light, .7), strength), fade(light, strength * .7), fade(light, 0)}));
  }
  if (win > 0) {
    c.path(tileOutline(tile, s, 3.5), gold.b, {.opacity = shine});
    c.path(tileOutline(tile, s, .5), white, {.opacity = shine});
  }
  // Face and edge are each 3 less in height than the tile and lie 3 apart: at a height of 100 the
  // face goes from -50 to 47, and the dark edge shows below it down to 50.
  const Size face{s.w, s.h - 3};
  c.at(0, 1.5, 0, 1, 1,
       [&] { c.path(tileOutline(tile, face, less), mix(tile.finish.fill.stops.back().color, t.ink, .45)); });
  c.at(0, -1.5, 0, 1, 1, [&] {
    tile.finish.draw(c, tileOutline(tile, face, less));
    c.path(tileOutline(tile, face, less - 2 - tile.finish.look.width), {}, {.stroke = tile.inset, .width = 2.5});
    const double k = std::max(win * .6, !special ? 0 : symbol.face == Face::Wild ? .62 : .9);
    c.c(0, 0, std::min(s.w, s.h) * .46, rad({fade(white, .95 * k), fade(white, .35 * k), fade(white, 0)}));
  });
}

// A recipe in place of an emoji is made only when it is drawn, for it may show other symbols.
Piece ownPicture(const Symbol& s, double phase) {
  // Counts how deep makePiece has come back here through symbols that show symbols. Four levels
  // pass, the fifth is refused. The destructor takes the count back, so that a Fault on the way
  // leaves it right for the next symbol.
  thread_local int depth = 0;
  struct Deeper {
    Deeper() { ++depth; }
    ~Deeper() { --depth; }
  } deeper;
  if (depth > 4) throw Fault("symbol " + s.name + " shows itself");
  Recipe r(*s.drawn, s.where);
  r.phase = phase;
  return makePiece(r);
}

bool isLetter(const std::string& s) {
  // In UTF-8 a character beyond ASCII begins with a byte of 128 or more, so an ASCII start means
  // text to be drawn as letters.
  return !s.empty() && static_cast<unsigned char>(s[0]) < 128 && s != "coin" && s != "gem";
}

void letter(Canvas& c, double x, double y, double h, const std::string& text) {
  static const std::map<std::string, const char*> families = {{"A", "coral"}, {"K", "blue"},  {"Q", "pink"},
                                                              {"J", "green"}, {"10", "gold"}, {"9", "plum"},
                                                              {"7", "coral"}, {"BAR", "ink"}};
  const auto it = families.find(text);
  const Family& f = *findFamily(it == families.end() ? "gold" : it->second);
  const double px = h * (text.size() < 3 ? .62 : text.size() < 4 ? .44 : .34);
  c.text(x, y + 4, text, px, f.d, {.font = "joy", .stroke = f.d, .width = px * .145});
  c.text(x, y, text, px, lin({f.a, f.b, f.c}), {.font = "joy", .stroke = paper, .width = px * .09});
}

void plaque(Canvas& c, double x, double bottom, double h, const std::string& text, const Family& f) {
  const double bh = h * .235, bw = std::max(h * .5, Canvas::textWidth(text, bh * .86) + bh * .6),
               y = bottom - bh - h * .065;
  c.rr(x - bw / 2 - 2, y - 2, bw + 4, bh + 4, bh * .42, paper, {.shadow = sh(2, 5, .4)});
  c.rr(x - bw / 2, y, bw, bh, bh * .36, lin({f.a, f.b, f.c}));
  c.text(x, y + bh / 2, text, bh * .86, white, {.stroke = f.d, .width = bh * .14});
}

}  // namespace

void actor(Canvas& c, const std::string& who, double x, double y, double width, double turn, const Rim& rim) {
  if (who == "coin") return coin(c, x, y, width * .42, turn, 1, rim.shadow);
  if (who == "gem") return gem(c, x, y, width * .45, gemPink, rim.shadow);
  if (isLetter(who)) return c.at(x, y, turn, 1, 1, [&] { letter(c, 0, 0, width * 1.25, who); });
  c.emoji(x, y, who, std::min(width, 136.), turn, rim);
}

Face faceNamed(const std::string& name) {
  if (!kFaces.count(name)) throw Fault("no such face: " + name);
  return kFaces.at(name);
}

Tile defaultTile(const Theme& t, Face face) {
  return {.finish = {.fill = tintOf(face, t)}, .label = face == Face::Bonus ? blue : coral};
}

Tile readTile(Recipe r, Face face, Tile tile) {
  tile.shape = r.text("shape", tile.shape), tile.r = r.number("r", tile.r), tile.gap = r.number("gap", tile.gap);
  if (tile.shape != "none") outline(tile.shape, {1, 1}, 0);  // refuses an unknown one
  tile.scale = r.number("scale", tile.scale);
  tile.inset = r.color("inset", tile.inset), tile.rim = r.color("rim", tile.rim);
  if (r.has("label")) tile.label = r.family("label");
  tile.finish = readFinish(r, tile.finish);
  for (const auto& [name, named] : kFaces) {  // a face has its own colours, or its own keys
    const auto* own = r.get(name.c_str());
    // The face's own keys are read last, over those for all faces: {"r": 10, "wild": {"r": 30}}
    // gives a wild tile 30 and the rest 10.
    if (own && named == face && own->IsObject()) tile = readTile({*own, r.where()}, face, tile);
    if (own && named == face && !own->IsObject()) tile.finish.fill = paintOf(*own);
  }
  r.checkAllRead();
  return tile;
}

std::string Symbol::frame(int number) const {
  const size_t mark = frameName.find('#');
  if (mark == frameName.npos) throw Fault(name + ": \"numbered\" needs a # for the number");
  const bool two = frameName.compare(mark, 2, "##") == 0;
  const std::string digits = (two && number < 10 ? "0" : "") + std::to_string(two ? number : number + 1);
  return name + std::string(frameName).replace(mark, 1 + two, digits);
}

Piece symbolPiece(Size cell, const Theme& t, const Symbol& s, double phase, bool roll) {
  // 0 at both ends and 1 at phase .5, so that the hop begins and ends in the standing pose; -1
  // gives that pose too.
  const double win = phase > 0 ? std::sin(M_PI * phase) : 0;
  const bool labelled = !s.label.empty();
  // The tile leaves half the gap on each side, so that the pictures of a reel join.
  const Size whole{cell.w, cell.h * s.tall}, face{whole.w - s.tile.gap, whole.h - s.tile.gap * .75};
  const double side = std::min(face.h, face.w * 1.1), y = -2 - (labelled ? side * .07 : 0);
  // Made now and not when drawn, so that a symbol within it comes back to ownPicture while the
  // depth still counts.
  const Piece own = s.drawn ? ownPicture(s, phase) : Piece{};
  const double rest = s.scale * s.tile.scale, turn = win > 0 ? std::sin(win * 9) * 4 : 0;
  double grown = rest * (roll ? 1.1 : 1 + (labelled ? .07 : .13) * win), hop = (labelled ? 3 : 10) * win * side / 144;
  // What has room above it at rest must not lose its top when it wins.
  const double room = whole.h / 2 + y - 4, high = (s.drawn ? own.body.h : side * .80) / 2;
  // room reaches from the picture's centre to 4 below the top, high is half the picture. With room
  // 66 and high 55 a growth of 1.13 fits and leaves 3.85 for the hop. A picture too tall even at
  // rest is not held back.
  if (!roll && high * rest < room) {
    grown = std::min(grown, room / high);
    hop = std::min(hop, room - high * grown);
  }
  // Holds copies of symbol and theme, as the piece may be drawn after the caller's are gone; the
  // pointer s.drawn is only tested here, not followed.
  const auto picture = [=](Canvas& c) {
    if (s.drawn) return c.at(0, y - hop, turn, grown, grown, [&] { own.draw(c); });
    const Rim rim{side * .016, s.tile.rim, {side * .035, side * .06, .40, t.ink}};
    if (!s.picture.empty()) actor(c, s.picture, 0, y - hop, side * .80 * grown, turn, rim);
  };
  return {whole, {}, [=](Canvas& c) {
            if (s.face != Face::Bare) drawTile(c, face, t, s, win);
            if (roll) return c.layer({.smear = cell.h * .125}, [&] { picture(c); });
            picture(c);
            if (labelled) plaque(c, 0, face.h / 2, std::min(face.h, cell.h), s.label, s.tile.label);
            if (win <= .4) return;
            c.twinkle(14 - face.w / 2, 12 - face.h / 2, 13 * win),
                c.twinkle(face.w / 2 - 12, face.h / 2 - 18, 10 * win);
          }};
}

}  // namespace art
