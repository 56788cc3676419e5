/*
 * Checks quaternions and matrices against independent calculations. Euler rotations are compared
 * with plain axis turns in double, while the other tests use properties that must hold, such as
 * inverses that undo a product or angles that add up along an arc. Dice supplies repeatable random
 * input, and some rounds are bent towards degenerate cases: looking straight up, parallel vectors,
 * tiny or zero scale.
 */
#include "engine/math/Matrix.h"

#include <array>
#include <bit>
#include <doctest/doctest.h>
#include <random>

using namespace engine;

namespace {
using Exact = std::array<double, 3>;

// Rotates about one axis after another, in double and without quaternions. Left-handed: 90 degrees about y turn forward
// into right, about x forward into down, and about z right into up.
Exact TurnByEuler(Exact v, const Vector3& degrees) {
    // Turns the from axis towards the to axis. Both results are computed before either is stored,
    // since each needs the old values.
    auto turn = [&](double& from, double& to, double angle) {
        double radians = angle * 3.14159265358979323846 / 180, c = std::cos(radians), s = std::sin(radians);
        double first = from * c - to * s, second = from * s + to * c;
        from = first;
        to = second;
    };
    // The order is z, x, y. Swapping two of these lines would describe another rotation.
    turn(v[0], v[1], degrees.z);
    turn(v[1], v[2], degrees.x);
    turn(v[2], v[0], degrees.y);
    return v;
}

double Off(const Vector3& v, const Exact& exact) { return std::hypot(v.x - exact[0], v.y - exact[1], v.z - exact[2]); }

// Starts from the same seed in each test, so the tests do not affect one another's numbers. The
// braces in Vector() fix the order of the three draws, which function arguments would not.
struct Dice {
    std::mt19937 random{3};
    float Next(float low, float high) { return low + (high - low) * static_cast<float>(random()) / 4294967296.0f; }
    Vector3 Vector(float size) { return {Next(-size, size), Next(-size, size), Next(-size, size)}; }
    Quaternion Rotation() { return Quaternion::Euler(Vector(360)); }
};
}

TEST_CASE("rotations: Euler angles turn about z then x then y") {
    Dice dice;
    for (int i = 0; i < 20'000; ++i) {
        Vector3 degrees = dice.Vector(400), v = dice.Vector(1);
        // Every fourth round puts x at 90 or -90 degrees, and slightly off that if i is also
        // divisible by 3. For example, i = 4 gives exactly 90, i = 8 exactly -90 and i = 12 about
        // 90.
        if (i % 4 == 0) degrees.x = (i % 8 ? 90 : -90) + (i % 3 ? 0 : dice.Next(-0.1f, 0.1f)); // straight up or down
        Exact exact = TurnByEuler({v.x, v.y, v.z}, degrees);
        Quaternion q = Quaternion::Euler(degrees);
        REQUIRE(Off(q * v, exact) < 2e-6);
        Vector3 back = q.EulerAngles();
        // Compares the rotations and not the angles, because different angles can describe the
        // same rotation, above all when x is 90 degrees. The tolerance is wider than that of the
        // direct conversion.
        REQUIRE(Off(Quaternion::Euler(back) * v, exact) < 2e-4);
        for (float angle : {back.x, back.y, back.z}) {
            REQUIRE(angle >= 0);
            REQUIRE(angle < 360);
        }
    }
    Vector3 angles = Quaternion::Euler(330, 40, 50).EulerAngles();
    CHECK(Distance(angles, Vector3{330, 40, 50}) < 1e-3f);
    // The axis has length 5, so AngleAxis must normalize it.
    CHECK(Distance(Quaternion::AngleAxis(90, Vector3{0, 5, 0}) * Vector3::Forward, Vector3::Right) < 1e-6f);
}

TEST_CASE("rotations: upright ones have the same bits as the product of their turns") {
    for (float x : {0.0f, -0.0f})
        for (float y : {0.0f, -0.0f, 1e-45f, -1e-45f, 90.0f, -180.0f, 360.0f, -1e30f}) {
            // The factor for z turns by 0 but stays in the product, since multiplying by it can
            // change the sign of a zero.
            Quaternion product = Quaternion::AngleAxis(y, Vector3::Up) * Quaternion::AngleAxis(x, Vector3::Right) *
                Quaternion::AngleAxis(0, Vector3::Forward);
            using Bits = std::array<uint32_t, 4>;
            // Compares bits because == treats 0 and -0 as equal.
            CHECK(std::bit_cast<Bits>(Quaternion::Euler(x, y, 0)) == std::bit_cast<Bits>(product));
        }
}

TEST_CASE("rotations: products apply the right one first and inverses undo them") {
    Dice dice;
    for (int i = 0; i < 1000; ++i) {
        Quaternion a = dice.Rotation(), b = dice.Rotation();
        Vector3 v = dice.Vector(1);
        // The left side multiplies the quaternions first, the right side turns the vector twice.
        REQUIRE(Distance(a * b * v, a * (b * v)) < 2e-6f);
        REQUIRE(Distance(a.Inverse() * (a * v), v) < 2e-6f);
    }
}

TEST_CASE("rotations: look along a direction and turn from one to another") {
    Dice dice;
    for (int i = 0; i < 10'000; ++i) {
        Vector3 forward = dice.Vector(3), up = dice.Vector(3);
        // Makes the directions parallel, or opposite when i is divisible by 20, so that up no
        // longer determines a look rotation and the turn may be a half circle. The next line can
        // replace up afterwards, as for i = 70.
        if (i % 10 == 0) forward = up * (i % 20 ? 2.0f : -2.0f);
        if (i % 7 == 0) up = Vector3::Up;
        Quaternion look = Quaternion::LookRotation(forward, up);
        REQUIRE(Distance(look * Vector3::Forward, Normalize(forward)) < 2e-3f);
        // The strict checks need at least about 0.6 degrees between up and the line of sight.
        // Closer than that, the sideways direction is poorly determined and only the looser check
        // above applies.
        if (Length(Cross(Normalize(up), Normalize(forward))) > 1e-2f) {
            REQUIRE(Distance(look * Vector3::Forward, Normalize(forward)) < 1e-5f);
            REQUIRE(std::abs(Dot(look * Vector3::Right, Normalize(up))) < 1e-4f);
            REQUIRE(Dot(look * Vector3::Up, up) > 0);
        }
        Quaternion turn = Quaternion::FromTo(forward, up);
        REQUIRE(Distance(turn * Normalize(forward), Normalize(up)) < 2e-3f);
        // Rounding can push the dot product slightly beyond 1, where acos would return NaN.
        float between = std::acos(std::clamp(Dot(Normalize(forward), Normalize(up)), -1.0f, 1.0f)) * ToDegrees;
        REQUIRE(std::abs(Angle({}, turn) - between) < 0.1f); // it is the shortest rotation
    }
    CHECK(Quaternion::LookRotation(Vector3::Zero) == Quaternion());
    CHECK(Quaternion::FromTo(Vector3::Zero, Vector3::Up) == Quaternion());
}

TEST_CASE("rotations: Lerp and Slerp take the shorter arc and clamp t") {
    Dice dice;
    for (int i = 0; i < 2000; ++i) {
        // Negating all four components gives the same rotation, so blending towards minusB must
        // match blending towards b. Without a choice of sign it would take the long way round.
        Quaternion a = dice.Rotation(), b = dice.Rotation(), minusB{-b.x, -b.y, -b.z, -b.w};
        float t = dice.Next(0, 1), whole = Angle(a, b);
        REQUIRE(Angle(a, minusB) == doctest::Approx(whole));
        // The casts pick the quaternion overloads, since Slerp also exists for vectors.
        for (auto blend : {static_cast<Quaternion (*)(const Quaternion&, const Quaternion&, float)>(Slerp),
                 static_cast<Quaternion (*)(const Quaternion&, const Quaternion&, float)>(Lerp)}) {
            REQUIRE(Angle(blend(a, b, -1), a) < 1e-3f);
            REQUIRE(Angle(blend(a, minusB, 2), b) < 1e-3f);
            REQUIRE(Angle(blend(a, b, t), blend(a, minusB, t)) < 1e-3f);
            // The angles to both ends add up to the whole only if the blend lies on the arc
            // between them.
            REQUIRE(Angle(a, blend(a, b, t)) + Angle(blend(a, b, t), b) < whole + 0.02f); // on the direct arc
        }
        // Only Slerp is held to a constant speed; Lerp may run unevenly along the same arc.
        REQUIRE(std::abs(Angle(a, Slerp(a, b, t)) - t * whole) < 0.02f);
    }
    Quaternion small = Quaternion::Euler(0.01f, 0, 0);
    CHECK(Angle({}, small) == doctest::Approx(0.01f));
    CHECK(Angle(small, small) == 0);

    // Direction and length are blended separately: halfway between lengths 2 and 4 is 3, and the
    // direction lies at 45 degrees.
    CHECK(Distance(Slerp(Vector3{2, 0, 0}, Vector3{0, 0, 4}, 0.5f), Vector3{3, 0, 3} / std::sqrt(2.0f)) < 1e-5f);
    // Opposite vectors have no unique arc, so only the length is checked.
    CHECK(Length(Slerp(Vector3{0, 2, 0}, Vector3{0, -4, 0}, 0.5f)) == doctest::Approx(3));
    // A zero vector has no direction and takes that of the other end. The length is 0.25 * 4 = 1.
    CHECK(Slerp(Vector3::Zero, Vector3{0, 0, 4}, 0.25f) == Vector3::Forward);
}

TEST_CASE("matrices: TRS transforms points, and Inverse undoes it") {
    Dice dice;
    for (int i = 0; i < 5000; ++i) {
        Vector3 position = dice.Vector(100), scale = dice.Vector(3), v = dice.Vector(10);
        // With such a scale the determinant falls to about 1e-39 times the product of the factors,
        // near the lower end of float. Inverse() must still not take the matrix for a singular
        // one.
        if (i % 5 == 0) scale = scale * 1e-13f;
        Quaternion rotation = dice.Rotation();
        Matrix4x4 matrix = Matrix4x4::TRS(position, rotation, scale);
        REQUIRE(Distance(matrix.MultiplyPoint(v), rotation * Scale(scale, v) + position) < 1e-4f);
        Matrix4x4 other = Matrix4x4::TRS(dice.Vector(10), dice.Rotation(), Vector3::One);
        REQUIRE(
            Distance((matrix * other).MultiplyPoint3x4(v), matrix.MultiplyPoint3x4(other.MultiplyPoint3x4(v))) < 2e-3f);

        // Compare the product, in double, with the identity. The tolerance scales with the size of the terms.
        Matrix4x4 inverse = matrix.Inverse();
        for (int row = 0; row < 4; ++row)
            for (int column = 0; column < 4; ++column) {
                double sum = 0, size = 0;
                for (int k = 0; k < 4; ++k) {
                    double part = static_cast<double>(matrix(row, k)) * inverse(k, column);
                    sum += part;
                    size += std::abs(part);
                }
                // Here size sums the absolute terms. Large terms that cancel, such as those from a
                // position near 100, are thus allowed a proportionally larger error.
                REQUIRE(std::abs(sum - (row == column)) <= 1e-6 * size);
            }
    }
    // A scale of 0 in y flattens space, so no inverse exists.
    Matrix4x4 flat = Matrix4x4::TRS(Vector3::One, Quaternion::Euler(1, 2, 3), {1, 0, 1});
    CHECK(flat.Inverse() == Matrix4x4{{}});
}

TEST_CASE("matrices: projections map the view to clip space -1..1 and look along -z") {
    struct Case {
        Matrix4x4 matrix;
        Vector3 point, clip;
    };
    // At 90 degrees the half height equals the depth, and the aspect of 2 doubles the half width.
    // The point (20, 10, -10) therefore lands on the corner 1, 1. Its depth is 100.5 / 99.5 - 100
    // / (99.5 * 10) = 0.9095, since depth is not linear.
    Matrix4x4 view = Matrix4x4::Perspective(90, 2, 0.5f, 100), flat = Matrix4x4::Ortho(-2, 6, 1, 3, 1, 11);
    for (auto& [matrix, point, clip] : {Case{view, {0, 0, -0.5f}, {0, 0, -1}}, {view, {0, 0, -100}, {0, 0, 1}},
             {view, {20, 10, -10}, {1, 1, 0.9095477f}}, {flat, {-2, 1, -1}, {-1, -1, -1}},
             {flat, {6, 3, -11}, {1, 1, 1}}, {flat, {2, 2, -6}, {0, 0, 0}}})
        CHECK(Distance(matrix.MultiplyPoint(point), clip) < 1e-5f);
    Vector4 column{1, 2, 3, 4};
    view.SetColumn(2, column);
    CHECK(view.Column(2) == column);
    // The 4 is the last component of the new column; it replaces the -1 that made w the distance
    // along -z.
    CHECK(view.Row(3) == Vector4{0, 0, 4, 0});
    CHECK(view * Vector4{0, 0, 2, 0} == column * 2.0f);
}
