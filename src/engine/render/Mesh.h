#pragma once

#include "engine/math/Shapes.h"
#include "engine/render/Rasterizer.h"
#include "engine/scene/EngineObject.h"

namespace engine {

enum class MeshTopology : uint8_t { Triangles, Lines };

// A part of a mesh that has a material of its own.
struct SubMesh {
    std::vector<uint32_t> indices; // three a triangle, two a line
    MeshTopology topology = MeshTopology::Triangles;
    FIELDS(indices, topology)
};

// A shape made of triangles or lines. Lists that are not as long as `vertices` count as not given: then all corners are
// white, and lights see each triangle as flat.
class Mesh : public NamedObject {
    TYPE(Mesh, NamedObject)
public:
    std::vector<Vector3> vertices, normals;
    std::vector<Color32> colors;
    std::array<std::vector<Vector4>, 4> uvs; // texture coordinates, and whatever else shaders want of a corner
    std::vector<SubMesh> subMeshes;
    Bounds bounds;

    static Mesh& Make(std::string name, std::vector<Vector3> vertices, std::vector<uint32_t> triangles);
    void RecalculateBounds();
    void Clear(); // keeps the memory, for meshes that are made anew every frame

    FIELDS(vertices, normals, colors, uvs, subMeshes)
};

}
