/*
 * Tests the polygon helpers on shapes in the xz plane: a square, an L with one concave corner and
 * random stars. Counterclockwise order, with x to the right and z up, counts as orientation 1.
 * isConvex and ExternPolygon can reverse the vector they are given, so the tests hand them copies.
 * For the stars, a separate winding count serves as the reference for the point test.
 */
#include "core/PolygonUtil.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;
using namespace PolygonUtil;

namespace {
using Polygon = std::vector<Vector3>;

const Polygon Square{{-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1}};
const Polygon LShape{{0, 0, 0}, {4, 0, 0}, {4, 0, 2}, {2, 0, 2}, {2, 0, 4}, {0, 0, 4}};

// Returns the winding number of a polygon around a point, from the angles between its corners.
int Windings(const Polygon& polygon, const Vector3& p) {
    double sum = 0;
    for (size_t i = 0; i < polygon.size(); ++i) {
        Vector3 a = polygon[i] - p, b = polygon[(i + 1) % polygon.size()] - p;
        // atan2 of the cross and dot products is the signed angle between two neighbouring corners
        // as seen from p. In a polygon that doesn't cross itself, these angles add up to a full
        // turn around an inner point and to 0 around an outer one.
        sum += std::atan2(double(a.x) * b.z - double(a.z) * b.x, double(a.x) * b.x + double(a.z) * b.z);
    }
    return static_cast<int>(std::lround(sum / (2 * M_PI)));
}
}

TEST_CASE("isConvex reverses a clockwise polygon") {
    Polygon square(Square.rbegin(), Square.rend());
    CHECK(getOrientation(square) == -1);
    CHECK(isConvex(square));
    CHECK(getOrientation(square) == 1);
    Polygon withStraightCorner = Square, triangle(Square.begin(), Square.begin() + 3), line(2);
    withStraightCorner.insert(withStraightCorner.begin() + 1, Vector3{0, 0, -1});
    // The added corner lies on the edge from (-1, -1) to (1, -1), and a straight angle doesn't
    // count as convex.
    CHECK(!isConvex(withStraightCorner));
    CHECK(isConvex(triangle));
    CHECK(!isConvex(line));
    CHECK(getOrientation(line) == 0);
    CHECK(!isConvexIndex(Square, 4));
    std::vector<Vector2> flat{{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    CHECK(getOrientation(flat) == -1);
    CHECK(isConvex(flat));
}

TEST_CASE("the point test works for convex and concave polygons") {
    struct Row {
        Polygon polygon;
        Vector3 point;
        bool isInside;
    };
    Polygon withStraightCorner = Square;
    withStraightCorner.insert(withStraightCorner.begin() + 1, Vector3{0, 0, -1});
    // Points on the border can fall either way: the middle of the edge at z = -1 is inside and
    // that of the edge at z = 1 is not, though the corner (1, 1) is.
    for (auto& row : {Row{Square, {0, 0, -1}, true}, {Square, {0, 0, 1}, false}, {Square, {1, 0, 1}, true},
             {Square, {2, 0, 0}, false}, {withStraightCorner, {0, 0, 0}, true}, {LShape, {1, 0, 3}, true},
             {LShape, {3, 0, 3}, false}, {LShape, {1, 0, 1}, true}, {{}, {0, 0, 0}, false}}) {
        CAPTURE(row.point.x);
        CAPTURE(row.point.z);
        CHECK(ContainsConvexPolygonPoint(row.polygon, row.point) == row.isInside);
    }

    // Irregular stars, checked against the winding number.
    std::mt19937 random(8);
    auto number = [&] { return random() % 1000 / 1000.0f; };
    for (int i = 0; i < 300; ++i) {
        Polygon star;
        int corners = 3 + random() % 12;
        for (int k = 0; k < corners; ++k) {
            // Corners at evenly spaced angles, 0.2 to 1.2 from the centre, keep the star from
            // crossing itself, while their uneven distances make concave corners likely.
            float angle = 2 * Pi * k / corners, length = 0.2f + number();
            star.push_back({std::cos(angle) * length, 0, std::sin(angle) * length});
        }
        for (int k = 0; k < 100; ++k) {
            Vector3 p{2 * number() - 1, 0, 2 * number() - 1};
            REQUIRE(ContainsConvexPolygonPoint(star, p) == (Windings(star, p) != 0));
        }
    }
}

TEST_CASE("polygons inside polygons") {
    Polygon small = Square, triangle(Square.begin(), Square.begin() + 3);
    for (Vector3& corner : small) corner *= 0.5f;
    CHECK(ContainsPolygonInPolygon(small, Square));
    CHECK(!ContainsPolygonInPolygon(Square, small));
    for (Vector3& corner : small) corner.x += 1;
    CHECK(!ContainsPolygonInPolygon(small, Square));
    CHECK(!ContainsPolygonInPolygon({{0, 0, 0}}, triangle));
    CHECK(!ContainsPolygonInPolygon({}, Square));
}

TEST_CASE("polygons grow outwards") {
    Polygon square = Square;
    ExternPolygon(square, 1, false);
    // The corner (1, 1) moves by 1 along the diagonal, which is 1 / sqrt(2) = 0.7071 in x and in
    // z.
    CHECK(square[2].x == doctest::Approx(1.7071f));
    CHECK(square[2].z == doctest::Approx(1.7071f));

    // A concave polygon grows along its bisectors, at the concave corner too.
    Polygon shape(LShape.rbegin(), LShape.rend());
    ExternPolygon(shape, std::sqrt(2.0f));
    CHECK(getOrientation(shape) == 1);
    const Polygon grown{{-1, 0, -1}, {5, 0, -1}, {5, 0, 3}, {3, 0, 3}, {3, 0, 5}, {-1, 0, 5}};
    for (const Vector3& corner : shape)
        CHECK(std::ranges::any_of(grown, [&](const Vector3& g) { return Distance(corner, g) < 0.0001f; }));
}
