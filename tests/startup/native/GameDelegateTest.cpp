#include "startup/native/GameDelegate.h"
#include "brindle/Brindle.h"
#include "core/Logger.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "startup/native/FileSystem.h"
#include "startup/native/INativeHost.h"
#include "startup/native/NativeLibrary.h"
#include "TempFolder.h"

#include <cstddef>
#include <doctest/doctest.h>
#include <sstream>

namespace morvane {
IMPORT(Brindle_OnTouchBegin)
IMPORT(Brindle_OnMouseWheel)

namespace {
// Records the library's last callback.
class RecordingHost : public INativeHost {
public:
    std::string asked;

    int CreateObject(const std::string& file, const std::string& name) override {
        Note("create", file, name);
        return 7;
    }
    int CreateModel(int model) override {
        Note("model", model);
        return 0;
    }
    int CreateScene(uint32_t id, const Vector3& position, const Vector3& euler, const Vector3& scale) override {
        Note("scene", id, position, euler, scale);
        return 0;
    }
    void RemoveObject(int guid) override { Note("remove", guid); }
    bool Contains(int guid) override {
        Note("contains", guid);
        return guid == 7;
    }
    void SetTransform(int guid, const Vector3& position, const Vector3& euler, const Vector3& scale) override {
        Note("transform", guid, position, euler, scale);
    }
    void SetPosition(int guid, const Vector3& position) override { Note("position", guid, position); }
    void SetEulerAngle(int guid, const Vector3& euler) override { Note("euler", guid, euler); }
    void SetDirection(int guid, const Vector3& direction, const Vector3& up) override {
        Note("direction", guid, direction, up);
    }
    void SetScale(int guid, const Vector3& scale) override { Note("scale", guid, scale); }
    void SetVisible(int guid, bool isVisible) override { Note("visible", guid, isVisible); }
    void PlayAnimation(int guid, int animation, float duration, float offset, int layer) override {
        Note("play", guid, animation, duration, offset, layer);
    }
    void PauseAnimation(int guid, bool isPaused) override { Note("pause", guid, isPaused); }
    void SpeedAnimation(int guid, float speed) override { Note("speed", guid, speed); }
    bool GetKeyDown(int key) override {
        Note("down", key);
        return true;
    }
    bool GetKeyUp(int key) override {
        Note("up", key);
        return false;
    }

private:
    static std::ostream& Write(std::ostream& out, const Vector3& v) { return out << v.x << "," << v.y << "," << v.z; }
    template<class T> static std::ostream& Write(std::ostream& out, const T& value) { return out << value; }
    template<class... Args> void Note(const char* what, const Args&... args) {
        std::ostringstream out;
        out << what;
        (Write(out << " ", args), ...);
        asked = out.str();
    }
};

struct Fixture {
    explicit Fixture(EFileSystemType type = EFileSystemType::EncrptyPak) {
        theFolders = {folder / "data", folder / "streaming", folder / "persistent"};
        files.PreBuild();
        files.Init(type, "1.0.0", 0, false);
        GameDelegate::StartUp(&files); // There is no content to open.
        log.Clear();
    }
    TempFolder folder;
    std::unique_ptr<FileSystem> owner{Create<FileSystem>()};
    FileSystem& files = *owner;
    log::Capture log;
};

std::string Read(const std::string& name, bool isComplete = true) {
    auto bytes = GameDelegate::ReadFile(name, isComplete);
    return {bytes.begin(), bytes.end()};
}
}

TEST_CASE("native library: the callback table has its fixed layout") {
    const struct {
        const char* name;
        size_t offset;
    } places[] = {
#define PLACE(name) {#name, offsetof(sInvBridgeInterface, name)}
        PLACE(logFunc), PLACE(changeState), PLACE(createScene), PLACE(removeScene), PLACE(createObjectByModel),
        PLACE(createObject), PLACE(removeObject), PLACE(setTransform), PLACE(setPosition), PLACE(setEulerAngle),
        PLACE(setDirection), PLACE(setDirectionUp), PLACE(setScale), PLACE(playAnimation), PLACE(pauseAnimation),
        PLACE(speedAnimation), PLACE(setVisible), PLACE(checkGuid), PLACE(getKeyDown), PLACE(getKeyUp),
        PLACE(visualizer)
#undef PLACE
    };
    size_t expected = 8;
    for (auto& place : places) {
        CAPTURE(place.name);
        CHECK(place.offset == expected);
        expected += 8;
    }
    CHECK(offsetof(sTargetAnimation, animation) == 12);
    CHECK(offsetof(sCreateObject, name) == 128);
}

TEST_CASE("native library: commands drive every callback") {
    Fixture fixture;
    RecordingHost host;
    GameDelegate::SetHost(host);
    const struct {
        const char* command;
        const char* asked;
        const char* logged = "";
    } cases[] = {
        {"createObject art/hero.json The Hero", "create art/hero.json The Hero", "createObject: 7"},
        {"createObjectByModel 3", "model 3", "createObjectByModel: 0"},
        {"createScene 4 1 2 3 0 0.70710678 0 0.70710678 1 1 1", "scene 4 1,2,3 0,90,0 1,1,1", "createScene: 0"},
        {"removeScene 4", "remove 4"},
        {"setTransform 7 1 2 3 4 5 6 7 8 9", "transform 7 1,2,3 4,5,6 7,8,9"},
        {"setPosition 7 1.5 2 3", "position 7 1.5,2,3"},
        {"setEulerAngle 7 0 90 0", "euler 7 0,90,0"},
        {"setDirection 7 1 0 0", "direction 7 1,0,0 0,1,0"},
        {"setDirectionUp 7 1 0 0 0 0 1", "direction 7 1,0,0 0,0,1"},
        {"setScale 7 2 2 2", "scale 7 2,2,2"},
        {"playAnimation 7 0.25 0.5 -12 1", "play 7 -12 0.25 0.5 1"},
        {"playAnimation 0 0 0 1 0", "play 0 1 0 0 0"},
        {"pauseAnimation 7 1", "pause 7 1"},
        {"speedAnimation 7 1.5", "speed 7 1.5"},
        {"setVisible 7 0", "visible 7 0"},
        {"checkGuid 7", "contains 7", "checkGuid: 1"},
        {"checkGuid 8", "contains 8", "checkGuid: 0"},
        {"getKeyDown 32", "down 32", "getKeyDown: 1"},
        {"getKeyUp 32", "up 32", "getKeyUp: 0"},
        {"removeObject 7", "remove 7"},
        {"changeState 1 2", ""},
        {"logFunc 1 hello there", "", "hello there\n"},
        {"logFunc 2 hello", "", "warning: hello"},
        {"logFunc 3 hello", "", "warning: hello"},
        {"logFunc 4 hello", "", "error: hello"},
        // Id 0 is ignored.
        {"removeObject 0", ""},
        {"setPosition 0 1 2 3", ""},
        {"checkGuid 0", "", "checkGuid: 0"},
        // Malformed commands.
        {"", "", "error: unknown command"},
        {"fly 1", "", "error: unknown command: fly"},
        {"setPosition 7 1 2", "", "error: wrong arguments: setPosition 7 1 2"},
        {"setPosition 7 1 2 3 4", "", "error: wrong arguments"},
        {"setVisible 7 0.5", "", "error: wrong arguments"},
        {"changeState 256 0", "", "error: wrong arguments"},
    };
    for (auto& test : cases) {
        CAPTURE(test.command);
        host.asked.clear();
        fixture.log.Clear();
        GameDelegate::PorcessCmd(test.command);
        CHECK(host.asked == test.asked);
        CHECK(fixture.log.Text().starts_with(test.logged));
        CHECK(fixture.log.Text().empty() == (*test.logged == 0));
    }
    fixture.log.Clear();
    GameDelegate::PorcessCmd("createObject " + std::string(128, 'x'));
    CHECK(fixture.log.Has("error: wrong arguments"));
    Logger::getInstance().SetFlag(static_cast<uint32_t>(ELogType::Error)); // Also filters the library's log.
    fixture.log.Clear();
    GameDelegate::PorcessCmd("logFunc 1 hello");
    CHECK(fixture.log.Text() == "");
    Logger::getInstance().SetFlag(15);
    GameDelegate::OnStatus(EAppStatus::Focus);
    Brindle_OnTouchBegin(1, 10, 20);
    Brindle_OnMouseWheel(0.5);
    GameDelegate::PorcessCmd("state");
    CHECK(fixture.log.Has("state: status 3, touch 1 at 10 20, wheel 0.5"));
}

TEST_CASE("native library: the ciphers work before start-up") {
    GameDelegate::PorcessCmd("logFunc 1 unheard");
    GameDelegate::StartUp(nullptr);
    uint8_t bytes[] = {1, 2, 3};
    CHECK(GameDelegate::EncryptBuffer(bytes, 1));
    CHECK(GameDelegate::DecodeBuffer(bytes, 1));
    CHECK(bytes[2] == 3);
}

TEST_CASE("native library: a missing library is looked up again by the next call") {
    NativeLibrary::SetPath("/nowhere/libBrindle.so");
    CHECK_THROWS_WITH_AS(GameDelegate::Md5({}), doctest::Contains("/nowhere/libBrindle.so"), std::runtime_error);
    NativeLibrary::SetPath(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "libBrindle.so");
    CHECK(GameDelegate::Md5({}) != "");
    CHECK_THROWS_AS(NativeLibrary::Find("Brindle_NoSuchFunction"), std::runtime_error);
}

TEST_CASE("files: names resolve within their folders") {
    Fixture fixture;
    TempFolder& folder = fixture.folder;
    for (const char* name : {"streaming/a", "streaming/sub/b", "persistent/a", "data/c", "secret"})
        engine::WriteFileOrThrow(folder / name, name);
    const struct {
        std::string name;
        bool isComplete;
        const char* content;
    } cases[] = {
        {"a", true, "streaming/a"},
        {"sub/b", true, "streaming/sub/b"},
        {folder / "secret", true, "secret"},
        {folder / "data/../secret", true, "secret"}, // Absolute paths may contain "..".
        {"../secret", true, ""},
        {"sub/../../secret", true, ""},
        {"c", true, ""},
        {"sub", true, ""},
        {"", true, ""},
        {"a", false, "persistent/a"},
        {"sub/b", false, "streaming/sub/b"},
        {"c", false, "data/c"},
        {"../secret", false, ""},
        {folder / "secret", false, ""},
    };
    for (auto& test : cases) {
        CAPTURE(test.name);
        CAPTURE(test.isComplete);
        CHECK(Read(test.name, test.isComplete) == test.content);
        CHECK(GameDelegate::FileExist(test.name, test.isComplete) == (*test.content != 0));
    }
    uint8_t piece[4];
    CHECK(GameDelegate::ReadBuffer("a", piece, 9, true) == 2); // "streaming/a" has two bytes left
    CHECK(GameDelegate::ReadBuffer("a", piece, 11, true) == 0);
    CHECK(GameDelegate::ReadBuffer("a", piece, -1, true) < 0);
    CHECK(GameDelegate::ReadBufferFile(piece, "a", true) == 4);
    CHECK(GameDelegate::ReadBufferFile(piece, "missing", true) < 0);
    CHECK(!GameDelegate::LoadPackage("../secret"));
}

TEST_CASE("files: a file kept open is reopened after it is replaced") {
    Fixture fixture;
    GameDelegate::EnableCatchHandle(true, 2);
    for (int round = 0; round < 3; ++round)
        for (const char* name : {"a", "b", "c", "a"}) {
            std::string content = name + std::to_string(round);
            engine::WriteFileOrThrow(fixture.folder / "streaming/" + name, content);
            CHECK(Read(name) == content);
        }
    std::filesystem::remove(fixture.folder / "streaming/a");
    CHECK(Read("a") == "");
}

TEST_CASE("file system: each storage type has its folders") {
    TempFolder folder;
    const struct {
        EFileSystemType type;
        const char *raws, *binaries;
    } cases[] = {
        {EFileSystemType::AssetBundle, "packages/raws/", "packages/raws/Binarys/"},
        {EFileSystemType::EncrptyPak, "raws/", "raws/Binarys/"},
    };
    for (auto& test : cases) {
        theFolders = {folder / "d", folder / "s", folder / "p"};
        std::unique_ptr<FileSystem> owner(Create<FileSystem>());
        FileSystem& files = *owner;
        files.PreBuild();
        files.Init(test.type, "1.0.0", 0, false);
        CHECK(files.StreamPackagesPath() ==
            (test.type == EFileSystemType::AssetBundle ? folder / "s/packages/" : "packages/"));
        CHECK(files.GetStreamRawPath() == test.raws);
        CHECK(files.GetStreamBinaryPath() == test.binaries);
        CHECK(files.GetPersistenDataPath() == folder / "p/");
        CHECK(files.GetLocalUpdateFile() == folder / "p/updates/updates.json");
        CHECK(files.GetLocalVersionFile() == folder / "p/localversion.txt");
        CHECK(files.GetSreamReadBufferSize() == 32768);
    }
}

TEST_CASE("file system: packages are read only with packed storage") {
    for (auto type : {EFileSystemType::EncrptyPak, EFileSystemType::AssetBundle}) {
        Fixture fixture(type);
        void* package = GameDelegate::CreateEmptyPackage();
        GameDelegate::SetPackageAbsFilePath(package, fixture.folder / "streaming/packages/package_1.pak");
        const uint8_t content[] = {'x'};
        GameDelegate::CreatePackageEntry(package, content, "mapping.txt", true);
        REQUIRE(GameDelegate::SavePackage(package, true));
        fixture.files.DeleteAllPackages();
        CHECK(fixture.files.LoadPackage("packages/package_1.pak"));
        CHECK((fixture.files.ReadFile("mapping.txt", true).size() == 1) == (type == EFileSystemType::EncrptyPak));
    }
}

}
