// The settings of this player: one small JSON file, read at the start and replaced as a whole.
#include "engine/io/store.h"

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <bit>
#include <charconv>
#include <chrono>

#include "engine/io/files.h"

namespace engine {
namespace {

// Fractions are kept as the hexadecimal text of their bits: what was stored comes back exactly.
template <class Number>
std::string textOf(Number n, int base) {
  char text[24];
  return {text, std::to_chars(text, text + sizeof text, n, base).ptr};
}

template <class Number>
bool numberOf(const std::string& text, int base, Number& n) {
  const char* end = text.data() + text.size();
  const auto [stop, fault] = std::from_chars(text.data(), end, n, base);
  return fault == std::errc{} && stop == end;
}

}  // namespace

const Store::Value* Store::get(std::string_view key, char kind) const {
  const auto found = all_.find(key);
  return found != all_.end() && found->second.kind == kind ? &found->second : nullptr;
}

void Store::set(std::string_view key, char kind, std::string text) {
  Value& v = all_[std::string(key)];
  if (v.kind == kind && v.text == text && (kind != 't' || !text.empty())) return;
  v = {kind, std::move(text)};
  changed_ = true;
}

bool Store::getBool(std::string_view key, bool otherwise) const {
  const Value* v = get(key, 'b');
  return v ? v->text == "1" : otherwise;
}

int Store::getInt(std::string_view key, int otherwise) const {
  const Value* v = get(key, 'i');
  int n = 0;
  return v && numberOf(v->text, 10, n) ? n : otherwise;
}

float Store::getFloat(std::string_view key, float otherwise) const {
  const Value* v = get(key, 'f');
  uint32_t bits = 0;
  return v && numberOf(v->text, 16, bits) ? std::bit_cast<float>(bits) : otherwise;
}

double Store::getDouble(std::string_view key, double otherwise) const {
  const Value* v = get(key, 'd');
  uint64_t bits = 0;
  return v && numberOf(v->text, 16, bits) ? std::bit_cast<double>(bits) : otherwise;
}

std::string Store::getText(std::string_view key, std::string_view otherwise) const {
  const Value* v = get(key, 't');
  return v ? v->text : std::string(otherwise);
}

void Store::setBool(std::string_view key, bool v) {
  set(key, 'b', v ? "1" : "0");
}
void Store::setInt(std::string_view key, int v) {
  set(key, 'i', textOf(v, 10));
}
void Store::setFloat(std::string_view key, float v) {
  set(key, 'f', textOf(std::bit_cast<uint32_t>(v), 16));
}
void Store::setDouble(std::string_view key, double v) {
  set(key, 'd', textOf(std::bit_cast<uint64_t>(v), 16));
}
void Store::setText(std::string_view key, std::string_view v) {
  set(key, 't', std::string(v));
}

// The file: {"name": ["kind", "text"], ...}
std::string Store::text() const {
  rapidjson::StringBuffer text;
  rapidjson::Writer<rapidjson::StringBuffer> out(text);
  out.StartObject();
  for (const auto& [key, v] : all_) {
    out.Key(key.data(), key.size());
    out.StartArray();
    out.String(&v.kind, 1);
    out.String(v.text.data(), v.text.size());
    out.EndArray();
  }
  out.EndObject();
  return {text.GetString(), text.GetSize()};
}

bool Store::written() {
  const bool good = !writing_.valid() || writing_.get();
  changed_ |= !good;
  return good;
}

bool Store::flush() {
  written();
  if (!changed_) return true;
  if (file_.empty() || !files().write(file_, text(), 0600)) return false;
  changed_ = false;
  return true;
}

bool Store::save() {
  using namespace std::chrono_literals;
  if (writing_.valid() && writing_.wait_for(0s) != std::future_status::ready) return true;
  if (!written()) return false;
  if (!changed_ || file_.empty()) return true;
  changed_ = false;
  writing_ = std::async(std::launch::async, [file = file_, text = text()] { return files().write(file, text, 0600); });
  return true;
}

void Store::open(std::string file) {
  written();
  all_.clear();
  changed_ = false;
  file_ = std::move(file);
  const std::optional<std::string> text = files().read(file_);
  if (!text) return;
  rapidjson::Document d;
  if (!parseRelaxed(d, *text, file_) || !d.IsObject()) {
    files().rename(file_, file_ + ".broken");  // it names the guest: keep it for whoever can mend it
    return;
  }
  for (const auto& m : d.GetObject()) {
    const auto& v = m.value;
    if (!v.IsArray() || v.Size() != 2 || !v[0].IsString() || v[0].GetStringLength() != 1 || !v[1].IsString()) continue;
    all_[{m.name.GetString(), m.name.GetStringLength()}] = {*v[0].GetString(),
                                                            {v[1].GetString(), v[1].GetStringLength()}};
  }
}

Store& store() {
  static Store s;
  return s;
}

}  // namespace engine
