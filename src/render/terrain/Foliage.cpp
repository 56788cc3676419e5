/*
 * Chooses the level of detail of a foliage mesh by squared distance, and builds the geometry of
 * one plant as a constant. A brush hands its mesh index to a catalog, which does the search.
 */
#include "render/terrain/Foliage.h"

#include "render/terrain/TerrainFoliageDatas.h"

namespace morvane {

const FoliageLodMesh::Lod* Brush::GetShareMesh(float distance) const {
    return GetShareMesh(distance, *TerrainFoliageDatas::Catalog());
}

const FoliageLodMesh::Lod* BrushBuffer::GetShareMesh(float distance, const FoliageCatalog& catalog) const {
    return catalog.GetMesh(shareMesh, distance);
}

const FoliageLodMesh::Lod* FoliageCatalog::GetMesh(int index, float distanceSqr) const {
    // A negative index becomes a huge size_t, so this one test refuses it too.
    if (static_cast<size_t>(index) >= meshes.size()) return nullptr;

    const auto& levels = meshes[static_cast<size_t>(index)].Lods;
    // With levels at 10 and 30, a squared distance of 400 exceeds 100 but not 900, so the second
    // level is taken. 2500 exceeds both and falls through to the last.
    for (const FoliageLodMesh::Lod& level : levels)
        if (level.distance * level.distance >= distanceSqr) return &level;
    return levels.empty() ? nullptr : &levels.back();
}

// Each card is two quads, one above the other, so that it can bend.
const FoliageBuffer GrassData::ZhujiemianUI_zhiwu001 = [] {
    FoliageBuffer plant;
    plant.vertices = {{-0.4956131f, 1.119251f, 0.006811486f}, {0.4956207f, 1.119251f, -0.1601583f},
        {0.4956207f, 0.564903f, -0.1601582f}, {-0.4956169f, 0.5649036f, 0.006818228f},
        {-0.4956207f, -5.863526e-05f, 0.006824494f}, {0.4956207f, -5.867007e-05f, -0.1601582f},
        {0.4477654f, 1.330237f, 0.4083322f}, {-0.2145596f, 1.340268f, -0.592773f},
        {-0.2460289f, 0.6791664f, -0.578582f}, {0.4163074f, 0.6691352f, 0.4225254f},
        {0.3848457f, -0.0001671688f, 0.4367178f}, {-0.2774925f, 0.0002645476f, -0.5643921f},
        {0.1773987f, 1.336153f, -0.5792263f}, {-0.08226204f, 1.336153f, 0.5927739f},
        {-0.08226204f, 0.6741509f, 0.5927739f}, {0.1773987f, 0.6741509f, -0.5792271f},
        {0.1773987f, 9.899829e-06f, -0.5792277f}, {-0.08226204f, 9.965036e-06f, 0.592774f}};

    constexpr float Left = 0.2579424f, Right = 0.6606281f, Bottom = 0.01196064f, Middle = 0.2133036f, Top = 0.4146466f;
    // The two quads of a card share vertices 2 and 3, so six vertices are enough. For the second
    // card `first` is 6, and its first triangle is 6, 7, 8.
    for (uint32_t first : {0, 6, 12}) {
        plant.uvs.insert(plant.uvs.end(),
            {{Left, Top}, {Right, Top}, {Right, Middle}, {Left, Middle}, {Left, Bottom}, {Right, Bottom}});
        for (uint32_t index : {0, 1, 2, 0, 2, 3, 4, 3, 2, 4, 2, 5}) plant.triangles.push_back(first + index);
    }
    return plant;
}();

}
