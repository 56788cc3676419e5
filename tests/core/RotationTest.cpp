/*
 * Checks the fixed-point quaternions and matrices against known rotations, their float
 * counterparts and their own inverses. Exact raw values record the rounding for single inputs,
 * while random rotations are held to tolerances. Conversions are run as round trips, from a
 * quaternion to a matrix or to Euler angles and back, so an error in either direction shows up.
 * The last tests cover projections, views and the column-major layout of matrices.
 */
#include "core/FQuaternion.h"
#include "Print.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;

TEST_CASE("rotations convert from and to Euler angles") {
    struct Row {
        FVector3 euler;
        FQuaternion rotation;
        FVector3 readBack;
    };
    // 7064 and 7077 are the sine and cosine that FMath gives for 45 degrees, half of the 90 asked
    // for. The angle read back, 89.8824, carries their error.
    for (auto& row : {Row{{0, 0, 0}, FQuaternion::identity, {0, 0, 0}},
             {{0, 90, 0}, FQuaternion::Raw(0, 7064, 0, 7077), FVector3::Raw(0, 898824, 0)},
             {{30, 45, 0}, FQuaternion::Raw(2383, 3688, -984, 8928), FVector3::Raw(298634, 448638, 0)}}) {
        CHECK(FQuaternion::Euler(row.euler) == row.rotation);
        CHECK(row.rotation.eulerAngles() == row.readBack);
    }
    FQuaternion quarter = FQuaternion::Euler(0, 90, 0);
    CHECK(quarter * FVector3::forward == FVector3::Raw(9998, 0, 20));
    CHECK(FQuaternion::identity * quarter == quarter);
    CHECK(FQuaternion::Raw(0, 0, 0, 1) * FVector3(1, 2, 3) == FVector3(1, 2, 3));
}

TEST_CASE("fixed-point rotations agree with those in floats") {
    std::mt19937 random(4);
    for (int i = 0; i < 20000; ++i) {
        auto angle = [&](int limit) { return static_cast<int>(random() % (2 * limit)) - limit; };
        int x = angle(80), y = angle(360), z = angle(360); // y and z are ambiguous at a pitch of 90 degrees
        FQuaternion rotation = FQuaternion::Euler(x, y, z);
        Quaternion exact = Quaternion::Euler(x, y, z);
        CAPTURE(rotation);
        // A rotation is linear, so close agreement on the three axes covers the other directions
        // too.
        for (FVector3 axis : {FVector3::right, FVector3::up, FVector3::forward}) {
            auto off = static_cast<Vector3>(rotation * axis) - exact * static_cast<Vector3>(axis);
            REQUIRE(Length(off) < 0.015f);
        }
        FQuaternion copy = FQuaternion::MatrixToQuaternion(FMatrix4x4::Rotate(rotation));
        // q and -q are the same rotation, so only the size of the dot product counts. It would be
        // 1 without rounding, and the way through Euler angles below is allowed to lose more.
        REQUIRE(FMath::Abs(FQuaternion::Dot(copy, rotation)) > 0.996f);
        FQuaternion again = FQuaternion::Euler(rotation.eulerAngles());
        REQUIRE(FMath::Abs(FQuaternion::Dot(again, rotation)) > 0.98f);
    }
}

TEST_CASE("rotations are compared and interpolated") {
    FQuaternion identity = FQuaternion::identity, quarter = FQuaternion::Euler(0, 90, 0);
    FQuaternion opposite(-quarter.x, -quarter.y, -quarter.z, -quarter.w);
    // The squared length of quarter is cut to 0.9998, and the arccosine is so steep near 1 that
    // equal rotations come out 3.6211 degrees apart.
    CHECK(FQuaternion::Angle(quarter, quarter) == FFloat::Raw(36211));
    CHECK(FQuaternion::Angle(identity, quarter) == FQuaternion::Angle(identity, opposite));
    CHECK(FQuaternion::SlerpUnclamped(identity, identity, 0.3f) == identity);
    CHECK(FQuaternion::SlerpUnclamped(quarter, quarter, 0.3f) == FQuaternion::Raw(0, 6815, 0, 6847));
    CHECK(FQuaternion::Lerp(identity, quarter, 2) == FQuaternion::Lerp(identity, quarter, 1));
    CHECK(FQuaternion::LerpUnclamped(identity, quarter, 2) != FQuaternion::Lerp(identity, quarter, 1));
    // There is no angle to turn through here, so the step can't be divided by it.
    CHECK(FQuaternion::RotateTowards(identity, identity, 10) == identity);

    FQuaternion tenth = FQuaternion::RotateTowards(identity, quarter, 9);
    CHECK(FMath::Abs(tenth.eulerAngles().y - 9) < 0.2f);
    // opposite is quarter with its signs turned, and Slerp has to take the shorter way to both.
    CHECK(FQuaternion::Slerp(identity, opposite, 0.1f) == FQuaternion::Slerp(identity, quarter, 0.1f));
}

TEST_CASE("rotations turn about an axis") {
    FFloat angle;
    FVector3 axis;
    FQuaternion::identity.ToAngleAxis(angle, axis);
    CHECK(angle == 0);
    CHECK(axis == FVector3::right);
    FQuaternion::AngleAxis(60, {0, 5, 0}).ToAngleAxis(angle, axis);
    CHECK(FMath::Abs(angle - 60) < 0.5f);
    CHECK(FMath::Abs(axis.y - 1) < 0.01f);
}

TEST_CASE("rotations look along a direction") {
    CHECK(FQuaternion::LookRotation(FVector3::forward) == FQuaternion::identity);
    // The directions aren't of unit length, and the last is almost parallel to up, where the
    // sideways axis is hard to determine.
    for (FVector3 direction : {FVector3(3, 0, 4), {-1, 2, 0.5f}, {0, 0, -2}, {0, -1, 0.01f}}) {
        FVector3 seen = FQuaternion::LookRotation(direction) * FVector3::forward;
        CHECK((seen - direction.normalized()).magnitude() < 0.002f);
    }
    // The arguments are columns: the x axis turns to -z and the z axis to x.
    FMatrix4x4 quarter({0, 0, -1, 0}, {0, 1, 0, 0}, {1, 0, 0, 0}, {});
    CHECK(quarter.rotation() == FQuaternion::Raw(0, 7071, 0, 7072));
    CHECK(FMatrix4x4::identity.rotation() == FQuaternion::identity);
}

TEST_CASE("conversion from engine quaternions has the float bias") {
    CHECK(FQuaternion(Quaternion{0, -1, 0, 0}) == FQuaternion::Raw(0, -9999, 0, 0));
    CHECK_THROWS_WITH(FQuaternion()[4], "Invalid FQuaternion index!");
    CHECK(FQuaternion::identity.ToString() == "(0.000, 0.000, 0.000, 1.000)");
}

TEST_CASE("matrices place points in the world") {
    FVector3 position(1, 2, 3), point(4, 5, 6);
    CHECK(FMatrix4x4::identity.MultiplyPoint(point) == point);
    FMatrix4x4 placed = FMatrix4x4::TRS(position, FQuaternion::identity, {2, 1, 1});
    // x is 4 * 2 + 1 = 9: the scale applies before the translation, which MultiplyVector leaves
    // out.
    CHECK(placed.MultiplyPoint(point) == FVector3(9, 7, 9));
    CHECK(placed.MultiplyVector(point) == FVector3(8, 5, 6));
    CHECK(placed * FMatrix4x4::identity == placed);
    CHECK(FMatrix4x4::Translate(position) * FMatrix4x4::Scale({2, 1, 1}) == placed);
    CHECK(!FMatrix4x4::Translate({1, 0, 0}).isIdentity());

    // With perspective, w divides the result unless it is 0.
    FMatrix4x4 view = FMatrix4x4::Perspective(60, 1, 1, 100);
    // At z = -2 w is 2, so x is 1 / tan(30 degrees) / 2 = 0.866.
    FVector3 projected = view.MultiplyPoint({1, 0, -2});
    CHECK(FMath::Abs(projected.x - 0.866f) < 0.006f);
    CHECK(view.MultiplyPoint({1, 0, 0}).x == view(0, 0));
}

TEST_CASE("a matrix times its inverse is the identity") {
    CHECK(FMatrix4x4::Translate({1, 2, 3}).inverse() == FMatrix4x4::Translate({-1, -2, -3}));
    CHECK(FMatrix4x4::Scale({2, 2, 2}).inverse() == FMatrix4x4::Scale({0.5f, 0.5f, 0.5f}));
    // A zero matrix can't be inverted; the result holds a single 1 in its last diagonal element,
    // as a scale by zero does.
    CHECK(FMatrix4x4::zero.inverse() == FMatrix4x4::Scale(FVector3::zero));

    std::mt19937 random(5);
    auto number = [&](int from, int to) { return from + FFloat::Raw(random() % ((to - from) * 10000)); };
    for (int i = 0; i < 20000; ++i) {
        FQuaternion rotation = FQuaternion::Euler(number(0, 360), number(0, 360), number(0, 360));
        FFloat size = 0.3f + number(0, 2);
        FMatrix4x4 placed = FMatrix4x4::TRS({number(-5, 5), 0, 0}, rotation, {size, size, size});
        FMatrix4x4 product = placed.inverse() * placed;
        CAPTURE(placed);
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
                REQUIRE(FMath::Abs(product(row, column) - (row == column)) < 0.012f);
    }
}

TEST_CASE("projection matrices and their edge cases") {
    FMatrix4x4 box = FMatrix4x4::Ortho(-2, 2, -1, 1, 1, 11);
    // Depth runs from -1 at the near plane, z = -1, to 1 at the far one, z = -11.
    CHECK(box.MultiplyPoint({2, -1, -11}) == FVector3(1, -1, 1));
    CHECK(box.MultiplyPoint({-2, 1, -1}) == FVector3(-1, 1, -1));
    FMatrix4x4 flat = FMatrix4x4::Ortho(3, 3, -1, 1, 1, 11);
    CHECK(flat(0, 0) == 0);
    // With no width, both quotients have a zero divisor. The results agree with FFloat, where an
    // integer over zero gives 0 and an FFloat over zero keeps its value, here -(3 + 3).
    CHECK(flat(0, 3) == -6);
    CHECK(FMatrix4x4::Perspective(0, 1, 1, 10)(1, 1) == 1);
    FMatrix4x4 frustum = FMatrix4x4::Frustum(-1, 1, -1, 1, 1, 3);
    CHECK(frustum.MultiplyPoint({3, 3, -3}) == FVector3(1, 1, 1));

    FMatrix4x4 view = FMatrix4x4::LookAt({5, 0, 0}, {10, 0, 0}, FVector3::up);
    CHECK(view.MultiplyPoint({5, 0, 0}) == FVector3::zero);
    // The point is 2 ahead of the eye and 1 above it; ahead is positive z here.
    CHECK(view.MultiplyPoint({7, 1, 0}) == FVector3(0, 1, 2));
}

TEST_CASE("matrix elements are indexed in column-major order") {
    FMatrix4x4 m = FMatrix4x4::Translate({1, 2, 3});
    CHECK(m(0, 3) == 1);
    // The flat index is row + 4 * column, so (0, 3) is 12 and (4, 0) falls on (0, 1).
    CHECK(m[12] == 1);
    CHECK(m(4, 0) == m(0, 1)); // only the flat index is checked
    CHECK_THROWS_WITH(m[16], "Invalid matrix index!");
    CHECK_THROWS_WITH(m.GetColumn(4), "Invalid column index!");
    CHECK_THROWS_WITH(m.GetRow(-1), "Invalid row index!");
    CHECK_THROWS_WITH(FMatrix3x3::identity.GetColumn(3), "Invalid column index!");
    m.SetRow(0, {5, 6, 7, 8});
    CHECK(m.transpose().GetColumn(0) == FVector4(5, 6, 7, 8));
    CHECK(FMatrix4x4(Matrix4x4()) == FMatrix4x4::identity);
    CHECK(static_cast<Matrix4x4>(FMatrix4x4::identity) == Matrix4x4());
    CHECK(FMatrix4x4::Scale({1, 1, 2}).ToString() ==
        "10000.00000\t0.00000\t0.00000\t0.00000\n0.00000\t10000.00000\t0.00000\t0.00000\n"
        "0.00000\t0.00000\t20000.00000\t0.00000\n0.00000\t0.00000\t0.00000\t10000.00000\n");
}
