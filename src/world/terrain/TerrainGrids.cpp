#include "world/terrain/TerrainGrids.h"

#include "core/CommonUtility.h"
#include "core/Logger.h"

#include <algorithm>
#include <climits>

namespace morvane {

std::shared_ptr<const TerrainGrids> TerrainGrids::Snapshot() const {
    auto copy = std::make_shared<TerrainGrids>(*this);
    for (GridMapPtr& gridMap : copy->m_vGridMaps) gridMap = std::make_shared<TerrainGridMap>(*gridMap);
    return copy;
}

// ---- Maps

bool TerrainGrids::AddGridMap(GridMapPtr gridMap) {
    if (!gridMap) return false;
    if (!GetGridMapByID(gridMap->GetID())) m_vGridMaps.push_back(std::move(gridMap));
    return true;
}

bool TerrainGrids::RemoveGridMap(int id) {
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

// ---- Links

bool TerrainGrids::AddTerrainGridLinkOffline(int startMap, int endMap, TerrainGridLinkOffline linkOffline) {
    if (startMap == endMap || !linkOffline.IsValid()) return false;

    const TerrainGridLinkOffline* old = m_vTerrainGridOfflines.Find(KeyOf(startMap, endMap));
    if (old && (old->lineStart != linkOffline.lineStart || old->lineEnd != linkOffline.lineEnd))
        Logger::Warning("a second link between the grid maps " + std::to_string(startMap) + " and " +
            std::to_string(endMap) + " replaces the first");

    Vector3Int way = linkOffline.lineEnd - linkOffline.lineStart;
    linkOffline.expandDir = Normalize(Vector3{static_cast<float>(way.z), 0, static_cast<float>(-way.x)});
    m_vTerrainGridOfflines[KeyOf(startMap, endMap)] = linkOffline;
    m_vTerrainGridOfflines[KeyOf(endMap, startMap)] = linkOffline.Reversed();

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
