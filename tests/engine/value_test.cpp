/*
 * Tests Value, which holds one of several kinds of data, and Table, which keeps members in the
 * order they were added. The tests rely on strict equality between kinds, on conversions by the
 * run-time class of an object, and on copies that stay independent once one of them changes.
 */
#include "engine/objects/value.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {
enum class eRoom { BATH, KITCHEN };
// Gives KITCHEN its text for ToText. The second enum has the same enumerators but no names, which
// shows that equality goes by type and not by number.
ENUM_NAMES(eRoom, BATH, KITCHEN)
enum class eOther { BATH, KITCHEN };
struct Spot {
    int x = 0;
};
class Animal : public Object {};
class ICarrier {
public:
    virtual ~ICarrier() = default;
};
// ICarrier is the second base, so its part of a Cat lies at another address than the Animal part,
// and conversions have to adjust the pointer.
class Cat : public Animal, public ICarrier {};
} // namespace

TEST(Values, AreEqualByKindAndValue) {
    Cat cat, other;
    // Each value may equal only itself: true, 1, 1.0 and "1" are four different values.
    const Value same[] = {nullptr,
                          true,
                          1,
                          1.0,
                          "1",
                          Vector3(1),
                          eRoom::KITCHEN,
                          eOther::KITCHEN,
                          &cat,
                          &other,
                          List{1, 2},
                          Table{{"a", 1}},
                          Vector2(1)};
    for (const Value& a : same)
        for (const Value& b : same) EXPECT_EQ(a == b, &a == &b) << a.ToText() << " and " << b.ToText();
    EXPECT_TRUE(Value("GAME_OVER").Is("GAME_OVER"));
    EXPECT_FALSE(Value(3).Is("3"));
    EXPECT_EQ(Value(eRoom::KITCHEN).ToText(), "KITCHEN");
}

TEST(Values, ConvertByRunTimeClass) {
    auto cat = std::make_unique<Cat>();
    const Value value = cat.get();
    EXPECT_EQ(value.As<Animal*>(), cat.get());
    EXPECT_EQ(value.As<ICarrier*>(), cat.get());
    EXPECT_EQ(Value(static_cast<ICarrier*>(cat.get())), value);
    cat.reset();
    // A value doesn't keep its object alive; it turns null when the object is destroyed.
    EXPECT_TRUE(value.IsNull());
    EXPECT_EQ(value.As<Animal*>(), nullptr);

    EXPECT_THROW(Value("7").As<int>(), InvalidCast);
    // 2^40 doesn't fit into a 32-bit int, and it must throw instead of being cut off.
    EXPECT_THROW(Value(int64_t(1) << 40).As<int>(), OverflowError);
    EXPECT_EQ(Value("7").Or(3), 3);
    EXPECT_EQ(Value(7).As<double>(), 7.0);
    EXPECT_EQ(Value::Record(Spot{5}).As<const Spot*>()->x, 5);
    EXPECT_EQ(Value(5).As<const Spot*>(), nullptr);
}

TEST(Values, ListsAndTablesAreCopiedWhenTheyChange) {
    Value a = Table{{"list", List{1, 2}}};
    Value b = a;
    // Changes a list nested inside the copy, so both the table and the list within it have to be
    // separated from those of a.
    b.EditMembers()["list"].EditItems().push_back(3);
    EXPECT_EQ(a["list"].Items().size(), 2u);
    EXPECT_EQ(b["list"].Items().size(), 3u);
    EXPECT_TRUE(a["none"]["deeper"].IsNull());
    a = a["list"]; // out of itself
    EXPECT_EQ(a.Items().size(), 2u);
}

TEST(Tables, KeepTheirOrderHoweverLargeTheyGrow) {
    Table table;
    // 7 and 500 have no common factor, so this yields 500 different keys out of numeric order:
    // key0, key7, key14 and so on. Hence key7 holds 1 and key14 holds 2.
    for (int i = 0; i < 500; ++i) table.Set("key" + std::to_string(i * 7 % 500), i);
    EXPECT_EQ(table.Size(), 500u);
    EXPECT_EQ(table["key7"], Value(1));
    EXPECT_TRUE(table.Remove("key7"));
    EXPECT_FALSE(table.Remove("key7"));
    EXPECT_FALSE(table.Contains("key7"));
    EXPECT_EQ(table["key14"], Value(2));
    // A key that was removed and set again goes to the end, not to its old place.
    table.Set("key7", "last");
    std::string last;
    for (const auto& member : table) last = member.Key;
    EXPECT_EQ(last, "key7");
    EXPECT_EQ(table.begin()->Key, "key0");
}

TEST(Tables, MembersMayBeCopiedWithinATable) {
    Table table;
    table["one"] = std::string(100, 'x');
    // The source is a member of the table that grows in the same statement, so it must survive a
    // move of the members.
    for (int i = 0; i < 40; ++i) table["copy " + std::to_string(i)] = table["one"];
    EXPECT_EQ(table["copy 39"].Text(), std::string(100, 'x'));

    Value value = Table{{"name", "Tibbet"}};
    value.EditMembers()["self"] = value; // as it was: a table that held itself would never end
    EXPECT_EQ(value["self"]["name"].Text(), "Tibbet");
    EXPECT_TRUE(value["self"]["self"].IsNull());
}

static_assert(!std::is_constructible_v<Value, int*> && !std::is_constructible_v<Value, void (*)()>,
              "a pointer must not convert to bool");
