#pragma once

#include "framework/instance/AInstanceAble.h"

namespace morvane {

// A block that the player places on the city's grid; see DIYBlockDatas.
class DIYBlock : public AInstanceAble {
    TYPE(DIYBlock, AInstanceAble)
public:
    enum class EUseType : int { Land, Obstacle, Road, Decorate };

    struct Plygon {
        std::vector<Vector3> points;
        FIELDS(points)

        void AddPoint(const Vector3& pt) { points.push_back(pt); }
    };

    int useFlag = 1; // one bit per EUseType
    bool canRayHit = false;
    std::vector<Plygon> polygons;
    Vector2Int Size;
    Ref<SceneObject> Top, Bottom;

    bool IsType(EUseType useType) const { return useFlag >> (static_cast<int>(useType) & 31) & 1; }

    FIELDS(useFlag, canRayHit, polygons, Size, Top, Bottom)
};

}
