// Packed content for two minutes: assets that share bundles, an update while the game runs, and who is open when.
#include "ContentPacker.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "startup/native/FileSystem.h"
#include "startup/native/GameDelegate.h"

#include <cstdio>
#include <filesystem>

using namespace morvane;

// What the prefabs of the content show: a picture and a line of text.
class Banner : public Component {
    TYPE(Banner, Component)
public:
    Ref<Sprite> icon;
    Ref<TextAsset> line;
    Ref<SceneObject> frame;
    FIELDS(icon, line, frame)
};
REGISTER(Banner)

static std::unique_ptr<FileSystem> files(Create<FileSystem>());

// A row of the table: how many assets use each bundle. A dot stands for one that is closed.
static std::string Counts() {
    std::string row;
    for (const char* name : {"common", "assets/art.pkg", "assets/texts.pkg", "assets/heroes.pkg", "assets/shop.pkg"}) {
        AssetBundleInfo* bundle = files->TryGetAssetInfo(name, true);
        std::string count = bundle->assetbundle ? std::to_string(bundle->refCnt) : ".";
        row += std::string(8 - count.size(), ' ') + count;
    }
    return row;
}
static void Say(const std::string& event) {
    std::printf("%4.0f s  %s   %s\n", theClock.time, Counts().c_str(), event.c_str());
}

// Puts a copy of a prefab into the scene for a while.
class Guest : public Tracked {
public:
    explicit Guest(std::string prefab) : prefab(std::move(prefab)) {}

    void Enter() { files->AsyncReadFile(prefab, {this, &Guest::OnLoaded}); }
    void Leave() {
        DestroyLater(copy.Get());
        asset->Release(60); // in case it comes back within a minute
        Say(copy->Name() + " leaves");
    }

private:
    void OnLoaded(AssetOperiaon& request) {
        asset = request.pAsset;
        asset->Grab();
        copy = &request.GetOrigin<SceneObject>()->Clone();
        auto* banner = copy->Get<Banner>();
        const int size = banner->icon->texture->Width();
        Say(copy->Name() + " with a picture of " + std::to_string(size) + " pixels: \"" + banner->line->text + "\"");
    }

    std::string prefab;
    Ref<Asset> asset;
    Ref<SceneObject> copy;
};

static bool Pack(const std::string& content, bool isUpdate) {
    ContentPacker packer;
    std::string problem = packer.Read(content);
    if (problem.empty())
        problem = isUpdate ? packer.WriteUpdate(theFolders.applicationData, files->GetUpdateDataPath())
                           : packer.WriteData(theFolders.applicationData);
    if (!problem.empty()) log::Error(problem);
    else if (!isUpdate) files->Init(EFileSystemType::EncrptyPak, "1.0.0", packer.PackageCount(), false);
    return problem.empty();
}

int main() {
    const std::string folder = ".run/content", content = "examples/content", changed = folder + "/changed";
    std::filesystem::remove_all(folder);
    theFolders = Folders::Of(folder + "/data", folder + "/player");
    files->PreBuild();
    if (!Pack(content, false)) return 1;
    GameDelegate::StartUp(files.get());
    files->TryGetAssetInfo("common", true)->setPermanent(true);

    std::puts("\n  time    common     art   texts  heroes    shop");
    Guest knight("Assets/Heroes/Knight.prefab"), stall("Assets/Shop/Stall.prefab");
    std::string before = Counts();
    for (int second = 0; second <= 120; ++second) {
        switch (second) {
        case 1: knight.Enter(); break;
        case 5: stall.Enter(); break;
        case 10: knight.Leave(); break;
        case 15: stall.Leave(); break;
        case 50: stall.Enter(); break; // it was still there
        case 55: stall.Leave(); break;
        case 80: // as if it had been downloaded
            std::filesystem::copy(content, changed, std::filesystem::copy_options::recursive);
            WriteFile(changed + "/Assets/Texts/Motto.txt", "For the king!");
            WriteFile(changed + "/pack.json", R"({"version": "1.0.1", "bundles": {"common": ["Assets/Common"]}})");
            if (!Pack(changed, true) || !files->RefreshLocalUpdate(true)) return 1;
            Say("an update arrives");
            break;
        }
        for (int frame = 0; frame < 30; ++frame) {
            Engine::Step(1 / 30.0);
            files->Update(1 / 30.0f, true);
            if (before != Counts()) Say("");
            before = Counts();
        }
    }
}
