/*
 * Keeps a table from bundle name to path, checksum and dependencies, and answers which bundle
 * holds a content file. Init fills the table from the base manifest; RefreshLocalUpdate then lays
 * an installed update over it, in the order parse, check, apply, record. The base entries must be
 * there before the check, because files identical to shipped ones need not be in the update
 * folder. Lookups return pointers into the table, which last until Init replaces it.
 */
#include "framework/filesystem/Package.h"

#include "engine/assets/AssetBundleManifest.h"
#include "engine/base/FindIn.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/filesystem/UpdateFolder.h"

#include <algorithm>
#include <filesystem>

namespace morvane {

// ---- The index

bool Package::Init(std::string strFile, const std::string& strPkgName, const std::string& strVersion) {
    // Set before the checks, so the version changes even if Init then fails.
    m_strVersion = strVersion;
    if (strFile.empty() || strPkgName.empty()) return false;
    if (strFile.back() != '/') strFile += '/';

    Bundle* base = FileSystemUtil::LoadAssetBunlde(&m_pFileSystem, strPkgName);
    if (!base) {
        log::Error("package[" + strPkgName + "]  load failed!!");
        return false;
    }

    auto* manifest = As<AssetBundleManifest>(base->Load("AssetBundleManifest.asset"));
    if (!manifest) log::Error("package: " + strFile + "  load manifest failed!!");
    const bool isRead = manifest && ReadManifest(*manifest, strFile);
    // The manifest belongs to this bundle, so it is read into copies before the bundle is closed.
    base->Close(true);
    return isRead;
}

bool Package::ReadManifest(const AssetBundleManifest& manifest, const std::string& folder) {
    // Filled on the side, so a refused manifest leaves the present table untouched.
    NameMap<EnterData> files;
    for (auto& bundle : manifest.bundles) {
        std::string path = JoinPath(folder, bundle.name);
        if (path.empty()) {
            log::Error("the manifest is refused: it lists a bundle '" + bundle.name + "'");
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
    // A mapped file is looked up only under its mapped bundle; the folder is tried only for files
    // without a mapping.
    if (const std::string* abName = m_pFileSystem.GetFileAbName(strAssetFile)) return FinData(*abName);

    std::string folder = FoldPath(strAssetFile);
    // For a folded path "a/b/c.png" this leaves "a/b", and the names tried are "a/b" and then
    // "a/b.pkg". A path without a slash is kept whole.
    folder.resize(std::min(folder.rfind('/'), folder.size()));
    const EnterData* found = FinData(folder);
    return found || folder.empty() ? found : FinData(folder + ".pkg");
}

const Package::EnterData* Package::AddFile(const std::string& strAbName, const std::string& strAbPath,
    const std::string& md5, const std::vector<std::string>& dependAbs) {
    if (strAbName.empty() || strAbPath.empty()) return nullptr;
    // Replaces an entry of the same name in place. As bBase is false, IsShipped no longer matches
    // it.
    return &(m_vFiles[strAbName] = {strAbName, strAbPath, md5, dependAbs, false});
}

int Package::CompareTo(const Package& other) const {
    // If only this index lacks a version the result is 1 - 0 = 1, if only the other does it is -1,
    // and if both do it is 0.
    if (m_strVersion.empty() || other.m_strVersion.empty()) return m_strVersion.empty() - other.m_strVersion.empty();
    return FileSystemUtil::CompareVersion(m_strVersion, other.m_strVersion);
}

// ---- Updates

int Package::UpdateData::CompareVersion(const UpdateData& lhs, const UpdateData& rhs) {
    return FileSystemUtil::CompareVersion(lhs.version, rhs.version);
}

void Package::UpdateFiles::Sort() {
    // Stable, because later sets override earlier ones: sets of equal version must keep their
    // listed order.
    std::stable_sort(datas.begin(), datas.end(),
        [](const UpdateData& lhs, const UpdateData& rhs) { return UpdateData::CompareVersion(lhs, rhs) < 0; });
}

bool Package::RefreshLocalUpdate(const std::string& packagePath, bool bInitPackage) {
    std::string text;
    // Having no readable list means that no update is installed, which counts as success.
    if (!engine::ReadFile(m_pFileSystem.GetLocalUpdateFile(), text)) return true;

    log::Info("RefreshLocalUpdate-Begin");

    const bool isPacked = m_pFileSystem.GetStreamType() == EFileSystemType::EncrptyPak;
    UpdateList list;
    if (const std::string error = list.Parse(text, isPacked, m_pFileSystem.GetPlublishVersion()); !error.empty()) {
        log::Error("update files parse error: " + error);
        return false;
    }

    if (!IsComplete(list, packagePath)) return false;
    if (!isPacked) ApplyBundles(list, packagePath);
    else if (!ApplyPackages(list, packagePath, bInitPackage)) return false;

    // Recorded only once the update has been applied, so after an early return GetVersion and
    // GetUpdatedMd5 still describe the previous state.
    m_strUpdateVersion = list.version;
    m_vUpdatedFiles.clear();
    for (auto& [name, file] : list.files) m_vUpdatedFiles[name] = file.md5;
    log::Info("RefreshLocalUpdate-End");
    return true;
}

const std::string* Package::GetUpdatedMd5(std::string_view name) const { return FindIn(m_vUpdatedFiles, name); }

bool Package::IsShipped(const UpdateItem& item) const {
    const EnterData* entry = FinData(item.abName);
    // Dependencies are compared too: the same file with other dependencies needs a new entry.
    return entry && entry->bBase && entry->md5 == item.md5 && entry->dependencies == item.depends;
}

// Applying only a part of an update would mix two versions of the game.
bool Package::IsComplete(const UpdateList& list, const std::string& packagePath) const {
    UpdateFolder folder(m_pFileSystem);
    for (auto& [name, file] : list.files) {
        const std::string path = JoinPath(packagePath, name);
        if (IsShipped(file)) continue;
        if (folder.Matches(path, file)) {
            if (!UpdateFolder::IsUsable(path, name)) return false;
            continue;
        }

        // With an error code, exists returns false on failure instead of throwing.
        std::error_code error;
        const bool exists = std::filesystem::exists(path, error);
        // A disposable file may be missing, but one that is present and does not match still
        // refuses the update.
        if (!exists && file.IsDisposable()) continue;

        if (!exists) log::Info("Package:" + path + "   not exits");
        log::Error("the installed update is ignored, because this file is not what the list says: " + path);
        return false;
    }
    return true;
}

bool Package::ApplyPackages(const UpdateList& list, const std::string& packagePath, bool bInitPackage) {
    log::Info("RefreshLocalUpdate Pak Cnt:" + std::to_string(list.files.Count()));
    for (auto& [name, file] : list.files) {
        const std::string path = JoinPath(packagePath, name);
        log::Info("LoadPackage:" + path);
        m_pFileSystem.OpenPackage(path);
    }
    log::Info("All Update Package Loaded");
    if (!bInitPackage) return true;

    const std::string folder = m_pFileSystem.StreamPackagesPath();
    if (!Init(folder, folder + "base_pkg", m_pFileSystem.GetPlublishVersion())) return false;
    m_pFileSystem.ReadMapping();
    return true;
}

void Package::ApplyBundles(const UpdateList& list, const std::string& packagePath) {
    // Raw files are not bundles and get no entry, though their digests are still recorded by the
    // caller.
    for (auto& [name, file] : list.files)
        if (!file.isRaw && !IsShipped(file)) AddFile(name, JoinPath(packagePath, name), file.md5, file.depends);

    // A file keeps its old bundle if the mapping names one that does not exist.
    AbMapping mapping = list.mapping;
    // Must follow the loop above, so that bundles added by this update are found.
    std::erase_if(mapping.mapping, [this](auto& entry) { return !FinData(entry.abName); });
    m_pFileSystem.MergeMappingAB(mapping, false);
}

}
