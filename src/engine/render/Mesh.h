#pragma once

#include "engine/math/Shapes.h"
#include "engine/render/painter/Rasterizer.h"
#include "engine/scene/EngineObject.h"

namespace engine {

enum class MeshTopology : uint8_t { Triangles, Lines };

// The part of a mesh that is drawn with one material.
struct SubMesh {
    std::vector<uint32_t> indices; // three per triangle, two per line
    MeshTopology topology = MeshTopology::Triangles;
    FIELDS(indices, topology)
};

// Geometry made of triangles or lines. An attribute list whose size differs from `vertices` is ignored: missing colours
// are white, and missing normals give flat shading.
class Mesh : public NamedObject {
    TYPE(Mesh, NamedObject)
public:
    std::vector<Vector3> vertices, normals;
    std::vector<Color32> colors;
    std::array<std::vector<Vector4>, 4> uvs; // texture coordinates and other per-vertex shader data
    std::vector<SubMesh> subMeshes;
    Bounds bounds;

    static Mesh& Make(std::string name, std::vector<Vector3> vertices, std::vector<uint32_t> triangles);
    static Mesh& FullScreen(); // a shared square that fills the view under identity matrices
    void RecalculateBounds();
    void Clear(); // keeps the allocated memory, for meshes that are rebuilt every frame

    FIELDS(vertices, normals, colors, uvs, subMeshes)
};

}
