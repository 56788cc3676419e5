#pragma once

#include "config/settings/LODRank.h"
#include "engine/render/Mesh.h"
#include "render/passes/URPPostWorker.h"
#include "render/scene/LevelScene.h"
#include "render/terrain/grass/GrassBaker.h"
#include "render/terrain/TerrainBrush.h"
#include "render/terrain/TerrainFoliageDatas.h"

namespace morvane {

// Grows what a level has too much of to author one by one: grass, plants, trees and onlookers. The same prefab always
// gives the same scenery.
class Scenery : public Component {
    TYPE(Scenery, Component)
public:
    struct Scatter {
        uint32_t count = 0;
        Vector2 min, max;                     // the area, as x and z
        Vector2 scale{1, 1}, heading{0, 360}; // ranges
        FIELDS(count, min, max, scale, heading)
    };
    struct Plants : Scatter {
        using Base = Scatter;
        int brush = 0; // a guid in `foliage`
        std::vector<Vector3> colors;
        FIELDS(brush, colors)
    };
    struct Copies : Scatter {
        using Base = Scatter;
        Ref<SceneObject> prefab;
        FIELDS(prefab)
    };

    Ref<GrassBaker> grass; // its mask also keeps the plants off roads and water
    Ref<TerrainBrush> brush;
    Ref<TerrainFoliageDatas> foliage; // loading it makes it the current catalog
    std::vector<Plants> plants;
    std::vector<Copies> copies;
    std::vector<LODRank> lods;
    FIELDS(grass, brush, foliage, plants, copies, lods)

    void Start() override; // by then the camera must stand where the level begins
    void LateUpdate() override;

private:
    void GrowPlants();
    void PlaceCopies();
};

// Gives the skinner on its object a random skin and animation time, as soon as the baked data has loaded.
class Onlooker : public Component {
    TYPE(Onlooker, Component)
public:
    int skins = 1;
    FIELDS(skins)

    void Update() override;
};

// Lines the lanes of the LevelScene on its object with stones, drawn in the custom pass before opaque objects.
class LaneMarks : public Component, public IPostPassRender {
    TYPE(LaneMarks, Component)
public:
    Ref<Mesh> mesh;
    Ref<Material> material;
    Vector3 size{0.2f, 0.04f, 0.8f};
    float spacing = 2;
    FIELDS(mesh, material, size, spacing)

    void OnEnable() override;
    void OnDisable() override { AURPPostWorker::UnRegisterPostRenderPass(this); }

    EPostPassType GetPassType() override { return EPostPassType::ForceCustomOpaque; }
    void OnSetup(RenderTexture*) override {}
    void OnRenderPassExecute(CommandBuffer& cmd, RenderContext&, const RenderingData&) override;
    void OnFrameCleanup(CommandBuffer&) override {}

private:
    void MarkLanes(const LevelScene& level, const Vector3& from, const Vector3& to);

    std::vector<Matrix4x4> places;
};

}
