/*
 * Looks up, converts and builds JSON values on top of rapidjson, which asserts when a value is
 * used as the wrong kind, so kinds are checked here first. Reads go through member(), which yields
 * a pointer into the document or null, and the converters turn null into the caller's default.
 * Writes go through put() for objects and append() for arrays. Pointers handed out belong to the
 * document and should not be kept past a change to the container they lie in.
 */
#include "base/json.h"

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <charconv>
#include <cmath>

#include "base/numbers.h"

namespace jsonw {
namespace {

constexpr int kDeepest = 500;  // nested values; more would exhaust the stack of whoever walks the tree

// Counts brackets in the raw text, because the parser itself recurses once per level and must not
// see a text that is too deep. Brackets inside quotes add nothing to the depth.
bool tooDeep(std::string_view text) {
  int depth = 0;
  bool quoted = false;
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (quoted) {
      // Skips the escaped character, so that an escaped quote does not end the string.
      if (c == '\\') ++i;
      if (c == '"') quoted = false;
    } else if (c == '"') {
      quoted = true;
    } else if (c == '[' || c == '{') {
      if (++depth > kDeepest) return true;
    } else if (c == ']' || c == '}') {
      --depth;
    }
  }
  return false;
}

// Borrows the characters, so the text must outlive the reference unless a Value is built from it
// with an allocator. An empty view may hold a null pointer, which is swapped for "".
rapidjson::GenericStringRef<char> refTo(std::string_view s) {
  return {s.data() ? s.data() : "", static_cast<rapidjson::SizeType>(s.size())};
}

std::string_view textOf(const Value& v) {
  const std::string_view whole(v.GetString(), v.GetStringLength());
  return whole.substr(0, whole.find('\0'));
}

using Kind = bool (Value::*)() const;

// The temporary key borrows the name, so a look-up copies no text. With duplicate names the first
// one is found.
const Value* member(From from, Text name) {
  const Value* object = from.get();
  if (!object || !object->IsObject() || name.null()) return nullptr;
  const auto found = object->FindMember(Value(refTo(name)));
  return found != object->MemberEnd() ? &found->value : nullptr;
}

const Value* member(From from, Text name, Kind kind) {
  const Value* v = member(from, name);
  return v && (v->*kind)() ? v : nullptr;
}

// from_chars takes neither leading blanks nor a plus sign, so both are removed first. It stops at
// the first character that does not fit, so "1.5x" gives 1.5, and it accepts "inf" and "nan",
// which the finite check turns away.
std::optional<double> scanDouble(std::string_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
  if (text.starts_with('+')) text.remove_prefix(1);
  double d = 0;
  const bool read = std::from_chars(text.data(), text.data() + text.size(), d).ec == std::errc();
  return read && std::isfinite(d) ? std::optional(d) : std::nullopt;
}

// Nothing but a decimal number, blanks around it allowed.
bool isDecimal(std::string_view text, bool mayBeNegative) {
  constexpr std::string_view blanks = " \t\n\v\f\r";
  text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
  // For blanks alone find_last_not_of gives npos, and npos + 1 wraps to 0, which leaves an empty
  // text.
  text = text.substr(0, text.find_last_not_of(blanks) + 1);
  if (text.starts_with('+') || (mayBeNegative && text.starts_with('-'))) text.remove_prefix(1);
  return !text.empty() && text.find_first_not_of("0123456789") == text.npos;
}

// A text must be a decimal number as a whole: " 12 " is an amount, "12 coins" is not. An integer
// outside T's range, such as -1 for an unsigned T, matches no branch and gives nothing.
template <class T>
std::optional<T> readAmount(const Value* v) {
  std::optional<T> amount;
  if (!v) return amount;
  if (v->Is<T>()) {
    amount = v->Get<T>();
  } else if (v->IsString() && isDecimal(textOf(*v), std::is_signed_v<T>)) {
    amount = scanNumber<T>(textOf(*v));
  } else if (v->IsDouble()) {
    // Fractions are cut, so 2.9 becomes 2. The bound, 2^63 or 2^64, is exact as a double and
    // excluded, because casting a double beyond T's range is undefined; 1e20 gives nothing.
    const double d = std::trunc(v->GetDouble()), end = std::ldexp(1.0, std::is_signed_v<T> ? 63 : 64);
    if (d < end && d >= (std::is_signed_v<T> ? -end : 0)) amount = static_cast<T>(d);
  }
  return amount;
}

// Unlike readAmount, this does not cut fractions: a member written 2.0 gives the default.
template <class T>
T numberOr(From object, Text name, T otherwise) {
  const Value* v = member(object, name);
  if (v && v->Is<T>()) return v->Get<T>();
  return v && v->IsString() ? scanNumber<T>(textOf(*v)).value_or(otherwise) : otherwise;
}

// The new member's value, or null when the name is taken.
Value* put(Value& object, Text name, Value&& value, Allocator& a, bool replace) {
  if (!object.IsObject() || name.null()) return nullptr;
  const auto found = object.FindMember(Value(refTo(name)));
  if (found != object.MemberEnd()) {
    if (!replace) return nullptr;
    // RemoveMember fills the gap with the last member, so a replacement can change the order of
    // the others.
    object.RemoveMember(found);
  }
  // The name is copied and the value moved, which leaves the source null. When the name was taken,
  // the code above returns before the source is touched.
  object.AddMember(Value(refTo(name), a), value, a);
  return &(object.MemberEnd() - 1)->value;
}

// put() gives null for a taken name, but also for a non-object or a null name. The second look-up
// finds something in the first case alone, and then just a member of the wanted kind.
Value* putOrFind(Value& object, Text name, Value&& value, Allocator& a, bool replace, Kind kind) {
  Value* made = put(object, name, std::move(value), a, replace);
  return made ? made : const_cast<Value*>(member(object, name, kind));
}

// The pointer leads to the element inside the array, and the next PushBack may move it.
Value* append(Value& array, Value&& value, Allocator& a) {
  return array.IsArray() ? &*(array.PushBack(value, a).End() - 1) : nullptr;
}

}  // namespace

bool parse(Document& doc, std::string_view text) {
  text = text.substr(0, text.find('\0'));
  // Comes first so that a text refused for its depth leaves a null root, not the previous content.
  doc.SetNull();
  if (!tooDeep(text)) doc.Parse(text.data(), text.size());
  if (doc.HasParseError()) doc.SetNull();
  return true;
}

bool parse(Document& doc, const char* text) {
  if (text) return parse(doc, std::string_view(text));
  doc.SetNull();
  return false;
}

Document& setObject(Document& doc) {
  doc.SetObject();
  return doc;
}

Document& setArray(Document& doc) {
  doc.SetArray();
  return doc;
}

void toJsonString(const Value& value, std::string& out) {
  out.clear();
  if (value.IsNull()) return;
  rapidjson::StringBuffer buffer;
  rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
  // The writer refuses NaN and infinity; a tree that holds one gives "" and not half a text.
  if (value.Accept(writer)) out.assign(buffer.GetString(), buffer.GetSize());
}

std::string toJsonString(const Value& value) {
  std::string out;
  toJsonString(value, out);
  return out;
}

// The text is complete before the parse touches `doc`, so `value` may be a part of `doc` itself. A
// null value becomes an empty text, which fails to parse and leaves a null root.
bool copyDocument(const Value& value, Document& doc) {
  return parse(doc, toJsonString(value));  // by way of a text: shares no string with the source
}

std::optional<uint64_t> amount(From value) {
  return readAmount<uint64_t>(value.get());
}
std::optional<uint64_t> amount(From object, Text name) {
  return amount(getValue(object, name));
}
std::optional<int64_t> signedAmount(From value) {
  return readAmount<int64_t>(value.get());
}
std::optional<int64_t> signedAmount(From object, Text name) {
  return signedAmount(getValue(object, name));
}

const Value* getInt(From object, Text name) {
  return member(object, name, &Value::IsInt);
}
const Value* getUInt(From object, Text name) {
  return member(object, name, &Value::IsUint);
}
const Value* getInt64(From object, Text name) {
  return member(object, name, &Value::IsInt64);
}
const Value* getUInt64(From object, Text name) {
  return member(object, name, &Value::IsUint64);
}
const Value* getDouble(From object, Text name) {
  const Value* v = member(object, name, &Value::IsDouble);
  return v && std::isfinite(v->GetDouble()) ? v : nullptr;  // the parser lets some through that are too large
}
const Value* getString(From object, Text name) {
  return member(object, name, &Value::IsString);
}
const Value* getObject(From object, Text name) {
  return member(object, name, &Value::IsObject);
}
const Value* getArray(From object, Text name) {
  return member(object, name, &Value::IsArray);
}
const Value* getBool(From object, Text name) {
  return member(object, name, &Value::IsBool);
}

const Value* getValue(From object, Text name) {
  const Value* v = member(object, name);
  return v && !v->IsNull() ? v : nullptr;
}

int GetInt(From object, Text name, int otherwise) {
  return numberOr<int>(object, name, otherwise);
}
unsigned GetUInt(From object, Text name, unsigned otherwise) {
  return numberOr<unsigned>(object, name, otherwise);
}
int64_t GetInt64(From object, Text name, int64_t otherwise) {
  return numberOr<int64_t>(object, name, otherwise);
}
uint64_t GetUInt64(From object, Text name, uint64_t otherwise) {
  return numberOr<uint64_t>(object, name, otherwise);
}

// To rapidjson an integer is no double: a member 3 gives the default, while 3.0 and "3" give 3.
double GetDouble(From object, Text name, double otherwise) {
  if (const Value* v = getDouble(object, name)) return v->GetDouble();
  const Value* v = getString(object, name);
  return v ? scanDouble(textOf(*v)).value_or(otherwise) : otherwise;
}

// A member that is an empty string gives "", not the default.
std::string GetString(From object, Text name, Text otherwise) {
  const Value* v = getString(object, name);
  return std::string(v ? textOf(*v) : otherwise);
}

bool GetBool(From object, Text name, bool otherwise) {
  const Value* v = getBool(object, name);
  return v ? v->GetBool() : otherwise;
}

// The result tells whether a value is there, not whether it was a number: for 2.5 it is true and
// `out` holds the default.
bool GetInt(From from, int& out, int otherwise) {
  const Value* v = from.get();
  out = otherwise;
  if (!v || v->IsNull()) return false;
  if (v->IsInt()) out = v->GetInt();
  if (v->IsString()) out = scanNumber<int>(textOf(*v)).value_or(otherwise);
  return true;
}

// False stands for a taken name, a null name or a target that is no object.
bool addString(Value& object, Text name, Text text, Allocator& a, bool replace) {
  return put(object, name, Value(refTo(text), a), a, replace) != nullptr;
}
bool addInt(Value& object, Text name, int n, Allocator& a, bool replace) {
  return put(object, name, Value(n), a, replace) != nullptr;
}
bool addUInt(Value& object, Text name, unsigned n, Allocator& a, bool replace) {
  return put(object, name, Value(n), a, replace) != nullptr;
}
bool addLong(Value& object, Text name, int64_t n, Allocator& a, bool replace) {
  return put(object, name, Value(n), a, replace) != nullptr;
}
bool addULong(Value& object, Text name, uint64_t n, Allocator& a, bool replace) {
  return put(object, name, Value(n), a, replace) != nullptr;
}
bool addDouble(Value& object, Text name, double n, Allocator& a, bool replace) {
  return put(object, name, Value(n), a, replace) != nullptr;
}

Value* addObject(Value& object, Text name, Allocator& a, bool replace) {
  return putOrFind(object, name, Value(rapidjson::kObjectType), a, replace, &Value::IsObject);
}
Value* addArray(Value& object, Text name, Allocator& a, bool replace) {
  return putOrFind(object, name, Value(rapidjson::kArrayType), a, replace, &Value::IsArray);
}
// The strings inside `moved` are not copied, so they must live as long as the object's document.
// If the name is taken and not replaced, `moved` keeps its content.
Value* addJsonObject(Value& object, Text name, Value& moved, Allocator& a, bool replace) {
  Value* made = put(object, name, std::move(moved), a, replace);
  return made ? made : const_cast<Value*>(member(object, name));
}

bool addStringElement(Value& array, Text text, Allocator& a) {
  return append(array, Value(refTo(text), a), a) != nullptr;
}
Value* addArrayElement(Value& array, Allocator& a) {
  return append(array, Value(rapidjson::kArrayType), a);
}
Value* addObjectElement(Value& array, Allocator& a) {
  return append(array, Value(rapidjson::kObjectType), a);
}

}  // namespace jsonw
