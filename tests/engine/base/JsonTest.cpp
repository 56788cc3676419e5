/*
 * Tests reading JSON into structs through their field tables and writing it back. FromJson and
 * ReadJsonFields return an empty string on success and otherwise a message with the position and
 * path; warnings go to the log, and only when a source name is passed. RawJson keeps an object's
 * text and position unread, so a test can first read the type, create the object by that name, and
 * then fill it through a link callback that resolves paths to objects.
 */
#include "engine/base/Json.h"
#include "engine/base/Log.h"

#include <cmath>
#include <doctest/doctest.h>
#include <limits>
#include <random>

using namespace engine;

namespace {
enum class Rarity : uint8_t { Common, Rare };

struct Item {
    int id = 7;
    std::string name = "unnamed";
    Rarity rarity = Rarity::Common;
    float weight = 1.5f;
    std::optional<std::vector<int>> prices;
    std::vector<Item> parts;
    std::array<double, 3> position = {1, 2, 3};
    std::map<std::string, int> skills;
    std::map<int8_t, bool> flags;
    std::shared_ptr<const Item> model;
    RawJson extra;
    int64_t serial = 0;
    int cache = 0;
    FIELDS(id, name, rarity, weight, prices, parts, position, skills, flags, model, extra, Named("Serial", serial),
        Unsaved(cache))
};
}

TEST_CASE("json: values are read into their fields") {
    struct Case {
        const char *text, *result; // `result` is a fragment of the item's JSON after reading
    };
    // An array fills a record's fields in order: [1, "x", 1, 2.5, [3]] sets id, name, rarity,
    // weight and prices. A short array leaves the rest alone, so [9, 8] keeps the 3 in position.
    for (auto& [text, change] :
        std::initializer_list<Case>{
            {R"({"id": 3})", R"("id":3)"},
            {"\xEF\xBB\xBF{\"id\": true}", R"("id":1)"},
            {R"({"id": 1e3, "flags": {"-128": 1, "5": false}})", R"("flags":{"-128":true,"5":false})"},
            {R"({"other": [{"a": [1, {}]}], "name": "a\u00e4\"\\\n\u0001"})", "\"name\":\"a\u00e4\\\"\\\\\\n\\u0001\""},
            {R"({"rarity": 1})", R"("rarity":1)"},
            {R"({"prices": []})", R"("prices":[])"},
            {R"({"prices": null, "id": null, "parts": [null, [1, "x", 1, 2.5, [3]]]})",
                R"({"id":1,"name":"x","rarity":1,"weight":2.5,"prices":[3],)"},
            {R"({"position": [9, 8]})", R"("position":[9,8,3])"},
            {R"({"model": {"name": "m"}})", R"("model":{"id":7,"name":"m",)"},
            {R"({"extra": {"type": "Health", "points": [5, {}]} })",
                R"("extra":{"type": "Health", "points": [5, {}]},)"},
            {R"({"Serial": -9223372036854775808})", R"("Serial":-9223372036854775808)"},
            {R"({"weight": "-inf"})", R"("weight":"-inf")"},
            {R"({"cache": 3})", R"("Serial":0})"},
        }) {
        Item item;
        CHECK(FromJson(text, item) == "");
        std::string written = ToJson(item);
        CHECK_MESSAGE(written.find(change) != written.npos, written);
        CHECK(item.cache == 0);
        // Brief text can be read back because the omitted fields already have their defaults in a
        // new Item.
        for (auto [isPretty, isBrief] : {std::pair(false, false), {true, false}, {true, true}}) {
            Item again;
            CHECK(FromJson(ToJson(item, isPretty, isBrief), again) == "");
            CHECK(Equal(item, again));
        }
    }
}

TEST_CASE("json: brief output omits default values") {
    Item item;
    item.parts.resize(2);
    item.parts[1].id = 3;
    // The first part is all default but stays as {}, or the second would move to its index.
    CHECK(ToJson(item, false, true) == R"({"parts":[{},{"id":3}]})");
}

TEST_CASE("json: errors name their position and leave the target unchanged") {
    struct Case {
        const char *text, *error;
    };
    // Columns count characters, not bytes: in the text with two umlauts the [ is character 35 but
    // byte 37.
    for (auto& [text, error] : std::initializer_list<Case>{
             {"", "line 1, column 1: The document is empty."},
             {"{\"id\": 1} x", "line 1, column 11: "},
             {"{\n \"id\": 1.5}", "line 2, column 8: id: 1.5 is not an integer"},
             {"{\"parts\": [{}, {\"rarity\":\n300}]}",
                 "line 2, column 1: parts[1].rarity: 300 is not an integer from 0 to 255"},
             {"{\"name\": \"\u00e4\u00f6\", \"skills\": {\"jump\": []}}",
                 "line 1, column 35: skills[jump]: expected a single value"},
             {"{\"position\": [1, 2, 3, 4]}", "line 1, column 24: position: too many values: at most 3"},
             {"{\"flags\": {\"128\": true}}", "line 1, column 12: flags: 128 is not"},
             {"{\"prices\": {}}", "prices: expected an array"},
             {"{\"extra\": [1]}", "extra: expected an object"},
             {"{\"weight\": true}", "line 1, column 12: weight: true is not a number"},
             {"{\"weight\": 1e39}", "weight: 1e39 is not a number"},
         }) {
        Item item;
        // Differs from the default, so a target reset by a failed read would show.
        item.id = 99;
        const std::string before = ToJson(item);
        std::string found = FromJson(text, item);
        CHECK_MESSAGE(found.find(error) != found.npos, found);
        CHECK(ToJson(item) == before);
    }

    Item item;
    // The length is given because the text goes on after the zero byte: 9 characters, the zero,
    // and 2 more.
    CHECK(FromJson(std::string("{\"id\": 5}\0 5", 12), item).find("zero byte") != std::string::npos);
    for (std::string nested : {"[", "{\"parts\":["}) {
        std::string text = "{\"unknown\": ";
        while (text.size() < 1'000'000) text += nested;
        // The depth limit has to hold for skipped values too, since these brackets follow an
        // unknown key.
        CHECK(FromJson(text, item).find("nested too deeply") != std::string::npos);
        // Without its first 12 characters, the unknown key, the nesting is in the document itself,
        // and parts recurses through Item.
        CHECK(FromJson(text.substr(12), item) != "");
    }
}

TEST_CASE("json: warnings name unknown keys, and keys that a map has twice") {
    log::Capture log;
    Item item;
    const char* text = "{\"nmae\": {\"id\": 1},\n\"skills\": {\"jump\": 1, \"run\": 1, \"jump\": 2}}";
    REQUIRE(FromJson(text, item) == "");
    CHECK(log.Text() == "");

    REQUIRE(FromJson(text, item, {"Hero.json"}) == "");
    // Column 33 is the second "jump". The id inside the unknown key gets no warning of its own.
    CHECK(log.Text() ==
        "warning: Hero.json: line 1, column 2: unknown key 'nmae'\n"
        "warning: Hero.json: line 2, column 33: 'skills[jump]' occurs twice, and the last one counts\n");
}

namespace {
struct Spot : Object {
    TYPE(Spot, Object)
    int points = 0;
    Ref<Object> home;
    std::vector<Ref<Spot>> friends;
    FIELDS(points, home, friends)
};
REGISTER(Spot)

struct Authored {
    std::string type;
    std::vector<RawJson> parts;
    FIELDS(type, parts)
};
}

TEST_CASE("json: reads objects by the class named in the text, and links their references") {
    Authored file;
    REQUIRE(FromJson("{\"parts\": [\n  {\"type\": \"Spot\", \"home\": \"a/b\",\n \"friends\": [\"c\", null, \"d\"], "
                     "\"points\": 5},\n  {\"type\": \"Spot\", \"points\": \"x\"}]}",
                file) == "");
    REQUIRE(file.parts.size() == 2);
    // The text has no parts key, so file keeps both of its parts while type is filled in; they are
    // needed below.
    CHECK(FromJson(file.parts[0].text, file) == "");
    const TypeInfo* type = TypeInfo::Find(file.type);
    REQUIRE(type);

    std::unique_ptr<Object> made(type->create()), other(Create<Object>());
    std::string paths;
    auto link = [&](const ValueType& type, void* reference, std::string_view path) -> std::string {
        paths.append(path) += ' ';
        return type.link(reference, path == "a/b" ? other.get() : made.get()) ? "" : "of another class";
    };
    CHECK(ReadJsonFields(file.parts[0], type->fields(), made.get(), link) == "");
    Spot& spot = *As<Spot>(made.get());
    // null does not reach the callback and simply leaves an empty reference.
    CHECK(paths == "a/b c d ");
    CHECK(spot.points == 5);
    CHECK(spot.home == other.get());
    REQUIRE(spot.friends.size() == 3);
    CHECK(spot.friends[1] == nullptr);
    CHECK(spot.friends[2] == &spot);

    // a/b leads to a plain Object, which home accepts but a Ref<Spot> does not.
    CHECK(ReadJsonFields(R"({"friends": ["a/b"]})", type->fields(), made.get(), link) ==
        "line 1, column 14: friends[0]: of another class");
    // Without a callback references are passed over, even where the text has an object instead of
    // a path.
    CHECK(ReadJsonFields(R"({"home": "x", "friends": [{}]})", type->fields(), made.get()) == "");
    // The position counts from the start of the whole document, as the RawJson remembers where its
    // text began.
    CHECK(ReadJsonFields(file.parts[1], type->fields(), made.get()) ==
        "line 4, column 30: points: x is not an integer from -2147483648 to 2147483647");
}
