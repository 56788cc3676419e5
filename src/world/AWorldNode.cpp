#include "world/AWorldNode.h"

#include "core/BaseUtil.h"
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

// ---- Render layer

void AWorldNode::SetRenderLayer(int layer) {
    if (layer == m_nRenderlayer) return;
    m_nRenderlayer = layer;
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

// What moves while hidden is passed on when the node is shown again.
void AWorldNode::UpdateTransform() {
    if (!IsVisible()) return;
    bool isDirty = m_Transform.bDirtyPos || m_Transform.bDirtyEuler || m_Transform.bDirtyScale;
    if (std::exchange(m_Transform.bDirtyPos, false)) OnDirtyPosition();
    if (std::exchange(m_Transform.bDirtyEuler, false)) OnDirtyEulerAngle();
    if (std::exchange(m_Transform.bDirtyScale, false)) OnDirtyScale();
    if (!isDirty) return;
    if (BaseConfig::bProfilerDebug) RecordTransform();
    m_BoundBox.SetTransform(m_Transform.GetMatrix());
}

void AWorldNode::RecordTransform() {
    auto* framework = m_pWorld ? m_pWorld->GetFramework() : nullptr;
    auto shown = [](const FVector3& v) { return static_cast<Vector3>(v); };
    m_vTransformDebugs.push_back({framework ? static_cast<int>(framework->GetRunTime()) : 0,
        shown(m_Transform.GetPosition()), shown(m_Transform.GetEulerAngle()), shown(m_Transform.GetScale())});
}

void AWorldNode::FreeDestroy() {
    ResetLayerChangeCallback();
    ResetFreeze();
    m_nInstanceID = 0;
    m_fDestoryDelta = 0;
    m_Transform.Clear();
    m_vTransformDebugs.clear();
    OnDestroy();
    m_pContextData = nullptr; // so that the next life hears of its row, be it the same one
    m_pWorld = nullptr;
}

}
