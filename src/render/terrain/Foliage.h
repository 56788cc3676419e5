#pragma once

#include "core/Engine.h"
#include "engine/render/Mesh.h"

namespace morvane {

struct FoliageCatalog;

enum class EBrushType : uint8_t { Grass, Tree, ResIns, Count };

// A mesh that brushes share, at several levels of detail.
struct FoliageLodMesh {
    struct Lod {
        float distance = 0;     // the range of this level, in world units
        bool billboard = false; // turns with the camera's heading
        Ref<Mesh> mesh;
        FIELDS(distance, billboard, mesh)
    };
    std::vector<Lod> Lods; // nearest first
    FIELDS(Lods)
};

// What a planted instance looks like. The culling job reads brushes, so they do not change once they are in use.
class Brush {
public:
    virtual ~Brush() = default;

    EBrushType type = EBrushType::Grass;
    std::string name;
    int guid = 0; // the id by which Foliage refers to it
    FIELDS(type, name, guid)

    virtual void Destroy() const {}
    // The level for a squared distance, or null. Without a catalog, that of the current TerrainFoliageDatas is used.
    const FoliageLodMesh::Lod* GetShareMesh(float distance) const;
    virtual const FoliageLodMesh::Lod* GetShareMesh(float distance, const FoliageCatalog& catalog) const = 0;
    virtual Vector2 GetUvOffset() const = 0;
    virtual bool IsBillboard() const = 0;
    virtual bool IsResource() const { return false; }
};

// A brush that is drawn instanced: a shared mesh, with a tile of the texture atlas.
class BrushBuffer : public Brush {
public:
    using Base = Brush;

    int shareMesh = 0;       // index into TerrainFoliageDatas::shareMeshs
    bool bBillboard = false; // for tools; culling follows the flag of the level of detail
    Vector2 usOffset;
    FIELDS(shareMesh, bBillboard, usOffset)

    using Brush::GetShareMesh;
    const FoliageLodMesh::Lod* GetShareMesh(float distance, const FoliageCatalog& catalog) const override;
    Vector2 GetUvOffset() const override { return usOffset; }
    bool IsBillboard() const override { return bBillboard; }
};

// A brush that stands for a whole prefab. Culling skips it.
class BrushRes : public Brush {
public:
    using Base = Brush;

    std::string strFile;
    FIELDS(strFile)

    using Brush::GetShareMesh;
    const FoliageLodMesh::Lod* GetShareMesh(float, const FoliageCatalog&) const override { return nullptr; }
    Vector2 GetUvOffset() const override { return {}; }
    bool IsBillboard() const override { return false; }
    bool IsResource() const override { return true; }
};

// An immutable copy of the brushes and meshes, which the culling job may read. Only the main thread follows its Refs.
struct FoliageCatalog {
    using Brushes = std::map<int, std::shared_ptr<const Brush>>;

    Brushes brushes; // by guid
    std::vector<FoliageLodMesh> meshes;

    // The first level that reaches that far, else the last. Null if there is no such mesh, or it has no levels.
    const FoliageLodMesh::Lod* GetMesh(int index, float distanceSqr) const;
};

// One planted instance.
struct Foliage {
    int useIndex = 0;   // the guid of its brush, unless `brush` is set
    Vector3 position;   // from the placement's origin, before its rotation
    Vector3 eulerAngle; // added to the placement's
    Vector3 scale = Vector3::One;
    float lightmap = 1; // baked light; multiplies the colour
    Vector3 color = Vector3::One;
    std::shared_ptr<const Brush> brush = {};
    FIELDS(useIndex, position, eulerAngle, scale, lightmap, color)

    void Destroy() const {
        if (brush) brush->Destroy();
    }
};

// The foliage of one cell of a placement's grid.
struct Portal {
    std::vector<Foliage> foliages;
    FIELDS(foliages)
};
using SharedPortals = std::shared_ptr<const std::vector<Portal>>; // row by row; shared with the culling job

struct FoliageBuffer {
    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs;
    std::vector<uint32_t> triangles;
};

struct GrassData {
    static const FoliageBuffer ZhujiemianUI_zhiwu001; // a plant of three crossed cards, on one tile of the atlas
};

}
