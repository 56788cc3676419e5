/*
 * Runs the CommonUtility helpers on inputs whose results can be worked out by hand, from element
 * masks and padded strings to view frustums and volume colours. The cases build their inputs
 * locally. The box test differs in that its result lands in the shared theDebugLines, which it
 * reads back without clearing it first.
 */
#include "core/CommonUtility.h"
#include "engine/render/DebugLines.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("GetFirstElementType returns the lowest element of a mask") {
    CHECK(CommonUtility::GetFirstElementType(20) == EElementType::Fire);
    for (uint32_t mask : {0, 1, 64}) CHECK(CommonUtility::GetFirstElementType(mask) == EElementType::None);
}

TEST_CASE("Strlen ignores trailing zeros") {
    using namespace std::literals;
    // The sv suffix keeps the length of the whole literal, so the zero between A and B counts and
    // the two at the end don't.
    CHECK(CommonUtility::Strlen("A\0B\0\0"sv) == 3);
    CHECK(CommonUtility::Strlen("\0\0"sv) == 0);
    CHECK(CommonUtility::Strlen("") == 0);
}

TEST_CASE("frustum planes are extracted from a matrix") {
    std::array<Plane, 6> planes;
    Matrix4x4 view = Matrix4x4::Perspective(60, 1.5f, 1, 100);
    CommonUtility::CalculateFrustumPlanes(view, planes);
    // The camera looks along negative z, so plane 4 lies at z = -1 and plane 5 at z = -100, which
    // is 60 away from z = -40.
    CHECK(planes[4].DistanceTo({0, 0, -1}) == doctest::Approx(0).epsilon(0.001));
    CHECK(planes[5].DistanceTo({0, 0, -40}) == doctest::Approx(60).epsilon(0.001));
    engine::Bounds box{{0, 0, -50}, {1, 1, 1}};
    CHECK(CommonUtility::BoundInView(planes, box));
    // At a depth of 50 the view reaches about 50 * tan(30 degrees) * 1.5 = 43 to the side, far
    // short of the box.
    box.center.x = 200;
    CHECK(!CommonUtility::BoundInView(planes, box));
    box.extents.x = 190; // now reaches into view
    CHECK(CommonUtility::BoundInView(planes, box));

    // Row 3 equals row 0, so the right plane is degenerate and the later planes are not written.
    Matrix4x4 flat;
    flat(3, 0) = 1;
    std::array<Plane, 6> few;
    CommonUtility::CalculateFrustumPlanes(flat, few);
    CHECK(few[0].normal == Vector3::Right);
    CHECK(few[2].normal == Vector3());
}

TEST_CASE("each volume type has its debug colour") {
    CHECK(CommonUtility::GetVolumeColor(EVolumeType::AttackInvert) == "#ff8800ff");
    // The leading pair of digits is the alpha; 88, 00 and ff become red, green and blue, and 0x88
    // is 136 / 255 = 0.5333.
    CHECK(CommonUtility::GetVolumeToColor(EVolumeType::AttackInvert) == Color{0.53333336f, 0, 1, 1});
    CHECK(CommonUtility::GetVolumeToColor(EVolumeType::GrabAttack) == Color{0.5176471f, 0.19215687f, 0.30588236f, 1});
    CHECK(CommonUtility::GetVolumeToColor(EVolumeType::Count) == Color::White);
}

TEST_CASE("IsJumpState recognizes the jump states") {
    int kinds = 0;
    for (int kind = 0; kind < 256; ++kind) kinds += CommonUtility::IsJumpState(static_cast<EActionStateType>(kind));
    CHECK(kinds == 10);
    CHECK(CommonUtility::IsJumpState(static_cast<EActionStateType>(16)));
    CHECK(CommonUtility::IsJumpState(static_cast<EActionStateType>(75)));
}

TEST_CASE("a box is drawn by its twelve edges") {
    Matrix4x4 world = Matrix4x4::Translate({10, 0, 0});
    CommonUtility::DrawBoundingBox({0, 1, 0}, {1, 2, 3}, world, Color::Red);
    REQUIRE(theDebugLines.lines.size() == 12);
    CHECK(theDebugLines.color == Color::White);
    // The box spans 1 around 0 in x, 2 around 1 in y and 3 around 0 in z, and the matrix then
    // shifts x by 10.
    CHECK(theDebugLines.lines[0].from == Vector3{11, 3, 3});
    CHECK(theDebugLines.lines[0].to == Vector3{9, 3, 3});
    CHECK(theDebugLines.lines[0].color == Color::Red);
    float length = 0;
    for (auto& line : theDebugLines.lines) length += Distance(line.from, line.to);
    CHECK(length == 4 * (2 + 4 + 6));
}
