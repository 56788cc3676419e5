#include "world/AWorldNode.h"

#include "core/BaseUtil.h"
#include "engine/physics/CharacterController.h"
#include "framework/instance/AURPPostWorker.h"
#include "framework/instance/InstanceOperiaon.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/BaseConfig.h"
#include "world/World.h"

namespace morvane {

REGISTER(AWorldNode)

AFrameworkModule* AWorldNode::GetGameModule() const {
    return m_pWorld ? As<AFrameworkModule>(m_pWorld->GetFramework()) : nullptr;
}
ShareFrameParams* AWorldNode::GetShareFrameParams() const {
    auto* framework = m_pWorld ? As<AFramework>(m_pWorld->GetFramework()) : nullptr;
    return framework ? &framework->shareParams() : nullptr;
}

void AWorldNode::SetContextData(const IContextData* data) {
    if (data == m_pContextData) return;
    m_pContextData = data;
    OnContextDataDirty();
}

// ---- Flags

void AWorldNode::SetFlag(EWorldNodeFlag flag, bool bSet) {
    if (IsFlag(flag) == bSet) return;
    auto bits = static_cast<uint16_t>(flag);
    m_nFlags = bSet ? m_nFlags | bits : m_nFlags & ~bits;
    OnFlagDirty(flag, bSet);
}

void AWorldNode::OnFlagDirty(EWorldNodeFlag flag, bool IsUsed) {
    if (!m_pWorld) return;
    switch (flag) {
    case EWorldNodeFlag::Active:
        if (IsUsed) Report(EWorldNodeStatus::Active);
        break;
    case EWorldNodeFlag::Destroy:
        if (IsUsed) Report(EWorldNodeStatus::Destroy);
        break;
    case EWorldNodeFlag::Visible:
        m_Transform.bDirtyPos = true;
        Report(IsUsed ? EWorldNodeStatus::Visible : EWorldNodeStatus::Hide);
        break;
    case EWorldNodeFlag::Killed:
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
    bool wasFrozen = IsFreezed(), isTimed = m_fFreezeDuration > 0;
    if (!bToggle) {
        m_nFreezeCounter = std::max(m_nFreezeCounter - 1, 0);
        if (m_nFreezeCounter == 0) m_fFreezeDuration = 0;
    } else {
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
    m_nFreezeCounter = 0;
    m_fFreezeDuration = 0;
    if (wasFrozen) OnFreezed(false);
}

// ---- Where it stands

void AWorldNode::SetDirection(const FVector3& vDir) {
    if (vDir.sqrMagnitude() >= 0.01f) m_Transform.SetDirection(vDir);
}

bool AWorldNode::RayHit(const Ray& ray) {
    Vector3 position = static_cast<Vector3>(GetPosition());
    if (ray.At(Distance(ray.origin, position)).y < position.y) return false;
    m_BoundBox.SetTransform(m_Transform.GetMatrix());
    return m_BoundBox.RayHit(ray);
}

void AWorldNode::SetTerrain(const FVector3& terrain) {
    m_bDirtyTerrainY |= terrain.y != m_vTerrain.y;
    m_vTerrain = terrain;
}
void AWorldNode::SetTerrain(const FVector3& terrain, const FVector3& up) {
    m_vTerrainUp = up;
    SetTerrain(terrain);
}
bool AWorldNode::IsTerrainBelow(const FVector3& curPos, float factor) const {
    return FVector3::Dot(curPos - GetTerrain(), m_vTerrainUp) < factor;
}
FVector3 AWorldNode::LimitTerrain(const FVector3& position) const { return IsTerrainBelow() ? GetTerrain() : position; }
FFloat AWorldNode::DiffTerrainHeight() const {
    return BaseUtil::PointDistancePlane(m_vTerrainUp, GetTerrain(), GetPosition());
}
FVector3 AWorldNode::ProjectileTerrain(const FVector3& vPosition) const {
    return BaseUtil::ProjectPointOnPlane(m_vTerrainUp, GetTerrain(), vPosition);
}

// ---- What shows it

void AWorldNode::SetInstanceOperiaon(InstanceOperiaon* request) {
    if (m_pInstanceOperiaon && m_pInstanceOperiaon.Get() != request) m_pInstanceOperiaon->Earse();
    m_pInstanceOperiaon = request;
}

void AWorldNode::OnSpawnSign(InstanceOperiaon& request) {
    if (IsDestroy() || IsKilled()) request.SetUsed(false);
}

void AWorldNode::OnSpawnCallback(InstanceOperiaon& request) {
    m_pInstanceOperiaon = nullptr;
    m_bLoadCompleted = true;
    SetObjectAble(request.pPoolAble.Get());
}

static void EnableBody(AInstanceAble& able, const TypeInfo& type, bool isEnabled, bool isTrigger = false) {
    if (isEnabled)
        if (auto* collider = able.AddBehaviour<Collider>(&type)) collider->isTrigger = isTrigger;
    able.EnableBehaviour(type, isEnabled);
}

static void GiveBack(AInstanceAble* able) {
    if (!able) return;
    EnableBody(*able, CharacterController::type, false);
    able->RecyleDestroy(2);
}

void AWorldNode::SetObjectAble(AInstanceAble* instanceAble) {
    if (instanceAble == GetObjectAble()) return MarkDirty();
    GiveBack(std::exchange(m_pObjectAble, nullptr).Get());
    if (IsDestroy()) return GiveBack(instanceAble);
    m_pObjectAble = instanceAble;
    if (instanceAble) EnableBody(*instanceAble, CharacterController::type, IsPhysicCtl());
    OnInnerSpawnObject();
    if (AInstanceAble* able = GetObjectAble()) {
        if (m_nRenderlayer >= 0) able->SetRenderLayer(m_nRenderlayer);
        MarkDirty();
        Report(EWorldNodeStatus::Loaded);
    }
    UpdateTransform();
}

Transform* AWorldNode::FindBindSlot(std::string_view) const {
    AInstanceAble* able = GetObjectAble();
    return able ? &able->GetTransform() : nullptr;
}

void AWorldNode::SetBody(EWorldNodeFlag flag, const TypeInfo& collider, bool bSet, bool isTrigger) {
    if (AInstanceAble* able = GetObjectAble(); able && IsFlag(flag) != bSet)
        EnableBody(*able, collider, bSet, isTrigger);
    SetFlag(flag, bSet);
}
void AWorldNode::SetPhysicCtl(bool bSet) { SetBody(EWorldNodeFlag::PyhsicCtl, CharacterController::type, bSet, false); }

// ---- Render layer

void AWorldNode::SetRenderLayer(int layer) {
    if (layer == m_nRenderlayer) return;
    m_nRenderlayer = layer;
    if (AInstanceAble* able = GetObjectAble()) layer < 0 ? able->ResetLayer() : able->SetRenderLayer(layer);
    m_vRenderLayerChangeCallback.Call(&IRenderLayerCallback::OnChangeRenderLayer, layer, true);
}

void AWorldNode::ResetLayerChangeCallback() {
    m_nRenderlayer = -1;
    m_vRenderLayerChangeCallback.Call(&IRenderLayerCallback::OnChangeRenderLayer, -1, false);
    m_vRenderLayerChangeCallback.Clear();
}

// ---- Life

void AWorldNode::Construction() {
    m_nAttackGroup = 0;
    m_fDestoryDelta = 0;
    m_vTerrain = {};
    m_vTerrainUp = FVector3::up;
    m_bDirtyTerrainY = m_bLoadCompleted = false;
    ResetFreeze();
    m_nRenderlayer = -1;
    m_vRenderLayerChangeCallback.Clear();
    m_nFlags = static_cast<uint16_t>(EWorldNodeFlag::Default);
    m_BoundBox.Clear();
}

void AWorldNode::OnCreated() {
    m_fDestoryDelta = 0;
    m_nRenderlayer = -1;
    m_vRenderLayerChangeCallback.Clear();
    ResetFreeze();
    InnerCreated();
}

// Whatever is called from here may clear the world, and with it this node.
void AWorldNode::Update(FFloat fFrame) {
    if (IsFlag(EWorldNodeFlag::Destroy)) return;
    UpdateFreeze(fFrame);
    FFloat time = fFrame * GetTimeSpeed();
    if (m_pWorld) InnerUpdate(time);
    if (m_pWorld) UpdateTransform();
    if (m_fDestoryDelta <= 0) return;
    m_fDestoryDelta -= time;
    if (m_fDestoryDelta <= 0) SetDestroy();
}

void AWorldNode::MarkDirty() {
    m_bDirtyTerrainY = m_Transform.bDirtyPos = m_Transform.bDirtyEuler = m_Transform.bDirtyScale = true;
}

static Vector3 Shown(const FVector3& v) { return static_cast<Vector3>(v); }

// What moves while hidden is passed on when the node is shown again.
void AWorldNode::UpdateTransform() {
    if (!IsVisible()) {
        if (m_pObjectAble) m_pObjectAble->SetPosition(BaseConfig::INVAILD_POS);
        return;
    }
    if (m_pObjectAble && m_bDirtyTerrainY && AURPPostWorker::IsEnabledPass(EPostPassType::PlaneShadow)) {
        m_pObjectAble->SetFloat("_GroundHeight", GetTerrain().y.ToFloat(), true);
        m_bDirtyTerrainY = false;
    }
    bool isDirty = m_Transform.bDirtyPos || m_Transform.bDirtyEuler || m_Transform.bDirtyScale;
    if (std::exchange(m_Transform.bDirtyPos, false)) {
        if (m_pObjectAble) m_pObjectAble->SetPosition(Shown(m_Transform.GetPosition()));
        OnDirtyPosition();
    }
    if (std::exchange(m_Transform.bDirtyEuler, false)) {
        if (m_pObjectAble) m_pObjectAble->SetEulerAngle(Shown(m_Transform.GetEulerAngle()));
        OnDirtyEulerAngle();
    }
    if (std::exchange(m_Transform.bDirtyScale, false)) {
        if (m_pObjectAble) m_pObjectAble->SetScale(Shown(m_Transform.GetScale()));
        OnDirtyScale();
    }
    if (!isDirty) return;
    if (BaseConfig::bProfilerDebug) RecordTransform();
    m_BoundBox.SetTransform(m_Transform.GetMatrix());
}

void AWorldNode::RecordTransform() {
    auto* framework = m_pWorld ? m_pWorld->GetFramework() : nullptr;
    m_vTransformDebugs.push_back({framework ? static_cast<int>(framework->GetRunTime()) : 0,
        Shown(m_Transform.GetPosition()), Shown(m_Transform.GetEulerAngle()), Shown(m_Transform.GetScale())});
}

void AWorldNode::FreeDestroy() {
    ResetLayerChangeCallback();
    ResetFreeze();
    m_nInstanceID = 0;
    m_fDestoryDelta = 0;
    m_Transform.Clear();
    GiveBack(std::exchange(m_pObjectAble, nullptr).Get());
    SetInstanceOperiaon(nullptr);
    m_vTransformDebugs.clear();
    OnDestroy();
    m_pContextData = nullptr; // so that the next life hears of its row, be it the same one
    m_pWorld = nullptr;
}

}
