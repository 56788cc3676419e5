/*
 * Checks vector operators and helpers against results worked out by hand, including the edge cases
 * of rounding and tiny lengths.
 */
#include "engine/math/Vector.h"

#include <doctest/doctest.h>
#include <set>

using namespace engine;

TEST_CASE("vectors: arithmetic of all kinds") {
    // Integer division truncates toward zero: -7 / 2 is -3.
    CHECK(Vector3Int{7, -7, 4} / 2 == Vector3Int{3, -3, 2});
    CHECK(2 * Vector2{1, 2} - Vector2{0, 1} == Vector2{2, 3});
    CHECK(Cross(Vector3::Up, Vector3::Forward) == Vector3::Right);
    CHECK(Dot(Vector4{1, 2, 3, 4}, Vector4{4, 3, 2, 1}) == 20);
    CHECK(Length(Vector2Int{3, 4}) == 5);
    CHECK(Normalize(Vector3{0, 0, 9}) == Vector3::Forward);
    CHECK(Normalize(Vector3{0, 0, 1e-6f}) == Vector3::Zero);
    CHECK(Reflect({1, -1, 0}, Vector3::Up) == Vector3{1, 1, 0});
    // The duplicate is dropped, so the ordering treats equal vectors as equivalent.
    CHECK(std::set<Vector3Int>{{1, 0, 0}, {0, 9, 9}, {1, 0, 0}}.size() == 2);
    CHECK(IsNear(0.1f + 0.7f, 0.8f));
    CHECK(IsNear(0, 0));
    CHECK(!IsNear(1, 1.00001f));
}
