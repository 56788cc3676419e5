/*
 * Holds the grid maps of a terrain and answers where a position stands, whether a straight way is
 * free and how maps are linked. Lookups go through the maps in the order they were added, which
 * settles ties. StraightenPath relies on IsWayFree both to drop points and to insert them at
 * corners. A link is stored once per direction under its pair of ids; the bridge lists beside it
 * only say which maps are joined, and are filled only if both maps are present.
 */
#include "world/terrain/TerrainGrids.h"

#include "core/CommonUtility.h"
#include "core/Logger.h"

#include <algorithm>
#include <climits>

namespace morvane {

std::shared_ptr<const TerrainGrids> TerrainGrids::Snapshot() const {
    auto copy = std::make_shared<TerrainGrids>(*this);
    // The copy still shares its maps with this object, so each is replaced by a map of its own.
    // Otherwise a change to a map here would show in the snapshot.
    for (GridMapPtr& gridMap : copy->m_vGridMaps) gridMap = std::make_shared<TerrainGridMap>(*gridMap);
    return copy;
}

// ---- Maps

bool TerrainGrids::AddGridMap(GridMapPtr gridMap) {
    // Null is refused because the other methods dereference the entries unchecked. A known id
    // still returns true, and the map registered first stays.
    if (!gridMap) return false;
    if (!GetGridMapByID(gridMap->GetID())) m_vGridMaps.push_back(std::move(gridMap));
    return true;
}

bool TerrainGrids::RemoveGridMap(int id) {
    // Bridges go on both sides, but the stored links stay. Adding the map again does not bring its
    // bridges back; that takes another AddTerrainGridLinkOffline.
    m_vBridgeTerrainGridMaps.Remove(id);
    for (auto& [map, bridges] : m_vBridgeTerrainGridMaps) std::erase(bridges, id);
    return std::erase_if(m_vGridMaps, [&](const GridMapPtr& gridMap) { return gridMap->GetID() == id; }) > 0;
}

void TerrainGrids::ClearGridMaps() {
    for (const GridMapPtr& gridMap : m_vGridMaps) gridMap->Destroy();
    Clear();
}

TerrainGridMap* TerrainGrids::GetGridMapByID(int id) const {
    auto found = std::ranges::find(m_vGridMaps, id, [](const GridMapPtr& gridMap) { return gridMap->GetID(); });
    return found == m_vGridMaps.end() ? nullptr : found->get();
}

TerrainGridMap* TerrainGrids::GetGridMap(const Vector3Int& worldGrid, bool bProjectionClosely) const {
    TerrainGridMap* nearest = nullptr;
    int least = 0, levels;
    for (const GridMapPtr& gridMap : m_vGridMaps) {
        if (!gridMap->GetProjectionClosely(worldGrid, levels)) continue;
        if (!bProjectionClosely && levels == 0) return gridMap.get();
        // Of several maps equally near, the last one added wins. Without `bProjectionClosely` it
        // is the first one on the level.
        if (bProjectionClosely && (!nearest || levels <= least)) {
            nearest = gridMap.get();
            least = levels;
        }
    }
    return nearest;
}

const GridNode& TerrainGrids::GetGridBelow(const Vector3& worldPos) const {
    // A node is below its ground by up to one frame's fall.
    const float height = worldPos.y + CommonUtility::STEP_HEIGHT_LOWER.ToFloat();
    const Vector3Int place = TerrainGridSpace::WorldPosToWorldGrid3D(worldPos);
    // The lowest level of all maps counts as below any position, so a node that has sunk under it
    // still finds its cell. With no maps at all, the result is GridNode::DEF.
    int lowest = INT_MAX;
    for (const GridMapPtr& gridMap : m_vGridMaps) lowest = std::min(lowest, gridMap->GetPositionY());

    const TerrainGridMap* highest = nullptr;
    for (const GridMapPtr& gridMap : m_vGridMaps) {
        const int level = gridMap->GetPositionY();
        const bool isBelow = level == lowest || TerrainGridSpace::GridPosYToWorldPosY(level) <= height;
        if (isBelow && gridMap->IsContain(Vector2Int{place.x, place.z}) &&
            (!highest || level > highest->GetPositionY()))
            highest = gridMap.get();
    }
    return highest ? highest->GetGridByWorld({place.x, highest->GetPositionY(), place.z}) : GridNode::DEF;
}

// ---- Ways

bool TerrainGrids::IsWayFree(const FVector3& from, const FVector3& to) const {
    // Inner and Margin add up to just under 0.5, so an end never reaches into the next cell by
    // itself: 1.48 is pulled to 1.399, and with the margin 1.499 still rounds to cell 1.
    constexpr float Margin = 0.1f, Inner = 0.499f - Margin; // in cells; a mover may stray a little
    constexpr uint32_t Blocking = 1 << static_cast<int>(EGridState::Obstacle);
    auto mapAt = [this](const FVector3& place) {
        return GetGridMap(TerrainGridSpace::WorldPosToWorldGrid3D(static_cast<Vector3>(place)), true);
    };
    const TerrainGridMap* map = mapAt(from);
    if (!map || map != mapAt(to)) return false;

    // An end may itself touch a wall, or the end of the map, so it counts as a little further inside its cell.
    auto inside = [](FFloat place) {
        const float inCells = place.ToFloat(), middle = std::round(inCells);
        return std::clamp(inCells, middle - Inner, middle + Inner);
    };
    const FVector3 cell = TerrainGridSpace::WorldGridToWorldPos(Vector2Int{1, 1} * TerrainGridSpace::WholeCell, 0);
    const float x = inside(from.x / cell.x), z = inside(from.z / cell.z);
    const float wayX = inside(to.x / cell.x) - x, wayZ = inside(to.z / cell.z) - z;
    auto zAt = [&](float column) {
        // A way along z alone has no slope to divide by. Its single column is entered left of x,
        // which gives the start, and left on the right, which gives the end, so all its rows are
        // covered.
        const float share = wayX == 0 ? static_cast<float>(column > x) : std::clamp((column - x) / wayX, 0.0f, 1.0f);
        return z + wayZ * share;
    };
    auto cellAt = [](float place) { return static_cast<int>(std::lround(place)); };

    // In each column of cells that the way crosses, the rows between where it enters and leaves that must be free.
    const int last = cellAt(std::max(x, x + wayX) + Margin);
    for (int column = cellAt(std::min(x, x + wayX) - Margin); column <= last; ++column) {
        // For a way from (0, 0) to (2, 1), column 1 is entered at 0.4 and left at 1.6, where z is
        // 0.2 and 0.8. With the margin that is 0.1 to 0.9, so rows 0 and 1 must both be free.
        const float enter = zAt(static_cast<float>(column) - 0.5f - Margin),
                    leave = zAt(static_cast<float>(column) + 0.5f + Margin);
        for (int row = cellAt(std::min(enter, leave) - Margin); row <= cellAt(std::max(enter, leave) + Margin); ++row)
            if (!map->IsFree(map->CellAt(Vector2Int{column, row} * TerrainGridSpace::WholeCell), Blocking))
                return false;
    }
    return true;
}

void TerrainGrids::StraightenPath(std::vector<RunPoint>& points) const {
    // A point that is not plain begins a link. The loop below never drops it, and leaves the step
    // away from it untested.
    auto isPlain = [](const RunPoint& point) {
        return point.actionState == EActionStateType::None && point.speedScale == 1;
    };
    // A diagonal step past the corner of an obstacle goes round by the free side, or the mover would get stuck there.
    auto goRound = [&](size_t i) {
        const FVector3 &from = points[i - 1].position, &to = points[i].position;
        if (IsWayFree(from, to)) return;
        for (const FVector3& side : {FVector3(to.x, from.y, from.z), FVector3(from.x, from.y, to.z)})
            if (IsWayFree(from, side) && IsWayFree(side, to)) {
                // The new point takes index i and pushes the old one to i + 1, where the loop
                // looks at it next, now from the side point. The insertion invalidates `from` and
                // `to`, so nothing may use them afterwards.
                points.insert(points.begin() + static_cast<std::ptrdiff_t>(i), RunPoint(side));
                return;
            }
    };

    // One that is on a link already crosses it from there.
    if (points.size() > 2 && !isPlain(points[1]) && FindLinkAt(static_cast<Vector3>(points[0].position))) {
        points[1].position = points[0].position;
        points.erase(points.begin());
    }

    for (size_t i = 1; i < points.size(); ++i) {
        if (!isPlain(points[i - 1])) continue;
        // Each point dropped brings the next one to index i, where it is tried in turn. The last
        // point always stays.
        while (i + 1 < points.size() && isPlain(points[i]) && IsWayFree(points[i - 1].position, points[i + 1].position))
            points.erase(points.begin() + static_cast<std::ptrdiff_t>(i));
        goRound(i);
    }
}

// ---- Links

bool TerrainGrids::AddTerrainGridLinkOffline(int startMap, int endMap, TerrainGridLinkOffline linkOffline) {
    if (startMap == endMap || !linkOffline.IsValid()) return false;

    const TerrainGridLinkOffline* old = m_vTerrainGridOfflines.Find(KeyOf(startMap, endMap));
    if (old && (old->lineStart != linkOffline.lineStart || old->lineEnd != linkOffline.lineEnd))
        Logger::Warning("a second link between the grid maps " + std::to_string(startMap) + " and " +
            std::to_string(endMap) + " replaces the first");

    Vector3Int way = linkOffline.lineEnd - linkOffline.lineStart;
    // The direction is level and at right angles to the way: a way of (4, 0, 0) gives (0, 0, -1).
    linkOffline.expandDir = Normalize(Vector3{static_cast<float>(way.z), 0, static_cast<float>(-way.x)});
    m_vTerrainGridOfflines[KeyOf(startMap, endMap)] = linkOffline;
    m_vTerrainGridOfflines[KeyOf(endMap, startMap)] = linkOffline.Reversed();

    // The link can be looked up from here on, but it gets no bridge while either map is missing.
    if (!GetGridMapByID(startMap) || !GetGridMapByID(endMap)) return true;
    auto bridge = [&](int from, int to) {
        std::vector<int>& bridges = m_vBridgeTerrainGridMaps[from];
        if (std::ranges::find(bridges, to) == bridges.end()) bridges.push_back(to);
    };
    bridge(startMap, endMap);
    bridge(endMap, startMap);
    return true;
}

void TerrainGrids::RemoveTerrainGridLinkOffline(int startMap, int endMap) {
    auto remove = [&](int from, int to) {
        m_vTerrainGridOfflines.Remove(KeyOf(from, to));
        if (std::vector<int>* bridges = m_vBridgeTerrainGridMaps.Find(from)) std::erase(*bridges, to);
    };
    remove(startMap, endMap);
    remove(endMap, startMap);
}

TerrainGridLinkOffline TerrainGrids::GetTerrainGridLinkOffline(int startMap, int endMap) const {
    const TerrainGridLinkOffline* link = m_vTerrainGridOfflines.Find(KeyOf(startMap, endMap));
    return link ? *link : TerrainGridLinkOffline::DEF;
}

const TerrainGridLinkOffline* TerrainGrids::FindLinkAt(const Vector3& worldPos) const {
    // Both directions of a link are in this map, so the one found may lead either way. The pointer
    // refers to the stored link and must not be kept after links change.
    for (const auto& [key, link] : m_vTerrainGridOfflines)
        if (link.Covers(worldPos)) return &link;
    return nullptr;
}

const std::vector<int>& TerrainGrids::GetBridgeTerrainGridMaps(int mapID) const {
    static const std::vector<int> none;
    const std::vector<int>* bridges = m_vBridgeTerrainGridMaps.Find(mapID);
    return bridges ? *bridges : none;
}

}
