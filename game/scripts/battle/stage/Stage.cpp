#include "battle/stage/Stage.h"

#include "actor/Actor.h"
#include "battle/CombatGame.h"
#include "battle/stage/BattleLooks.h"
#include "battle/stage/BossEntrance.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/core/Canvas.h"
#include "Loading.h"
#include "render/camera/CameraKit.h"
#include "render/terrain/TerrainManager.h"
#include "scene/CameraModes.h"
#include "scene/Presentation.h"
#include "services/SoundService.h"
#include "ui/UIKits.h"

namespace morvane {

// Returns the way between the teams of a duel.
static float GapOf(const BattleWorld& battle) {
    if (!battle.IsPvpMode()) return 0;
    return std::max((battle.GetCenterPosition(1).z - battle.GetCenterPosition(0).z).ToFloat(), 0.0f);
}

// Returns the middle of the team in a level. In a fight, the battle's own stays in the middle of the road.
static Vector3 CenterOf(const BattleWorld& battle) {
    auto center = static_cast<Vector3>(battle.GetCenterPosition(0));
    const auto* heroes = battle.GetPlayers(0);
    if (!heroes || heroes->empty()) return center;

    center.x = 0;
    for (const Ref<Actor>& hero : *heroes)
        if (hero) center.x += hero->GetPosition().x.ToFloat();
    center.x /= static_cast<float>(heroes->size());
    return center;
}

// Returns the point that the camera looks at: a little ahead of the team in a level, between the teams in a duel, and
// there the nearer to the front team the further they are apart.
static Vector3 FocusOf(const BattleWorld& battle) {
    constexpr float Ahead = 3, Height = 1.8f, Shift = 0.12f;
    if (battle.IsPvpMode()) return {0, Height, -GapOf(battle) * Shift};

    const Vector3 team = CenterOf(battle);
    return {team.x, Height, team.z + Ahead};
}

// Returns how far the hero who has strayed most is from the team's centre.
static float SpreadOf(const BattleWorld& battle) {
    const auto* heroes = battle.GetPlayers(0);
    if (battle.IsPvpMode() || !heroes) return 0;

    const Vector3 center = CenterOf(battle);
    float spread = 0;
    for (const Ref<Actor>& hero : *heroes)
        if (hero) spread = std::max(spread, Distance(static_cast<Vector3>(hero->GetPosition()), center));
    return spread;
}

// Returns the camera's distance from there: far enough to see all heroes, and in a duel both teams from the start.
static float DistanceOf(const BattleWorld& battle) {
    constexpr float Nearest = 14, PerGap = 0.95f, Margin = 3, PerSpread = 2.4f;
    return std::max({Nearest, GapOf(battle) * PerGap, (SpreadOf(battle) + Margin) * PerSpread});
}

// Returns how far the heroes' models are from the heroes, on average. A team runs on after its models have been placed,
// so they show where it was a frame ago. In a duel, the camera does not run with them.
static Vector3 LagOf(const BattleWorld& battle) {
    const auto* heroes = battle.GetPlayers(0);
    if (battle.IsPvpMode() || !heroes) return {};

    Vector3 sum;
    int count = 0;
    for (const Ref<Actor>& hero : *heroes) {
        if (!hero || !hero->IsVisible() || !hero->GetObjectAble()) continue;
        sum += hero->GetObjectAble()->GetPosition() - static_cast<Vector3>(hero->GetPosition());
        ++count;
    }
    return count > 0 ? Vector3{sum.x, 0, sum.z} / static_cast<float>(count) : Vector3();
}

// The view stays where the last hero has fallen.
static void Aim(FollowMode* view, const BattleWorld& battle, bool isAtOnce) {
    constexpr float ZoomRate = 3; // the fraction of the way that is covered per second
    const auto* heroes = battle.GetPlayers(0);
    const bool haveFallen = !isAtOnce && (!heroes || heroes->empty());
    if (!view || haveFallen) return;

    view->SetFollowLookAtPosition(FocusOf(battle), isAtOnce);
    view->SetCurrentLookAtOffset(LagOf(battle)); // or the team would jump across the screen in each long frame
    view->AppendFollowDistance(DistanceOf(battle), true, false, isAtOnce ? 0 : ZoomRate, false, false);
    if (!isAtOnce) return;

    CameraKit::ForceUpdate(); // scenery and plants are culled for the new view from its first frame on
    TerrainManager::CullNow();
}

// Returns the scenery, which also dresses the actors for as long as it exists.
static SceneObject* SetStage(Campaign& campaign, const CampaignPlan::Battle& battle) {
    CombatGame& game = *campaign.GetFramework<CombatGame>();
    if (auto* presentation = game.Get<Presentation>()) presentation->Theme().UseTheme(battle.theme, true, false);

    const auto* prefab = LoadNow<SceneObject>(battle.scenery, true);
    if (!prefab) return nullptr;

    SceneObject& scenery = prefab->Clone();
    if (auto* looks = scenery.Get<BattleLooks>())
        campaign.opened.Add(looks, [looks, &game](const Replay&) { looks->Watch(game); });
    return &scenery;
}

static void ShowScreens(bool areShown) {
    UIBaseFramework* screens = UIKits::GetUIFramework();
    if (Canvas* canvas = screens ? screens->GetUICanvasRoot() : nullptr) canvas->SetEnabled(areShown);
}

Routine ShowBattle(Ref<Campaign> campaign, Replay replay, Routine epilogue) {
    constexpr Vector3 ViewAngles{14, -58, 0};

    const CampaignPlan::Battle* plan = campaign->plan.Find(replay);
    if (!plan) co_return Logger::Error("the campaign has no level " + std::to_string(replay.level));

    const Ref<SceneObject> scenery = SetStage(*campaign, *plan);
    SoundService::Play(replay.isDuel ? ESound::BossMusic : ESound::BattleMusic);
    campaign->Begin(replay);

    const Ref<BattleWorld> battle = &campaign->GetFramework<CombatGame>()->Battle();
    const Ref<FollowMode> view = CameraKit::SwitchMode<FollowMode>("follow", true);
    if (view) view->SetCurrentEulerAngle(ViewAngles);
    Aim(view.Get(), *battle, true);

    bool hasOpened = false, hasBossEntered = false;
    while (campaign && !campaign->IsFinished()) {
        const bool mayEnter = view && !hasBossEntered && !battle->IsPause();
        if (const Ref<Actor> boss = mayEnter ? FindEngagedBoss(*battle) : nullptr) {
            hasBossEntered = true;
            ShowScreens(false);
            co_await PlayBossEntrance(boss);
            ShowScreens(true);
            continue;
        }

        Aim(view.Get(), *battle, !hasOpened); // the teams have their places once the battle has opened
        hasOpened = battle->GetStatus() != EBattleResultStatus::None;
        co_await NextFrame();
    }

    if (epilogue.Frame()) co_await epilogue;

    if (scenery) DestroyNow(scenery.Get()); // at once, so that the next battle does not notify it
    if (campaign) campaign->End();
}

}
