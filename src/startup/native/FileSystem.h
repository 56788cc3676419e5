#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace morvane {

// How content is stored: loose files, bundles as plain files, or bundles inside packages.
enum class EFileSystemType : int { AssetData, AssetBundle, EncrptyPak };

// The folders that the program is started with.
struct ProgramFolders {
    std::string data;            // application data, read-only
    std::string streamingAssets; // content shipped with the application, read-only
    std::string persistentData;  // writable, of this user
};

// Where the game's content lies, and the storage behind it, which is the native library.
class FileSystem {
public:
    void OnPreBuild(const ProgramFolders& folders);
    void OnInit(EFileSystemType eType); // after OnPreBuild

    EFileSystemType GetStreamType() const { return m_eType; }
    const std::string& GetAssetPath() const { return m_strAssetPath; }
    const std::string& GetStreamPath() const { return m_strStreamPath; }
    const std::string& StreamPackagesPath() const { return m_strStreamPackagesPath; }
    const std::string& GetStreamRawPath() const { return m_strStreamRawPath; }
    const std::string& GetStreamBinaryPath() const { return m_strStreamBinaryPath; }
    const std::string& GetPersistenDataPath() const { return m_strPersistentDataPath; }
    const std::string& GetUpdateDataPath() const { return m_strUpdateDataPath; }
    const std::string& GetLocalUpdateFile() const { return m_strLocalUpdateFile; }
    const std::string& GetLocalVersionFile() const { return m_strLocalUpdateVersionFile; }
    uint32_t GetSreamReadBufferSize() const { return m_nSreamReadBufferSize; }

    // What they do, GameDelegate says.
    void EnableCatchHandle(bool bFileCatch, int catchCount);
    void DeleteAllPackages();
    void* LoadPackage(const std::string& strPakFile);
    void UnloadPackage(const std::string& strPakFile);
    int ReadBuffer(const std::string& strFile, std::span<uint8_t> buffer, int offsetRead, bool bAbs);
    int GetFileSize(const std::string& strFile, bool bAbs);
    std::span<const uint8_t> ReadFile(const std::string& strFile, bool bAbs);

private:
    std::string m_strAssetPath, m_strStreamPath, m_strStreamPackagesPath, m_strStreamRawPath, m_strStreamBinaryPath;
    std::string m_strPersistentDataPath, m_strUpdateDataPath, m_strLocalUpdateFile, m_strLocalUpdateVersionFile;
    EFileSystemType m_eType = EFileSystemType::AssetData;
    uint32_t m_nSreamReadBufferSize = 0x80000;
};

}
