#pragma once

#include "engine/assets/AssetBundleManifest.h"
#include "framework/filesystem/Package.h"
#include "ModuleKey.h"

#include <map>
#include <optional>

namespace morvane {

// How content is packed, and what the version record of the program says: `pack.json` in the folder of the content.
struct PackSettings {
    struct Server {
        std::string name, url;
        FIELDS(name, url)
    };
    std::string version = "1.0.0";
    int64_t packageSize = 64 << 20; // bytes, about; 0 leaves the bundles as plain files
    bool encipher = true;           // the contents of packages
    // Bundles by name, with the files and folders that go there. All others go by their folder: what lies directly in
    // Assets/Heroes becomes assets/heroes.pkg.
    std::map<std::string, std::vector<std::string>> bundles;

    std::string assetbundleEncryptKey, channel;
    int16_t defaultLanguage = -1; // none
    bool sceneStreamAB = false, offline = false, popPrivacy = false;
    std::vector<Server> serverUrls = {{}}; // at least one, or the program refuses the record
    FIELDS(version, packageSize, encipher, bundles, assetbundleEncryptKey, channel, defaultLanguage, sceneStreamAB,
        offline, popPrivacy, serverUrls)
};

// Turns a folder of authored content into what the game reads. In it lie
//     Assets/    what the game asks for by path, in the forms of AssetKinds.cpp. Assets/Face.png.json has the settings
//                of Assets/Face.png. Other assets are referred to as "asset:Assets/Face.png".
//     raws/      files that are read as they are
//     data/      files for the program's own data folder, as they stand; updates bring the scripts among them,
//                data/StreamingAssets/HotScripts/
//     pack.json  PackSettings
//
//     ContentPacker packer;
//     std::string problem = packer.Read("game");
//     if (problem.empty()) problem = packer.WriteData(theFolders.applicationData);
//
// All functions answer an empty text, or what is wrong.
class ContentPacker {
public:
    std::optional<ModuleKey> key; // signs the scripts in updates: programs run no others

    std::string Read(const std::string& contentFolder);
    // The data folder of a program: its packages or bundles, and its version record.
    std::string WriteData(const std::string& dataFolder);
    int PackageCount() const { return packageCount; } // after WriteData; 0: there are only bundles
    // The folder of a server that updates programs with that data to this content: the list of updates, and what
    // differs.
    std::string WriteUpdate(const std::string& dataFolder, const std::string& serverFolder);

private:
    void ReadAssets();
    std::string BundleOf(const std::string& path);
    Package::PakUpdateFiles UpdatePackages(const std::string& streamFolder, const std::string& server);
    Package::UpdateFiles UpdateBundles(const std::string& streamFolder, const std::string& server);
    std::map<std::string, std::string> ChangedModules(const std::string& streamFolder) const; // scripts, by name
    bool IsPacked() const { return settings.packageSize > 0; }

    std::string folder; // of the content
    PackSettings settings;
    std::map<std::string, std::string> files; // what goes into packages: bundles, base_pkg, mapping.txt, raws/...
    std::vector<AssetBundleManifest::Entry> manifest;
    int packageCount = 0;
    AbMapping mapping; // of the files that do not go by their folder
};

}
