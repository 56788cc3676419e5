#pragma once

#include "engine/base/Paths.h"
#include "engine/render/painter/FramePainter.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneText.h"
#include "Keep.h"
#include "scene/GameCamera.h"
#include <doctest/doctest.h>

// Helpers that set up the scenes of the rendering tests.
namespace morvane::stage {

inline void Run(int frames, double seconds = 0.02) {
    for (; frames > 0; --frames) Engine::Step(seconds);
}

// One of the sample game's built-in prefabs.
inline SceneObject& Prefab(const std::string& name) {
    std::string text;
    REQUIRE(ReadFile("game/content/data/Resources/" + name + ".prefab", text));
    SceneObject* prefab = nullptr;
    REQUIRE(ReadPrefab(text, prefab) == "");
    return Keep(*prefab);
}

inline GameCamera& SpawnCamera() { return *GameCamera::Spawn(Prefab("CameraSystem")); }

template<class T> T& Place(const Vector3& position = {}, bool isActive = true) {
    SceneObject& object = Scenes::Active().Add("object", isActive);
    object.GetTransform().SetPosition(position);
    return object.Add<T>();
}

inline Material& Lit() { return Keep(Material::Make("lit", *Shader::Find("Lumo/Environment/Lumo_Lit"))); }

// Shows a mesh; by default a square of side 2 that faces -z.
inline Renderer& Show(Material& material, const Vector3& position = {}, Mesh* mesh = nullptr) {
    if (!mesh) mesh = &Keep(Mesh::Make("square", {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}}, {0, 1, 2, 2, 3, 0}));
    auto& renderer = Place<MeshRenderer>(position);
    renderer.Owner().Add<MeshFilter>().sharedMesh = mesh;
    renderer.SetSharedMaterial(&material);
    return renderer;
}

// An orthographic camera that looks along +z from z = -10, on a square screen.
inline Camera& LookFlat(int pixels, float halfSize) {
    theScreen.width = theScreen.height = pixels;
    auto& camera = Place<Camera>({0, 0, -10});
    camera.orthographic = true;
    camera.orthographicSize = halfSize;
    camera.backgroundColor = Color::Black;
    return camera;
}

inline Image Photograph() {
    theFrameLog.isOn = true;
    Run(1);
    Image image(theScreen.width, theScreen.height);
    FramePainter().Paint(image);
    return image;
}

}
