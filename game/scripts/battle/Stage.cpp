/*
 * Shows one battle from start to end as a coroutine. It sets up the scenery, music, campaign and
 * camera, then moves the camera's focus once a frame until the campaign is finished or gone, and
 * finally removes the scenery and ends the campaign.
 */
#include "battle/Stage.h"

#include "battle/CombatGame.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/SceneObject.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "render/camera/CameraKit.h"
#include "scene/CameraModes.h"
#include "services/SoundService.h"

namespace morvane {

// In a level a little ahead of the team; in a duel between the teams.
static Vector3 FocusOf(const BattleWorld& battle) {
    constexpr float Ahead = 3;
    if (battle.IsPvpMode()) return {};
    // With the team's centre at z 10, the focus is at z 13. Sideways movement of the team does not
    // shift it.
    return {0, 1, battle.GetCenterPosition(0).z.ToFloat() + Ahead};
}

Routine ShowBattle(Ref<Campaign> campaign, Replay replay) {
    constexpr Vector3 ViewAngles{28, -70, 0};
    constexpr float ViewDistance = 17;

    const Asset* scenery = FileSystemUtil::LoadAsset("Assets/Battle/Road.prefab", false, true, true);
    const SceneObject* prefab = scenery ? scenery->GetOrigin<SceneObject>() : nullptr;
    const Ref<SceneObject> road = prefab ? &prefab->Clone() : nullptr;
    SoundService::Play(replay.isDuel ? ESound::BossMusic : ESound::BattleMusic);
    campaign->Begin(replay);

    const Ref<BattleWorld> battle = &campaign->GetFramework<CombatGame>()->Battle();
    const Ref<FollowMode> view = CameraKit::SwitchMode<FollowMode>("follow", true);
    // Without the follow mode, the battle still runs, only with no camera control from here.
    if (view) {
        view->SetCurrentEulerAngle(ViewAngles);
        view->SetFollowDistance(ViewDistance, true, false);
        view->SetFollowLookAtPosition(FocusOf(*battle), true);
    }

    // The campaign may go away while the routine waits for a frame, so it is tested again after
    // each wait and once more before End.
    while (campaign && !campaign->IsFinished()) {
        if (view) view->SetFollowLookAtPosition(FocusOf(*battle), false);
        co_await NextFrame();
    }

    if (road) DestroyLater(road.Get());
    if (campaign) campaign->End();
}

}
