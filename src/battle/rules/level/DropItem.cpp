/*
 * Keeps a pickup's place and scale, and passes them on to the instance that shows it. The instance
 * arrives later than the request: OnSpawnSign refuses it if the item has been destroyed by then,
 * and OnSpawnCallback otherwise adopts it and applies the values stored so far.
 */
#include "battle/rules/level/DropItem.h"

#include "actionevent/RootsLayerer.h"
#include "core/BaseUtil.h"
#include "framework/instance/ATweenEffecter.h"
#include "framework/instance/InstanceOperiaon.h"

namespace morvane {

REGISTER(DropItem)

void DropItem::SetPosition(const Vector3& position) {
    m_Position = position;
    if (m_pAble) m_pAble->SetPosition(position);
}

void DropItem::SetScale(const Vector3& scale) {
    m_Scale = scale;
    if (m_pAble) m_pAble->SetScale(scale);
}

// Measures along the ground's normal: on flat ground at height 0, -0.5 is below and 0 is not.
bool DropItem::IsTerrainBelow() const { return Dot(m_Position - terrain, terrainUp) <= -0.001f; }

Vector3 DropItem::ProjectileTerrain(const Vector3& position) const {
    return BaseUtil::ProjectPointOnPlane(terrainUp, terrain, position);
}

// ---- The instance

ATweenEffecter* DropItem::GetWorldTween() const { return As<ATweenEffecter>(m_pAble); }

void DropItem::OnSpawnSign(InstanceOperiaon& request) const { request.SetUsed(!m_bDestroy); }

void DropItem::OnSpawnCallback(const InstanceOperiaon& request) {
    if (!request.GetAble()) return;

    // A second request replaces the first instance instead of leaking it.
    GiveBack();
    m_pAble = request.GetAble();
    m_pAble->RegisterCallback(this);
    m_pAble->SetPosition(m_Position);
    m_pAble->SetScale(m_Scale); // a reused instance still has the scale of its last pick

    OnInnerSpawnCallback();
    if (auto* layerer = RootsLayerer::GetInstance(); layerer && m_pAble) layerer->CheckFuzzyMatchLayer(m_pAble.Get());
}

// An instance that ends by itself may be handed to another owner.
void DropItem::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (IsGone(eType) && m_pAble == pAble) m_pAble = nullptr;
}

void DropItem::GiveBack() {
    // The member is emptied first, so a callback during the recycling no longer matches it.
    if (const Ref<AInstanceAble> able = std::exchange(m_pAble, nullptr)) able->RecyleDestroy();
}

// ---- Life

void DropItem::Clear() {
    static_cast<DropState&>(*this) = {};
    m_Position = {};
    m_Scale = Vector3::One;
    m_bDestroy = false;
    GiveBack();
}

void DropItem::Destroy() {
    Clear();
    // Set last, because Clear resets the flag.
    m_bDestroy = true;
}

}
