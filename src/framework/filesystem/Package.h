#pragma once

#include "core/Engine.h"
#include "engine/base/Fields.h"

#include <string_view>
#include <unordered_map>

namespace engine {
class AssetBundleManifest;
}

namespace morvane {

class AFileSystem;
struct UpdateList;

struct NameHash : std::hash<std::string_view> {
    using is_transparent = void;
};
template<class Value> using NameMap = std::unordered_map<std::string, Value, NameHash, std::equal_to<>>;

// Maps content files to bundles. As JSON: {"mapping": [{"file": "Assets/Hero.prefab", "abName": "heroes"}]}
struct AbMapping {
    struct FileAbName {
        std::string file, abName;
        FIELDS(file, abName)
    };
    std::vector<FileAbName> mapping;
    FIELDS(mapping)
};

// The index of all bundles: those in the base package's manifest, plus those that updates replace or add.
class Package {
public:
    struct EnterData {
        std::string abName;
        std::string strABPath;                 // its file, or its entry in the packages
        std::string md5;                       // the checksum of the bundle's file
        std::vector<std::string> dependencies; // names of bundles
        bool bBase = true;                     // shipped with the program
        bool isValid() const { return !strABPath.empty(); }
    };

    // The update list for packed storage, as served by the server and kept in the update folder. It names packages.
    struct PakUpdateFiles {
        struct PakData {
            std::string remotePath; // relative to both the server's and the local update folder
            std::string md5;
            int64_t size = 0;
            FIELDS(remotePath, md5, size)
        };
        std::string version;
        int versionCode = 0;
        std::vector<PakData> datas;
        FIELDS(version, versionCode, datas)
    };
    // The update list for plain bundles is UpdateFiles: sets of items, where later sets override earlier ones.
    struct UpdateItem {
        std::string remotePath;
        std::string abName; // also its path in the local update folder
        std::string md5;
        int64_t size = 0;
        std::vector<std::string> depends;
        FIELDS(remotePath, abName, md5, size, depends)
    };
    struct UpdateData {
        int64_t totalSize = 0;
        std::string rootDir; // relative to the server's folder
        std::string version;
        std::vector<UpdateItem> datas, rawDatas; // bundles, other files
        FIELDS(totalSize, rootDir, version, datas, rawDatas)

        static int CompareVersion(const UpdateData& lhs, const UpdateData& rhs);
    };
    struct UpdateFiles {
        std::string version;
        std::vector<UpdateData> datas;
        AbMapping mapping;
        FIELDS(version, datas, mapping)

        void Sort(); // by version
    };

    explicit Package(AFileSystem& pFileSystem) : m_pFileSystem(pFileSystem) {}

    // Reads the manifest from the bundle `strPkgName`; the bundles that it lists are in the folder `strFile`. On
    // failure returns false and leaves the index unchanged.
    [[nodiscard]] bool Init(std::string strFile, const std::string& strPkgName, const std::string& strVersion);
    // Applies the stored update list, whose files are in `packagePath`. Returns false, and applies nothing, if the list
    // is invalid or one of its files is missing or damaged.
    bool RefreshLocalUpdate(const std::string& packagePath, bool bInitPackage);
    // Returns the digest of a file of the update in force, by its name in the update folder; null for any other file.
    const std::string* GetUpdatedMd5(std::string_view name) const;
    // Returns the version of the update in force, or else of the build.
    const std::string& GetVersion() const { return m_strUpdateVersion.empty() ? m_strVersion : m_strUpdateVersion; }
    bool IsShipped(const UpdateItem& item) const; // Returns whether the build has an identical bundle.

    // Returns the bundle that holds a content file, or with `bAbName` the bundle of that name.
    const EnterData* GetAbNameAndPath(std::string_view strAssetFile, bool bAbName) const;
    const EnterData* FinData(std::string_view abName) const;
    const EnterData* AddFile(const std::string& strAbName, const std::string& strAbPath, const std::string& md5,
        const std::vector<std::string>& dependAbs);

    int CompareTo(const Package& other) const; // by version; an index without one sorts last

private:
    [[nodiscard]] bool ReadManifest(const AssetBundleManifest& manifest, const std::string& folder);
    bool IsComplete(const UpdateList& list, const std::string& packagePath) const;
    bool ApplyPackages(const UpdateList& list, const std::string& packagePath, bool bInitPackage);
    void ApplyBundles(const UpdateList& list, const std::string& packagePath);

    AFileSystem& m_pFileSystem;
    std::string m_strVersion, m_strUpdateVersion;
    NameMap<EnterData> m_vFiles;
    NameMap<std::string> m_vUpdatedFiles; // The digests of the update in force, by file name.
};

}
