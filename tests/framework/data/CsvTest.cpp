/*
 * Checks the table parser and the conversion of single cells. Stored reads a parsed table back
 * through the public getters, so that whole tables can be compared with lists of strings. Those
 * come from a reference file, from random tables written by the test itself or from short
 * literals. Further tests cover error messages, damaged input, and the typed getters and
 * TableItem, which differ in how they treat bad values.
 */
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "framework/data/CsvParser.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;

namespace {
using Lines = std::vector<std::vector<std::string>>;

// Relies on GetItem returning null past the last cell of a line and past the last line. It never
// asks for the line count, so the tests can check that separately.
Lines Stored(const CsvParser& table) {
    Lines lines;
    for (int line = 0; table.GetItem(line, 0); ++line) {
        lines.emplace_back();
        for (int column = 0; table.GetItem(line, column); ++column)
            lines.back().emplace_back(table.GetString(line, column));
    }
    return lines;
}

struct Expected {
    Lines lines;
    FIELDS(lines)
};

// Four lines, so the data of a test starts at index 4 and the titles are at index 3.
const std::string Head = "a,b\n,\n,\nid,name\n"; // notes and the title line
}

TEST_CASE("tables: agree with another reader") {
    // The files were written and read back by the csv module of Python, with quotes and line ends of several kinds.
    std::string text, json;
    // The path is relative, so the tests have to run in the project's root folder.
    REQUIRE(ReadFile("tests/framework/data/skills.csv", text));
    REQUIRE(ReadFile("tests/framework/data/skills.json", json));
    Expected expected;
    REQUIRE(FromJson(json, expected) == "");
    CsvParser table;
    REQUIRE(table.LoadTableString(text));
    CHECK(Stored(table) == expected.lines);
    CHECK(table.GetLineCount() == static_cast<int>(expected.lines.size()));
    // Finds the cell by its key and column title, and must arrive at the same one as by position.
    CHECK(table["17"]["speed"].String() == table.GetString(20, 2));
}

TEST_CASE("tables: read back as they were written") {
    std::mt19937 random(2);
    // One table serves all rounds, so each load must fully replace the one before.
    CsvParser table;
    for (int round = 0; round < 300; ++round) {
        // Creates 4 to 33 lines of 2 to 21 cells. Fewer than 4 lines would end before the title
        // line, and a line with a single cell has no separator and would not be stored.
        Lines lines(4 + random() % 30, std::vector<std::string>(2 + random() % 20));
        std::string text;
        for (auto& line : lines) {
            for (auto& cell : line) {
                // Up to 8 characters, drawn mostly from those with a meaning in the format.
                for (int length = random() % 9; length > 0; --length) cell += "ab,\"\n\r 1|"[random() % 9];
                // Quotes are required around separators, quotes and line breaks. A quarter of the
                // other cells get them too, which must make no difference.
                bool isQuoted = cell.find_first_of(",\"\n\r") != cell.npos || random() % 4 == 0;
                if (&cell != &line[0]) text += ',';
                if (isQuoted) text += '"';
                // A quote inside a cell is written twice.
                for (char c : cell) text.append(c == '"' ? 2 : 1, c);
                if (isQuoted) text += '"';
            }
            // The last line ends without a break half of the time, and both kinds of line end are
            // mixed in one table.
            if (&line != &lines.back() || random() % 2) text += random() % 2 ? "\r\n" : "\n";
        }
        REQUIRE(table.LoadTableString(text));
        REQUIRE(Stored(table) == lines);
        REQUIRE(table.GetLineCount() == static_cast<int>(lines.size()));
    }
}

// Shows that the line count and the stored lines can differ: after the head, "1,x", two blank
// lines' worth of breaks and "2,y" count as 3 lines but store 2.
TEST_CASE("tables: lines and cells") {
    struct {
        const char* data;
        Lines stored;
        int count;
    } rows[] = {
        {"1,x\r\n2,y\r\n", {{"1", "x"}, {"2", "y"}}, 2},
        {"1,x\n2,y", {{"1", "x"}, {"2", "y"}}, 2},       // no final line break
        {"1,x\n\n2,y\n", {{"1", "x"}, {"2", "y"}}, 2},   // two breaks in a row are one
        {"1,x\n\n\n2,y\n", {{"1", "x"}, {"2", "y"}}, 3}, // a blank line counts, but is not stored
        {"single\n2,y\n", {{"2", "y"}}, 2},              // a line without a separator is not stored
        {"ab\"cd\"ef,\"g,h\"\"\"\n", {{"abcdef", "g,h\""}}, 1},
        {"1,", {{"1", ""}}, 1},
        {"1,x,more\n", {{"1", "x", "more"}}, 1},
        {"", {}, 0},
    };
    CsvParser table;
    for (auto& row : rows) {
        CAPTURE(row.data);
        REQUIRE(table.LoadTableString(Head + row.data));
        Lines all = Stored(table);
        // The four lines of the head contain separators, so they are stored as well and have to be
        // skipped.
        CHECK(Lines(all.begin() + 4, all.end()) == row.stored);
        CHECK(table.GetLineCount() == 4 + row.count);
    }

    REQUIRE(table.LoadTableString(Head + "7,seven\n8,eight\n7,again\n"));
    CHECK(table.GetTitleLine() == 3);
    CHECK(table.GetString(4, "name") == "seven");
    CHECK(table["7"]["name"].String() == "seven"); // the first line with that key
    // An unknown key yields an empty cell and the line index -1 instead of an error.
    CHECK(table["9"]["name"].String() == "");
    CHECK(table["9"].m_iLineIdx == -1);
    CHECK(table.GetStringColumn(0, "no such column") == -1);
    // Makes the second column the key, so lines are now found by name.
    table.SetReadTitleColumn(1);
    CHECK(table.GetString("eight", "id") == "8");
    table.Clear();
    CHECK(!table.IsLoaded());
    // A cleared table can still be asked for cells, and returns empty ones.
    CHECK(table.GetString(4, "name") == "");
}

TEST_CASE("tables: a parse error names its line") {
    struct {
        std::string text;
        const char* error;
    } rows[] = {
        {Head + "1,x\n\"2\n\",\"\"\"y\"\n3\n4,z\r\n5,z", ""},
        {"a,b,c\n,\n,\nid,name,more\n\"1\n\",\"\"\"x\",\n\n2,y\n", "line 8 of a table has only 2 of 3 cells"},
        {Head + "1,x\n2,\"y\n3,z\n", "line 6 of a table has a quote that is never closed"},
        {"a,b\nc,d\n", "a table ends before its title line"},
        {"", "a table ends before its title line"},
    };
    for (auto& row : rows) {
        CAPTURE(row.text);
        log::Capture logged;
        CsvParser table;
        // An empty message marks a table that must load without logging anything.
        bool isSound = !*row.error;
        CHECK(table.LoadTableString(row.text) == isSound);
        CHECK(table.IsLoaded() == isSound);
        CHECK(logged.Has(row.error));
        CHECK(logged.Text().empty() == isSound);
    }
}

TEST_CASE("tables: truncated or damaged text is read safely") {
    std::string text;
    REQUIRE(ReadFile("tests/framework/data/skills.csv", text));
    log::Capture logged;
    CsvParser table;
    // Tries every prefix, from no text to the whole file.
    for (size_t length = 0; length <= text.size(); ++length) {
        const bool isLoaded = table.LoadTableString(std::string(text, 0, length)); // a copy, for the sanitizer
        // A failed load must not leave the previous table marked as loaded.
        REQUIRE(table.IsLoaded() == isLoaded);
        // The result is unused; the point is to touch every cell that the table claims to have.
        Stored(table);
    }
    std::mt19937 random(3);
    for (int round = 0; round < 2000; ++round) {
        std::string damaged = text;
        // Overwrites bytes mostly with separators, quotes and line ends, and also with a zero
        // byte.
        for (int i = 0; i < 5; ++i) damaged[random() % damaged.size()] = "\",\n\r\0a"[random() % 6];
        const bool isLoaded = table.LoadTableString(damaged);
        REQUIRE(table.IsLoaded() == isLoaded);
        Stored(table);
    }
}

TEST_CASE("tables: typed getters parse and clamp cells") {
    CsvParser table;
    REQUIRE(table.LoadTableString(Head + "40000,-5\n-1,x\n,ab\n9999999999,1.5\n"));
    auto read = [&]<class T>(bool (CsvParser::*get)(int, int, T&) const, int line, int column) {
        // 77 appears in no cell, so finding it afterwards shows that the getter did not write.
        T value = 77;
        bool isRead = (table.*get)(line, column, value);
        return std::pair<bool, double>(isRead, value);
    };
    using Result = std::pair<bool, double>;
    // The getters differ by case. Word and Short reject 40000 and write 0, but Word accepts -5 and
    // clamps it to 0.
    CHECK(read(&CsvParser::Word, 4, 0) == Result(false, 0));
    CHECK(read(&CsvParser::Word, 4, 1) == Result(true, 0));
    // Byte clamps 40000 to 255. A cell that is no number leaves the value as it was, unlike one
    // out of range.
    CHECK(read(&CsvParser::Byte, 4, 0) == Result(true, 255));
    CHECK(read(&CsvParser::Byte, 5, 1) == Result(false, 77));
    CHECK(read(&CsvParser::Short, 4, 0) == Result(false, 0));
    // The unsigned getters wrap -1 around to their largest value instead of clamping it.
    CHECK(read(&CsvParser::UInt, 5, 0) == Result(true, 4294967295.0));
    CHECK(read(&CsvParser::DWord, 5, 0) == Result(true, 18446744073709551615.0));
    CHECK(read(&CsvParser::Int, 7, 0) == Result(false, 0));
    CHECK(read(&CsvParser::Int, 9, 0) == Result(false, 77)); // missing
    CHECK(read(&CsvParser::Long, 7, 0) == Result(true, 9999999999.0));
    CHECK(read(&CsvParser::Double, 7, 1) == Result(true, 1.5));
    CHECK(read(&CsvParser::Char, 5, 1) == Result(true, 'x'));
    // A cell with more than one character is no Char.
    CHECK(read(&CsvParser::Char, 6, 1) == Result(false, 0));
}

TEST_CASE("tables: TableItem reads and writes cells") {
    CHECK(TableItem("1|2").Vec2() == Vector2{1, 2});
    // A wrong number of parts gives a zero vector, and this is decided before the parts are
    // parsed: "a|b|c|d" does not throw, but "1|x" does.
    CHECK(TableItem("1|2|3").Vec2() == Vector2());
    CHECK(TableItem("a|b|c|d").Vec2() == Vector2());
    CHECK(TableItem("1;2;3").Vec3int(';') == Vector3Int{1, 2, 3});
    // Bytes are clamped to 0 to 255.
    CHECK(TableItem("300|-4|7").ByteArray() == std::vector<uint8_t>{255, 0, 7});
    // Three numbers do not divide into pairs, so the array is empty.
    CHECK(TableItem("1|2|3").Vec2Array().empty());
    CHECK(TableItem("a||b").StringArray() == std::vector<std::string>{"a", "", "b"});
    // An empty cell is an empty array, but an empty part between separators throws.
    CHECK(TableItem("").IntArray().empty());
    CHECK_THROWS_WITH(TableItem("1||2").IntArray(), "a table holds '' where a number belongs");
    CHECK_THROWS(TableItem("1|x").Vec2());
    CHECK(TableItem("true").Bool() == false);
    CHECK(TableItem("x").Float() == 0);
    CHECK(TableItem("é!").Char() == u'é');

    CHECK(TableItem::Float(1.5f) == "1.50");
    // A whole number is written without decimals, but inside a vector it keeps two, as in "1.00".
    CHECK(TableItem::Float(2) == "2");
    CHECK(TableItem::Double(0.25) == "0.2500");
    CHECK(TableItem::Bool(true) == "1");
    CHECK(TableItem::Vec2({1, 2.125f}, ';') == "1.00;2.13");
    CHECK(TableItem::StringArray({"", "b"}) == "|b");

    // The readers accept what the writers produce.
    std::vector<Vector3> points{{1, 2.5f, -3.25f}, {0, 0, 0.5f}};
    // The values have at most two decimals, so writing loses nothing.
    CHECK(TableItem(TableItem::Vec3Array(points)).Vec3Array() == points);
    std::vector<Vector2Int> cells{{1, -2}, {3, 4}};
    // The separator has to be the same on both sides.
    CHECK(TableItem(TableItem::Vec2IntArray(cells, ':')).Vec2IntArray(':') == cells);
    CHECK(TableItem(TableItem::Ulong(~0ull)).Ulong() == ~0ull);
    CHECK(TableItem(TableItem::Char(u'剑')).Char() == u'剑');
}
