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

// The bridge to the native core library `Brindle`: reads files and packages through it, and serves its callbacks. Main
// thread only, except for Md5. A missing library or function throws std::runtime_error.
//
// With `bAbs`, a file name is used as given: as an entry of an open package (a "packages/" prefix is ignored), as an
// absolute path, or as a path under the streaming folder.
class GameDelegate {
public:
    GameDelegate() = delete;

    static constexpr const char* CoreDLL = "Brindle";

    // Starts the library and opens the file system's content. Call once. The ciphers also work before this call.
    static void StartUp(AFileSystem* fileSystem);
    // Replaces the object that serves the library's callbacks, by default the ObjectManager. It must never be
    // destroyed.
    static void SetHost(INativeHost& host);
    // Runs a library command: the name of one of its callbacks, then the arguments.
    static void PorcessCmd(const std::string& cmd);
    static void OnStatus(EAppStatus status);

    // The debug renderer. PostRender draws its queued shapes over the camera's image.
    static Visualizer& visualizer();
    static void PostRender(Camera& camera);

    // Files. Sizes and results are negative for a missing or damaged file.
    static int GetFileSize(const std::string& strFile, bool bAbs);
    static bool FileExist(const std::string& strFile, bool bAbs);
    // Returns the whole file in a buffer that the next call reuses, or an empty span if it cannot be read.
    static std::span<const uint8_t> ReadFile(const std::string& strFile, bool bAbs);
    // Reads from `offsetRead` up to the end of the file or of the buffer. Returns the number of bytes read.
    static int ReadBuffer(const std::string& strFile, std::span<uint8_t> buffer, int offsetRead, bool bAbs);
    static int ReadBufferFile(std::span<uint8_t> buffer, const std::string& strFile, bool bAbs);
    static void EnableCatchHandle(bool bEnable, int nCatchCount); // Keeps that many plain files open between reads.

    // Packages. If several hold an entry of the same name, the one loaded last wins. A null handle means failure.
    static void EnablePackage(bool bEnable);
    static void* LoadPackage(const std::string& file);
    static void UnloadPackage(const std::string& file);
    static void DeleteAllPackages();
    static void* FindEntryPackage(const std::string& pakFileName);
    static int GetPackageEntryCount(void* package);
    static void* GetEntryPackage(void* package, int index);
    static std::string GetEntryPackageMd5(void* entry);
    static std::string GetEntryPackageFileName(void* entry);

    // Creating and editing packages.
    static void* CreateEmptyPackage();
    static void CreatePackageEntry(
        void* package, std::span<const uint8_t> data, const std::string& strNamne, bool bEncrpty);
    static void SetPackageAbsFilePath(void* package, const std::string& path);
    static void SetPackageVersion(void* package, uint32_t version);
    [[nodiscard]] static bool SavePackage(void* package, bool bAutoDestroy);

    // Digests, compression, ciphers. The ciphers work in place; with `cipherRemains` 0 they skip the bytes after the
    // last full 64-byte block. The second pair processes `nBuffLen` bytes from `nOffset` on, with a key of any length
    // or, by default, the build's key.
    static std::string Md5(std::span<const uint8_t> bytes); // Returns an empty string for 2 GiB or more.
    static int DecompressLZ4(std::span<const uint8_t> source, std::span<uint8_t> dest); // Returns the size, or < 0.
    static bool EncryptBuffer(std::span<uint8_t> buffer, int cipherRemains);
    [[nodiscard]] static bool DecodeBuffer(std::span<uint8_t> buffer, int cipherRemains);
    static bool EncryptBuffer1(
        std::span<uint8_t> buffer, int nOffset, int nBuffLen, std::span<const uint8_t> keys = {});
    [[nodiscard]] static bool DecodeBuffer1(
        std::span<uint8_t> buffer, int nOffset, int nBuffLen, std::span<const uint8_t> keys = {});

    // Hooks for a native library that runs the game itself. Brindle does not, so they do nothing.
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
