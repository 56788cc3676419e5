#pragma once

#include <cstdint>

// The native core library: content packages and plain files, ciphers, digests, LZ4 and KCP behind plain C functions.
// Its host opens libBrindle.so, binds what it needs by name and hands over a table of callbacks.
//
// Texts are UTF-8 and end in a zero byte. Texts and buffers belong to the caller: the library keeps no pointer to them.
// A truth value is an int32_t, 0 or 1. A handle is opaque and null means none; the handle of a package that is gone is
// refused. Main thread only, except for ciphers, digests and LZ4.
#define BRINDLE_API extern "C" __attribute__((visibility("default")))

// Records passed to the callbacks. Texts end at their first zero byte or fill the field.
struct sVector {
    float x, y, z;
};
struct sRotation {
    float x, y, z, w;
};
struct sLogsaver {
    int32_t loglevel; // 1 information, 2 warning, 4 error
    char szStr[1024];
};
struct sCreateObject {
    char fileName[128];
    char name[64];
};
struct sTargetAnimation {
    int32_t guid;
    float blendDuration, blendOffset;
    int32_t animation; // hash of the animation state
    int32_t layer;
};

// What the library offers to its host; null where it offers nothing.
using DLL_BI_OnLoadType = void* (*)(int32_t type, int32_t subType, uint8_t* buffer, int32_t size);
using DLL_BI_Commond = void (*)(const char* cmd);
struct sBridgeInterface {
    DLL_BI_OnLoadType OnLoader;
    DLL_BI_Commond OnCommond; // runs a command: the name of a callback of the table below, then its arguments
};

// What the host offers to the library.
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

// Places for a host's debug drawing. No host fills them, so none has a signature yet.
struct sInvInterface {
    using Draw = void (*)();
    Draw renderPoint2D, renderPoint3D, renderLine2D, renderLine3D, renderTriangle2D, renderTriangle3D, renderQuad2D,
        renderQuad3D, renderVector, renderDirection, renderBox, renderFrustum, renderCircle, renderSector, renderCone,
        renderSphere, renderCapsule, renderCylinder, renderEllipse, renderSolidBox, renderSolidSphere,
        renderSolidCapsule, renderSolidCylinder, renderSolidEllipse, renderScissor, renderBoundBox, renderBoundSphere;
};

struct sInvBridgeInterface {
    uint8_t ToggleLog;
    int32_t LogLevel; // the levels to log, added up; -1: all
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

// Start. `argvs` is "key:value;key:value..."; of its items the library minds `package`, which stands for
// Brindle_EnablePackage.
BRINDLE_API void Brindle_SetPath(const char* path, const char* streamPath, const char* externPath);
BRINDLE_API void Brindle_Inv_BI(sInvBridgeInterface* table);
BRINDLE_API void Brindle_Startup(sBridgeInterface* bridge, const char* argvs);

// Files. A name is that of an entry of an open package, the newest package first, with or without "packages/" before
// it. The package's own name and a slash before it ask for the entry of that package, whatever newer ones hold.
// Otherwise, with `bAbs`, a name is complete: a full path or one below the streaming folder. Without `bAbs` it is
// looked for below the persistent, the streaming and the application folder. Sizes and counts of bytes read are
// negative if there is no such file, or if it is damaged.
BRINDLE_API int32_t Brindle_GetFileSize(const char* file, int32_t bAbs);
BRINDLE_API int32_t Brindle_FileExist(const char* file, int32_t bAbs);
BRINDLE_API int32_t Brindle_ReadFile(const char* file, uint8_t* data, int32_t dataSize, int32_t bAbs);
BRINDLE_API int32_t Brindle_ReadBuffer(const char* file, uint8_t* data, int32_t dataSize, int32_t offset, int32_t bAbs);
// Keeps up to that many plain files open between two reads.
BRINDLE_API void Brindle_EnableCatchHandle(int32_t enable, int32_t nCatchCnt);

// Packages. Loading one again reads it afresh and makes it the newest; null if the file is no package, or damaged.
BRINDLE_API void Brindle_EnablePackage(int32_t enable);
BRINDLE_API void* Brindle_LoadPackage(const char* file);
BRINDLE_API void Brindle_UnloadPackage(const char* file);
BRINDLE_API void Brindle_DeleteAllPackages();
BRINDLE_API void* Brindle_FindEntryPackage(const char* pakFileName);
BRINDLE_API int32_t Brindle_GetPackageEntryCount(void* package);
BRINDLE_API void* Brindle_GetEntryPackage(void* package, int32_t index);
BRINDLE_API int32_t Brindle_GetEntryPackageMd5(void* entry, uint8_t* out, uint32_t size);
BRINDLE_API int32_t Brindle_GetEntryPackageFileName(void* entry, uint8_t* out, uint32_t nLen);

// Making and changing packages. An entry takes the place of one of the same name; nothing reaches the disk before
// Brindle_SavePackage. A new package is read by name only once it was saved and loaded.
BRINDLE_API void* Brindle_CreateEmptyPackage();
BRINDLE_API void Brindle_CreatePackageEntry(
    void* package, const uint8_t* data, uint32_t nDataSize, const char* name, int32_t encrypt);
BRINDLE_API void Brindle_SetPackageAbsFilePath(void* package, const char* path);
BRINDLE_API void Brindle_SetPackageVersion(void* package, uint32_t version);
BRINDLE_API int32_t Brindle_SavePackage(void* package, int32_t bAutoDestroy);

// Ciphers work in place, and before Brindle_Startup. `keys` are eight numbers, or null for the key of this build. With
// `cipherRemains` 0 the bytes behind the last full block of 64 stay as they are. The second pair treats one part of a
// buffer, the same way as if it had been treated whole, with a key of any length.
// Without a key from the caller they only hide: whoever has the library can undo them.
BRINDLE_API int32_t Brindle_EncryptBuffer(uint8_t* buffer, int32_t size, const uint32_t* keys, int32_t cipherRemains);
BRINDLE_API int32_t Brindle_DecodeBuffer(uint8_t* buffer, int32_t size, const uint32_t* keys, int32_t cipherRemains);
BRINDLE_API int32_t Brindle_EncryptBuffer1(
    uint8_t* buffer, int32_t nOffset, int32_t nBuffLen, const uint8_t* keys, int32_t keyLen);
BRINDLE_API int32_t Brindle_DecodeBuffer1(
    uint8_t* buffer, int32_t nOffset, int32_t nBuffLen, const uint8_t* keys, int32_t keyLen);

// The number of bytes written to `dest`; negative if the source is damaged or does not fit.
BRINDLE_API int32_t Brindle_decompressLZ4(
    const uint8_t* source, uint8_t* dest, int32_t compressedSize, int32_t maxDecompressedSize);
// Writes 32 hexadecimal digits.
BRINDLE_API int32_t Brindle_buildMd5(const uint8_t* source, int32_t size, uint8_t* outMd5, int32_t md5Size);

// What the host tells of itself. The command "state" logs the last of each.
BRINDLE_API void Brindle_OnStatus(uint32_t status);
BRINDLE_API void Brindle_OnTouchBegin(int32_t touchId, float x, float y);
BRINDLE_API void Brindle_OnTouchMove(int32_t touchId, float x, float y);
BRINDLE_API void Brindle_OnTouchEnd(int32_t touchId, float x, float y);
BRINDLE_API void Brindle_OnMouseWheel(float wheel);

// KCP, the reliable datagram protocol: class KCP says what each function does. `index` and `offset` say where in the
// buffer to begin. The callbacks run inside ikcp_update, ikcp_flush, ikcp_send, ikcp_recv and ikcp_input.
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
BRINDLE_API uint32_t ikcp_getconv(void* kcp); // also of a datagram
BRINDLE_API void ikcp_setminrto(void* kcp, int32_t minrto);
