/*
 * Checks FromXml, which fills a struct through its FIELDS list and returns an empty string or an
 * error. One struct covers nested, optional, list, map and array fields. The first test reads a
 * valid document, the second checks that messages give the position and path of the fault.
 */
#include "engine/base/Xml.h"

#include <doctest/doctest.h>

using namespace engine;

namespace {
// The defaults are not zero, so a test can tell a field that was left alone from one that was
// read.
struct Blade {
    int id = 7;
    std::string name;
    std::optional<int> price = 3;
    std::vector<Blade> parts;
    std::map<std::string, int> skills;
    std::map<int, Blade> homes;
    std::array<float, 2> size = {1, 2};
    FIELDS(id, name, price, parts, skills, homes, size)
};
}

TEST_CASE("xml: attributes and elements are read into their fields") {
    Blade blade;
    CHECK(FromXml(R"(<?xml version="1.0"?>
        <!-- by hand -->
        <sword name="A &amp; &quot;B&quot;&#10;" unknown="1">
            <price/>
            <unknown><id value="5"/></unknown>
            <parts><item id="4"/><item/></parts>
            <skills><item key="jump" value="1"/><item key="run" value="true"/></skills>
            <homes><item key="-2"><value id="9"/></item></homes>
            <size><item value="5"/></size>
        </sword>)",
              blade) == "");
    // The id inside the unknown element must not leak into the blade, so the default 7 remains.
    CHECK(blade.id == 7);
    CHECK(blade.name == "A & \"B\"\n");
    // An empty element clears the optional and its default of 3.
    CHECK(!blade.price);
    REQUIRE(blade.parts.size() == 2);
    CHECK(blade.parts[0].id == 4);
    CHECK(blade.skills == std::map<std::string, int>{{"jump", 1}, {"run", 1}});
    CHECK(blade.homes.at(-2).id == 9);
    // Only the first item was given, so the second keeps its default of 2.
    CHECK(blade.size == std::array<float, 2>{5, 2});
}

TEST_CASE("xml: errors name their position") {
    struct Case {
        const char *text, *error;
    };
    for (auto& [text, error] : std::initializer_list<Case>{
             {"", "line 1, column 1: expected an element"},
             {"<a>\n <parts>\n <item id='x'/>", "line 3, column 16: "},
             {"<a>\n <parts>\n <item/><item id='x'/></parts></a>",
                 "line 3, column 15: parts[1].id: x is not an integer"},
             {"<a><skills><item key='b'/></skills></a>",
                 "line 1, column 13: skills[b]: expected the attribute \"value\""},
             {"<a><skills><item/></skills></a>", "skills: expected the attribute \"key\""},
             {"<a><price><item value='1'/><item value='2'/></price></a>",
                 "line 1, column 5: price: too many values: at most 1"},
             {"<a><price>5</price></a>", "line 1, column 11: price[0]: expected the attribute \"value\""},
             {"<a size='5'/>", "line 1, column 4: size: expected an element"},
             {"<a/><a/>", "more than one element"},
         }) {
        Blade blade;
        std::string found = FromXml(text, blade);
        // Searches for a part of the message, so a row may leave out the position or the parser's
        // own wording.
        CHECK_MESSAGE(found.find(error) != found.npos, found);
    }

    std::string opening, closing;
    // Builds 200,000 nested elements. Reading them must end in an error instead of exhausting the
    // stack by recursion.
    for (int i = 0; i < 100'000; ++i) {
        opening += "<parts><item>";
        closing += "</item></parts>";
    }
    Blade blade;
    CHECK(FromXml("<a>" + opening + closing + "</a>", blade).find("nested too deeply") != std::string::npos);
}
