/*
 * Answers what ground lies below a position, and queues and delivers path searches for one
 * framework. GetHeight uses the grid maps if there are any and otherwise casts a ray through
 * LookDown, which IsPhysicHit uses directly. The static functions first find the layers through
 * the framework and then work on that instance. Found paths are delivered in Update, before the
 * derived class gets its turn.
 */
#include "world/terrain/ATerrainLayers.h"

#include "core/CommonUtility.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavMeshQuery.h"
#include "engine/scene/Layers.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/module/AFrameworkModule.h"
#include "world/ETerrainHeightType.h"
#include "world/terrain/ATerrainManager.h"

#include <cmath>

namespace morvane {

REGISTER(ATerrainLayers)

ATerrainLayers::ATerrainLayers() : m_nTerrainLayer(static_cast<int>(1u << (Layers::Index("PhysicLayer") & 31))) {}

// The layer mask stays, since it is set in the constructor and does not depend on the level.
void ATerrainLayers::Clear() {
    EnableTerrainLowerLimit(false);
    SetTerrainLowerLimit(0);
    m_TerrainUp = FVector3::up;
    m_TerrainPos = {};
    m_Zones.zooms.clear();
    m_Grids.Clear();
    m_Searches.Clear();
}

void ATerrainLayers::Update(float fFrameTime) {
    m_Searches.Deliver(fFrameTime > 0);
    OnInnerUpdate(fFrameTime);
}

bool ATerrainLayers::FindPath(AFrameworkBase* framework, std::unique_ptr<IPathSearcher> pathSearcher) {
    ATerrainLayers* layers = ATerrainManager::GetTerrainLayers(framework);
    if (!pathSearcher || !layers) return false;

    // This must precede queueing: AStarSearch takes its snapshot of the grids here, and the search
    // itself may run in the background.
    pathSearcher->SetFramework(framework);
    layers->m_Searches.Add(std::move(pathSearcher));
    return true;
}

// ---- The ground below

ATerrainLayers::Look ATerrainLayers::LookDown(
    const FVector3& curPos, const FVector3& curUp, float distance, const AInstanceAble* pIngore) {
    constexpr FFloat above = CommonUtility::STEP_HEIGHT_LOWER;
    Ray ray(static_cast<Vector3>(curPos + curUp * above), static_cast<Vector3>(-curUp));
    float length = (FFloat(distance) - above).ToFloat();
    auto layers = static_cast<uint32_t>(m_nTerrainLayer);
    if (!pIngore) {
        const bool isHit = Physics::Raycast(ray, length, layers, m_PhysicHit);
        // The result points into a member, so it holds only until the next look.
        return {isHit, isHit ? &m_PhysicHit : nullptr};
    }

    const size_t count = Physics::Raycast(ray, length, layers, m_MutiPhysicHit);
    // If the ray meets nothing but the ignored instance, isHit is true and ground stays null.
    // GetHeight tells this case apart from a real miss.
    Look look{count > 0, nullptr};
    FFloat least = FFloat::MaxValue;
    for (const RaycastHit& hit : std::span(m_MutiPhysicHit).first(count)) {
        if (CommonUtility::IsSubTransform(&hit.collider->GetTransform(), &pIngore->GetTransform())) continue;
        // Measured from the position and not from the ray's start: a surface 0.2 below it wins
        // over one 0.3 above it. On a tie the later hit wins.
        FFloat squared = (FVector3(hit.point) - curPos).sqrMagnitude();
        if (squared <= least) {
            least = squared;
            look.ground = &hit;
        }
    }
    return look;
}

// The height of the highest map here or, between the maps, of the link that leads over the gap.
static float HeightOf(const TerrainGrids& grids, const Vector3& position) {
    const Vector2Int place = TerrainGridSpace::WorldPosToWorldGrid(position);
    bool isOnMap = false;
    int highest = 0;
    for (const auto& gridMap : grids.GetGridMaps()) {
        if (!gridMap->IsContain(place)) continue;
        isOnMap = true;
        highest = std::max(highest, gridMap->GetPositionY());
    }

    // Links count only off the maps, so where a map and a link overlap, the map decides. With
    // neither, the result is the height of grid level 0.
    const TerrainGridLinkOffline* link = isOnMap ? nullptr : grids.FindLinkAt(position);
    if (!link) return TerrainGridSpace::GridPosYToWorldPosY(highest);

    const Vector3 start = TerrainGridSpace::WorldGridToWorldPos(link->lineStart),
                  end = TerrainGridSpace::WorldGridToWorldPos(link->lineEnd);
    // Without y, the position's own height has no influence on how far along the link it is.
    const Vector3 way{end.x - start.x, 0, end.z - start.z};
    // For a link that rises from 2 to 6 over a length of 8, a position 2 along it gives 16 / 64 =
    // 0.25 and so a height of 3. The clamp keeps positions beyond the ends at the height of that
    // end.
    return std::lerp(start.y, end.y, std::clamp(Dot(position - start, way) / Dot(way, way), 0.0f, 1.0f));
}

EPhyTerrain ATerrainLayers::GetHeight(const FVector3& curPos, const FVector3& curUp, FVector3& terrain,
    FVector3& normal, int& mask, float maxDistance, const AInstanceAble* pIngore) {
    terrain = curPos;
    normal = curUp;
    // With grid maps the answer is Hit at any distance. The normal stays `curUp`, `mask` is not
    // written, and the distance and the ignored instance play no part.
    if (!m_Grids.GetGridMaps().empty()) {
        terrain.y = HeightOf(m_Grids, static_cast<Vector3>(curPos));
        AdjustTerrainLower(terrain);
        return EPhyTerrain::Hit;
    }

    const auto [isHit, ground] = LookDown(curPos, curUp, maxDistance, pIngore);
    if (!isHit) {
        terrain = curPos - curUp * CommonUtility::STEP_HEIGHT_LOWER;
        AdjustTerrainLower(terrain);
        return EPhyTerrain::UnHitBelow;
    }
    // Here `terrain` is still the position itself, without the lower limit applied.
    if (!ground) return EPhyTerrain::UnHitBelow;

    if (!pIngore) mask = m_nTerrainLayer;
    terrain = ground->point;
    normal = ground->normal;
    AdjustTerrainLower(terrain);
    return EPhyTerrain::Hit;
}

EPhyTerrain ATerrainLayers::GetHeight(const FVector3& curPos, const FVector3& curUp, FVector3& terrain,
    FVector3& normal, float maxDistance, const AInstanceAble* pIngore) {
    int mask;
    // The qualified call bypasses virtual dispatch, so a derived class that overrides only the
    // overload with a mask does not change this one.
    return ATerrainLayers::GetHeight(curPos, curUp, terrain, normal, mask, maxDistance, pIngore);
}

bool ATerrainLayers::SampleTerrainHeight(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp,
    FFloat& terrainHeight, float distance, const AInstanceAble* pIngore) {
    ATerrainLayers* layers = ATerrainManager::GetTerrainLayers(framework);
    if (!layers) return false;

    terrainHeight = 0;
    FVector3 terrain, normal;
    // Goes through the virtual GetHeight, so ground that a derived class adds counts. On failure
    // the height is 0, but without layers it is not written at all.
    if (layers->GetHeight(curPos, curUp, terrain, normal, distance, pIngore) != EPhyTerrain::Hit) return false;
    terrainHeight = terrain.y;
    return true;
}

void ATerrainLayers::AdjustTerrainHeight(
    AFrameworkBase* framework, FVector3& curPos, const FVector3& curUp, ETerrainHeightType heightType, float) {
    FFloat height;
    if (heightType == ETerrainHeightType::None || !ATerrainManager::GetTerrainLayers(framework)) return;

    // The result is not checked: on a miss the height is 0, so TerrainY puts the position at 0 and
    // TerrainH leaves it as it is.
    SampleTerrainHeight(framework, curPos, curUp, height, 1000);
    if (heightType == ETerrainHeightType::TerrainY) curPos.y = height;
    if (heightType == ETerrainHeightType::TerrainH) curPos.y += height;
}

bool ATerrainLayers::IsPhysicHit(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp,
    FVector3& hitPos, FVector3& hitUp, float distance, const AInstanceAble* pIngore) {
    hitPos = curPos;
    hitUp = curUp;

    ATerrainLayers* layers = ATerrainManager::GetTerrainLayers(framework);
    // LookDown is called directly, so neither the lower limit nor an override of GetHeight affects
    // the hit.
    const RaycastHit* ground = layers ? layers->LookDown(curPos, curUp, distance, pIngore).ground : nullptr;
    if (!ground) return false;

    hitPos = ground->point;
    hitUp = ground->normal;
    return true;
}

bool ATerrainLayers::IsPhysicHit(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp,
    float distance, const AInstanceAble* pIngore) {
    FVector3 hitPos, hitUp;
    return IsPhysicHit(framework, curPos, curUp, hitPos, hitUp, distance, pIngore);
}

bool ATerrainLayers::Raycast(const FVector3& curPos, const FVector3& vDir, FFloat distance, RaycastHit& hit) const {
    Ray ray(static_cast<Vector3>(curPos), static_cast<Vector3>(vDir));
    return Physics::Raycast(ray, distance.ToFloat(), static_cast<uint32_t>(m_nTerrainLayer), hit);
}

bool ATerrainLayers::SampleNavPoition(const FVector3& position, FVector3& navPos, float maxDistance) const {
    // On failure the caller gets its own position back.
    navPos = position;
    NavMeshHit hit;
    auto mesh = Navigation::Mesh();
    if (!mesh || !NavMeshQuery::On(mesh).SamplePosition(static_cast<Vector3>(position), maxDistance, hit)) return false;

    navPos = hit.position;
    return true;
}

void ATerrainLayers::AdjustTerrainLower(FVector3& curPos) const {
    // This only ever raises a position: with a limit of 0, a y of -3 becomes 0 and a y of 2 stays.
    if (m_bEnableLowerHeightLimit) curPos.y = FMath::Max(m_fTerrainLowerHeight, curPos.y);
}

void ATerrainLayers::SetTerrainPosition(const FVector3& pos, const FVector3& terraionUp) {
    m_TerrainPos = pos;
    m_TerrainUp = terraionUp;
}

}
