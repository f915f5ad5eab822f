// Lettering: flat titles, the raised words of the big moments, the logo.
#include <cmath>

#include "assetc/kinds.h"
#include "assetc/parts.h"

namespace art {

// Draws lettering as stacked passes of the same text, from the widest stroke at the back to the
// bare face in front. Each maker reads its settings from a recipe, measures the text and returns a
// piece with size, margin and a drawing closure. Words and the logo fill a `Raised` and share one
// routine, while titles and labels take flatter paths.
void title(Canvas& c, double x, double y, const std::string& text, double px, Color accent, Color outline,
           double anchor) {
  const Paint fill = lin({{white, .15}, {lemon, .55}, {mix(accent, lemon, .45), 1}});
  c.text(x, y + px * .08, text, px, outline, {.font = "joy", .anchor = anchor, .stroke = outline, .width = px * .30});
  c.text(x, y, text, px, fill, {.font = "joy", .anchor = anchor, .stroke = outline, .width = px * .24});
}

namespace {

struct Raised {  // copies downward, then rims from the outside in, then the face
  Color side, rim, inner;
  double depth, outer, middle;
  std::vector<Stop> face;
  // Stays gold for the logo; `makeWord` replaces it with the family's dark tone.
  Color under = gold.d;
};

void raised(Canvas& c, const std::string& text, double px, const Raised& how) {
  const Letters outer{.font = "joy", .stroke = how.side, .width = px * how.outer};
  c.layer({.shadow = sh(px * .08, px * .17, .6)}, [&] {
    // Deepest copy first, so each higher one covers it. A depth of 16.05 gives nine copies, from
    // 16.05 down to .05; zero or less gives none.
    for (double dy = how.depth; dy > 0; dy -= 2) c.text(0, dy, text, px, how.side, outer);
  });
  c.text(0, 0, text, px, how.rim, {.font = "joy", .stroke = how.rim, .width = px * how.outer});
  // `middle` must stay below `outer` or the rim vanishes: for a word at px 150 the strokes are
  // 25.5 and 45 wide.
  c.text(0, 0, text, px, how.inner, {.font = "joy", .stroke = how.inner, .width = px * how.middle});
  // Sits slightly lower than the face, which then hides all but a thin lower edge.
  c.text(0, px * .035, text, px, how.under, {.font = "joy"});
  c.text(0, 0, text, px, lin(how.face, 0, -px * .62, 0, px * .62, true), {.font = "joy"});
}

Piece makeWord(Recipe& r) {
  const std::string text = r.text("word");
  const double px = r.number("px", 150), depth = r.number("depth", px * .107);
  const std::string name = r.text("family", "coral");
  const Family f = r.family("family", "coral");
  const Paint face = r.paint("face", {});
  if (text.empty()) throw Fault("\"word\" needs its letters");
  Raised how{"#7A2A10", paper, f.c, depth, .30, .17, {{white, 0}, {gold.a, .35}, {gold.b, .65}, {"#FF9A2E", 1}}};
  how.under = f.d;
  if (name == "gold") how.inner = "#7A3300", how.face = {white, lemon, gold.a, gold.b};
  if (name != "coral" && name != "gold") how.side = drk(f.d, .3);
  // Comes after the family choices, so a given paint wins even over gold. Only its stops are used;
  // `raised` sets the direction itself.
  if (face.kind == Paint::Linear) how.face = face.stops;
  if (face.kind == Paint::Plain) how.face = {lit(face.stops[0].color, .7), face.stops[0].color};
  const double w = Canvas::textWidth(text, px, {.font = "joy"});
  // The width was measured without strokes, so the margin must hold rims and shadow: 46.5 and 91.5
  // at px 150.
  return {{w, px}, {px * .15 + 24, px * .45 + 24}, [=](Canvas& c) { raised(c, text, px, how); }};
}

Piece makeLogo(Recipe& r) {
  const double px = r.number("logo", 158);
  const bool glow = r.flag("glow", true);
  const double w = Canvas::textWidth("Quillora", px, {.font = "joy"});
  return {
      {w, px}, {px * .28 + 20, px * .45 + 20}, [=](Canvas& c) {
        // Painted first, so that it lies behind the letters.
        if (glow) c.path(disc(0, 0, w * .5, px * .5), fade(mint, .35), {.soften = px * .12});
        Raised how{edge, paper, ink7, px * .076, .24, .135, {{white, 0}, {gold.a, .30}, {gold.b, .62}, {"#FF8A3C", 1}}};
        raised(c, "Quillora", px, how);
      }};
}

Piece makeTitle(Recipe& r) {
  const std::string text = r.text("title");
  const double px = r.number("px", 33);
  const Color accent = r.color("accent", gold.b), outline = r.color("outline", ink9);
  return {{Canvas::textWidth(text, px, {.font = "joy"}), px * 1.2}, {8, 8}, [=](Canvas& c) {
            title(c, 0, 0, text, px, accent, outline);
          }};
}

Piece makeLabel(Recipe& r) {
  const std::string text = r.text("label"), font = r.text("font", "ui");
  const double px = r.number("px", 28), spacing = r.number("spacing", 0);
  const Paint color = r.paint("color", white);
  double width = 0;
  Color outline = ink9;
  if (const auto* v = r.get("outline")) {
    if (!v->IsArray() || v->Size() != 2 || !(*v)[0].IsNumber()) throw Fault("\"outline\" must be [width, colour]");
    width = (*v)[0].GetDouble(), outline = colorOf((*v)[1]);
  }
  if (font != "ui" && font != "soft" && font != "joy") throw Fault("\"font\" is ui, soft or joy");
  // The closure keeps this pointer after `font` is gone, so it must point to a literal.
  const char* name = font == "joy" ? "joy" : font == "soft" ? "soft" : "ui";
  const double w = Canvas::textWidth(text, px, {.font = name, .spacing = spacing});
  // Half the outline falls outside the letters: a width of 6 gives a margin of 7.
  return {{w, px}, {4 + width / 2, 4 + width / 2}, [=](Canvas& c) {
            c.text(0, 0, text, px, color, {.font = name, .stroke = outline, .width = width, .spacing = spacing});
          }};
}

}  // namespace

void addWords(Kinds& k) {
  k["word"] = {.piece = makeWord};
  k["logo"] = {.piece = makeLogo};
  k["title"] = {.piece = makeTitle};
  k["label"] = {.piece = makeLabel};
}

}  // namespace art
