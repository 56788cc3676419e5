#pragma once

#include "engine/base/Event.h"
#include "framework/instance/AInstanceAble.h"

namespace morvane {

class InstanceOperiaon;
using InstanceCallback = Callback<InstanceOperiaon&>;

// A request for an instance of an asset file or of a template. It is filled in right after the call that made it, comes
// back in its callback in a later frame, and is reused after that: a Ref to it reads null then.
//
//     InstanceOperiaon* request = FileSystemUtil::SpawnInstance("Assets/Effects/Spark.prefab", true);
//     if (request) {
//         request->pByParent = slot;
//         request->OnSign = {this, &Hero::OnSparkSign};        // asked right before the work: SetUsed(false) cancels
//         request->OnCallback = {this, &Hero::OnSpark};        // with request.pPoolAble, or none
//     }
//
// Once a listener has died, nothing is made for it.
class InstanceOperiaon : public Object {
    TYPE(InstanceOperiaon, Object)
public:
    enum EFlag : uint8_t { Used = 1, Scene = 2, Async = 4, LoadAssetReqed = 8, Preload = 16 };

    static InstanceOperiaon* Malloc();
    static void Free(InstanceOperiaon* request);
    void Clear();
    void Earse(); // all but the flags: the request is given up, whoever serves it

    std::string strFile; // one of these two
    Ref<SceneObject> pAssetPrefab;
    Ref<Asset> pAsset;            // of the file, once it is loaded
    Ref<AInstanceAble> pPoolAble; // what was asked for
    Ref<Transform> pByParent;     // none: the instance comes to the top of the scene
    bool followByParentLayer = false;
    InstanceCallback OnSign, OnCallback;
    int limitCheckCnt = -1; // above 0: nothing is made, and nobody called, while more of its kind are in use
    Ref<EngineObject> userPointer;
    UserData userData0, userData1, userData2, userData3;

    bool IsUsed() const { return Is(Used); }
    void SetUsed(bool bUsed) { Set(Used, bUsed); }
    bool IsAsync() const { return Is(Async); }
    void SetAsync(bool bAsync) { Set(Async, bAsync); }
    bool IsScene() const { return Is(Scene); }
    void SetScene(bool bScene) { Set(Scene, bScene); }
    bool IsPreload() const { return Is(Preload); } // for the pool, not for the caller
    void SetIsPreload(bool bPreload) { Set(Preload, bPreload); }
    bool IsLoadAssetReqed() const { return Is(LoadAssetReqed); }
    void SetLoadAssetReqed(bool bReqed) { Set(LoadAssetReqed, bReqed); }

    bool isInvalid() const { return strFile.empty() && !pAssetPrefab; }
    bool isDone() const { return isInvalid(); }
    const std::string& GetFile() const { return strFile; }
    AInstanceAble* GetAble() const { return pPoolAble.Get(); }
    Transform* GetByParent() const { return pByParent.Get(); }
    void SetByParent(Transform* parent) { pByParent = parent; }
    void SetLimitCheckCnt(int count) { limitCheckCnt = count; }

    // The slots by number, 0 to 3. Another one is empty and takes nothing.
    void SetUserData(int index, const UserData& userData);
    const UserData& GetUserData(int index) const;
    bool HasData(int index) const { return static_cast<bool>(GetUserData(index)); }
    // The object if it is a T; a copy of the record if it is one, else a T of zeros.
    template<class T> auto GetUserData(int index) const {
        if constexpr (std::derived_from<T, Object>) return GetUserData(index).As<T>();
        else return GetUserData(index).GetOr<T>();
    }
    template<class T> bool HasData(int index) const {
        if constexpr (std::derived_from<T, Object>) return GetUserData(index).As<T>() != nullptr;
        else return GetUserData(index).Get<T>() != nullptr;
    }

    void Refresh(); // has it served inside the call, as far as that is possible

private:
    bool Is(EFlag flag) const { return m_nFlag & flag; }
    void Set(EFlag flag, bool isSet) { m_nFlag = static_cast<uint8_t>(isSet ? m_nFlag | flag : m_nFlag & ~flag); }

    friend class InstancePools;
    void Count(InstanceKind& itsKind);

    uint8_t m_nFlag = 0;
    Ref<InstanceKind> kind; // while it is counted there as a request
};

}
