/*
 * Turns the text of one table cell into typed values and typed values back into cell text. Scalar
 * number readers go through Number, which replaces a failed parse with zero. Vector and array
 * readers go through Split, Array and ReadPart, where a failed parse throws instead. The static
 * writers for vectors and arrays share the recursive Write, which joins parts with the separator
 * that the readers split by. An item holds only a view, so the text behind it must outlive the
 * item and the views it hands out.
 */
#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace morvane {

// One cell of a table, with a reader for each column type. The static functions of the same names write cell text that
// the readers accept:
//
//     int id = line["id"].Int();
//     std::vector<int> drops = line["drops"].IntArray();          // "3|5|8"
//     std::string cell = TableItem::Vec2({1.5f, 2});              // "1.50|2.00"
//
// An invalid scalar reads as 0. Vectors are zero and arrays empty unless the cell has the right number of parts; an
// invalid part then throws std::invalid_argument. The table owns the text.
class TableItem {
public:
    TableItem() = default;
    // Implicit, so that CsvParser's TableLine can return the std::string_view from GetString as a
    // TableItem.
    TableItem(std::string_view text) : m_szItemString(text) {}
    static TableItem DefaultTable(std::string_view text) { return text; }

    std::string_view str() const { return m_szItemString; }
    // Text that starts with a zero character counts as no text, so String(), Char() and everything
    // built on Split see it as empty. str() still returns it unchanged.
    bool IsValid() const { return !m_szItemString.empty() && m_szItemString[0] != 0; }
    std::string_view String() const { return IsValid() ? m_szItemString : std::string_view(); }

    // Any nonzero integer is true. A word such as "true" is no number, so Int() gives 0 and this
    // returns false.
    bool Bool() const { return Int() != 0; }
    char16_t Char() const; // the first character
    uint8_t Byte() const { return Number<uint8_t>(); }
    int16_t Short() const { return Number<int16_t>(); }
    uint16_t Ushort() const { return Number<uint16_t>(); }
    int Int() const { return Number<int>(); }
    uint32_t Uint() const { return Number<uint32_t>(); }
    int64_t Long() const { return Number<int64_t>(); }
    uint64_t Ulong() const { return Number<uint64_t>(); }
    float Float() const { return Number<float>(); }
    double Double() const { return Number<double>(); }

    // "1|x" passes the count of two and then throws on "x", while "1|2|3" fails the count and
    // gives a zero vector.
    Vector2 Vec2(char spec = '|') const { return Single<Vector2>(spec); }
    Vector3 Vec3(char spec = '|') const { return Single<Vector3>(spec); }
    Vector4 Vec4(char spec = '|') const { return Single<Vector4>(spec); }
    Vector2Int Vec2int(char spec = '|') const { return Single<Vector2Int>(spec); }
    Vector3Int Vec3int(char spec = '|') const { return Single<Vector3Int>(spec); }

    template<class T> using List = std::vector<T>;
    List<uint8_t> ByteArray(char spec = '|') const { return Array<uint8_t>(spec); } // parts are clamped to 0..255
    List<int16_t> ShortArray(char spec = '|') const { return Array<int16_t>(spec); }
    List<uint16_t> UshortArray(char spec = '|') const { return Array<uint16_t>(spec); }
    List<int> IntArray(char spec = '|') const { return Array<int>(spec); }
    List<uint32_t> UintArray(char spec = '|') const { return Array<uint32_t>(spec); }
    List<float> FloatArray(char spec = '|') const { return Array<float>(spec); }
    List<std::string> StringArray(char spec = '|') const { return Array<std::string>(spec); }
    List<Vector2> Vec2Array(char spec = '|') const { return Array<Vector2>(spec); } // "x|y|x|y"
    List<Vector3> Vec3Array(char spec = '|') const { return Array<Vector3>(spec); }
    List<Vector2Int> Vec2IntArray(char spec = '|') const { return Array<Vector2Int>(spec); }
    List<Vector3Int> Vec3IntArray(char spec = '|') const { return Array<Vector3Int>(spec); }

    // ---- Writers

    static std::string String(std::string_view v) { return std::string(v); }
    static std::string Bool(bool v) { return v ? "1" : "0"; }
    static std::string Char(char16_t v);
    static std::string Byte(uint8_t v) { return std::to_string(v); }
    static std::string Short(int16_t v) { return std::to_string(v); }
    static std::string Ushort(uint16_t v) { return std::to_string(v); }
    static std::string Int(int v) { return std::to_string(v); }
    static std::string Uint(uint32_t v) { return std::to_string(v); }
    static std::string Long(int64_t v) { return std::to_string(v); }
    static std::string Ulong(uint64_t v) { return std::to_string(v); }
    static std::string Float(float v);   // two decimals if it has a fraction
    static std::string Double(double v); // four decimals if it has a fraction

    // Floats in vectors and arrays always have two decimals.
    static std::string Vec2(const Vector2& v, char spec = '|') { return Write(v, spec); }
    static std::string Vec3(const Vector3& v, char spec = '|') { return Write(v, spec); }
    static std::string Vec4(const Vector4& v, char spec = '|') { return Write(v, spec); }
    static std::string Vec2int(const Vector2Int& v, char spec = '|') { return Write(v, spec); }
    static std::string Vec3int(const Vector3Int& v, char spec = '|') { return Write(v, spec); }

    static std::string ByteArray(const List<uint8_t>& v, char spec = '|') { return Write(v, spec); }
    static std::string ShortArray(const List<int16_t>& v, char spec = '|') { return Write(v, spec); }
    static std::string UshortArray(const List<uint16_t>& v, char spec = '|') { return Write(v, spec); }
    static std::string IntArray(const List<int>& v, char spec = '|') { return Write(v, spec); }
    static std::string UintArray(const List<uint32_t>& v, char spec = '|') { return Write(v, spec); }
    static std::string FloatArray(const List<float>& v, char spec = '|') { return Write(v, spec); }
    static std::string StringArray(const List<std::string>& v, char spec = '|') { return Write(v, spec); }
    static std::string Vec2Array(const List<Vector2>& v, char spec = '|') { return Write(v, spec); }
    static std::string Vec3Array(const List<Vector3>& v, char spec = '|') { return Write(v, spec); }
    static std::string Vec2IntArray(const List<Vector2Int>& v, char spec = '|') { return Write(v, spec); }
    static std::string Vec3IntArray(const List<Vector3Int>& v, char spec = '|') { return Write(v, spec); }

private:
    template<class T> T Number() const { return ParseNumber<T>(m_szItemString).value_or(T()); }
    template<class V> V Single(char spec) const {
        // The sizes give the number of components: three floats make 12 / 4 = 3. With the count
        // checked first, Array returns exactly one vector, so [0] exists; an invalid item has 0
        // parts and never gets there.
        bool fits = Split(spec).size() == sizeof(V) / sizeof(ScalarOf<V>);
        return fits ? Array<V>(spec)[0] : V();
    }
    template<class T> List<T> Array(char spec) const;
    List<std::string_view> Split(char spec) const; // empty for an invalid item
    template<class T> static T ReadPart(std::string_view part);
    [[noreturn]] static void Refuse(std::string_view part);

    template<class T> static std::string Write(const T& value, char spec);

    std::string_view m_szItemString;
};

// Reads one part. Bytes are parsed as int and then clamped, so 300 becomes 255 and -5 becomes 0;
// text that is no integer still throws, through ReadPart<int>. Strings accept any part, even an
// empty one.
template<class T> T TableItem::ReadPart(std::string_view part) {
    if constexpr (std::is_same_v<T, std::string>) return std::string(part);
    else if constexpr (std::is_same_v<T, uint8_t>) return static_cast<T>(std::clamp(ReadPart<int>(part), 0, 255));
    else {
        auto number = ParseNumber<T>(part);
        if (!number) Refuse(part);
        return *number;
    }
}

template<class T> TableItem::List<T> TableItem::Array(char spec) const {
    List<T> values;
    auto parts = Split(spec);
    if constexpr (IsVector<T>) {
        // A Vector2 list needs an even number of parts: "1|2|3" leaves 3 % 2 = 1 and returns an
        // empty list before any part is parsed. No parts at all pass the test, and the loop then
        // adds nothing.
        if (parts.size() % (sizeof(T) / sizeof(ScalarOf<T>)) != 0) return values;
        // The lambda advances the iterator, so one pass of the loop uses up one vector's parts.
        // The multiple checked above makes it land exactly on end().
        for (auto part = parts.begin(); part != parts.end();)
            values.push_back(T::Make([&](auto) { return ReadPart<ScalarOf<T>>(*part++); }));
    } else
        for (std::string_view part : parts) values.push_back(ReadPart<T>(part));
    return values;
}

template<class T> std::string TableItem::Write(const T& value, char spec) {
    std::string text;
    // isFirst belongs to this call alone, so a nested Write starts its own count. For the vectors
    // {1, 2} and {3, 4} the inner calls give "1.00|2.00" and "3.00|4.00", and the outer one joins
    // them into a flat "1.00|2.00|3.00|4.00".
    auto add = [&, isFirst = true](auto& part) mutable {
        if (!std::exchange(isFirst, false)) text += spec;
        text += Write(part, spec);
    };

    // Strings are written without escaping, so they must not contain the separator: "a|b" would be
    // read back as two parts.
    if constexpr (std::is_same_v<T, std::string>) return value;
    else if constexpr (std::is_same_v<T, float>) return FormatFixed(value, 2);
    else if constexpr (std::is_integral_v<T>) return std::to_string(value);
    else if constexpr (IsVector<T>)
        T::Make([&](auto axis) {
            // Make serves only as a loop over the components here; its result is dropped.
            add(value.*axis);
            return value.*axis;
        });
    else
        for (auto& part : value) add(part);
    return text;
}

}
