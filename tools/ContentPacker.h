#pragma once

#include "engine/assets/AssetBundleManifest.h"
#include "framework/filesystem/Package.h"
#include "ModuleKey.h"

#include <map>
#include <optional>

namespace morvane {

// The contents of a content folder's `pack.json`: how to pack it, and the values of the game's version record.
struct PackSettings {
    struct Server {
        std::string name, url;
        FIELDS(name, url)
    };
    std::string version = "1.0.0";
    int64_t packageSize = 64 << 20; // The approximate size of a package in bytes; 0 writes plain bundles.
    bool encipher = true;           // Whether package entries are enciphered.
    // Maps bundle names to the files and folders they contain. Other files are bundled by folder: those directly in
    // Assets/Heroes go into assets/heroes.pkg.
    std::map<std::string, std::vector<std::string>> bundles;

    std::string assetbundleEncryptKey, channel;
    int16_t defaultLanguage = -1; // -1 uses the device's language.
    bool sceneStreamAB = false, offline = false, popPrivacy = false;
    std::vector<Server> serverUrls = {{}}; // The game refuses a version record without a server entry.
    FIELDS(version, packageSize, encipher, bundles, assetbundleEncryptKey, channel, defaultLanguage, sceneStreamAB,
        offline, popPrivacy, serverUrls)
};

// Turns a folder of authored content into the files that the game loads. docs/content.md describes the folder.
//
//     ContentPacker packer;
//     std::string problem = packer.Read("game");
//     if (problem.empty()) problem = packer.WriteData(theFolders.applicationData);
//
// Each operation returns an error message, or an empty string on success. Everything is checked before anything is
// written.
class ContentPacker {
public:
    std::optional<ModuleKey> key; // Signs updated script modules; the game refuses unsigned ones.
    std::string scripts;          // A folder with script modules that join those in data/StreamingAssets/HotScripts.
    bool isStrict = true; // Rejects broken JSON and a folder without assets. Tests of the loaders turn this off.

    [[nodiscard]] std::string Read(const std::string& contentFolder);
    // Writes a game's data folder: its packages or bundles, and its version record.
    [[nodiscard]] std::string WriteData(const std::string& dataFolder);
    int PackageCount() const { return packageCount; } // Valid after WriteData; 0 for plain bundles.
    bool CanStart() const; // Whether the game is offline or has a server. Otherwise it stops at "Check your network".
    // Writes a server folder that updates the game in `dataFolder` to this content: the update list and the changed
    // files.
    [[nodiscard]] std::string WriteUpdate(const std::string& dataFolder, const std::string& serverFolder);

private:
    using Files = std::map<std::string, std::string>; // Contents or digests, by path.

    std::string LoadChecked(const std::string& path) const;
    void ReadModules();
    std::string SourceOf(const std::string& module) const;
    void ReadAssets();
    void ReadRaw(std::string path);
    std::string BundleOf(const std::string& path);
    std::vector<Package::PakUpdateFiles::PakData> KeptPackages(
        const std::string& server, const std::string& newPackage, const Files& current, Files& known) const;
    Package::PakUpdateFiles UpdatePackages(
        const std::string& dataFolder, const std::string& server, const Files& modules);
    Package::UpdateFiles UpdateBundles(const std::string& dataFolder, const std::string& server, const Files& modules);
    AbMapping UpdatedMapping(const std::string& dataFolder) const;
    void CheckShippedGame(const std::string& dataFolder) const;
    Files ChangedModules(const std::string& dataFolder) const; // Signed, and named as in the update folder.
    bool IsPacked() const { return settings.packageSize > 0; }

    std::string folder; // The content folder.
    PackSettings settings;
    Files files;     // Package entries: bundles, base_pkg, mapping.txt, raws/...
    Files dataFiles; // The files under data/.
    std::vector<AssetBundleManifest::Entry> manifest;
    int packageCount = 0;
    AbMapping mapping; // The files that `pack.json` assigns to a bundle.
};

}
