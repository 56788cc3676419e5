/*
 * Connects the game with the native library in both directions. Outgoing calls turn strings and
 * spans into C pointers and lengths, and turn failures into empty results. Incoming calls arrive
 * through a table of plain functions, which convert the library's records and pass them to the
 * current INativeHost. StartUp ties the two together: it hands over the paths, then the callback
 * table, then starts the library, and only then opens packages. The two interface tables, the host
 * and the ReadFile buffer are shared by the whole program.
 */
#include "startup/native/GameDelegate.h"

#include "brindle/Brindle.h"
#include "core/Logger.h"
#include "engine/math/Matrix.h"
#include "framework/filesystem/AFileSystem.h"
#include "startup/native/JniPlugin.h"
#include "startup/native/NativeLibrary.h"
#include "startup/native/ObjectManager.h"
#include "startup/native/Visualizer.h"

#include <algorithm>
#include <climits>
#include <cstddef>
#include <cstring>
#include <vector>

namespace morvane {

IMPORT(Brindle_SetPath)
IMPORT(Brindle_Inv_BI)
IMPORT(Brindle_Startup)
IMPORT(Brindle_OnStatus)
IMPORT(Brindle_EnablePackage)
IMPORT(Brindle_EnableCatchHandle)
IMPORT(Brindle_LoadPackage)
IMPORT(Brindle_UnloadPackage)
IMPORT(Brindle_DeleteAllPackages)
IMPORT(Brindle_CreateEmptyPackage)
IMPORT(Brindle_FindEntryPackage)
IMPORT(Brindle_GetEntryPackage)
IMPORT(Brindle_CreatePackageEntry)
IMPORT(Brindle_GetEntryPackageMd5)
IMPORT(Brindle_GetEntryPackageFileName)
IMPORT(Brindle_GetPackageEntryCount)
IMPORT(Brindle_SavePackage)
IMPORT(Brindle_SetPackageAbsFilePath)
IMPORT(Brindle_SetPackageVersion)
IMPORT(Brindle_decompressLZ4)
IMPORT(Brindle_buildMd5)
IMPORT(Brindle_EncryptBuffer)
IMPORT(Brindle_DecodeBuffer)
IMPORT(Brindle_EncryptBuffer1)
IMPORT(Brindle_DecodeBuffer1)
IMPORT(Brindle_GetFileSize)
IMPORT(Brindle_FileExist)
IMPORT(Brindle_ReadFile)
IMPORT(Brindle_ReadBuffer)

// The library's binary interface depends on these offsets.
static_assert(sizeof(sBridgeInterface) == 16 && sizeof(sInvBridgeInterface) == 384);
// Fields that trade places can leave the total size unchanged, so single offsets are checked too;
// a mismatch stops the build.
static_assert(offsetof(sInvBridgeInterface, LogLevel) == 4 && offsetof(sInvBridgeInterface, logFunc) == 8);
static_assert(offsetof(sInvBridgeInterface, createObject) == 48 && offsetof(sInvBridgeInterface, removeObject) == 56);
static_assert(offsetof(sInvBridgeInterface, setScale) == 104 && offsetof(sInvBridgeInterface, getKeyUp) == 160);
static_assert(offsetof(sInvBridgeInterface, visualizer) == 168 && sizeof(sInvInterface) == 216);
static_assert(sizeof(sLogsaver) == 1028 && sizeof(sCreateObject) == 192 && sizeof(sTargetAnimation) == 20);

// Static storage keeps both tables at a fixed address for the whole run, as the library is given
// pointers to them.
static sBridgeInterface m_BI{};
static sInvBridgeInterface m_InvBI{};

// Both getter and setter: without an argument it returns the current host, which is the
// ObjectManager until SetHost replaces it. Only the pointer is kept, so a new host must outlive
// its use.
static INativeHost& NativeHost(INativeHost* newHost = nullptr) {
    static INativeHost* host = &ObjectManager::getInstance();
    if (newHost) host = newHost;
    return *host;
}

// ---- The callbacks

template<size_t Size> static std::string FieldText(const char (&field)[Size]) { return {field, strnlen(field, Size)}; }

// The library's messages go through the game's Logger, so that it can switch off their levels.
static void LogEngine(const sLogsaver* record) {
    // FieldText stops at the first zero byte or at the end of the array, so a completely filled
    // field needs no terminator.
    std::string text = FieldText(record->szStr);
    if (text.empty()) return;
    // Level 1 is information and level 4 an error; any other number, such as 0 or 2, is logged as
    // a warning.
    if (record->loglevel == 1) Logger::Info(text);
    else if (record->loglevel == 4) Logger::Error(text);
    else Logger::Warning(text);
}

static int32_t CreateNativeObject(const sCreateObject* record) {
    std::string file = FieldText(record->fileName);
    // Without a file name the library gets -1 and the host is not asked; an empty object name is
    // passed on.
    return file.empty() ? -1 : NativeHost().CreateObject(file, FieldText(record->name));
}

static Vector3 FromNative(const sVector* vector) { return {vector->x, vector->y, vector->z}; }
// The host takes rotations as Euler angles, so the quaternion is converted here. Like the vector
// version, this needs a non-null pointer.
static Vector3 FromNative(const sRotation* q) { return Quaternion{q->x, q->y, q->z, q->w}.EulerAngles(); }
// Everything else passes unchanged. For pointers to constant vectors and rotations, the two plain
// overloads above are preferred to this template.
template<class T> static T FromNative(const T& value) { return value; }

// Forwards a callback to the host, converting vectors and rotations.
template<auto Method, class... Args> static int32_t Forward(Args... args) {
    // The host method is a template argument, so each use yields a separate plain function whose
    // address fits the C table. The method's result is converted to a 32-bit integer.
    return (NativeHost().*Method)(FromNative(args)...);
}
// Like Forward, for callbacks about one object, whose id comes first. Id 0 is ignored.
template<auto Method, class... Args> static void ForwardToObject(int32_t guid, Args... args) {
    if (guid != 0) (NativeHost().*Method)(guid, FromNative(args)...);
}

static sInvBridgeInterface MakeCallbacks() {
    using Host = INativeHost;
    // The braces initialise the whole table, so an entry that is not assigned below never holds an
    // indeterminate value.
    sInvBridgeInterface table{};
    table.ToggleLog = 1;
    table.LogLevel = -1;
    table.logFunc = LogEngine;
    // An empty function instead of a null entry, so that the library can call it without effect.
    table.changeState = [](uint8_t, int32_t) {};
    table.createScene = Forward<&Host::CreateScene>;
    // Scenes and objects are removed by the same host method, so their ids must not overlap.
    table.removeScene = ForwardToObject<&Host::RemoveObject>;
    table.createObjectByModel = Forward<&Host::CreateModel>;
    table.createObject = CreateNativeObject;
    table.removeObject = ForwardToObject<&Host::RemoveObject>;
    table.setTransform = ForwardToObject<&Host::SetTransform>;
    table.setPosition = ForwardToObject<&Host::SetPosition>;
    table.setEulerAngle = ForwardToObject<&Host::SetEulerAngle>;
    // This callback brings no up vector, so the world's up is added and the same host method
    // serves both direction callbacks.
    table.setDirection = [](int32_t guid, const sVector* direction) {
        ForwardToObject<&Host::SetDirection>(guid, direction, Vector3::Up);
    };
    table.setDirectionUp = ForwardToObject<&Host::SetDirection>;
    table.setScale = ForwardToObject<&Host::SetScale>;
    // All arguments come in one record, which the templates cannot unpack, so its five fields are
    // passed on one by one.
    table.playAnimation = [](const sTargetAnimation* target) {
        NativeHost().PlayAnimation(
            target->guid, target->animation, target->blendDuration, target->blendOffset, target->layer);
    };
    table.pauseAnimation = ForwardToObject<&Host::PauseAnimation>;
    table.speedAnimation = ForwardToObject<&Host::SpeedAnimation>;
    table.setVisible = ForwardToObject<&Host::SetVisible>;
    // Id 0 names no object and gives 0 without a question to the host.
    table.checkGuid = [](int32_t guid) -> int32_t { return guid != 0 && Forward<&Host::Contains>(guid); };
    table.getKeyDown = Forward<&Host::GetKeyDown>;
    table.getKeyUp = Forward<&Host::GetKeyUp>;
    return table;
}

void GameDelegate::SetHost(INativeHost& host) { NativeHost(&host); }

void GameDelegate::StartUp(AFileSystem* fileSystem) {
    // Without a file system there are no paths to hand over, so the library is not started at all.
    if (!fileSystem) return;

    Brindle_SetPath(fileSystem->GetAssetPath().c_str(), fileSystem->GetStreamPath().c_str(),
        fileSystem->GetPersistenDataPath().c_str());

    // Entries from an earlier start are cleared, so that PorcessCmd cannot call one of them before
    // the library has supplied new ones.
    m_BI = {};
    m_InvBI = MakeCallbacks();
    // The table goes in before the start, so that messages and requests made during the start
    // already have a receiver.
    Brindle_Inv_BI(&m_InvBI);

    bool isPacked = fileSystem->GetStreamType() == EFileSystemType::EncrptyPak;
    // The options form one text of key:value pairs separated by semicolons. std::to_string turns
    // the bool into a number, so the packed type gives "package:1" and the others "package:0".
    std::string argvs = "version:100;thread:0;device:DT_Android;visualizer:1;spatial:0;navmesh:1;threadCnt:0;package:" +
        std::to_string(isPacked) + ";filesys_log:0;catch_file_limit:0;catch_file_maxsize:0;catch_file_suffixs:0";
    Brindle_Startup(&m_BI, argvs.c_str());

    // Package calls of the file system lead back into this library, so packages can be set up only
    // after it has started.
    fileSystem->InitPackages();
    JniPlugin::Create();
}

void GameDelegate::PorcessCmd(const std::string& cmd) {
    // As long as the library has not provided this entry, commands are dropped without a message.
    if (m_BI.OnCommond) m_BI.OnCommond(cmd.c_str());
}

Visualizer& GameDelegate::visualizer() {
    // Created on first use and deliberately never destroyed, so it remains usable while other
    // static objects are torn down at exit.
    static auto& shapes = *new Visualizer;
    return shapes;
}
void GameDelegate::PostRender(Camera& camera) { visualizer().Render(camera); }

void GameDelegate::OnStatus(EAppStatus status) { Brindle_OnStatus(static_cast<uint32_t>(status)); }

// ---- Files

static int SizeOf(std::span<const uint8_t> bytes) { return static_cast<int>(bytes.size()); }

int GameDelegate::GetFileSize(const std::string& strFile, bool bAbs) {
    return Brindle_GetFileSize(strFile.c_str(), bAbs);
}

bool GameDelegate::FileExist(const std::string& strFile, bool bAbs) { return Brindle_FileExist(strFile.c_str(), bAbs); }

// The returned span points into one buffer shared by all calls: it is valid until the next read,
// and calls from several threads must not overlap. The buffer starts with 512 bytes. A file of
// 2000 bytes replaces it with one of 2000, and a later file of 600 bytes reuses that and returns a
// span of 600. A missing or empty file gives an empty span.
std::span<const uint8_t> GameDelegate::ReadFile(const std::string& strFile, bool bAbs) {
    static std::vector<uint8_t> ms_Buffer(512); // Only ever grows.
    int size = GetFileSize(strFile, bAbs);
    if (size <= 0) return {};

    // A new vector is assigned instead of resizing, because a resize would copy old bytes that the
    // read overwrites anyway.
    if (ms_Buffer.size() < static_cast<size_t>(size)) ms_Buffer = std::vector<uint8_t>(size);
    size = Brindle_ReadFile(strFile.c_str(), ms_Buffer.data(), size, bAbs);
    // The span takes the count that the read returned, not the size asked for before; a negative
    // count becomes an empty span.
    return {ms_Buffer.data(), static_cast<size_t>(std::max(size, 0))};
}

int GameDelegate::ReadBuffer(const std::string& strFile, std::span<uint8_t> buffer, int offsetRead, bool bAbs) {
    return Brindle_ReadBuffer(strFile.c_str(), buffer.data(), SizeOf(buffer), offsetRead, bAbs);
}

// Unlike ReadFile, this fills the caller's memory, so the bytes stay valid for as long as the
// caller keeps them. The span's length is the limit given to the library.
int GameDelegate::ReadBufferFile(std::span<uint8_t> buffer, const std::string& strFile, bool bAbs) {
    return Brindle_ReadFile(strFile.c_str(), buffer.data(), SizeOf(buffer), bAbs);
}

void GameDelegate::EnableCatchHandle(bool bEnable, int nCatchCount) { Brindle_EnableCatchHandle(bEnable, nCatchCount); }

// ---- Packages

void GameDelegate::EnablePackage(bool bEnable) { Brindle_EnablePackage(bEnable); }
void* GameDelegate::LoadPackage(const std::string& file) { return Brindle_LoadPackage(file.c_str()); }
void GameDelegate::UnloadPackage(const std::string& file) { Brindle_UnloadPackage(file.c_str()); }
void GameDelegate::DeleteAllPackages() { Brindle_DeleteAllPackages(); }
void* GameDelegate::FindEntryPackage(const std::string& pakFileName) {
    return Brindle_FindEntryPackage(pakFileName.c_str());
}
int GameDelegate::GetPackageEntryCount(void* package) { return Brindle_GetPackageEntryCount(package); }
void* GameDelegate::GetEntryPackage(void* package, int index) { return Brindle_GetEntryPackage(package, index); }

std::string GameDelegate::GetEntryPackageMd5(void* entry) {
    // An MD5 digest has 16 bytes and so 32 hexadecimal digits. The array has no room for a
    // terminator, which is why the text is built from its two ends; a failure gives an empty text.
    uint8_t digits[32];
    return Brindle_GetEntryPackageMd5(entry, digits, sizeof digits) ? std::string(digits, std::end(digits)) : "";
}

std::string GameDelegate::GetEntryPackageFileName(void* entry) {
    uint8_t name[256];
    // The library returns the length of the name. A result of 12 takes the first 12 bytes, and a
    // negative one counts as 0 and gives an empty name.
    return {name, name + std::max(0, Brindle_GetEntryPackageFileName(entry, name, sizeof name))};
}

void* GameDelegate::CreateEmptyPackage() { return Brindle_CreateEmptyPackage(); }
void GameDelegate::CreatePackageEntry(
    void* package, std::span<const uint8_t> data, const std::string& strNamne, bool bEncrpty) {
    // The length is passed as 32 bits, so the data of one entry must stay below 4 GB.
    Brindle_CreatePackageEntry(package, data.data(), static_cast<uint32_t>(data.size()), strNamne.c_str(), bEncrpty);
}
void GameDelegate::SetPackageAbsFilePath(void* package, const std::string& path) {
    Brindle_SetPackageAbsFilePath(package, path.c_str());
}
void GameDelegate::SetPackageVersion(void* package, uint32_t version) { Brindle_SetPackageVersion(package, version); }
bool GameDelegate::SavePackage(void* package, bool bAutoDestroy) { return Brindle_SavePackage(package, bAutoDestroy); }

// ---- Digests, compression, ciphers

std::string GameDelegate::Md5(std::span<const uint8_t> bytes) {
    // The library takes the length as an int, so anything above 2147483647 bytes is refused with
    // the same empty text as a failed digest.
    if (bytes.size() > static_cast<size_t>(INT_MAX)) return {};

    uint8_t digits[32];
    return Brindle_buildMd5(bytes.data(), SizeOf(bytes), digits, sizeof digits) ? std::string(digits, std::end(digits))
                                                                                : "";
}

int GameDelegate::DecompressLZ4(std::span<const uint8_t> source, std::span<uint8_t> dest) {
    // The library expects both pointers first and then both lengths. The destination is not
    // enlarged here, so the caller must size it for the unpacked data beforehand.
    return Brindle_decompressLZ4(source.data(), dest.data(), SizeOf(source), SizeOf(dest));
}

// The same memory serves as input and output, so a caller that still needs the original bytes must
// copy them first.
bool GameDelegate::EncryptBuffer(std::span<uint8_t> buffer, int cipherRemains) {
    return Brindle_EncryptBuffer(buffer.data(), SizeOf(buffer), nullptr, cipherRemains);
}
bool GameDelegate::DecodeBuffer(std::span<uint8_t> buffer, int cipherRemains) {
    return Brindle_DecodeBuffer(buffer.data(), SizeOf(buffer), nullptr, cipherRemains);
}

bool GameDelegate::EncryptBuffer1(std::span<uint8_t> buffer, int nOffset, int nBuffLen, std::span<const uint8_t> keys) {
    // The library gets an offset and a length but not the size of the buffer, so the range has to
    // be checked here. If HasPart refuses it, the result is false and the library is not called.
    return HasPart(buffer, nOffset, nBuffLen) &&
        Brindle_EncryptBuffer1(buffer.data(), nOffset, nBuffLen, keys.data(), SizeOf(keys));
}
bool GameDelegate::DecodeBuffer1(std::span<uint8_t> buffer, int nOffset, int nBuffLen, std::span<const uint8_t> keys) {
    return HasPart(buffer, nOffset, nBuffLen) &&
        Brindle_DecodeBuffer1(buffer.data(), nOffset, nBuffLen, keys.data(), SizeOf(keys));
}

}
