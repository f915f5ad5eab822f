#include "assetc/recipe.h"

#include "assetc/records.h"

namespace art {

Recipe::Recipe(const rapidjson::Value& value, std::string where) : value_(&value), where_(std::move(where)) {
  if (!value.IsObject()) throw Fault("a recipe is an object in braces");
}

bool Recipe::has(const char* key) const {
  return value_->HasMember(key);
}

const rapidjson::Value* Recipe::get(const char* key) {
  read_->insert(key);
  const auto it = value_->FindMember(key);
  return it == value_->MemberEnd() ? nullptr : &it->value;
}

void Recipe::wrong(const char* key, const char* wanted) const {
  throw Fault("\"" + std::string(key) + "\" must be " + wanted);
}

double Recipe::number(const char* key, double otherwise) {
  const auto* v = get(key);
  if (!v) return otherwise;
  if (!v->IsNumber()) wrong(key, "a number");
  return v->GetDouble();
}
bool Recipe::flag(const char* key, bool otherwise) {
  const auto* v = get(key);
  if (!v) return otherwise;
  if (!v->IsBool()) wrong(key, "true or false");
  return v->GetBool();
}
std::string Recipe::text(const char* key, const std::string& otherwise) {
  const auto* v = get(key);
  if (!v) return otherwise;
  if (v->IsInt()) return std::to_string(v->GetInt());  // the number of a range
  if (!v->IsString()) wrong(key, "a text");
  return v->GetString();
}
Size Recipe::size(const char* key, Size otherwise) {
  const auto* v = get(key);
  if (!v) return otherwise;
  if (v->IsNumber()) return {v->GetDouble(), v->GetDouble()};
  if (!v->IsArray() || v->Size() != 2 || !(*v)[0].IsNumber() || !(*v)[1].IsNumber()) wrong(key, "two numbers");
  return {(*v)[0].GetDouble(), (*v)[1].GetDouble()};
}

Color colorOf(const rapidjson::Value& v) {
  Color c;
  if (!v.IsString() || !findColor(v.GetString(), c))
    throw Fault("no such colour: " + (v.IsString() ? quote(v.GetString()) : "not a text"));
  return c;
}
Paint paintOf(const rapidjson::Value& v) {
  if (!v.IsArray()) return colorOf(v);
  if (v.Empty()) throw Fault("a list of colours must not be empty");
  std::vector<Stop> stops;
  for (const auto& one : v.GetArray()) stops.emplace_back(colorOf(one));
  return stops.size() == 1 ? Paint(stops[0].color) : lin(std::move(stops));
}

Color Recipe::color(const char* key, Color otherwise) {
  const auto* v = get(key);
  return v ? colorOf(*v) : otherwise;
}
Paint Recipe::paint(const char* key, const Paint& otherwise) {
  const auto* v = get(key);
  return v ? paintOf(*v) : otherwise;
}
Family Recipe::family(const char* key, const std::string& otherwise) {
  const auto* v = get(key);
  std::string name = otherwise;
  if (v && v->IsString()) name = v->GetString();
  if (const Family* f = findFamily(name)) return *f;
  throw Fault(noFamily(name) + " (\"" + key + "\")");
}
std::vector<std::string> Recipe::texts(const char* key) {
  std::vector<std::string> all;
  const auto* v = get(key);
  if (!v) return all;
  if (!v->IsArray()) wrong(key, "a list of texts");
  for (const auto& one : v->GetArray()) {
    if (!one.IsString() && !one.IsInt()) wrong(key, "a list of texts");
    all.push_back(one.IsInt() ? std::to_string(one.GetInt()) : one.GetString());
  }
  return all;
}
std::vector<double> Recipe::numbers(const char* key) {
  std::vector<double> all;
  const auto* v = get(key);
  if (!v) return all;
  if (v->IsNumber()) return {v->GetDouble()};
  if (!v->IsArray()) wrong(key, "a list of numbers");
  for (const auto& one : v->GetArray()) {
    if (!one.IsNumber()) wrong(key, "a list of numbers");
    all.push_back(one.GetDouble());
  }
  return all;
}
std::vector<Size> Recipe::points(const char* key) {
  std::vector<Size> all;
  const auto* v = get(key);
  if (!v) return all;
  if (!v->IsArray()) wrong(key, "a list of [x,y]");
  for (const auto& p : v->GetArray()) {
    if (!p.IsArray() || p.Size() != 2 || !p[0].IsNumber() || !p[1].IsNumber()) wrong(key, "a list of [x,y]");
    all.push_back({p[0].GetDouble(), p[1].GetDouble()});
  }
  return all;
}
void Recipe::line(Look& look) {
  const auto* v = get("line");
  if (!v) return;
  if (!v->IsArray() || v->Size() != 2 || !(*v)[0].IsNumber()) wrong("line", "[width, colour]");
  look.width = (*v)[0].GetDouble(), look.stroke = paintOf((*v)[1]);
}

void Recipe::checkAllRead() const {
  for (const auto& m : value_->GetObject()) {
    if (read_->count(m.name.GetString())) continue;
    std::string known;
    for (const std::string& key : *read_) known += (known.empty() ? "" : ", ") + key;
    throw Fault("unknown key \"" + std::string(m.name.GetString()) + "\"; there are " + known);
  }
}

}  // namespace art
