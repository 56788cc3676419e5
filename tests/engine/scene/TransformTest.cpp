/*
 * Shakes eight objects with random moves, turns, scalings and changes of parent, and after each
 * change compares the transforms with matrices multiplied out from the local poses. The seed is
 * fixed, so a failing sequence can be repeated.
 */
#include "engine/scene/Random.h"
#include "engine/scene/Scene.h"

#include <doctest/doctest.h>

using namespace engine;

TEST_CASE("transforms: follow their parents and keep their world pose when reparented") {
    Random random(3);
    auto vector = [&](float size) {
        float x = random.Range(-size, size), y = random.Range(-size, size), z = random.Range(-size, size);
        return Vector3{x, y, z};
    };
    for (int run = 0; run < 200; ++run) {
        SceneObject* objects[8];
        for (SceneObject*& object : objects) object = &Scenes::Active().Add("object");
        for (int round = 0; round < 40; ++round) {
            // Both come from the same eight, so parent may be the object itself or one of its
            // descendants.
            SceneObject &object = *objects[random.Range(0, 8)], *parent = objects[random.Range(0, 8)];
            Transform& transform = object.GetTransform();
            float size = random.Range(0.5f, 2.0f);
            switch (random.Range(0, 4)) {
            case 0: transform.SetLocalPosition(vector(3)); break;
            case 1: transform.SetLocalEulerAngles(vector(360)); break;
            // The scale is equal on all axes. An uneven one under a turned parent shears the world
            // matrix, and no position, rotation and scale could keep that pose when reparented.
            case 2: transform.SetLocalScale({size, size, size}); break;
            case 3: {
                Matrix4x4 before = transform.LocalToWorld();
                object.SetParent(random.Range(0, 4) ? parent : nullptr);
                for (int i = 0; i < 4; ++i)
                    REQUIRE(Length(before.Column(i) - transform.LocalToWorld().Column(i)) <
                        1e-3f * Length(before.Column(i)) + 1e-3f);
            }
            }

            Matrix4x4 world; // computed independently from the local poses
            for (const Transform* level = &transform; level; level = level->Parent())
                world = Matrix4x4::TRS(level->LocalPosition(), level->LocalRotation(), level->LocalScale()) * world;
            Vector3 point = vector(5), there = transform.TransformPoint(point);
            // Scales multiply along the chain, up to 2 to the power of 8 = 256 with all eight
            // nested, so the tolerance grows with the distance.
            REQUIRE(Distance(there, world.MultiplyPoint(point)) < 1e-4f * Length(there) + 1e-2f);
            REQUIRE(Distance(transform.InverseTransformPoint(there), point) < 1e-2f);
            const Transform& other = parent->GetTransform();
            const Vector3 inOther = transform.LocalToSpaceOf(other).MultiplyPoint(point);
            REQUIRE(Distance(other.TransformPoint(inOther), there) < 1e-3f * Length(there) + 1e-2f);
        }
        Scenes::EndAll();
    }
}
