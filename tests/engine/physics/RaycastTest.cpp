/*
 * Checks raycasts against single colliders and against the whole scene. The first case compares
 * box, heightfield and mesh colliders with NearestOf, which tests each triangle of an equivalent
 * Shape, so a Shape must describe the same surface as its collider. The next two look at
 * heightfields, first along the edges of their triangles and then with unusable dimensions. The
 * last one stacks colliders in a column and checks order, layer mask, length and switched-off
 * colliders through Physics::Raycast.
 */
#include "engine/math/Matrix.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/HeightCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PlaneCollider.h"
#include "engine/scene/Scene.h"

#include <doctest/doctest.h>
#include <random>

using namespace engine;

namespace {
template<class T> T& Place(const Vector3& position, int layer = 0) {
    SceneObject& object = Scenes::Active().Add("solid");
    object.layer = layer;
    object.GetTransform().SetPosition(position);
    return object.Add<T>();
}

Ray Down(float x, float y, float z) { return {{x, y, z}, {0, -1, 0}}; }

bool IsClose(const Vector3& a, const Vector3& b, float tolerance = 0.002f) { return Distance(a, b) <= tolerance; }

// Three indices make a triangle. Their order matters, because NearestOf skips back faces.
struct Shape {
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
};

// Brute force: the distance to the nearest front face among all triangles, in double precision.
double NearestOf(const Shape& shape, const Matrix4x4& toWorld, const Ray& ray, double length) {
    using D3 = std::array<double, 3>;
    auto minus = [](const D3& a, const D3& b) { return D3{a[0] - b[0], a[1] - b[1], a[2] - b[2]}; };
    auto dot = [](const D3& a, const D3& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; };
    auto cross = [](const D3& a, const D3& b) {
        return D3{a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
    };
    auto wide = [](const Vector3& v) { return D3{v.x, v.y, v.z}; };
    // Returning the length itself means that nothing was hit within it.
    double nearest = length;
    for (size_t i = 0; i < shape.triangles.size(); i += 3) {
        D3 corners[3];
        // The corners are moved to world space, not the ray to local space, so the distances need
        // no correction for scale.
        for (int k = 0; k < 3; ++k) corners[k] = wide(toWorld.MultiplyPoint3x4(shape.vertices[shape.triangles[i + k]]));
        D3 one = minus(corners[1], corners[0]), two = minus(corners[2], corners[0]), way = wide(ray.direction);
        D3 across = cross(way, two), from = minus(wide(ray.origin), corners[0]);
        // This equals minus the product tested on the next line, so it is positive for front faces
        // and the divisions further down can't be by zero.
        double volume = dot(one, across);
        if (dot(way, cross(one, two)) >= 0) continue; // a back face
        D3 turned = cross(from, one);
        // The first two say where the ray meets the triangle's plane, as shares of the two edges,
        // and the third how far along the ray. That is a distance only if the direction has length
        // 1.
        double u = dot(from, across) / volume, v = dot(way, turned) / volume, along = dot(two, turned) / volume;
        if (u >= 0 && v >= 0 && u + v <= 1 && along >= 0) nearest = std::min(nearest, along);
    }
    return nearest;
}

// Bits 0, 1 and 2 of a vertex index choose the side in x, y and z: vertex 5 is (.5, -.5, .5). The
// triangles face outward, and the size is that of a BoxCollider without SetSize.
const Shape unitCube{{{-.5, -.5, -.5}, {.5, -.5, -.5}, {-.5, .5, -.5}, {.5, .5, -.5}, {-.5, -.5, .5}, {.5, -.5, .5},
                         {-.5, .5, .5}, {.5, .5, .5}},
    {0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 4, 2, 4, 6, 2, 1, 3, 5, 3, 7, 5, 2, 6, 3, 3, 6, 7, 0, 1, 4, 1, 5, 4}};
}

TEST_CASE("raycasts: every collider matches a brute-force test of its triangles") {
    std::mt19937 random(7);
    auto number = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
    auto vector = [&](float reach) { return Vector3::Make([&](auto) { return number(-reach, reach); }); };

    Shape hills, soup;
    const int columns = 9, rows = 6;
    std::vector<float> heights;
    for (int i = 0; i < columns * rows; ++i) {
        heights.push_back(number(0, 2));
        hills.vertices.push_back({i % columns * 0.7f, heights.back(), i / columns * 0.4f});
        // The last column and row have vertices but start no cell, so 9 by 6 vertices give 8 by 5
        // cells.
        if (i % columns == columns - 1 || i / columns == rows - 1) continue;
        // Both triangles share the diagonal from i to i + columns + 1. HeightCollider must split
        // its cells the same way, or the surfaces would differ inside them.
        for (int corner : {i, i + columns, i + columns + 1, i, i + columns + 1, i + 1})
            hills.triangles.push_back(corner);
    }
    // Loose triangles that may cross each other and face any way, with no shared vertices.
    for (int i = 0; i < 600; ++i) {
        Vector3 middle = vector(4);
        for (int corner = 0; corner < 3; ++corner) {
            soup.triangles.push_back(static_cast<int>(soup.vertices.size()));
            soup.vertices.push_back(middle + vector(1));
        }
    }

    struct {
        Collider& collider;
        const Shape& shape;
    } const solids[] = {
        {Place<BoxCollider>({}), unitCube}, {Place<HeightCollider>({}), hills}, {Place<MeshCollider>({}), soup}};
    // The casts rely on the order of the array above.
    static_cast<HeightCollider&>(solids[1].collider).SetHeights(columns, heights, {0.7f, 0.4f});
    static_cast<MeshCollider&>(solids[2].collider).SetMesh(soup.vertices, soup.triangles);

    for (auto& [collider, shape] : solids) {
        int hits = 0;
        for (int i = 0; i < 3000; ++i) {
            Transform& transform = collider.GetTransform();
            // Each pose serves 100 rays, which makes 30 poses per collider. The scales are
            // positive, so no pose mirrors the shape and turns its faces round.
            if (i % 100 == 0) {
                transform.SetPosition(vector(5));
                transform.SetEulerAngles(vector(180));
                transform.SetLocalScale(Vector3::Make([&](auto) { return number(0.5f, 3); }));
            }
            // Aims at a vertex or at a point between it and the local origin, so that many rays
            // hit.
            Vector3 target = transform.TransformPoint(shape.vertices[random() % shape.vertices.size()] * number(0, 1));
            Ray ray(vector(20), Vector3());
            ray.direction = Normalize(target - ray.origin);
            const float length = number(10, 60);
            double nearest = NearestOf(shape, transform.LocalToWorld(), ray, length);
            RaycastHit hit;
            bool isHit = collider.Raycast(ray, length, hit);
            // Rounding decides whether a ray that ends this close to the surface still reaches it,
            // so either answer is accepted.
            if (std::abs(nearest - length) < 0.01) continue; // ends at the surface
            REQUIRE(isHit == (nearest < length));
            if (!isHit) continue;
            ++hits;
            REQUIRE(std::abs(hit.distance - nearest) < 0.01);
            // The normal must face the ray's origin, apart from a little rounding for grazing
            // hits.
            CHECK(Dot(hit.normal, ray.direction) < 0.001f);
            CHECK(IsClose(hit.point, ray.At(hit.distance)));
        }
        CHECK(hits > 500);
    }
}

// Objects often stand at round coordinates, exactly above a vertex or an edge.
TEST_CASE("raycasts: a heightfield has no gaps between its triangles") {
    auto& hills = Place<HeightCollider>({-7.3f, 0, -11.1f});
    std::vector<float> heights;
    // Gives heights from 0 to 1.2 that vary between neighbours, without random numbers.
    for (int i = 0; i < 40 * 40; ++i) heights.push_back(static_cast<float>(i * 7919 % 13) / 10);
    hills.SetHeights(40, heights, {0.6f, 0.6f});
    std::mt19937 random(3);
    RaycastHit hit;
    for (int i = 0; i < 20000; ++i) {
        // The start is a grid point, and the way along is 0 to 0.6 in steps of 0.1, so it can end
        // at the next grid point.
        float x = random() % 39 * 0.6f, z = random() % 39 * 0.6f, along = random() % 7 / 10.0f; // up to a whole cell
        // One point on each kind of edge: along z, along x and on the diagonal.
        Vector3 points[] = {{x, 0, z + along}, {x + along, 0, z}, {x + along, 0, z + along}};
        for (Vector3 point : points) {
            point += hills.GetTransform().Position();
            // The field's uneven position adds rounding, so a ray may fall on either side of an
            // edge. One of the two triangles has to catch it.
            REQUIRE(Physics::Raycast(Down(point.x, 100, point.z), 200, 1, hit));
        }
    }
}

TEST_CASE("raycasts: a heightfield with invalid dimensions is never hit") {
    auto& ground = Place<HeightCollider>({});
    auto& box = Place<BoxCollider>({});
    // Covers cells of zero, negative and undefined size, and zero and negative column counts. The
    // four heights are present each time, so the dimensions alone must prevent a hit.
    for (auto [columns, cellSize] : {std::pair(2, 0.0f), {2, -1.0f}, {2, NAN}, {0, 1.0f}, {INT32_MIN, 1.0f}}) {
        ground.SetHeights(columns, {0, 0, 0, 0}, {cellSize, cellSize});
        RaycastHit hit;
        CHECK(!ground.Raycast(Down(0, 1, 0), 2, hit));
        CHECK(!box.Touches(ground));
    }
}

TEST_CASE("raycasts: hits are sorted, and filtered by layer, length and collider state") {
    auto& ground = Place<PlaneCollider>({0, -1, 0});
    auto& low = Place<BoxCollider>({0, 1, 0});
    auto& high = Place<BoxCollider>({0, 5, 0});
    auto& other = Place<BoxCollider>({0, 3, 0}, 4);
    auto& trigger = Place<BoxCollider>({0, 7, 0});
    trigger.isTrigger = true;

    // From the top, the column holds a trigger at 7, high at 5, other on layer 4 at 3, low at 1
    // and the ground at -1.
    RaycastHit hits[3];
    // Mask 1 selects layer 0. High, low and the ground qualify, but there is room for two, so the
    // nearest must be kept.
    REQUIRE(Physics::Raycast(Down(0, 10, 0), 100, 1, std::span(hits, 2)) == 2);
    CHECK(hits[0].collider.Get() == &high);
    CHECK(hits[1].collider.Get() == &low);
    CHECK(IsClose(hits[1].point, {0, 1.5f, 0}));
    CHECK(hits[1].normal == Vector3::Up);
    // A length of 7 ends at y = 3. The tops of high and other are 4.5 and 6.5 away, but low's is
    // 8.5.
    CHECK(Physics::Raycast(Down(0, 10, 0), 7, 1 | 1 << 4, hits) == 2); // too short for the third
    CHECK(hits[1].collider.Get() == &other);

    RaycastHit hit;
    // Faces are hit from outside only, so the box around the origin is passed over.
    CHECK(Physics::Raycast(Down(0, 5, 0), 100, 1, hit)); // from inside the upper box
    CHECK(hit.collider.Get() == &low);
    // Two ways to take a collider out: disabling the component, or deactivating its object.
    high.SetEnabled(false);
    low.Owner().SetActive(false);
    CHECK(Physics::Raycast(Down(0, 10, 0), 100, 1, hit));
    CHECK(hit.collider.Get() == &ground);
    CHECK(IsClose(hit.point, {0, -1, 0}));

    CHECK(!Physics::Raycast(Down(0, -2, 0), 100, 1, hit)); // from below
    // Mask 2 selects layer 1, which holds nothing here.
    CHECK(!Physics::Raycast(Down(0, 10, 0), 100, 2, hit));
    CHECK(!Physics::Raycast(Down(0, 10, 0), 0, 1, hit));
    // The hit still held the ground from before, so a miss has to reset it.
    CHECK(hit.collider == nullptr);
    CHECK(hit.distance == 0);
    CHECK(hit.normal == Vector3());
}
