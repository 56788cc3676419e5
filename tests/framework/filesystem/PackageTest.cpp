/*
 * Checks how content is found: which bundle a file name resolves to, how versions compare, what a
 * package stream can reach, and when an update replaces what was shipped. The update cases write
 * files, pack them, write again, pack an update, then open the file system and read assets back by
 * name, so the text returned shows which copy won. Packing comes before opening, except where a
 * running game is refreshed. Failures are judged by the log and by what can still be read.
 */
#include "Loader.h"

#include "engine/assets/Resources.h"
#include "engine/base/Json.h"
#include "framework/filesystem/PackageStream.h"

namespace morvane {

TEST_CASE("index: files resolve to their bundles") {
    for (bool isPacked : {true, false}) {
        Loader content;
        content.Write("Assets/Art/Body.mat", "{}");
        content.Write("Assets/Mixed/Moved.txt", "moved");
        content.Write("Assets/Mixed/Left.txt", "left");
        content.Write("Assets/Special/Sub/Deep.txt", "deep");
        content.Start(isPacked);
        const Package& index = *content.files->GetPackages();
        content.files->AddFile("assets/plain", "somewhere", "1", {});
        content.files->AddFile("top", "somewhere", "1", {});
        // An empty bundle means that nothing is found. File names are looked up by folder,
        // whatever their case or slashes, and the file itself need not exist: Any.mat was not
        // written, yet it resolves to the bundle of its folder. Bundle names are taken as they
        // stand, so Assets/Art.pkg finds nothing.
        const struct {
            const char* file;
            bool isBundle;
            const char* bundle;
        } cases[] = {
            {"Assets/Art/Body.mat", false, "assets/art.pkg"},
            {"ASSETS\\art\\Any.mat", false, "assets/art.pkg"},
            {"Assets/Plain/x.txt", false, "assets/plain"},
            {"Assets/Mixed/Left.txt", false, "assets/mixed.pkg"},
            {"Assets/Mixed/Moved.txt", false, "special"},
            {"assets/mixed/moved.txt", false, "assets/mixed.pkg"}, // mapped names are case-sensitive
            {"Assets/Special/Sub/Deep.txt", false, "special"},
            {"Top", false, "top"}, // no folder: the whole name
            {"/Body.mat", false, ""},
            {"Assets/None/Body.mat", false, ""},
            {"", false, ""},
            {"assets/art.pkg", true, "assets/art.pkg"},
            {"Assets/Art.pkg", true, ""},
            {"", true, ""},
        };
        for (auto& test : cases) {
            CAPTURE(test.file);
            auto* found = index.GetAbNameAndPath(test.file, test.isBundle);
            CHECK((found ? found->abName : "") == test.bundle);
        }
        // A mapping applies even if its bundle is missing.
        content.files->MergeMappingAB({{{"Assets/Art/Body.mat", "none"}, {"", "top"}, {"Assets/Art/x", ""}}}, false);
        // There is no fallback to the folder, although assets/art.pkg exists.
        CHECK(!index.GetAbNameAndPath("Assets/Art/Body.mat", false));
        CHECK(index.GetAbNameAndPath("Assets/Art/x", false));
        // Merging leaves the earlier entries in place, so files in the named bundle can still be
        // read.
        CHECK(content.Read("Assets/Mixed/Moved.txt") == "moved");
        CHECK(content.Read("Assets/Special/Sub/Deep.txt") == "deep");
    }
}

TEST_CASE("index: a local mapping replaces the shipped one") {
    Loader content;
    content.Write("Assets/Art/Body.txt", "body");
    content.Write("Assets/Mixed/Moved.txt", "moved");
    content.Pack(false);
    // Written after Pack and before Open, so that the start finds it. It lists odd twice, and the
    // later entry wins.
    WriteFileOrThrow(content.folder / "persistent/localmapping.txt",
        R"({"mapping": [{"file": "odd", "abName": "no"}, {"file": "odd", "abName": "assets/art.pkg"}]})");
    content.Open(false);
    // The shipped entry is gone altogether; the two lists are not merged.
    CHECK(!content.files->GetFileAbName("Assets/Mixed/Moved.txt"));
    REQUIRE(content.files->GetFileAbName("odd"));
    CHECK(*content.files->GetFileAbName("odd") == "assets/art.pkg");
}

TEST_CASE("versions: are compared part by part") {
    // Parts are compared as numbers: 1.9.20 is older than 1.10.0 because 9 is less than 10, though
    // as text it would sort after it. A lacking part counts as zero, so 1.0 equals 1.0.0 and an
    // empty version is older than 0.1.
    const struct {
        const char *older, *newer;
    } cases[] = {
        {"1.0.0", "1.0.1"}, {"1.9.20", "1.10.0"}, {"1.10.0", "2.0.0"}, {"1.0", "1.0.1"}, {"3", "5"}, {"", "0.1"}};
    for (auto& test : cases) {
        CAPTURE(test.newer);
        CHECK(FileSystemUtil::CompareVersion(test.older, test.newer) < 0);
        CHECK(FileSystemUtil::CompareVersion(test.newer, test.older) > 0);
    }
    CHECK(FileSystemUtil::CompareVersion("1.0", "1.0.0") == 0);
    CHECK(FileSystemUtil::ConverVersion("1.2.10") == 1210);
    CHECK(FileSystemUtil::ConverVersion("1.x") == 0);
    CHECK(FileSystemUtil::ConverVersion("") == 0);
}

TEST_CASE("package stream: stays inside its entry") {
    Loader content;
    content.Write("raws/hundred", std::string(90, 'a') + "0123456789");
    content.Write("Assets/a.txt", "");
    content.Start(true);
    PackageStream stream(content.files.get(), "raws/hundred");
    // Each seek starts where the one before left off, so the order of the rows matters. A refused
    // target leaves the position alone: 60 - 61 lies before the entry, and INT64_MAX added to 90
    // must not wrap around. The end itself, 100, is accepted from Begin, but refused as 60 + 40
    // from Current and as 0 from End.
    const struct {
        int64_t offset;
        SeekOrigin origin;
        int64_t position;
    } seeks[] = {
        {40, SeekOrigin::Begin, 40},
        {20, SeekOrigin::Current, 60},
        {40, SeekOrigin::Current, 60},
        {-61, SeekOrigin::Current, 60},
        {0, SeekOrigin::End, 60},
        {-10, SeekOrigin::End, 90},
        {101, SeekOrigin::Begin, 90},
        {-1, SeekOrigin::Begin, 90},
        {INT64_MAX, SeekOrigin::Current, 90},
        {INT64_MIN, SeekOrigin::End, 90},
        {100, SeekOrigin::Begin, 100},
        {90, SeekOrigin::Begin, 90},
    };
    for (auto& test : seeks) {
        CAPTURE(test.offset);
        CHECK(stream.Seek(test.offset, test.origin) == test.position);
    }
    uint8_t piece[32];
    // From offset 90 only ten bytes are left for a buffer of 32. At the end, and for an entry that
    // does not exist, a read gives zero bytes.
    CHECK(stream.Read(piece) == 10);
    CHECK(std::string(piece, piece + 10) == "0123456789");
    CHECK(stream.Read(piece) == 0);
    CHECK(PackageStream(content.files.get(), "raws/none").Read(piece) == 0);
}

TEST_CASE("start: determines the version and the storage type") {
    Loader content;
    // Space around the version is dropped, and a blank file counts as none, which leaves the
    // version passed to Init.
    const struct { const char *file, *version; } cases[] = {{"  1.2.3 \n", "1.2.3"}, {" \n", "1.0.0"}, {"", "1.0.0"}};
    content.files->PreBuild();
    for (auto& test : cases) {
        WriteFileOrThrow(content.folder / "persistent/localversion.txt", test.file);
        content.log.Clear();
        content.files->Init(EFileSystemType::AssetBundle, "1.0.0", 3, false);
        CHECK(content.files->GetVersion() == test.version);
        CHECK(content.files->GetPlublishVersion() == "1.0.0");
        // Init was asked for AssetBundle but settles on another type, and the log must name the
        // one it settled on.
        CHECK(content.files->GetStreamType() == EFileSystemType::EncrptyPak);
        CHECK(content.log.Has("FileSystemType:EncrptyPak"));
    }
    CHECK(std::filesystem::is_directory(content.folder / "persistent/updates"));
}

TEST_CASE("facade: returns defaults without a file system") {
    TempFolder folder;
    // Set by hand, as no Loader runs here. The third folder shows up in none of the paths below:
    // PersistenDataPath is built from the first, as /data plus /../Local/.
    theFolders = {"/data", "/stream", "/mine"};
    CHECK(FileSystemUtil::GetFileSystem() == nullptr);
    CHECK(FileSystemUtil::AssetPath() == "/data");
    CHECK(FileSystemUtil::StreamPath() == "/stream");
    CHECK(FileSystemUtil::StreamRawPath() == "/stream/raws/");
    CHECK(FileSystemUtil::StreamBinaryPath() == "/data/Binarys/");
    CHECK(FileSystemUtil::PersistenDataPath() == "/data/../Local/");
    CHECK(FileSystemUtil::UpdateDataPath() == "");
    CHECK(FileSystemUtil::Version() == "1.0.0");
    CHECK(FileSystemUtil::GetStreamType() == EFileSystemType::AssetData);
    // Callers have to expect null from requests and loads at this stage, while Update must simply
    // return.
    CHECK(FileSystemUtil::ReadFile("a", {}) == nullptr);
    CHECK(FileSystemUtil::LoadAsset("a", false, true, false) == nullptr);
    CHECK(!FileSystemUtil::IsInLoadQueue("a"));
    FileSystemUtil::Update(0.1f, true);
}

// ---- Updates

TEST_CASE("updates: replace shipped content") {
    for (bool isPacked : {true, false}) {
        CAPTURE(isPacked);
        Loader content;
        content.Write("Assets/Same/a.txt", "same");
        content.Write("Assets/Changed/a.txt", "old");
        content.Write("Assets/Changed/b.txt", "second");
        // Pack fixes what counts as shipped. Whatever is written later reaches the game only
        // through PackUpdate, which must therefore follow the writes.
        content.Pack(isPacked);
        content.Write("Assets/Changed/a.txt", "new");
        content.Write("Assets/New/a.txt", "added");
        content.Write("Assets/Mixed/Moved.txt", "moved");
        content.PackUpdate("1.0.1", isPacked);
        content.Open(isPacked);
        content.Join();
        CHECK(content.Read("Assets/Same/a.txt") == "same");
        CHECK(content.Read("Assets/Changed/a.txt") == "new");
        CHECK(content.Read("Assets/New/a.txt") == "added");
        CHECK(content.Read("Assets/Mixed/Moved.txt") == "moved");
        CHECK(content.files->FindEnterData("assets/same.pkg")->bBase);

        // An update while the game runs leaves loaded assets and their dependencies unchanged.
        CHECK(content.Read("Assets/Later/a.txt") == "-");
        // This grab keeps the old bundle open across the update. b.txt lies in the same bundle and
        // so still reads "second" after the refresh, while the new file in a bundle that was not
        // open is found at once.
        Asset* held = FileSystemUtil::LoadAsset("Assets/Changed/a.txt", false, true, false);
        held->Grab();
        content.Write("Assets/Changed/a.txt", "much newer");
        content.Write("Assets/Changed/b.txt", "new, too");
        content.Write("Assets/Later/a.txt", "at last");
        content.PackUpdate("1.0.2", isPacked);
        FileSystemUtil::RefreshLocalUpdate();
        CHECK(content.Read("Assets/Changed/b.txt") == "second");
        CHECK(content.Read("Assets/Later/a.txt") == "at last");
        // With a delay of zero the last use ends immediately, the old bundle closes and the next
        // read opens the new one.
        held->Release(0);
        CHECK(content.Read("Assets/Changed/b.txt") == "new, too");
        CHECK(content.Read("Assets/Changed/a.txt") == "much newer");
        CHECK(!content.log.Has("error"));
    }
}

TEST_CASE("updates: files can leave a named bundle, and come back") {
    for (bool isPacked : {true, false})
        for (std::string bundles : {R"({"special": ["Assets/Other"]})", "{}", Loader::NamedBundles}) {
            CAPTURE(isPacked);
            CAPTURE(bundles);
            Loader content;
            for (std::string file : {"Special/a", "Mixed/Moved", "Other/a"})
                content.Write("Assets/" + file + ".txt", "old");
            content.Pack(isPacked);
            content.Write("Assets/Special/a.txt", "new");
            // Naming no bundles sends each file back to the bundle of its folder, so files that
            // did not change must be found in a new place too. The second update then gives
            // special other files, names nothing again, or restores the shipped names.
            content.PackUpdate("1.0.1", isPacked, "{}");
            content.PackUpdate("1.0.2", isPacked, bundles);

            content.Open(isPacked);
            content.Join();
            CHECK(content.Read("Assets/Special/a.txt") == "new");
            CHECK(content.Read("Assets/Mixed/Moved.txt") == "old");
            CHECK(content.Read("Assets/Other/a.txt") == "old");
        }
}

TEST_CASE("updates: an update for another build is deleted at the start") {
    // The game's build is 1.0.0. If the update's build is known, it decides: 0.9.0 is foreign even
    // with version 1.0.1. If it is unknown, the version decides: 1.0.1 is later than the build and
    // stays, 1.0.0 is not and goes.
    const struct {
        const char *build, *version; // What the update was made for, if that is known, and what it brings.
        bool isInstalled, isForeign;
    } cases[] = {
        {"1.0.0", "1.0.0", true, false},
        {"0.9.0", "1.0.1", true, true},
        {"0.9.0", "1.0.1", false, true},
        {"", "1.0.1", true, false},
        {"", "1.0.0", true, true},
    };
    for (bool isPacked : {true, false})
        for (auto& test : cases) {
            CAPTURE(isPacked);
            CAPTURE(&test - cases);
            Loader content;
            content.Write("Assets/Changed/a.txt", "old");
            content.Pack(isPacked);
            content.Write("Assets/Changed/a.txt", "new");
            content.PackUpdate(test.version, isPacked);
            const std::string player = content.folder / "persistent/", updates = player + "updates/";
            WriteFileOrThrow(player + "localversion.txt", test.version);
            if (*test.build) WriteFileOrThrow(updates + "updates.build", test.build);
            // Without updates.json only the commit file is left, and a foreign update has to go in
            // that state as well.
            if (!test.isInstalled) std::filesystem::rename(updates + "updates.json", updates + "updates.commit");

            content.Open(isPacked);
            content.Join();
            CHECK(content.Read("Assets/Changed/a.txt") == (test.isForeign ? "old" : "new"));
            // The version must fall back together with the content, or the game would claim an
            // update that is gone.
            CHECK(content.files->GetVersion() == (test.isForeign ? "1.0.0" : test.version));
            CHECK(std::filesystem::exists(updates + "updates.json") != test.isForeign);
            CHECK(std::filesystem::exists(updates + "updates.build") != test.isForeign);
        }
}

TEST_CASE("updates: apply in version order and only for this build or later") {
    Loader content;
    content.Write("Assets/A/a.txt", "shipped");
    content.Pack(false);
    std::vector<Package::UpdateData> sets;
    // Not in version order. The list names a different checksum for each set but one path for all,
    // and the disk ends up with the bundle of 0.9.0, so neither of the newer sets matches it.
    for (auto* version : {"1.10.0", "1.2.0", "0.9.0"}) {
        std::string text = std::string("of ") + version;
        std::string bundle = WriteBundle("assets/a.pkg", {{"Assets/A/a.txt", text, ""}});
        // All sets store the bundle under the same name, so only the last one written is on disk.
        WriteFileOrThrow(content.folder / "persistent/updates/assets/a.pkg", bundle);
        auto md5 = GameDelegate::Md5(AsBytes(bundle));
        Package::UpdateData set{0, version, version, {}, {}};
        set.datas.push_back({"", "assets/a.pkg", md5, static_cast<int64_t>(bundle.size()), {}});
        sets.push_back(set);
    }
    WriteFileOrThrow(
        content.folder / "persistent/updates/updates.json", ToJson(Package::UpdateFiles{"1.10.0", sets, {}}));
    content.Open(false);
    content.Join();
    CHECK(content.Read("Assets/A/a.txt") == "shipped"); // the file on disk is that of 0.9.0
    Package::UpdateFiles list{"", sets, {}};
    // Sorted by number; as text, 1.10.0 would come before 1.2.0.
    list.Sort();
    CHECK(list.datas[0].version == "0.9.0");
    CHECK(list.datas[2].version == "1.10.0");
}

TEST_CASE("updates: damaged and hostile ones change nothing") {
    // Each row edits the list as text. The first moves the real checksum to another key so that
    // the JSON stays valid, the second puts a digit in front of the size, and the last drops the
    // opening brace. The others point a package or a bundle outside the updates folder, by a
    // relative or an absolute path.
    const struct {
        const char *from, *to; // a replacement in the update list
        const char* problem;
    } cases[] = {
        {"\"md5\": \"", "\"md5\": \"00000000000000000000000000000000\", \"was\": \"", "not what the list says"},
        {"\"size\": ", "\"size\": 1", "not what the list says"},
        {"update_1.0.1.pak", "../secret.pak", "'../secret.pak'"},
        {"Name\": \"assets/changed.pkg", "Name\": \"../secret.pkg", "'../secret.pkg'"},
        {"update_1.0.1.pak", "/tmp/secret.pak", "'/tmp/secret.pak'"},
        {"Name\": \"assets/changed.pkg", "Name\": \"/tmp/secret.pkg", "'/tmp/secret.pkg'"},
        {"{", "", "update files parse error"},
    };
    for (bool isPacked : {true, false})
        for (auto& test : cases) {
            Loader content;
            content.Write("Assets/Changed/a.txt", "old");
            content.Pack(isPacked);
            content.Write("Assets/Changed/a.txt", "new");
            content.PackUpdate("1.0.1", isPacked);
            const std::string path = content.folder / "persistent/updates/updates.json";
            std::string list = engine::ReadFileOrThrow(path);
            size_t place = list.find(test.from);
            // A text may occur in only one of the two kinds of list. In the other mode its row is
            // skipped and checks nothing.
            if (place == list.npos) continue;
            CAPTURE(isPacked);
            CAPTURE(test.to);
            WriteFileOrThrow(path, list.replace(place, strlen(test.from), test.to));
            content.Open(isPacked);
            content.Join();
            CHECK(content.Read("Assets/Changed/a.txt") == "old");
            CHECK(content.log.Has("error: "));
            CHECK(content.log.Has(test.problem));
        }
}

TEST_CASE("updates: a bad manifest does not block the shipped content") {
    for (bool isRunning : {false, true}) {
        Loader content;
        content.Write("Assets/a.txt", "shipped");
        content.Pack(true);
        if (isRunning) content.Open(true);
        const std::string updates = content.folder / "persistent/updates/", list = WriteBundle("base_pkg", {});
        void* package = GameDelegate::CreateEmptyPackage();
        GameDelegate::SetPackageAbsFilePath(package, updates + "bad.pak");
        GameDelegate::CreatePackageEntry(package, AsBytes(list), "base_pkg", false);
        REQUIRE(GameDelegate::SavePackage(package, true));
        std::string bytes;
        REQUIRE(engine::ReadFile(updates + "bad.pak", bytes));
        // Checksum and size are those of the saved package, so the update is sound as a file and
        // fails only when its manifest, an empty bundle, is read.
        WriteFileOrThrow(updates + "updates.json",
            ToJson(Package::PakUpdateFiles{
                "1.0.1", 0, {{"bad.pak", GameDelegate::Md5(AsBytes(bytes)), static_cast<int64_t>(bytes.size())}}}));
        // In a running game the refresh reports failure and the index in use stays. At the start
        // the shipped content has to be opened instead.
        if (isRunning) CHECK(!content.files->RefreshLocalUpdate(true));
        else content.Open(true);
        content.Join();
        CHECK(content.log.Has("load manifest failed!!"));
        CHECK(content.Read("Assets/a.txt") == "shipped");
    }
}

TEST_CASE("start: a damaged manifest is logged and nothing loads") {
    // In the first row one name that leaves the folder spoils the whole manifest, including the
    // bundle named fine. The second row holds an object of another type, the third no asset at
    // all.
    const struct {
        const char *name, *problem;
        std::vector<AssetFile> assets;
    } cases[] = {
        {"leaves the folder", "lists a bundle '../a'",
            {{"AssetBundleManifest.asset",
                R"({"type": "AssetBundleManifest", "bundles": [{"name": "fine"}, {"name": "../a"}]})", ""}}},
        {"is none", "load manifest failed!!", {{"AssetBundleManifest.asset", R"({"type": "ACsvConfig"})", ""}}},
        {"is missing", "load manifest failed!!", {}},
    };
    for (auto& test : cases) {
        CAPTURE(test.name);
        Loader content;
        content.Write("Assets/a.txt", "a");
        content.Pack(false);
        const std::string base = content.folder / "data/StreamingAssets/packages/base_pkg";
        WriteFileOrThrow(base, WriteBundle("base_pkg", test.assets));
        content.Open(false);
        content.Join();
        CHECK(content.log.Has(test.problem));
        CHECK(content.log.Has("包解析失败!"));
        CHECK(content.Read("Assets/a.txt") == "-");

        // A bad manifest does not replace an existing index.
        content.Pack(false);
        // The same file system recovers, since Pack has just put a good manifest back.
        content.files->InitPackages();
        CHECK(content.Read("Assets/a.txt") == "a");
        WriteFileOrThrow(base, WriteBundle("base_pkg", test.assets));
        // Init must report the failure before it touches the index it has, so that the asset is
        // still found.
        CHECK_FALSE(content.files->GetPackages()->Init(content.files->StreamPackagesPath(), base, "1.0.0"));
        CHECK(content.Read("Assets/a.txt") == "a");
    }
    Loader content;
    WriteFileOrThrow(content.folder / "data/StreamingAssets/packages/package_1.pak", "BPAK and nothing else");
    theResources.replacements["mapping"] = "[nonsense";
    // Set before Open, which has to deal with the broken package file here; the second start goes
    // without packages.
    content.packageCount = 1;
    content.Open(true);
    CHECK(content.log.Has("package is damaged"));
    CHECK(content.log.Has("package[base_pkg]  load failed!!"));
    content.packageCount = 0;
    content.Open(false);
    CHECK(content.log.Has("the mapping of files to bundles can't be read"));
}

}
