/*
 * Checks the binary records that BinaryUtil writes and reads through a moving cursor. The bytes
 * carry no type information, so values must be read in the order in which they were written. A
 * table of value types drives the main test, which cuts one record at every possible length; the
 * other tests fix the byte layout and cover curves, strings, seeking, encryption and saving. A
 * failed read is expected to return a default, not to stop the program.
 */
#include "core/BinaryUtil.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "TempFolder.h"

#include <doctest/doctest.h>
#include <functional>
#include <utility>

using namespace morvane;

namespace {
// The second key also sets weights and a weight mode, so a field lost on the way would show in the
// comparison.
const AnimationCurve Ramp{{0, 1, 0.5f, 0.25f}, {2, 3, 1, 2, 0.1f, 0.2f, WeightedMode::Both}};

// One value type: how to write it, and checks that it reads back or reads as its default.
struct Element {
    std::function<void(BinaryUtil&)> write;
    std::function<bool(BinaryUtil&)> isBack, isMissing;
};
// Read is pasted behind "b." and therefore includes its own parentheses and default. Values with
// commas in braces need extra parentheses in the table, or the preprocessor would split them into
// several arguments.
#define ELEMENT(Write, Read, value, missing)                                                                           \
    Element {                                                                                                          \
        [](BinaryUtil& b) { b.Write(value); }, [](BinaryUtil& b) { return b.Read == value; },                          \
            [](BinaryUtil& b) { return b.Read == missing; }                                                            \
    }
// In each row the written value differs from the default, so a successful read cannot pass for a
// missing one. The string must stay last: the test below checks the cursor after a failed read for
// all rows but the last, and a string moves it. The colour uses 0 and 1 because its channels are
// stored as bytes.
const Element elements[] = {
    ELEMENT(WriteBool, ToBool(), true, false),
    ELEMENT(WriteByte, ToByte(7), 200, 7),
    ELEMENT(WriteChar, ToChar(), u'\u4e2d', u' '),
    ELEMENT(WriteShort, ToShort(), -300, 0),
    ELEMENT(WriteUshort, ToUshort(), 60000, 0),
    ELEMENT(WriteInt32, ToInt32(-1), -70000, -1),
    ELEMENT(WriteUint32, ToUint32(), 4000000000u, 0u),
    ELEMENT(WriteInt64, ToInt64(), INT64_MIN, 0),
    ELEMENT(WriteUint64, ToUint64(), UINT64_MAX, 0u),
    ELEMENT(WriteFloat, ToFloat(), 1.5f, 0),
    ELEMENT(WriteDouble, ToDouble(), 1e300, 0),
    ELEMENT(WriteColor, ToColor(), (Color{1, 0, 1, 0}), Color::White),
    ELEMENT(WriteVector2, ToVec2(), (Vector2{1, 2}), Vector2()),
    ELEMENT(WriteVector2Int, ToVec2Int(), (Vector2Int{1, -2}), Vector2Int()),
    ELEMENT(WriteVector3, ToVec3(), (Vector3{1, 2, 3}), Vector3()),
    ELEMENT(WriteVector3Int, ToVec3Int(), (Vector3Int{1, 2, -3}), Vector3Int()),
    ELEMENT(WriteVector4, ToVec4(), (Vector4{1, 2, 3, 4}), Vector4()),
    ELEMENT(WriteQuaternion, ToQuaternion(), (Quaternion{1, 0, 0, 0}), Quaternion()),
    ELEMENT(WriteString, ToString("none"), "größer", "none"),
};
}

TEST_CASE("every element reads back and nothing is read beyond the end") {
    BinaryUtil writer;
    // Holds the offset behind each element, which tells how many elements fit into a record of a
    // given size.
    std::vector<int> ends;
    for (auto& element : elements) {
        element.write(writer);
        ends.push_back(writer.GetCur());
    }
    std::string record(writer.GetBuffer());
    // Size 0 and the full size are included.
    for (size_t size = 0; size <= record.size(); ++size) {
        std::unique_ptr<char[]> exact(new char[size]); // the sanitizer catches a read past the end
        std::memcpy(exact.get(), record.data(), size);
        BinaryUtil reader({exact.get(), size});
        // Elements that end within the cut record must read back. Afterwards i is the first
        // element that was cut, or the number of elements if the record is whole.
        size_t i = 0;
        while (i < std::size(elements) && std::cmp_less_equal(ends[i], size)) REQUIRE(elements[i++].isBack(reader));
        // The whole record has no cut element left to check.
        if (i == std::size(elements)) continue;
        CAPTURE(size);
        CAPTURE(i);
        REQUIRE(elements[i].isMissing(reader));
        // A failed read leaves the cursor at the end of the element before, or at 0 if the first
        // one was cut.
        if (i + 1 < std::size(elements))
            REQUIRE(reader.GetCur() == (i ? ends[i - 1] : 0)); // only a string consumes its count
    }
}

TEST_CASE("records have a fixed byte layout") {
    BinaryUtil writer;
    writer.WriteInt32(0x01020304);
    writer.WriteString("ab");
    writer.WriteColor({1, 0.5f, 0, 2}); // channels stay within 0 and 1
    // Numbers are stored with the low byte first, and the string has a count of two bytes. The
    // colour follows as blue, green, red and alpha: 0.5 * 255 = 127.5 is cut to 0x7f, and alpha 2
    // becomes 0xff. The length is given because the text contains zero bytes.
    CHECK(writer.GetBuffer() == std::string_view("\4\3\2\1\2\0ab\0\x7f\xff\xff", 12));
}

TEST_CASE("curves round-trip through a record") {
    BinaryUtil writer;
    writer.WriteCurve(&Ramp);
    writer.WriteCurve(nullptr);
    // A curve takes 2 bytes for its count and 25 for each key, and a null curve takes the count
    // alone: 2 + 50 + 2 = 54.
    CHECK(writer.GetCur() == 2 + 2 * 25 + 2);
    std::string record(writer.GetBuffer());
    BinaryUtil reader(record);
    CHECK(*reader.ToCurve() == Ramp);
    CHECK(reader.ToCurve() == nullptr);
    CHECK(reader.GetCur() == 54);
    // At the end of the record a curve reads as null too, so null alone does not tell a stored
    // null from missing data.
    CHECK(reader.ToCurve() == nullptr);

    // Leaves the count and 18 of the 25 bytes of the first key. The count still decides how many
    // keys are returned.
    record.resize(20);
    reader.Set(record);
    auto cut = reader.ToCurve();
    CHECK(cut->keys.size() == 2); // the missing key reads as zeros
}

TEST_CASE("two curve keys at the same time both survive a record") {
    // A jump needs both keys at time 1. Reading must not replace a key that has the same time as
    // the one before.
    AnimationCurve jump{{0, 0}, {1, 1}, {1, 5}, {2, 5}};
    BinaryUtil writer;
    writer.WriteCurve(&jump);
    CHECK(*BinaryUtil(writer.GetBuffer()).ToCurve() == jump);
}

TEST_CASE("strings round-trip and are truncated at a character boundary") {
    // The count promises 5 bytes but 2 follow. The result is empty, and the cursor stays behind
    // the count.
    std::string_view promisesMore("\5\0ab", 4);
    BinaryUtil reader(promisesMore);
    CHECK(reader.ToString() == "");
    CHECK(reader.GetCur() == 2);
    // The literal is split because the hex escape would otherwise take in the b. The byte 0xff is
    // not valid UTF-8 and reads as the replacement character.
    reader.Set(std::string_view("\3\0a\xff"
                                "b",
        5));
    CHECK(reader.ToString() == "a\ufffdb");

    engine::log::Capture log;
    BinaryUtil writer;
    // The two-byte count allows 65535 bytes, and this text has 65534 + 2 + 1 = 65537. Cutting at
    // 65535 would split the é, so the text ends before it.
    std::string tooLong = std::string(65534, 'x') + "é!";
    writer.WriteString(tooLong);
    // Reads back correctly only if the stored count matches the shortened text.
    writer.WriteByte(9);
    CHECK(log.Has("65537 bytes"));
    std::string record(writer.GetBuffer());
    reader.Set(record);
    CHECK(reader.ToString() == std::string(65534, 'x')); // not half of a character
    CHECK(reader.ToByte() == 9);
}

TEST_CASE("Seek moves the cursor only within the buffer") {
    BinaryUtil writer;
    for (int i = 0; i < 5; ++i) writer.WriteByte(static_cast<uint8_t>(i));
    writer.Seek(2);
    // Positions outside the buffer are ignored, neither clamped nor reported, so the cursor stays
    // at 2.
    writer.Seek(-1);
    writer.Seek(6);
    CHECK(writer.GetCur() == 2);
    writer.WriteShort(0x0808); // overwrites
    writer.Seek(5);            // back to the end
    CHECK(writer.GetBuffer() == std::string_view("\0\1\b\b\4", 5));

    std::string bytes = "abc";
    // The copy has its own cursor, so reading from one leaves the other at the start.
    BinaryUtil reader(bytes), other = reader;
    CHECK(reader.ToByte() == 'a');
    CHECK(other.GetCur() == 0);
    other.Seek(3); // a reader cannot seek to its end
    CHECK(other.GetCur() == 0);
    // One of the three bytes has been read, so two more can be read but not three.
    CHECK(reader.IsValid(2));
    CHECK(!reader.IsValid(3));
    CHECK(!BinaryUtil().IsValid());
    reader.WriteByte('X'); // writes to a copy
    // The written byte replaces the b, and the c behind it is no longer part of the buffer.
    CHECK(reader.GetBuffer() == "aX");
    CHECK(bytes == "abc");
}

TEST_CASE("records can be encrypted and saved to a file") {
    BinaryUtil writer;
    writer.WriteInt32(12345);
    writer.Encrypt("key");
    CHECK(BinaryUtil(writer.GetBuffer()).ToInt32() != 12345);
    BinaryUtil reader;
    // The key must be given when the record is set; without it the same bytes read as another
    // number.
    reader.Set(writer.GetBuffer(), "key");
    CHECK(reader.ToInt32() == 12345);

    TempFolder folder;
    std::string path = folder / "record";
    // The longer content shows that saving replaces the old file and leaves no rest of it.
    // Encryption does not change the length, so 4 bytes remain.
    CHECK(WriteFile(path, "something longer"));
    CHECK(writer.SaveTo(path));
    CHECK(std::filesystem::file_size(path) == 4);
    CHECK(!writer.SaveTo(""));
}
