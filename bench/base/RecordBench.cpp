/*
 * Items supplies one set of 80000 records to all the benchmarks. Small wrappers give the writers
 * and readers of the three formats a common signature, so that the templates Reading and Writing
 * can take them as arguments. Throughput is counted in bytes of each format's own output, so a
 * compact format can show a lower rate and still take less time per record.
 */
#include "engine/base/Binary.h"
#include "engine/base/Json.h"
#include "engine/base/Xml.h"

#include <benchmark/benchmark.h>
#include <random>
#include <rapidjson/reader.h>

using namespace engine;

// Reads and writes about 20 MB of records in each format. The reference, BareParser, parses the same JSON and discards
// every value; the difference is the cost of finding and filling the fields.
namespace {
struct Part {
    std::string name;
    float x = 0, y = 0, z = 0;
    FIELDS(name, x, y, z)
};
struct Item {
    int id = 0;
    std::string name;
    bool isOn = false;
    double weight = 0;
    int64_t serial = 0;
    std::vector<int> prices;
    std::vector<Part> parts;
    std::optional<int> level;
    FIELDS(id, name, isOn, weight, serial, prices, parts, level)
};

const std::vector<Item>& Items() {
    // Built on the first call and then kept. The fixed seed makes the records the same on every
    // run.
    static const std::vector<Item> items = [] {
        std::mt19937 random(1);
        std::vector<Item> items(80'000);
        for (Item& item : items) {
            item.id = static_cast<int>(random() % 100'000);
            item.name = "item number " + std::to_string(random() % 1000);
            item.isOn = random() & 1;
            item.weight = random() / 1e5;
            // A 32-bit random number shifted by 20 stays below 2^52, so it fits the field but
            // needs more than 32 bits in most records.
            item.serial = static_cast<int64_t>(random()) << 20;
            // Zero to five prices and, below, zero to four parts, so empty lists occur too.
            item.prices.resize(random() % 6);
            for (int& price : item.prices) price = static_cast<int>(random() % 1000);
            item.parts.resize(random() % 5);
            for (Part& part : item.parts)
                part = {"part", static_cast<float>(random()) / 1e6f, static_cast<float>(random() % 100),
                    static_cast<float>(random()) / 1e9f};
            // About half of the records leave level unset, which exercises the optional field both
            // ways.
            if (random() & 1) item.level = static_cast<int>(random() % 99);
        }
        return items;
    }();
    return items;
}

// The base class forwards every kind of value to Default in the derived class, and returning true
// lets the parser go on.
struct Nothing : rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Nothing> {
    bool Default() { return true; }
};

void BareParser(benchmark::State& state) {
    std::string text = ToJson(Items());
    for (auto _ : state) {
        Nothing handler;
        rapidjson::StringStream stream(text.c_str());
        // Iterative parsing keeps nesting off the call stack, and full precision rounds numbers
        // exactly. Both flags affect the time, so the reference holds only for this pair.
        rapidjson::Reader().Parse<rapidjson::kParseIterativeFlag | rapidjson::kParseFullPrecisionFlag>(stream, handler);
    }
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(text.size()));
}
BENCHMARK(BareParser)->Unit(benchmark::kMillisecond);

// Writes the text once before the loop and then reads it into a new vector each time, so the time
// includes allocating and freeing the records. Read returns an error text, which is empty on
// success.
template<auto Write, auto Read> void Reading(benchmark::State& state) {
    std::string text;
    Write(text);
    for (auto _ : state) {
        std::vector<Item> items;
        if (!Read(text, &items).empty()) state.SkipWithError("the records do not read back");
    }
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(text.size()));
}
template<auto Write> void Writing(benchmark::State& state) {
    std::string text;
    for (auto _ : state) {
        // Clearing keeps the string's capacity, so only the first iterations pay for growing it.
        text.clear();
        Write(text);
    }
    // Uses the size of the last text, which stands for all of them because each iteration writes
    // the same records.
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(text.size()));
}

// The one description of the record list that all six wrappers pass on, so every format handles
// the same fields.
constexpr auto& Type = valueType<std::vector<Item>>;
void WriteAsJson(std::string& text) { WriteJson(Type, &Items(), text); }
void WriteAsXml(std::string& text) { WriteXml(Type, &Items(), "items", text); }
void WriteAsBytes(std::string& text) { WriteBinary(Type, &Items(), text); }
std::string ReadAsJson(std::string_view text, std::vector<Item>* items) { return ReadJson(text, Type, items); }
std::string ReadAsXml(std::string_view text, std::vector<Item>* items) { return ReadXml(text, Type, items); }
std::string ReadAsBytes(std::string_view text, std::vector<Item>* items) { return ReadBinary(text, Type, items); }

BENCHMARK(Reading<WriteAsJson, ReadAsJson>)->Name("ReadJson")->Unit(benchmark::kMillisecond);
BENCHMARK(Reading<WriteAsXml, ReadAsXml>)->Name("ReadXml")->Unit(benchmark::kMillisecond);
BENCHMARK(Reading<WriteAsBytes, ReadAsBytes>)->Name("ReadBinary")->Unit(benchmark::kMillisecond);
BENCHMARK(Writing<WriteAsJson>)->Name("WriteJson")->Unit(benchmark::kMillisecond);
BENCHMARK(Writing<WriteAsXml>)->Name("WriteXml")->Unit(benchmark::kMillisecond);
BENCHMARK(Writing<WriteAsBytes>)->Name("WriteBinary")->Unit(benchmark::kMillisecond);
}
