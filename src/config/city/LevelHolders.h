#pragma once

#include "engine/base/Event.h"
#include "framework/instance/AInstanceAble.h"
#include "ui/panel/AComSerialized.h"

namespace engine {
class Mesh;
}

namespace morvane {

// The components below carry the authored data of side games and islands to the scripts that run them.

class DoubleFireLevel : public AInstanceAble {
    TYPE(DoubleFireLevel, AInstanceAble)
public:
    // Raised when a level is handed out. Recycling any level removes all listeners.
    static inline Event<DoubleFireLevel*> OnLevelLoaded;

    Ref<Transform> player0, player1;

    void OnPoolStart() override;
    void OnRecyle() override;

    FIELDS(player0, player1)
};

class SnakerLevel : public AInstanceAble {
    TYPE(SnakerLevel, AInstanceAble)
public:
    Ref<Transform> startPos;
    std::vector<Ref<Transform>> vNps;
    FIELDS(startPos, vNps)
};

class IslandInstanceAble : public AInstanceAble {
    TYPE(IslandInstanceAble, AInstanceAble)
public:
    std::vector<Vector3Int> polygonRegion;
    FIELDS(polygonRegion)
};

class IslandMaskFogRoot : public ComSerialized {
    TYPE(IslandMaskFogRoot, ComSerialized)
public:
    Ref<Material> fogMaterial;
    Ref<Mesh> CloudMesh;
    FIELDS(fogMaterial, CloudMesh)
};

}
