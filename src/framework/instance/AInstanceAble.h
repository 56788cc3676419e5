#pragma once

#include "engine/base/ForEachCopy.h"
#include "engine/base/OrderedMap.h"
#include "engine/math/Color.h"
#include "engine/math/Shapes.h"
#include "engine/scene/SceneObject.h"
#include "framework/filesystem/Asset.h"

#include <functional>
#include <optional>

namespace engine {
class Material;
class Renderer;
class Texture;
}

namespace morvane {

class AInstanceAble;
class InstancePools;
class LibRender;
struct InstanceKind;

enum class EInstanceCallbackType : int {
    Enable,
    Disiable,
    Recyled,
    Destroy,
    ColliderEnter,
    ColliderStay,
    ColliderExit
};
// Returns whether the notification means that the owner has lost the instance.
constexpr bool IsGone(EInstanceCallbackType type) {
    return type == EInstanceCallbackType::Recyled || type == EInstanceCallbackType::Destroy;
}

struct IInstanceAbleCallback {
    virtual void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) = 0;
};

// Base class of pooled scene objects: characters, effects, markers. Instances come from the instance pools (see
// InstanceOperiaon), which recycle them and hand them out again as if they were new.
//
//     able->SetPosition(node.position, false);
//     able->SetColor("_Color", Color::Red);        // changes private copies of its materials
//     able->LerpToMaterial(frozen, 0.5f, -1, 2);   // blends for 0.5 s, reverts 2 s after the start
//     able->Destroy();                             // back to the pool
//
// Hiding moves the object far away but leaves it active, which is cheaper than deactivating it.
class AInstanceAble : public Component {
    TYPE(AInstanceAble, Component)
public:
    bool allowChangeLayer = true;
    FIELDS(allowChangeLayer)

    // ---- Origin

    const std::string& AssetFile() const; // empty if it was not made from a file
    SceneObject* Prefab() const { return m_pPrefab.Get(); }
    int InstanceID() const; // the prefab's instance id; 0 if it was made from a file
    void SetBindAsset(Asset* pBindAsset);
    void SetBindPrefab(SceneObject* pPrefab);
    bool IsPooled() const { return static_cast<bool>(m_pKind); } // false if it is a part of a prefab or scene
    bool IsRecyled() const { return m_bRecyled; }                // idle in a pool
    // Expires when the instance is recycled, unlike the instance itself. See FollowedTransform.
    const Tracked& CurrentUse() const { return m_Use; }
    // Returns the nearest instance that comes from a pool and has `object` below it, or null.
    static AInstanceAble* PooledInstanceOf(const SceneObject& object);
    // Calls `visit` for its object and those below, without other pooled instances and what belongs to them.
    template<class Visit> void EachOwnObject(const Visit& visit) { EachObject(Owner(), visit); }
    bool IsPart(const Tracked& item); // one of its own objects or their components

    // ---- Transform

    Transform* GetTransorm() const { return &GetTransform(); }
    SceneObject* GetObject() const { return &Owner(); }

    void SetPosition(const Vector3& postion, bool bLocal = false);
    Vector3 GetPosition(bool bLocal = false) const;
    void SetRotation(const Quaternion& rot, bool bLocal = false);
    Quaternion GetRotation(bool bLocal = false) const;
    void SetEulerAngle(const Vector3& eulerAngles, bool bLocal = false);
    Vector3 GetEulerAngle(bool bLocal = false) const;
    void SetForward(const Vector3& forward) { GetTransform().SetForward(forward); }
    Vector3 GetForward() const { return GetTransform().Forward(); }
    void SetUp(const Vector3& up) { SetRotation(Quaternion::FromTo(Vector3::Up, up)); }
    Vector3 GetUp() const { return GetTransform().Up(); }
    void SetScale(const Vector3& scale) { GetTransform().SetLocalScale(scale); }
    Vector3 GetScale(bool bLocal = true) const;
    void Reset(bool bScale);                                             // moves it to the world's origin, unrotated
    void SetParent(Transform* pParent, bool bFollowParentLayer = false); // keeps the world pose
    Transform* GetParent() const { return GetTransform().Parent(); }

    void SetUnActive();       // hides it
    virtual void SetActive(); // shows it at the world's origin; the caller then places it
    bool IsActive() const { return m_bActive; }

    // ---- Layer. An object on the physics layer keeps that layer.

    void SetRenderLayer(int layer);
    virtual void ResetLayer(); // restores the original layer
    int GetDefaultLayer() const { return m_nDefaultLayerFlag.value_or(0); }
    int GetLayer() const { return Owner().layer; }

    // ---- Materials. The mesh renderers are collected on first use. `index` is a material slot, or all if negative.

    const std::vector<Ref<Renderer>>& GetRenders(); // not collected while the object is inactive
    void ModifyRenders();
    engine::Bounds GetRenderBounds(); // in world space; empty without renderers

    // The setters always write to private copies of the materials; `bBlock` and `bShare` have no effect.
    void SetFloat(std::string_view propName, float fValue, bool bBlock = false, bool bShare = true, int index = -1);
    void SetInt(std::string_view propName, int nValue, bool bBlock = false, bool bShare = true, int index = -1);
    void SetColor(
        std::string_view propName, const Color& color, bool bBlock = false, bool bShare = true, int index = -1);
    void SetVector(
        std::string_view propName, const Vector4& vec4, bool bBlock = false, bool bShare = true, int index = -1);
    void SetVector(
        std::string_view propName, const Vector3& vec3, bool bBlock = false, bool bShare = true, int index = -1);
    void SetTexture(
        std::string_view propName, Texture* texture, bool bBlock = false, bool bShare = true, int index = -1);
    // The getters read the first material of the renderer at `index`. They return 0 or white if there is none.
    float GetFloat(std::string_view propName, int index = 0);
    int GetInt(std::string_view propName, int index = 0);
    Color GetColor(std::string_view propName, int index = 0);
    Vector4 GetVector(std::string_view propName, int index = 0);
    // For animations of all materials at once, with T a float, Color or Vector4: collects their values, and blends each
    // from there toward `target`.
    template<class T> void GetValues(std::string_view propName, std::vector<T>& values);
    template<class T>
    void BlendValues(std::string_view propName, const std::vector<T>& values, const T& target, float factor);

    // Takes on the look of `material` until FadeoutMaterial. With `bAutoDestroy`, `material` is destroyed afterwards.
    void SetMaterial(Material* material, int index = -1, bool bAutoDestroy = false);
    // Blends to `material` over `fLerpTime` seconds. A positive `fKeepTime` reverts it that many seconds after the
    // start.
    void LerpToMaterial(Material* material, float fLerpTime, int index = -1, float fKeepTime = 0,
        std::string_view propertyName = {}, bool bAutoDestroy = false);
    void FadeoutMaterial();
    void ReplaceShader(std::string_view name, int materialIndex = -1); // see AShadersTabs
    void EnableKeyWorld(std::string_view keyWorld, bool bEnable, int materialIndex = -1);
    void ClearMaterialBlock(); // undoes all material changes

    // Accepted from scripts, but without effect.
    void RemoveMaterial(Material* /*pMaterial*/) {}
    void RemoveMaterialByIndex(int /*index*/) {}
    void RefreshComponents() {}

    // ---- Other components of the object. Lookups are cached, even failed ones: after a failed GetBehaviour,
    // AddBehaviour adds nothing.

    template<class T> T* GetBehaviour() { return As<T>(FindBehaviour(T::type)); }
    template<class T> T* AddBehaviour(const TypeInfo* type = nullptr) {
        return As<T>(AddBehaviour(type ? *type : T::type, T::type));
    }
    template<class T> void EnableBehaviour(bool bEnabled) { EnableBehaviour(T::type, bEnabled); }
    void EnableBehaviour(const TypeInfo& type, bool isEnabled);
    template<class T> T* GetComponent() const { return Owner().Get<T>(); } // not cached
    template<class T> T* GetComponent(const TypeInfo& type) const { return As<T>(FindComponent(type)); }

    // ---- Listeners. They are removed when the instance is recycled.

    void RegisterCallback(IInstanceAbleCallback* callback) { m_vCallbacks.Add(callback); }
    void UnRegisterCallback(IInstanceAbleCallback* callback) { m_vCallbacks.Remove(callback); }

    // ---- Recycling. The pool keeps up to `recyleMax` idle instances of a kind, but never fewer than 32.

    virtual bool CanRecyle() { return true; } // false: destroyed instead of recycled
    virtual void RecyleDestroy(int recyleMax = 2);
    virtual void DelayDestroy(float fDelay, int recyleMax = 2); // seconds; not from the request's callback
    void Destroy() override { RecyleDestroy(2); }
    void RealDestroy(); // destroys it, bypassing the pool

    virtual void OnFreezed(bool /*bFreezed*/) {} // its world node was frozen or released

    // ---- Hooks called by the pool. Overrides must call the base.

    void OnPoolAwake();         // bound to an asset or prefab
    virtual void OnPoolReady(); // about to be handed out, new or reused
    virtual void OnPoolStart(); // handed out: the request's callback has run
    virtual void OnRecyle();    // taken back

    // Advances material blends and the delayed destruction. Returns false when neither is pending.
    bool Step();

    ~AInstanceAble() override;
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    friend class InstancePools;

    const SceneObject* Original() const; // the prefab that it was copied from
    static AInstanceAble* PooledInstanceAt(const SceneObject& object);
    template<class Visit> static void EachObject(SceneObject& object, const Visit& visit) {
        std::invoke(visit, object);
        engine::ForEachCopy(object.Children(), [&](SceneObject* child) {
            if (!PooledInstanceAt(*child)) EachObject(*child, visit);
        });
    }
    void Bind(Asset* asset, SceneObject* prefab);
    void Leave();
    void ResetDelayDestroyParam();
    void RememberLayer();
    void Notify(EInstanceCallbackType type);
    void StartSteps();
    template<class T> T GetProperty(std::string_view name, int index, const T& missing);
    Component* FindComponent(const TypeInfo& type) const;
    Component* FindBehaviour(const TypeInfo& type);
    Component* AddBehaviour(const TypeInfo& type, const TypeInfo& wanted);

    Ref<Asset> m_BindAsset; // holds one reference
    Ref<SceneObject> m_pPrefab;
    Tracked m_Use;
    double lastUseTime = 0; // when it became idle
    bool m_bActive = true, m_bRecyled = true;
    bool m_bMade = false;   // counted by the pools as existing
    bool m_bEnding = false; // being destroyed at the end of the frame
    Ref<InstanceKind> m_pKind;
    Ref<InstanceKind> m_pCountedAs; // the kind that counts it as in use
    std::optional<int> m_nDefaultLayerFlag;
    std::vector<std::pair<Ref<SceneObject>, int>> m_vOtherLayers; // of the children that are on another one
    bool m_bHasRenders = false;
    std::vector<Ref<Renderer>> m_pRenders;
    std::vector<LibRender*> m_pLibRenders; // one per renderer
    Listeners<IInstanceAbleCallback> m_vCallbacks;
    OrderedMap<uint32_t, Ref<Component>> m_vComponents; // by the hash of the requested class
    int m_nDelayDestroyRecyleMaxCount = 2;
    double m_fDelayDestroy = 0; // the game time at which it is due; 0: never
};

}
