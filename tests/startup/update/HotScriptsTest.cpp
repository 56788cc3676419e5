/*
 * Checks which script modules the game opens and calls, by running `HotScriptsModule` on files in
 * a temporary game folder. The fixture reads the built test library as bytes, and the cases derive
 * shipped, updated, signed and spoiled variants by overwriting text inside them. `Ship` and
 * `Update` put such variants in place, then `Run` opens the files, wakes the module and starts it.
 * The library logs one text when it is opened and another when its entry point is called, so the
 * captured log tells which variant ran.
 */
#include "startup/update/HotScriptsModule.h"

#include "engine/assets/Resources.h"
#include "engine/base/Json.h"
#include "Loader.h"
#include "ModuleKey.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {
// Overwrites `to.size()` characters from the match on, whatever the length of `from`. Nothing else
// in a library moves that way: "scripts are called" and "the shipped one   " both take 18
// characters. A missing `from` ends the test, so an unchanged module is not passed on.
std::string Replaced(std::string text, const std::string& from, const std::string& to) {
    size_t at = text.find(from);
    REQUIRE(at != text.npos);
    return text.replace(at, to.size(), to);
}

struct Scripts : Loader {
    Scripts() {
        Write("Assets/a.txt", "a");
        Pack(true);

        const auto program = std::filesystem::read_symlink("/proc/self/exe");
        REQUIRE(engine::ReadFile(program.parent_path() / "TestScripts.dll", module));
        theResources.replacements["modulekey"] = key.Public();
        theResources.replacements["hotdlls"] = R"({"aotDlls": [], "hotDlls": ["MainScripts.dll"]})";
    }
    void Ship(const std::string& name, const std::string& bytes) {
        WriteFileOrThrow(folder / "data/StreamingAssets/HotScripts/" + name, bytes);
    }
    // Installs an update that consists of one script file.
    void Update(const std::string& bytes, const std::string& file = "MainScripts.dll") {
        const std::string name = "HotScripts/" + file;
        WriteFileOrThrow(folder / "persistent/updates/" + name, bytes);
        // The digest fits the bytes just written, so the list accepts the file and its signature
        // and contents decide. The size 0 does not get in the way.
        List({{name, GameDelegate::Md5(AsBytes(bytes)), 0}});
    }
    void List(const std::vector<Package::PakUpdateFiles::PakData>& datas) {
        WriteFileOrThrow(
            folder / "persistent/updates/updates.json", ToJson(Package::PakUpdateFiles{"1.0.1", 0, datas}));
    }
    // The file system has to be opened first, because `Awake` works on it. The log is cleared
    // after that, so that the checks see this run and not an earlier one.
    bool Run() {
        Open(true);
        log.Clear();
        scripts.Awake(*files);
        return scripts.Start();
    }

    HotScriptsModule scripts;
    std::string module;
    ModuleKey key;
};
}

TEST_CASE("scripts: an updated module runs only if it is signed and fits the build") {
    Scripts scripts;
    const std::string good = scripts.module, shipped = Replaced(good, "scripts are called", "the shipped one   ");
    const std::string noClass = Replaced(good, "Morvane.AppMain", "Morvane.AppNone");
    // The build mark alone: the 14 characters of its heading and the 64 that follow. Signed, it
    // has the right key and build and still is no library.
    const std::string mark = good.substr(good.find("morvane build "), 14 + 64);
    // `to` is one character longer than `from` here, so the first character after the heading is
    // overwritten and the mark no longer fits this build.
    const std::string foreign = Replaced(good, "morvane build ", "morvane build -");
    const struct {
        const char* name;
        std::string shipped, updated;
        const char* said; // Logged by the entry point, or as the reason why it was not called.
        // Whether the library itself loads. It does in the last two cases, where the class or its
        // method cannot be found. The last one gives the expected name to the other class, which
        // has no method `Main`.
        bool isOpened = true;
    } cases[] = {
        {"the shipped one", shipped, "", "the shipped one"},
        {"the updated one", shipped, scripts.key.Signed(good), "scripts are called"},
        {"an update without signature", shipped, good, "the shipped one"},
        {"signed with another key", shipped, ModuleKey().Signed(good), "the shipped one"},
        {"changed after it was signed", shipped, Replaced(scripts.key.Signed(good), "opened", "OPENED"),
            "the shipped one"},
        {"an update for another build", shipped, scripts.key.Signed(foreign), "the shipped one"},
        {"half an update", shipped, scripts.key.Signed(good).substr(0, good.size() / 2), "the shipped one"},
        {"no module at all", shipped, scripts.key.Signed(mark), "the shipped one"},
        {"another build", foreign, "", "unfind AppMain class type Assembly!", false},
        {"none", "", "", "unfind AppMain class type Assembly!", false},
        {"no class", noClass, "", "unfind AppMain class type!"},
        {"no method", Replaced(noClass, "Morvane.AppMore", "Morvane.AppMain"), "", "unfind app main method!"},
    };
    for (auto& test : cases) {
        CAPTURE(test.name);
        scripts.Ship("MainScripts.dll", test.shipped);
        // A case with an empty `updated` installs nothing, so the update of the previous case has
        // to go.
        std::filesystem::remove_all(scripts.folder / "persistent");
        if (!test.updated.empty()) scripts.Update(test.updated);
        scripts.Run();
        CHECK(scripts.log.Has(test.said));
        CHECK(scripts.log.Has("MainScripts.dll load ok!") == test.isOpened);
    }
}

TEST_CASE("scripts: a signed module does not run unless the list in force names it with its digest") {
    Scripts scripts;
    const std::string path = scripts.folder / "persistent/updates/HotScripts/MainScripts.dll";
    scripts.Ship("MainScripts.dll", Replaced(scripts.module, "scripts are called", "the shipped one   "));
    scripts.Update(scripts.key.Signed(scripts.module));
    scripts.Run();
    CHECK(scripts.log.Has("scripts are called"));
    CHECK(scripts.scripts.GetHotAssembly("MainScripts.dll") == path);

    // The file stays on disk with its valid signature; what is gone is its entry in the list.
    SUBCASE("withdrawn") { scripts.List({}); }
    SUBCASE("replaced by an older signed module") {
        const auto time = std::filesystem::last_write_time(path);
        WriteFileOrThrow(
            path, scripts.key.Signed(Replaced(scripts.module, "scripts are called", "an older module   ")));
        std::filesystem::last_write_time(path, time); // Same size and time: only the digest gives it away.
    }
    scripts.Run();
    CHECK(scripts.log.Has("the shipped one"));
}

TEST_CASE("scripts: a package entry cannot pose as a shipped module") {
    Scripts scripts;
    scripts.Open(true);
    const std::string file = scripts.folder / "data/StreamingAssets/HotScripts/MainScripts.dll";
    const std::string pak = scripts.folder / "player/updates/content.pak";
    std::filesystem::create_directories(scripts.folder / "player/updates");
    void* package = GameDelegate::CreateEmptyPackage();
    GameDelegate::SetPackageAbsFilePath(package, pak);
    // The entry carries the absolute path of a shipped module while no such file is on disk yet.
    GameDelegate::CreatePackageEntry(package, AsBytes(scripts.module), file, false);
    REQUIRE(GameDelegate::SavePackage(package, true));
    REQUIRE(GameDelegate::LoadPackage(pak));
    REQUIRE(GameDelegate::FileExist(file, true));
    scripts.scripts.Awake(*scripts.files);
    // The library logs this as soon as it is loaded, so the missing text shows that the entry was
    // not opened at all.
    CHECK(!scripts.log.Has("scripts are opened"));
    scripts.Ship("MainScripts.dll", Replaced(scripts.module, "scripts are called", "the shipped one   "));
    scripts.scripts.Awake(*scripts.files);
    scripts.scripts.Start();
    CHECK(scripts.log.Has("the shipped one"));
}

TEST_CASE("scripts: every listed module is loaded or reported") {
    Scripts scripts;
    scripts.Ship("First.dll", scripts.module);
    scripts.Ship("Types.json", R"({"types": ["SceneObject", "FileSystem"]})");
    scripts.Ship("More.json", R"({"types": ["SceneObject", "NoSuchClass"]})");
    scripts.Ship("Broken.json", "{");
    theResources.replacements["hotdlls"] = R"({"aotDlls": ["None.json", "Types.json", "More.json", "Broken.json"],
        "hotDlls": ["None.dll", "../First.dll", "First.dll"], "diffDlls": []})";
    CHECK(scripts.Run());
    // Compares the whole log, so the order counts as well: type lists first, then modules. An
    // unknown class gives MISSING_TYPE and broken JSON gives BAD_IMAGE, and neither stops the
    // rest.
    CHECK(scripts.log.Text() ==
        "Types.json AOT Meta OK\nMore.json AOT Meta MISSING_TYPE\nBroken.json AOT Meta BAD_IMAGE\n"
        "error: None.dll load failed!\nerror: ../First.dll load failed!\n"
        "scripts are opened\nFirst.dll load ok!\n"
        "warning: data/Resources/hotdlls.json does not list MainScripts.dll, which starts the game\n"
        "error: unfind AppMain class type Assembly!\n");

    // The signed update takes the place of the shipped More.json and lacks the unknown class, so
    // MISSING_TYPE becomes OK.
    scripts.Update(scripts.key.Signed(R"({"types": ["SceneObject"]})"), "More.json");
    scripts.Run();
    CHECK(scripts.log.Has("More.json AOT Meta OK"));

    theResources.replacements["hotdlls"] = "[1]";
    CHECK(scripts.Run());
    CHECK(scripts.log.Has("warning: hotdlls: "));
}
