#include "server/odds/figures.h"

#include <numeric>
#include <stdexcept>

#include "base/numbers.h"

namespace odds {

using jsonw::Value;

std::string Figures::pathOf(std::string_view name) const {
  return path_ + (path_.empty() || name.empty() ? "" : ".") + std::string(name);
}

void Figures::fail(std::string_view name, const std::string& why) const {
  throw std::invalid_argument(pathOf(name) + ": " + why);
}

const Value* Figures::value(std::string_view name) const {
  const Value* v = jsonw::getValue(object_, name);
  reading_->asked.insert(v);
  return v;
}

std::vector<std::string> Figures::names() const {
  std::vector<std::string> all;
  if (!object_) return all;
  for (const auto& member : object_->GetObject()) all.emplace_back(member.name.GetString());
  return all;
}

int64_t Figures::number(std::string_view name) const {
  const Value* v = value(name);
  if (!v || !v->IsInt64()) fail(name, v ? "is no whole number" : "is missing");
  return v->GetInt64();
}

int64_t Figures::number(std::string_view name, int64_t otherwise) const {
  return has(name) ? number(name) : otherwise;
}

int64_t Figures::atLeast(std::string_view name, int64_t least) const {
  if (number(name) < least) fail(name, "is below " + std::to_string(least));
  return number(name);
}

int64_t Figures::count(std::string_view name, int64_t otherwise) const {
  if (has(name) && number(name) < 0) fail(name, "is below 0");
  return number(name, otherwise);
}

double Figures::real(std::string_view name, double otherwise) const {
  const Value* v = value(name);
  if (v && (!v->IsNumber() || v->GetDouble() < 0)) fail(name, "is no number from 0 up");
  return v ? v->GetDouble() : otherwise;
}

bool Figures::flag(std::string_view name, bool otherwise) const {
  const Value* v = value(name);
  if (v && !v->IsBool()) fail(name, "is neither true nor false");
  return v ? v->GetBool() : otherwise;
}

std::string Figures::text(std::string_view name, std::string_view otherwise) const {
  const Value* v = value(name);
  if (v && !v->IsString()) fail(name, "is no text");
  return v ? v->GetString() : std::string(otherwise);
}

std::string Figures::neededText(std::string_view name) const {
  if (text(name).empty()) fail(name, "is missing");
  return text(name);
}

std::string Figures::word(std::string_view name, const std::vector<std::string>& allowed) const {
  const std::string given = text(name, allowed.front());
  if (std::ranges::count(allowed, given) > 0) return given;
  std::string all;
  for (const std::string& one : allowed) all += ' ' + one;
  fail(name, "is none of" + all);
}

Numbers Figures::numbersOf(const Value& v, std::string_view name) const {
  if (v.IsInt64()) return {v.GetInt64()};
  if (!v.IsArray()) fail(name, "is no list");
  Numbers all;
  for (const Value& item : v.GetArray()) {
    if (!item.IsInt64()) fail(name, "holds something else than whole numbers");
    all.push_back(item.GetInt64());
  }
  return all;
}

Numbers Figures::numbers(std::string_view name) const {
  return has(name) ? numbersOf(*value(name), name) : Numbers{};
}

void Figures::needSize(std::string_view name, size_t has, size_t size) const {
  if (has == 0) fail(name, "is missing");
  if (size != 0 && has != size) fail(name, "must have " + std::to_string(size) + " entries");
}

Numbers Figures::neededNumbers(std::string_view name, size_t size) const {
  const Numbers all = numbers(name);
  needSize(name, all.size(), size);
  return all;
}

std::vector<Numbers> Figures::lists(std::string_view name) const {
  std::vector<Numbers> all;
  if (!has(name)) return all;
  if (!value(name)->IsArray()) fail(name, "is no list");
  for (const Value& item : value(name)->GetArray()) all.push_back(numbersOf(item, name));
  if (std::ranges::any_of(all, &Numbers::empty)) fail(name, "holds an empty list");
  return all;
}

Numbers Figures::weights(std::string_view name, size_t size) const {
  const Numbers all = has(name) ? numbers(name) : Numbers(size, 1);
  if (all.size() != size) fail(name, "must be " + std::to_string(size) + " numbers");
  if (size == 0 || std::ranges::min(all) < 0 || std::ranges::max(all) == 0) fail(name, "gives nothing a chance");
  return all;
}

Symbols Figures::symbols(std::string_view name) const {
  const MachineFile::Rules& rules = machine().rules();
  if (has(name) && value(name)->IsString()) {
    const std::string sort = word(name, {"wild", "scatter", "bonus"});
    Symbols all = rules.symbols;
    std::erase_if(all, [&](Symbol id) {
      const auto& face = rules.face(id);
      return !(sort == "wild" ? face.wild : sort == "scatter" ? face.scatter : face.bonus);
    });
    if (all.empty()) fail(name, "the machine has no " + sort);
    return all;
  }
  const Symbols all = numbers(name);
  for (const Symbol id : all) {
    if (rules.face(id).id < 0) fail(name, "the machine has no symbol " + std::to_string(id));
  }
  return all;
}

Symbol Figures::symbol(std::string_view name) const {
  const Symbols all = symbols(name);
  if (all.empty()) fail(name, "is missing");
  return all.front();
}

Symbol Figures::symbolNamed(const std::string& name) const {
  const Symbol id = scanNumber<Symbol>(name).value_or(-1);
  if (machine().rules().face(id).id < 0) fail(name, "the machine has no such symbol");
  return id;
}

Cells Figures::area(std::string_view reels, std::string_view cells) const {
  const MachineFile& m = machine();
  Cells all = 0;
  for (const int64_t reel : numbers(reels)) {
    if (reel < 0 || reel >= m.reels) fail(reels, "there is no reel " + std::to_string(reel));
    all |= m.rules().reelCells[reel];
  }
  for (const int64_t cell : numbers(cells)) {
    if (cell < 0 || cell >= m.reels * m.rows) fail(cells, "there is no cell " + std::to_string(cell));
    all |= cellBit(static_cast<int>(cell));
  }
  return all ? all : m.rules().window;
}

Figures Figures::object(std::string_view name) const {
  if (has(name) && !value(name)->IsObject()) fail(name, "is no object");
  return {value(name), pathOf(name), *reading_};
}

std::vector<Figures> Figures::objects(std::string_view name) const {
  std::vector<Figures> all;
  if (!has(name)) return all;
  if (!value(name)->IsArray()) fail(name, "is no list");
  for (const Value& item : value(name)->GetArray()) {
    if (!item.IsObject()) fail(name, "holds something else than objects");
    all.emplace_back(&item, pathOf(name) + '[' + std::to_string(all.size()) + ']', *reading_);
  }
  return all;
}

std::vector<Figures> Figures::neededObjects(std::string_view name, size_t size) const {
  const std::vector<Figures> all = objects(name);
  needSize(name, all.size(), size);
  return all;
}

int Figures::meter(MachineFile::Meter meter) const {
  auto& all = reading_->machine.meters;
  const auto known = std::ranges::find(all, meter.name, &MachineFile::Meter::name) - all.begin();
  if (known == std::ssize(all)) all.push_back(std::move(meter));
  return static_cast<int>(known);
}

void Figures::refuseUnasked() const {
  for (const auto& member : object_->GetObject()) {
    const std::string_view name = member.name.GetString();
    const Value& v = member.value;
    if (name == "note") continue;
    if (!reading_->asked.contains(&v)) fail(name, "means nothing here");
    if (v.IsObject()) object(name).refuseUnasked();
    if (v.IsArray() && !v.Empty() && v[0].IsObject()) {
      for (const Figures& item : objects(name)) item.refuseUnasked();
    }
  }
}

}  // namespace odds
