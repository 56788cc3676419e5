/*
 * Finds building blocks by skin, type and id, and converts between world and grid positions
 * through TerrainGridSpace. Each conversion has two forms: one is given the cell, the other takes
 * it from the current catalogue and falls back when there is none. Lookups go through m_vBlocks,
 * which is filled from datas once, so items added to datas after that are not found.
 */
#include "config/city/DIYBlockDatas.h"

#include "engine/base/Numbers.h"
#include "world/terrain/TerrainGridSpace.h"

namespace morvane {

REGISTER(DIYBlockDatas)

const DIYBlockDatas::Item DIYBlockDatas::Item::DEF;

void DIYBlockDatas::OnEnable() {
    CurrentAsset::OnEnable();
    // This value is static, so enabling another catalogue overwrites it.
    TerrainGridSpace::TerrainGridSize = cellSize;
}

// Packs the three numbers into one map key: skin 2, type 3 and id 5 give 0x50302. Skin and type
// keep only their low 8 bits, the width of the authored fields, so that they cannot spill into
// their neighbours.
static uint32_t BlockKey(uint32_t skin, uint32_t type, uint32_t id) {
    return id << 16 | (type & 0xFF) << 8 | (skin & 0xFF);
}

DIYBlockDatas::Item DIYBlockDatas::GetItem(int skin, int type, int id) {
    // An empty map means "not built yet". Assigning through [] lets a later duplicate replace an
    // earlier one; emplace would keep the first.
    if (m_vBlocks.empty())
        for (const Block& block : datas)
            for (const TypeItem& kind : block.blocks)
                for (const Item& item : kind.items) m_vBlocks[BlockKey(block.ID, kind.type, item.id)] = item;

    const auto found = m_vBlocks.find(BlockKey(skin, type, id));
    return found == m_vBlocks.end() ? Item::DEF : found->second;
}

// ---- With a given cell

int DIYBlockDatas::ConvertPosYToGridY(float posY, Vector2Int cell) {
    return TerrainGridSpace::WorldPosYToGridPosY(posY, cell);
}

float DIYBlockDatas::ConvertGridYToPosY(int gridY, Vector2Int cell) {
    return TerrainGridSpace::GridPosYToWorldPosY(gridY, cell);
}

Vector2Int DIYBlockDatas::ConvertWorldPosToGrid(const Vector3& worldPos, Vector2Int cell) {
    return TerrainGridSpace::WorldPosToWorldGrid(worldPos, cell);
}

Vector3Int DIYBlockDatas::ConvertWorldPosToGrid3D(const Vector3& worldPos, Vector2Int cell) {
    return TerrainGridSpace::WorldPosToWorldGrid3D(worldPos, cell);
}

Vector3 DIYBlockDatas::ConvertGridToWorldPos(const Vector3Int& gridPos3D, Vector2Int cell) {
    return TerrainGridSpace::WorldGridToWorldPos(gridPos3D, cell);
}

Vector3 DIYBlockDatas::ConvertGridToWorldPos(const Vector2Int& gridPos2D, Vector2Int cell, int posY) {
    return TerrainGridSpace::WorldGridToWorldPos(gridPos2D, posY, cell);
}

Vector3 DIYBlockDatas::AdjustWorldPos(const Vector3& worldPos, Vector2Int cell) {
    // The trip to the grid and back rounds x and z but loses the height, so the result takes y
    // from the input.
    const Vector3 snapped = ConvertGridToWorldPos(ConvertWorldPosToGrid(worldPos, cell), cell, 0);
    return {snapped.x, worldPos.y, snapped.z};
}

// ---- With the current catalogue's cell

int DIYBlockDatas::ConvertPosYToGridY(float posY) {
    // Instance() has to be tested here, because GetCellSize alone would supply the default cell
    // and the conversion would go ahead without a catalogue.
    return Instance() ? ConvertPosYToGridY(posY, GetCellSize()) : ToInteger<int>(posY);
}

float DIYBlockDatas::ConvertGridYToPosY(int gridY) {
    return Instance() ? ConvertGridYToPosY(gridY, GetCellSize()) : static_cast<float>(gridY);
}

Vector2Int DIYBlockDatas::ConvertWorldPosToGrid(const Vector3& worldPos) {
    return Instance() ? ConvertWorldPosToGrid(worldPos, GetCellSize()) : Vector2Int{};
}

Vector3Int DIYBlockDatas::ConvertWorldPosToGrid3D(const Vector3& worldPos) {
    return Instance() ? ConvertWorldPosToGrid3D(worldPos, GetCellSize()) : Vector3Int{};
}

Vector3 DIYBlockDatas::ConvertGridToWorldPos(const Vector3Int& gridPos3D) {
    return Instance() ? ConvertGridToWorldPos(gridPos3D, GetCellSize()) : Vector3{};
}

Vector3 DIYBlockDatas::ConvertGridToWorldPos(const Vector2Int& gridPos2D, int posY) {
    return Instance() ? ConvertGridToWorldPos(gridPos2D, GetCellSize(), posY) : Vector3{};
}

Vector3 DIYBlockDatas::AdjustWorldPos(const Vector3& worldPos) {
    // The fallback is the input itself: a zero vector, as in the conversions above, would move the
    // caller's object to the origin.
    return Instance() ? AdjustWorldPos(worldPos, GetCellSize()) : worldPos;
}

}
