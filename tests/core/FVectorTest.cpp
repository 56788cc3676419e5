/*
 * Exercises FVector2, FVector3 and FVector4 with values simple enough to follow by hand. The cases
 * fix where precision or range is lost: on entry from floats, in products cut to 32 bits, in
 * squared lengths that wrap and in quotients by zero. They also record where calls that look alike
 * differ, such as Lerp with and without a limit on its factor, or Rotate by quarter turns and by
 * degrees.
 */
#include "core/FVector.h"
#include "Print.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("vectors enter fixed point without the bias of single floats") {
    FVector3 vector = Vector3{-1, 0.5f, 0.3f};
    CHECK(vector == FVector3::Raw(-10000, 5000, 3000));
    CHECK(vector + Vector3{1, 0, 0} == FVector3::Raw(0, 5000, 3000));
    CHECK(static_cast<Vector3>(vector).y == 0.5f);
}

TEST_CASE("products of vectors are cut to 32 bits and sums are not") {
    FVector3 far(300000, 0, 0);
    CHECK(FVector3(1, 2, 3) * 0.5f == FVector3(0.5f, 1, 1.5f));
    CHECK(FVector3(1, 2, 3) * FVector3(2, 0.5f, -1) == FVector3(2, 1, -3));
    // 300000 is 3000000000 in raw units, and its low 32 bits read as a signed number are
    // -1294967296.
    CHECK(far * 1 == FVector3::Raw(-1294967296, 0, 0));
    CHECK(far + far == FVector3(600000, 0, 0));
    // Division by zero returns an FVector3 unchanged but turns an FVector2 into zero.
    CHECK(far / 0 == far);
    CHECK(FVector3(2, 4, 6) / 4 == FVector3(0.5f, 1, 1.5f));
    CHECK(FVector2(2, 4) / FFloat(0) == FVector2::zero);
    CHECK(FVector2(2, 4) / 0 == FVector2::zero);
    CHECK(FVector2(300000, 0) * 2 == FVector2(600000, 0)); // integer factors are not truncated
    CHECK(FVector2(300000, 0) * FFloat(1) == FVector2::Raw(-1294967296, 0));
}

TEST_CASE("length and direction of vectors") {
    CHECK(FVector3::Raw(3, 4, 0).normalized() == FVector3(0.6f, 0.8f, 0));
    CHECK(FVector3::one.normalized() == FVector3::Raw(5773, 5773, 5773));
    CHECK(FVector3::Raw(1, 0, 0).normalized() == FVector3::right);
    CHECK(FVector3::zero.normalized() == FVector3::zero);
    // -0.8f would become -7999 through the float bias, so the raw value is given.
    CHECK(FVector2(3, -4).normalized() == FVector2(0.6f, FFloat::Raw(-8000)));

    FVector3 vector(10, 0, 0);
    CHECK(vector.Normalize(0.5f) == FVector3(0.5f, 0, 0));
    CHECK(vector == FVector3(0.5f, 0, 0));

    // The squared length wraps around to a negative number.
    FVector3 tooLong(320000, 0, 0), before = tooLong;
    // The raw 3200000000 squared is 1.02e19, above the 64-bit limit of 9.22e18. Both calls below
    // return zero then, and Normalize leaves its vector as it was.
    CHECK(tooLong.RawSqrMagnitude() < 0);
    CHECK(tooLong.normalized() == FVector3::zero);
    CHECK(tooLong.Normalize(2) == FVector3::zero);
    CHECK(tooLong == before);
}

TEST_CASE("sums of products are truncated only once") {
    FVector3 a = FVector3::Raw(7000, 7000, 7000), b = FVector3::Raw(1, 1, 1);
    CHECK(FVector3::Dot(a, b) == FFloat::Raw(2)); // 2.1, while each product alone would be 0
    CHECK(FVector3::Cross(FVector3::right, FVector3::up) == FVector3::forward);
    CHECK(FVector2::Cross({1, 2}, {3, 4}) == -2);
    // The second vector is 10 raw units long; its square, 100 / 10000, is cut to 0, so there is no
    // direction to project on.
    CHECK(FVector3::Project({1, 2, 3}, {0, 0, 0.001f}) == FVector3::zero);
    CHECK(FVector3::Project({1, 2, 3}, {0, 0, 5}) == FVector3(0, 0, 3));
}

TEST_CASE("interpolating and moving between points") {
    FVector3 a(1, 2, 3), b(5, 0, 3);
    CHECK(FVector3::Lerp(a, b, 2) == b);
    CHECK(FVector3::Lerp(a, b, -1) == a);
    CHECK(FVector3::Lerp(a, b, 0.5f) == FVector3(3, 1, 3));
    // FMath::Lerp doesn't limit the factor to 0..1 as FVector3::Lerp does: 1 + 2 * (5 - 1) = 9.
    CHECK(FMath::Lerp(a, b, 2) == FVector3(9, -2, 3));
    CHECK(FMath::MoveTowards(a, a + FVector3(10, 0, 0), 0.5f) == a + FVector3(0.5f, 0, 0));
    CHECK(FMath::MoveTowards(a, b, 100) == b);
    CHECK(FVector3::Min(a, b) == FVector3(1, 0, 3));
    FVector2 low(1, 5);
    low.Min(FVector2(3, 2));
    CHECK(low == FVector2(1, 2));
}

TEST_CASE("Transform maps a point through three axes") {
    FVector3 point(1, 2, 3), facing(0, 0, 1), position(10, 0, 0);
    CHECK(FMath::Transform(point, facing, position) == FVector3(11, 2, 3));
    // Facing right turns the point's z of 3 into x = 10 + 3 and its x of 1 into z = -1.
    CHECK(FMath::Transform(point, FVector3::right, position) == FVector3(13, 2, -1));
    CHECK(FMath::Transform(point, facing, position, FVector3(2, 3, 4)) == FVector3(12, 6, 12));
}

TEST_CASE("2D vectors rotate by quarter turns and by degrees") {
    CHECK(FVector2::Rotate({1, 0}, 1) == FVector2(0, -1));
    CHECK(FVector2::Rotate({1, 2}, 3) == FVector2(-2, 1));
    CHECK(FVector2::Rotate({1, 2}, 8) == FVector2(1, 2));
    CHECK_THROWS_AS(FVector2::Rotate({1, 0}, -1), std::out_of_range);
    // The quarter turns above go clockwise; this one, in degrees, goes the other way.
    CHECK(FVector2(1, 0).Rotate(90) == FVector2::Raw(52, 9999));
}

TEST_CASE("vectors are indexed and formatted and parsed") {
    FVector3 vector(1, 2, 3);
    vector[1] = 5;
    CHECK(vector == FVector3(1, 5, 3));
    CHECK_THROWS_WITH(vector[3], "vector idx invalid3");
    CHECK_THROWS_WITH(FVector2()[-1], "vector idx invalid-1");
    CHECK(vector.ToString() == "(1.00,5.00,3.00)");
    CHECK(FVector2(1.5f, 2).ToString() == "(1.5,2)");
    CHECK(FVector4(1.2f, FFloat::Raw(-5000), 3, 4).ToString() == "(1.2, -0.5, 3.0, 4.0)");

    CHECK(FVector3::TryParse("1,2,3", vector));
    CHECK(vector == FVector3(1, 2, 3));
    CHECK(!FVector3::TryParse("1,2", vector));
    CHECK(vector == FVector3::zero);
    CHECK(!FVector3::TryParse("1,x,3", vector));
    // Parsing stops at the x: the 1 before it is kept and the rest is zero.
    CHECK(vector == FVector3(1, 0, 0));
    std::vector<std::string> cells{"a", "b", "7", "8", "9"};
    CHECK(FVector3::TryParse(cells, 2, vector));
    CHECK(vector == FVector3(7, 8, 9));
    CHECK(!FVector3::TryParse(cells, 3, vector));
}

TEST_CASE("vectors have stable hash codes") {
    CHECK(FVector3Int{1, 2, 3}.GetHashCode() == 805306401);
    CHECK(FVector3::Raw(1, 0, 0).GetHashCode() == 73856093);
    // Only the low 32 bits of y count, so it hashes like 1.
    CHECK(FVector2::Raw(1, (int64_t(1) << 32) + 1).GetHashCode() == 49157 + 98317);
}
