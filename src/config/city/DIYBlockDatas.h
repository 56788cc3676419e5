#pragma once

#include "engine/math/Vector.h"
#include "framework/data/CurrentAsset.h"

namespace morvane {

// The catalogue of the blocks that the player builds with, and the grid on which they stand. A grid position has x and
// z in hundredths of a step, and y in levels. Loading the asset also sets the terrain's grid size, for the
// battles too: keep `cellSize` at its default.
class DIYBlockDatas : public CurrentAsset<DIYBlockDatas> {
    TYPE(DIYBlockDatas, DataAsset)
public:
    struct Item {
        static const Item DEF;

        uint16_t id = 0;
        std::string file;
        FIELDS(id, file)

        bool isValid() const { return id != 0 && !file.empty(); }
    };
    struct TypeItem {
        uint8_t type = 0;
        std::string strName;
        std::vector<Item> items;
        FIELDS(type, strName, items)
    };
    // The blocks of one skin.
    struct Block {
        uint8_t ID = 0;
        std::string strName;
        std::vector<TypeItem> blocks;
        FIELDS(ID, strName, blocks)

        void Destroy() {}
    };

    static constexpr Vector2Int DefaultCellSize{3, 3};

    Vector2Int cellSize = DefaultCellSize; // twice the step along x and z; a level is as high as a step along z
    std::vector<Block> datas;              // indexed at the first lookup

    void OnEnable() override;

    // These return Item::DEF if there is no such item, and the last of several.
    Item GetItem(int skin, int type, int id);
    static Item FindItem(int skin, int type, int id) {
        return Instance() ? Instance()->GetItem(skin, type, id) : Item::DEF;
    }
    static DIYBlockDatas* GetBlockDatas() { return Instance(); }
    static Vector2Int GetCellSize() { return Read(&DIYBlockDatas::cellSize, DefaultCellSize); }

    // ---- Conversions. x and z round to the nearest step, halves to the even one; heights truncate towards 0.

    static int ConvertPosYToGridY(float posY, Vector2Int cell);
    static float ConvertGridYToPosY(int gridY, Vector2Int cell);
    static Vector2Int ConvertWorldPosToGrid(const Vector3& worldPos, Vector2Int cell);
    static Vector3Int ConvertWorldPosToGrid3D(const Vector3& worldPos, Vector2Int cell);
    static Vector3 ConvertGridToWorldPos(const Vector3Int& gridPos3D, Vector2Int cell);
    static Vector3 ConvertGridToWorldPos(const Vector2Int& gridPos2D, Vector2Int cell, int posY);
    static Vector3 AdjustWorldPos(const Vector3& worldPos, Vector2Int cell); // snaps x and z to the grid

    // With the current catalogue's cell. Without one, a level is 1 high, nothing snaps, and the vectors are zero.
    static int ConvertPosYToGridY(float posY);
    static float ConvertGridYToPosY(int gridY);
    static Vector2Int ConvertWorldPosToGrid(const Vector3& worldPos);
    static Vector3Int ConvertWorldPosToGrid3D(const Vector3& worldPos);
    static Vector3 ConvertGridToWorldPos(const Vector3Int& gridPos3D);
    static Vector3 ConvertGridToWorldPos(const Vector2Int& gridPos2D, int posY);
    static Vector3 AdjustWorldPos(const Vector3& worldPos);

private:
    std::map<uint32_t, Item> m_vBlocks;

    FIELDS(cellSize, datas)
};

}
