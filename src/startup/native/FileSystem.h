#pragma once

#include "framework/filesystem/AFileSystem.h"

namespace morvane {

// The game's file system: sets its folders, and uses the native library as storage.
class FileSystem : public AFileSystem {
    TYPE(FileSystem, AFileSystem)
public:
    // These forward to GameDelegate.
    void EnableCatchHandle(bool bFileCatch, int catchCount) override;
    void DeleteAllPackages() override;
    void* LoadPackage(const std::string& strPakFile) override;
    void UnloadPackage(const std::string& strPakFile) override;
    int ReadBuffer(const std::string& strFile, std::span<uint8_t> buffer, int offsetRead, bool bAbs) override;
    int GetFileSize(const std::string& strFile, bool bAbs) override;
    using AFileSystem::ReadFile;
    std::span<const uint8_t> ReadFile(const std::string& strFile, bool bAbs) override;

protected:
    void OnPreBuild() override;
    void OnInnerAwake() override {}
    void OnInit() override;
    void OnShutdown() override {}
};

}
