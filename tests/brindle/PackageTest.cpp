/*
 * Tests package files from both sides: GameDelegate writes and reads them, and a second,
 * independent writer builds the same format byte by byte. Comparing the two pins the layout down.
 * The raw writer can also describe impossible entries and still add a matching digest, so the
 * checks behind the digest are reached. Loaded packages are shared by the whole program, so the
 * tests unload or replace them wherever an older one could answer in place of the one under test.
 */
#include "../TempFolder.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "startup/native/FileSystem.h"
#include "startup/native/GameDelegate.h"

#include <doctest/doctest.h>
#include <map>
#include <openssl/evp.h>
#include <random>

using namespace morvane;

namespace {
std::string Text(std::span<const uint8_t> bytes) { return {bytes.begin(), bytes.end()}; }
std::string ReadEntry(const std::string& name) { return Text(GameDelegate::ReadFile(name, true)); }

std::string RandomText(size_t size, std::mt19937& random) {
    std::string text(size, 0);
    for (char& c : text) c = static_cast<char>(random());
    return text;
}

using Contents = std::map<std::string, std::string>;
// Builds a package, saves it and loads it again, so the handle returned belongs to the file on
// disk and not to the package that was built. The map hands the names over in sorted order, which
// gives the entries their indexes.
void* Pack(const std::string& path, const Contents& contents, bool isEnciphered = false) {
    void* package = GameDelegate::CreateEmptyPackage();
    GameDelegate::SetPackageAbsFilePath(package, path);
    GameDelegate::SetPackageVersion(package, 7);
    for (auto& [name, content] : contents)
        GameDelegate::CreatePackageEntry(package, AsBytes(content), name, isEnciphered);
    REQUIRE(GameDelegate::SavePackage(package, true));
    return GameDelegate::LoadPackage(path);
}

// Starts the library, so that its log is captured.
struct RunningLibrary {
    RunningLibrary() {
        // The folders are set before PreBuild and Init, which start the library on them.
        theFolders = {folder / "data", folder / "streaming", folder / "persistent"};
        fileSystem->PreBuild();
        fileSystem->Init(EFileSystemType::EncrptyPak, "1.0.0", 0, false);
        GameDelegate::StartUp(fileSystem.get()); // There is no content to open.
        // Drops what starting up has logged, so that tests find only their own messages.
        log.Clear();
    }
    // Members are destroyed in reverse order, so the folder outlives the file system that works in
    // it.
    TempFolder folder;
    std::unique_ptr<FileSystem> fileSystem{Create<FileSystem>()};
    log::Capture log;
};

// An independent writer of the file format, to build malformed packages that still have the right digest.
struct RawEntry {
    std::string name;
    uint64_t offset;
    uint32_t size;
    std::string content;
    uint8_t flags = 0;
};
// Appends the bytes of the value as they lie in memory. The type decides how many there are, so
// callers name or cast it exactly: a size passed as size_t would take 8 bytes instead of 2.
template<class T> void Append(std::string& text, T value) {
    text.append(reinterpret_cast<const char*>(&value), sizeof value);
}
std::string RawMd5(const std::string& text) {
    std::string digest(16, 0);
    EVP_Digest(text.data(), text.size(), reinterpret_cast<uint8_t*>(digest.data()), nullptr, EVP_md5(), nullptr);
    return digest;
}
// 4 + 4 + 4 + 4 + 8 makes 24 bytes, so the first content lies at offset 24.
std::string RawHeader(uint32_t count, uint64_t table) {
    std::string header = "BPAK";
    Append<uint32_t>(header, 1);
    Append<uint32_t>(header, 7);
    Append<uint32_t>(header, count);
    Append<uint64_t>(header, table);
    return header;
}
// Writes the entries just as they are given, sensible or not. A record takes 31 bytes and its
// name: 2 for the name's length, 8 for the offset, 4 for the size, 1 for the flags and 16 for the
// digest of the content.
std::string RawTable(const std::vector<RawEntry>& entries) {
    std::string table;
    for (const RawEntry& entry : entries) {
        Append(table, static_cast<uint16_t>(entry.name.size()));
        table += entry.name;
        Append(table, entry.offset);
        Append(table, entry.size);
        Append(table, entry.flags);
        table += RawMd5(entry.content);
    }
    return table;
}
// The last digest covers the header and the table but not the contents. Damaged content is
// therefore found only through the digest in its own table record.
std::string RawPackage(const std::string& header, const std::string& contents, const std::string& table) {
    return header + contents + table + RawMd5(header + table);
}
}

TEST_CASE("packages: entries are read back by name") {
    TempFolder folder;
    // A fixed seed, so a failure can be repeated.
    std::mt19937 random(1);
    const Contents contents = {{"art/hero.pkg", RandomText(100'000, random)}, {"base_pkg", "manifest"}, {"empty", ""},
        {"raws/Binarys/table", RandomText(64, random)}};
    for (bool isEnciphered : {false, true}) {
        void* package = Pack(folder / "a.pak", contents, isEnciphered);
        REQUIRE(GameDelegate::GetPackageEntryCount(package) == 4);
        int index = 0;
        for (auto& [name, content] : contents) {
            CAPTURE(name);
            CHECK(GameDelegate::FileExist(name, true));
            // The name is found with the folder "packages/" in front as well as without it.
            CHECK(GameDelegate::GetFileSize("packages/" + name, true) == static_cast<int>(content.size()));
            // The second pair of parentheses makes doctest see a plain bool, so a failure does not
            // print 100,000 random bytes.
            CHECK((ReadEntry(name) == content));
            // The index runs along with the sorted map, so this also checks the order of the
            // entries.
            void* entry = GameDelegate::GetEntryPackage(package, index++);
            CHECK(GameDelegate::GetEntryPackageFileName(entry) == name);
            CHECK(GameDelegate::GetEntryPackageMd5(entry) == GameDelegate::Md5(AsBytes(content)));
        }
        const std::string& hero = contents.at("art/hero.pkg");
        for (int i = 0; i < 100; ++i) {
            // The offset can lie up to 9 bytes behind the end, where nothing is read, and a piece
            // near the end is cut short.
            size_t offset = random() % (hero.size() + 10), size = random() % 5000;
            std::vector<uint8_t> piece(size);
            int read = GameDelegate::ReadBuffer("art/hero.pkg", piece, static_cast<int>(offset), true);
            std::string expected = offset < hero.size() ? hero.substr(offset, size) : "";
            REQUIRE(read == static_cast<int>(expected.size()));
            REQUIRE((Text(piece).substr(0, read) == expected));
        }
        std::string file;
        REQUIRE(engine::ReadFile(folder / "a.pak", file));
        // The first 8 bytes of the entry can be found in the file exactly when it is not
        // enciphered.
        CHECK((file.find(hero.substr(0, 8)) == file.npos) == isEnciphered);
    }
}

TEST_CASE("packages: the file is laid out as documented") {
    TempFolder folder;
    Pack(folder / "a.pak", {{"one", "first"}, {"two", "2nd"}});
    std::string file;
    REQUIRE(engine::ReadFile(folder / "a.pak", file));
    // The contents follow the 24 header bytes: "first" fills 24 to 28, "2nd" fills 29 to 31, and
    // the table begins at 32.
    CHECK(
        (file == RawPackage(RawHeader(2, 32), "first2nd", RawTable({{"one", 24, 5, "first"}, {"two", 29, 3, "2nd"}}))));
}

TEST_CASE("packages: the newest package wins, and older ones stay readable") {
    TempFolder folder;
    Pack(folder / "1.pak", {{"a", "a1"}, {"b", "b1"}});
    void* second = Pack(folder / "2.pak", {{"a", "a2"}});
    CHECK(ReadEntry("a") == "a2");
    CHECK(ReadEntry("b") == "b1");
    CHECK(GameDelegate::FindEntryPackage(folder / "2.pak") == second);

    CHECK(ReadEntry(folder / "1.pak/packages/a") == "a1"); // Names the package explicitly.
    CHECK(GameDelegate::LoadPackage(folder / "1.pak"));    // Reloading makes it the newest.
    CHECK(ReadEntry("a") == "a1");

    REQUIRE(engine::WriteFile(folder / "1.pak", "BPAK, but damaged"));
    CHECK(!GameDelegate::LoadPackage(folder / "1.pak"));
    CHECK(ReadEntry("a") == "a1"); // The failed load changed nothing.

    GameDelegate::UnloadPackage(folder / "1.pak");
    CHECK(ReadEntry("a") == "a2");
    // Only the unloaded package had "b", while "a" falls back to the copy in the second one.
    CHECK(!GameDelegate::FileExist("b", true));
    GameDelegate::EnablePackage(false);
    CHECK(!GameDelegate::FileExist("a", true));
    // The switch belongs to no single package, so leaving it off would hide the packages of later
    // tests too.
    GameDelegate::EnablePackage(true);
    GameDelegate::DeleteAllPackages();
    CHECK(!GameDelegate::FileExist("a", true));
    CHECK(GameDelegate::GetPackageEntryCount(second) == 0); // A stale handle is harmless.
    CHECK(!GameDelegate::SavePackage(second, false));
}

TEST_CASE("packages: a loaded package can be edited and saved over its own file") {
    TempFolder folder;
    void* package = Pack(folder / "a.pak", {{"kept", "as it was"}, {"changed", "old"}});
    // An entry created under an existing name replaces the old one, which is why the count below
    // is 3 and not 4.
    GameDelegate::CreatePackageEntry(package, AsBytes("new and longer"), "changed", true);
    GameDelegate::CreatePackageEntry(package, AsBytes("more"), "added", false);
    REQUIRE(GameDelegate::SavePackage(package, true));
    // Saving with true also takes the package out of use, so its entries are found again only
    // after loading the file.
    CHECK(!GameDelegate::FileExist("kept", true));
    package = GameDelegate::LoadPackage(folder / "a.pak");
    CHECK(GameDelegate::GetPackageEntryCount(package) == 3);
    CHECK(ReadEntry("kept") == "as it was");
    CHECK(ReadEntry("changed") == "new and longer");
    CHECK(ReadEntry("added") == "more");
}

TEST_CASE("packages: truncation or damage anywhere never yields wrong data") {
    RunningLibrary library;
    TempFolder& folder = library.folder;
    const Contents contents = {{"first", "some content"}, {"second", "other content"}, {"third", "x"}};
    for (bool isEnciphered : {false, true}) {
        Pack(folder / "good.pak", contents, isEnciphered);
        // The good package has the same names and would otherwise answer for the damaged one.
        GameDelegate::DeleteAllPackages();
        std::string good;
        REQUIRE(engine::ReadFile(folder / "good.pak", good));

        for (size_t size = 0; size < good.size(); ++size) {
            CAPTURE(size);
            library.log.Clear();
            engine::WriteFileOrThrow(folder / "bad.pak", good.substr(0, size));
            REQUIRE(!GameDelegate::LoadPackage(folder / "bad.pak"));
            // A file without the magic number is simply not a package, and is not reported as damaged.
            REQUIRE(library.log.Has("damaged") == (size >= 4));
        }
        for (size_t i = 0; i < good.size(); ++i) {
            CAPTURE(i);
            library.log.Clear();
            std::string bad = good;
            // Flips one bit in each byte in turn, and a different bit from byte to byte: byte 10
            // gets 1 << 2, so its bit of value 4 changes.
            bad[i] ^= static_cast<char>(1 << i % 8);
            engine::WriteFileOrThrow(folder / "bad.pak", bad);
            // Damage to the header, the table or the last digest may refuse the whole package. If
            // it loads all the same, the flipped bit must lie in a content.
            if (!GameDelegate::LoadPackage(folder / "bad.pak")) continue;
            int unreadable = 0;
            for (auto& [name, content] : contents) {
                if (!GameDelegate::FileExist(name, true)) ++unreadable;
                else REQUIRE(ReadEntry(name) == content);
            }
            // One bit touches one entry only. That entry must be reported missing, and the other
            // two must still read correctly.
            REQUIRE(unreadable == 1);
            REQUIRE(library.log.Has("error: package entry is damaged: "));
            GameDelegate::DeleteAllPackages();
        }
    }
}

TEST_CASE("packages: hostile tables are refused and nothing outside the file is read") {
    RunningLibrary library;
    TempFolder& folder = library.folder;
    const std::string content = "content";
    // Its 7 bytes fill 24 to 30, so it ends exactly where the table begins, at 31. The cases below
    // each break one thing about this layout.
    const RawEntry good{"a", 24, 7, content};
    auto load = [&](const std::string& file) {
        engine::WriteFileOrThrow(folder / "a.pak", file);
        return GameDelegate::LoadPackage(folder / "a.pak") != nullptr;
    };
    struct {
        const char* what;
        std::vector<RawEntry> entries;
        uint32_t count = 1;
        // 24 header bytes and 7 bytes of content.
        uint64_t table = 31;
        // For the entry whose end wraps around, the offset is 2^64 - 4. Adding 7 gives 3 in 64
        // bits, which looks like an end well before the table, so comparing the sum alone would
        // let it pass.
        bool isGood = false;
    } cases[] = {
        {"nothing wrong", {good}, 1, 31, true},
        {"reaches into the table", {{"a", 24, 8, content}}},
        {"begins in the header", {{"a", 23, 7, content}}},
        {"begins behind the table", {{"a", 1ull << 40, 7, content}}},
        {"end wraps around", {{"a", ~0ull - 3, 7, content}}},
        {"same name twice", {good, good}, 2},
        {"same name but for the folder", {good, {"packages/a", 24, 7, content}}, 2},
        {"no name", {{"", 24, 7, content}}},
        {"unknown flag", {{"a", 24, 7, content, 2}}},
        {"fewer entries than announced", {good}, 2},
        {"more entries than announced", {good}, 0},
        {"table in the header", {good}, 1, 8},
        {"table behind the end", {good}, 1, 1ull << 40},
    };
    for (auto& test : cases) {
        CAPTURE(test.what);
        // The digest is computed over the broken values and matches, so a refusal has to come from
        // the checks on the header and the table.
        CHECK(load(RawPackage(RawHeader(test.count, test.table), content, RawTable(test.entries))) == test.isGood);
    }

    // Random changes look for combinations that the list above does not name.
    std::mt19937 random(2);
    int loaded = 0;
    for (int i = 0; i < 3000; ++i) {
        std::string header = RawHeader(3, 31);
        // A valid start: "bb" lies inside the content of "a", as bytes 25 to 27 of "content" at 24
        // are "ont", and "c" is empty and sits right at the table.
        std::string table = RawTable({good, {"bb", 25, 3, "ont"}, {"c", 31, 0, ""}});
        for (int changes = 1 + random() % 3; changes > 0; --changes) {
            std::string& place = random() % 4 ? table : header;
            // The first 4 bytes are spared, which keeps the magic number in the header intact. Two
            // values in three are below 40, the range of the real offsets, sizes and lengths, so
            // that many changed packages still pass as plausible.
            place[4 + random() % (place.size() - 4)] = static_cast<char>(random() % 3 ? random() % 40 : random());
        }
        if (!load(RawPackage(header, content, table))) continue;
        ++loaded;
        void* package = GameDelegate::FindEntryPackage(folder / "a.pak");
        // The text read does not matter here, as a changed digest or offset may make it
        // unreadable. Reading must merely cope with whatever the loader let through.
        for (int entry = 0; entry < GameDelegate::GetPackageEntryCount(package); ++entry)
            ReadEntry(GameDelegate::GetEntryPackageFileName(GameDelegate::GetEntryPackage(package, entry)));
    }
    CHECK(loaded > 100); // Enough of them loaded to exercise reading too.
}
