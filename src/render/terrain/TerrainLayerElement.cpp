#include "render/terrain/TerrainLayerElement.h"

#include "core/BaseUtil.h"
#include "core/CommonUtility.h"
#include "engine/base/Assign.h"
#include "framework/module/ModuleManager.h"
#include "render/terrain/TerrainLayers.h"
#include "world/terrain/ATerrainManager.h"

namespace morvane {

REGISTER(TerrainLayerElement)

void TerrainLayerElement::OnPoolStart() {
    AInstanceAble::OnPoolStart();
    Unregister();
    if (m_Collider.empty() || IsRecyled()) return;

    m_pLayers = As<TerrainLayers>(ATerrainManager::GetTerrainLayers(ModuleManager::mainModule()));
    if (m_pLayers) m_pLayers->AddLayerElement(this);
}

void TerrainLayerElement::OnRecyle() {
    AInstanceAble::OnRecyle();
    Unregister();
}

void TerrainLayerElement::OnDestroy() {
    Unregister();
    AInstanceAble::OnDestroy();
}

void TerrainLayerElement::Unregister() {
    if (m_pLayers) m_pLayers->RemoveLayerElement(this);
    m_pLayers = nullptr;
}

void TerrainLayerElement::Measure() {
    m_fSizeSqr = m_fHalfDepth = 0;
    for (const Ref<Collider>& collider : m_Collider) {
        if (!collider) continue;

        const Vector3 size = collider->WorldBounds().Size();
        const float reach = 2 * std::max({size.x, size.y, size.z});
        m_fSizeSqr = std::max(m_fSizeSqr, reach * reach);
        m_fHalfDepth = std::max(m_fHalfDepth, size.z / 2);
    }
}

int TerrainLayerElement::Raycast(
    const Vector3& curPos, RaycastHit& rayHit, float maxDistance, const AInstanceAble* pIngore) {
    constexpr float LevelEnough = 0.99f; // the cosine of about 8 degrees
    if (layerHeight <= 0 || m_Collider.empty()) return Miss;

    const Matrix4x4& place = GetTransform().LocalToWorld();
    if (Assign(m_Axes, std::array{Xyz(place.Column(0)), Xyz(place.Column(1)), Xyz(place.Column(2))})) Measure();
    const Vector3 origin = GetTransform().Position();
    if (SquaredLength(curPos - origin) > m_fSizeSqr) return Miss;
    if (curPos.z < origin.z - m_fHalfDepth || curPos.z > origin.z + m_fHalfDepth) return Miss;
    if (pIngore && BaseUtil::IsSubTransform(&GetTransform(), &pIngore->GetTransform())) return Miss;

    const Ray ray(curPos + Vector3::Up * CommonUtility::JUMP_HEIGHT_LOWER.ToFloat(), -Vector3::Up);
    for (const Ref<Collider>& collider : m_Collider) {
        if (!collider || !collider->IsActiveAndEnabled() || !collider->Raycast(ray, maxDistance, rayHit)) continue;

        if (std::abs(rayHit.normal.y) < LevelEnough) return Slope;
        return curPos.y >= origin.y + layerHeight * 0.5f ? OnTop : BelowMiddle;
    }
    return Miss;
}

}
