/*
 * Builds meshes from vertex and index lists and empties them for refilling; bounds are worked out
 * only in RecalculateBounds, so code that changes vertices later must call it again.
 */
#include "engine/render/Mesh.h"

namespace engine {

REGISTER(Mesh)

Mesh& Mesh::Make(std::string name, std::vector<Vector3> vertices, std::vector<uint32_t> triangles) {
    Mesh& mesh = *Create<Mesh>();
    mesh.name = std::move(name);
    mesh.vertices = std::move(vertices);
    mesh.subMeshes.push_back({std::move(triangles)});
    mesh.RecalculateBounds();
    return mesh;
}

Mesh& Mesh::FullScreen() {
    static Ref<Mesh> mesh;
    if (mesh) return *mesh;

    mesh = &Make("full screen", {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}}, {0, 1, 2, 2, 3, 0});
    mesh->uvs[0] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    return *mesh;
}

void Mesh::RecalculateBounds() {
    // Growing from the first vertex keeps the origin out of the box unless the mesh reaches it.
    bounds = vertices.empty() ? Bounds() : Bounds{vertices[0], {}};
    for (const Vector3& vertex : vertices) bounds.Encapsulate(vertex);
}

void Mesh::Clear() {
    vertices.clear();
    normals.clear();
    colors.clear();
    for (auto& channel : uvs) channel.clear();
    // The submeshes stay with their topology, so refill them instead of appending new ones.
    for (SubMesh& part : subMeshes) part.indices.clear();
}

}
