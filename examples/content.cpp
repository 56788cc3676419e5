// Packed content: assets share bundles, and an update arrives while the game runs. Prints which bundles are open.
#include "Common.h"
#include "ContentPacker.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "SmallGame.h"

#include <cstdio>
#include <filesystem>

using namespace morvane;

// The component of the example's prefabs: refers to a sprite and a text asset in other bundles.
class Banner : public Component {
    TYPE(Banner, Component)
public:
    Ref<Sprite> icon;
    Ref<TextAsset> line;
    Ref<SceneObject> frame;
    FIELDS(icon, line, frame)
};
REGISTER(Banner)

static std::string news; // what happened in the current second

static void Note(const std::string& event) { news += (news.empty() ? "" : "; ") + event; }

// Returns a row of the table: how many assets use each bundle, or a dot if it is closed.
static std::string Counts(AFileSystem& files) {
    std::string row;
    for (const char* name : {"common", "assets/art.pkg", "assets/texts.pkg", "assets/heroes.pkg", "assets/shop.pkg"}) {
        AssetBundleInfo* bundle = files.TryGetAssetInfo(name, true);
        std::string count = bundle->assetbundle ? std::to_string(bundle->refCnt) : ".";
        row += std::string(8 - count.size(), ' ') + count;
    }
    return row;
}

// Loads a prefab and keeps a clone of it in the scene for a while.
class Guest : public Tracked {
public:
    explicit Guest(std::string prefab) : prefab(std::move(prefab)) {}

    void Enter() { FileSystemUtil::AsyncReadFile(prefab, {this, &Guest::OnLoaded}); }
    void Leave() {
        Note(copy->Name() + " leaves");
        DestroyLater(copy.Get());
        asset->Release(60); // stays cached for a minute, in case it is needed again
    }

private:
    void OnLoaded(AssetOperiaon& request) {
        asset = request.pAsset;
        asset->Grab(); // keeps the asset and its bundles loaded
        copy = &request.GetOrigin<SceneObject>()->Clone();

        auto* banner = copy->Get<Banner>();
        std::string line = banner->line->text.substr(0, banner->line->text.find('\n'));
        Note(copy->Name() + " comes, with an icon of " + std::to_string(banner->icon->texture->Width()) +
            " pixels: \"" + line + "\"");
    }

    std::string prefab;
    Ref<Asset> asset;
    Ref<SceneObject> copy;
};

// Packs a changed text into the update folder, as a download would leave it, and applies it.
static bool Update(AFileSystem& files, const std::string& content, const std::string& changed) {
    std::filesystem::copy(content, changed, std::filesystem::copy_options::recursive);
    WriteFileOrThrow(changed + "/Assets/Shop/Offer.txt", "Half the price, today only");
    WriteFileOrThrow(changed + "/pack.json", R"({"version": "1.0.1", "bundles": {"common": ["Assets/Common"]}})");
    Note("an update brings a new offer");

    ContentPacker packer;
    std::string problem = packer.Read(changed);
    if (problem.empty()) problem = packer.WriteUpdate(theFolders.applicationData, files.GetUpdateDataPath());
    if (!problem.empty()) log::Error(problem);
    return problem.empty() && files.RefreshLocalUpdate(true);
}

int main() {
    LogOnlyProblems();

    // Pack and open the content. A permanent bundle never closes.
    const std::string folder = ".run/content", content = "examples/content";
    std::filesystem::remove_all(folder);
    SmallGame game(folder, content);
    AFileSystem& files = *game.files;
    files.TryGetAssetInfo("common", true)->setPermanent(true);

    std::puts("  time  common     art   texts  heroes    shop");
    Guest knight("Assets/Heroes/Knight.prefab"), stall("Assets/Shop/Stall.prefab");
    std::string before;
    for (int second = 0; second <= 120; ++second) {
        switch (second) {
        case 1: knight.Enter(); break;
        case 10: knight.Leave(); break;
        case 20:
            if (!Update(files, content, folder + "/changed")) return 1;
            break;
        case 25: stall.Enter(); break;
        case 30: stall.Leave(); break;
        case 50: stall.Enter(); break; // still cached
        case 55: stall.Leave(); break;
        }
        game.Run(30);

        const std::string counts = Counts(files);
        if (counts != before || !news.empty()) std::printf("%4d s%s   %s\n", second, counts.c_str(), news.c_str());
        before = counts;
        news.clear();
    }
}
