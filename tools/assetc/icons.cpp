// Signs drawn in lines, where an emoji would not read at 20 pixels.
#include <cmath>
#include <functional>

#include "assetc/kinds.h"
#include "assetc/parts.h"

namespace art {

namespace {

using Draw = std::function<void(Canvas&, const Paint&)>;  // in a square from -10 to 10

// The path is parsed once, when the icon is made, and reused at each drawing.
Draw strokes(const char* path, double width = 4.2) {
  return [p = Path(path), width](Canvas& c, const Paint& ink) { c.line(p, ink, width); };
}
// The outline in the same ink thickens the filled shape by half of `round` on each side, .8 by
// default. Small details need that much room.
Draw shape(const char* path, double round = 1.6) {
  return [p = Path(path), round](Canvas& c, const Paint& ink) { c.path(p, ink, {.stroke = ink, .width = round}); };
}
// Draws `a` first, so `b` lies on top where they overlap. Calls can be nested for three parts.
Draw both(Draw a, Draw b) {
  return [a = std::move(a), b = std::move(b)](Canvas& c, const Paint& ink) { a(c, ink), b(c, ink); };
}
Draw letterIcon(const char* text) {
  // Only the pointer is captured, so the text must live as long as the icon. The string literals
  // in the table do.
  return [text](Canvas& c, const Paint& ink) { c.text(0, 0, text, 25, ink, {.font = "joy"}); };
}

void gear(Canvas& c, const Paint& ink) {
  // Eight teeth, 45 degrees apart. Each reaches from 10 to 4 units off the centre and so overlaps
  // the ring, whose outer edge is at 5.4 + 2 = 7.4.
  for (int i = 0; i < 8; ++i) c.at(0, 0, i * 45, 1, 1, [&] { c.rr(-2.1, -10, 4.2, 6, 1.2, ink); });
  c.path(disc(0, 0, 5.4), {}, {.stroke = ink, .width = 4});
}
void clock(Canvas& c, const Paint& ink) {
  c.path(disc(0, 0, 8.4), {}, {.stroke = ink, .width = 3});
  // One line makes both hands: from the top down to the middle, then out to the lower right.
  c.line(Path("M0 -4.6V0.4L3.6 2.6"), ink, 2.8);
}

// Built at the first call and kept to the end of the program, so references and iterators into it
// stay valid. A new entry is enough to make a sign known to both hasIcon and icon. The y axis
// points down: the tip of "up" is at -5.
const std::map<std::string, Draw>& drawn() {
  static const std::map<std::string, Draw> all = {
      {"menu", strokes("M-9 -7.4H9M-9 0H9M-9 7.4H9", 4.1)},
      {"home", shape("M-9.4 0L0 -8.8L9.4 0L6.8 0L6.8 7.8L2.3 7.8L2.3 2.4L-2.3 2.4L-2.3 7.8L-6.8 7.8L-6.8 0Z")},
      {"x", strokes("M-6 -6L6 6M6 -6L-6 6", 4.6)},
      {"plus", strokes("M-8 0H8M0 -8V8", 5.4)},
      {"minus", strokes("M-8 0H8", 5.4)},
      {"left", strokes("M4 -8L-5 0L4 8", 4.8)},
      {"right", strokes("M-4 -8L5 0L-4 8", 4.8)},
      {"up", strokes("M-8 4L0 -5L8 4", 4.8)},
      {"down", strokes("M-8 -4L0 5L8 -4", 4.8)},
      {"play", shape("M-5 -7.4L8 0L-5 7.4Z", 3)},
      {"pause", shape("M-6.4 -7H-2.8V7H-6.4ZM2.8 -7H6.4V7H2.8Z", 2)},
      {"first", both(shape("M7 -7V7L-4 0Z", 2.4), strokes("M-8 -7.4V7.4", 3.4))},
      {"last", both(shape("M-7 -7V7L4 0Z", 2.4), strokes("M8 -7.4V7.4", 3.4))},
      {"lock", both(shape("M-7 -1.4H7V8.4H-7Z", 2.4), strokes("M-4.6 -2V-5C-4.6 -10.6 4.6 -10.6 4.6 -5V-2", 2.9))},
      {"check", strokes("M-8 .6L-2.2 6.6L8.4 -6.4", 4.6)},
      {"question", letterIcon("?")},
      {"info", letterIcon("i")},
      {"alert", letterIcon("!")},
      {"gear", gear},
      {"download", strokes("M0 -9V4M-6 -1.4L0 4.4L6 -1.4M-8 9H8", 3.4)},
      {"sound", both(shape("M-9 -3.4H-5.4L0 -7.6V7.6L-5.4 3.4H-9Z", 2),
                     strokes("M4 -4C6 -1.6 6 1.6 4 4M7 -7C10.4 -3 10.4 3 7 7", 2.3))},
      {"mute", both(shape("M-9 -3.4H-5.4L0 -7.6V7.6L-5.4 3.4H-9Z", 2), strokes("M4 -3.4L9.6 3.4M9.6 -3.4L4 3.4", 2.5))},
      {"music", both(strokes("M-4 6V-7L7.6 -8.6V4", 2.6),
                     both(shape("M-4 6A3 2.4 0 1 1 -4 5.9Z", 1), shape("M7.6 4A3 2.4 0 1 1 7.6 3.9Z", 1)))},
      {"mail", both(strokes("M-9 -6.4H9V6.4H-9Z", 2.7), strokes("M-8.6 -5.6L0 1.4L8.6 -5.6", 2.7))},
      {"star", [](Canvas& c, const Paint& ink) { c.path(star5(0, .6, 9.6), ink, {.stroke = ink, .width = 1.8}); }},
      {"heart", [](Canvas& c, const Paint& ink) { c.path(heart(0, .6, 9.4), ink); }},
      {"gift", both(shape("M-8 -.6H8V8.6H-8Z", 1.6),
                    both(strokes("M-9.4 -3.4H9.4", 3.6),
                         strokes("M0 -4C-2 -10.6 -8 -8.6 -4.6 -4.6M0 -4C2 -10.6 8 -8.6 4.6 -4.6", 2)))},
      {"user", both(shape("M0 -9.4A4.2 4.2 0 0 1 0 -1A4.2 4.2 0 0 1 0 -9.4Z", 1),
                    shape("M-8.2 8.6C-8.2 -1 8.2 -1 8.2 8.6Z", 1.6))},
      {"refresh", both(strokes("M7.4 2.4A7.8 7.8 0 1 1 5.6 -5.4", 3.2), shape("M8.6 -9V-2.4H2Z", 1))},
      {"share", both(strokes("M5.6 -6L-5.6 0L5.6 6", 2.6),
                     shape("M6 -9A3 3 0 1 1 5.9 -9ZM-6 -3A3 3 0 1 1 -6.1 -3ZM6 3A3 3 0 1 1 5.9 3Z", .6))},
      {"camera",
       both(strokes("M-9 -4.4H-5L-3.4 -7.4H3.4L5 -4.4H9V7.4H-9Z", 2.5), strokes("M0 -1.6A3 3 0 1 1 -.1 -1.6", 2.4))},
      {"trophy",
       both(shape("M-5.4 -9H5.4C5.4 0 3 2 0 2.4C-3 2 -5.4 0 -5.4 -9ZM-1 2H1V6H-1ZM-4.6 6.6H4.6V8.6H-4.6Z", 1.2),
            strokes("M-6 -7H-9C-9 -2.6 -7.4 -1.4 -4.6 -1M6 -7H9C9 -2.6 7.4 -1.4 4.6 -1", 1.9))},
      {"clock", clock},
      {"cart", both(strokes("M-10 -8H-6.6L-4 3.4H6.4L8.8 -4.4H-5.6", 2.7),
                    shape("M-3 8.4A1.9 1.9 0 1 1 -3 8.3ZM7 8.4A1.9 1.9 0 1 1 7 8.3Z", .6))},
      {"search", strokes("M-2 -8.6A6.2 6.2 0 1 1 -2.1 -8.6M2.8 3L8.4 8.6", 3.3)},
      {"wifi", both(strokes("M-9 -2.6C-4 -7.6 4 -7.6 9 -2.6M-5.2 1.8C-2 -1.4 2 -1.4 5.2 1.8", 2.7),
                    shape("M0 7A1.8 1.8 0 1 1 .1 7Z", .6))},
      {"grid", shape("M-8 -8H-2V-2H-8ZM2 -8H8V-2H2ZM-8 2H-2V8H-8ZM2 2H8V8H2Z", 1.8)},
  };
  return all;
}

Piece makeIcon(Recipe& r) {
  const std::string name = r.text("icon");
  // Must precede the look at name[0] below, which would find no character in an empty name.
  if (name.empty()) throw Fault("\"icon\" needs a name");
  const double px = r.number("px", 40), outline = r.number("outline", 0);
  const Paint color = r.paint("color", white);
  const Color rim = r.color("outlineColor", ink9);
  // An unknown name is accepted if its first byte is 128 or more, as in the UTF-8 of an emoji;
  // icon() then draws it as one. A misspelt plain name stops here. The cast matters where char is
  // signed, since such bytes would be negative there.
  if (!hasIcon(name) && static_cast<unsigned char>(name[0]) < 128) throw Fault("no such icon: " + name);
  // The second pair grows with the outline, because the shifted copies reach that much further
  // out. Everything is captured by value for the later drawing.
  return {{px, px}, {4 + outline, 4 + outline}, [=](Canvas& c) {
            // The outline is made of 16 copies in the rim colour, 22.5 degrees apart and each
            // moved by the outline's width. With 6, copy 0 lies at (6, 0) and copy 4 at (0, 6).
            // The icon itself must come last to cover their middle.
            for (int i = 0; outline > 0 && i < 16; ++i)
              icon(c, name, outline * std::cos(i * M_PI / 8), outline * std::sin(i * M_PI / 8), px, rim);
            icon(c, name, 0, 0, px, color);
          }};
}

}  // namespace

// These three names are not in the table but have branches of their own in icon(), so both lists
// must be kept the same.
bool hasIcon(const std::string& name) {
  return drawn().count(name) || name == "coin" || name == "gem" || name == "quill";
}

// Draws around (x, y), about `px` large. `color` is used only for signs from the table; the other
// branches don't pass it on.
void icon(Canvas& c, const std::string& name, double x, double y, double px, const Paint& color) {
  if (name == "coin") return coin(c, x, y, px * .48);
  if (name == "gem") return gem(c, x, y, px * .48, gemPink);
  if (name == "quill") return quill(c, x - px * .22, y + px * .48, px / 250, 24, coral);
  const auto it = drawn().find(name);
  // No fault is raised here for an unknown name: it goes to the emoji drawing as it is. Callers
  // who want an error have to ask hasIcon first.
  if (it == drawn().end()) return c.emoji(x, y, name, px * 1.06, 0, {.r = 0, .shadow = {2, 4, .4}});
  // The signs are 20 units wide, so px / 20 is the scale. At 40 pixels it is 2, and a stroke of
  // 4.2 units becomes 8.4 pixels wide.
  c.at(x, y, 0, px / 20, px / 20, [&] { it->second(c, color); });
}

void addIcons(Kinds& k) {
  k["icon"] = {.piece = makeIcon};
}

}  // namespace art
