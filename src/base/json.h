#pragma once

// Reading and building JSON without surprises: whatever is missing or of the wrong kind gives the caller's default,
// null or false, and nothing asserts.
#include <rapidjson/document.h>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace jsonw {

using Value = rapidjson::Value;
using Document = rapidjson::Document;
using Allocator = Document::AllocatorType;

// A text argument of any kind; made from a null pointer it is `null()`.
class Text : public std::string_view {
 public:
  Text(const char* s) : std::string_view(s ? std::string_view(s) : std::string_view()) {}
  Text(const std::string& s) : std::string_view(s) {}
  Text(std::string_view s) : std::string_view(s) {}
  bool null() const { return data() == nullptr; }
};

// What is read from: a value, or a pointer from an earlier look-up, null included. So look-ups nest:
// GetInt(getObject(answer, "user"), "level", 1).
class From {
 public:
  From(const Value& v) : value_(&v) {}
  From(const Value* v) : value_(v) {}
  const Value* get() const { return value_; }

 private:
  const Value* value_;
};

// Bad JSON, or one nested too deep, leaves a null root; only a missing text gives false.
bool parse(Document& doc, std::string_view text);
inline bool parse(Document& doc, const std::string& text) {
  return parse(doc, std::string_view(text));
}
bool parse(Document& doc, const char* text);
Document& setObject(Document& doc);
Document& setArray(Document& doc);
inline Allocator& getAllocator(Document& doc) {
  return doc.GetAllocator();
}
void toJsonString(const Value& value, std::string& out);  // compact; a null root gives ""
std::string toJsonString(const Value& value);
bool copyDocument(const Value& value, Document& doc);

// Coins, gems and the like come as numbers or as decimal texts. Null tells "not there" (or not an amount) from 0.
std::optional<uint64_t> amount(From value);
std::optional<uint64_t> amount(From object, Text name);
std::optional<int64_t> signedAmount(From value);
std::optional<int64_t> signedAmount(From object, Text name);

// The member's value when it has that kind, else null.
const Value* getInt(From object, Text name);
const Value* getUInt(From object, Text name);
const Value* getInt64(From object, Text name);
const Value* getUInt64(From object, Text name);
const Value* getDouble(From object, Text name);  // written with a fraction or an exponent
const Value* getString(From object, Text name);
const Value* getObject(From object, Text name);
const Value* getArray(From object, Text name);
const Value* getBool(From object, Text name);
const Value* getValue(From object, Text name);  // anything but null

// The member as that kind, or the number at the start of a text member; no other conversion.
int GetInt(From object, Text name, int otherwise = 0);
unsigned GetUInt(From object, Text name, unsigned otherwise = 0);
int64_t GetInt64(From object, Text name, int64_t otherwise = 0);
uint64_t GetUInt64(From object, Text name, uint64_t otherwise = 0);
double GetDouble(From object, Text name, double otherwise = 0);
std::string GetString(From object, Text name, Text otherwise = "");
bool GetBool(From object, Text name, bool otherwise = false);
bool GetInt(From value, int& out, int otherwise);  // of the value itself; false: there is none

// Members of an object. A name that exists stays as it is and gives false, unless `replace`. Names and texts are
// copied.
bool addString(Value& object, Text name, Text text, Allocator& a, bool replace = false);
bool addInt(Value& object, Text name, int n, Allocator& a, bool replace = false);
bool addLong(Value& object, Text name, int64_t n, Allocator& a, bool replace = false);
// The member, new or found; null when the found one is of another kind.
Value* addObject(Value& object, Text name, Allocator& a, bool replace = false);
Value* addArray(Value& object, Text name, Allocator& a, bool replace = false);
Value* addJsonObject(Value& object, Text name, Value& moved, Allocator& a, bool replace = false);  // found: any kind

// Elements of an array.
bool addStringElement(Value& array, Text text, Allocator& a);
Value* addObjectElement(Value& array, Allocator& a);
template <class T>
bool addElements(Value& array, const T* numbers, int count, Allocator& a) {
  if (!array.IsArray() || !numbers) return false;
  for (int i = 0; i < count; ++i) array.PushBack(Value(numbers[i]), a);
  return true;
}
inline bool addIntElements(Value& array, const int* n, int count, Allocator& a) {
  return addElements(array, n, count, a);
}

// ---- kept for others: the game itself calls none of these ----
inline void printJson(const Value*, const std::string&) {}  // quiet in a finished game
bool addUInt(Value& object, Text name, unsigned n, Allocator& a, bool replace = false);
bool addULong(Value& object, Text name, uint64_t n, Allocator& a, bool replace = false);
bool addDouble(Value& object, Text name, double n, Allocator& a, bool replace = false);
Value* addArrayElement(Value& array, Allocator& a);
inline bool addIntElement(Value& array, int n, Allocator& a) {
  return addElements(array, &n, 1, a);
}
inline bool addUIntElement(Value& array, unsigned n, Allocator& a) {
  return addElements(array, &n, 1, a);
}
inline bool addLongElement(Value& array, int64_t n, Allocator& a) {
  return addElements(array, &n, 1, a);
}
inline bool addULongElement(Value& array, uint64_t n, Allocator& a) {
  return addElements(array, &n, 1, a);
}
inline bool addDoubleElement(Value& array, double n, Allocator& a) {
  return addElements(array, &n, 1, a);
}
inline bool addUIntElements(Value& array, const unsigned* n, int count, Allocator& a) {
  return addElements(array, n, count, a);
}
inline bool addLongElements(Value& array, const int64_t* n, int count, Allocator& a) {
  return addElements(array, n, count, a);
}
inline bool addULongElements(Value& array, const uint64_t* n, int count, Allocator& a) {
  return addElements(array, n, count, a);
}
inline bool addDoubleElements(Value& array, const double* n, int count, Allocator& a) {
  return addElements(array, n, count, a);
}

}  // namespace jsonw
