/*
 * Fixes the exact behaviour of two JSON dialects. The lenient one reads sloppy text, reports most
 * errors through a flag and a snippet, and turns numbers into doubles; the standard one keeps
 * integers apart and throws. The expected texts are compared character by character, so a change
 * of spacing, escapes or number format shows up here.
 */
#include "core/documents/json.h"

#include "engine/objects/errors.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <random>

using namespace PlumoStudios::JsonUtilities;
using engine::List;

// Commas may be missing or repeated, text behind the value is ignored, and of two equal keys the
// later value wins. An unknown escape such as \q vanishes, and half a surrogate pair becomes
// U+FFFD. Numbers are as tolerant: 007 is 7, 5- is -5, and 1e-999 sinks to 0.
TEST(Json, AcceptsTheLenientFormOfStoredFiles) {
    const struct {
        const char* Text;
        Value Expected;
    } CASES[] = {
        {" { \"a\" : 1 , \"b\":true,\"a\":2 } behind", Table{{"a", 2.0}, {"b", true}}},
        {"[1 2,,3,]", List{1.0, 2.0, 3.0}},
        {"{,\"a\":null \"b\":{}, \"c\":[],,}", Table{{"a", {}}, {"b", Table()}, {"c", List()}}},
        {"[1e3, -0.5, 007, 5-, 12345678901234567890, 1e-999, 0.1]",
         List{1000.0, -0.5, 7.0, -5.0, 12345678901234567890.0, 0.0, 0.1}},
        {R"("\u00e9\ud83d\ude00\q\/\"\\\n é\ud800!")", "é😀/\"\\\n é\uFFFD!"},
        {"truex", true},
        {"\t\r\n null", {}},
    };
    for (const auto& test : CASES) {
        EXPECT_EQ(PlumoJson::jsonDecode(test.Text), test.Expected) << test.Text;
        // The text "null" also decodes to null, so only this flag tells success from failure.
        EXPECT_TRUE(PlumoJson::lastDecodeSuccessful()) << test.Text;
    }
}

TEST(Json, MalformedTextGivesNullAndAnErrorPosition) {
    // So many open brackets must end as an ordinary error and not exhaust the stack.
    const std::string deep(100000, '[');
    for (const std::string& text :
         {std::string("{\"a\":}"), std::string("{\"a\" 1}"), std::string("{\"a\":{\"b\" 1}}"),
          std::string("[\"open"), std::string("[1, 2"), std::string("+1"), std::string(""),
          std::string("[\"\\u12"), std::string("nul"), deep}) {
        EXPECT_TRUE(PlumoJson::jsonDecode(text).IsNull()) << text.substr(0, 20);
        EXPECT_FALSE(PlumoJson::lastDecodeSuccessful()) << text.substr(0, 20);
        EXPECT_FALSE(isValidJson(text)) << text.substr(0, 20);
    }
    PlumoJson::jsonDecode("{\"first\":1, \"second\" 2, \"third\":3}");
    // The snippet starts a few characters before the place where the colon is missing, to show
    // some context.
    EXPECT_EQ(PlumoJson::getLastErrorSnippet(), "ond\" 2, \"third\":3}");
    EXPECT_THROW(PlumoJson::jsonDecode("[1.2.3]"), engine::FormatError);
    EXPECT_THROW(PlumoJson::jsonDecode("\"\\u12x4\""), engine::FormatError);
    EXPECT_FALSE(isValidJson("[1.2.3]"));
    EXPECT_TRUE(isValidJson("[1.2, {}, null]"));
    // Valid JSON of the wrong kind: the table function answers with an empty table, the list
    // function with null.
    EXPECT_TRUE(hashtableFromJson("[1]").IsEmpty());
    EXPECT_TRUE(arrayListFromJson("{}").IsNull());
}

TEST(Json, HasOneOutputFormat) {
    enum class eSize { SMALL, LARGE = 7 };
    // Members keep the order in which they were added, an enum is written as its number, and what
    // lies outside printable ASCII is escaped, the emoji as two surrogates.
    const Table table{
        {"k", 3}, {"a", List{1, "x", {}, true}}, {"B", 0.1}, {"e", eSize::LARGE}, {"s", "é/\"\\\t😀\x7f"}};
    EXPECT_EQ(toJson(table),
              R"({"k":3, "a":[1, "x", null, true], "B":0.1, "e":7, "s":"\u00e9/\"\\\t\ud83d\ude00\u007f"})");
    // Sorting ignores case at first and puts the small letter before the capital where only case
    // differs: a, A, ab, B.
    EXPECT_EQ(toJson({{"ab", 1}, {"B", 2}, {"A", 3}, {"a", 4}}, true), R"({"a":4, "A":3, "ab":1, "B":2})");
    EXPECT_EQ(toJson(table, true).substr(0, 30), R"({"a":[1, "x", null, true], "B")");
    // The braces and the quote inside the text of "c" must not affect the indentation.
    EXPECT_EQ(PlumoJson::jsonEncode(Table{{"a", 1}, {"b", List{2}}, {"c", "{ \\\" }"}}, true),
              "{\n    \"a\": 1,\n    \"b\": [\n        2\n    ],\n    \"c\": \"{ \\\\\\\" }\"\n}");
    // A vector has no JSON form, so the whole result is empty, not only that item.
    EXPECT_FALSE(PlumoJson::jsonEncode(List{1, engine::Vector2(1, 2)}));
}

TEST(Json, NumberTextsAreExact) {
    // Exponents start at 1E+15 and below 0.0001. Numbers that need more than 15 digits get 17: a
    // third ends in 31, although 16 digits would read back the same.
    const struct {
        double Number;
        const char* Text;
    } CASES[] = {{0.1, "0.1"},
                 {1e15, "1E+15"},
                 {123456789012345, "123456789012345"},
                 {2.5, "2.5"},
                 {3, "3"},
                 {-12, "-12"},
                 {-0.0, "-0"},
                 {1.5e-5, "1.5E-05"},
                 {0.0001, "0.0001"},
                 {0.1 + 0.2, "0.30000000000000004"},
                 {1.0 / 3, "0.33333333333333331"},
                 {1e300, "1E+300"}};
    for (const auto& test : CASES) EXPECT_EQ(PlumoJson::jsonEncode(test.Number), test.Text);

    // The fixed seed makes a failure repeatable. Random bits, rather than random values, reach all
    // magnitudes; infinities and NaN are left out, as JSON cannot write them.
    std::mt19937_64 random(5);
    for (int i = 0; i < 20000; ++i) {
        const uint64_t bits = random();
        double number;
        std::memcpy(&number, &bits, sizeof(number));
        if (!std::isfinite(number)) continue;
        const Value read = PlumoJson::jsonDecode(*PlumoJson::jsonEncode(number));
        ASSERT_EQ(read.Number(), number) << *PlumoJson::jsonEncode(number);
    }
}

TEST(Json, StandardJsonKeepsIntegers) {
    // The id is 2^53 + 1, the first whole number that a double cannot hold: read as one, it would
    // end in 992. The ratio is written as 2.0 so that it stays a fraction type when read back.
    const Table record{{"id", int64_t(9007199254740993)}, {"ratio", 2.0}, {"name", "é\n"}, {"none", List()}};
    const std::string text = JsonConvert::Serialize(record);
    EXPECT_EQ(text, "{\n    \"id\": 9007199254740993,\n    \"ratio\": 2.0,\n    \"name\": \"é\\n\",\n    "
                    "\"none\": []\n}");
    EXPECT_EQ(JsonConvert::Deserialize(text), Value(record));
    EXPECT_THROW(JsonConvert::Deserialize("{\"a\":"), std::exception);
    EXPECT_EQ(JsonConvert::Deserialize("0e40").As<double>(), 0);
    // Indices go in brackets and names after dots. An empty table has no leaves, so it is kept as
    // a value of its own.
    EXPECT_EQ(JsonConvert::FlattenJson(R"({"a":{"b":[0,{"c":1}]},"d":{}})"),
              (Table{{"a.b[0]", 0}, {"a.b[1].c", 1}, {"d", Table()}}));
}
