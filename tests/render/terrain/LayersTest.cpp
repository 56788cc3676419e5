/*
 * Checks what carries an actor on layered terrain, which zones hold a point and where added
 * navigation mesh lies. Heights are asked through ATerrainManager, which finds the bridges once
 * their pool callbacks have run, while other tests call a bridge's Raycast directly. Zones belong
 * to a framework and are told apart by a number. The expected heights are worked out from the
 * boxes' measures, so moving a box means changing the numbers below it.
 */
#include "engine/scene/Layers.h"
#include "../Stage.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Random.h"
#include "render/terrain/TerrainLayerElement.h"
#include "render/terrain/TerrainLayers.h"
#include "SmallGame.h"
#include "world/terrain/ATerrainManager.h"

using namespace morvane;

TEST_CASE("terrain layers: stacked bridges carry what is above their middle") {
    SmallGame game(SmallFramework::type);
    auto* framework = &game.Framework<SmallFramework>();
    // The top of this box is at -2000, the height expected wherever no bridge carries.
    auto& ground = stage::Place<BoxCollider>({0, -2000.5f, 0});
    ground.SetSize({100, 1, 100});
    ground.Owner().layer = Layers::Index("PhysicLayer");

    // Each is 10 square and 1 thick. They lie deep, to show that no height is too low to be found.
    constexpr float Bases[] = {-1997, -1993};
    std::vector<TerrainLayerElement*> bridges;
    for (float base : Bases) {
        auto& bridge = *bridges.emplace_back(&stage::Place<TerrainLayerElement>({0, base, 0}));
        auto& box = bridge.Owner().Add<BoxCollider>();
        box.SetCenter({0, 0.5f, 0});
        box.SetSize({10, 1, 10});
        bridge.m_Collider = {&box};
        bridge.layerHeight = 1;
        // The bridge was placed and not spawned from a pool, so the test makes the pool's calls
        // itself, in the pool's order.
        bridge.OnPoolReady();
        bridge.OnPoolStart();
    }
    auto heightAt = [&](const Vector3& point, const AInstanceAble* ignored = nullptr) {
        FVector3 terrain, normal;
        REQUIRE(ATerrainManager::GetHeight(framework, point, FVector3::up, terrain, normal, -1, ignored) ==
            EPhyTerrain::Hit);
        // Rounding removes the small error of the ray and of the fixed-point number; all the
        // expected heights are whole.
        return std::round(terrain.y.ToFloat());
    };

    for (int i = 0; i < 500; ++i) {
        // The half added to x and z keeps points off the edge at 5, where the result would be a
        // matter of rounding. The quarter steps in y do meet the middle of a bridge exactly: at
        // -1996.5 the lower one carries and the height is -1996, at -1996.75 it is -2000.
        const Vector3 point{
            theRandom.Range(-8, 8) + 0.5f, theRandom.Range(0, 48) * 0.25f - 2000, theRandom.Range(-8, 8) + 0.5f};
        float expected = -2000;
        // The bases ascend, so the last match is the highest bridge that carries.
        for (float base : Bases)
            if (std::abs(point.x) < 5 && std::abs(point.z) < 5 && point.y >= base + 0.5f) expected = base + 1;
        REQUIRE(heightAt(point) == expected);
    }

    // A slanted face carries even a point below the layer's middle.
    RaycastHit hit;
    bridges[1]->layerHeight = 20;
    // The middle is now at -1993 + 20 / 2 = -1983. The point is above the box's top at -1992 but
    // below that middle, so the flat face refuses it.
    CHECK(bridges[1]->Raycast({0, -1991, 0}, hit, 100, nullptr) == -1);
    bridges[1]->SetEulerAngle({0, 0, 10});
    CHECK(bridges[1]->Raycast({0, -1991, 0}, hit, 100, nullptr) == 2);

    // Being ignored, inactive or recycled each takes the upper bridge out, which leaves the lower
    // one's top at -1997 + 1. Destroying the lower one without recycling it must take it out too.
    CHECK(heightAt({0, -1990, 0}, bridges[1]) == -1996);
    bridges[1]->Owner().SetActive(false);
    CHECK(heightAt({0, -1990, 0}) == -1996);
    bridges[1]->OnRecyle();
    CHECK(heightAt({0, -1990, 0}) == -1996);
    DestroyNow(&bridges[0]->Owner());
    CHECK(heightAt({0, -1990, 0}) == -2000);
}

TEST_CASE("terrain layers: a drawbridge carries once it is down, and a lift at every height") {
    SmallGame game(SmallFramework::type);
    for (bool isDeckChild : {false, true}) {
        auto& bridge = stage::Place<TerrainLayerElement>();
        // The collider may sit on the bridge itself or on a child that moves alone; the results
        // have to be the same.
        SceneObject& moving = isDeckChild ? bridge.Owner().AddChild("deck") : bridge.Owner();
        auto& deck = moving.Add<BoxCollider>();
        deck.SetCenter({0, 0, 8}); // from its hinge on
        deck.SetSize({4, 1, 16});
        bridge.m_Collider = {&deck};
        bridge.layerHeight = 1;

        RaycastHit hit;
        // Upright, the deck reaches only half a unit along z, so nothing is below z = 15. Laid
        // down, it covers z from 0 to 16.
        moving.GetTransform().SetEulerAngles({-90, 0, 0});
        CHECK(bridge.Raycast({0, 5, 15}, hit, 100, nullptr) == 0);
        moving.GetTransform().SetEulerAngles({});
        CHECK(bridge.Raycast({0, 5, 15}, hit, 100, nullptr) == 3);
        // The deck's top is now at 90.5, far from the height at which the bridge was placed.
        moving.GetTransform().SetPosition({0, 90, 0});
        CHECK(bridge.Raycast({0, 91, 15}, hit, 100, nullptr) == 3);
    }
}

TEST_CASE("terrain layers: a zone gains polygons until it is cleared or removed") {
    SmallGame game(SmallFramework::type);
    auto* framework = &game.Framework<SmallFramework>();
    const std::vector<Vector3> square{{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}, {1, 0, -1}};
    auto isInside = [&](int x) { return ATerrainLayers::CheckInZooms(framework, {x, 0, 5}, false) == 0; };

    ATerrainLayers::AddTerrainZoom(framework, 1, square, {0, 0, 5}, false);
    // Adding to the same number keeps the first square. The two cover x from -1 to 1 and from 9 to
    // 11, and the gap between them stays outside.
    ATerrainLayers::AddTerrainZoom(framework, 1, square, {10, 0, 5}, false);
    CHECK(isInside(0));
    CHECK_FALSE(isInside(5));
    CHECK(isInside(10));

    // The last argument drops the earlier polygons before this one is added.
    ATerrainLayers::AddTerrainZoom(framework, 1, square, {10, 0, 5}, true);
    CHECK_FALSE(isInside(0));
    ATerrainLayers::RemoveTerrainZoom(framework, 1);
    // Without a zone every point counts as inside, so this holds although x = 0 was outside a
    // moment ago.
    CHECK(isInside(0));
}

TEST_CASE("terrain layers: a piece of navigation mesh lies where it is added, until it is removed") {
    const std::unique_ptr<TerrainLayers> layers(Create<TerrainLayers>());
    const NavMeshData triangle{{{0, 0, 0}, {0, 0, 4}, {4, 0, 0}}, {0, 1, 2}};
    const int piece = layers->AddNav({100, 0, 0}, Quaternion::Euler(0, 180, 0), triangle);
    REQUIRE(Navigation::Mesh());
    REQUIRE(Navigation::Mesh()->Borders().size() == 3);
    // The half turn points the triangle towards smaller x, from 96 to 100, which is within 2 of
    // 98. Unturned, it would reach 104 and fail.
    for (const NavMesh::Edge& edge : Navigation::Mesh()->Borders()) CHECK(std::abs(edge.from.x - 98) < 2.01f);

    layers->RemoveNav(piece);
    CHECK(!Navigation::Mesh());
}
