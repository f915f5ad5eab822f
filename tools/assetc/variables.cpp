/*
 * Replaces the "@" names and the odds in a recipe's texts with a machine's own values. The
 * constructor lays the record's texts over a table of defaults, and fillIn then walks the recipe,
 * looks each text up through valueOf and passes the result on to the odds. Only after that are
 * words shrunk to their room, because their text and sizes may themselves have been filled in.
 */
#include "assetc/variables.h"

#include <cmath>

#include "assetc/canvas.h"
#include "assetc/recipe.h"

namespace art {

using rapidjson::Value;

// Member names are not visited, only values. The visitor may change a text in place, even into a
// number.
void forEachText(Value& v, const std::function<void(Value&)>& visit) {
  if (v.IsString()) return visit(v);
  if (v.IsObject())
    for (auto& m : v.GetObject()) forEachText(m.value, visit);
  if (v.IsArray())
    for (auto& one : v.GetArray()) forEachText(one, visit);
}

std::pair<std::string, std::string> splitShade(const std::string& text) {
  const size_t sign = std::min(text.find_first_of("+-/"), text.size());
  return {text.substr(0, sign), text.substr(sign)};
}

namespace {

// A word says how much room it has: how long it is shows only in the machine.
void fitWords(Value& v) {
  if (v.IsArray())
    for (auto& one : v.GetArray()) fitWords(one);
  if (!v.IsObject()) return;
  for (auto& m : v.GetObject()) fitWords(m.value);
  if (!v.HasMember("word") || !v.HasMember("room") || !v["word"].IsString() || !v.HasMember("px")) return;
  const double px = v["px"].GetDouble(), room = v["room"].GetDouble();
  const double wide = Canvas::textWidth(v["word"].GetString(), px, {.font = "joy"});
  // Width is taken to grow in step with px: 300 wide at px 40 in a room of 200 gives 26, rounded
  // down so that it does not spill over.
  if (wide > room) v["px"].SetDouble(std::floor(px * room / wide));
  v.RemoveMember("room");
}

}  // namespace

Variables::Variables(const Value& record, const std::string& title, Odds odds)
    : values_{{"@title", title},     {"@glow", "lemon"},     {"@accent", "gold"},  {"@ink", "ink9"},
              {"@drape", "coral"},   {"@board", "@land1"},   {"@trim", "@accent"}, {"@word", "@drape"},
              {"@material", "none"}, {"@cheer", "Big Win!"}, {"@perk", ""},        {"@hero", "🌟"},
              {"@side0", "@hero"},   {"@side1", "@hero"}},
      odds_(std::move(odds)) {
  // Lists are stored by position, so "side": ["a", "b"] sets "@side0" and "@side1".
  const auto take = [this](const Value& object) {
    if (!object.IsObject()) return;
    for (const auto& m : object.GetObject()) {
      const std::string name = std::string("@") + m.name.GetString();
      if (m.value.IsString()) values_[name] = m.value.GetString();
      for (unsigned i = 0; m.value.IsArray() && i < m.value.Size(); ++i)
        if (m.value[i].IsString()) values_[name + std::to_string(i)] = m.value[i].GetString();
    }
  };
  take(record);
  // Taken last, so a colour here wins over a text of the same name in the record itself.
  if (record.IsObject() && record.HasMember("colors")) take(record["colors"]);
}

// A shaded colour comes out as "#rrggbb", which scene files and particles can read too.
std::string Variables::valueOf(const std::string& text, int depth) const {
  if (!text.starts_with('@')) return text;
  const auto [name, shade] = splitShade(text);
  const auto known = values_.find(name);
  // The depth limit ends names that lead back to each other, such as "a": "@b" with "b": "@a", in
  // a Fault.
  if (known == values_.end() || depth > 8) throw Fault("the machine has no " + name);
  const std::string value = valueOf(known->second, depth + 1);
  if (shade.empty()) return value;
  Color c;
  if (!findColor(value + shade, c)) throw Fault("no such colour: \"" + value + "\" (" + text + ")");
  return hexOf(c);
}

void Variables::fillIn(rapidjson::Document& recipe) const {
  forEachText(recipe, [&](Value& text) {
    const std::string own = text.GetString(), named = valueOf(own), filled = odds_.fillIn(named);
    // Only digits that the odds put in become a number; a text that was written as "20" stays a
    // text.
    if (named != filled && filled.find_first_not_of("0123456789") == filled.npos)
      text.SetInt(std::atoi(filled.c_str()));
    else if (own != filled)
      text.SetString(filled, recipe.GetAllocator());
  });
  fitWords(recipe);
}

void Variables::takeWords(Value& record) {
  for (const char* word : {"cheer", "perk"}) record.RemoveMember(word);
}

}  // namespace art
