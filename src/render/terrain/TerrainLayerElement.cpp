/*
 * Lets an object with colliders act as ground in height queries. It enters the main module's
 * TerrainLayers when it is spawned and leaves when it is recycled or destroyed. TerrainLayers then
 * calls Raycast, which sorts out distant points cheaply before it casts a ray down on the
 * colliders.
 */
#include "render/terrain/TerrainLayerElement.h"

#include "core/BaseUtil.h"
#include "core/CommonUtility.h"
#include "framework/module/ModuleManager.h"
#include "render/terrain/TerrainLayers.h"
#include "world/terrain/ATerrainManager.h"

namespace morvane {

REGISTER(TerrainLayerElement)

void TerrainLayerElement::OnPoolStart() {
    AInstanceAble::OnPoolStart();
    // Drops any earlier registration first, so that a spawn that stops at the next line leaves
    // none behind.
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

// Its reach is twice its largest extent.
bool TerrainLayerElement::IsNear(const Vector3& point) const {
    std::optional<engine::Bounds> all;
    for (const Ref<Collider>& collider : m_Collider) {
        if (!collider) continue;
        if (all) all->Encapsulate(collider->WorldBounds());
        else all = collider->WorldBounds();
    }
    if (!all) return false;

    const Vector3 size = all->Size();
    // A deck of 10 by 1 by 4 reaches 20 from the centre of its bounds.
    const float reach = 2 * std::max({size.x, size.y, size.z});
    return SquaredLength(point - all->center) <= reach * reach;
}

int TerrainLayerElement::Raycast(
    const Vector3& curPos, RaycastHit& rayHit, float maxDistance, const AInstanceAble* pIngore) {
    constexpr float LevelEnough = 0.99f; // the cosine of about 8 degrees
    if (layerHeight <= 0 || m_Collider.empty()) return Miss;

    if (!IsNear(curPos)) return Miss;
    if (pIngore && BaseUtil::IsSubTransform(&GetTransform(), &pIngore->GetTransform())) return Miss;

    // The ray starts above the point, so it also finds a surface slightly higher than the point.
    // maxDistance counts from that raised start.
    const Ray ray(curPos + Vector3::Up * CommonUtility::JUMP_HEIGHT_LOWER.ToFloat(), -Vector3::Up);
    for (const Ref<Collider>& collider : m_Collider) {
        if (!collider || !collider->IsActiveAndEnabled() || !collider->Raycast(ray, maxDistance, rayHit)) continue;

        // A tilted surface carries the point whatever its height: a ramp of 10 degrees has a
        // normal with y near 0.985.
        if (std::abs(rayHit.normal.y) < LevelEnough) return Slope;
        // With the origin at 2 and a thickness of 1, a point at 2.5 is on top and one at 2.4 is
        // not. The first collider hit decides.
        return curPos.y >= GetTransform().Position().y + layerHeight * 0.5f ? OnTop : BelowMiddle;
    }
    return Miss;
}

}
