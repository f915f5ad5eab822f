/*
 * Draws a machine's room into a PNG without running the game. It reads the cabinet's scene and
 * walks its nodes from back to front, each drawing what it uses, its sprite and its children onto
 * one canvas shared by all of Room. The symbols go in just before the node of the first reel, and
 * the marked-out furniture is laid over everything at the end. A missing cabinet is refused before
 * any drawing starts.
 */
#include "assetc/preview.h"

#include "assetc/build.h"
#include "assetc/machine.h"

namespace art {

namespace {

struct Room {
  std::filesystem::path made;
  std::string folder;
  Canvas c{int(kWide), int(kTall), kWide / 2, kTall / 2};

  // A made file wins over its source. "./" stands for the machine's own folder, and the result is
  // empty when neither place has the file.
  std::string read(std::string name) const {
    if (name.starts_with("./")) name = folder + name.substr(2);
    const std::string own = readFile(made / name);
    return own.empty() ? readFile(sourceOf(name)) : own;
  }

  // Knows as much of scene files as a cabinet needs: places, sprites, figures, and whole files in "use".
  void drawNode(const rapidjson::Value& node, int depth = 0) {
    // The depth limit ends the recursion when scene files use each other in a circle.
    if (!node.IsObject() || depth > 8) return;
    Recipe r(node, "");
    if (r.flag("hide") || r.text("use").ends_with("#tease")) return;
    const Size at = r.size("at", {}), scale = r.size("scale", {1, 1});
    // Scene files count y upward and the canvas downward, hence the minus.
    c.at(at.w, -at.h, r.number("rot", 0), scale.w, scale.h, [&] {
      const std::string use = r.text("use"), used = read(use + ".json"), sprite = r.text("sprite");
      if (!used.empty()) drawNode(parseJson(used), depth + 1);
      if (const auto p = sprite.empty() ? nullptr : readPng(read(sprite)))
        c.paste(*p, -p->width() / 2., -p->height() / 2.);
      if (use.ends_with("#figure")) c.text(0, 0, "1,234,500", r.number("px", 24), lemon);
      if (const auto* kids = r.get("kids"); kids && kids->IsObject())
        for (const auto& kid : kids->GetObject()) drawNode(kid.value, depth + 1);
    });
  }

  void drawSymbols(const Machine& m) {
    // Runs on from reel to reel, so each continues the symbol list where the last one stopped,
    // starting over at its end.
    size_t next = 0;
    for (const Reel& reel : m.reels) {
      const Bounds b = m.window(reel);
      c.clip(box(b.x, b.y, b.w, b.h), [&] {
        // Symbols are stacked by their own heights until the window is full; the clip cuts off the
        // last one if it reaches below.
        for (double y = b.y; y < b.y + b.h;) {
          const Piece p = symbolPiece(m.cell, m.theme, m.symbols[next++ % m.symbols.size()]);
          c.paste(*drawCanvas(p), b.x, y);
          y += p.body.h;
        }
      });
    }
  }

  void drawFurniture() {
    const Color both = fade(ink8, .96), some = fade(ink8, .6);
    const Look marked{.stroke = white, .width = 1.5, .dash = {6, 6}};
    c.rr(-667, -415, kWide, 84, 0, both), c.rr(-667, -331, kWide, 36, 0, some);     // top bar: 4:3, wide
    c.rr(-667, 313, kWide, 102, 0, both), c.rr(-667, 273, kWide, 40, 0, some);      // console
    c.rr(363, 265, 276, 96, 38, fade(coral.b, .8));                                 // spin button
    c.c(-611, -162, 40, both, marked), c.rr(563, -215, 90, 112, 18, both, marked);  // video ad and vault
    c.c(-507, -287, 40, some, marked), c.rr(520, -145, 33, 80, 12, some, marked);   // the same at 4:3
    c.rr(-553, -420, 1106, 840, 0, {}, marked);
  }
};

}  // namespace

std::string previewRoom(const std::filesystem::path& made, const std::string& machine) {
  Room room{made, machine + "/"};
  const std::string text = room.read("./cabinet.json");
  if (text.empty()) throw Fault("a machine without model.json and look.art has no room");
  const rapidjson::Document scene = parseJson(text);
  Recipe record = machineRecord(machine);
  const Machine m = readMachine(record);
  for (const auto& [name, node] : scene["kids"].GetObject()) {
    // Drawn at this point so that nodes before the reel lie behind the symbols and those from the
    // reel on lie over them.
    if (name == m.reels[0].name.c_str()) room.drawSymbols(m);
    // Moves the origin to the left edge of the dashed frame that drawFurniture puts around the
    // cabinet.
    room.c.at(-553, 375, 0, 1, 1, [&, &node = node] { room.drawNode(node); });
  }
  room.drawFurniture();
  return png(room.c);
}

}  // namespace art
