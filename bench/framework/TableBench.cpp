/*
 * Measures how fast CsvParser reads a large table and compares it with a loop that merely looks at
 * each byte for line ends. Both use one generated text, built on first use and kept, and report
 * bytes per second.
 */
#include "framework/data/CsvParser.h"

#include <benchmark/benchmark.h>
#include <random>

using namespace morvane;

// 50 MB of typical table content: numbers, names, lists and a few quoted remarks.
static const std::string& Table() {
    static const std::string table = [] {
        std::mt19937 random(1);
        std::string text = "a,b\n,\n,\nid,speed,name,open,drops,remark\n";
        for (int id = 1; text.size() < 50'000'000; ++id) {
            // The speed runs from 0.00 to 99.99: 1234 becomes 12.34.
            text += std::to_string(id) + "," + FormatFixed(random() % 10000 * 0.01, 2) + ",";
            // Between 0 and 13 letters, so some names are empty.
            for (int length = random() % 14; length > 0; --length) text += static_cast<char>('a' + random() % 26);
            text += random() % 2 ? ",1," : ",0,";
            text += std::to_string(random() % 500) + "|" + std::to_string(random() % 500) + ",";
            // About one row in eight has a remark. Its comma and doubled quotes make the parser
            // handle quoting: the field reads slow, but "strong".
            text += random() % 8 ? "\r\n" : "\"slow, but \"\"strong\"\"\"\r\n";
        }
        return text;
    }();
    return table;
}

static void CountLineEndsByteByByte(benchmark::State& state) {
    const std::string& text = Table();
    for (auto _ : state) {
        int lines = 0;
        for (char c : text) lines += c == '\n';
        benchmark::DoNotOptimize(lines);
    }
    state.SetBytesProcessed(state.iterations() * text.size());
}
BENCHMARK(CountLineEndsByteByByte)->Unit(benchmark::kMillisecond);

static void ParseTable(benchmark::State& state) {
    CsvParser table;
    // Checks the text and lets the parser load it once before the clock starts.
    if (!table.LoadTableString(Table())) state.SkipWithError("the table is invalid");
    for (auto _ : state) benchmark::DoNotOptimize(table.LoadTableString(Table()));
    state.SetBytesProcessed(state.iterations() * Table().size());
}
BENCHMARK(ParseTable)->Unit(benchmark::kMillisecond);
