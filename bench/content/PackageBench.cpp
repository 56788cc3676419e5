/*
 * Times reading a large package through GameDelegate, plain and enciphered, against a bare copy in
 * memory, and also times looking up names. Content writes both packages once, from the same random
 * bytes; the benchmarks share it through TheContent and load the package they need before the
 * clock starts.
 */
#include "../../tests/TempFolder.h"
#include "startup/native/GameDelegate.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <cstring>
#include <random>

using namespace morvane;

// Reads a 256 MB package the way the engine reads bundles: in 32 KiB pieces through the native library. Memcpy copies
// the same bytes from memory. PlainChecked includes the digest check that each entry gets on first use.
namespace {
// An entry must be a whole number of pieces, here 32, and the total a multiple of 8, or the loops
// below would run past the end of their buffers.
constexpr int EntryCount = 256, EntrySize = 1 << 20, PieceSize = 1 << 15;

struct Content {
    Content() : bytes(size_t(EntryCount) * EntrySize) {
        // The fixed seed gives the same bytes in each run of the program.
        std::mt19937_64 random(1);
        for (size_t i = 0; i < bytes.size(); i += 8) {
            uint64_t value = random();
            std::memcpy(&bytes[i], &value, 8);
        }
        for (bool isEnciphered : {false, true}) {
            void* package = GameDelegate::CreateEmptyPackage();
            GameDelegate::SetPackageAbsFilePath(package, Path(isEnciphered));
            for (int i = 0; i < EntryCount; ++i)
                GameDelegate::CreatePackageEntry(
                    package, std::span(bytes).subspan(size_t(i) * EntrySize, EntrySize), names[i], isEnciphered);
            if (!GameDelegate::SavePackage(package, true)) std::abort();
        }
    }
    std::string Path(bool isEnciphered) const { return folder / (isEnciphered ? "enciphered.pak" : "plain.pak"); }

    void Read(const std::string& package) const {
        uint8_t piece[PieceSize];
        for (const std::string& name : names) {
            // An entry is addressed by the path of its package, a slash and its name. Its pieces
            // start at 0, 32,768 and so on up to 1,015,808.
            const std::string entry = package + "/" + name;
            for (int offset = 0; offset < EntrySize; offset += PieceSize) {
                GameDelegate::ReadBuffer(entry, piece, offset, true);
                benchmark::DoNotOptimize(piece);
            }
        }
    }

    TempFolder folder;
    std::vector<uint8_t> bytes;
    std::vector<std::string> names = [] {
        std::vector<std::string> names;
        for (int i = 0; i < EntryCount; ++i)
            names.push_back("packages/art/actors/bundle_" + std::to_string(i) + ".pkg");
        return names;
    }();
};
const Content& TheContent() {
    // Built by the first benchmark that asks for it, in its setup, so writing the packages is not
    // timed.
    static const Content content;
    return content;
}

void Memcpy(benchmark::State& state) {
    const Content& content = TheContent();
    uint8_t piece[PieceSize];
    for (auto _ : state)
        for (size_t offset = 0; offset < content.bytes.size(); offset += PieceSize) {
            std::memcpy(piece, &content.bytes[offset], PieceSize);
            benchmark::DoNotOptimize(piece);
        }
}
BENCHMARK(Memcpy)->Unit(benchmark::kMillisecond);

void Read(benchmark::State& state, bool isEnciphered, bool isChecked) {
    const Content& content = TheContent();
    const std::string package = content.Path(isEnciphered);
    GameDelegate::LoadPackage(package);
    // One pass outside the clock gets the digest checks out of the way, so that the timed passes
    // measure reading alone.
    if (!isChecked) content.Read(package);
    for (auto _ : state) {
        // Loading the package again makes each entry count as unused, so its digest is checked
        // again. The time of the load itself is included.
        if (isChecked) GameDelegate::LoadPackage(package);
        content.Read(package);
    }
}
BENCHMARK_CAPTURE(Read, Plain, false, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Read, Enciphered, true, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Read, PlainChecked, false, true)->Unit(benchmark::kMillisecond);

void TenThousandNames(benchmark::State& state) {
    const Content& content = TheContent();
    GameDelegate::LoadPackage(content.Path(false));
    content.Read(content.Path(false));
    for (auto _ : state)
        for (int i = 0; i < 10'000; ++i)
            benchmark::DoNotOptimize(GameDelegate::FileExist(content.names[i % EntryCount], true));
}
BENCHMARK(TenThousandNames)->Unit(benchmark::kMillisecond);
}
