/*
 * Holds a node's logical state and mirrors it onto the scene instance that displays it. Setters
 * mark what changed; Update runs the freeze timer and the derived logic, then UpdateTransform
 * hands the dirty values to the instance, the server sync and the hooks. An instance arrives
 * through SetObjectAble and leaves through DropObjectAble, while Equip adds and removes the state
 * tied to this node. Since nodes are reused, Construction and FreeDestroy reset them. Hooks can
 * free the node midway, which is why m_pWorld and m_pObjectAble are tested again after them.
 */
#include "world/AWorldNode.h"

#include "actionevent/RootsLayerer.h"
#include "core/BaseUtil.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Collider.h"
#include "framework/instance/AURPPostWorker.h"
#include "framework/instance/InstanceOperiaon.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/BaseConfig.h"
#include "world/AServerSync.h"
#include "world/World.h"

namespace morvane {

REGISTER(AWorldNode)

ShareFrameParams* AWorldNode::GetShareFrameParams() const {
    auto* framework = As<AFramework>(m_pGame);
    return framework ? &framework->shareParams() : nullptr;
}

void AWorldNode::SetContextData(const IContextData* data) {
    // Compares addresses, so new contents behind the same pointer do not count as a change.
    if (data == m_pContextData) return;
    m_pContextData = data;
    OnContextDataDirty();
}

// ---- Flags

void AWorldNode::SetFlag(EWorldNodeFlag flag, bool bSet) {
    // Lets only real changes through, so setting a flag twice reports it once.
    if (IsFlag(flag) == bSet) return;

    auto bits = static_cast<uint16_t>(flag);
    m_nFlags = bSet ? m_nFlags | bits : m_nFlags & ~bits;
    OnFlagDirty(flag, bSet);
}

void AWorldNode::OnFlagDirty(EWorldNodeFlag flag, bool IsUsed) {
    if (!m_pWorld) return;

    OutSyncData({SvrSyncData::Flag, static_cast<int>(flag), IsUsed});
    switch (flag) {
    case EWorldNodeFlag::Active:
        if (IsUsed) Report(EWorldNodeStatus::Active);
        break;
    case EWorldNodeFlag::Destroy:
        if (IsUsed) Report(EWorldNodeStatus::Destroy);
        break;
    case EWorldNodeFlag::Visible:
        // UpdateTransform moved the hidden instance away, so its real position must be written
        // again even if the node has not moved.
        m_Transform.bDirtyPos = true;
        Report(IsUsed ? EWorldNodeStatus::Visible : EWorldNodeStatus::Hide);
        break;
    case EWorldNodeFlag::Killed:
        // Dying and reviving both end a freeze, however many holds it has, before the world hears
        // of the change.
        ResetFreeze();
        Report(IsUsed ? EWorldNodeStatus::Killed : EWorldNodeStatus::Revive);
        break;
    default: break;
    }
}

void AWorldNode::Report(EWorldNodeStatus status) {
    if (m_pWorld) m_pWorld->OnWorldNodeCallback(this, status);
}

bool AWorldNode::IsCanLogic() const {
    return IsActived() && IsLogicEnable() && !IsFlag(EWorldNodeFlag::Destroy) && !IsKilled();
}

void AWorldNode::SetDestroy() {
    m_fDestoryDelta = 0;
    SetFlag(EWorldNodeFlag::Destroy, true);
}

// ---- Freezing

void AWorldNode::Freezed(bool bToggle, FFloat fDuration) {
    // Freezes without a duration are counted: two of them need two releases. A timed freeze holds
    // the counter at 1, so a single release or the timer ends it.
    bool wasFrozen = IsFreezed(), isTimed = m_fFreezeDuration > 0;
    if (!bToggle) {
        // Surplus releases stop at 0; a negative count would swallow the next freeze.
        m_nFreezeCounter = std::max(m_nFreezeCounter - 1, 0);
        if (m_nFreezeCounter == 0) m_fFreezeDuration = 0;
    } else {
        // A new duration replaces the remaining one, even a longer one: 1 s given with 5 s left
        // leaves 1 s.
        if (fDuration > 0) m_fFreezeDuration = fDuration;
        m_nFreezeCounter = isTimed || fDuration > 0 ? 1 : m_nFreezeCounter + 1;
    }

    if (IsFreezed() != wasFrozen) OnFreezed(!wasFrozen);
}

void AWorldNode::UpdateFreeze(FFloat fFrameTime) {
    if (!IsFreezed() || m_fFreezeDuration <= 0) return;

    m_fFreezeDuration -= fFrameTime;
    if (m_fFreezeDuration <= 0) ResetFreeze();
}

void AWorldNode::ResetFreeze() {
    bool wasFrozen = IsFreezed();
    // Cleared before OnFreezed, so that the hook already finds the node thawed.
    m_nFreezeCounter = 0;
    m_fFreezeDuration = 0;
    if (wasFrozen) OnFreezed(false);
}

void AWorldNode::OnFreezed(bool freeze) {
    if (m_pObjectAble) m_pObjectAble->OnFreezed(freeze);
    OutSyncData({SvrSyncData::Freeze, freeze});
}

// ---- Transform and terrain

void AWorldNode::SetDirection(const FVector3& vDir) {
    // Vectors shorter than 0.1 keep the old heading: a length of 0.05 gives 0.0025, below the
    // limit on the square.
    if (vDir.sqrMagnitude() >= 0.01f) m_Transform.SetDirection(vDir);
}

bool AWorldNode::RayHit(const Ray& ray) {
    Vector3 position = static_cast<Vector3>(GetPosition());
    // A cheap test before the box: a ray that has sunk below the node's position at the node's
    // distance counts as a miss.
    if (ray.At(Distance(ray.origin, position)).y < position.y) return false;

    // The node may have moved since UpdateTransform last placed the box.
    m_BoundBox.SetTransform(m_Transform.GetMatrix());
    return m_BoundBox.RayHit(ray);
}

void AWorldNode::SetTerrain(const FVector3& terrain) {
    // The instance receives only the height, so a change in x or z needs no update.
    if (terrain.y != m_vTerrain.y) m_bDirtyTerrainY = true;
    m_vTerrain = terrain;
}

void AWorldNode::SetTerrain(const FVector3& terrain, const FVector3& up) {
    m_vTerrainUp = up;
    SetTerrain(terrain);
}

bool AWorldNode::IsTerrainBelow(const FVector3& curPos, float factor) const {
    // The dot product is the height above the terrain plane. With an upright normal, terrain at 2
    // and a position at 1.5, it is -0.5, which is below a factor of 0.
    return FVector3::Dot(curPos - GetTerrain(), m_vTerrainUp) < factor;
}

FVector3 AWorldNode::LimitTerrain(const FVector3& position) const { return IsTerrainBelow() ? GetTerrain() : position; }

FFloat AWorldNode::DiffTerrainHeight() const {
    return BaseUtil::PointDistancePlane(m_vTerrainUp, GetTerrain(), GetPosition());
}

FVector3 AWorldNode::ProjectileTerrain(const FVector3& vPosition) const {
    return BaseUtil::ProjectPointOnPlane(m_vTerrainUp, GetTerrain(), vPosition);
}

// ---- The scene instance

void AWorldNode::SetInstanceOperiaon(InstanceOperiaon* pOp) { InstanceOperiaon::Replace(m_pInstanceOperiaon, pOp); }

// A dead node still takes its instance, as it may be revived.
void AWorldNode::OnSpawnSign(InstanceOperiaon& pOp) const {
    if (IsDestroy()) pOp.SetUsed(false);
}

void AWorldNode::OnSpawnCallback(const InstanceOperiaon& pOp) {
    // Cleared first, because the hooks run by SetObjectAble may request another instance, whose
    // operation would be lost if this came after.
    m_pInstanceOperiaon = nullptr;
    m_bLoadCompleted = true;
    SetObjectAble(pOp.GetAble());
}

// An instance can be recycled without its node (effects end by themselves) and then be handed to another owner.
void AWorldNode::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (!IsGone(eType)) return;

    Equip(*pAble, false);
    // Lets go without RecyleDestroy, as the instance is already leaving.
    if (m_pObjectAble == pAble) DropObjectAble();
}

// Returns the instance, unless the hook has destroyed it.
AInstanceAble* AWorldNode::DropObjectAble() {
    // The member is emptied before the hook, so a nested call finds nothing to drop a second time.
    Ref<AInstanceAble> able = std::exchange(m_pObjectAble, nullptr);
    if (able) log::Guard(Type().name, [&] { OnInnerLoseObject(*able); });
    return able.Get();
}

AInstanceAble* AWorldNode::DetachObjectAble() {
    AInstanceAble* able = DropObjectAble();
    if (!able) return nullptr;

    // The caller takes over the instance, so its later callbacks must not reach this node.
    able->UnRegisterCallback(this);
    Equip(*able, false);
    return able;
}

void AWorldNode::SetObjectAble(AInstanceAble* instanceAble) {
    if (instanceAble == GetObjectAble()) return MarkDirty();

    GiveBack();
    m_pObjectAble = instanceAble;
    // An instance that arrives after the node's destruction goes straight back. It was stored
    // first so that GiveBack can find it.
    if (IsDestroy()) return GiveBack();

    if (instanceAble) {
        instanceAble->RegisterCallback(this);
        Equip(*instanceAble, true);
    }

    OnInnerSpawnObject();
    if (m_pObjectAble) {
        // A negative layer means that none was set, and the instance keeps its own.
        if (m_nRenderlayer >= 0) m_pObjectAble->SetRenderLayer(m_nRenderlayer);
        MarkDirty();
        Report(EWorldNodeStatus::Loaded);
    }
    if (!m_pWorld) return; // a callback has cleared the world

    // Applied at once, so the instance does not wait for the next Update at the place where it was
    // loaded.
    UpdateTransform();
    if (auto* layerer = RootsLayerer::GetInstance()) layerer->CheckFuzzyMatchLayer(this);
}

// Makes the next UpdateTransform apply all values to the instance.
void AWorldNode::MarkDirty() {
    m_bDirtyTerrainY = m_Transform.bDirtyPos = m_Transform.bDirtyEuler = m_Transform.bDirtyScale = true;
}

void AWorldNode::GiveBack() {
    // The callback stays registered, so OnInstanceCallback can still remove this node's equipment
    // when the instance reports its end.
    if (AInstanceAble* able = DropObjectAble()) able->RecyleDestroy(2);
}

// Adds or removes the state that an instance has only while it displays this node.
void AWorldNode::Equip(AInstanceAble& able, bool isShown) const {
    // Called even for a node without PyhsicCtl, to switch off a controller that the instance may
    // already carry.
    ToggleController(able, isShown && IsPhysicCtl());
    if (IsColliderAble()) ToggleCollider(able, isShown);
    if (IsFreezed()) able.OnFreezed(isShown);
}

void AWorldNode::ToggleController(AInstanceAble& able, bool isOn) {
    // Switching off disables an existing controller but does not create one.
    if (isOn) able.GetObject()->GetOrAdd<CharacterController>();
    if (auto* controller = able.GetComponent<CharacterController>()) controller->SetEnabled(isOn);
}

void AWorldNode::ToggleCollider(AInstanceAble& able, bool isOn) const {
    Collider* collider = m_pColliderType ? able.AddBehaviour<Collider>(m_pColliderType) : nullptr;
    if (!collider) return;

    collider->isTrigger = m_bTriggerCollider;
    collider->SetEnabled(isOn);
}

void AWorldNode::SetPhysicCtl(bool bSet) {
    if (m_pObjectAble && bSet != IsPhysicCtl()) ToggleController(*m_pObjectAble, bSet);
    SetFlag(EWorldNodeFlag::PyhsicCtl, bSet);
}

void AWorldNode::SetColliderAble(bool bAble, const TypeInfo& type, bool isTrigger) {
    // While the collider is on, another type or trigger setting is ignored; switch it off first to
    // change them.
    if (bAble == IsColliderAble()) return;

    if (bAble) {
        m_pColliderType = &type;
        m_bTriggerCollider = isTrigger;
    }
    if (m_pObjectAble) ToggleCollider(*m_pObjectAble, bAble);
    SetFlag(EWorldNodeFlag::ColliderAble, bAble);
}

Transform* AWorldNode::FindBindSlot(std::string_view) const {
    return m_pObjectAble ? m_pObjectAble->GetTransorm() : nullptr;
}

// ---- Render layer

void AWorldNode::SetRenderLayer(int layer) {
    // Stored before the early return: if layer 5 is imposed from outside and the node asks for 5,
    // nothing changes on screen, but 5 remains when the imposed layer is lifted.
    m_nOwnRenderlayer = layer;
    if (layer == m_nRenderlayer) return;

    m_nRenderlayer = layer;
    if (m_pObjectAble && layer < 0) m_pObjectAble->ResetLayer();
    else if (m_pObjectAble) m_pObjectAble->SetRenderLayer(layer);
    m_vRenderLayerChangeCallback.Call(&IRenderLayerCallback::OnChangeRenderLayer, layer, true);
}

void AWorldNode::OnChangeRenderLayer(int layer, bool bApply) {
    // Differs from -1 and from the layer numbers, so SetRenderLayer does not return early and
    // applies the layer again.
    constexpr int Unknown = -2;
    // SetRenderLayer overwrites the node's own layer, so it is put back below. With own layer 3
    // and 7 imposed, the node shows 7 and later returns to 3.
    const int own = m_nOwnRenderlayer;
    if (!bApply) m_nRenderlayer = Unknown; // the instance is on the layer from before, which may not be `own` any more
    SetRenderLayer(bApply ? layer : own);
    m_nOwnRenderlayer = own;
}

void AWorldNode::ResetLayerChangeCallback() {
    m_nRenderlayer = m_nOwnRenderlayer = -1;
    // Listeners fall back to their own layers before the list forgets them.
    m_vRenderLayerChangeCallback.Call(&IRenderLayerCallback::OnChangeRenderLayer, -1, false);
    m_vRenderLayerChangeCallback.Clear();
}

// ---- Server sync and triggers

AServerSync* AWorldNode::GetServerSync() const {
    AServerSync* sync = m_pServerSync.Get();
    return sync && sync->GetNode() == this ? sync : nullptr; // its owner may have detached or moved it
}

void AWorldNode::SetServerSync(AServerSync* serverSync) {
    AServerSync* previous = GetServerSync();
    if (serverSync == previous) return;

    // Emptied before Destroy, so that records sent from its hook do not go to the sync being
    // detached.
    m_pServerSync = nullptr;
    if (previous) previous->Destroy();

    m_pServerSync = serverSync;
    if (serverSync) serverSync->Awake(this);
}

void AWorldNode::OutSyncData(const SvrSyncData& syncData) {
    if (AServerSync* sync = GetServerSync()) sync->OutSyncData(syncData);
}

// Returns where the node stood at the previous call. The move to its first position does not count.
FVector3 AWorldNode::TakeSweepStart() {
    const FVector3 position = GetPosition();
    // A node created at the origin and then placed at 50 would otherwise sweep from 0 to 50 and
    // hit what lies between.
    const FVector3 start = m_bCanSweep ? m_vSweepStart : position;

    m_vSweepStart = position;
    m_bCanSweep = m_Transform.bPlaced;
    return start;
}

// ---- Lifetime

void AWorldNode::Construction() {
    // Comes before ResetFreeze, which would otherwise send the thaw to the sync of the node's
    // previous use.
    SetServerSync(nullptr);
    m_bLoadCompleted = m_bDirtyTerrainY = m_bCanSweep = false;
    m_nAttackGroup = 0;
    m_fDestoryDelta = 0;
    m_vTerrain = {};
    m_vTerrainUp = FVector3::up;
    ResetFreeze();
    m_nRenderlayer = m_nOwnRenderlayer = -1;
    m_vRenderLayerChangeCallback.Clear();
    m_nFlags = static_cast<uint16_t>(EWorldNodeFlag::Default);
    m_pColliderType = nullptr;
    m_BoundBox.Clear();
}

void AWorldNode::OnCreated() {
    m_fDestoryDelta = 0;
    m_nRenderlayer = m_nOwnRenderlayer = -1;
    m_vRenderLayerChangeCallback.Clear();
    SetServerSync(nullptr);
    ResetFreeze();
    InnerCreated();
}

// Any hook called from here may clear the world and so free this node.
void AWorldNode::Update(FFloat fFrame) {
    if (IsFlag(EWorldNodeFlag::Destroy)) return;

    // Takes the unscaled frame time, so a freeze runs out even while the node's own time stands
    // still.
    UpdateFreeze(fFrame);
    FFloat time = fFrame * GetTimeSpeed();
    if (m_pWorld) log::Guard(Type().name, [&] { InnerUpdate(time); });
    if (m_pWorld) UpdateTransform();
    // Needs no test of m_pWorld, as FreeDestroy detaches the sync.
    if (AServerSync* sync = GetServerSync()) sync->Update(time);

    // 0 means that no delayed destruction is pending. With 0.05 s left, a step of 0.1 s brings it
    // to -0.05 and destroys the node.
    if (m_fDestoryDelta <= 0) return;
    m_fDestoryDelta -= time;
    if (m_fDestoryDelta <= 0) SetDestroy();
}

static Vector3 Shown(const FVector3& v) { return static_cast<Vector3>(v); }

// Changes made while the node is hidden are applied when it is shown again.
void AWorldNode::UpdateTransform() {
    // Returns before the dirty bits are read, which keeps them for the next showing.
    if (!IsVisible()) {
        if (m_pObjectAble) m_pObjectAble->SetPosition(BaseConfig::INVAILD_POS);
        return;
    }

    // The bit stays set until there is an instance and the shadow pass is on, so the height is not
    // lost in the meantime.
    if (m_bDirtyTerrainY && m_pObjectAble && AURPPostWorker::IsEnabledPass(EPostPassType::PlaneShadow)) {
        m_pObjectAble->SetFloat("_GroundHeight", m_vTerrain.y.ToFloat());
        m_bDirtyTerrainY = false;
    }

    // Read in advance, because the blocks below clear the bits.
    const bool isDirty = m_Transform.bDirtyPos || m_Transform.bDirtyEuler || m_Transform.bDirtyScale;
    // Each bit is cleared before its hook runs, so a value set inside the hook is marked dirty
    // again and not forgotten.
    if (std::exchange(m_Transform.bDirtyPos, false)) {
        if (m_pObjectAble) m_pObjectAble->SetPosition(Shown(m_Transform.GetPosition()));
        if (m_pServerSync) OutSyncData({SvrSyncData::Position, m_Transform.GetPosition()});
        OnDirtyPosition();
    }
    if (std::exchange(m_Transform.bDirtyEuler, false)) {
        if (m_pObjectAble) m_pObjectAble->SetEulerAngle(Shown(m_Transform.GetEulerAngle()));
        if (m_pServerSync) OutSyncData({SvrSyncData::EulerAngle, m_Transform.GetEulerAngle()});
        OnDirtyEulerAngle();
    }
    if (std::exchange(m_Transform.bDirtyScale, false)) {
        if (m_pObjectAble) m_pObjectAble->SetScale(Shown(m_Transform.GetScale()));
        if (m_pServerSync) OutSyncData({SvrSyncData::Scale, m_Transform.GetScale()});
        OnDirtyScale();
    }
    if (!isDirty) return;

    if (BaseConfig::bProfilerDebug) RecordTransform();
    m_BoundBox.SetTransform(m_Transform.GetMatrix());
}

void AWorldNode::RecordTransform() {
    // The records pile up until FreeDestroy clears them.
    m_vTransformDebugs.push_back({m_pGame ? static_cast<int>(m_pGame->GetRunTime()) : 0,
        Shown(m_Transform.GetPosition()), Shown(m_Transform.GetEulerAngle()), Shown(m_Transform.GetScale())});
}

// An exception costs only the hook that threw: the node is freed all the same.
void AWorldNode::FreeDestroy() {
    auto guard = [this](auto hook) { log::Guard(Type().name, hook); };

    guard([this] { OnLeaveWorld(); });
    ResetLayerChangeCallback();
    // Comes while the sync and the instance are still attached, so both are told of the thaw.
    guard([this] { ResetFreeze(); });
    m_nInstanceID = 0;
    m_fDestoryDelta = 0;
    m_Transform.Clear();
    SetServerSync(nullptr);
    GiveBack();
    // Follows GiveBack, whose hook may have requested another instance.
    SetInstanceOperiaon(nullptr);
    m_vTransformDebugs.clear();

    guard([this] { OnDestroy(); });
    m_pContextData = nullptr; // so that OnContextDataDirty fires on reuse, even for the same row
    // Cleared last, so that the hooks above can still reach the world; afterwards the null tells a
    // running Update to stop.
    m_pWorld = nullptr;
}

}
