/*
 * Compares Touches between box, heightfield and mesh colliders with slower independent answers
 * over random poses, then checks the events that triggers send. Place puts a collider into the
 * active scene and Move gives it a random pose; Gap or a loop over the triangles then supplies the
 * expected answer. The geometry cases ask Touches directly, while the event cases change the
 * scene, run Engine::Step and read what a Gate has gathered. The random cases share one generator,
 * so each depends on the numbers drawn before it.
 */
#include "engine/physics/BoxCollider.h"
#include "engine/physics/HeightCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"

#include <doctest/doctest.h>
#include <random>

using namespace engine;

namespace {
std::mt19937 source(5);
float Number(float from, float to) { return std::uniform_real_distribution<float>(from, to)(source); }
// Named variables fix the order in which x, y and z are drawn; as arguments of one function call
// the order could differ between compilers.
Vector3 Some(float from, float to) {
    const float x = Number(from, to), y = Number(from, to);
    return {x, y, Number(from, to)};
}

template<class T> T& Place(const char* name) { return Scenes::Active().Add(name).Add<T>(); }

void Move(const Component& component, float reach, float smallest, float largest) {
    component.GetTransform().SetPosition(Some(-reach, reach));
    component.GetTransform().SetRotation(Quaternion::Euler(Some(0, 360)));
    component.GetTransform().SetLocalScale(Some(smallest, largest));
}

// Returns the distance between two boxes, by projecting a point back and forth between them until it converges.
float Gap(const Transform& a, const Transform& b) {
    // Works in the box's own axes: the point is turned into them, clamped to half the scale on
    // each side, and turned back. A point inside the box comes back unchanged.
    auto nearest = [](const Transform& box, const Vector3& point) {
        const Vector3 half = box.LocalScale() * 0.5f, local = box.Rotation().Inverse() * (point - box.Position());
        return box.Position() + box.Rotation() * Min(Max(local, -half), half);
    };
    Vector3 onA = a.Position(), onB, before;
    for (int i = 0; i < 3000 && Distance(onA, before) > 1e-6f; ++i) {
        before = onA;
        onB = nearest(b, onA);
        onA = nearest(a, onB);
    }
    return Distance(onA, onB);
}

// Records the trigger events that it receives.
class Gate : public Component {
    TYPE(Gate, Component)
public:
    std::string events;
    bool destroysVisitors = false;
    void OnTriggerEnter(Collider& other) override { events += "+" + other.Name() + " "; }
    void OnTriggerStay(Collider& other) override { events += "=" + other.Name() + " "; }
    void OnTriggerExit(Collider& other) override {
        // The name is recorded first, because the visitor and its collider are gone after
        // DestroyNow.
        events += "-" + other.Name() + " ";
        if (destroysVisitors) DestroyNow(&other.Owner());
    }
};
REGISTER(Gate)
}

TEST_CASE("triggers: two boxes touch exactly when their distance is zero") {
    auto &one = Place<BoxCollider>("one"), &other = Place<BoxCollider>("other");
    int touching = 0;
    for (int round = 0; round < 500; ++round) {
        Move(one, 1.5f, 0.2f, 2);
        Move(other, 1.5f, 0.2f, 2);
        const float gap = Gap(one.GetTransform(), other.GetTransform());
        // Projection between overlapping boxes may stop a little short of zero, hence the
        // tolerance. A gap of 0.3 is compared as apart, while 0.004 is skipped below as undecided.
        const bool isTouching = gap < 1e-5f;
        touching += isTouching;
        if (!isTouching && gap < 0.01f) continue; // too close to decide
        REQUIRE(one.Touches(other) == isTouching);
        REQUIRE(other.Touches(one) == isTouching);
    }
    CHECK(touching > 100);
    CHECK(touching < 400);
}

TEST_CASE("triggers: heightfields and meshes touch by their triangles") {
    constexpr int Side = 12;
    std::vector<float> heights;
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    for (int z = 0; z < Side; ++z)
        for (int x = 0; x < Side; ++x) {
            heights.push_back(Number(0, 3));
            vertices.push_back({x * 1.0f, heights.back(), z * 1.0f});
            const int i = z * Side + x;
            // A cell is split along the diagonal from i to i + Side + 1: the first gives the
            // triangles 0, 12, 13 and 0, 13, 1. The heightfield has to split its cells the same
            // way to agree.
            if (x + 1 < Side && z + 1 < Side)
                triangles.insert(triangles.end(), {i, i + Side, i + Side + 1, i, i + Side + 1, i + 1});
        }
    auto& ground = Place<HeightCollider>("ground");
    ground.SetHeights(Side, heights, {1, 1});
    auto& mesh = Place<MeshCollider>("mesh");
    mesh.SetMesh(vertices, triangles);
    auto& box = Place<BoxCollider>("box");

    int touching = 0;
    for (int round = 0; round < 1000; ++round) {
        Move(box, 0, 0.1f, 1);
        box.GetTransform().SetPosition({Number(0, Side), Number(-1, 4), Number(0, Side)});
        bool isTouching = false; // by brute force
        const Hull hull = Hull::Box({{}, Vector3::One * 0.5f}, box.GetTransform().LocalToWorld());
        for (size_t i = 0; i < triangles.size(); i += 3)
            isTouching |= hull.Touches(
                Hull::Triangle(vertices[triangles[i]], vertices[triangles[i + 1]], vertices[triangles[i + 2]]));
        REQUIRE(box.Touches(ground) == isTouching);
        REQUIRE(box.Touches(mesh) == isTouching);
        touching += isTouching;
    }
    CHECK(touching > 100);
    CHECK(touching < 900);

    box.GetTransform().SetPosition({5, -1, 5}); // below the surface
    box.GetTransform().SetLocalScale(Vector3::One * 0.1f);
    // No height is below 0, and a box of size 0.1 around y = -1 reaches up to about -0.91 at most,
    // so a heightfield counts as a surface and not as solid ground.
    CHECK(!box.Touches(ground));
}

TEST_CASE("triggers: enter, stay and exit events") {
    auto& gate = Place<BoxCollider>("gate");
    gate.isTrigger = true;
    Gate& events = gate.Owner().Add<Gate>();
    gate.Owner().AddChild("own").Add<BoxCollider>(); // the trigger's own children are ignored
    auto &hero = Place<BoxCollider>("hero"), &wolf = Place<BoxCollider>("wolf");
    hero.GetTransform().SetPosition({5, 0, 0});
    wolf.GetTransform().SetPosition({5, 0, 0});
    // Each step starts from the scene that the previous one left, so their order matters, and wolf
    // must not be used after the step that destroys it. Disabling the gate sends no exit, yet
    // enabling it again sends a new enter.
    const struct {
        std::function<void()> change;
        const char* expected;
    } steps[] = {
        {[] {}, ""},
        {[&] {
             hero.GetTransform().SetPosition({0.9f, 0, 0});
         },
            "+hero "},
        {[&] {
             wolf.GetTransform().SetPosition({0, 0.9f, 0});
         },
            "=hero +wolf "},
        {[&] {
             hero.GetTransform().SetPosition({1.1f, 0, 0});
         },
            "-hero =wolf "},
        {[&] { wolf.SetEnabled(false); }, "-wolf "},
        {[&] { wolf.SetEnabled(true); }, "+wolf "},
        {[&] { DestroyNow(&wolf.Owner()); }, "-wolf "},
        {[&] { hero.GetTransform().SetPosition({}); }, "+hero "},
        {[&] { gate.SetEnabled(false); }, ""},
        {[&] { gate.SetEnabled(true); }, "+hero "},
    };
    for (auto& step : steps) {
        events.events.clear();
        step.change();
        Engine::Step(theClock.fixedDeltaTime);
        CHECK(events.events == step.expected);
    }
}

TEST_CASE("triggers: a visitor that the first one destroys also leaves the second") {
    auto& outer = Place<BoxCollider>("outer");
    auto& inner = outer.Owner().AddChild("inner").Add<BoxCollider>(); // a trigger and its children ignore each other
    outer.isTrigger = inner.isTrigger = true;
    Gate &first = outer.Owner().Add<Gate>(), &second = inner.Owner().Add<Gate>();
    first.destroysVisitors = true;

    auto& hero = Place<BoxCollider>("hero");
    // The first step enters hero into both triggers. Disabling it then makes both exits due in the
    // second step, where one Gate destroys hero while the other exit must still arrive with its
    // name.
    Engine::Step(theClock.fixedDeltaTime);
    hero.SetEnabled(false);
    Engine::Step(theClock.fixedDeltaTime);
    CHECK(first.events == "+hero -hero ");
    CHECK(second.events == "+hero -hero ");
}
