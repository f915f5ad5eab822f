// Reading answers that are not what they should be, and building requests.
#include "base/json.h"

#include <gtest/gtest.h>

using namespace jsonw;

namespace {

Document read(std::string_view text) {
  Document d;
  parse(d, text);
  return d;
}

TEST(Json, GettersTakeTheirOwnKindOrADecimalText) {
  const Document d = read(
      R"({"n":5,"part":5.5,"big":3000000000,"text":"12abc","none":"","word":"abc","minus":"-1","five":"5","yes":true,
          "null":null,"huge":"99999999999","endless":9402e305})");
  EXPECT_EQ(GetInt(d, "n", 7), 5);
  for (const char* name : {"part", "big", "none", "word", "yes", "null", "absent", "huge"}) {
    EXPECT_EQ(GetInt(d, name, 7), 7) << name;
  }
  EXPECT_EQ(GetInt(d, "text", 7), 12);
  EXPECT_EQ(GetInt64(d, "big"), 3000000000);
  EXPECT_EQ(GetUInt(d, "minus"), 4294967295u);
  EXPECT_EQ(GetDouble(d, "n", 7), 7);
  EXPECT_EQ(GetDouble(d, "endless", 7), 7);
  EXPECT_EQ(GetDouble(d, "part"), 5.5);
  EXPECT_EQ(GetDouble(d, "five"), 5);
  EXPECT_FALSE(GetBool(d, "n"));
  EXPECT_TRUE(GetBool(d, "yes"));
  EXPECT_EQ(GetString(d, "n", "x"), "x");
  EXPECT_EQ(getValue(d, "null"), nullptr);
  int out = 0;
  EXPECT_TRUE(GetInt(*getValue(d, "word"), out, 3));
  EXPECT_EQ(out, 3);
  EXPECT_FALSE(GetInt(nullptr, out, 4));
  EXPECT_EQ(out, 4);
}

TEST(Json, AnyValueCanBeAsked) {
  for (const char* text : {"null", "[1]", "\"a\"", "5", "{"}) {
    const Document d = read(text);
    EXPECT_EQ(getObject(d, "a"), nullptr);
    EXPECT_EQ(GetInt(getObject(d, "a"), "b", 9), 9);
    EXPECT_EQ(GetString(d, nullptr, "x"), "x");
    EXPECT_FALSE(amount(d, "a"));
  }
}

TEST(Json, AmountsTellAbsentFromZero) {
  const Document d = read(
      R"({"zero":0,"text0":"0","most":18446744073709551615,"mostText":"18446744073709551615","over":"18446744073709551616",
          "minus":-5,"minusText":"-5","exp":1.5e15,"tooMuch":1e20,"none":"","word":"12abc","list":[1],"null":null})");
  const std::pair<const char*, std::optional<uint64_t>> cases[] = {
      {"zero", 0},     {"text0", 0},  {"most", ~0ULL},   {"mostText", ~0ULL},
      {"over", {}},    {"minus", {}}, {"minusText", {}}, {"exp", 1500000000000000},
      {"tooMuch", {}}, {"none", {}},  {"word", {}},      {"list", {}},
      {"null", {}},    {"absent", {}}};
  for (const auto& [name, value] : cases) EXPECT_EQ(amount(d, name), value) << name;
  EXPECT_EQ(signedAmount(d, "minus"), -5);
  EXPECT_EQ(signedAmount(d, "minusText"), -5);
  EXPECT_FALSE(signedAmount(d, "most"));
}

TEST(Json, ParsingNeverFailsLoudly) {
  Document d = read("{\"a\":1}");
  EXPECT_TRUE(parse(d, "{"));
  EXPECT_TRUE(d.IsNull());
  EXPECT_EQ(toJsonString(d), "");
  EXPECT_FALSE(parse(d, static_cast<const char*>(nullptr)));
  EXPECT_TRUE(parse(d, std::string(1 << 20, '[')));  // would exhaust the stack
  EXPECT_TRUE(d.IsNull());
  parse(d, std::string("{\"a\":\"[[\"}\0rest", 15));
  EXPECT_EQ(GetString(d, "a"), "[[");
  copyDocument(d["a"], d);
  EXPECT_EQ(toJsonString(d), "\"[[\"");
}

TEST(Json, BuildingKeepsTheFirstValue) {
  Document d;
  auto& a = setObject(d).GetAllocator();
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(addInt(d, "name" + std::to_string(i), i, a));  // names of the moment
  EXPECT_FALSE(addString(d, "name0", "x", a));
  EXPECT_TRUE(addString(d, "name0", "x", a, true));
  EXPECT_EQ(toJsonString(d), R"({"name2":2,"name1":1,"name0":"x"})");

  EXPECT_EQ(addObject(d, "name0", a), nullptr);
  Value* inner = addObject(d, "inner", a);
  ASSERT_NE(inner, nullptr);
  EXPECT_EQ(addObject(d, "inner", a), inner);
  const int64_t numbers[] = {1, -2};
  EXPECT_TRUE(addLongElements(*addArray(*inner, "list", a), numbers, 2, a));
  EXPECT_TRUE(addStringElement(*addArray(*inner, "list", a), "three", a));
  Value moved(7);
  EXPECT_NE(addJsonObject(*inner, "moved", moved, a), nullptr);
  EXPECT_TRUE(moved.IsNull());
  EXPECT_TRUE(addJsonObject(*addObject(d, "empty", a), "null", moved, a)->IsNull());
  EXPECT_NE(addJsonObject(*addObject(d, "empty", a), "null", moved, a), nullptr) << "found, whatever its kind";
  EXPECT_EQ(toJsonString(*inner), R"({"list":[1,-2,"three"],"moved":7})");

  Value list(rapidjson::kArrayType), nothing;
  EXPECT_FALSE(addInt(list, "a", 1, a));
  EXPECT_FALSE(addIntElement(nothing, 1, a));
  EXPECT_EQ(addObject(nothing, "a", a), nullptr);
}

}  // namespace
