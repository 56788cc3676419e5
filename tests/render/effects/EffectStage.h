#pragma once

#include "actor/Actor.h"
#include "battle/BattleFramework.h"
#include "engine/animation/AnimationClip.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"
#include "render/Stage.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "ui/Screens.h"

namespace morvane {

class EffectGame : public BattleFramework {
    TYPE(EffectGame, BattleFramework)
public:
    // The camera looks along +z, and is not moved by its mode.
    GameCamera& AddCamera() {
        GameCamera& camera = stage::SpawnCamera();
        camera.ForceUpdate(0);
        camera.SetEnabled(false);
        m_pCameraController = &camera;
        return camera;
    }
    void AddScreens() {
        auto* screens = RegisterModule<Screens>();
        m_UIFramework = screens;
        screens->StartUp();
    }
};

// A battle that spawns prefabs written in the test. A frame lasts 1/8 s, so that all times are exact.
struct EffectStage : Tracked {
    TempFolder folder;
    SmallGame game{folder / "game", "game/content", EffectGame::type};
    EffectGame& battle = game.Framework<EffectGame>();
    ActorRow row;

    void Run(int frames) { game.Run(frames, 0.125f); }
    Actor& AddActor() { return *battle.Spawn(row, {}); }

    static SceneObject& Prefab(const std::string& components, const std::string& children = "") {
        SceneObject* prefab = nullptr;
        const std::string text = R"({"name": "fx", "components": [)" + components + R"(], "children": [)" + children;
        REQUIRE(ReadPrefab(text + "]}", prefab) == "");
        return Keep(*prefab);
    }

    // Returns the instance before its first Update. `setUp` runs in the request's callback.
    template<class T> T& Spawn(SceneObject& prefab, const std::function<void(T&)>& setUp = {}) {
        T* spawned = nullptr;
        FileSystemUtil::SpawnInstance(&prefab, true)->OnCallback = {this, [&](InstanceOperiaon& request) {
                                                                        spawned = As<T>(request.GetAble());
                                                                        if (setUp) setUp(*spawned);
                                                                    }};
        while (!spawned) Run(1);
        return *spawned;
    }

    // The number of frames until the instance is recycled; -1 if it is still in use after 20 s.
    int FramesToEnd(const AInstanceAble& able) {
        for (int frame = 1; frame <= 160; ++frame) {
            Run(1);
            if (able.IsRecyled()) return frame;
        }
        return -1;
    }
};

inline bool IsClose(const Vector3& a, const Vector3& b) { return Distance(a, b) < 1e-3f; }

inline AnimationClip& ReadClip(const std::string& text) {
    AnimationClip* clip = nullptr;
    REQUIRE(AnimationClip::Read(text, clip) == "");
    return Keep(*clip);
}

// Moves the child "bone" from x = 0 to x = 8 in one second.
inline AnimationClip& SlidingClip(bool isLooping = false) {
    return ReadClip(std::string(R"({"isLooping": )") + (isLooping ? "true" : "false") +
        R"(, "tracks": [{"path": "bone", "position": [[0, [0, 0, 0]], [1, [8, 0, 0]]]}]})");
}
inline float SlideOf(const SceneObject& object) { return object.Find("bone")->GetTransform().LocalPosition().x; }

}
