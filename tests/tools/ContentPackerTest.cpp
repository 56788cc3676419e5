/*
 * Packs small content trees in temporary folders and looks at the result through the game's own
 * readers. Most cases write source files and pack.json, call Read on a ContentPacker, and then
 * WriteData for a full game or WriteUpdate for the files a server offers. An empty string from
 * these calls means success; other text is the problem itself, so the failure cases compare parts
 * of that text. WriteUpdate is given the data folder of an earlier WriteData, so a full pack has
 * to come first. The last case covers how a ModuleKey is kept on disk.
 */
#include "ContentPacker.h"
#include "core/BinaryUtil.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "startup/native/GameDelegate.h"
#include "TempFolder.h"

#include <doctest/doctest.h>
#include <openssl/evp.h>
#include <random>
#include <set>

using namespace morvane;

// Uses CHECK, so a failed read is recorded but the test goes on with whatever contents then holds.
static std::string Read(const std::string& path) {
    std::string contents;
    CHECK(engine::ReadFile(path, contents));
    return contents;
}

// Gives the MD5 of the bytes as 32 lowercase hex digits, high half of each byte first: the byte
// 0x3f becomes "3f". The manifest and update lists are compared with this as text, so case and
// padding matter.
static std::string Digest(const std::string& bytes) {
    unsigned char digest[16];
    REQUIRE(EVP_Digest(bytes.data(), bytes.size(), digest, nullptr, EVP_md5(), nullptr));
    std::string text;
    for (unsigned char byte : digest) text += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
    return text;
}

TEST_CASE("packing: writes the version record as the program reads it") {
    TempFolder folder;
    WriteFileOrThrow(folder / "content/Assets/a.txt", "a");
    WriteFileOrThrow(folder / "content/Assets/b/b.txt", std::string(500, 'b'));
    WriteFileOrThrow(folder / "content/data/Resources/language.csv", "id,textCN");
    WriteFileOrThrow(folder / "content/pack.json", R"({"version": "1.2.3", "packageSize": 400, "channel": "shop",
        "defaultLanguage": 1, "offline": true, "serverUrls": [{"name": "first", "url": "http://localhost:1"}]})");
    ContentPacker packer;
    REQUIRE(packer.Read(folder / "content") == "");
    REQUIRE(packer.WriteData(folder / "data") == "");
    CHECK(Read(folder / "data/Resources/language.csv") == "id,textCN");

    std::string bytes = Read(folder / "data/Resources/version.bytes");
    // The version must not be readable in the stored file. DecodeBuffer then changes the bytes in
    // place, which is why the same string is searched again below.
    CHECK(bytes.find("1.2.3") == bytes.npos);
    REQUIRE(GameDelegate::DecodeBuffer(AsBytes(bytes), 1));
    CHECK(bytes.starts_with("ver0"));
    BinaryUtil record(bytes);
    // Skips five bytes, of which the "ver0" checked above takes four. From here each read moves
    // the position on, so the order and width of the reads below are the record's layout.
    record.Seek(5);
    CHECK(record.ToString() == "1.2.3");
    int packages = record.ToShort();
    CHECK(packages > 1);
    CHECK(record.ToString() == "");
    CHECK(record.ToShort() == 1);
    CHECK(!record.ToBool());
    CHECK(record.ToBool());
    CHECK(!record.ToBool());
    CHECK(record.ToString() == "shop");
    CHECK(record.ToByte() == 1);
    // The address comes before the name, the reverse of their order in pack.json.
    CHECK(record.ToString() == "http://localhost:1");
    CHECK(record.ToString() == "first");
    // The reads must end exactly at the last byte, so a field added to the record without a
    // matching read here fails the test.
    CHECK(static_cast<size_t>(record.GetCur()) == bytes.size());
    auto package = [&](int number) {
        return folder / "data/StreamingAssets/packages/package_" + std::to_string(number) + ".pak";
    };
    // The last package carries the count itself as its number: with a count of 3, package_3.pak
    // exists and package_4.pak does not.
    CHECK(std::filesystem::exists(package(packages)));
    CHECK(!std::filesystem::exists(package(packages + 1)));
}

TEST_CASE("packing: the manifest lists each bundle's digest and dependencies") {
    TempFolder folder;
    // With packageSize 0 the bundles stay separate files, which lets this test open them by name.
    WriteFileOrThrow(folder / "content/pack.json", R"({"packageSize": 0, "bundles": {"faces": ["Assets/Art/Faces"]}})");
    WriteFileOrThrow(folder / "content/Assets/Art/Faces/a.txt", "face");
    WriteFileOrThrow(folder / "content/Assets/Art/hat.txt", "hat");
    WriteFileOrThrow(folder / "content/Assets/Art/.hidden", "");
    // The first reference differs in case from the file on disk, Assets/Art/Faces/a.txt, and must
    // still be resolved. It shows up below as the dependency on faces.
    WriteFileOrThrow(folder / "content/Assets/Hero.asset",
        R"({"a": "asset:assets/art/faces/A.txt", "b": "asset:Assets/Art/hat.txt"})");
    ContentPacker packer;
    REQUIRE(packer.Read(folder / "content") == "");
    REQUIRE(packer.WriteData(folder / "data") == "");
    const std::string packages = folder / "data/StreamingAssets/packages/";
    auto* manifest = As<AssetBundleManifest>(Bundle::Open(packages + "base_pkg")->Load("AssetBundleManifest.asset"));
    REQUIRE(manifest);
    std::string text;
    for (auto& bundle : manifest->bundles) {
        CHECK(bundle.hash == Digest(Read(packages + bundle.name)));
        text += bundle.name + ":";
        for (auto& needed : bundle.dependencies) text += " " + needed;
        text += "\n";
    }
    // A configured bundle keeps its plain name, faces, while the other folders give lowercase
    // paths ending in .pkg. Bundles and dependencies are compared as one string, so their order
    // counts too.
    CHECK(text == "assets.pkg: assets/art.pkg faces\nassets/art.pkg:\nfaces:\n");
    // The one entry is hat.txt: .hidden is left out, and the Faces folder has gone to its own
    // bundle.
    CHECK(Bundle::Open(packages + "assets/art.pkg")->Table().entries.size() == 1);
}

TEST_CASE("packing: an update holds what differs, scripts included") {
    for (bool isPacked : {true, false}) {
        TempFolder folder;
        // One key serves both packs of a round, because an update made with a different key than
        // the shipped game is refused.
        const ModuleKey key;
        auto write = [&](const std::string& path, const std::string& text) {
            WriteFileOrThrow(folder / "content/" + path, text);
        };
        auto pack = [&](const std::string& version, bool isUpdate) {
            // The last piece also closes the JSON object, giving a packageSize of 100 or 0.
            write("pack.json", R"({"version": ")" + version + R"(", "packageSize": )" + (isPacked ? "100}" : "0}"));
            ContentPacker packer;
            packer.key = key;
            REQUIRE(packer.Read(folder / "content") == "");
            // Relative paths must work too.
            const std::string data = std::filesystem::relative(folder / "data");
            REQUIRE((isUpdate ? packer.WriteUpdate(data, folder / "server") : packer.WriteData(data)) == "");
        };
        write("Assets/Same/a.txt", "same");
        write("Assets/Changed/a.txt", "old");
        write("raws/a", "old");
        write("data/StreamingAssets/HotScripts/Same.dll", "same");
        write("data/StreamingAssets/HotScripts/Main.dll", "old");
        // The full pack of 1.0.0 is what the update is measured against. Three files then change,
        // and the two called Same must not be sent.
        pack("1.0.0", false);
        for (auto* path : {"Assets/Changed/a.txt", "raws/a", "data/StreamingAssets/HotScripts/Main.dll"})
            write(path, "new");
        pack("1.0.1", true);

        std::set<std::string> sent, listed;
        const std::string server = folder / "server/", list = Read(server + "updates.json");
        for (auto& entry : std::filesystem::recursive_directory_iterator(server))
            if (entry.is_regular_file() && entry.path().filename() != "updates.json")
                sent.insert(entry.path().lexically_relative(server));
        // Notes the path as listed and compares the list's digest and size with the file really
        // lying in the server folder.
        auto check = [&](const std::string& path, const std::string& md5, int64_t size) {
            listed.insert(path);
            CHECK(md5 == Digest(Read(server + path)));
            CHECK(size == static_cast<int64_t>(Read(server + path).size()));
        };
        if (isPacked) {
            Package::PakUpdateFiles update;
            REQUIRE(FromJson(list, update) == "");
            for (auto& data : update.datas) check(data.remotePath, data.md5, data.size);
            // The changed asset and raw file travel together in one pak, while the script module
            // stays a file of its own.
            CHECK(sent == std::set<std::string>{"HotScripts/Main.dll", "update_1.0.1.pak"});
        } else {
            Package::UpdateFiles update;
            REQUIRE(FromJson(list, update) == "");
            // at(0) is evaluated first, as braces go left to right, so an empty list throws before
            // the unchecked [0] is reached.
            for (auto* items : {&update.datas.at(0).datas, &update.datas[0].rawDatas})
                for (auto& item : *items) check(item.remotePath, item.md5, item.size);
            CHECK(
                sent == std::set<std::string>{"1.0.1/HotScripts/Main.dll", "1.0.1/assets/changed.pkg", "1.0.1/raws/a"});
        }
        // Both directions matter: a file that is not listed would never be fetched, and a listed
        // one that was not written could not be.
        CHECK(listed == sent);
    }
}

// Every player gets the same list and ends with the same packages, whichever release they had before.
TEST_CASE("packing: after each of 20 releases players have the current files, and download little") {
    using Files = std::map<std::string, std::string>;
    TempFolder folder;
    // The fixed seed and the raw generator output, whose values the standard defines, give the
    // same series of changes on every run.
    std::mt19937 random(5);
    Files content; // of raw files
    // Rebuilds the content folder from nothing, so that a file erased from the map is gone from
    // the release too.
    const auto pack = [&](int release, const std::string& data, bool isUpdate) {
        std::filesystem::remove_all(folder / "content");
        // Whole-number division keeps this text the same for five releases: it changes at 5, 10,
        // 15 and 20.
        WriteFileOrThrow(folder / "content/Assets/a.txt", std::to_string(release / 5));
        WriteFileOrThrow(folder / "content/pack.json",
            R"({"packageSize": 9000, "version": "1.0.)" + std::to_string(release) + "\"}");
        for (auto& [name, bytes] : content) WriteFileOrThrow(folder / "content/" + name, bytes);
        ContentPacker packer;
        REQUIRE(packer.Read(folder / "content") == "");
        REQUIRE((isUpdate ? packer.WriteUpdate(data, folder / "server") : packer.WriteData(data)) == "");
    };
    // An entry replaces an earlier one of the same name, so the order of calls decides which
    // package wins.
    const auto addEntries = [](const std::string& path, Files& digests) {
        void* package = GameDelegate::LoadPackage(path);
        REQUIRE(package);
        for (int i = 0; i < GameDelegate::GetPackageEntryCount(package); ++i) {
            void* entry = GameDelegate::GetEntryPackage(package, i);
            digests[GameDelegate::GetEntryPackageFileName(entry)] = GameDelegate::GetEntryPackageMd5(entry);
        }
        // The fresh folder is packed again to the same paths for each release, so no package is
        // left loaded between them.
        GameDelegate::UnloadPackage(path);
    };
    const auto entriesOf = [&](const std::string& data) {
        Files digests;
        for (auto& file : std::filesystem::directory_iterator(data + "/StreamingAssets/packages"))
            addEntries(file.path(), digests);
        return digests;
    };

    for (int i = 0; i < 20; ++i) content["raws/" + std::to_string(i)] = std::string(1000, 'a');
    pack(0, folder / "data", false);
    // The data folder is not packed in full again, so every later update is measured against
    // release 0.
    const Files shipped = entriesOf(folder / "data");

    std::set<std::string> installed;
    int64_t downloaded = 0;
    for (int release = 1; release <= 20; ++release) {
        CAPTURE(release);
        for (int change = 0; change < 3; ++change) { // some add a file, or change one back
            // Names run from 0 to 24 but only 0 to 19 were shipped, so some files are new. One
            // change in five erases; the rest pick a letter from a to d, where a restores the
            // shipped bytes.
            const std::string name = "raws/" + std::to_string(random() % 25);
            if (random() % 5 == 0) content.erase(name);
            else content[name] = std::string(1000, static_cast<char>('a' + random() % 4));
        }
        pack(release, folder / "data", true);
        pack(release, folder / "fresh", false);

        Package::PakUpdateFiles update;
        REQUIRE(FromJson(Read(folder / "server/updates.json"), update) == "");
        // Plays a player's view: the shipped entries, then the listed packages laid over them in
        // list order.
        Files seen = shipped;
        int64_t size = 0;
        std::set<std::string> listed;
        for (auto& package : update.datas) {
            addEntries(folder / "server/" + package.remotePath, seen);
            size += package.size;
            // Counts the cost for a player who takes every release: a package already in the
            // previous list is not fetched again. One that left the list and returns counts anew,
            // since installed is replaced each time.
            if (!installed.contains(package.md5)) downloaded += package.size;
            listed.insert(package.md5);
        }
        installed = listed;
        // At most 25 raw files of 1000 bytes exist, so the whole list must stay below twice the
        // size of the content.
        CHECK(size < 2 * 25'000);

        const Files fresh = entriesOf(folder / "fresh");
        // A name missing from seen is inserted with an empty digest and so fails the comparison.
        for (auto& [name, digest] : fresh) CHECK(seen[name] == digest);
        // A shipped file that was later erased may remain, as it sits in the shipped packages. Any
        // other leftover name is an error.
        for (auto& [name, digest] : seen) CHECK((fresh.contains(name) || shipped.contains(name)));
    }
    CHECK(downloaded < 100'000); // sending all that differs from the shipped game takes three times as much
}

TEST_CASE("packing: bad content is an error that names the file") {
    // Each row adds one file to a folder that already holds Assets/b.txt, and gives a part of the
    // message expected from Read. The B.TXT row depends on that first file for its clash.
    const struct {
        const char *path, *text, *problem;
    } cases[] = {
        {"Assets/a.asset", R"({"face": "asset:Assets/none.png"})", "Assets/a.asset refers to Assets/none.png"},
        {"Assets/a.asset", R"({"self": "asset:Assets/A.asset"})", "in a circle"},
        {"Assets/a.png", "no image", "Assets/a.png: "},
        {"Assets/a.wav", "no sound", "Assets/a.wav: "},
        {"Assets/a.ttf", "no font", "Assets/a.ttf: "},
        {"data/StreamingAssets/HotScripts/Main.dll", "morvane scripts 0.9", "build the scripts again"},
        {"Assets/B.TXT", "", "two files are called Assets/b.txt"},
        {"Assets/a.prefab", "{\"name\": \"a\",\n}", "Assets/a.prefab: line 2"},
        {"Assets/b.txt.json", "", "Assets/b.txt.json: line 1"},
        {"data/Resources/host.json", "[{}", "host.json: line 1"},
        {"pack.json", R"({"packageSize": "big"})", "pack.json: line 1"},
        {"pack.json", R"({"serverUrls": []})", "pack.json: serverUrls"},
        {"pack.json", R"({"bundles": {"any": []}, "verison": "1"})", "unknown key \"verison\""},
        {"pack.json", R"({"serverUrls": [{"url": "a"}, {"uri": "b"}]})", "unknown key \"uri\""},
        {"pack.json", R"({"version": "1..0"})", "pack.json: the version"},
        {"pack.json", R"({"version": "v1"})", "pack.json: the version"},
        {"pack.json", R"({"version": ""})", "pack.json: the version"},
        {"pack.json", R"({"bundles": {"../a": []}})", "not a valid bundle name"},
        {"Assets/Act 1: Dawn/a.txt", "", "Act 1: Dawn/a.txt: the game would refuse"},
        {"raws/a\\b", "", "raws/a\\b: the game would refuse"},
        {"raws/a.download", "", "raws/a.download: the game would refuse"},
        {"data/StreamingAssets/HotScripts/a:b", "", "HotScripts/a:b: the game would refuse"},
    };
    for (auto& test : cases) {
        CAPTURE(test.problem);
        TempFolder folder;
        WriteFileOrThrow(folder / "Assets/b.txt", "b");
        WriteFileOrThrow(folder / test.path, test.text);
        const std::string problem = ContentPacker().Read(folder / "");
        CAPTURE(problem);
        CHECK(problem.find(test.problem) != problem.npos);
    }

    TempFolder folder;
    // The same packer is used for the following checks, so a failed Read must not spoil the next
    // one.
    ContentPacker packer;
    CHECK(packer.Read(folder / "none") != "");
    CHECK(packer.Read(folder / "").starts_with("there is no content in "));
    WriteFileOrThrow(folder / "content/Assets/b.txt", "b");
    CHECK(packer.Read(folder / "content") == "");
    // The target is a regular file, so no folder can be made there.
    CHECK(packer.WriteData(folder / "content/Assets/b.txt").starts_with("cannot write to "));

    WriteFileOrThrow(folder / "scripts/AppMain.cpp", "a source in place of the module");
    packer.scripts = folder / "scripts";
    CHECK(packer.Read(folder / "content").ends_with("AppMain.cpp is not a compiled script module"));

    // The source file has to go first, or it would be reported again in place of the problems
    // below.
    std::filesystem::remove(folder / "scripts/AppMain.cpp");
    WriteFileOrThrow(folder / "scripts/Main.dll", "morvane build 1");
    WriteFileOrThrow(folder / "content/data/StreamingAssets/HotScripts/Old.dll", "morvane scripts 0.9");
    // The outdated module lies in the content while the scripts folder has a current one, so the
    // advice is to delete it. Without a scripts folder, the table above expects the advice to
    // build again.
    CHECK(packer.Read(folder / "content").find("HotScripts/Old.dll has the version 0.9") != std::string::npos);
    CHECK(packer.Read(folder / "content").find(": delete it") != std::string::npos);
    WriteFileOrThrow(folder / "scripts/Ma:in.dll", "morvane build 1");
    // Old.dll is still there, so this also shows that the bad name in the scripts folder is
    // reported first.
    CHECK(packer.Read(folder / "content").starts_with(folder / "scripts/Ma:in.dll: the game would refuse"));
}

TEST_CASE("packing: plain bundles are refused if the host would look for packages") {
    TempFolder folder;
    WriteFileOrThrow(folder / "Assets/b.txt", "b");
    WriteFileOrThrow(folder / "pack.json", R"({"packageSize": 0})");
    // The fields go right after the type's value, so text that is not empty must begin with a
    // comma.
    auto read = [&](const std::string& fields) {
        WriteFileOrThrow(
            folder / "data/Resources/host.json", R"([{"components": [{"type": "FrameworkMain")" + fields + "}]}]");
        return ContentPacker().Read(folder / "");
    };

    CHECK(read("").find("host.json: FrameworkMain needs") != std::string::npos);
    CHECK(read(R"(, "eFileStreamType": 1)") == "");
}

TEST_CASE("packing: an update that the shipped game could not use is refused, with nothing written") {
    TempFolder folder;
    ContentPacker packer;
    const std::string module = folder / "content/data/StreamingAssets/HotScripts/Main.dll",
                      settings = folder / "content/pack.json";
    WriteFileOrThrow(folder / "content/Assets/a.txt", "old");
    WriteFileOrThrow(settings, R"({"version": "1.2"})");
    WriteFileOrThrow(module, "morvane build 1");
    // Makes a new key in place. A second emplace below gives a different one, which is how that
    // subcase stops matching the shipped game.
    packer.key.emplace();
    REQUIRE(packer.Read(folder / "content") == "");
    REQUIRE(packer.WriteData(folder / "data") == "");
    WriteFileOrThrow(folder / "content/Assets/a.txt", "new");

    std::string expected;
    // doctest runs the whole test again for each subcase, so each starts with its own folder and a
    // freshly packed 1.2.
    SUBCASE("another key") {
        packer.key.emplace();
        expected = "modulekey.bytes";
    }
    SUBCASE("an older version") {
        WriteFileOrThrow(settings, R"({"version": "1.1"})");
        expected = "older than the shipped 1.2";
    }
    SUBCASE("another storage type") {
        // The version is raised as well, so that the refusal can only come from the storage type.
        WriteFileOrThrow(settings, R"({"version": "1.3", "packageSize": 0})");
        expected = "packageSize must not be 0";
    }
    SUBCASE("a module for another build") {
        WriteFileOrThrow(module, "morvane build 2");
        expected = "Main.dll was compiled";
    }
    SUBCASE("a wrong data folder") {
        std::filesystem::remove_all(folder / "data");
        expected = "is not a packed game";
    }

    // The content itself is still valid in every subcase; the conflict appears only when
    // WriteUpdate compares it with the shipped data.
    REQUIRE(packer.Read(folder / "content") == "");
    const std::string problem = packer.WriteUpdate(folder / "data", folder / "server");
    CAPTURE(problem);
    CHECK(problem.find(expected) != problem.npos);
    // Not even the folder may exist, so the refusal has to come before the first write.
    CHECK(!std::filesystem::exists(folder / "server"));
}

TEST_CASE("module key: is never created by accident or overwritten") {
    TempFolder folder;
    ModuleKey key, loaded;
    // Loading a missing key must fail without making the file. Had it made one, the Save on the
    // next line would be refused.
    CHECK(loaded.Load(folder / "a.key") != "");
    REQUIRE(key.Save(folder / "a.key") == "");
    CHECK(loaded.Save(folder / "a.key") != "");
    // The refused Save came from another key, so the equal public halves show that the file still
    // holds the first one.
    REQUIRE(loaded.Load(folder / "a.key") == "");
    CHECK(loaded.Public() == key.Public());

    using enum std::filesystem::perms;
    // Masks out the owner's bits: mode 0600 leaves none, while 0640 would leave group_read and
    // fail.
    CHECK((std::filesystem::status(folder / "a.key").permissions() & (group_all | others_all)) == none);
    WriteFileOrThrow(folder / "bad.key", "");
    CHECK(loaded.Load(folder / "bad.key") != "");
}
