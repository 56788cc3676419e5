/*
 * Checks boxes, planes, rectangles and HTML colours. Rolls feeds random input to the first two
 * cases, which work the answer out again the long way, by testing six faces or by transforming
 * eight corners, and compare it with what Bounds returns. The other two cases use fixed values
 * worked out by hand, among them touching edges, parallel rays, malformed text and channels out of
 * range.
 */
#include "engine/math/Shapes.h"
#include "engine/math/Color.h"

#include <doctest/doctest.h>
#include <random>

using namespace engine;

namespace {
// The fixed seed makes each run draw the same numbers, so a failure can be repeated.
struct Rolls {
    std::mt19937 random{7};
    // Dividing by 2^31 maps the 32-bit number to 0 to 2, so the result lies between -size and
    // size.
    float Next(float size) { return size * (static_cast<float>(random()) / 2147483648.0f - 1); }
    Vector3 Vector(float size) { return {Next(size), Next(size), Next(size)}; }
};
}

TEST_CASE("shapes: a box raycast matches testing each face") {
    Rolls rolls;
    int hits = 0;
    for (int i = 0; i < 20'000; ++i) {
        Vector3 low = rolls.Vector(5), high = rolls.Vector(5), origin = rolls.Vector(8),
                direction = rolls.Vector(6) - origin;
        // Zero components make the ray parallel to some faces. The division below then gives an
        // infinity or NaN, and such a distance fails one of the two conditions that guard nearest.
        if (i % 5 == 0) direction.y = 0;
        if (i % 15 == 0) direction.z = 0;
        Ray ray(origin, direction);
        Bounds box = Bounds::FromCorners(low, high); // the corners may be swapped
        Vector3 min = Min(low, high), max = Max(low, high);
        auto isInside = [&](const Vector3& p, float slack) {
            return p.x > min.x - slack && p.x < max.x + slack && p.y > min.y - slack && p.y < max.y + slack &&
                p.z > min.z - slack && p.z < max.z + slack;
        };
        // A ray that starts inside the box hits it at distance 0, not at the face where it leaves.
        float nearest = isInside(origin, 0) ? 0 : INFINITY;
        for (auto axis : {&Vector3::x, &Vector3::y, &Vector3::z})
            for (float side : {min.*axis, max.*axis}) {
                float distance = (side - origin.*axis) / ray.direction.*axis;
                // The slack is needed because rounding can put a point on a face slightly outside
                // the box.
                if (distance >= 0 && isInside(ray.At(distance), 1e-4f)) nearest = std::min(nearest, distance);
            }
        std::optional<float> hit = box.Raycast(ray);
        hits += hit.has_value();
        // If no face was found, nearest is infinite and so is the difference, so a false hit fails
        // here too.
        if (hit) REQUIRE(std::abs(*hit - nearest) < 1e-3f);
        else if (std::isfinite(nearest)) REQUIRE(!isInside(ray.At(nearest), -1e-3f)); // only grazes it
    }
    // Without enough hits the loop would compare almost nothing and still pass.
    CHECK(hits > 2000);
}

TEST_CASE("shapes: transformed bounds are tight, and boxes overlap, contain and grow") {
    Rolls rolls;
    for (int i = 0; i < 1000; ++i) {
        // Negative extents are raised to zero, so many of the boxes are flat in one or more axes.
        Bounds box{rolls.Vector(5), Max(rolls.Vector(3), Vector3::Zero)}, grown{rolls.Vector(9), {}};
        Matrix4x4 matrix = Matrix4x4::TRS(rolls.Vector(5), Quaternion::Euler(rolls.Vector(360)), rolls.Vector(2));
        // The box must start at one of the corners, since any other point would enlarge it. Min()
        // is corner 0, so the loop starts at 1.
        grown.center = matrix.MultiplyPoint(box.Min());
        for (int corner = 1; corner < 8; ++corner) {
            // Bits 0, 1 and 2 choose the side in x, y and z: corner 5 is (1, -1, 1).
            Vector3 sign{corner & 1 ? 1.0f : -1.0f, corner & 2 ? 1.0f : -1.0f, corner & 4 ? 1.0f : -1.0f};
            grown.Encapsulate(matrix.MultiplyPoint(box.center + Scale(box.extents, sign)));
        }
        Bounds turned = box.Transformed(matrix); // must equal the bounds of the transformed corners
        REQUIRE(Distance(turned.Min(), grown.Min()) < 1e-4f);
        REQUIRE(Distance(turned.Max(), grown.Max()) < 1e-4f);
    }
    Bounds a = Bounds::FromCorners({0, 0, 0}, {2, 2, 2}), b = Bounds::FromCorners({2, 1, 1}, {3, 3, 3});
    CHECK(a.Intersects(b)); // they touch
    CHECK(!a.Intersects(Bounds::FromCorners({2.1f, 1, 1}, {3, 3, 3})));
    CHECK(a.Contains({2, 0, 1}));
    CHECK(!a.Contains({2, 0, -0.1f}));
    a.Encapsulate(b);
    CHECK(a == Bounds::FromCorners({0, 0, 0}, {3, 3, 3}));
}

TEST_CASE("shapes: plane raycasts and rectangle overlaps") {
    Plane plane({0, 1, 0}, {0, 1, 1}, {1, 1, 0}); // y = 1, seen clockwise from above
    CHECK(plane.normal == Vector3::Up);
    CHECK(plane.DistanceTo({5, 3, 5}) == 2);
    // The distance is in world units, not in multiples of the given direction: from y = 4 to y = 1
    // is 3, not 1.5.
    CHECK(plane.Raycast(Ray({0, 4, 0}, {0, -2, 0})) == 3.0f);
    CHECK(!plane.Raycast(Ray({0, 4, 0}, {0, 1, 0})));
    CHECK(!plane.Raycast(Ray({0, 4, 0}, {1, 0, 0})));

    // Covers x from 1 to 5 and y from 1 to 3. Unlike Bounds, a rectangle excludes its far edges.
    Rect rect{1, 1, 4, 2};
    CHECK(rect.Contains({1, 1}));
    CHECK(!rect.Contains({5, 2}));
    CHECK(rect.Intersection({3, 0, 9, 2}) == Rect{3, 1, 2, 1});
    CHECK(rect.Intersection({9, 9, 1, 1}).Size() == Vector2{});
    CHECK(!rect.Overlaps({5, 1, 1, 1}));
    CHECK(rect.Overlaps({4.9f, 2.9f, 1, 1}));
}

TEST_CASE("colours: HTML colours are parsed and formatted") {
    struct Case {
        const char* text;
        std::optional<Color32> color;
    };
    // Single digits are doubled, so F80 means FF8800. An empty colour marks text that must be
    // rejected.
    for (auto& [text, color] : {Case{"#F80", Color32{255, 136, 0}}, {"#f808", Color32{255, 136, 0, 136}},
             {"#10203f", Color32{16, 32, 63}}, {"#10203F80", Color32{16, 32, 63, 128}},
             {"orange", Color32{255, 165, 0}}, {"10203f", {}}, {"#", {}}, {"", {}}, {"#12", {}}, {"#12345", {}},
             {"#1234567", {}}, {"#123456789", {}}, {"#12g", {}}, {"no colour", {}}}) {
        std::optional<Color> found = Color::FromHtml(text);
        CHECK_MESSAGE(found.has_value() == color.has_value(), text);
        if (found && color) CHECK(Color32(*found) == *color);
    }
    // Channels are clamped and rounded: 0.5 * 255 = 127.5 becomes 128, which is 80 in hexadecimal.
    CHECK(Color{1, 0.5f, 0, 2}.ToHtml() == "FF8000FF");
    CHECK(Color{-1, NAN, 1e9f, 0}.ToHtml() == "0000FF00");
    for (int i = 0; i < 256; ++i) {
        Color32 grey{static_cast<uint8_t>(i), 0, 0};
        REQUIRE(Color32(Color(grey)) == grey);
    }
}
