/*
 * Turns loose triangles into a Detour navigation mesh with a single tile. TriangleList first snaps
 * the vertices to a 16-bit grid, so that pieces which touch share corners, then turns all
 * triangles the same way round and links those with a common edge. Create passes these arrays to
 * Detour, and collects the edges without a neighbour as borders.
 */
#include "engine/navigation/NavMesh.h"

#include "engine/base/Log.h"
#include "engine/base/OrderedMap.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshBuilder.h>

namespace engine {

namespace {
constexpr uint16_t None = 0xffff;

// Detour reads polygons as one flat array of 16-bit values, the corners followed by the
// neighbours, so the order and types of these fields must stay as they are.
struct Triangle {
    uint16_t corners[3];                      // clockwise, seen from above
    uint16_t neighbours[3]{None, None, None}; // neighbour i is across the edge that starts at corner i
};

// The mesh in the form that Detour reads, with the vertices snapped to a grid and merged.
struct TriangleList {
    struct Side {
        size_t triangle;
        int side;
    };
    Vector3 origin;
    float step = 1; // grid spacing; a power of two, so that round numbers stay exact
    // Maps a grid position to its index. Indices are given out in order of insertion, and Place
    // and Create rely on the map iterating in that order.
    OrderedMap<Vector3Int, uint32_t> corners;
    OrderedMap<uint64_t, Side> sides; // keyed by start and end corner
    std::vector<Triangle> triangles;

    explicit TriangleList(const std::vector<NavMeshData>& pieces) {
        Vector3 min = Vector3::One * INFINITY, max = -min;
        for (const NavMeshData& piece : pieces)
            for (const Vector3& vertex : piece.vertices) {
                min = Min(min, vertex);
                max = Max(max, vertex);
            }
        if (min.x > max.x) return; // no vertices

        Vector3 size = max - min;
        // The largest extent must fit in 65,000 steps, to stay within 16 bits. A size of 100 gives
        // a step of 1/512, or 51,200 steps; a size of 100,000 gives a step of 2.
        step = std::exp2(std::ceil(std::log2(std::max({size.x, size.y, size.z, 1.0f}) / 65000)));
        // Rounding down to a multiple of the step keeps grid coordinates from being negative and
        // puts round world positions exactly on the grid.
        origin = Vector3::Make([&](auto i) { return std::floor(min.*i / step) * step; });
        for (const NavMeshData& piece : pieces)
            for (size_t i = 0; i + 2 < piece.triangles.size(); i += 3) Add(piece.vertices, &piece.triangles[i]);
    }

    void Add(const std::vector<Vector3>& vertices, const int* indices) {
        // A triangle with a bad index is logged and left out; the rest of the piece is still used.
        auto isThere = [&](int index) { return index >= 0 && index < std::ssize(vertices); };
        if (!std::all_of(indices, indices + 3, isThere))
            return log::Error("a navigation mesh has a vertex index out of range");

        const Vector3 &a = vertices[indices[0]], &b = vertices[indices[1]], &c = vertices[indices[2]];
        float turn = Cross(b - a, c - a).y;
        if (turn == 0) return; // vertical triangles are not walkable
        // A positive `turn` means clockwise from above. Otherwise b and c are swapped, so
        // triangles work whichever way they were wound.
        uint16_t first = Corner(a), second = Corner(turn > 0 ? b : c), third = Corner(turn > 0 ? c : b);
        if (first == second || second == third || third == first) return; // too small for the grid

        triangles.push_back({{first, second, third}});
        for (int i = 0; i < 3; ++i) Join({triangles.size() - 1, i});
    }

    // Returns the index of the grid point nearest to the vertex, adding it if it is new. For a
    // known point, Add has to keep the first index, or earlier triangles would refer to the wrong
    // corner.
    uint16_t Corner(const Vector3& vertex) {
        auto rounded = [](float value) { return static_cast<int>(std::lround(value)); };
        Vector3 place = (vertex - origin) / step;
        Vector3Int corner{rounded(place.x), rounded(place.y), rounded(place.z)};
        corners.Add(corner, static_cast<uint32_t>(corners.Count()));
        return static_cast<uint16_t>(*corners.Find(corner));
    }

    Vector3 Place(uint16_t index) const {
        const Vector3Int& corner = (corners.begin() + index)->first;
        return origin + Vector3{corner.x * step, corner.y * step, corner.z * step};
    }

    // Neighbours run along their common edge in opposite directions, as all triangles are
    // clockwise: the side from 3 to 7 looks for one from 7 to 3. If a second triangle has the same
    // side in the same direction, the first keeps it and the later one stays unconnected there.
    void Join(Side side) {
        Triangle& triangle = triangles[side.triangle];
        uint64_t from = triangle.corners[side.side], to = triangle.corners[(side.side + 1) % 3];
        if (!sides.Add(from << 32 | to, side)) return;
        const Side* across = sides.Find(to << 32 | from);
        if (!across) return;
        triangle.neighbours[side.side] = static_cast<uint16_t>(across->triangle);
        triangles[across->triangle].neighbours[across->side] = static_cast<uint16_t>(side.triangle);
    }
};
}

std::shared_ptr<const NavMesh> NavMesh::Create(const std::vector<NavMeshData>& pieces) {
    TriangleList list(pieces);
    std::vector<uint16_t> corners;
    for (auto& [corner, index] : list.corners)
        for (int axis : {corner.x, corner.y, corner.z}) corners.push_back(static_cast<uint16_t>(axis));
    // Must not be 0, since Detour's default filter skips polygons without any flag.
    std::vector<uint16_t> flags(list.triangles.size(), 1); // walkable
    std::vector<uint8_t> areas(list.triangles.size(), 0);

    dtNavMeshCreateParams params{};
    params.verts = corners.data();
    params.vertCount = static_cast<int>(list.corners.Count());
    // Detour walks on from the first triangle through the whole vector.
    params.polys = list.triangles.empty() ? nullptr : list.triangles[0].corners;
    params.polyCount = static_cast<int>(list.triangles.size());
    params.nvp = 3;
    params.polyFlags = flags.data();
    params.polyAreas = areas.data();
    // The bounds span the full 16-bit range of the grid, not just the vertices.
    Vector3 max = list.origin + Vector3::One * (list.step * None);
    std::copy_n(&list.origin.x, 3, params.bmin);
    std::copy_n(&max.x, 3, params.bmax);
    params.cs = params.ch = list.step;
    params.walkableRadius = 1e6f; // limits the shortcuts of any-angle searches
    params.buildBvTree = true;

    uint8_t* bytes = nullptr;
    int size = 0;
    // Detour marks a border by the top bit of a neighbour index, so polygon indices have to fit in
    // the other 15 bits. This check also rejects any list long enough for the casts in Join to cut
    // off an index.
    if (list.triangles.size() > 0x7fff || !dtCreateNavMeshData(&params, &bytes, &size)) {
        log::Error("a navigation mesh has no walkable area, or is too large");
        return nullptr;
    }

    // The constructor is private, which rules out std::make_shared.
    std::shared_ptr<NavMesh> mesh(new NavMesh);
    mesh->polygons = dtAllocNavMesh();
    // The flag hands `bytes` to the Detour mesh, which frees them along with itself in the
    // destructor.
    mesh->polygons->init(bytes, size, DT_TILE_FREE_DATA);
    mesh->polygonCount = params.polyCount;

    for (const Triangle& triangle : list.triangles)
        for (int i = 0; i < 3; ++i) {
            if (triangle.neighbours[i] != None) continue;
            Vector3 from = list.Place(triangle.corners[i]), to = list.Place(triangle.corners[(i + 1) % 3]);
            // Clockwise triangles have their inside on the right of each edge: an edge along {0,
            // 0, 1} gets the normal {1, 0, 0}.
            mesh->borders.push_back({from, to, Normalize(Vector3{to.z - from.z, 0, from.x - to.x})});
        }
    return mesh;
}

NavMesh::~NavMesh() { dtFreeNavMesh(polygons); }

}
