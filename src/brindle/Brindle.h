#pragma once

#include <cstdint>

// The native core library: content packages and plain files, ciphers, digests, LZ4 and KCP behind plain C functions.
// The host opens libBrindle.so, binds the functions it needs by name and passes in a table of callbacks.
//
// Strings are UTF-8 and zero-terminated. Strings and buffers belong to the caller: the library keeps no pointer to
// them. Booleans are int32_t, 0 or 1. Handles are opaque and may be null; the handle of a closed package is rejected.
// Main thread only, except for ciphers, digests and LZ4.
#define BRINDLE_API extern "C" __attribute__((visibility("default")))

// Records passed to the callbacks. A string ends at its first zero byte, or fills its field.
struct sVector {
    float x, y, z;
};
struct sRotation {
    float x, y, z, w;
};
struct sLogsaver {
    int32_t loglevel; // 1 is info, 2 warning, 4 error.
    char szStr[1024];
};
struct sCreateObject {
    char fileName[128];
    char name[64];
};
struct sTargetAnimation {
    int32_t guid;
    float blendDuration, blendOffset;
    int32_t animation; // The hash of the animation state.
    int32_t layer;
};

// The library's entry points for the host. Those that it does not implement are null.
using DLL_BI_OnLoadType = void* (*)(int32_t type, int32_t subType, uint8_t* buffer, int32_t size);
using DLL_BI_Commond = void (*)(const char* cmd);
struct sBridgeInterface {
    DLL_BI_OnLoadType OnLoader;
    DLL_BI_Commond OnCommond; // Runs a command: a callback's name, then its arguments.
};

// The host's callbacks for the library.
using ENGINE_LOG_FUNC = void (*)(const sLogsaver* record);
using ENGINE_DOCHANGESTATE_FUNC = void (*)(uint8_t state, int32_t userData);
using ENGINE_CREATESCENE_FUNC = int32_t (*)(
    int32_t sceneId, const sVector* position, const sRotation* rotation, const sVector* scale);
using ENGINE_REMOVESCENE_FUNC = void (*)(int32_t guid);
using ENGINE_CREATEOBJECTBYMODEL_FUNC = int32_t (*)(int32_t modelId);
using ENGINE_CREATEOBJECT_FUNC = int32_t (*)(const sCreateObject* record);
using ENGINE_REMOVEOBJECT_FUNC = void (*)(int32_t guid);
using ENGINE_OBJECT_TRANSFORM_FUNC = void (*)(
    int32_t guid, const sVector* position, const sVector* euler, const sVector* scale);
using ENGINE_OBJECT_POSITION_FUNC = void (*)(int32_t guid, const sVector* position);
using ENGINE_OBJECT_EULERANGLE_FUNC = void (*)(int32_t guid, const sVector* eulerAngle);
using ENGINE_OBJECT_DIRECTION_FUNC = void (*)(int32_t guid, const sVector* direction);
using ENGINE_OBJECT_DIRECTIONUP_FUNC = void (*)(int32_t guid, const sVector* direction, const sVector* up);
using ENGINE_OBJECT_SCALE_FUNC = void (*)(int32_t guid, const sVector* scale);
using ENGINE_OBJECT_ANIMATION_FUNC = void (*)(const sTargetAnimation* record);
using ENGINE_OBJECT_PAUSE_ANIMATION_FUC = void (*)(int32_t guid, int32_t pause);
using ENGINE_OBJECT_SPEED_ANIMATION_FUC = void (*)(int32_t guid, float speed);
using ENGINE_OBJECT_VISIBLE_FUC = void (*)(int32_t guid, int32_t visible);
using ENGINE_CHECKGUID_FUNC = int32_t (*)(int32_t guid);
using ENGINE_GETKETDOWN_FUNC = int32_t (*)(int32_t key);
using ENGINE_GETKETUP_FUNC = int32_t (*)(int32_t key);

// Slots reserved for debug drawing. No host fills them, so they have no signatures.
struct sInvInterface {
    using Draw = void (*)();
    Draw renderPoint2D, renderPoint3D, renderLine2D, renderLine3D, renderTriangle2D, renderTriangle3D, renderQuad2D,
        renderQuad3D, renderVector, renderDirection, renderBox, renderFrustum, renderCircle, renderSector, renderCone,
        renderSphere, renderCapsule, renderCylinder, renderEllipse, renderSolidBox, renderSolidSphere,
        renderSolidCapsule, renderSolidCylinder, renderSolidEllipse, renderScissor, renderBoundBox, renderBoundSphere;
};

struct sInvBridgeInterface {
    uint8_t ToggleLog;
    int32_t LogLevel; // A bit mask of the levels to log; -1 logs all.
    ENGINE_LOG_FUNC logFunc;
    ENGINE_DOCHANGESTATE_FUNC changeState;
    ENGINE_CREATESCENE_FUNC createScene;
    ENGINE_REMOVESCENE_FUNC removeScene;
    ENGINE_CREATEOBJECTBYMODEL_FUNC createObjectByModel;
    ENGINE_CREATEOBJECT_FUNC createObject;
    ENGINE_REMOVEOBJECT_FUNC removeObject;
    ENGINE_OBJECT_TRANSFORM_FUNC setTransform;
    ENGINE_OBJECT_POSITION_FUNC setPosition;
    ENGINE_OBJECT_EULERANGLE_FUNC setEulerAngle;
    ENGINE_OBJECT_DIRECTION_FUNC setDirection;
    ENGINE_OBJECT_DIRECTIONUP_FUNC setDirectionUp;
    ENGINE_OBJECT_SCALE_FUNC setScale;
    ENGINE_OBJECT_ANIMATION_FUNC playAnimation;
    ENGINE_OBJECT_PAUSE_ANIMATION_FUC pauseAnimation;
    ENGINE_OBJECT_SPEED_ANIMATION_FUC speedAnimation;
    ENGINE_OBJECT_VISIBLE_FUC setVisible;
    ENGINE_CHECKGUID_FUNC checkGuid;
    ENGINE_GETKETDOWN_FUNC getKeyDown;
    ENGINE_GETKETUP_FUNC getKeyUp;
    sInvInterface visualizer;
};

// Start-up. `argvs` has the form "key:value;key:value". Only the key `package` is used: it calls Brindle_EnablePackage.
BRINDLE_API void Brindle_SetPath(const char* path, const char* streamPath, const char* externPath);
BRINDLE_API void Brindle_Inv_BI(sInvBridgeInterface* table);
BRINDLE_API void Brindle_Startup(sBridgeInterface* bridge, const char* argvs);

// Files. A name is first looked up in the open packages, newest first; a "packages/" prefix is ignored. "PACKAGE/NAME"
// reads the entry of that particular package. Failing that, with `bAbs` the name is an absolute path or one under the
// streaming folder; without `bAbs` the persistent, streaming and application folders are searched in that order. Sizes
// and byte counts are negative if the file is missing or damaged.
BRINDLE_API int32_t Brindle_GetFileSize(const char* file, int32_t bAbs);
BRINDLE_API int32_t Brindle_FileExist(const char* file, int32_t bAbs);
BRINDLE_API int32_t Brindle_ReadFile(const char* file, uint8_t* data, int32_t dataSize, int32_t bAbs);
BRINDLE_API int32_t Brindle_ReadBuffer(const char* file, uint8_t* data, int32_t dataSize, int32_t offset, int32_t bAbs);
// Keeps up to `nCatchCnt` plain files open between reads.
BRINDLE_API void Brindle_EnableCatchHandle(int32_t enable, int32_t nCatchCnt);

// Packages. Loading one again rereads it and makes it the newest. Returns null if the file is not a valid package.
BRINDLE_API void Brindle_EnablePackage(int32_t enable);
BRINDLE_API void* Brindle_LoadPackage(const char* file);
BRINDLE_API void Brindle_UnloadPackage(const char* file);
BRINDLE_API void Brindle_DeleteAllPackages();
BRINDLE_API void* Brindle_FindEntryPackage(const char* pakFileName);
BRINDLE_API int32_t Brindle_GetPackageEntryCount(void* package);
BRINDLE_API void* Brindle_GetEntryPackage(void* package, int32_t index);
BRINDLE_API int32_t Brindle_GetEntryPackageMd5(void* entry, uint8_t* out, uint32_t size);
BRINDLE_API int32_t Brindle_GetEntryPackageFileName(void* entry, uint8_t* out, uint32_t nLen);

// Creating and editing packages. A new entry replaces one of the same name. Nothing is written to disk before
// Brindle_SavePackage, and a new package's entries can be read by name only after it has been saved and loaded.
BRINDLE_API void* Brindle_CreateEmptyPackage();
BRINDLE_API void Brindle_CreatePackageEntry(
    void* package, const uint8_t* data, uint32_t nDataSize, const char* name, int32_t encrypt);
BRINDLE_API void Brindle_SetPackageAbsFilePath(void* package, const char* path);
BRINDLE_API void Brindle_SetPackageVersion(void* package, uint32_t version);
BRINDLE_API int32_t Brindle_SavePackage(void* package, int32_t bAutoDestroy);

// Ciphers work in place, and also before Brindle_Startup. `keys` points to eight integers, or is null for this build's
// key. With `cipherRemains` 0, the bytes after the last full 64-byte block are left as they are. The second pair takes
// a key of any length and processes a range of a buffer, with the same result as if the whole buffer had been
// processed. The build's key only obscures data: it is contained in the library.
BRINDLE_API int32_t Brindle_EncryptBuffer(uint8_t* buffer, int32_t size, const uint32_t* keys, int32_t cipherRemains);
BRINDLE_API int32_t Brindle_DecodeBuffer(uint8_t* buffer, int32_t size, const uint32_t* keys, int32_t cipherRemains);
BRINDLE_API int32_t Brindle_EncryptBuffer1(
    uint8_t* buffer, int32_t nOffset, int32_t nBuffLen, const uint8_t* keys, int32_t keyLen);
BRINDLE_API int32_t Brindle_DecodeBuffer1(
    uint8_t* buffer, int32_t nOffset, int32_t nBuffLen, const uint8_t* keys, int32_t keyLen);

// Returns the number of bytes written to `dest`, or a negative number if the source is damaged or does not fit.
BRINDLE_API int32_t Brindle_decompressLZ4(
    const uint8_t* source, uint8_t* dest, int32_t compressedSize, int32_t maxDecompressedSize);
// Writes 32 hexadecimal digits.
BRINDLE_API int32_t Brindle_buildMd5(const uint8_t* source, int32_t size, uint8_t* outMd5, int32_t md5Size);

// Status and input from the host. The command "state" logs the latest values.
BRINDLE_API void Brindle_OnStatus(uint32_t status);
BRINDLE_API void Brindle_OnTouchBegin(int32_t touchId, float x, float y);
BRINDLE_API void Brindle_OnTouchMove(int32_t touchId, float x, float y);
BRINDLE_API void Brindle_OnTouchEnd(int32_t touchId, float x, float y);
BRINDLE_API void Brindle_OnMouseWheel(float wheel);

// KCP, the reliable datagram protocol; see class KCP for each function. `index` and `offset` are positions in the
// buffer. The callbacks run inside ikcp_update, ikcp_flush, ikcp_send, ikcp_recv and ikcp_input.
using KcpOutput = int32_t (*)(const uint8_t* buf, int32_t len, void* kcp, void* user);
using KcpLog = void (*)(const char* buf, int32_t len, void* kcp, void* user);
BRINDLE_API void* ikcp_create(uint32_t conv, void* user);
BRINDLE_API void ikcp_release(void* kcp);
BRINDLE_API void ikcp_setoutput(void* kcp, KcpOutput output);
BRINDLE_API void ikcp_setlog(void* kcp, KcpLog log);
BRINDLE_API int32_t ikcp_recv(void* kcp, uint8_t* buffer, int32_t index, int32_t len);
BRINDLE_API int32_t ikcp_send(void* kcp, const uint8_t* buffer, int32_t offset, int32_t len);
BRINDLE_API int32_t ikcp_input(void* kcp, const uint8_t* data, int32_t offset, int32_t size);
BRINDLE_API void ikcp_update(void* kcp, uint32_t current);
BRINDLE_API uint32_t ikcp_check(void* kcp, uint32_t current);
BRINDLE_API void ikcp_flush(void* kcp);
BRINDLE_API int32_t ikcp_peeksize(void* kcp);
BRINDLE_API int32_t ikcp_setmtu(void* kcp, int32_t mtu);
BRINDLE_API int32_t ikcp_wndsize(void* kcp, int32_t sndwnd, int32_t rcvwnd);
BRINDLE_API int32_t ikcp_waitsnd(void* kcp);
BRINDLE_API int32_t ikcp_nodelay(void* kcp, int32_t nodelay, int32_t interval, int32_t resend, int32_t nc);
BRINDLE_API uint32_t ikcp_getconv(void* kcp); // Also accepts a pointer to a datagram.
BRINDLE_API void ikcp_setminrto(void* kcp, int32_t minrto);
