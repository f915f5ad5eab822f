/*
 * Turns recipes, which are JSON objects, into drawings, frames and files. A table of kinds is
 * built on first use, and the first key of a recipe that names a kind picks the entry to run.
 * makePiece lets that entry draw, then wraps the result with what the shared keys ask for: layers
 * below and above, padding, a clip. drawCanvas paints such a piece into pixels, drawFrames does so
 * once per phase of an animation, and the "sheet" kind packs the frames of many recipes together.
 * Bad input is thrown as a Fault, and addFrames puts the recipe's name in front.
 */
#include "assetc/kinds.h"

#include <cmath>

#include "assetc/placing.h"
#include "assetc/players.h"
#include "assetc/records.h"

#ifndef DRAWINGS_VERSION  // digests of the sources, given by the build
#define DRAWINGS_VERSION ""
#define SOUNDS_VERSION ""
#define TUNES_VERSION ""
#endif

namespace art {

namespace {

Files makeSheet(Recipe& r, const std::string& name) {
  const auto* all = r.get("sheet");
  if (!all->IsObject()) throw Fault("\"sheet\" needs an object of frames");
  std::vector<Frame> frames;
  addFrames(*all, r, frames);
  const Sheet s = pack(std::move(frames), r.whole("width", 2048));
  return {{name + ".plist", s.plist}, {name + ".png", s.picture}};
}

Piece draw(Recipe& r) {
  const std::string name = kindOf(r.value());
  // kindOf returns names from this same table or throws, so the lookup cannot miss.
  const Kind& kind = kinds().find(name)->second;
  if (!kind.piece) throw Fault("\"" + name + "\" is no picture and cannot stand here");
  return kind.piece(r);
}

}  // namespace

const Kinds& kinds() {
  static const Kinds all = [] {
    Kinds k;
    for (auto* add : {addControls, addBoards, addPictures, addPeople, addIcons, addWords, addLandscapes, addFiles,
                      addMachines, addShapes, addProps, addScenes, addKits, addPayTable, addHalo})
      add(k);
    k["sheet"] = {.files = makeSheet};
    // Gives its version to whatever is in the table by now, so the sound topics have to be added
    // after it.
    for (auto& [name, kind] : k) kind.version = DRAWINGS_VERSION;
    addSounds(k), addTunes(k), addSoundLists(k);
    k["sound"].version = SOUNDS_VERSION + soundFont();
    k["tune"].version = TUNES_VERSION + soundFont();
    return k;
  }();
  return all;
}

std::string kindOf(const rapidjson::Value& recipe) {
  if (!recipe.IsObject()) throw Fault("a recipe is an object in braces");
  // Some kinds' names are also keys of others ("star" in a sheet, "glow" of a vault): the first one written counts.
  for (const auto& m : recipe.GetObject())
    if (kinds().count(m.name.GetString())) return m.name.GetString();
  throw Fault("no kind key, such as \"button\" or \"sticker\"");
}

Piece makePiece(Recipe& r) {
  Piece p = draw(r);
  const Drawing under = placedPieces(r, "under"), over = placedPieces(r, "with");
  const double corner = r.number("clip", -1);
  if (r.has("pad")) p.pad = r.size("pad", p.pad);
  // A canvas size overrides "pad": a body 100 wide on a canvas of 160 gets 30 on each side. A
  // canvas smaller than the body gives a negative pad, which crops it.
  if (const Size all = r.size("canvas", {}); all.w > 0) p.pad = {(all.w - p.body.w) / 2, (all.h - p.body.h) / 2};
  for (const char* key : kPlacingKeys) r.get(key);  // read by whoever places the piece
  r.checkAllRead();
  p.draw = [under, own = std::move(p.draw), over](Canvas& c) { under(c), own(c), over(c); };
  // 0 clips with square corners, which is why "no clip" is -1. The layers below and above are
  // clipped too.
  if (corner >= 0) {
    const Path frame = box(-p.body.w / 2, -p.body.h / 2, p.body.w, p.body.h, corner);
    p.draw = [frame, all = std::move(p.draw)](Canvas& c) { c.clip(frame, [&] { all(c); }); };
  }
  return p;
}

Piece makePiece(const rapidjson::Value& v, const Recipe& r) {
  Recipe inner(v, r.where());
  inner.state = r.state, inner.phase = r.phase;
  return makePiece(inner);
}

std::unique_ptr<Canvas> drawCanvas(const Piece& p) {
  // Taking off .01 keeps a rounding error from adding a pixel: 100.004 gives 100, 100.5 gives 101.
  const int w = static_cast<int>(std::ceil(p.body.w + 2 * p.pad.w - .01)),
            h = static_cast<int>(std::ceil(p.body.h + 2 * p.pad.h - .01));
  if (w < 1 || h < 1 || w > 4096 || h > 4096)
    throw Fault("a picture of " + std::to_string(w) + " × " + std::to_string(h) + " cannot be drawn");
  auto c = std::make_unique<Canvas>(w, h, w / 2., h / 2.);
  p.draw(*c);
  return c;
}

std::vector<Frame> drawFrames(const rapidjson::Value& v, const Recipe& r, const std::string& name, bool toTheEnd) {
  Recipe own(v, r.where());
  const int count = own.whole("frames", 0);
  std::vector<Frame> frames;
  if (count < 1) frames.emplace_back(name, drawCanvas(makePiece(own)));
  for (int i = 0; i < count; ++i) {
    // Four frames of a loop get 0, .25, .5 and .75, as phase 1 would repeat the first; with
    // toTheEnd they get 0, 1/3, 2/3 and 1. The max avoids dividing by zero for a single frame.
    own.phase = double(i) / std::max(1, count - toTheEnd);
    frames.emplace_back(join(name, i < 10 ? "_0" : "_", i), drawCanvas(makePiece(own)));
  }
  return frames;
}

void addFrames(const rapidjson::Value& recipes, const Recipe& r, std::vector<Frame>& frames) {
  for (const auto& m : recipes.GetObject()) {
    try {
      for (const Job& one : expandName(m.name.GetString(), m.value))
        for (Frame& frame : drawFrames(*one.recipe, r, one.name)) frames.push_back(std::move(frame));
    } catch (const Fault& f) {
      throw Fault(std::string(m.name.GetString()) + ": " + f.what());
    }
  }
}

std::string drawPng(const Piece& p) {
  return png(*drawCanvas(p));
}

}  // namespace art
