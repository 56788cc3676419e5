#pragma once

#include "render/effects/EffectStage.h"
#include "render/timeline/TimelineController.h"

namespace morvane {

// A battle with a game camera, in which cut scenes are spawned from timelines written in the test.
struct CutSceneStage : EffectStage {
    GameCamera& camera = battle.AddCamera();
    std::string reports; // "+" for each start and "-" for each end
    std::function<void()> onEnd;

    // The tracks "boss" and "events" are bound to the slot "boss". `fields` go to the controller.
    static SceneObject& Scene(const std::string& tracks, const std::string& fields = "", int wrapMode = 0) {
        Timeline* timeline = nullptr;
        REQUIRE(Timeline::Read(R"({"tracks": [)" + tracks + "]}", timeline) == "");

        SceneObject& prefab = Prefab(R"({"type": "TimelineController", "playableDirector": "fx", "slots": ["fx/boss"],
            "mainCamera": "fx/eye")" +
                fields + R"(}, {"type": "Director", "wrapMode": )" + std::to_string(wrapMode) +
                R"(, "bindings": [["boss", "fx/boss"], ["events", "fx/boss"]]})",
            R"({"name": "boss", "position": [1, 0, 2], "rotation": [0, 90, 0]},
               {"name": "eye", "position": [3, 4, 5], "rotation": [30, 40, 0],
                "components": [{"type": "Camera", "fieldOfView": 20}, {"type": "PipelineCamera"}]})");
        prefab.Get<Director>()->timeline = &Keep(*timeline);
        return prefab;
    }

    // An actor track with one clip, from 0 to 1 s.
    static std::string ActorTrack(const std::string& params = "") {
        return R"({"type": "ActorTrackAsset", "name": "boss", "clips": [
            {"type": "ActorPlayableAsset", "duration": 1, "vParams": [)" +
            params + "]}]}";
    }

    TimelineController& Spawn(SceneObject& prefab) { return EffectStage::Spawn<TimelineController>(prefab); }
    AInstanceAble& AddModel() { return EffectStage::Spawn<AInstanceAble>(Prefab("")); }

    bool Play(TimelineController& scene) {
        return scene.Play({this, [this](bool isStarted, const UserData&) {
                               reports += isStarted ? "+" : "-";
                               if (!isStarted && onEnd) std::exchange(onEnd, nullptr)();
                           }});
    }
};

}
