#include "brindle/Brindle.h"
#include "brindle/Cipher.h"
#include "brindle/Host.h"
#include "brindle/Storage.h"

#include <algorithm>
#include <limits>
#include <lz4.h>

using namespace brindle;

static Storage& TheStorage() {
    static auto& storage = *new Storage;
    return storage;
}

static std::string_view AsText(const char* text) { return text ? text : ""; }
// Sizes that do not fit the interface's 32 bits are reported as a missing file.
static int32_t AsResult(int64_t size) {
    return size <= std::numeric_limits<int32_t>::max() ? static_cast<int32_t>(size) : -1;
}

// ---- Start-up

void Brindle_SetPath(const char* path, const char* streamPath, const char* externPath) {
    TheStorage().SetFolders(
        std::string(AsText(path)), std::string(AsText(streamPath)), std::string(AsText(externPath)));
}

void Brindle_Inv_BI(sInvBridgeInterface* table) { host = table ? *table : sInvBridgeInterface{}; }

void Brindle_Startup(sBridgeInterface* bridge, const char* argvs) {
    std::string items = ";" + std::string(AsText(argvs)) + ";";
    for (int32_t isEnabled : {0, 1})
        if (items.find(";package:" + std::to_string(isEnabled) + ";") != items.npos) Brindle_EnablePackage(isEnabled);
    if (bridge) *bridge = {nullptr, RunCommand};
}

// ---- Files

int32_t Brindle_GetFileSize(const char* file, int32_t bAbs) { return AsResult(TheStorage().Size(AsText(file), bAbs)); }

int32_t Brindle_FileExist(const char* file, int32_t bAbs) { return Brindle_GetFileSize(file, bAbs) >= 0; }

int32_t Brindle_ReadFile(const char* file, uint8_t* data, int32_t dataSize, int32_t bAbs) {
    return Brindle_ReadBuffer(file, data, dataSize, 0, bAbs);
}

int32_t Brindle_ReadBuffer(const char* file, uint8_t* data, int32_t dataSize, int32_t offset, int32_t bAbs) {
    if (offset < 0) return -1;
    return AsResult(TheStorage().Read(AsText(file), bAbs, static_cast<size_t>(offset), Part(data, dataSize)));
}

void Brindle_EnableCatchHandle(int32_t enable, int32_t nCatchCnt) {
    TheStorage().KeepOpen(enable ? std::max(nCatchCnt, 0) : 0);
}

// ---- Packages. A package's handle is its id. An entry's handle also has the entry's 1-based index in its upper half.

static void* HandleOf(const Package* package, uint64_t position = 0) {
    return package ? reinterpret_cast<void*>(position << 32 | package->id) : nullptr;
}
static Package* PackageOf(void* handle) {
    return TheStorage().FindPackage(static_cast<uint32_t>(reinterpret_cast<uint64_t>(handle)));
}
static Package::Entry* EntryOf(void* handle) {
    Package* package = PackageOf(handle);
    uint64_t position = reinterpret_cast<uint64_t>(handle) >> 32;
    return package && position > 0 && position <= package->entries.size() ? &package->entries[position - 1] : nullptr;
}
static bool CopyOut(std::string_view text, uint8_t* out, uint32_t size) {
    if (!out || text.size() > size) return false;

    text.copy(reinterpret_cast<char*>(out), size);
    return true;
}

void Brindle_EnablePackage(int32_t enable) { TheStorage().arePackagesRead = enable; }
void* Brindle_LoadPackage(const char* file) { return HandleOf(TheStorage().Load(AsText(file))); }
void Brindle_UnloadPackage(const char* file) { TheStorage().Unload(AsText(file)); }
void Brindle_DeleteAllPackages() { TheStorage().UnloadAll(); }
void* Brindle_FindEntryPackage(const char* pakFileName) {
    return HandleOf(TheStorage().FindPackage(AsText(pakFileName)));
}

int32_t Brindle_GetPackageEntryCount(void* package) {
    Package* found = PackageOf(package);
    return found ? static_cast<int32_t>(found->entries.size()) : 0;
}

void* Brindle_GetEntryPackage(void* package, int32_t index) {
    return index >= 0 && index < Brindle_GetPackageEntryCount(package) ? HandleOf(PackageOf(package), index + 1ull)
                                                                       : nullptr;
}

int32_t Brindle_GetEntryPackageMd5(void* entry, uint8_t* out, uint32_t size) {
    Package::Entry* found = EntryOf(entry);
    return found && CopyOut(Hex(found->md5), out, size);
}

int32_t Brindle_GetEntryPackageFileName(void* entry, uint8_t* out, uint32_t nLen) {
    Package::Entry* found = EntryOf(entry);
    return found && CopyOut(found->name, out, nLen) ? static_cast<int32_t>(found->name.size()) : 0;
}

void* Brindle_CreateEmptyPackage() { return HandleOf(&TheStorage().AddPackage(std::make_unique<Package>())); }

void Brindle_CreatePackageEntry(
    void* package, const uint8_t* data, uint32_t nDataSize, const char* name, int32_t encrypt) {
    Package* found = PackageOf(package);
    if (!found || !found->Add(AsText(name), Part(data, nDataSize), encrypt))
        Log(Error, "package entry can't be added: " + std::string(AsText(name)));
}

void Brindle_SetPackageAbsFilePath(void* package, const char* path) {
    if (Package* found = PackageOf(package)) found->path = AsText(path);
}

void Brindle_SetPackageVersion(void* package, uint32_t version) {
    if (Package* found = PackageOf(package)) found->version = version;
}

int32_t Brindle_SavePackage(void* package, int32_t bAutoDestroy) {
    Package* found = PackageOf(package);
    if (!found || !found->Save()) return 0;
    if (bAutoDestroy) TheStorage().Remove(*found);
    return 1;
}

// ---- Ciphers, compression, digests

int32_t Brindle_EncryptBuffer(uint8_t* buffer, int32_t size, const uint32_t* keys, int32_t cipherRemains) {
    if (!buffer || size < 0) return 0;

    Key key = BuildKey;
    if (keys) std::copy_n(reinterpret_cast<const uint8_t*>(keys), key.size(), key.begin());
    Encipher(Part(buffer, cipherRemains ? size : size / 64 * 64), 0, key);
    return 1;
}

int32_t Brindle_EncryptBuffer1(
    uint8_t* buffer, int32_t nOffset, int32_t nBuffLen, const uint8_t* keys, int32_t keyLen) {
    if (!buffer || nOffset < 0 || nBuffLen < 0) return 0;

    auto text = Part(keys, keyLen);
    Encipher(Part(buffer, nBuffLen, nOffset), static_cast<uint64_t>(nOffset), text.empty() ? BuildKey : KeyFrom(text));
    return 1;
}

// The cipher is its own inverse.
int32_t Brindle_DecodeBuffer(uint8_t* buffer, int32_t size, const uint32_t* keys, int32_t cipherRemains) {
    return Brindle_EncryptBuffer(buffer, size, keys, cipherRemains);
}
int32_t Brindle_DecodeBuffer1(uint8_t* buffer, int32_t nOffset, int32_t nBuffLen, const uint8_t* keys, int32_t keyLen) {
    return Brindle_EncryptBuffer1(buffer, nOffset, nBuffLen, keys, keyLen);
}

int32_t Brindle_decompressLZ4(
    const uint8_t* source, uint8_t* dest, int32_t compressedSize, int32_t maxDecompressedSize) {
    if (!source || !dest || compressedSize < 0 || maxDecompressedSize < 0) return -1;
    return LZ4_decompress_safe(
        reinterpret_cast<const char*>(source), reinterpret_cast<char*>(dest), compressedSize, maxDecompressedSize);
}

int32_t Brindle_buildMd5(const uint8_t* source, int32_t size, uint8_t* outMd5, int32_t md5Size) {
    if (size < 0 || (!source && size > 0) || md5Size < 0) return 0;
    return CopyOut(Hex(Digest({Part(source, size)})), outMd5, static_cast<uint32_t>(md5Size));
}

// ---- Status and input from the host

void Brindle_OnStatus(uint32_t status) { hostState.status = status; }
void Brindle_OnTouchBegin(int32_t touchId, float x, float y) { Brindle_OnTouchMove(touchId, x, y); }
void Brindle_OnTouchEnd(int32_t touchId, float x, float y) { Brindle_OnTouchMove(touchId, x, y); }
void Brindle_OnTouchMove(int32_t touchId, float x, float y) {
    hostState.touchId = touchId;
    hostState.touchX = x;
    hostState.touchY = y;
}
void Brindle_OnMouseWheel(float wheel) { hostState.wheel = wheel; }
