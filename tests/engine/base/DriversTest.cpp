/*
 * Writes one record type as JSON, indented JSON, XML and binary, and reads it back whole, cut
 * short and damaged. Filler makes the records by walking the same field tables that the drivers
 * use, and the Forms table lets every test run over all four formats. Two promises are checked
 * throughout: a reader returns an empty string on success, and after an error the target is
 * unchanged. All random numbers come from fixed seeds, so a failure can be repeated.
 */
#include "engine/base/Binary.h"
#include "engine/base/Json.h"
#include "engine/base/Xml.h"

#include <algorithm>
#include <cstring>
#include <doctest/doctest.h>
#include <limits>
#include <random>

using namespace engine;

namespace {
// Filler stores arbitrary bits here, so the drivers also have to carry values that have no name.
enum class Side : int8_t { Left = -1, Right = 1 };

// Covers the kinds of value a field can have, including integers of several widths, nested
// records, and maps with text and integer keys.
struct Everything {
    bool isOn = false;
    int8_t tiny = 0;
    uint16_t small = 0;
    int32_t number = 0;
    uint64_t huge = 0;
    int64_t wide = 0;
    Side side = Side::Right;
    float real = 0;
    double precise = 0;
    std::string text;
    RawJson raw;
    std::vector<Everything> parts;
    std::vector<std::string> names;
    std::array<float, 3> place = {};
    std::optional<std::vector<int>> prices;
    std::shared_ptr<const Everything> shared;
    std::map<std::string, std::vector<int>> lists;
    std::map<int16_t, double> table;
    // Marked Unsaved, so Filler leaves it at zero, and a round trip needn't preserve it.
    int cache = 0;
    FIELDS(isOn, tiny, small, number, huge, wide, side, real, precise, text, raw, parts, names, place, prices, shared,
        lists, table, Unsaved(cache))
};

// Fills any record with random values, through its field table.
struct Filler {
    std::mt19937_64 random;
    int depth = 0;

    // Writes a random value of the described type to the given address, and calls itself for
    // fields, keys and elements. The address must hold a constructed object of that type.
    void Fill(const ValueType& type, void* value) {
        switch (type.kind) {
        case ValueType::Bool: *static_cast<bool*>(value) = random() & 1; break;
        case ValueType::Int:
        case ValueType::Enum: {
            // The random shift makes small numbers as likely as huge ones: a shift by 60 leaves
            // only 0 to 15.
            uint64_t bits = random() >> (random() % 64);
            std::memcpy(value, &bits, type.size);
            break;
        }
        case ValueType::Real:
            if (type.size == 4) Number<float, uint32_t>(value);
            else Number<double, uint64_t>(value);
            break;
        case ValueType::Text: {
            auto& text = *static_cast<std::string*>(value);
            text.resize(random() % 20);
            // Gives bytes from 1 to 255, so texts contain control characters, quotes and invalid
            // UTF-8, but no zero byte.
            for (char& c : text) c = static_cast<char>(random() % 255 + 1);
            break;
        }
        // The content holds the characters that XML has to escape.
        case ValueType::Raw: static_cast<RawJson*>(value)->text = R"({"type": "<a & 'b'>", "list": [1, {}]})"; break;
        case ValueType::Record:
            // Records contain lists of records, so the depth has to be limited. The outermost
            // record has depth 1, and at depth 3 the lists are left empty, which ends the
            // recursion.
            ++depth;
            for (auto& field : type.fields().fields)
                if (field.IsSaved()) Fill(*field.type, field.In(value));
            --depth;
            break;
        case ValueType::Map:
            type.clear(value);
            for (size_t count = random() % 4; count--;) {
                std::string text;
                uint64_t number = 0;
                // The key is built in a local variable first, since its place in the map depends
                // on its value. The number has eight zeroed bytes, enough for an integer key of
                // any width.
                void* key = type.key->kind == ValueType::Text ? static_cast<void*>(&text) : &number;
                Fill(*type.key, key);
                Fill(*type.element, type.insert(value, key));
            }
            break;
        default: {
            auto elements = type.elements(value, depth > 2 ? 0 : random() % (type.kind == ValueType::List ? 4 : 2));
            for (size_t i = 0; i < elements.count; ++i) Fill(*type.element, elements[i]);
        }
        }
    }
    template<class Real, class Bits> void Number(void* value) {
        // Random bits reach every kind of number, including denormals and values close to
        // overflow.
        Bits bits = static_cast<Bits>(random());
        std::memcpy(value, &bits, sizeof bits);
        Real& number = *static_cast<Real*>(value);
        // Turns each NaN into the same one, so that no comparison depends on its payload bits.
        if (number != number) number = std::numeric_limits<Real>::quiet_NaN();
        // Makes about a quarter of the numbers multiples of 1/8 from -125 to 124.875, which are
        // short in decimal and exact in binary.
        if (random() % 4 == 0) number = static_cast<Real>(static_cast<int>(random() % 2000) - 1000) / 8;
        if (random() % 20 == 0) number = -std::numeric_limits<Real>::infinity();
    }
};

Everything MakeAny(uint64_t seed) {
    Everything value;
    Filler{std::mt19937_64(seed)}.Fill(valueType<Everything>, &value);
    return value;
}

// Gives the formats one signature, so that the tests can loop over them. The lambdas below capture
// nothing and therefore convert to plain function pointers.
struct Form {
    const char* name;
    std::string (*write)(const Everything&);
    std::string (*read)(std::string_view, Everything&);
};
constexpr Form Forms[] = {
    {"json", [](const Everything& value) { return ToJson(value); }, FromJson<Everything>},
    {"pretty json", [](const Everything& value) { return ToJson(value, true); }, FromJson<Everything>},
    {"xml", [](const Everything& value) { return ToXml(value, "thing"); }, FromXml<Everything>},
    {"binary", [](const Everything& value) { return ToBinary(value); }, FromBinary<Everything>},
};
}

TEST_CASE("drivers: random records survive a round trip") {
    for (auto& form : Forms)
        for (int seed = 0; seed < 300; ++seed) {
            // The target starts out full of other values, so list elements, map keys or optionals
            // that a reader fails to clear would spoil the comparison.
            Everything value = MakeAny(seed), read = MakeAny(seed + 1);
            std::string written = form.write(value), error = form.read(written, read);
            CAPTURE(form.name);
            CAPTURE(seed);
            REQUIRE(error == "");
            REQUIRE(Equal(value, read));
            // Writing again must give the same bytes, which also catches differences that Equal
            // might not see.
            REQUIRE(form.write(read) == written);
        }
}

TEST_CASE("drivers: truncated input is an error and leaves the target unchanged") {
    for (auto& form : Forms) {
        Everything target = MakeAny(1);
        const Everything before = target;
        // A final line break is not needed for a complete document, so it is removed; otherwise
        // the longest cut would still be valid input.
        std::string written = form.write(MakeAny(2));
        while (written.back() == '\n') written.pop_back();
        for (size_t length = 0; length < written.size(); ++length) {
            // An exactly sized copy lets the sanitizer catch reads past the end.
            std::vector<char> bytes(written.begin(), written.begin() + static_cast<ptrdiff_t>(length));
            std::string error = form.read({bytes.data(), length}, target);
            CAPTURE(form.name);
            CAPTURE(length);
            REQUIRE(error != "");
        }

        CHECK(Equal(target, before));
        // Text formats accept white space at the end, so they get a stray letter after it. In
        // binary any extra byte is an error.
        CHECK(form.read(written + (form.read == FromBinary<Everything> ? "\n" : "\n x"), target) != "");
        CHECK(Equal(target, before));
    }
}

TEST_CASE("drivers: damaged input gives a valid record, or an error that leaves the target unchanged") {
    std::mt19937 random(5);
    for (auto& form : Forms) {
        const std::string written = form.write(MakeAny(3));
        const Everything before = MakeAny(4);
        int errors = 0;
        for (int i = 0; i < 3000; ++i) {
            std::string damaged = written;
            for (size_t changes = random() % 3 + 1; changes--;) {
                size_t at = random() % damaged.size();
                // Half of the changes put in a random byte. The others copy a byte from elsewhere
                // in the same input, which is more likely to stay plausible and get past the first
                // checks.
                if (random() % 2) damaged[at] = static_cast<char>(random());
                else damaged[at] = written[random() % written.size()];
            }

            Everything target = before;
            std::string error = form.read(damaged, target);
            CAPTURE(form.name);
            CAPTURE(error);
            if (error.empty()) {
                // Damage may simply turn one valid value into another, so the result isn't
                // compared with the original. It only has to be a record that can be written and
                // read again.
                Everything again;
                REQUIRE(form.read(form.write(target), again) == "");
            } else {
                ++errors;
                REQUIRE(Equal(target, before));
            }
        }
        // Over a tenth of the 3000 inputs must be rejected, so a reader that accepts nearly
        // everything fails here.
        CHECK(errors > 300);
    }
}
