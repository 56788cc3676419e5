#pragma once

#include "engine/base/Event.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/instance/FollowedTransform.h"

namespace morvane {

class InstanceOperiaon;
using InstanceCallback = Callback<InstanceOperiaon&>;

// A request for an instance of an asset file or prefab. Fill it in right after creating it; its callback runs in a
// later frame. Afterwards it is pooled, and every Ref to it becomes null.
//
//     InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/Effects/Spark.prefab", true);
//     if (request) {
//         request->pByParent = slot;
//         request->OnSign = {this, &Hero::OnSparkSign};        // called before the work: SetUsed(false) cancels
//         request->OnCallback = {this, &Hero::OnSpark};        // request.pPoolAble is null on failure
//     }
//
// A request whose listener has been destroyed is dropped.
class InstanceOperiaon : public Object {
    TYPE(InstanceOperiaon, Object)
public:
    enum EFlag : uint8_t { Used = 1, Scene = 2, Async = 4, LoadAssetReqed = 8, Preload = 16 };

    static InstanceOperiaon* Malloc();
    static void Free(InstanceOperiaon* request); // a second call is ignored
    void Clear();
    void Earse(); // clears everything but the flags, which cancels the request

    // For callers with one pending request at a time: cancels the old request and stores the new one.
    static void Replace(Ref<InstanceOperiaon>& pending, InstanceOperiaon* request);

    std::string strFile; // set either this or pAssetPrefab
    Ref<SceneObject> pAssetPrefab;
    Ref<Asset> pAsset;            // the file's asset, once loaded
    Ref<AInstanceAble> pPoolAble; // the result
    FollowedTransform pByParent;  // null: the instance becomes a scene root
    FollowedTransform pBySlot;    // for ParticleUtils: the slot that the effect follows
    bool followByParentLayer = false;
    InstanceCallback OnSign, OnCallback;
    int limitCheckCnt = -1; // if positive, the request is silently dropped when more of its kind are in use
    Ref<EngineObject> userPointer;
    UserData userData0, userData1, userData2, userData3;

    bool IsUsed() const { return Is(Used); }
    void SetUsed(bool bUsed) { Set(Used, bUsed); }
    bool IsAsync() const { return Is(Async); }
    void SetAsync(bool bAsync) { Set(Async, bAsync); }
    bool IsScene() const { return Is(Scene); }
    void SetScene(bool bScene) { Set(Scene, bScene); }
    bool IsPreload() const { return Is(Preload); } // the instance goes to the idle pool
    void SetIsPreload(bool bPreload) { Set(Preload, bPreload); }
    bool IsLoadAssetReqed() const { return Is(LoadAssetReqed); }
    void SetLoadAssetReqed(bool bReqed) { Set(LoadAssetReqed, bReqed); }

    // Property forms of the flags.
    bool bUsed() const { return IsUsed(); }
    void bUsed(bool value) { SetUsed(value); }
    bool bAsync() const { return IsAsync(); }
    void bAsync(bool value) { SetAsync(value); }
    bool bScene() const { return IsScene(); }
    void bScene(bool value) { SetScene(value); }
    bool isPreload() const { return IsPreload(); }
    void isPreload(bool value) { SetIsPreload(value); }
    bool bLoadAssetReqed() const { return IsLoadAssetReqed(); }
    void bLoadAssetReqed(bool value) { SetLoadAssetReqed(value); }

    bool isInvalid() const { return strFile.empty() && !pAssetPrefab; }
    bool isDone() const { return isInvalid(); }
    const std::string& GetFile() const { return strFile; }
    AInstanceAble* GetAble() const { return pPoolAble.Get(); }
    Transform* GetByParent() const { return pByParent.Get(); }
    void SetByParent(Transform* parent) { pByParent = parent; }
    void SetLimitCheckCnt(int count) { limitCheckCnt = count; }

    // The user data slots 0 to 3. Any other index reads as empty and ignores writes.
    void SetUserData(int index, const UserData& userData);
    const UserData& GetUserData(int index) const;
    bool HasData(int index) const { return static_cast<bool>(GetUserData(index)); }
    // Returns the object as a T (or null), or a copy of the record (or a default T).
    template<class T> auto GetUserData(int index) const {
        if constexpr (std::derived_from<T, Object>) return GetUserData(index).As<T>();
        else return GetUserData(index).GetOr<T>();
    }
    template<class T> bool HasData(int index) const {
        if constexpr (std::derived_from<T, Object>) return GetUserData(index).As<T>() != nullptr;
        else return GetUserData(index).Get<T>() != nullptr;
    }

    void Refresh(); // serves the request immediately, as far as possible

private:
    bool Is(EFlag flag) const { return m_nFlag & flag; }
    void Set(EFlag flag, bool isSet) { m_nFlag = static_cast<uint8_t>(isSet ? m_nFlag | flag : m_nFlag & ~flag); }

    friend class InstancePools;
    void Count(InstanceKind& itsKind);

    uint8_t m_nFlag = 0;
    Ref<InstanceKind> m_pKind; // where it is counted as pending
};

}
