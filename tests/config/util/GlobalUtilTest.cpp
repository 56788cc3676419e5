/*
 * Checks the geometry, scene object and text file helpers against results worked out by hand or by
 * a second method. The triangle test compares many random rays with an area calculation, and the
 * others use small fixed cases. Object tests step the engine, because destruction completes in
 * later frames.
 */
#include "config/util/GlobalUtil.h"
#include "config/util/FileUtil.h"
#include "engine/base/Log.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "TempFolder.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;

TEST_CASE("triangles: are hit where a line through the ray crosses them") {
    // A fixed seed gives the same triangles in every run.
    std::mt19937 random(1);
    std::uniform_real_distribution<float> place(-10, 10);
    auto point = [&] { return Vector3{place(random), place(random), place(random)}; };
    int hits = 0;
    for (int i = 0; i < 5000; ++i) {
        const Vector3 a = point(), b = point(), c = point();
        const Vector3 origin = point(), direction = point();
        const Ray ray(origin, direction);
        // A point is inside exactly when the three triangles that it forms with the edges add up to the whole area.
        const Vector3 normal = Cross(b - a, c - a);
        // The point where the line meets the triangle's plane. The factor may be negative, so
        // points behind the origin are expected as hits too.
        const Vector3 expected =
            ray.origin + ray.direction * (Dot(a - ray.origin, normal) / Dot(ray.direction, normal));
        auto size = [](const Vector3& p, const Vector3& q, const Vector3& r) { return Length(Cross(q - p, r - p)); };
        const float parts = size(expected, a, b) + size(expected, b, c) + size(expected, c, a), whole = Length(normal);
        const float smallest = std::min({size(expected, a, b), size(expected, b, c), size(expected, c, a)});
        // Outside the triangle, the parts exceed the whole by twice the areas that lie beyond an
        // edge. After this skip that is at least 0.4 %, so the 0.1 % tolerance below tells inside
        // from outside despite rounding.
        if (smallest < 0.002f * whole) continue; // Too close to an edge to decide.
        Vector3 hit;
        const bool isHit = GlobalUtil::rayHitTriangle(ray, a, b, c, hit);
        CHECK(isHit == (parts < whole * 1.001f));
        CHECK(isHit == GlobalUtil::rayHitTriangle(ray, a, b, c));
        // A miss must leave the zero vector in hit. The tolerance grows with the distance, as the
        // rounding error does.
        CHECK(Distance(hit, isHit ? expected : Vector3()) <= 0.01f * (1 + Length(hit)));
        hits += isHit;
    }
    // Makes sure that enough of the 5000 rounds were real hits, since misses alone would prove
    // little.
    CHECK(hits > 300);
}

TEST_CASE("planes: are hit in front of the ray, and only if the ray meets the box") {
    const Plane floor(Vector3::Up, 0.0f);
    const engine::Bounds box{{5, 0, 0}, {1, 1, 1}};
    Vector3 hit;
    CHECK(GlobalUtil::rayHitPlaneLimitBounds({{5, 3, 0}, {0, -1, 0}}, floor, box, hit));
    CHECK(hit == Vector3{5, 0, 0});
    // The ray meets the floor at x = 9, but passes the box around x = 5.
    CHECK(!GlobalUtil::rayHitPlaneLimitBounds({{9, 3, 0}, {0, -1, 0}}, floor, box, hit));
    CHECK(!GlobalUtil::rayHitPlaneLimitBounds({{5, 3, 0}, {0, 1, 0}}, floor, box, hit));
    // The earlier hit at (5, 0, 0) has been cleared by the failed calls.
    CHECK(hit == Vector3());
}

TEST_CASE("polygons: a point test with a margin grows the polygon in place") {
    std::vector<Vector3> square = {{0, 0, 0}, {2, 0, 0}, {2, 0, 2}, {0, 0, 2}};
    CHECK(!GlobalUtil::IsPointInPolygon({2.5f, 0, 1}, square));
    // The point lies 0.5 beyond the edge at x = 2, within the margin of 1.
    CHECK(GlobalUtil::IsPointInPolygon({2.5f, 0, 1}, square, 1));
    CHECK(GlobalUtil::IsPointInPolygon({2.5f, 0, 1}, square)); // The polygon stays enlarged.
    std::vector<Vector3> line = {{0, 0, 0}, {2, 0, 0}};
    // Two points enclose no area, so even a margin that would cover the point does not make it a
    // hit.
    CHECK(!GlobalUtil::IsPointInPolygon({1, 0, 0}, line, 1));
}

TEST_CASE("objects: are reset and cleared, and null is ignored") {
    SceneObject& parent = Scenes::Active().Add("parent");
    parent.GetTransform().SetPosition({1, 2, 3});
    SceneObject& child = parent.AddChild("child");
    Transform& place = child.GetTransform();
    // Returns the world position after the reset, and checks on the way that the scale of 2 is
    // left alone.
    auto moveAndReset = [&](EResetType type) {
        place.SetLocalScale({2, 2, 2});
        place.SetLocalPosition({5, 5, 5});
        place.SetLocalEulerAngles({0, 90, 0});
        GlobalUtil::ResetGameObject(&child, type);
        CHECK(place.LocalScale() == Vector3{2, 2, 2});
        return place.Position();
    };
    CHECK(moveAndReset(EResetType::Local) == Vector3{1, 2, 3});
    CHECK(moveAndReset(EResetType::World) == Vector3{});
    // Ends at the parent's position and not at the world origin, so the local reset has the last
    // word.
    CHECK(moveAndReset(EResetType::All) == Vector3{1, 2, 3});
    // This value resets nothing: the local (5, 5, 5) stays and adds to the parent's (1, 2, 3).
    CHECK(moveAndReset(static_cast<EResetType>(3)) == Vector3{6, 7, 8});

    const Ref<SceneObject> first = &child, second = &parent.AddChild("second");
    GlobalUtil::DestroyChildsImmediate(&parent);
    CHECK(parent.Children().empty());
    // The children are detached and moved far away at once, but the objects exist until the next
    // engine step.
    CHECK(second->GetTransform().Position().x == -100000);
    Engine::Step(0.1);
    CHECK(!first);
    CHECK(!second);
    const Ref<SceneObject> third = &parent.AddChild("third");
    GlobalUtil::DestroyChildsDelay(&parent, 0.25f);
    // After 0.1 s of the 0.25 s delay the child must still be there; the three further steps reach
    // 0.4 s.
    Engine::Step(0.1);
    CHECK(third);
    for (int i = 0; i < 3; ++i) Engine::Step(0.1);
    CHECK(!third);

    SceneObject* none = nullptr;
    GlobalUtil::SetActive(none, true);
    GlobalUtil::ResetGameObject(none);
    GlobalUtil::DestroyChildsImmediate(none);
    GlobalUtil::Desytroy(none);
}

TEST_CASE("text files: are written, listed and read with normalized line ends") {
    TempFolder folder;
    log::Capture log;
    const std::string texts = folder / "a/b";
    // A folder that does not exist gives an empty list and no exception.
    CHECK(FileUtil::GetDirectoryFilesName(texts).empty());
    FileUtil::WriteFile(texts, "Guide", "old text, longer", "txt");
    // Shorter than the first text, so leftovers would show if the file were not replaced as a
    // whole.
    FileUtil::WriteFile(texts, "Guide", "one\r\ntwo\rthree", "txt");
    // Both \r\n and a lone \r turn into \n, and the last line gets one although it had none.
    CHECK(FileUtil::ReadFile(texts + "/Guide.txt") == "one\ntwo\nthree\n");
    CHECK(log.Text().find("error: 模板导出成功:" + texts + "/Guide.txt") != std::string::npos);
    CHECK(FileUtil::GetDirectoryFilesName(texts) == std::vector<std::string>{"Guide.txt"});
    // The folder holds only the subfolder b, which is neither listed nor searched.
    CHECK(FileUtil::GetDirectoryFilesName(folder / "a").empty());
    CHECK_THROWS_AS(FileUtil::ReadFile(texts + "/None.txt"), std::filesystem::filesystem_error);
    // Guide.txt is a file, so it cannot serve as the folder to write into.
    CHECK_THROWS_AS(FileUtil::WriteFile(texts + "/Guide.txt", "x", "x", "txt"), std::filesystem::filesystem_error);
}
