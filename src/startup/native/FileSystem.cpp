/*
 * Chooses the folder names in two steps and passes the storage calls on to GameDelegate unchanged.
 * OnPreBuild sets names for loose files, and OnInit replaces them for the packed type, which is
 * known only once Init has received it.
 */
#include "startup/native/FileSystem.h"

#include "startup/native/GameDelegate.h"

namespace morvane {

REGISTER(FileSystem)

void FileSystem::OnPreBuild() {
    m_bCoroutines = true;
    m_strStreamRawPath = "packages/raws/";
    m_strStreamBinaryPath = m_strStreamRawPath + "Binarys/";
}

void FileSystem::OnInit() {
    m_nSreamReadBufferSize = 0x8000;
    if (GetStreamType() != EFileSystemType::EncrptyPak) return;

    // These names are resolved by the native library: as package entries, or under the streaming folder.
    m_strStreamPackagesPath = "packages/";
    // The leading folder is dropped here: "packages/raws/Binarys/" becomes "raws/Binarys/".
    m_strStreamRawPath = "raws/";
    m_strStreamBinaryPath = "raws/Binarys/";
}

void FileSystem::EnableCatchHandle(bool bFileCatch, int catchCount) {
    GameDelegate::EnableCatchHandle(bFileCatch, catchCount);
}
void FileSystem::DeleteAllPackages() { GameDelegate::DeleteAllPackages(); }
void* FileSystem::LoadPackage(const std::string& strPakFile) { return GameDelegate::LoadPackage(strPakFile); }
void FileSystem::UnloadPackage(const std::string& strPakFile) { GameDelegate::UnloadPackage(strPakFile); }
int FileSystem::ReadBuffer(const std::string& strFile, std::span<uint8_t> buffer, int offsetRead, bool bAbs) {
    return GameDelegate::ReadBuffer(strFile, buffer, offsetRead, bAbs);
}
int FileSystem::GetFileSize(const std::string& strFile, bool bAbs) { return GameDelegate::GetFileSize(strFile, bAbs); }
// The bytes lie in a buffer that GameDelegate reuses, so copy them before the next ReadFile.
std::span<const uint8_t> FileSystem::ReadFile(const std::string& strFile, bool bAbs) {
    return GameDelegate::ReadFile(strFile, bAbs);
}

}
