/*
 * Turns a list of piece recipes into one drawing. For each entry a ring, a path or a strewn field
 * gives the copies, rows then multiply them, and the entry's pieces are dealt out to the copies in
 * turn. All of this is settled while the list is read, so the faults raised here come before
 * anything is drawn. The returned function only walks the finished copies.
 */
#include "assetc/placing.h"

#include <cmath>
#include <random>

namespace art {

namespace {

using rapidjson::Value;

struct Copy {  // from the piece's own place, y downward
  double x = 0, y = 0, turn = 0, scale = 1;
};

// The size is tested first, so v[0] is not read from an empty list. The limit of 1000 bounds the
// copies of one step, but rows multiply what is already there.
std::vector<double> countAnd(Recipe& r, const char* key, size_t least, const char* form) {
  std::vector<double> v = r.numbers(key);
  if (v.size() < least || v[0] < 1 || v[0] > 1000) throw Fault("\"" + std::string(key) + "\" is " + form);
  return v;
}

// Every copy so far becomes the middle of a row.
void repeat(Recipe& r, const char* key, std::vector<Copy>& copies) {
  if (!r.has(key)) return;
  const auto v = countAnd(r, key, 3, "[count, step x, step y]");
  std::vector<Copy> all;
  for (int i = 0; i < v[0]; ++i)
    for (Copy copy : copies) {
      // Counts from the middle: four copies with a step of 10 land at -15, -5, 5 and 15. Step y
      // points upward while a Copy has y downward, hence the minus.
      const double steps = i - (v[0] - 1) / 2;
      copy.x += steps * v[1], copy.y -= steps * v[2];
      all.push_back(copy);
    }
  copies = all;
}

std::vector<Copy> ring(Recipe& r) {
  const auto v = countAnd(r, "ring", 2, "[count, radius] or [count, radius, from, to], in degrees from the top");
  const bool arc = v.size() >= 4;
  std::vector<Copy> all;
  for (int i = 0; i < v[0]; ++i) {
    // An arc has a copy at both ends, so it divides by one less than the count: three from -90 to
    // 90 stand at -90, 0 and 90. A full circle divides by the count, or the last copy would cover
    // the first. The maximum keeps a single copy from dividing by zero.
    const double turn = arc ? std::lerp(v[2], v[3], i / std::max(1., v[0] - 1)) : 360 * i / v[0];
    all.push_back({v[1] * std::sin(turn * M_PI / 180), -v[1] * std::cos(turn * M_PI / 180), turn});
  }
  return all;
}

std::vector<Copy> along(Recipe& r) {
  const Value& v = *r.get("along");
  if (!v.IsArray() || v.Size() != 2 || !v[0].IsInt() || !v[1].IsString()) throw Fault("\"along\" is [count, path]");
  std::vector<Copy> all;
  for (const Station& s : stationsAlong(Path(v[1].GetString()), std::max(1, v[0].GetInt())))
    all.push_back({s.x, s.y, s.turn});
  return all;
}

std::vector<Copy> strew(Recipe& r) {
  const auto v = countAnd(r, "strew", 3, "[count, width, height]");
  // Seeded from the recipe's own numbers, so the same recipe is strewn the same way each time.
  std::mt19937 dice(static_cast<unsigned>(v[0] + v[1] + v[2]));
  std::uniform_real_distribution<> any(-.5, .5);
  std::vector<Copy> all;
  // Each copy keeps to its own slot across the width: four over 100 have slots around -37.5,
  // -12.5, 12.5 and 37.5 and stray up to 12.5. Turns reach 25 degrees either way, sizes run from
  // .6 to 1.1.
  for (int i = 0; i < v[0]; ++i)
    all.push_back({((i + .5 + any(dice)) / v[0] - .5) * v[1], any(dice) * v[2], any(dice) * 50, .85 + any(dice) * .5});
  return all;
}

// The piece, or with "each" one for every change in that list.
std::vector<Piece> variants(Recipe& own, const Recipe& outer) {
  const Value* each = own.get("each");
  if (!each) return {makePiece(own.value(), outer)};
  if (!each->IsArray() || each->Empty()) throw Fault("\"each\" is a list of changed keys");
  std::vector<Piece> all;
  for (const Value& change : each->GetArray()) {
    if (!change.IsObject()) throw Fault("\"each\" is a list of changed keys");
    rapidjson::Document d;
    auto& a = d.GetAllocator();
    d.CopyFrom(own.value(), a);
    for (const auto& m : change.GetObject()) {
      // A new key needs an empty value first, which the next line fills. Changed values replace
      // the old ones whole; they are not merged.
      if (!d.HasMember(m.name)) d.AddMember(Value(m.name, a), Value(), a);
      d[m.name].CopyFrom(m.value, a);
    }
    all.push_back(makePiece(d, outer));
  }
  return all;
}

Drawing placed(const Value& v, const Recipe& outer) {
  if (!v.IsObject()) throw Fault("a piece is an object in braces");
  Recipe r(v, outer.where());
  const Size at = r.size("at", {}), scale = r.size("scale", {1, 1});
  const double turn = r.number("rot", 0), alpha = r.number("alpha", 255) / 255;
  const bool flip = r.flag("flip"), mirror = r.flag("mirror"), upright = r.flag("upright");
  std::vector<Copy> copies(1);
  // If several are given, the last of these three wins. Rows come after them and repeat the whole
  // arrangement.
  if (r.has("ring")) copies = ring(r);
  if (r.has("along")) copies = along(r);
  if (r.has("strew")) copies = strew(r);
  repeat(r, "row", copies), repeat(r, "rows", copies);
  const Drawing side = [=, pieces = variants(r, outer)](Canvas& c) {
    for (size_t i = 0; i < copies.size(); ++i) {
      const Copy& p = copies[i];
      c.at(at.w + p.x, p.y - at.h, turn + (upright ? 0 : p.turn), (flip ? -scale.w : scale.w) * p.scale,
           scale.h * p.scale, [&] { pieces[i % pieces.size()].draw(c); });
    }
  };
  return [=](Canvas& c) {
    const auto both = [&] {
      side(c);
      // Mirrored about the middle of the surrounding drawing, not of the piece: what stands at 50
      // appears again at -50.
      if (mirror) c.at(0, 0, 0, -1, 1, [&] { side(c); });
    };
    // Fading goes through one layer, so overlapping copies fade as a whole and do not shine
    // through each other.
    alpha < 1 ? c.layer({.opacity = alpha}, both) : both();
  };
}

}  // namespace

Drawing placedPieces(Recipe& r, const char* key) {
  std::vector<Drawing> all;
  if (const Value* list = r.get(key)) {
    if (!list->IsArray()) throw Fault("\"" + std::string(key) + "\" must be a list of recipes");
    for (const Value& one : list->GetArray()) all.push_back(placed(one, r));
  }
  return [all](Canvas& c) {
    for (const Drawing& draw : all) draw(c);
  };
}

}  // namespace art
