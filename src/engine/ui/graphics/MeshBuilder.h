#pragma once

#include "engine/math/Color.h"
#include "engine/math/Shapes.h"

#include <cstdint>
#include <span>
#include <vector>

namespace engine {

struct UIVertex {
    Vector3 position, normal{0, 0, -1};
    Vector4 tangent{1, 0, 0, -1};
    Color32 color{255, 255, 255};
    Vector4 uv0, uv1;
    bool operator==(const UIVertex&) const = default;
};

// The mesh of a graphic, in the local coordinates of its rectangle.
class MeshBuilder {
public:
    void Clear();
    int VertexCount() const { return static_cast<int>(vertices.size()); }
    const std::vector<UIVertex>& Vertices() const { return vertices; }
    const std::vector<uint32_t>& Triangles() const { return triangles; } // three indices per triangle

    void AddVertex(const UIVertex& vertex) { vertices.push_back(vertex); }
    void AddVertex(const Vector3& position, const Color32& color, const Vector2& uv);
    void AddTriangle(int a, int b, int c);
    const UIVertex& Vertex(int i) const { return vertices[static_cast<size_t>(i)]; }

    // Adds the vertices lower left, upper left, upper right, lower right, and the triangles (0, 1, 2) and (2, 3, 0).
    void AddQuad(const Rect& place, const Color32& color, const Rect& uv);
    void AddQuad(const Vector2 (&corners)[4], const Color32& color, const Vector2 (&uvs)[4]);
    // Replaces the mesh with so many quads. The caller must overwrite all the returned vertices.
    std::span<UIVertex> SetQuads(size_t count);

    // A triangle stream is an unindexed list with three vertices per triangle.
    void GetTriangleStream(std::vector<UIVertex>& stream) const;
    void AddTriangleStream(const std::vector<UIVertex>& stream);

    // Call after building a mesh entirely in the graphic's colour: a colour change then only recolours the vertices
    // instead of rebuilding the mesh. Adding or replacing a vertex afterwards clears the mark.
    void MarkOneColored() { oneColored = vertices.size(); }
    bool IsOneColored() const { return oneColored == vertices.size(); }
    void Recolor(const Color32& color);

private:
    std::vector<UIVertex> vertices;
    std::vector<uint32_t> triangles;
    size_t oneColored = -1; // the vertex count when MarkOneColored was called
};

}
