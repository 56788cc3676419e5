#pragma once

#include "core/Engine.h"
#include "engine/base/Bytes.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>

namespace engine {
class Camera;
}

namespace morvane {

class AFileSystem;
class INativeHost;
class Visualizer;

enum class EDeviceType : int {
    DT_Editor = 0,
    DT_Window = 1,
    DT_IOS = 2,
    DT_Android = 3,
    DT_SvrWindow = 101,
    DT_SvrLinux = 102,
};
enum class EAppStatus : int { LowMemory, Play, Pause, Focus, Exit };
enum class EStateStatus : int { Init, PreStart, Start };

// The bridge to the native core library `Brindle`: reads files and packages through it, and serves its callbacks.
// Main thread only, but for Md5. A missing library or function throws std::runtime_error.
//
// With `bAbs` a file's name is complete: that of an entry of an open package, with or without "packages/" before it, a
// full path, or one below the streaming folder.
class GameDelegate {
public:
    GameDelegate() = delete;

    static constexpr const char* CoreDLL = "Brindle";

    // Starts the library, once, and has the file system open its content. The ciphers work before.
    static void StartUp(AFileSystem* fileSystem);
    // Who serves the library's callbacks from now on; it lives as long as the process. At first the ObjectManager.
    static void SetHost(INativeHost& host);
    // Has the library run a command: the name of one of its callbacks, then the arguments.
    static void PorcessCmd(const std::string& cmd);
    static void OnStatus(EAppStatus status);

    // Shapes for programmers, and the call that draws them over what the camera has drawn.
    static Visualizer& visualizer();
    static void PostRender(Camera& camera);

    // Files. Sizes and results are negative for a missing or damaged file.
    static int GetFileSize(const std::string& strFile, bool bAbs);
    static bool FileExist(const std::string& strFile, bool bAbs);
    // The whole file, in a buffer that the next call uses again; empty if it can't be read.
    static std::span<const uint8_t> ReadFile(const std::string& strFile, bool bAbs);
    // The file's bytes from `offsetRead` on, as many as there are and fit. Answers their number.
    static int ReadBuffer(const std::string& strFile, std::span<uint8_t> buffer, int offsetRead, bool bAbs);
    static int ReadBufferFile(std::span<uint8_t> buffer, const std::string& strFile, bool bAbs);
    static void EnableCatchHandle(bool bEnable, int nCatchCount); // keeps so many plain files open between reads

    // Packages; of two entries with one name, that of the package loaded last counts. Null stands for none.
    static void EnablePackage(bool bEnable);
    static void* LoadPackage(const std::string& file);
    static void UnloadPackage(const std::string& file);
    static void DeleteAllPackages();
    static void* FindEntryPackage(const std::string& pakFileName);
    static int GetPackageEntryCount(void* package);
    static void* GetEntryPackage(void* package, int index);
    static std::string GetEntryPackageMd5(void* entry);
    static std::string GetEntryPackageFileName(void* entry);

    // Making and changing packages.
    static void* CreateEmptyPackage();
    static void CreatePackageEntry(
        void* package, std::span<const uint8_t> data, const std::string& strNamne, bool bEncrpty);
    static void SetPackageAbsFilePath(void* package, const std::string& path);
    static void SetPackageVersion(void* package, uint32_t version);
    static bool SavePackage(void* package, bool bAutoDestroy);

    // Digests, compression, ciphers. The ciphers work in place; with `cipherRemains` 0 they leave out what follows the
    // last full block of 64 bytes. The second pair treats `nBuffLen` bytes from `nOffset` on, with a key of any length
    // or, without one, that of the build.
    static std::string Md5(std::span<const uint8_t> bytes);
    static int DecompressLZ4(std::span<const uint8_t> source, std::span<uint8_t> dest); // bytes written, or negative
    static bool EncryptBuffer(std::span<uint8_t> buffer, int cipherRemains);
    static bool DecodeBuffer(std::span<uint8_t> buffer, int cipherRemains);
    static bool EncryptBuffer1(
        std::span<uint8_t> buffer, int nOffset, int nBuffLen, std::span<const uint8_t> keys = {});
    static bool DecodeBuffer1(std::span<uint8_t> buffer, int nOffset, int nBuffLen, std::span<const uint8_t> keys = {});

    // Places where a library could run the game itself. This one does not.
    static void* LoadCsv(int, std::span<const uint8_t>) { return nullptr; }
    static void OnChangeState(uint32_t, EStateStatus, int) {}
    static float GetLoadingProcess() { return 0; }
    static void* OnLoadAssetCallBack(int, int, uint32_t, bool) { return nullptr; }
    static bool GameRun(float) { return false; }
    static void GameTouchBegin(int, const Vector2&) {}
    static void GameOnTouchMove(int, const Vector2&) {}
    static void GameOnTouchEnd(int, const Vector2&) {}
    static void GameOnMouseWheel(float) {}
};

}
