/*
 * Finds font files by name, measures text in fractions of an em and draws it as white masks that
 * are coloured when they are put on a surface. face() resolves a name to a path and keeps one Face
 * for each path, whose ruler font of fixed size gives the widths. Face::draw() opens the font at
 * the wanted size instead, through a short list of recently used ones. Its mask carries the
 * offsets to pen and baseline by which stamp() places and blends it. The caches are shared by all
 * callers and have no lock, so use belongs on one thread.
 */
#include "engine/text/fonts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <list>
#include <map>

#include "engine/core/log.h"
#include "engine/io/files.h"

namespace engine {
namespace {

constexpr int kRuler = 200;  // pixels per em of the measuring size
constexpr size_t kOpenSizes = 32;
// In ems. Digits share one width, so a number that counts up does not change its length until it
// gains a digit.
constexpr float kDigit = 0.6f, kComma = 0.3f;

// The look's fonts, by what their names are recognised by.
struct Known {
  // Written in lower case, because pathOf compares it with the lowered name.
  std::string_view part, file;
};
constexpr std::string_view kLabelFile = "LeagueSpartan-ExtraBold.otf", kMessageFile = "LeagueSpartan-SemiBold.otf";
constexpr Known kKnown[] = {
    {"lemonada", "Lemonada-Bold.otf"}, {"semibold", kMessageFile}, {"extrabold", kLabelFile}, {"ultra", kLabelFile}};

bool ready() {
  // Runs once, at the first call; a failure is remembered and not tried again.
  static const bool works = TTF_Init() == 0;
  return works;
}

// Of an installed font, when the game brings none.
std::string installed(std::string_view file) {
  namespace fs = std::filesystem;
  // With an error code the iterator does not throw: a folder that does not exist just ends the
  // loop.
  std::error_code fault;
  fs::recursive_directory_iterator at("/usr/share/fonts", fs::directory_options::skip_permission_denied, fault), end;
  for (; !fault && at != end; at.increment(fault)) {
    if (at->path().filename() == file) return at->path().string();
  }
  return "";
}

std::string shipped(std::string_view file) {
  const std::string own = files().find("font/" + std::string(file));
  return own.empty() ? installed(file) : own;
}

std::string pathOf(std::string_view font, Usual usual) {
  if (font.empty()) return shipped(usual == Usual::Label ? kLabelFile : kMessageFile);
  // Tries the name as given and then under "font/", each bare, with ".otf" and with ".ttf". A bare
  // name may also be that of a folder, which is passed over.
  for (const std::string& name : {std::string(font), "font/" + std::string(font)}) {
    for (const char* ending : {"", ".otf", ".ttf"}) {
      const std::string path = files().find(name + ending);
      if (!path.empty() && !files().isFolder(path)) return path;
    }
  }
  std::string low(font);
  // The cast matters: tolower is undefined for negative values, which bytes above 127 can be as
  // plain char.
  std::transform(low.begin(), low.end(), low.begin(), [](unsigned char c) { return std::tolower(c); });
  for (const Known& k : kKnown) {
    if (low.find(k.part) != low.npos) return shipped(k.file);
  }
  return shipped(kMessageFile);
}

// Fonts opened for drawing; the one used longest ago gives way.
struct OpenSize {
  std::string path;
  int eighths, outline;  // of a pixel, pixels
  FontPtr font;
};

// Points times dpi / 72 gives pixels, so at 9 dpi a unit is an eighth: 224 opens the font at 28
// pixels.
FontPtr open(const std::string& path, int eighths) {
  // An eighth of a pixel per unit: the sizes between whole pixels keep scaled glyphs sharp.
  FontPtr f(TTF_OpenFontDPI(path.c_str(), eighths, 9, 9));
  if (f) TTF_SetFontHinting(f.get(), TTF_HINTING_LIGHT_SUBPIXEL);
  return f;
}

TTF_Font* sized(const std::string& path, float px, int outline) {
  static auto* all = new std::list<OpenSize>;
  // Rounded to eighths, so nearly equal sizes share an entry: 28.3 becomes 226, which is 28.25
  // pixels. One pixel is the least.
  const int eighths = std::max(8, static_cast<int>(std::lround(px * 8)));
  const auto found = std::find_if(all->begin(), all->end(), [&](const OpenSize& o) {
    return o.eighths == eighths && o.outline == outline && o.path == path;
  });
  if (found != all->end()) {
    // Moves the entry to the front without copying it, so the last one is the one used longest
    // ago.
    all->splice(all->begin(), *all, found);
    return found->font.get();
  }
  FontPtr f = open(path, eighths);
  if (!f) return nullptr;
  // The outline is a setting of the open font, which is why it is part of the key: plain and
  // outlined text need separate entries.
  TTF_SetFontOutline(f.get(), outline);
  all->push_front({path, eighths, outline, std::move(f)});
  // The list owns the fonts, so a returned pointer is good until enough other sizes have pushed
  // its entry out; it should not be stored.
  if (all->size() > kOpenSizes) all->pop_back();
  return all->front().font.get();
}

uint32_t nextGlyph(std::string_view utf8, size_t& at) {
  // The first byte tells how many of its bits count, and each following byte adds six: C3 A9 gives
  // 3, then 3 << 6 | 29 hex, which is E9. at moves on by at least one byte and must be inside the
  // text.
  const auto first = static_cast<unsigned char>(utf8[at++]);
  uint32_t code = first < 0x80 ? first : first < 0xe0 ? first & 0x1f : first < 0xf0 ? first & 0xf : first & 7;
  while (at < utf8.size() && (utf8[at] & 0xc0) == 0x80) code = code << 6 | (utf8[at++] & 0x3f);
  return code;
}

// Glyphs with accents may be higher than the font says; the picture then begins above its usual first row.
int riseOf(std::string_view utf8, TTF_Font* f) {
  int rise = 0, top = 0;
  for (size_t at = 0; at < utf8.size();) {
    if (TTF_GlyphMetrics32(f, nextGlyph(utf8, at), nullptr, nullptr, nullptr, &top, nullptr) == 0) {
      // With an ascent of 30 and a glyph that reaches 34, the picture begins 4 rows higher.
      rise = std::max(rise, top - TTF_FontAscent(f));
    }
  }
  return rise;
}

}  // namespace

void CloseFont::operator()(TTF_Font* f) const {
  TTF_CloseFont(f);
}

Face::Face(std::string path) : path_(std::move(path)) {
  if (ready() && !path_.empty()) ruler_ = open(path_, kRuler * 8);
  // The face stays without a ruler; widths are then 0 and draw gives an empty mask.
  if (!ruler_) {
    logf("Font \"%s\" cannot be used", path_.c_str());
    return;
  }
  int top = 0;
  if (TTF_GlyphMetrics32(ruler_.get(), 'H', nullptr, nullptr, nullptr, &top, nullptr) == 0) {
    // Height of a capital H in ems: 140 pixels on the ruler of 200 would be 0.7.
    capital_ = static_cast<float>(top) / kRuler;
  }
  const char* family = TTF_FontFaceFamilyName(ruler_.get());
  if (family && std::string_view(family).starts_with("Lemonada")) under_ = 0.08f;
}

float Face::width(std::string_view utf8) const {
  int w = 0;
  // The copy is there because SDL_ttf wants a string that ends in a zero byte, which a view does
  // not promise.
  if (!ruler_ || utf8.empty() || TTF_SizeUTF8(ruler_.get(), std::string(utf8).c_str(), &w, nullptr) != 0) return 0;
  return static_cast<float>(w) / kRuler;
}

float Face::advance(std::string_view glyph) const {
  if (glyph.size() == 1 && glyph[0] >= '0' && glyph[0] <= '9') return kDigit;
  if (glyph == "," || glyph == ".") return kComma;
  auto known = advances_.find(glyph);
  // Each other glyph is measured once and then taken from the map.
  if (known == advances_.end()) known = advances_.emplace(glyph, width(glyph)).first;
  return known->second;
}

bool Face::shows(std::string_view utf8) const {
  for (size_t at = 0; ruler_ && at < utf8.size();) {
    const uint32_t code = nextGlyph(utf8, at);
    int bottom = 0, top = 0;
    if (TTF_GlyphIsProvided32(ruler_.get(), code) == 0) continue;
    TTF_GlyphMetrics32(ruler_.get(), code, nullptr, nullptr, &bottom, &top, nullptr);
    // A space is provided by the font but has no height, so a text of spaces alone does not count
    // as shown.
    if (top > bottom) return true;  // no blank
  }
  return false;
}

size_t Face::fitting(std::string_view utf8, float em) const {
  constexpr size_t kLine = 512;  // bytes: a long text would be measured to its end for each of its lines
  if (utf8.size() > kLine) {
    size_t half = utf8.size() / 2;
    while (half > 0 && (utf8[half] & 0xC0) == 0x80) --half;
    // If the line breaks within the first half, the rest need not be measured. The half was moved
    // back to the start of a character, so none is cut; when all of it fits, the whole text is
    // measured after all.
    if (const size_t fits = fitting(utf8.substr(0, half), em); fits < half) return fits;
  }
  int extent = 0, count = 0;
  if (!ruler_ ||
      TTF_MeasureUTF8(ruler_.get(), std::string(utf8).c_str(), static_cast<int>(em * kRuler), &extent, &count)) {
    // Without a measurement everything is said to fit, so a caller cutting lines takes the text as
    // one.
    return utf8.size();
  }
  size_t at = 0;
  while (at < utf8.size() && count >= 0) {
    // SDL_ttf counts characters, but the result is in bytes. For "éa" and a count of 1 the loop
    // passes both bytes of the first letter and stops at 2.
    if ((utf8[at] & 0xC0) != 0x80 && count-- == 0) break;
    ++at;
  }
  return at;
}

GlyphMask Face::draw(std::string_view utf8, float px, int outline) const {
  GlyphMask m;
  if (!ruler_ || utf8.empty()) return m;
  TTF_Font* plain = sized(path_, px, 0);
  TTF_Font* f = outline > 0 ? sized(path_, px, outline) : plain;
  if (!f || !plain) return m;
  // Drawn in white, so that the alpha is all stamp needs and one mask serves for any ink.
  m.pixels.reset(TTF_RenderUTF8_Blended(f, std::string(utf8).c_str(), {255, 255, 255, 255}));
  m.left = outline;
  // Row of the baseline in the picture, from the plain font: ascent 30, rise 4 and outline 2 make
  // 36. Plain and outlined masks thus line up at the same pen.
  m.base = TTF_FontAscent(plain) + riseOf(utf8, plain) + outline;
  return m;
}

const Face& face(std::string_view font, Usual usual) {
  static auto* byName = new std::map<std::string, const Face*, std::less<>>;
  static auto* byPath = new std::map<std::string, Face, std::less<>>;
  // The empty name means a different font for each usage, so the message font is kept under its
  // file name and the label font under the empty one.
  const std::string_view name = font.empty() && usual == Usual::Message ? kMessageFile : font;
  if (const auto known = byName->find(name); known != byName->end()) return *known->second;
  // Map entries do not move, so the pointers in byName and the references given out stay good.
  // Names that lead to the same file share a Face.
  const auto load = [](const std::string& path) { return &byPath->try_emplace(path, path).first->second; };
  const Face* f = load(pathOf(font, usual));
  if (!f->usable()) f = load(shipped(kMessageFile));
  // Stored under the name asked for even when another font stands in, so the search and its log
  // line are not repeated.
  byName->emplace(name, f);
  return *f;
}

Color Ramp::at(int row) const {
  const float last = static_cast<float>(stops.size() - 1);
  // Rows outside the ramp take the colour of its nearer end. With three stops, top 10 and height
  // 20, row 15 gives 0.25 * 2 = 0.5, halfway between the first two. There must be at least one
  // stop, and a height other than 0.
  const float place = std::clamp((static_cast<float>(row) - top) / height, 0.0f, 1.0f) * last;
  const auto i = static_cast<size_t>(place);
  if (i + 1 >= stops.size()) return stops.back();
  const Color a = stops[i], b = stops[i + 1];
  const float t = place - static_cast<float>(i);
  const auto mix = [t](uint8_t x, uint8_t y) { return static_cast<uint8_t>(std::lround(std::lerp(x, y, t))); };
  return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), mix(a.a, b.a)};
}

void stamp(SDL_Surface* onto, const GlyphMask& mask, int penX, int baseY, const Ramp& ink) {
  if (!mask.pixels) return;
  // Upper left corner of the mask on the surface. It may be negative; both loops then start inside
  // the mask and stop at the surface's edge.
  const int x0 = penX - mask.left, y0 = baseY - mask.base;
  for (int y = std::max(0, -y0); y < mask.pixels->h && y0 + y < onto->h; ++y) {
    const uint32_t* from = rowOf(mask.pixels.get(), y);
    uint32_t* to = rowOf(onto, y0 + y);
    // The row is that of the surface, not of the mask, so glyphs of different heights share one
    // gradient.
    const Color c = ink.at(y0 + y);
    for (int x = std::max(0, -x0); x < mask.pixels->w && x0 + x < onto->w; ++x) {
      const uint32_t a = (from[x] >> 24) * c.a / 255;
      uint32_t& p = to[x0 + x];
      if (a == 0) {  // the colour counts when the picture is scaled
        if (p == 0) p = c.r << 16 | c.g << 8 | c.b;
        continue;
      }
      // Puts the ink over what is there, with colours not multiplied by alpha. For a = 128 on an
      // opaque pixel, below is 127 and sum 255. a is above 0 here, so the division by sum is
      // defined.
      const uint32_t below = (p >> 24) * (255 - a) / 255, sum = a + below;
      const auto mix = [&](uint32_t mine, uint32_t theirs) { return (mine * a + theirs * below) / sum; };
      p = sum << 24 | mix(c.r, p >> 16 & 255) << 16 | mix(c.g, p >> 8 & 255) << 8 | mix(c.b, p & 255);
    }
  }
}

}  // namespace engine
