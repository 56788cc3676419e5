#include "world/terrain/ATerrainLayers.h"

#include "core/CommonUtility.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavMeshQuery.h"
#include "engine/scene/Layers.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/module/AFrameworkModule.h"
#include "world/ETerrainHeightType.h"
#include "world/terrain/ATerrainManager.h"
#include "world/World.h"

#include <climits>

namespace morvane {

REGISTER(ATerrainLayers)

ATerrainLayers::ATerrainLayers() : m_nTerrainLayer(static_cast<int>(1u << (Layers::Index("PhysicLayer") & 31))) {}

void ATerrainLayers::Clear() {
    EnableTerrainLowerLimit(false);
    SetTerrainLowerLimit(0);
    m_TerrainUp = FVector3::up;
    m_TerrainPos = {};
    m_LayerZooms.clear();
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

    pathSearcher->SetFramework(framework);
    layers->m_Searches.Add(std::move(pathSearcher));
    return true;
}

// ---- The ground below

size_t ATerrainLayers::LookDown(const FVector3& curPos, const FVector3& curUp, float distance,
    const AInstanceAble* pIngore, const RaycastHit*& ground) {
    constexpr FFloat above = CommonUtility::STEP_HEIGHT_LOWER;
    Ray ray(static_cast<Vector3>(curPos + curUp * above), static_cast<Vector3>(-curUp));
    float length = (FFloat(distance) - above).ToFloat();
    auto layers = static_cast<uint32_t>(m_nTerrainLayer);
    if (!pIngore) {
        bool isHit = Physics::Raycast(ray, length, layers, m_PhysicHit);
        ground = isHit ? &m_PhysicHit : nullptr;
        return isHit;
    }

    ground = nullptr;
    size_t count = Physics::Raycast(ray, length, layers, m_MutiPhysicHit);
    FFloat least = FFloat::MaxValue;
    for (const RaycastHit& hit : std::span(m_MutiPhysicHit).first(count)) {
        if (CommonUtility::IsSubTransform(&hit.collider->GetTransform(), &pIngore->GetTransform())) continue;
        FFloat squared = (FVector3(hit.point) - curPos).sqrMagnitude();
        if (squared <= least) {
            least = squared;
            ground = &hit;
        }
    }
    return count;
}

EPhyTerrain ATerrainLayers::GetHeight(const FVector3& curPos, const FVector3& curUp, FVector3& terrain,
    FVector3& normal, int& mask, float maxDistance, const AInstanceAble* pIngore) {
    terrain = curPos;
    normal = curUp;
    if (!m_Grids.GetGridMaps().empty()) {
        const Vector2Int worldGrid = WorldPosToWorldGrid(static_cast<Vector3>(curPos));
        int highest = 0;
        for (auto& gridMap : m_Grids.GetGridMaps())
            if (gridMap->IsContain(worldGrid)) highest = std::max(highest, gridMap->GetPositionY());
        terrain.y = GridPosYToWorldPosY(highest);
        AdjustTerrainLower(terrain);
        return EPhyTerrain::Hit;
    }

    const RaycastHit* ground;
    if (LookDown(curPos, curUp, maxDistance, pIngore, ground) == 0) {
        terrain = curPos - curUp * CommonUtility::STEP_HEIGHT_LOWER;
        AdjustTerrainLower(terrain);
        return EPhyTerrain::UnHitBelow;
    }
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
    return ATerrainLayers::GetHeight(curPos, curUp, terrain, normal, mask, maxDistance, pIngore);
}

bool ATerrainLayers::SampleTerrainHeight(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp,
    FFloat& terrainHeight, float distance, const AInstanceAble* pIngore) {
    ATerrainLayers* layers = ATerrainManager::GetTerrainLayers(framework);
    if (!layers) return false;

    terrainHeight = 0;
    FVector3 terrain, normal;
    if (layers->GetHeight(curPos, curUp, terrain, normal, distance, pIngore) != EPhyTerrain::Hit) return false;
    terrainHeight = terrain.y;
    return true;
}

void ATerrainLayers::AdjustTerrainHeight(
    AFrameworkBase* framework, FVector3& curPos, const FVector3& curUp, ETerrainHeightType heightType, float) {
    FFloat height;
    if (heightType == ETerrainHeightType::None || !ATerrainManager::GetTerrainLayers(framework)) return;

    SampleTerrainHeight(framework, curPos, curUp, height, 1000);
    if (heightType == ETerrainHeightType::TerrainY) curPos.y = height;
    if (heightType == ETerrainHeightType::TerrainH) curPos.y += height;
}

bool ATerrainLayers::IsPhysicHit(AFrameworkBase* framework, const FVector3& curPos, const FVector3& curUp,
    FVector3& hitPos, FVector3& hitUp, float distance, const AInstanceAble* pIngore) {
    hitPos = curPos;
    hitUp = curUp;

    ATerrainLayers* layers = ATerrainManager::GetTerrainLayers(framework);
    const RaycastHit* ground;
    if (!layers || layers->LookDown(curPos, curUp, distance, pIngore, ground) == 0 || !ground) return false;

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
    navPos = position;
    NavMeshHit hit;
    auto mesh = Navigation::Mesh();
    if (!mesh || !NavMeshQuery::On(mesh).SamplePosition(static_cast<Vector3>(position), maxDistance, hit)) return false;

    navPos = hit.position;
    return true;
}

void ATerrainLayers::AdjustTerrainLower(FVector3& curPos) const {
    if (m_bEnableLowerHeightLimit) curPos.y = FMath::Max(m_fTerrainLowerHeight, curPos.y);
}

void ATerrainLayers::SetTerrainPosition(const FVector3& pos, const FVector3& terraionUp) {
    m_TerrainPos = pos;
    m_TerrainUp = terraionUp;
}

// ---- The playable area

void ATerrainLayers::AddTerrainZoom(
    AFrameworkBase* framework, int guid, const std::vector<Vector3>& vPolygon, const Vector3& centerPos, bool bClear) {
    if (auto* layers = ATerrainManager::GetTerrainLayers(framework))
        layers->OnAddTerrainZoom(guid, vPolygon, centerPos, bClear);
}

void ATerrainLayers::RemoveTerrainZoom(AFrameworkBase* framework, int guid) {
    if (auto* layers = ATerrainManager::GetTerrainLayers(framework)) layers->OnRemoveTerrainZoom(guid);
}

const ATerrainLayers::Zoom* ATerrainLayers::FindZoom(const FVector3& position) const {
    for (const Zoom& zoom : m_LayerZooms)
        if (FFloat(zoom.start.z) <= position.z && position.z <= FFloat(zoom.end.z)) return &zoom;
    return nullptr;
}

static bool IsContain(const ATerrainLayers::Zoom& zoom, const FVector3& position) {
    return std::ranges::any_of(zoom.polygons, [&](const ATerrainLayers::Polygon& polygon) {
        return CommonUtility::ContainsConvexPolygonPoint(polygon.points, static_cast<Vector3>(position));
    });
}

// Returns the limit region's range on an axis, or no limit if the range is 0.5 or less.
static std::pair<FFloat, FFloat> LimitOf(const World& world, FFloat FVector3::*axis) {
    FFloat min = world.GetMinLimitRegion().*axis, max = world.GetMaxLimitRegion().*axis;
    return max - min > FFloat::half ? std::pair(min, max) : std::pair(FFloat::MinValue, FFloat::MaxValue);
}

// Flying movers are stopped by the obstacles below them. Between the maps, links can be walked on.
static bool IsFreeCell(const TerrainGrids& grids, const FVector3& position) {
    const Vector3 place(position);
    const GridNode& cell = grids.GetGridBelow(place);
    return cell.IsValid() ? !cell.IsState(EGridState::Obstacle) : grids.FindLinkAt(place) != nullptr;
}

int ATerrainLayers::CheckInZooms(AFrameworkBase* pFramework, const FVector3& vPosition, bool bOnlyAxisX) {
    const ATerrainLayers* layers = ATerrainManager::GetTerrainLayers(pFramework);
    if (!layers) return 0;

    const World* world = As<AFramework>(pFramework)->world();
    auto isBeyond = [&](FFloat FVector3::*axis) {
        if (!world) return false;
        auto [min, max] = LimitOf(*world, axis);
        return vPosition.*axis < min || vPosition.*axis > max;
    };

    int result = isBeyond(&FVector3::x);
    if (bOnlyAxisX && result) return result;
    if (!bOnlyAxisX && isBeyond(&FVector3::z)) result |= 2;

    if (!layers->m_Grids.GetGridMaps().empty() && !IsFreeCell(layers->m_Grids, vPosition)) return 3;

    if (layers->m_LayerZooms.empty()) return result;
    const Zoom* zoom = layers->FindZoom(vPosition);
    if (!zoom) return result | 2;
    return IsContain(*zoom, vPosition) ? result : result | 1;
}

int ATerrainLayers::CheckInZooms(const AWorldNode* pNode, bool bOnlyAxisX) {
    return pNode ? CheckInZooms(pNode->GetGameModule(), pNode->GetPosition(), bOnlyAxisX) : 0;
}

int ATerrainLayers::CheckStepInZooms(AFrameworkBase* pFramework, const FVector3& vFrom, const FVector3& vTo) {
    int violated = CheckInZooms(pFramework, vTo, false);
    const int before = violated ? CheckInZooms(pFramework, vFrom, false) : 0;
    if (!before) return violated;

    FVector3 inside = vFrom;
    LimitInWorldZooms(pFramework, inside);
    const ATerrainLayers& layers = *ATerrainManager::GetTerrainLayers(pFramework);
    layers.LimitInZoom(inside);

    // Beyond the end of a zone, its sides go on.
    const FVector3 beside(vTo.x, vTo.y, inside.z);
    if (const Zoom* zoom = layers.FindZoom(beside); zoom && !IsContain(*zoom, beside)) violated |= 1;

    auto leadsAway = [&](FFloat FVector3::*axis) {
        const FFloat from = vFrom.*axis, to = vTo.*axis, back = inside.*axis;
        return (to < from && from < back) || (to > from && from > back);
    };
    const int away = leadsAway(&FVector3::x) | leadsAway(&FVector3::z) << 1;

    // A limit that the mover was beyond already forbids only steps further away.
    return violated & (away | ~before);
}

void ATerrainLayers::LimitInWorldZooms(AFrameworkBase* pFramework, FVector3& vPosition) {
    const World* world = ATerrainManager::GetTerrainLayers(pFramework) ? As<AFramework>(pFramework)->world() : nullptr;
    if (!world) return;

    auto limit = [&](FFloat FVector3::*axis) {
        auto [min, max] = LimitOf(*world, axis);
        vPosition.*axis = FMath::Clamp(vPosition.*axis, min, max);
    };
    limit(&FVector3::x);
    limit(&FVector3::z);
}

static FVector3 CenterOf(const ATerrainLayers::Polygon& polygon, FFloat height) {
    FVector3 sum;
    for (const Vector3& corner : polygon.points) sum += corner;
    return {sum.x / polygon.points.size(), height, sum.z / polygon.points.size()};
}

// The fixed-point part of TestPolygonInsection. Products are kept in 128 bits, so large zones do not overflow.
static FFloat FindBorder(const ATerrainLayers::Polygon& polygon, const FVector3& point, FVector3& border) {
    using Wide = __int128;
    auto cross = [](const FVector3& a, const FVector3& b) {
        return Wide(a.x._val) * b.z._val - Wide(a.z._val) * b.x._val;
    };
    const auto& corners = polygon.points;
    if (corners.size() < 3) return FFloat::MaxValue;

    const FVector3 center = CenterOf(polygon, point.y), way = point - center;
    FFloat least = FFloat::MaxValue;
    for (size_t i = 0; i < corners.size(); ++i) {
        const FVector3 corner = corners[i], edge = FVector3(corners[(i + 1) % corners.size()]) - corner;
        const int sign = cross(way, edge) < 0 ? -1 : 1;
        const Wide whole = sign * cross(way, edge); // the denominator of the next two fractions
        const Wide alongWay = sign * cross(corner - center, edge), alongEdge = sign * cross(corner - center, way);
        if (whole == 0 || alongWay < 0 || alongEdge < 0 || alongEdge > whole) continue;

        const FVector3 crossing = center + FVector3::Each([&](auto axis) {
            return FFloat::Raw(static_cast<int64_t>((way.*axis)._val * alongWay / whole));
        });
        const FFloat squared = (crossing - point).sqrMagnitude();
        const bool isBeyondPoint = alongWay > whole && squared > 0; // a point on the border still counts
        if (isBeyondPoint || squared >= least) continue;

        border = crossing;
        least = squared;
    }
    return least;
}

// Half of a polygon's border counts as outside, so this moves a border point towards the centre until it is inside.
static FVector3 StepInside(const ATerrainLayers::Polygon& polygon, const FVector3& border) {
    constexpr FFloat FirstStep = FFloat::Raw(110); // a node ignores moves shorter than 0.01
    const FVector3 center = CenterOf(polygon, border.y);
    for (FFloat step = FirstStep;; step *= 2) {
        const FVector3 position = FMath::MoveTowards(border, center, step);
        if (position == center ||
            CommonUtility::ContainsConvexPolygonPoint(polygon.points, static_cast<Vector3>(position)))
            return position;
    }
}

void ATerrainLayers::LimitInZooms(AFrameworkBase* pFramework, FVector3& vPosition) {
    const ATerrainLayers* layers = ATerrainManager::GetTerrainLayers(pFramework);
    if (!layers) return;

    LimitInWorldZooms(pFramework, vPosition);
    layers->LimitInZoom(vPosition);
    layers->LimitInGridMaps(pFramework, vPosition);
}

void ATerrainLayers::LimitInZoom(FVector3& vPosition) const {
    // Beyond the end of a zone, it first moves there.
    const Zoom* zoom = FindZoom(vPosition);
    if (!zoom && !m_LayerZooms.empty()) {
        auto endOf = [z = vPosition.z](const Zoom& near) { return FMath::Clamp(z, near.start.z, near.end.z); };
        zoom = &*std::ranges::min_element(
            m_LayerZooms, {}, [&](const Zoom& near) { return FMath::Abs(endOf(near) - vPosition.z); });
        vPosition.z = endOf(*zoom);
    }
    if (!zoom || IsContain(*zoom, vPosition)) return;

    // Each polygon is tested from where the previous ones have moved the position.
    FFloat least = FFloat::MaxValue;
    const Polygon* nearest = nullptr;
    for (const Polygon& polygon : zoom->polygons) {
        FVector3 border;
        FFloat squared = FindBorder(polygon, vPosition, border);
        if (squared == FFloat::MaxValue || squared > least) continue;

        vPosition = border;
        least = squared;
        nearest = &polygon;
    }
    if (nearest) vPosition = StepInside(*nearest, vPosition);
}

// Returns two corners of the area that all grid maps cover together.
static std::pair<Vector2Int, Vector2Int> AreaOf(const TerrainGrids& grids) {
    Vector2Int min{INT_MAX, INT_MAX}, max{INT_MIN, INT_MIN};
    for (const auto& gridMap : grids.GetGridMaps()) {
        min = Min(min, gridMap->GetStandMin());
        max = Max(max, gridMap->GetStandMax());
    }
    return {min, max};
}

// Searches outwards in square rings of cells, as maps can be large.
void ATerrainLayers::LimitInGridMaps(AFrameworkBase* pFramework, FVector3& vPosition) const {
    if (m_Grids.GetGridMaps().empty() || IsFreeCell(m_Grids, vPosition)) return;

    const auto [min, max] = AreaOf(m_Grids);
    const FVector3 first = WorldGridToWorldPos(min, 0), end = WorldGridToWorldPos(max, 0);
    const FVector3 origin(
        FMath::Clamp(vPosition.x, first.x, end.x), vPosition.y, FMath::Clamp(vPosition.z, first.z, end.z));
    const Vector2Int start = WorldPosToWorldGrid(static_cast<Vector3>(origin)) / WholeCell;

    FFloat least = FFloat::MaxValue;
    auto visit = [&](int column, int row) {
        FVector3 place = WorldGridToWorldPos((start + Vector2Int{column, row}) * WholeCell, 0);
        place.y = origin.y;
        const FFloat squared = (place - origin).sqrMagnitude();
        if (squared >= least || CheckInZooms(pFramework, place, false) != 0) return;

        least = squared;
        vPosition = place;
    };

    int last = std::max(max.x - min.x, max.y - min.y) / WholeCell + 1;
    for (int ring = 0; ring <= last; ++ring) {
        for (int i = -ring; i <= ring; ++i) {
            visit(i, -ring);
            visit(i, ring);
            visit(-ring, i);
            visit(ring, i);
        }
        // The sides of the next rings are nearer than the corners of this one.
        if (least < FFloat::MaxValue) last = std::min(last, ring + ring / 2 + 1);
    }
}

FFloat ATerrainLayers::Polygon::TestPolygonInsection(
    const Vector3& point, bool bCheckContain, FVector3& vInsection) const {
    vInsection = point;
    if (bCheckContain && CommonUtility::ContainsConvexPolygonPoint(points, point)) return 0;
    return FindBorder(*this, point, vInsection);
}

}
