#include "assetc/kinds.h"

#include <cmath>

#include "assetc/image.h"

#ifndef DRAWING_VERSION  // digests of the sources, given by the build
#define DRAWING_VERSION ""
#define SOUND_VERSION ""
#endif

namespace art {

namespace {

Size pair(const rapidjson::Value& v, const char* key) {
  const auto it = v.FindMember(key);
  if (it == v.MemberEnd()) return {};
  if (!it->value.IsArray() || it->value.Size() != 2 || !it->value[0].IsNumber() || !it->value[1].IsNumber())
    throw Fault("\"" + std::string(key) + "\" must be two numbers");
  return {it->value[0].GetDouble(), it->value[1].GetDouble()};
}

Files makeSheet(Recipe& r, const std::string& name) {
  const auto* all = r.get("sheet");
  if (!all->IsObject()) throw Fault("\"sheet\" needs an object of frames");
  std::vector<Frame> frames;
  for (const auto& m : all->GetObject()) {
    try {
      frames.emplace_back(m.name.GetString(), drawCanvas(makePiece(m.value, r)));
    } catch (const Fault& f) {
      throw Fault(std::string(m.name.GetString()) + ": " + f.what());
    }
  }
  const Sheet s = pack(std::move(frames), r.whole("width", 2048));
  return {{name + ".plist", s.plist}, {name + ".png", s.picture}};
}

Piece draw(Recipe& r) {
  const std::string name = kindOf(r.value());
  const Kind& kind = kinds().find(name)->second;
  if (!kind.piece) throw Fault("\"" + name + "\" is no picture and cannot stand here");
  return kind.piece(r);
}

std::function<void(Canvas&)> placed(const rapidjson::Value& v, const Recipe& r) {
  if (!v.IsObject()) throw Fault("a piece is an object in braces");
  const Size at = pair(v, "at");
  const auto number = [&](const char* key, double otherwise) {
    const auto it = v.FindMember(key);
    return it != v.MemberEnd() && it->value.IsNumber() ? it->value.GetDouble() : otherwise;
  };
  const double turn = number("rot", 0), scale = number("scale", 1), alpha = number("alpha", 255) / 255;
  const bool flip = v.HasMember("flip") && v["flip"].IsTrue();
  return [=, piece = makePiece(v, r)](Canvas& c) {
    const auto body = [&] { c.at(at.w, -at.h, turn, flip ? -scale : scale, scale, [&] { piece.draw(c); }); };
    alpha < 1 ? c.layer({.opacity = alpha}, body) : body();
  };
}

}  // namespace

const Kinds& kinds() {
  static const Kinds all = [] {
    Kinds k;
    for (auto* add :
         {addControls, addBoards, addPictures, addPeople, addIcons, addWords, addLandscapes, addFiles, addMachines})
      add(k);
    k["sheet"] = {.files = makeSheet};
    for (auto& [name, kind] : k) kind.version = DRAWING_VERSION;
    Kinds sounds;
    addSounds(sounds);
    for (auto& [name, kind] : sounds) kind.version = SOUND_VERSION;
    k.merge(sounds);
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
  std::vector<std::function<void(Canvas&)>> under, over;
  for (const char* key : {"under", "with"}) {
    const auto* list = r.get(key);
    if (!list) continue;
    if (!list->IsArray()) throw Fault("\"" + std::string(key) + "\" must be a list of recipes");
    for (const auto& one : list->GetArray()) (*key == 'u' ? under : over).push_back(placed(one, r));
  }
  const double corner = r.number("clip", -1);
  if (r.has("pad")) p.pad = r.size("pad", p.pad);
  if (const Size all = r.size("canvas", {}); all.w > 0) p.pad = {(all.w - p.body.w) / 2, (all.h - p.body.h) / 2};
  for (const char* key : {"at", "rot", "scale", "alpha", "flip"}) r.get(key);  // read by whoever places the piece
  r.checkAllRead();
  if (!under.empty() || !over.empty())
    p.draw = [under, own = std::move(p.draw), over](Canvas& c) {
      for (const auto& f : under) f(c);
      own(c);
      for (const auto& f : over) f(c);
    };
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
  const int w = static_cast<int>(std::ceil(p.body.w + 2 * p.pad.w - .01)),
            h = static_cast<int>(std::ceil(p.body.h + 2 * p.pad.h - .01));
  if (w < 1 || h < 1 || w > 4096 || h > 4096)
    throw Fault("a picture of " + std::to_string(w) + " × " + std::to_string(h) + " cannot be drawn");
  auto c = std::make_unique<Canvas>(w, h, w / 2., h / 2.);
  p.draw(*c);
  return c;
}

std::string drawPng(const Piece& p) {
  return png(*drawCanvas(p));
}

}  // namespace art
