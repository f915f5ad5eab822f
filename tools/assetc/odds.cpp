/*
 * Looks up numbers in a machine's odds and writes them into texts. fillIn takes each mark in
 * braces and hands its path to figures, which walks through the JSON with stepInto, gathers the
 * numbers beneath with addFigures and thins them out; spoken then puts them into words. What
 * readJson leaves in fault_ when the Odds are made is told only later, in the Fault that figures
 * throws when a path yields nothing.
 */
#include "assetc/odds.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "assetc/build.h"
#include "assetc/recipe.h"
#include "assetc/records.h"

namespace art {

namespace {

using rapidjson::Value;
using Found = std::vector<const Value*>;

std::string plainFigure(double value) {
  return value == std::floor(value) ? join(std::llround(value)) : join(value);
}

std::string readFigure(double value) {  // "1,250"
  std::string text = plainFigure(value);
  // Goes leftwards from the point, or from the end if there is none: 1234567 becomes "1234,567",
  // then "1,234,567".
  for (size_t at = std::min(text.find('.'), text.size()); at > 3; text.insert(at, ",")) at -= 3;
  return text;
}

// What an item of a list goes by.
std::string nameOf(const Value& item, int place) {
  // The first of these keys that is there gives the name, a number in its JSON form; an item with
  // none goes by its place, counted from 1.
  for (const char* key : {"name", "use", "count", "choice"})
    if (item.IsObject() && item.HasMember(key))
      return item[key].IsString() ? item[key].GetString() : writeJson(item[key]);
  return join(place);
}

void addMember(const Value& object, const std::string& name, Found& found) {
  if (!object.IsObject()) return;
  if (const auto m = object.FindMember(name); m != object.MemberEnd()) found.push_back(&m->value);
}

// Into the member or the item of that name, else into that member of all items.
Found stepInto(const Found& from, const std::string& name) {
  Found found;
  for (const Value* v : from) {
    addMember(*v, name, found);
    if (!v->IsArray()) continue;
    const size_t before = found.size();
    for (unsigned i = 0; i < v->Size(); ++i)
      if (nameOf((*v)[i], i + 1) == name) found.push_back(&(*v)[i]);
    if (found.size() > before) continue;
    for (const Value& one : v->GetArray()) addMember(one, name, found);
  }
  return found;
}

void addFigures(const Value& v, std::vector<double>& figures) {
  if (v.IsNumber()) figures.push_back(v.GetDouble());
  if (v.IsArray())
    for (const Value& one : v.GetArray()) addFigures(one, figures);
  if (v.IsObject())
    for (const auto& m : v.GetObject()) addFigures(m.value, figures);
}

}  // namespace

Odds::Odds(const std::string& machine) {
  const std::string text = readFile(oddsFile(machine));
  readJson(odds_, text.empty() ? "{}" : text, fault_);
}

std::vector<double> Odds::figures(const std::string& path) const {
  std::istringstream steps(path);
  std::string step;
  std::getline(steps, step, '.');
  Found found = stepInto({&odds_}, step);
  // "mechanics" may be left out of a path, but a member at the top with the same name comes first.
  if (found.empty()) found = stepInto(stepInto({&odds_}, "mechanics"), step);
  // These words end the walk: they choose among the numbers found or change them, and step no
  // deeper.
  constexpr std::string_view kLast[] = {"min", "max", "thousands"};
  while (std::getline(steps, step, '.') && !std::ranges::count(kLast, step)) found = stepInto(found, step);
  std::vector<double> all;
  for (const Value* v : found) addFigures(*v, all);
  // Zeros count only when alone: 0, 5, 10 becomes 5, 10, a single 0 stays, and several zeros with
  // nothing else leave none and end in the Fault below.
  if (all.size() > 1) std::erase(all, 0);
  if (all.empty()) throw Fault("odds.json has no " + path + (fault_.empty() ? "" : ": " + fault_));
  if (step == "thousands")
    for (double& figure : all) figure /= 1000;
  const auto [least, most] = std::ranges::minmax(all);
  if (step == "min" || least == most) return {least};
  return step == "max" ? std::vector{most} : all;
}

std::string Odds::fillIn(std::string text) const {
  constexpr char kMark[] = "{odds.", kBetweenWords[] = " \n,.;:!?()";
  for (size_t open; (open = text.find(kMark)) != text.npos;) {
    const size_t path = open + sizeof kMark - 1, close = text.find('}', path);
    if (close == text.npos) throw Fault("a brace is not closed: " + text.substr(open));
    const std::vector<double> all = figures(text.substr(path, close - path));
    // A text that is nothing but one mark with one number becomes the bare figure, "1250" and not
    // "1,250".
    if (open == 0 && close == text.size() - 1 && all.size() == 1) return plainFigure(all[0]);
    // Takes in the whole word around the mark, so that it is repeated with each number: with 2, 5
    // and 10, "win x{odds.a}!" becomes "win x2, x5 or x10!". Where no word break comes before,
    // npos + 1 gives 0, the start of the text.
    const size_t from = text.find_last_of(kBetweenWords, open) + 1,
                 to = std::min(text.find_first_of(kBetweenWords, close), text.size());
    text.replace(from, to - from, spoken(all, text.substr(from, open - from), text.substr(close + 1, to - close - 1)));
  }
  return text;
}

std::string spoken(const std::vector<double>& figures, const std::string& before, const std::string& behind) {
  std::string text;
  for (size_t i = 0; i < figures.size(); ++i)
    text += (i == 0 ? "" : i + 1 < figures.size() ? ", " : " or ") + before + readFigure(figures[i]) + behind;
  return text;
}

}  // namespace art
