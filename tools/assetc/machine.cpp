// The "machine" recipe, and the pieces that show a machine's symbols in its other recipes.
#include "assetc/machine.h"

#include "assetc/build.h"
#include "assetc/catalogue.h"

namespace art {

namespace {

void addSheet(const std::string& name, std::vector<Frame> frames, Files& files) {
  const Sheet sheet = pack(std::move(frames));
  files[name + ".plist"] = sheet.plist, files[name + ".png"] = sheet.picture;
}

void addSymbolSheets(const Machine& m, Recipe& record, Files& files) {
  if (m.symbols.empty()) throw Fault("model.json lists no symbols");
  std::vector<Frame> sharp, blurred;
  for (const Symbol& s : m.symbols) {
    // The first frame is the symbol at rest, with phase -1; of four frames the others get .25, .5
    // and .75.
    for (int i = 0; i < s.frames; ++i)
      sharp.emplace_back(s.frame(i), drawCanvas(symbolPiece(m.cell, m.theme, s, i ? double(i) / s.frames : -1)));
    blurred.emplace_back("blur_" + s.name, drawCanvas(symbolPiece(m.cell, m.theme, s, -1, true)));
  }
  // These extra frames join the sharp sheet, so they have to be added before it is packed.
  if (const auto* more = record.get("frames")) {
    if (!more->IsObject()) throw Fault("\"frames\" is an object of names and recipes");
    addFrames(*more, record, sharp);
  }
  addSheet(record.where() + m.sheet, std::move(sharp), files);
  addSheet(record.where() + "blur", std::move(blurred), files);
}

// A machine without a model file is still to come: only the lobby shows it.
Files makeMachine(Recipe& r, const std::string& path) {
  r.get("machine");
  Recipe record = machineRecord(path);
  const Machine m = readMachine(record);
  // machineRecord has thrown by now if the machine is unknown, and completeMachines records only
  // machines with a catalogue entry.
  const CatalogueEntry& e = *catalogueEntry(path);
  Files files{{e.image(), lobbyTile(m.theme)}};
  // Leaves before checkAllRead, so a record may already hold keys that only the cabinet or the
  // sheets would read.
  if (!std::filesystem::exists(sourceOf(path + "/model.json"))) return files;
  files[e.background()] = loadingPicture(m.theme, !record.has("cabinet"));
  files[path + "/icon.png"] = lobbyIcon(m.theme);
  // merge keeps the entry that is already there if a name occurs twice.
  files.merge(cabinetFiles(m, record));
  addSymbolSheets(m, record, files);
  // Has to come last, as cabinetFiles and addSymbolSheets read keys too.
  record.checkAllRead();
  return files;
}

Piece makeSymbol(Recipe& r) {
  Recipe record = machineRecord(r.where());
  const Machine m = readMachine(record);
  // A copy, so that the recipe's own text, height and face leave the machine's symbol alone.
  Symbol s = m.symbol(r.text("symbol"));
  s.label = r.text("text", s.label), s.tall = std::max(1, r.whole("tall", s.tall));
  if (!r.flag("tile", true)) s.face = Face::Bare;
  return symbolPiece(r.size("size", m.cell), m.theme, s, r.phase, r.flag("roll"));
}

// Symbols one below the other, rolling. In frames, the strip moves down once by its own length.
Piece makeStrip(Recipe& r) {
  Recipe record = machineRecord(r.where());
  const Machine m = readMachine(record);
  const Size cell = r.size("size", m.cell);
  std::vector<Piece> symbols;
  Size whole{cell.w, 0};
  for (const std::string& name : r.texts("strip")) {
    symbols.push_back(symbolPiece(cell, m.theme, m.symbol(name), -1, r.flag("roll", true)));
    whole.h += symbols.back().body.h;
  }
  // The strip is drawn twice in a row. At a height of 300 its top moves from -450 at phase 0 to
  // -150 at phase 1, and the window from -150 to 150 stays covered throughout. Both ends show the
  // same picture, so the roll repeats without a jump. A negative phase counts as 0.
  const double top = whole.h * (std::max(0., r.phase) - 1.5);
  // Captures by value, as the drawing runs after this function has returned.
  return {whole, {}, [=](Canvas& c) {
            c.clip(outline("rect", whole, 0), [&] {
              double y = top;
              for (size_t i = 0; i < 2 * symbols.size(); ++i) {
                const Piece& p = symbols[i % symbols.size()];
                c.at(0, y + p.body.h / 2, 0, 1, 1, [&] { p.draw(c); });
                y += p.body.h;
              }
            });
          }};
}

}  // namespace

void addMachines(Kinds& k) {
  k["machine"] = {.files = makeMachine};
  k["symbol"] = {.piece = makeSymbol};
  k["strip"] = {.piece = makeStrip};
}

}  // namespace art
