#include "framework/filesystem/Package.h"

#include "core/Logger.h"
#include "engine/assets/AssetBundleManifest.h"
#include "engine/base/FindIn.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/MappedFile.h"
#include "engine/base/Paths.h"
#include "framework/filesystem/FileSystemUtil.h"

#include <algorithm>
#include <filesystem>
#include <map>

namespace morvane {

// ---- The index

bool Package::Init(std::string strFile, const std::string& strPkgName, const std::string& strVersion) {
    m_strVersion = strVersion;
    if (strFile.empty() || strPkgName.empty()) return false;
    if (strFile.back() != '/') strFile += '/';
    Bundle* base = FileSystemUtil::LoadAssetBunlde(&m_pFileSystem, strPkgName);
    if (!base) {
        Logger::Error("package[" + strPkgName + "]  load failed!!");
        return false;
    }
    auto* manifest = As<AssetBundleManifest>(base->Load("AssetBundleManifest.asset"));
    if (!manifest) Logger::Error("package: " + strFile + "  load manifest failed!!");
    const bool isRead = manifest && ReadManifest(*manifest, strFile);
    base->Close(true);
    return isRead;
}

bool Package::ReadManifest(const AssetBundleManifest& manifest, const std::string& folder) {
    NameMap<EnterData> files;
    for (auto& bundle : manifest.bundles) {
        std::string path = JoinPath(folder, bundle.name);
        if (path.empty()) {
            Logger::Error("the manifest is refused: it lists a bundle '" + bundle.name + "'");
            return false;
        }
        files[bundle.name] = {bundle.name, path, bundle.hash, bundle.dependencies, true};
    }
    m_vFiles = std::move(files);
    return !m_vFiles.empty();
}

const Package::EnterData* Package::FinData(std::string_view abName) const { return FindIn(m_vFiles, abName); }

const Package::EnterData* Package::GetAbNameAndPath(std::string_view strAssetFile, bool bAbName) const {
    if (bAbName) return FinData(strAssetFile);
    if (const std::string* abName = m_pFileSystem.GetFileAbName(strAssetFile)) return FinData(*abName);
    std::string folder = FoldPath(strAssetFile);
    folder.resize(std::min(folder.rfind('/'), folder.size()));
    const EnterData* found = FinData(folder);
    return found || folder.empty() ? found : FinData(folder + ".pkg");
}

const Package::EnterData* Package::AddFile(const std::string& strAbName, const std::string& strAbPath,
    const std::string& md5, const std::vector<std::string>& dependAbs) {
    if (strAbName.empty() || strAbPath.empty()) return nullptr;
    return &(m_vFiles[strAbName] = {strAbName, strAbPath, md5, dependAbs, false});
}

int Package::CompareTo(const Package& other) const {
    if (m_strVersion.empty() || other.m_strVersion.empty()) return m_strVersion.empty() - other.m_strVersion.empty();
    return FileSystemUtil::CompareVersion(m_strVersion, other.m_strVersion);
}

// ---- Updates

void Package::UpdateFiles::Sort() {
    std::stable_sort(datas.begin(), datas.end(), [](const UpdateData& lhs, const UpdateData& rhs) {
        return FileSystemUtil::CompareVersion(lhs.version, rhs.version) < 0;
    });
}

bool Package::RefreshLocalUpdate(const std::string& packagePath, bool bInitPackage) {
    std::string text;
    if (!engine::ReadFile(m_pFileSystem.GetLocalUpdateFile(), text)) return true;
    log::Info("RefreshLocalUpdate-Begin");
    std::string problem = m_pFileSystem.GetStreamType() == EFileSystemType::EncrptyPak
        ? ApplyPackages(text, packagePath, bInitPackage)
        : ApplyBundles(text, packagePath);
    if (!problem.empty()) log::Error("update files parse error: " + problem);
    else log::Info("RefreshLocalUpdate-End");
    return problem.empty();
}

// Whether there is a file as the list describes it. Any other one goes, so that the next start fetches it anew.
static bool IsAsListed(const AFileSystem& files, const std::string& path, int64_t size, const std::string& md5) {
    MappedFile file(path);
    if (static_cast<int64_t>(file.Bytes().size()) == size && files.Md5(file.Bytes()) == md5) return true;
    log::Error("an update is left out, as it is not what the list says: " + path);
    std::error_code error;
    std::filesystem::remove(path, error);
    return false;
}

static std::string Refusal(const std::string& name) { return "the list is refused: it names a file '" + name + "'"; }

std::string Package::ApplyPackages(const std::string& text, const std::string& packagePath, bool bInitPackage) {
    PakUpdateFiles list;
    if (std::string error = FromJson(text, list); !error.empty()) return error;
    for (auto& data : list.datas)
        if (JoinPath(packagePath, data.remotePath).empty()) return Refusal(data.remotePath);
    // One that was fetched for an earlier build would hide newer content.
    if (FileSystemUtil::CompareVersion(list.version, m_pFileSystem.GetPlublishVersion()) < 0) list.datas.clear();

    log::Info("RefreshLocalUpdate Pak Cnt:" + std::to_string(list.datas.size()));
    for (auto& data : list.datas) {
        std::string path = JoinPath(packagePath, data.remotePath);
        if (!std::filesystem::exists(path)) log::Info("Package:" + path + "   not exits");
        else if (IsAsListed(m_pFileSystem, path, data.size, data.md5)) {
            log::Info("LoadPackage:" + path);
            m_pFileSystem.OpenPackage(path);
        }
    }
    log::Info("All Update Package Loaded");
    if (!bInitPackage) return {};
    const std::string folder = m_pFileSystem.StreamPackagesPath();
    if (!Init(folder, folder + "base_pkg", m_pFileSystem.GetPlublishVersion())) return "the index stays as it was";
    m_pFileSystem.ReadMapping();
    return {};
}

std::string Package::ApplyBundles(const std::string& text, const std::string& packagePath) {
    UpdateFiles list;
    if (std::string error = FromJson(text, list); !error.empty()) return error;
    for (auto& set : list.datas)
        for (auto& item : set.datas)
            if (JoinPath(packagePath, item.abName).empty()) return Refusal(item.abName);

    list.Sort();
    std::map<std::string, const UpdateItem*> latest; // of each name, as only one file can have it
    for (auto& set : list.datas)
        if (FileSystemUtil::CompareVersion(set.version, m_strVersion) >= 0)
            for (auto& item : set.datas) latest[item.abName] = &item;
    for (auto& [name, item] : latest) {
        std::string path = JoinPath(packagePath, name);
        if (std::filesystem::exists(path) && IsAsListed(m_pFileSystem, path, item->size, item->md5))
            AddFile(name, path, item->md5, item->depends);
    }
    // Files stay where they are if the bundle that should hold them did not come.
    std::erase_if(list.mapping.mapping, [this](auto& entry) { return !FinData(entry.abName); });
    m_pFileSystem.MergeMappingAB(list.mapping, false);
    return {};
}

}
