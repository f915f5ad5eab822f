// Reads a machine's record beside its model file.
#include <rapidjson/pointer.h>

#include <algorithm>
#include <cmath>

#include "assetc/build.h"
#include "assetc/catalogue.h"
#include "assetc/machine.h"

namespace art {

namespace {

using rapidjson::Document;
using rapidjson::Value;

// By folder name, without a slash. setMachineRecords has to fill it before machineRecord or
// machineInputs can find anything. It also keeps the documents alive that recipes and symbols
// point into.
std::map<std::string, std::shared_ptr<Document>> records;

// Stand for sections and lists that are absent. They last as long as the program, so references to
// them stay valid.
const Value kNothing(rapidjson::kObjectType), kNoItems(rapidjson::kArrayType);

// A path that is absent or holds something else counts as an empty list, so callers need only
// compare indices with the size.
Value::ConstArray listAt(const Value& model, const char* path) {
  const Value* v = rapidjson::Pointer(path).Get(model);
  return (v && v->IsArray() ? *v : kNoItems).GetArray();
}

// An absent section reads as an empty object, and each of its keys then takes its default.
Recipe section(Recipe& r, const char* key) {
  const Value* v = r.get(key);
  return {v ? *v : kNothing, r.where()};
}

Document readModel(const std::string& folder) {
  const std::string text = readFile(sourceOf(folder + "model.json"));
  Document d;
  // An empty text counts as an empty model, which lets a machine be read with defaults alone.
  if (std::string fault; !readJson(d, text.empty() ? "{}" : text, fault)) throw Fault("model.json: " + fault);
  return d;
}

// ---- layout ----

void readReels(const Value& model, Recipe& layout, Machine& m) {
  Recipe sizes(model, "");
  const auto names = listAt(model, "/reel/ui"), rows = listAt(model, "/reel/rows");
  const std::vector<double> ownRows = layout.numbers("rows");
  // Rows in the record's layout decide the number of reels too; otherwise the model's reelCount
  // does, or 5, and at least one.
  const size_t count = ownRows.empty() ? std::max(1, sizes.whole("reelCount", 5)) : ownRows.size();
  for (unsigned i = 0; i < count; ++i) {
    Reel reel{i < names.Size() && names[i].IsString() ? names[i].GetString() : join("reel", i)};
    // The reel's own entry in the model comes first, then rowCount, then 3; rows in the layout
    // override them all.
    reel.rows = i < rows.Size() && rows[i].IsInt() ? rows[i].GetInt() : sizes.whole("rowCount", 3);
    if (!ownRows.empty()) reel.rows = static_cast<int>(ownRows[i]);
    if (reel.rows < 1) throw Fault("a reel has at least one row");
    m.reels.push_back(reel);
  }
}

// Needs the reels from readReels, as the number of reels and the tallest of them set the size of a
// cell.
void placeReels(Recipe& layout, Machine& m) {
  const int most = std::ranges::max(m.reels, {}, &Reel::rows).rows;
  // Five reels of three rows get cells of 194 by 150. The limit of 234 holds for four reels or
  // fewer.
  m.cell = layout.size("cell", {std::min(234., std::floor(970. / m.reels.size())), std::floor(450. / most)});
  if (m.cell.w < 16 || m.cell.h < 16) throw Fault("\"cell\" is too small");
  const Size at = layout.size("at", {0, -7});
  const double pitch = m.cell.w + layout.number("gap", 0);
  const std::string align = layout.text("align", "middle");
  if (align != "middle" && align != "top" && align != "bottom") throw Fault("\"align\" is middle, top or bottom");
  // Moves a shorter reel by half of the height it lacks. With cells 90 high, a reel of 3 rows
  // beside one of 5 goes up by 90 for "top", and both end at the same height.
  const double lean = align == "top" ? .5 : align == "bottom" ? -.5 : 0;
  const std::vector<Size> places = layout.points("places");
  m.apart = !places.empty();
  if (m.apart && places.size() != m.reels.size()) throw Fault("\"places\" needs one [x,y] for each reel");
  for (size_t i = 0; i < m.reels.size(); ++i) {
    Reel& reel = m.reels[i];
    // Centred around at: five reels with a pitch of 194 stand at -388, -194, 0, 194 and 388. With
    // places given, at, gap and align have no effect.
    reel.x = m.apart ? places[i].w : at.w + (i - (m.reels.size() - 1) / 2.) * pitch;
    reel.y = m.apart ? places[i].h : at.h + (most - reel.rows) * m.cell.h * lean;
  }
}

// ---- symbols ----

// In the model's order: wild and bonus by their ids, the rest from the record's set, then letters.
void listSymbols(const Value& model, Machine& m) {
  const auto list = listAt(model, "/symbol/list"), keys = listAt(model, "/symbol/key");
  std::vector<std::string> pictures = m.theme.set;
  for (const char* letter : {"A", "K", "Q", "J", "10", "9"}) pictures.emplace_back(letter);
  size_t next = 0;
  for (unsigned i = 0; i < list.Size(); ++i) {
    // Skips the entry but not its index, so that the keys still match the names.
    if (!list[i].IsString() || !list[i].GetStringLength()) continue;
    Symbol s{.name = list[i].GetString()};
    // Without a key the id is a single bit by position: the fourth entry gets 8.
    s.id = i < keys.Size() && keys[i].IsInt64() ? keys[i].GetInt64() : int64_t(1) << i;
    const auto is = [&](const char* role) {
      return std::ranges::any_of(listAt(model, role),
                                 [&](const Value& id) { return id.IsInt64() && id.GetInt64() == s.id; });
    };
    s.wild = is("/symbol/wild"), s.scatter = is("/symbol/scatter");
    // Wild goes before the other roles if a symbol has several.
    if (s.wild) {
      s.picture = m.theme.wild, s.face = Face::Wild, s.label = "WILD";
    } else if (s.scatter || is("/symbol/bonus")) {
      s.picture = m.theme.bonus, s.face = Face::Bonus, s.label = "BONUS";
    } else {
      // Only ordinary symbols advance next. With a set of five, the first two get the top face,
      // the next three the plain one and then the letters begin at A. When the pictures run out,
      // the last one repeats.
      s.face = next < 2 ? Face::Top : next < m.theme.set.size() ? Face::Plain : Face::Letter;
      s.picture = pictures[std::min(next++, pictures.size() - 1)];
    }
    m.symbols.push_back(std::move(s));
  }
}

void changeSymbol(Recipe r, Symbol& s) {
  // An object is a drawing of its own, kept as a pointer into the record's document; a text names
  // a picture.
  const Value* picture = r.get("pic");
  if (picture && picture->IsObject())
    s.drawn = picture;
  else
    s.picture = r.text("pic", s.picture);
  s.label = r.text("text", s.label), s.scale = r.number("scale", 1);
  s.tall = std::max(1, r.whole("tall", 1)), s.frames = std::clamp(r.whole("frames", s.frames), 1, 99);
  s.frameName = r.text("numbered", s.frameName);
  if (r.has("face")) s.face = faceNamed(r.text("face"));
  // Only noted here; readSymbols applies it once the tile beneath it is known.
  s.ownTile = r.get("tile");
  r.checkAllRead();
}

// Single symbols by name; names that the model does not list are drawn too (overlays, stages of a feature).
void readSymbols(Recipe& record, Machine& m) {
  for (const auto& [key, value] : section(record, "symbols").value().GetObject()) {
    const std::string name = key.GetString();
    auto s = std::ranges::find(m.symbols, name, &Symbol::name);
    // insert may move the whole list, so the iterator is taken anew from its result.
    if (s == m.symbols.end()) s = m.symbols.insert(s, {.name = name});
    if (value.IsString())
      s->picture = value.GetString();
    else
      changeSymbol({value, record.where()}, *s);
  }
  // A second pass, since the changes above may alter a face or add names. A tile is built up from
  // the theme's default for the face, then the record's "tiles", then the symbol's own.
  for (Symbol& s : m.symbols) {
    s.where = record.where();
    s.tile = readTile(section(record, "tiles"), s.face, defaultTile(m.theme, s.face));
    if (s.ownTile) s.tile = readTile({*s.ownTile, s.where}, s.face, s.tile);
    // The game gathers a symbol's frames by the beginning of their names.
    for (const Symbol& other : m.symbols)
      if (&s != &other && other.name.starts_with(s.name))
        throw Fault("symbol " + other.name + " begins with the name of " + s.name);
  }
}

}  // namespace

// The reference holds only as long as the machine and its list of symbols stay unchanged.
const Symbol& Machine::symbol(const std::string& name) const {
  const auto it = std::ranges::find(symbols, name, &Symbol::name);
  if (it == symbols.end()) throw Fault("no such symbol: " + name);
  return *it;
}

Bounds Machine::window(const Reel& reel) const {
  // Turns y over: a reel of three rows of 150 with its middle at -7 begins at -218 and ends at
  // 232.
  return {reel.x - cell.w / 2, -reel.y - reel.rows * cell.h / 2, cell.w, reel.rows * cell.h};
}

Bounds Machine::window() const {
  Path all;
  for (const Reel& reel : reels) {
    const Bounds b = window(reel);
    all.add(box(b.x, b.y, b.w, b.h));
  }
  return boundsOf(all);
}

void setMachineRecords(std::map<std::string, std::shared_ptr<Document>> byFolder) {
  records = std::move(byFolder);
}

Recipe machineRecord(const std::string& where) {
  // Takes the part before the first slash, or the whole text if there is none, so a machine's name
  // and the paths of its recipes both lead to its record.
  const std::string folder = where.substr(0, where.find('/'));
  const auto it = records.find(folder);
  if (it == records.end())
    throw Fault("there is no machines/" + folder + "/ with machine.json and a \"machine\" record");
  return {(*it->second)["machine"], folder + "/"};
}

std::string machineInputs(const std::string& folder) {
  const auto it = records.find(folder);
  if (it == records.end()) return {};
  const CatalogueEntry& e = *catalogueEntry(folder);
  // Whatever readMachine comes to read besides these has to be added here, or a change in it goes
  // unnoticed. An unknown folder gives an empty text.
  return join(writeJson(*it->second), readFile(sourceOf(folder + "/model.json")), e.title, e.kind);
}

Machine readMachine(Recipe& record) {
  // where() ends with a slash, which the catalogue's names lack.
  const CatalogueEntry& e = *catalogueEntry(record.where().substr(0, record.where().size() - 1));
  // Gone when this function returns, so the machine may not keep pointers into it; those in its
  // symbols lead into the record.
  const Document model = readModel(record.where());
  Machine m;
  // Kind and title come from the catalogue and are set after readTheme, whose result replaces the
  // whole theme.
  m.theme = readTheme(record), m.theme.kind = e.kind, m.theme.title = e.title;
  record.get("colors");  // already put into the recipes that name them
  if (const auto sheets = listAt(model, "/symbol/plist"); !sheets.Empty() && sheets[0].IsString())
    m.sheet = sheets[0].GetString();
  Recipe layout = section(record, "layout");
  readReels(model, layout, m), placeReels(layout, m);
  layout.checkAllRead();
  // In this order: the record changes symbols that the model has listed, and both need the theme.
  listSymbols(model, m), readSymbols(record, m);
  return m;
}

}  // namespace art
