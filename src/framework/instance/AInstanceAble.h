#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/math/Color.h"
#include "engine/math/Shapes.h"
#include "engine/scene/SceneObject.h"
#include "framework/filesystem/Asset.h"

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
// Whoever it was handed to has it no longer.
constexpr bool IsGone(EInstanceCallbackType type) {
    return type == EInstanceCallbackType::Recyled || type == EInstanceCallbackType::Destroy;
}

struct IInstanceAbleCallback {
    virtual void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) = 0;
};

// A scene object that the game shows and gives back: a character, an effect, a marker. It comes from the instance pools
// (see InstanceOperiaon), which take it back and hand it out again as if it were new. Kinds of instances derive from
// it.
//
//     able->SetPosition(node.position, false);
//     able->SetColor("_Color", Color::Red);        // on private copies of its materials: others keep their look
//     able->LerpToMaterial(frozen, 0.5f, -1, 2);   // half a second to get there, held until two seconds have passed
//     able->Destroy();                             // back to the pool
//
// Hiding moves it far away and leaves it active, which is cheaper than to deactivate it.
class AInstanceAble : public Component {
    TYPE(AInstanceAble, Component)
public:
    bool allowChangeLayer = true;
    FIELDS(allowChangeLayer)

    // ---- Where it comes from

    const std::string& AssetFile() const; // empty if it was not made from a file
    SceneObject* Prefab() const { return m_pPrefab.Get(); }
    int InstanceID() const; // of the template it was made from; 0 if it was made from a file
    void SetBindAsset(Asset* pBindAsset);
    void SetBindPrefab(SceneObject* pPrefab);
    bool IsRecyled() const { return m_bRecyled; } // lies in a pool

    // ---- Place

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
    void Reset(bool bScale);                                             // to the origin of the world
    void SetParent(Transform* pParent, bool bFollowParentLayer = false); // stays where it is in the world
    Transform* GetParent() const { return GetTransform().Parent(); }

    void SetUnActive();       // hides it
    virtual void SetActive(); // shows it again, at the origin of the world: whoever shows it places it
    bool IsActive() const { return m_bActive; }

    // ---- Layer. What is on the physics layer stays there.

    void SetRenderLayer(int layer);
    virtual void ResetLayer(); // to the one it had before the first change
    int GetDefaultLayer() const { return m_nDefaultLayerFlag.value_or(0); }
    int GetLayer() const { return Owner().layer; }

    // ---- Looks. The meshes below it are found at the first call; `index` is a material slot of each, all if negative.

    const std::vector<Ref<Renderer>>& GetRenders(); // none while it is inactive
    void ModifyRenders();
    engine::Bounds GetRenderBounds(); // in the world; empty without meshes

    // They write into private copies of the materials, whatever `bBlock` and `bShare` say.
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
    // Here `index` is one of the meshes, whose first material is asked. 0 and white if there is none.
    float GetFloat(std::string_view propName, int index = 0);
    int GetInt(std::string_view propName, int index = 0);
    Color GetColor(std::string_view propName, int index = 0);
    Vector4 GetVector(std::string_view propName, int index = 0);

    // Makes it look like this material until FadeoutMaterial. With `bAutoDestroy` the material ends with that.
    void SetMaterial(Material* material, int index = -1, bool bAutoDestroy = false);
    // The same over some seconds; with a `fKeepTime` it goes back by itself so many seconds after the start.
    void LerpToMaterial(Material* material, float fLerpTime, int index = -1, float fKeepTime = 0,
        std::string_view propertyName = {}, bool bAutoDestroy = false);
    void FadeoutMaterial();
    void ReplaceShader(std::string_view name, int materialIndex = -1); // by the table of AShadersTabs
    void EnableKeyWorld(std::string_view keyWorld, bool bEnable, int materialIndex = -1);
    void ClearMaterialBlock(); // looks as it was authored

    // ---- Other components of its object. What was looked up once is remembered, and so is that nothing was found:
    // AddBehaviour then adds nothing.

    template<class T> T* GetBehaviour() { return As<T>(FindBehaviour(T::type)); }
    template<class T> T* AddBehaviour(const TypeInfo* type = nullptr) {
        return As<T>(AddBehaviour(type ? *type : T::type, T::type));
    }
    template<class T> void EnableBehaviour(bool bEnabled) { EnableBehaviour(T::type, bEnabled); }
    void EnableBehaviour(const TypeInfo& type, bool isEnabled);
    template<class T> T* GetComponent() const { return Owner().Get<T>(); } // not remembered
    template<class T> T* GetComponent(const TypeInfo& type) const { return As<T>(FindComponent(type)); }

    // ---- Listeners, until it is recycled

    void RegisterCallback(IInstanceAbleCallback* callback) { m_vCallbacks.Add(callback); }
    void UnRegisterCallback(IInstanceAbleCallback* callback) { m_vCallbacks.Remove(callback); }

    // ---- The end. The pool keeps at most `recyleMax` idle ones of its kind, 32 at least.

    virtual bool CanRecyle() { return true; } // false: it is destroyed when it is given back
    virtual void RecyleDestroy(int recyleMax = 2);
    virtual void DelayDestroy(float fDelay, int recyleMax = 2); // seconds
    void Destroy() override { RecyleDestroy(2); }
    void RealDestroy(); // for good

    virtual void OnFreezed(bool /*bFreezed*/) {} // the node it shows stands still, or no longer

    // ---- The pool's calls. Whoever overrides them calls these, too.

    virtual void OnPoolReady(); // about to be handed out, new or again
    virtual void OnPoolStart(); // handed out: the request's callback has run
    virtual void OnRecyle();    // taken back

    // Once a frame while a material is on its way or its end is due; false: there is nothing more to do.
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

    const SceneObject* Original() const; // what it is a copy of
    void Bind(Asset* asset, SceneObject* prefab);
    void OnPoolAwake();
    void Leave();
    void ResetDelayDestroyParam();
    void RememberLayer();
    void Tell(EInstanceCallbackType type);
    void StartSteps();
    template<class T> T GetProperty(std::string_view name, int index, const T& missing);
    Component* FindComponent(const TypeInfo& type) const;
    Component* FindBehaviour(const TypeInfo& type);
    Component* AddBehaviour(const TypeInfo& type, const TypeInfo& wanted);

    Ref<Asset> m_BindAsset; // holds one reference
    Ref<SceneObject> m_pPrefab;
    double lastUseTime = 0; // when it came to lie in a pool
    bool m_bActive = true, m_bRecyled = true;
    bool isMade = false;               // by the pools, and not destroyed yet
    bool isEnding = false;             // will be gone at the end of the frame
    Ref<InstanceKind> kind, countedAs; // what it is one of; where it counts as one in use
    std::optional<int> m_nDefaultLayerFlag;
    bool hasRenders = false;
    std::vector<Ref<Renderer>> m_pRenders;
    std::vector<LibRender*> m_pLibRenders; // one for each
    Listeners<IInstanceAbleCallback> m_vCallbacks;
    OrderedMap<uint32_t, Ref<Component>> m_vComponents; // by the hash of the class asked for
    int m_nDelayDestroyRecyleMaxCount = 2;
    double m_fDelayDestroy = 0; // when it is due; 0: not at all
};

}
