/*
 * Builds indexed triangle meshes, from single vertices, quads or unindexed triangle streams.
 * Modifiers typically take the mesh out as a stream, clear it and add changed copies back.
 */
#include "engine/ui/graphics/MeshBuilder.h"

namespace engine {

void MeshBuilder::Clear() {
    vertices.clear();
    triangles.clear();
    // The largest size_t matches no vertex count, so even an empty mesh is not taken for
    // one-coloured.
    oneColored = -1;
}

void MeshBuilder::AddVertex(const Vector3& position, const Color32& color, const Vector2& uv) {
    UIVertex& vertex = vertices.emplace_back();
    vertex.position = position;
    vertex.color = color;
    vertex.uv0 = {uv.x, uv.y, 0, 0};
}

void MeshBuilder::AddTriangle(int a, int b, int c) {
    for (int i : {a, b, c}) triangles.push_back(static_cast<uint32_t>(i));
}

void MeshBuilder::AddQuad(const Rect& place, const Color32& color, const Rect& uv) {
    const Vector2 a = place.Min(), b = place.Max(), s = uv.Min(), t = uv.Max();
    AddQuad({a, {a.x, b.y}, b, {b.x, a.y}}, color, {s, {s.x, t.y}, t, {t.x, s.y}});
}

void MeshBuilder::AddQuad(const Vector2 (&corners)[4], const Color32& color, const Vector2 (&uvs)[4]) {
    // Indices count from the vertices already present: after one quad, the next gets (4, 5, 6) and
    // (6, 7, 4).
    const int first = VertexCount();
    for (int i = 0; i < 4; ++i) AddVertex({corners[i].x, corners[i].y, 0}, color, uvs[i]);
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
}

std::span<UIVertex> MeshBuilder::SetQuads(size_t count) {
    vertices.resize(count * 4);
    triangles.resize(count * 6);
    // The new vertex count may equal the marked one, so the mark has to be dropped explicitly.
    oneColored = -1;

    uint32_t* index = triangles.data();
    for (uint32_t first = 0; first < count * 4; first += 4)
        for (uint32_t corner : {0, 1, 2, 2, 3, 0}) *index++ = first + corner;
    return vertices;
}

void MeshBuilder::GetTriangleStream(std::vector<UIVertex>& stream) const {
    stream.clear();
    for (uint32_t i : triangles) stream.push_back(vertices[i]);
}

void MeshBuilder::AddTriangleStream(const std::vector<UIVertex>& stream) {
    for (const UIVertex& vertex : stream) {
        // The index is taken before the push, so it names the vertex about to be added.
        triangles.push_back(static_cast<uint32_t>(vertices.size()));
        vertices.push_back(vertex);
    }
}

void MeshBuilder::Recolor(const Color32& color) {
    for (UIVertex& vertex : vertices) vertex.color = color;
}

}
