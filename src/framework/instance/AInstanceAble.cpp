/*
 * Follows a reusable scene object from its binding to an asset or prefab, through use, to its
 * return to the pool or its destruction. OnRecyle undoes what a user left behind: position,
 * layers, material changes, listeners and a pending delay. Material setters go through
 * ModifyRenders, which gathers the renderers on first use and keeps one library for each. Blends
 * and delayed destruction advance in Step, which a helper component calls in LateUpdate while work
 * remains. RecyleDestroy chooses between the pool and RealDestroy, and Leave gives up the asset at
 * the end.
 */
#include "framework/instance/AInstanceAble.h"

#include "core/Logger.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Scene.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/instance/GlobalDef.h"
#include "framework/instance/InstancePools.h"
#include "framework/instance/MaterialLibrarys.h"
#include "framework/module/BaseConfig.h"

namespace morvane {

REGISTER(AInstanceAble)

namespace {
// Steps the instances on its object. It is enabled only while one has work, so idle instances cost nothing per frame.
class InstanceStepper : public Component {
    TYPE(InstanceStepper, Component)
public:
    void LateUpdate() override {
        // A disabled instance counts as busy without being stepped, so its pending blend or delay
        // is picked up once it is enabled again.
        bool isBusy = false;
        // Step can reach RecyleDestroy, so the list is indexed and its size read anew on each
        // turn, which tolerates a list that changes meanwhile.
        for (size_t i = 0; i < Owner().Components().size(); ++i)
            if (auto* able = As<AInstanceAble>(Owner().Components()[i]))
                isBusy |= !able->IsActiveAndEnabled() || able->Step();
        SetEnabled(isBusy);
    }
};
REGISTER(InstanceStepper)
}

// ---- Origin

const std::string& AInstanceAble::AssetFile() const {
    // Gives the returned reference something to refer to when no asset is bound.
    static const std::string none;
    return m_BindAsset ? m_BindAsset->Path : none;
}

// This is 0 for an instance bound to an asset, because that binding clears the prefab.
int AInstanceAble::InstanceID() const { return m_pPrefab ? m_pPrefab->InstanceId() : 0; }

const SceneObject* AInstanceAble::Original() const {
    return m_BindAsset ? m_BindAsset->GetOrigin<SceneObject>() : m_pPrefab.Get();
}

// An instance that is authored inside a prefab is a part of that prefab's copies, and has no kind.
AInstanceAble* AInstanceAble::PooledInstanceAt(const SceneObject& object) {
    AInstanceAble* able = object.Get<AInstanceAble>();
    return able && able->IsPooled() ? able : nullptr;
}

// The search starts at the object itself and stops at the nearest pooled instance above it.
AInstanceAble* AInstanceAble::PooledInstanceOf(const SceneObject& object) {
    for (const SceneObject* level = &object; level; level = level->Parent())
        if (AInstanceAble* able = PooledInstanceAt(*level)) return able;
    return nullptr;
}

// Compares addresses only, so the item may be one of the visited objects or a component on one of
// them.
bool AInstanceAble::IsPart(const Tracked& item) {
    bool isFound = false;
    EachOwnObject([&](const SceneObject& object) {
        isFound |= &item == &object;
        for (const Component* component : object.Components()) isFound |= &item == component;
    });
    return isFound;
}

// The instance holds one grab on its asset, given back here on a rebind or in Leave at the end.
// The two callers below pass null for the other origin, so they leave an asset or a prefab, not
// both. The pool is told last, when the new origin is in place.
void AInstanceAble::Bind(Asset* asset, SceneObject* prefab) {
    if (m_BindAsset) m_BindAsset->Release(60);
    if (asset) asset->Grab();
    m_BindAsset = asset;
    m_pPrefab = prefab;
    if (auto* pools = InstancePools::Current()) pools->OnBind(*this);
}

void AInstanceAble::SetBindAsset(Asset* pBindAsset) {
    // Setting the same asset again adds no second grab, unless its count has dropped to zero or
    // below.
    if (m_BindAsset.Get() != pBindAsset) Bind(pBindAsset, nullptr);
    else if (pBindAsset && pBindAsset->RefCnt() <= 0) pBindAsset->Grab();
    OnPoolAwake();
}

void AInstanceAble::SetBindPrefab(SceneObject* pPrefab) {
    if (m_pPrefab.Get() != pPrefab) Bind(nullptr, pPrefab);
    OnPoolAwake();
}

// ---- Transform

void AInstanceAble::SetPosition(const Vector3& postion, bool bLocal) {
    if (bLocal) GetTransform().SetLocalPosition(postion);
    else GetTransform().SetPosition(postion);
}

Vector3 AInstanceAble::GetPosition(bool bLocal) const {
    return bLocal ? GetTransform().LocalPosition() : GetTransform().Position();
}

void AInstanceAble::SetRotation(const Quaternion& rot, bool bLocal) {
    if (bLocal) GetTransform().SetLocalRotation(rot);
    else GetTransform().SetRotation(rot);
}

Quaternion AInstanceAble::GetRotation(bool bLocal) const {
    return bLocal ? GetTransform().LocalRotation() : GetTransform().Rotation();
}

void AInstanceAble::SetEulerAngle(const Vector3& eulerAngles, bool bLocal) {
    SetRotation(Quaternion::Euler(eulerAngles), bLocal);
}

Vector3 AInstanceAble::GetEulerAngle(bool bLocal) const { return GetRotation(bLocal).EulerAngles(); }
Vector3 AInstanceAble::GetScale(bool bLocal) const {
    return bLocal ? GetTransform().LocalScale() : GetTransform().LossyScale();
}

void AInstanceAble::Reset(bool bScale) {
    SetPosition({});
    if (bScale) SetScale(Vector3::One);
    SetRotation({});
}

void AInstanceAble::SetParent(Transform* pParent, bool bFollowParentLayer) {
    // An unchanged parent is not set again, but its layer is still followed below, so a repeated
    // call picks up a layer that the parent has changed since. A null parent detaches the object
    // and leaves the layer alone.
    if (GetParent() != pParent) Owner().SetParent(pParent ? &pParent->Owner() : nullptr);
    if (bFollowParentLayer && pParent) SetRenderLayer(pParent->Owner().layer);
}

// Hides the instance by moving it, while its object stays active. The exchange makes a second call
// do nothing. SetActive puts the instance at zero, not back where it was.
void AInstanceAble::SetUnActive() {
    if (std::exchange(m_bActive, false)) SetPosition(BaseConfig::INVAILD_POS);
}

void AInstanceAble::SetActive() {
    if (!std::exchange(m_bActive, true)) SetPosition({});
}

// ---- Layer

void AInstanceAble::RememberLayer() {
    // The layers are noted once, since a later call could take a temporary layer for the default.
    if (m_nDefaultLayerFlag) return;

    m_nDefaultLayerFlag = GetLayer();
    EachObject(Owner(), [&](SceneObject& object) {
        // Only objects that differ from the root are listed; ResetLayer sets the whole tree to the
        // root's layer and then corrects these.
        if (object.layer != GetLayer()) m_vOtherLayers.emplace_back(&object, object.layer);
    });
}

void AInstanceAble::SetRenderLayer(int layer) {
    if (layer == -1 || layer == GetLayer() || !allowChangeLayer || GetLayer() == GlobalDef::PhysicLayer()) return;

    RememberLayer();
    // A plain recursive set would flatten the children that have a layer of their own, so the way
    // back to the default goes through ResetLayer.
    if (layer == m_nDefaultLayerFlag) return ResetLayer();
    Owner().SetLayerRecursively(layer);
}

void AInstanceAble::ResetLayer() {
    // If no layer was remembered, value_or yields the current one and the method returns before
    // the dereference below.
    if (!allowChangeLayer || m_nDefaultLayerFlag.value_or(GetLayer()) == GetLayer()) return;

    Owner().SetLayerRecursively(*m_nDefaultLayerFlag);
    // With a root on layer 5 and a child on 7, SetRenderLayer(9) puts both on 9; the reset sets
    // both to 5 and this loop returns the child to 7. Objects that are gone or have left the tree
    // are skipped.
    for (const auto& [object, layer] : m_vOtherLayers)
        if (object && object->IsBelow(Owner())) object->layer = layer;
}

// ---- Materials

static bool IsShownBelow(const SceneObject& object, const SceneObject& root) {
    // The root counts as shown whatever its own flag says, which an idle, deactivated instance
    // needs. The object must be the root or lie below it, or the walk would run past the top of
    // the tree.
    return &object == &root || (object.IsActiveSelf() && IsShownBelow(*object.Parent(), root));
}

// The pool also asks for those of an idle instance, which it has deactivated.
const std::vector<Ref<Renderer>>& AInstanceAble::GetRenders() {
    const bool isIdle = m_bRecyled && m_pKind;
    // An instance that is neither active nor idle gets the list as it stands. The flag stays
    // unset, so a later call can still gather the renderers.
    if (m_bHasRenders || !(isIdle || Owner().IsActiveInHierarchy())) return m_pRenders;

    m_bHasRenders = true;
    // A pooled instance attached below is its own nearest pooled instance, so its renderers fail
    // the comparison in the loop and are left to it.
    AInstanceAble* pooled = PooledInstanceOf(Owner());
    for (Renderer* renderer : Owner().GetAllInChildren<Renderer>(true)) {
        if (!renderer->Is<MeshRenderer>() && !renderer->Is<SkinnedMeshRenderer>()) continue;
        if (!IsShownBelow(renderer->Owner(), Owner())) continue;
        if (PooledInstanceOf(renderer->Owner()) != pooled) continue; // a weapon or effect that will leave again
        // Both lists grow together, so one index means a renderer and its library. GetProperty
        // relies on that.
        m_pRenders.push_back(renderer);
        m_pLibRenders.push_back(MaterialLibrarys::NewLibray());
        m_pLibRenders.back()->Backup(renderer);
    }
    return m_pRenders;
}

// Call this before changing a material. FadeoutMaterial and ClearMaterialBlock do without it,
// because they have nothing to end or restore if no libraries were gathered.
void AInstanceAble::ModifyRenders() {
    GetRenders();
    for (LibRender* library : m_pLibRenders) library->CheckRuntime();
}

engine::Bounds AInstanceAble::GetRenderBounds() {
    // The first box starts the union, so a default Bounds cannot widen it: boxes from 5 to 6 and
    // from 8 to 9 on an axis give 5 to 9. Without a live renderer the result is a default Bounds.
    std::optional<engine::Bounds> all;
    for (const Ref<Renderer>& renderer : GetRenders()) {
        if (!renderer) continue;
        if (all) all->Encapsulate(renderer->GetBounds());
        else all = renderer->GetBounds();
    }
    return all.value_or(engine::Bounds());
}

// The two flags have no effect here or in the setters below; the library gets false and true in
// their place.
void AInstanceAble::SetFloat(std::string_view propName, float fValue, bool /*bBlock*/, bool /*bShare*/, int index) {
    ModifyRenders();
    MaterialLibrarys::SetRenderFloat(m_pLibRenders, propName, fValue, false, true, index);
}

void AInstanceAble::SetInt(std::string_view propName, int nValue, bool /*bBlock*/, bool /*bShare*/, int index) {
    ModifyRenders();
    MaterialLibrarys::SetRenderInt(m_pLibRenders, propName, nValue, false, true, index);
}

void AInstanceAble::SetColor(
    std::string_view propName, const Color& color, bool /*bBlock*/, bool /*bShare*/, int index) {
    ModifyRenders();
    MaterialLibrarys::SetRenderColor(m_pLibRenders, propName, color, false, true, index);
}

void AInstanceAble::SetVector(
    std::string_view propName, const Vector4& vec4, bool /*bBlock*/, bool /*bShare*/, int index) {
    ModifyRenders();
    MaterialLibrarys::SetRenderVector(m_pLibRenders, propName, vec4, false, true, index);
}

void AInstanceAble::SetVector(std::string_view propName, const Vector3& vec3, bool bBlock, bool bShare, int index) {
    SetVector(propName, Vector4{vec3.x, vec3.y, vec3.z, 0}, bBlock, bShare, index);
}

void AInstanceAble::SetTexture(
    std::string_view propName, Texture* texture, bool /*bBlock*/, bool /*bShare*/, int index) {
    ModifyRenders();
    MaterialLibrarys::SetRenderTexture(m_pLibRenders, propName, texture, false, true, index);
}

// The index selects a renderer, not a material slot; only slot 0 is read. An empty name, an index
// out of range or the lack of a material gives `missing`. Reading does not go through
// ModifyRenders.
template<class T> T AInstanceAble::GetProperty(std::string_view name, int index, const T& missing) {
    const auto& renders = GetRenders();
    if (name.empty() || index < 0 || index >= std::ssize(renders)) return missing;

    const Renderer* renderer = renders[static_cast<size_t>(index)].Get();
    const Material* material = m_pLibRenders[static_cast<size_t>(index)]->Beneath(0);
    if (!material && renderer) material = renderer->SharedMaterial();
    return material ? material->Get<T>(name) : missing;
}

float AInstanceAble::GetFloat(std::string_view propName, int index) { return GetProperty(propName, index, 0.0f); }
int AInstanceAble::GetInt(std::string_view propName, int index) { return GetProperty(propName, index, 0); }
Color AInstanceAble::GetColor(std::string_view propName, int index) {
    return GetProperty(propName, index, Color::White);
}
Vector4 AInstanceAble::GetVector(std::string_view propName, int index) {
    return GetProperty(propName, index, Vector4());
}

template<class T> void AInstanceAble::GetValues(std::string_view propName, std::vector<T>& values) {
    ModifyRenders();
    values.clear();
    const engine::ShaderId id = propName;
    // The values carry no key. BlendValues pairs them with materials by visiting order alone, so
    // both loops must visit libraries and slots in the same way.
    for (LibRender* library : m_pLibRenders)
        library->EachRuntime(-1, [&](const Material& shown, int slot) {
            const Material* beneath = library->Beneath(slot);
            values.push_back((beneath ? *beneath : shown).Get<T>(id));
        });
}

template<class T>
void AInstanceAble::BlendValues(
    std::string_view propName, const std::vector<T>& values, const T& target, float factor) {
    ModifyRenders();
    const engine::ShaderId id = propName;
    // Counts across all libraries, as GetValues filled one flat list. Slots beyond its end are
    // left alone. A factor of 0 gives the stored value and 1 the target: 2 towards 10 at 0.25
    // gives 1.5 + 2.5 = 4.
    size_t next = 0;
    for (LibRender* library : m_pLibRenders)
        library->EachRuntime(-1, [&](const Material&, int slot) {
            if (next < values.size()) library->SetValue(slot, id, values[next++] * (1 - factor) + target * factor);
        });
}

// The templates are defined in this source file, so each value type used elsewhere must be
// instantiated here, or the program will not link.
template void AInstanceAble::GetValues(std::string_view, std::vector<float>&);
template void AInstanceAble::GetValues(std::string_view, std::vector<Color>&);
template void AInstanceAble::GetValues(std::string_view, std::vector<Vector4>&);
template void AInstanceAble::BlendValues(std::string_view, const std::vector<float>&, const float&, float);
template void AInstanceAble::BlendValues(std::string_view, const std::vector<Color>&, const Color&, float);
template void AInstanceAble::BlendValues(std::string_view, const std::vector<Vector4>&, const Vector4&, float);

void AInstanceAble::SetMaterial(Material* material, int index, bool bAutoDestroy) {
    // An immediate change is a blend with no duration, so it shares the path of LerpToMaterial.
    LerpToMaterial(material, 0, index, 0, {}, bAutoDestroy);
}

void AInstanceAble::LerpToMaterial(Material* material, float fLerpTime, int index, float fKeepTime,
    std::string_view /*propertyName*/, bool bAutoDestroy) {
    ModifyRenders();
    MaterialLibrarys::LerpToMaterial(m_pLibRenders, material, fLerpTime, index, fKeepTime, {}, bAutoDestroy);
    StartSteps();
}

void AInstanceAble::FadeoutMaterial() {
    MaterialLibrarys::FadeoutLerpMaterial(m_pLibRenders);
    StartSteps();
}

void AInstanceAble::ReplaceShader(std::string_view name, int materialIndex) {
    ModifyRenders();
    MaterialLibrarys::ReplaceShader(m_pLibRenders, name, materialIndex);
}

void AInstanceAble::EnableKeyWorld(std::string_view keyWorld, bool bEnable, int materialIndex) {
    ModifyRenders();
    MaterialLibrarys::EnableKeyWorld(m_pLibRenders, keyWorld, bEnable, materialIndex);
}

void AInstanceAble::ClearMaterialBlock() {
    // The libraries stay with the instance for its next use; OnDestroy is what hands them back.
    for (LibRender* library : m_pLibRenders) library->Restore(false);
}

// ---- Other components

Component* AInstanceAble::FindComponent(const TypeInfo& type) const {
    for (Component* component : Owner().Components())
        if (component->Type().IsA(type)) return component;
    return nullptr;
}

Component* AInstanceAble::FindBehaviour(const TypeInfo& type) {
    if (const Ref<Component>* known = m_vComponents.Find(type.hash)) return known->Get();

    Component* found = FindComponent(type);
    // The entry is kept under the type asked for, not the one found, so a base and a derived type
    // can lead to the same component.
    m_vComponents[type.hash] = found;
    return found;
}

Component* AInstanceAble::AddBehaviour(const TypeInfo& type, const TypeInfo& wanted) {
    if (const Ref<Component>* known = m_vComponents.Find(type.hash)) return known->Get();

    Component* added = Owner().Add(type);
    if (!added || !added->Type().IsA(wanted)) return nullptr;
    m_vComponents[type.hash] = added;
    return added;
}

void AInstanceAble::EnableBehaviour(const TypeInfo& type, bool isEnabled) {
    // Only the cache is consulted, so a component that was not looked up or added through this
    // instance is left as it is.
    const Ref<Component>* known = m_vComponents.Find(type.hash);
    if (known && *known) (*known)->SetEnabled(isEnabled);
}

// ---- Listeners

void AInstanceAble::Notify(EInstanceCallbackType type) {
    m_vCallbacks.Call(&IInstanceAbleCallback::OnInstanceCallback, this, type);
}

void AInstanceAble::OnEnable() { Notify(EInstanceCallbackType::Enable); }
void AInstanceAble::OnDisable() { Notify(EInstanceCallbackType::Disiable); }

void AInstanceAble::OnTriggerEnter(Collider& other) {
    Logger::Info("OnTriggerEnter:" + other.Name());
    Notify(EInstanceCallbackType::ColliderEnter);
}

void AInstanceAble::OnTriggerStay(Collider& other) {
    Logger::Info("OnTriggerStay:" + other.Name());
    Notify(EInstanceCallbackType::ColliderStay);
}

void AInstanceAble::OnTriggerExit(Collider& other) {
    Logger::Info("OnTriggerExit:" + other.Name());
    Notify(EInstanceCallbackType::ColliderExit);
}

// ---- Lifetime

void AInstanceAble::Awake() {
    m_bActive = true;
    m_bRecyled = false;
    ResetDelayDestroyParam();
    RememberLayer();
}

void AInstanceAble::OnPoolAwake() {
    ResetDelayDestroyParam();
    // This does nothing if Awake has already noted the layers.
    RememberLayer();
    ClearMaterialBlock();
    ResetLayer();
}

// The pool has undone the last user's material changes before the instance was enabled, which may have made new ones.
void AInstanceAble::OnPoolReady() {
    m_bRecyled = false;
    ResetDelayDestroyParam();
    ResetLayer();
}

void AInstanceAble::OnPoolStart() {
    ResetDelayDestroyParam();
    if (auto* pools = InstancePools::Current()) pools->OnStart(*this);
}

void AInstanceAble::OnRecyle() {
    m_Use.Expire();
    if (auto* pools = InstancePools::Current()) pools->OnEnd(*this);
    ResetDelayDestroyParam();
    lastUseTime = theClock.time;
    // The flag is raised so that the exchange in SetUnActive succeeds and moves the instance away,
    // even if its user had already hidden it.
    m_bActive = m_bRecyled = true;
    SetUnActive();

    ClearMaterialBlock();
    ResetLayer();

    // Listeners hear of the return before they are dropped, and the next user starts with none.
    Notify(EInstanceCallbackType::Recyled);
    m_vCallbacks.Clear();
}

void AInstanceAble::RecyleDestroy(int recyleMax) {
    InstancePools* pools = InstancePools::Current();
    if (!pools || !m_pKind) return RealDestroy();

    // Clears the deadline first, so that Step cannot return the instance a second time.
    ResetDelayDestroyParam();
    pools->DeSpawn(this, recyleMax);
}

void AInstanceAble::ResetDelayDestroyParam() {
    m_nDelayDestroyRecyleMaxCount = 2;
    // Zero means that no destruction is pending, which Step tests for.
    m_fDelayDestroy = 0;
}

// Moves to the actors' root, because its current parent may be destroyed first.
void AInstanceAble::DelayDestroy(float fDelay, int recyleMax) {
    if (fDelay <= 0) return RecyleDestroy(recyleMax);
    // An instance that is already back in the pool must not be given a deadline, which could end
    // its next use.
    if (m_bRecyled) return;

    SetParent(ARootsHandler::ActorsRoot());
    m_nDelayDestroyRecyleMaxCount = recyleMax;
    // This is a point in time, not a remainder: at time 12 a delay of 3 gives 15, and the first
    // step from then on acts. Another call replaces the deadline.
    m_fDelayDestroy = theClock.time + fDelay;
    StartSteps();
}

void AInstanceAble::StartSteps() {
    // The first step runs at once, and the stepper is added or enabled only if work is left.
    if (Step()) Owner().GetOrAdd<InstanceStepper>().SetEnabled(true);
}

bool AInstanceAble::Step() {
    bool isBusy = false;
    // The |= operator does not short-circuit, so every library advances even when an earlier one
    // is busy.
    for (LibRender* library : m_pLibRenders) isBusy |= library->UpdateLerpMaterial();
    // This resets m_fDelayDestroy, so the result below no longer counts the delay as work.
    if (m_fDelayDestroy > 0 && theClock.time >= m_fDelayDestroy) RecyleDestroy(m_nDelayDestroyRecyleMaxCount);
    return isBusy || m_fDelayDestroy > 0;
}

void AInstanceAble::RealDestroy() {
    // The object outlives this call, because DestroyLater defers its end, so further calls must do
    // nothing.
    if (std::exchange(m_bEnding, true)) return;

    if (auto* pools = InstancePools::Current()) pools->OnDestroy(*this);
    ClearMaterialBlock();
    ResetDelayDestroyParam();
    DestroyLater(&Owner());
}

// An instance that was never active gets no OnDestroy call.
AInstanceAble::~AInstanceAble() { Leave(); }

// Runs from OnDestroy and again from the destructor. The exchange releases the asset only once,
// but the pools can be told repeatedly about one instance and must accept that.
void AInstanceAble::Leave() {
    if (auto* pools = InstancePools::Current()) pools->OnDestroy(*this);
    if (Asset* asset = std::exchange(m_BindAsset, nullptr).Get()) asset->Release(60);
}

void AInstanceAble::OnDestroy() {
    // Turns RealDestroy into a no-op from here on, also for the listeners notified below.
    m_bEnding = true;
    Leave();

    // The member is emptied first, so the instance no longer reaches a library that has been
    // handed back.
    for (LibRender* library : std::exchange(m_pLibRenders, {})) {
        library->Restore(true);
        MaterialLibrarys::RecycleLibray(library);
    }

    Notify(EInstanceCallbackType::Destroy);
    m_vCallbacks.Clear();
}

}
