/*
 * Pins down how UserData stores things: records by value and objects through a weak link, with a
 * typed read giving null when the type differs. Variable1 to Variable4 are then checked as
 * overlapping views of the same bytes, and VariableUtil as a reader that needs no record type but
 * falls back to defaults. The last case covers a dictionary with two keys.
 */
#include "core/MultiKeyDictionary.h"
#include "core/Variables.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {
class Crate : public Object {
    TYPE(Crate, Object)
};
REGISTER(Crate)
class Barrel : public Object {
    TYPE(Barrel, Object)
};
REGISTER(Barrel)

struct LongRecord {
    std::string text;
    int numbers[8];
};
}

TEST_CASE("user data returns exactly what was stored") {
    UserData nothing;
    CHECK(!nothing);
    CHECK(!UserData(nullptr));
    CHECK(nothing.Get<Variable1>() == nullptr);
    CHECK(nothing.GetObject() == nullptr);

    Variable1 small;
    small.intVal = 7;
    UserData data = small;
    small.intVal = 8; // does not change the stored copy
    CHECK(data);
    CHECK(data.Get<Variable1>()->intVal == 7);
    CHECK(data.Get<Variable2>() == nullptr);
    CHECK(data.GetObject() == nullptr);
    CHECK(data.GetOr<Variable2>().longValue == 0);

    UserData large = LongRecord{"long text that does not fit", {1, 2, 3}}, copy = large;
    // Overwriting one holder must not touch the text that its copy holds.
    large = data;
    CHECK(copy.Get<LongRecord>()->text == "long text that does not fit");
    CHECK(copy.Get<LongRecord>()->numbers[2] == 3);
}

TEST_CASE("user data holds objects weakly") {
    Crate* crate = Create<Crate>();
    UserData data = crate;
    CHECK(data.As<Crate>() == crate);
    CHECK(data.As<Barrel>() == nullptr);
    CHECK(data.GetObject() == crate);
    CHECK(data.Get<Variable1>() == nullptr);
    CHECK(UserData(Ref<Crate>(crate)) == data);
    delete crate;
    CHECK(!data);
    CHECK(data.GetObject() == nullptr);
}

TEST_CASE("stored records are compared by identity and never by their bytes") {
    // Equal values may differ in their padding bytes, so a byte comparison could give either
    // answer. A copy equals its source, while a second Variable3 with the same content does not.
    UserData stored = Variable3(), copy = stored; // Variable3 has padding
    CHECK(copy == stored);
    CHECK(UserData(Variable3()) != stored);
}

TEST_CASE("value records are views of the same bytes") {
    Variable1 one;
    // The second short is the upper half of the int, and byteVal0 and byteVal1 name its low and
    // high byte, so the int becomes 0x1234 * 65536.
    one.shortVal1 = 0x1234;
    CHECK(one.byteVal0 == 0x34);
    CHECK(one.byteVal1 == 0x12);
    CHECK(one.intVal == 0x12340000);
    Variable2 two;
    two.shortVal3 = -1;
    CHECK(two.intVal1 == -65536);
    CHECK(two.longValue < 0);
    Variable3 three = FVector3(1, 2.5f, 3);
    CHECK(three.ToVector3() == Vector3{1, 2.5f, 3});
    Variable4 four;
    // 0x40400000 is the bit pattern of 3.0f, seen here through the low half of the long.
    four.floatVal2 = 3;
    CHECK(four.ToVector2_1() == Vector4{3, 0, 0, 0});
    CHECK(four.longValue1 == 0x40400000);
}

TEST_CASE("user data can be read without knowing its record") {
    using namespace VariableUtil;
    Variable1 one;
    one.intVal = 256;
    CHECK(!ToBool(one)); // its first byte is 0
    CHECK(ToInt(one) == 256);
    Variable2 two;
    // Only the low 16 bits are set, so the int reads 0xFFFF without spreading the sign.
    two.shortVal0 = -1;
    CHECK(ToShort(two) == -1);
    CHECK(ToInt(two) == 65535);
    // 2^24 + 1 has no float of its own and rounds to 16777216.
    two.longValue = 16777217;
    CHECK(ToLong(two) == 16777216.0f);
    two.intVal0 = 3;
    two.intVal1 = -4;
    CHECK(ToVec2Int(two) == Vector2{3, -4});
    Variable3 three = Vector3{1, 2, 3};
    CHECK(ToVec2(three) == Vector2{1, 2});
    CHECK(ToVec3(three) == Vector3{1, 2, 3});
    CHECK(ToFloat(three) == 1);
    VariableByte byte;
    byte.byteVal = 2;
    CHECK(ToBool(byte));
    CHECK(VariableUtil::ToString(VariableString{"text"}) == "text");

    // Empty user data, and records of the wrong type.
    for (const UserData& other : {UserData(), UserData(Variable4()), UserData(LongRecord())}) {
        CHECK(!ToBool(other));
        CHECK(ToInt(other) == 0);
        CHECK(ToUInt(other) == 4294967295);
        CHECK(ToVec3(other) == Vector3());
        CHECK(VariableUtil::ToString(other) == "");
    }
}

TEST_CASE("a dictionary with two keys finds a value by both") {
    MultiKeyDictionary<std::string, int, float> prices;
    CHECK(!prices.ContainsKey("ore", 1));
    CHECK(prices.empty());
    // Indexing adds the missing first key with an empty inner dictionary, whereas ContainsKey
    // above added nothing.
    CHECK(prices["ore"].empty());
    CHECK(prices.size() == 1);
    prices["ore"][1] = 2.5f;
    CHECK(prices.ContainsKey("ore", 1));
    CHECK(!prices.ContainsKey("ore", 2));
}
