// The table of keys.
#include "engine/scenefile/scene_keys.h"

#include <algorithm>

namespace engine {

namespace {

using Json = rapidjson::Value;

// Whole numbers pass too, since IsNumber covers them; on any other value out keeps what it had.
bool read(const WrittenIn&, const Json& v, float& out) {
  if (v.IsNumber()) out = v.GetFloat();
  return v.IsNumber();
}
// Takes a number written without a fraction, so 2 is read and 2.0 is refused.
bool read(const WrittenIn&, const Json& v, int& out) {
  if (v.IsInt()) out = v.GetInt();
  return v.IsInt();
}
// out is written before the check, so a value that is no bool leaves false behind as well as
// reporting failure.
bool read(const WrittenIn&, const Json& v, bool& out) {
  out = v.IsTrue();
  return v.IsBool();
}
// Strings go through withNumbers, which lets "{i}" and "{j}" stand in any text field, not just in
// file names.
bool read(const WrittenIn& w, const Json& v, std::string& out) {
  if (v.IsString()) out = withNumbers(w, v.GetString());
  return v.IsString();
}
bool read(const WrittenIn&, const Json& v, Color& out) {
  return v.IsString() && parseColor(v.GetString(), out);
}
bool read(const WrittenIn&, const Json& v, Vec2& out) {
  if (!v.IsArray() || v.Size() != 2 || !v[0].IsNumber() || !v[1].IsNumber()) return false;
  out = {v[0].GetFloat(), v[1].GetFloat()};
  return true;
}
bool read(const WrittenIn& w, const Json& v, Size& out) {
  Vec2 p;
  if (!read(w, v, p)) return false;
  out = {p.x, p.y};
  return true;
}
// The width is stored first, so a bad colour is reported after out.width has already changed.
bool read(const WrittenIn& w, const Json& v, Rim& out) {
  return v.IsArray() && v.Size() == 2 && read(w, v[0], out.width) && read(w, v[1], out.color);
}
// Reads into a local and assigns on success, so a bad value leaves the optional as it was, empty
// or filled.
template <class T>
bool read(const WrittenIn& w, const Json& v, std::optional<T>& out) {
  T value{};
  if (!read(w, v, value)) return false;
  out = value;
  return true;
}

using Reader = bool (*)(const WrittenIn& w, const Json& v, NodeData& n);

// One field; null gives back what a node has without the key.
template <auto Field>
bool put(const WrittenIn& w, const Json& v, NodeData& n) {
  if (!v.IsNull()) return read(w, v, n.*Field);
  // The default is copied out of a fresh NodeData, so defaults are kept in that struct alone. A
  // node can thus undo with null what a fragment has set.
  n.*Field = NodeData().*Field;
  return true;
}

// One number counts for both axes: 2 becomes (2, 2). Pairs and null go on to the plain reader.
bool putScale(const WrittenIn& w, const Json& v, NodeData& n) {
  if (!v.IsNumber()) return put<&NodeData::scale>(w, v, n);
  n.scale = {v.GetFloat(), v.GetFloat()};
  return true;
}

// Null stands for "center". A word that matches none of the three, or a value that is no string,
// leaves 0 in align and fails, so the caller reports it.
bool putAlign(const WrittenIn&, const Json& v, NodeData& n) {
  const std::string_view word = v.IsNull() ? "center" : v.IsString() ? v.GetString() : "";
  n.align = word == "left" ? -1 : word == "right" ? 1 : 0;
  return n.align != 0 || word == "center";
}

// Works like putAlign: null means "h", and anything but "h" or "v" fails with vertical left false.
bool putDirection(const WrittenIn&, const Json& v, NodeData& n) {
  const std::string_view word = v.IsNull() ? "h" : v.IsString() ? v.GetString() : "";
  n.vertical = word == "v";
  return n.vertical || word == "h";
}

// Null clears the font and succeeds; other values that are no string clear it too, but are
// reported.
bool putFont(const WrittenIn& w, const Json& v, NodeData& n) {
  n.font = v.IsString() ? fullName(w, v.GetString()) : "";
  return v.IsString() || v.IsNull();
}

// One name, or a list of as many as the kind knows.
template <size_t Most>
bool putPictures(const WrittenIn& w, const Json& v, NodeData& n) {
  if (v.IsString()) {
    n.pictures = {fullName(w, v.GetString())};
    return true;
  }
  // Null is refused here; readKind deals with a kind key set to null before it calls a reader.
  if (!v.IsArray() || v.Empty() || v.Size() > Most) return false;
  n.pictures.clear();
  for (const Json& one : v.GetArray()) {
    // The names before the bad entry stay in the list, since it was cleared and is filled in
    // place.
    if (!one.IsString()) return false;
    n.pictures.push_back(fullName(w, one.GetString()));
  }
  return true;
}

// One bit for each kind, so a key can name the kinds that know it in one mask. The value of a Kind
// has to stay below the number of bits in unsigned.
constexpr unsigned bit(Kind k) {
  return 1u << static_cast<int>(k);
}

// A key whose presence makes the node one of this kind, and the reader for the value beside it.
struct KindRow {
  const char* key;
  Kind kind;
  Reader value;
};
// The number given to putPictures is the longest list that the kind takes: three for a button, two
// for a check. Several kinds share a field, such as text or box.
constexpr KindRow kKinds[] = {
    {"sprite", Kind::Sprite, putPictures<1>},     {"image", Kind::Image, putPictures<1>},
    {"panel", Kind::Panel, put<&NodeData::box>},  {"button", Kind::Button, putPictures<3>},
    {"text", Kind::Text, put<&NodeData::text>},   {"digits", Kind::Digits, put<&NodeData::text>},
    {"bar", Kind::Bar, putPictures<1>},           {"check", Kind::Check, putPictures<2>},
    {"field", Kind::Field, put<&NodeData::text>}, {"scroll", Kind::Scroll, put<&NodeData::box>},
    {"list", Kind::List, put<&NodeData::box>},    {"pages", Kind::Pages, put<&NodeData::box>},
    {"particle", Kind::Particle, putPictures<1>},
};

constexpr unsigned kAll = ~0u;
// Written as what is left out, so a kind added to the enum counts as a widget until its bit is
// excluded here.
constexpr unsigned kWidgets = kAll & ~(bit(Kind::Node) | bit(Kind::Sprite) | bit(Kind::Particle));
constexpr unsigned kLabels = bit(Kind::Text) | bit(Kind::Digits);
constexpr unsigned kScrolls = bit(Kind::Scroll) | bit(Kind::List);

struct KeyRow {
  const char* key;
  unsigned kinds;  // that know it
  Reader value;
};
// Keys that do not decide the kind. A key need not have the name of its field: "title" writes the
// same text that "text" does.
constexpr KeyRow kKeys[] = {
    {"at", kAll, put<&NodeData::at>},
    {"size", kAll, put<&NodeData::size>},
    {"anchor", kAll, put<&NodeData::anchor>},
    {"scale", kAll, putScale},
    {"rot", kAll, put<&NodeData::rot>},
    {"flip", kAll, put<&NodeData::flip>},
    {"z", kAll, put<&NodeData::z>},
    {"tag", kAll, put<&NodeData::tag>},
    {"hide", kAll, put<&NodeData::hide>},
    {"alpha", kAll, put<&NodeData::alpha>},
    {"tint", kAll, put<&NodeData::tint>},
    {"data", kAll, put<&NodeData::data>},
    {"touch", kWidgets, put<&NodeData::touch>},
    {"off", kWidgets, put<&NodeData::off>},
    {"dim", kWidgets, put<&NodeData::dim>},
    {"fill", bit(Kind::Panel) | kScrolls | bit(Kind::Pages), put<&NodeData::fill>},
    {"clip", bit(Kind::Panel), put<&NodeData::clip>},
    {"title", bit(Kind::Button), put<&NodeData::text>},
    {"ink", bit(Kind::Button), put<&NodeData::ink>},
    {"px", kLabels | bit(Kind::Button) | bit(Kind::Field), put<&NodeData::px>},
    {"outline", bit(Kind::Button) | bit(Kind::Text), put<&NodeData::outline>},
    {"font", kLabels, putFont},
    {"align", kLabels, putAlign},
    {"area", bit(Kind::Text), put<&NodeData::area>},
    {"room", bit(Kind::Digits), put<&NodeData::room>},
    {"percent", bit(Kind::Bar), put<&NodeData::percent>},
    {"selected", bit(Kind::Check), put<&NodeData::selected>},
    {"max", bit(Kind::Field), put<&NodeData::max>},
    {"dir", kScrolls, putDirection},
    {"inner", kScrolls, put<&NodeData::inner>},
    {"idle", bit(Kind::Particle), put<&NodeData::idle>},
};

// Keys that the scene reader handles itself. Without an entry here readKeys would report them as
// unknown.
constexpr std::string_view kOtherBusiness[] = {"use", "kids", "step", "step2", "v", "sheets", "parts", "timeline"};

// Compares contents, since one side is a string_view. The result points into the table, or is null
// when no row has the key.
template <class Rows>
auto* rowOf(const Rows& rows, std::string_view key) {
  const auto* row = std::find_if(std::begin(rows), std::end(rows), [&](const auto& r) { return r.key == key; });
  return row == std::end(rows) ? nullptr : row;
}

// Has to run before the other keys are read, because n.kind decides which of them are allowed. The
// node may already have a kind from the fragment it uses.
void readKind(const Json& object, const WrittenIn& w, NodeData& n, const Fault& fault) {
  int found = 0;
  for (const auto& m : object.GetObject()) {
    const KindRow* row = rowOf(kKinds, m.name.GetString());
    if (!row) continue;
    if (m.value.IsNull()) {
      // Null takes back the kind the node has: "button": null turns a button into a plain node but
      // does nothing to a text.
      if (n.kind == row->kind) n.kind = Kind::Node;
      continue;
    }
    // Every further kind is reported and still applied, so the last one in the object wins.
    if (++found > 1) fault("more than one kind: \"" + std::string(row->key) + "\"");
    n.kind = row->kind;
    if (!row->value(w, m.value, n)) fault("\"" + std::string(row->key) + "\" has a value that it cannot have");
  }
}

}  // namespace

std::string withNumbers(const WrittenIn& w, std::string_view text) {
  std::string out(text);
  const auto replace = [&out](std::string_view what, int number) {
    // A negative number means that no such range surrounds the text, and the placeholder stays:
    // "{i}_{j}" with i = 3 and j = -1 gives "3_{j}".
    if (number < 0) return;
    for (size_t at = out.find(what); at != out.npos; at = out.find(what, at)) {
      out.replace(at, what.size(), std::to_string(number));
    }
  };
  replace("{i}", w.i);
  replace("{j}", w.j);
  return out;
}

std::string fullName(const WrittenIn& w, std::string_view name) {
  // Numbers go in before the folder is looked at. With folder "ui/" and i = 2, "./reel{i}" becomes
  // "./reel2" and then "ui/reel2".
  const std::string full = withNumbers(w, name);
  return full.starts_with("./") ? w.folder + full.substr(2) : full;
}

// Keys overwrite single fields of n and leave the rest, so what a fragment brought stays where
// this object says nothing.
void readKeys(const Json& object, const WrittenIn& w, NodeData& n, const Fault& fault) {
  readKind(object, w, n, fault);
  for (const auto& m : object.GetObject()) {
    const std::string key = m.name.GetString();
    if (rowOf(kKinds, key) || std::count(std::begin(kOtherBusiness), std::end(kOtherBusiness), key)) continue;
    const KeyRow* row = rowOf(kKeys, key);
    if (!row) {
      std::string known;
      // Collects the keys whose mask has the bit of this node's kind, so the message lists what
      // could have been written instead.
      for (const KeyRow& r : kKeys) known += r.kinds & bit(n.kind) ? " " + std::string(r.key) : "";
      fault("unknown key \"" + key + "\"; this kind of node has" + known);
    } else if (!m.value.IsNull() && !(row->kinds & bit(n.kind))) {
      // Null is let through for every kind, as it just puts a default back.
      fault("\"" + key + "\" says nothing to a node of this kind");
    } else if (!row->value(w, m.value, n)) {
      fault("\"" + key + "\" has a value that it cannot have");
    }
  }
}

}  // namespace engine
