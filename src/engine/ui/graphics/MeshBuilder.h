#pragma once

#include "engine/math/Color.h"
#include "engine/math/Shapes.h"

#include <cstdint>
#include <vector>

namespace engine {

struct UIVertex {
    Vector3 position, normal{0, 0, -1};
    Vector4 tangent{1, 0, 0, -1};
    Color32 color{255, 255, 255};
    Vector4 uv0, uv1;
    bool operator==(const UIVertex&) const = default;
};

// The mesh of a graphic, in the coordinates of its rectangle.
class MeshBuilder {
public:
    void Clear();
    int VertexCount() const { return static_cast<int>(vertices.size()); }
    const std::vector<UIVertex>& Vertices() const { return vertices; }
    const std::vector<uint32_t>& Triangles() const { return triangles; } // three indices each

    void AddVertex(const UIVertex& vertex) { vertices.push_back(vertex); }
    void AddVertex(const Vector3& position, const Color32& color, const Vector2& uv);
    void AddTriangle(int a, int b, int c);
    const UIVertex& Vertex(int i) const { return vertices[static_cast<size_t>(i)]; }
    void SetVertex(int i, const UIVertex& vertex);

    // Lower left, upper left, upper right, lower right; triangles (0, 1, 2) and (2, 3, 0).
    void AddQuad(const Rect& place, const Color32& color, const Rect& uv);
    void AddQuad(const Vector2 (&corners)[4], const Color32& color, const Vector2 (&uvs)[4]);

    // The same as a plain list, three vertices a triangle.
    void GetTriangleStream(std::vector<UIVertex>& stream) const;
    void AddTriangleStream(const std::vector<UIVertex>& stream);

    // Who builds a mesh wholly in the graphic's colour says so at the end: a change of colour then costs a stroke over
    // the vertices in place of a new mesh. Whatever is added or replaced afterwards takes the word back.
    void MarkOneColored() { oneColored = vertices.size(); }
    bool IsOneColored() const { return oneColored == vertices.size(); }
    void Recolor(const Color32& color);

private:
    std::vector<UIVertex> vertices;
    std::vector<uint32_t> triangles;
    size_t oneColored = -1; // how many vertices there were when it was said
};

}
