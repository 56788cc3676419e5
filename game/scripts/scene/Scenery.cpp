/*
 * Fills a level with scattered objects from one seeded stream of random numbers, and lines its
 * lanes with marks. Scenery does its work once in Start: copies first, then the LOD settings, the
 * grass, and last the plants, which ask the grass for its density. Onlooker draws from the same
 * stream, but only when its skinner is ready, and then turns itself off. LaneMarks works out its
 * matrices when it is enabled, and the render pass only draws them.
 */
#include "scene/Scenery.h"

#include "engine/base/Fields.h"
#include "engine/scene/Random.h"
#include "framework/module/ModuleManager.h"
#include "render/camera/CameraKit.h"
#include "render/scene/LODNodeManager.h"
#include "render/skinning/ASkinner.h"
#include "render/terrain/TerrainManager.h"
#include "startup/host/GameFramework.h"

#include <algorithm>

namespace morvane {

REGISTER(Scenery)
REGISTER(Onlooker)
REGISTER(LaneMarks)

// ---- Scenery

static Foliage PickPlace(const Scenery::Scatter& scatter) {
    engine::Random& random = thePresentationRandom;
    // Braced initializers run in the order written, so the draws are always x, z, heading, scale.
    // Another order would change the whole scenery for the same seed.
    return {.position = {random.Range(scatter.min.x, scatter.max.x), 0, random.Range(scatter.min.y, scatter.max.y)},
        .eulerAngle = {0, random.Range(scatter.heading.x, scatter.heading.y), 0},
        .scale = Vector3::One * random.Range(scatter.scale.x, scatter.scale.y)};
}

void Scenery::Start() {
    // Must precede the first pick. Copies and plants share the stream, so a changed count in one
    // row moves everything picked after it.
    thePresentationRandom.Seed(1);
    PlaceCopies();
    if (const auto* game = ModuleManager::GetMainFramework<GameFramework>(); game && game->lodMgr())
        game->lodMgr()->SetLODS(lods);
    if (!grass) return;

    grass->camera = CameraKit::MainCamera();
    grass->Bake();
    if (brush) GrowPlants();
}

// In a cut scene, another camera shows the level. The grass, on a child, is culled after this.
void Scenery::LateUpdate() {
    if (grass) grass->camera = CameraKit::MainCamera();
}

void Scenery::PlaceCopies() {
    for (const Copies& row : copies)
        for (uint32_t i = 0; row.prefab && i < row.count; ++i) {
            const Foliage place = PickPlace(row);
            SceneObject& copy = row.prefab->Clone(&Owner());
            copy.GetTransform().SetPosition(place.position);
            copy.GetTransform().SetEulerAngles(place.eulerAngle);
            copy.GetTransform().SetLocalScale(place.scale);
        }
}

void Scenery::GrowPlants() {
    // At least 1, so that there is a cell to use and `side - 1` can't wrap around.
    const auto side = static_cast<size_t>(std::max(brush->portalChunk, 1));
    auto cellAlong = [side](float offset, int size) {
        // Plants outside the grid go to its edge cells. With 4 cells of size 50, an offset of 260
        // ends in cell 3 and one of -10 in cell 0.
        return std::min(static_cast<size_t>(std::max(ToInteger<int>(offset / size), 0)), side - 1);
    };

    std::vector<Portal> portals(side * side);
    for (const Plants& row : plants)
        for (uint32_t i = 0; i < row.count; ++i) {
            Foliage plant = PickPlace(row);
            // The count is therefore one of tries, not of plants. A refused try has already used
            // its random numbers, so the mask doesn't move the others.
            if (grass->GetDensity(plant.position - grass->GetTransform().Position(), 0) < 1) continue;

            plant.useIndex = row.brush;
            if (!row.colors.empty()) plant.color = row.colors[static_cast<size_t>(i) % row.colors.size()];
            const Vector3 offset = plant.position - brush->portalStart;
            // Cells are stored row by row along z. With a side of 4, z cell 2 and x cell 3 give 2
            // * 4 + 3 = 11.
            const size_t cell =
                cellAlong(offset.z, brush->portalSizeV) * side + cellAlong(offset.x, brush->portalSizeH);
            portals[cell].foliages.push_back(plant);
        }
    brush->Portals = std::make_shared<std::vector<Portal>>(std::move(portals));

    // By itself the brush would appear half a second later.
    TerrainManager::OnAddBrush(brush.Get());
    TerrainManager::UpdateDirtyBrush();
}

// ---- Onlookers

void Onlooker::Update() {
    auto* skinner = Owner().Get<ASkinner>();
    // Not ready yet, so the component stays enabled and tries again at the next update.
    if (!skinner || skinner->GetAnimsCnt() == 0) return;

    skinner->SetSkin(static_cast<uint8_t>(thePresentationRandom.Range(0, skins)));
    skinner->SetPlayNormalTime(thePresentationRandom.Value());
    SetEnabled(false);
}

// ---- Lane marks

void LaneMarks::OnEnable() {
    places.clear();
    if (const auto* level = Owner().Get<LevelScene>())
        for (size_t i = 1; i < level->LinePoints.size(); ++i)
            MarkLanes(*level, level->LinePoints[i - 1].position, level->LinePoints[i].position);
    AURPPostWorker::RegisterPostRenderPass(this);
}

void LaneMarks::MarkLanes(const LevelScene& level, const Vector3& from, const Vector3& to) {
    const Quaternion heading = Quaternion::LookRotation(to - from);
    // Stops short of `to`, where the next stretch starts with its own marks. A length of 5 with a
    // spacing of 2 gives 0, 2 and 4.
    for (float along = 0; along < Distance(from, to); along += spacing)
        for (int line = 0; line <= level.RoadCnt; ++line) {
            // All marks go out in a single instanced draw, so the list ends at its limit.
            if (places.size() == CommandBuffer::MostInstances) return;

            // Centres the lines on the road. Three lanes of width 4 have four lines, at -6, -2, 2
            // and 6.
            const Vector3 offset{(line - level.RoadCnt / 2.0f) * level.RoadWidth, 0, along};
            places.push_back(Matrix4x4::TRS(from + heading * offset, heading, size));
        }
}

void LaneMarks::OnRenderPassExecute(CommandBuffer& cmd, RenderContext&, const RenderingData&) {
    if (mesh && material && !places.empty()) cmd.DrawMeshInstanced(*mesh, 0, *material, 0, places);
}

}
