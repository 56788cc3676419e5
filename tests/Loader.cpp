/*
 * Packs content from a temporary folder and opens it through the real file system. Pack must come
 * before Open, which passes on the package count found there, and Join comes last. PackUpdate
 * writes a newer version to a server folder and copies it to where updates are looked for, without
 * changing the package count.
 */
#include "Loader.h"

namespace morvane {

Loader::Loader() { theFolders = Folders::Of(folder / "data", folder / "persistent"); }

static std::string PackSettingsText(const std::string& version, bool isPacked, const std::string& bundles) {
    return R"({"version": ")" + version + R"(", "packageSize": )" + (isPacked ? "2000" : "0") + R"(, "bundles": )" +
        bundles + "}";
}

void Loader::Pack(bool isPacked) {
    // The settings are written among the content, so they must be there before the packer reads
    // that folder.
    Write("pack.json", PackSettingsText("1.0.0", isPacked, NamedBundles));
    ContentPacker packer;
    packer.isStrict = false;
    REQUIRE(packer.Read(folder / "content") == "");
    REQUIRE(packer.WriteData(folder / "data") == "");
    packageCount = packer.PackageCount();
}

void Loader::PackUpdate(const std::string& version, bool isPacked, const std::string& bundles) {
    Write("pack.json", PackSettingsText(version, isPacked, bundles));
    ContentPacker packer;
    packer.isStrict = false;
    REQUIRE(packer.Read(folder / "content") == "");
    const std::string server = folder / "server", updates = folder / "persistent/updates";
    REQUIRE(packer.WriteUpdate(folder / "data", server) == "");

    // The server keeps bundles in one folder per version; the update folder keeps them side by side.
    using std::filesystem::copy_options;
    std::filesystem::remove_all(updates); // Mapped files must not be overwritten in place.
    std::filesystem::create_directories(updates);
    std::filesystem::copy(server, updates, copy_options::recursive | copy_options::overwrite_existing);
    // The first copy also brings the version folders along. This one puts the new version's
    // bundles beside them, if the server has a folder for it.
    if (std::filesystem::exists(server + "/" + version))
        std::filesystem::copy(
            server + "/" + version, updates, copy_options::recursive | copy_options::overwrite_existing);
}

void Loader::Open(bool isPacked) {
    files->PreBuild();
    files->Init(isPacked ? EFileSystemType::EncrptyPak : EFileSystemType::AssetBundle, "1.0.0", packageCount, false);
    GameDelegate::StartUp(files.get());
}

void Loader::Join() { SmallFramework::Start(*files); }

std::string Loader::Read(const std::string& path) {
    Asset* asset = files->LoadAsset(path, false, true, false);
    auto* text = asset ? asset->GetOrigin<TextAsset>() : nullptr;
    // The text is copied before the asset is released, since the asset may not outlive that.
    std::string result = text ? text->text : "-";
    if (asset) {
        asset->Grab();
        asset->Release(0);
    }
    return result;
}

}
