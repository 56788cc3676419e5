#include "battle/stage/BossEntrance.h"

#include "actor/ActorWalk.h"
#include "battle/combat/actors/AMonster.h"
#include "battle/rules/BattleWorld.h"
#include "battle/rules/level/BattleRegions.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Random.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"
#include "framework/module/ModuleManager.h"
#include "render/camera/CameraKit.h"
#include "render/timeline/RestState.h"
#include "render/timeline/TimelineController.h"

namespace morvane {

// Copies the game camera's field of view to the cut scene's camera on its object, since clips drive only the former.
class GameCameraLens : public Component {
    TYPE(GameCameraLens, Component)
public:
    void LateUpdate() override {
        auto* camera = Owner().Get<Camera>();
        if (camera && CameraKit::cameraController) camera->fieldOfView = CameraKit::cameraController->GetFov();
    }
};
REGISTER(GameCameraLens)

// Holds the battle while it exists, and then puts back what the battle reads from the engine: the clock, the random
// source and the bones of the model. Create and destroy it at the end of a frame.
class Intermission {
public:
    explicit Intermission(const SceneObject& model) {
        for (const Transform* bone : model.GetAllInChildren<Transform>(true)) bones.Remember(bone->Owner());
        ModuleManager::isFrameworkHeld = true;
    }
    Intermission(const Intermission&) = delete;

    ~Intermission() {
        bones.PutBack();
        theClock.timeScale = timeScale;
        theClock.fixedTime = theClock.time - sinceFixedStep;
        theRandom = random;
        ModuleManager::isFrameworkHeld = false;
    }

private:
    RestState bones;
    const float timeScale = theClock.timeScale;
    const double sinceFixedStep = theClock.time - theClock.fixedTime;
    const engine::Random random = theRandom;
};

// Hides the boss's enemies while it exists, since the cut scene's camera stands among them.
class EmptyStage {
public:
    explicit EmptyStage(const Actor& boss) {
        ForEachOtherActor(boss, false, true, [this](const Actor& hero) {
            if (!hero.GetObjectAble()) return;
            for (Renderer* part : hero.GetObjectAble()->Owner().GetAllInChildren<Renderer>(true))
                if (part->IsEnabled()) parts.emplace_back(part);
        });
        Show(false);
    }
    EmptyStage(const EmptyStage&) = delete;
    ~EmptyStage() { Show(true); }

private:
    void Show(bool areShown) const {
        for (const Ref<Renderer>& part : parts)
            if (part) part->SetEnabled(areShown);
    }

    std::vector<Ref<Renderer>> parts;
};

// Spawns the cut scene at the boss's model, binds the model and waits for the end.
class EntranceScene : public Tracked {
public:
    bool isPlaying = false;

    explicit EntranceScene(AInstanceAble& bossModel) : model(&bossModel) {
        FileSystemUtil::PreSpawnInstance("Assets/Battle/Entrance/Dust.prefab", true, false); // in time for the landing
        const std::string file = "Assets/Battle/Entrance/Entrance.prefab";
        FileSystemUtil::LoadAsset(file, false, true, false);
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance(file, false);
        if (!request) return;

        request->OnCallback = {this, &EntranceScene::OnSpawned};
        request->Refresh();
    }

private:
    void OnSpawned(InstanceOperiaon& request) {
        auto* scene = As<TimelineController>(request.GetAble());
        if (!scene || !model) return;

        scene->SetPosition(model->GetPosition());
        scene->SetRotation(model->GetRotation());
        if (Transform* slot = scene->GetBindSlot("boss")) slot->SetLocalScale(model->GetScale(false));
        scene->BindTrackObject("boss", model.Get(), nullptr, false); // with the actor, it would move the logic too
        isPlaying = scene->Play({this, &EntranceScene::OnCutScene}, {});
    }

    // The timeline narrows the game camera's view, and leaves it so.
    void OnCutScene(bool isStarted, const UserData&) {
        isPlaying = isStarted;
        CameraMode* mode = CameraKit::GetCurrentMode();
        if (mode && isStarted) fov = mode->GetCurrentFov(true);
        else if (mode) mode->SetCurrentFov(fov);
    }

    Ref<AInstanceAble> model;
    float fov = CameraMode::DefaultFov;
};

Actor* FindEngagedBoss(const BattleWorld& battle) {
    const BattleRegions* regions = battle.IsStartingAndActive() ? battle.GetLogic<BattleRegions>() : nullptr;
    if (!regions) return nullptr;

    for (const Ref<AWorldNode>& node : regions->GetNodes())
        if (auto* monster = As<AMonster>(node); monster && monster->GetMonsterType() == EMonsterType::Boss)
            return monster;
    return nullptr;
}

Routine PlayBossEntrance(Ref<Actor> boss) {
    co_await EndOfFrame();
    AInstanceAble* model = boss ? boss->GetObjectAble() : nullptr;
    if (!model) co_return;

    const Intermission intermission(model->Owner());
    const EmptyStage stage(*boss);
    EntranceScene entrance(*model);
    while (entrance.isPlaying) {
        FileSystemUtil::Update(theClock.unscaledDeltaTime, true); // the held framework no longer does it
        co_await EndOfFrame();
    }
}

}
