/*
 * Sorts the triangles into a tree of boxes on first use, and walks it to skip those away from a
 * ray or region. The tree is a flat array: the entry after an inner node is its first child, and
 * `next` leads past the whole subtree, so the walks need no stack. SetMesh empties the tree, and
 * the next query rebuilds it.
 */
#include "engine/physics/MeshCollider.h"

#include "engine/base/Log.h"
#include "engine/physics/Triangle.h"

namespace engine {

REGISTER(MeshCollider)

void MeshCollider::SetMesh(std::vector<Vector3> newVertices, std::vector<int> newTriangles) {
    vertices = std::move(newVertices);
    triangles = std::move(newTriangles);
    tree.clear();
    MarkReshaped();
}

// The root exists even for an empty mesh, because Build adds a node before it looks at the count.
Bounds MeshCollider::LocalBounds() const { return Tree()[0].bounds; }

const std::vector<MeshCollider::Node>& MeshCollider::Tree() const {
    if (!tree.empty()) return tree;

    order.clear();
    // One or two leftover indices at the end are ignored. Corner does not check its indices, so a
    // triangle with a bad one must stay out of `order`.
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        auto isThere = [&](int vertex) { return vertex >= 0 && vertex < static_cast<int>(vertices.size()); };
        if (std::all_of(&triangles[i], &triangles[i] + 3, isThere)) order.push_back(static_cast<int>(i / 3));
        else log::Error("the mesh of the collider '" + Name() + "' has a vertex index out of range");
    }

    Build(0, order.size());
    return tree;
}

// Splits the triangles at their median along the longest axis of their bounding box.
void MeshCollider::Build(size_t first, size_t count) const {
    static constexpr size_t LeafSize = 4;
    Vector3 min = count ? Corner(order[first], 0) : Vector3(), max = min;
    for (size_t i = 0; i < count * 3; ++i) {
        Vector3 corner = Corner(order[first + i / 3], i % 3);
        min = engine::Min(min, corner);
        max = engine::Max(max, corner);
    }

    // An index, not a reference, because the recursive calls grow the vector and may move its
    // nodes.
    size_t node = tree.size();
    bool isLeaf = count <= LeafSize;
    // Inner nodes get a count of 0, so the walks test no triangles there.
    tree.push_back({Bounds::FromCorners(min, max), 0, first, isLeaf ? count : 0});
    // Enlarge the box slightly, so that rounding never rejects a triangle on its surface.
    tree[node].bounds.extents += (max - min + Vector3::One) * 1e-5f;

    if (!isLeaf) {
        Vector3 size = max - min;
        auto axis = size.x >= size.y && size.x >= size.z ? &Vector3::x : size.y >= size.z ? &Vector3::y : &Vector3::z;
        // This is three times the centroid's coordinate, which sorts the same.
        auto middle = [&](int triangle) {
            return Corner(triangle, 0).*axis + Corner(triangle, 1).*axis + Corner(triangle, 2).*axis;
        };
        // Halving by count leaves neither side empty, so the recursion ends even if all centroids
        // coincide.
        size_t half = count / 2;
        std::nth_element(order.begin() + first, order.begin() + first + half, order.begin() + first + count,
            [&](int a, int b) { return middle(a) < middle(b); });
        Build(first, half);
        Build(first + half, count - half);
    }
    // Ten triangles split into 5 and 5, then each into 2 and 3. The first half is node 1 with
    // leaves 2 and 3, so its `next` is 4; the root's is 7, the end.
    tree[node].next = tree.size();
}

bool MeshCollider::RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const {
    bool isHit = false;
    const auto& nodes = Tree();
    for (size_t i = 0; i < nodes.size();) {
        const Node& node = nodes[i];
        std::optional<float> near = node.bounds.Raycast(ray);
        // Each hit lowers distance, so boxes that start beyond the nearest hit so far are skipped.
        if (!near || *near > distance) {
            i = node.next;
            continue;
        }
        for (size_t k = node.first; k < node.first + node.count; ++k)
            isHit |=
                RaycastTriangle(ray, Corner(order[k], 0), Corner(order[k], 1), Corner(order[k], 2), distance, normal);
        ++i;
    }
    return isHit;
}

bool MeshCollider::VisitLocalParts(const Bounds& region, const PartVisitor& visit) const {
    const auto& nodes = Tree();
    for (size_t i = 0; i < nodes.size();) {
        const Node& node = nodes[i];
        if (!node.bounds.Intersects(region)) {
            i = node.next;
            continue;
        }
        for (size_t k = node.first; k < node.first + node.count; ++k) {
            const Hull triangle = Hull::Triangle(Corner(order[k], 0), Corner(order[k], 1), Corner(order[k], 2));
            if (visit(triangle, triangle.Front())) return true;
        }
        ++i;
    }
    return false;
}

}
