// Actors that move: three runners climb a hill and leave it by its cliff. Draws their tracks from the side.
//
// The scripts below only set speeds and react. Gravity, the ground, and the choice of each next action state are the
// actors' own. The states and their successors are in movement/Assets/Datas/Config/ActionGraphs/Runner.json.
#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "battle/BattleFramework.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "render/terrain/TerrainManager.h"
#include "Sketch.h"
#include "SmallGame.h"

#include <cstdio>

using namespace morvane;
using enum EActionStateType;

constexpr int FrameRate = 30, Edge = 23, Spikes = 36, Finish = 46;

struct Runner {
    struct Mark {
        Vector3 position;
        EActionStateType state;
    };

    std::string name, caption;
    void (*script)(Runner&);
    Ref<Actor> actor{};
    std::vector<Mark> track{};
    bool hasMetFate = false; // each script has one big moment
    int framesDead = 0;

    FFloat X() const { return actor->GetPosition().x; }
};

// ---- The scripts, called once a frame

// Runs whenever the actor is free to, and stands at the finish.
static void RunToFinish(Runner& runner) {
    Actor& actor = *runner.actor;
    bool hasArrived = runner.X() >= Finish;
    actor.SetIdleType(hasArrived ? Idle : Run);
    if (!actor.CanDoGroundAction()) return;

    actor.SetSpeedXZ(hasArrived ? 0 : actor.GetRunSpeed(), 0);
    actor.StartActionByType(actor.GetIdleType());
}

static void Jumper(Runner& runner) {
    RunToFinish(runner);
    if (runner.hasMetFate || runner.X() < Edge - 1) return;

    // The actor notices by itself that it is airborne, reports the top of the jump, and lands.
    runner.hasMetFate = true;
    runner.actor->SetSpeedY(runner.actor->GetJumpVerticalSpeed());
    runner.actor->StartActionByType(JumpStartLeft);
}

static void Stumbler(Runner& runner) {
    RunToFinish(runner);
    if (runner.hasMetFate || runner.actor->GetCurrentActionStateType() != JumpEndLeft) return;

    // A lying time leads through "tumble", whose property makes it slide, to "lie" and "get up".
    runner.hasMetFate = true;
    runner.actor->SetLyingDuration(1.5f);
}

static void Unlucky(Runner& runner) {
    Actor& actor = *runner.actor;
    RunToFinish(runner);

    // At 0 HP the sheet kills the actor. Without auto-destroy it stays until its Killed flag is cleared.
    if (!runner.hasMetFate && runner.X() >= Spikes) {
        runner.hasMetFate = true;
        actor.SetKillAutoDestroy(false);
        actor.GetActorParameter()->AppendShieldExtern(30);
        int lost = actor.GetActorParameter()->DoHpDrop(150);
        std::printf(
            "        %s steps on spikes: 150 damage, 30 to the shield, %d HP lost\n", runner.name.c_str(), lost);
    }
    if (actor.IsKilled() && ++runner.framesDead == 2 * FrameRate) {
        actor.SetKilled(false);
        actor.StartActionByType(Revive);
    }
}

// ---- The report and the picture

static void Record(Runner& runner, int frame) {
    const Actor& actor = *runner.actor;
    const ActionState* state = actor.GetCurrentActionState();
    if (!state) return;

    Vector3 position = static_cast<Vector3>(actor.GetPosition());
    if (runner.track.empty() || runner.track.back().state != state->GetActionStateType())
        std::printf("%5.2f s %-4s %-9s at x %4.1f, height %.1f, %3d HP\n", static_cast<double>(frame) / FrameRate,
            runner.name.c_str(), state->GetCore()->name.c_str(), position.x, position.y,
            actor.GetActorParameter()->GetRuntimeParam().hp);
    runner.track.push_back({position, state->GetActionStateType()});
}

static Color32 ColorOf(EActionStateType state) {
    if (state == Run) return Sketch::Blue;
    if (state == JumpTopLeft) return Sketch::Ink;
    if (state == JumpEndLeft) return Sketch::Green;
    if (CommonUtility::IsJumpState(state)) return Sketch::Orange;
    if (state == Dead || state == Revive) return Sketch::Red;
    return state == Idle ? Sketch::Grey : Sketch::Violet;
}

static void Draw(BattleFramework& battle, const std::vector<Runner>& runners) {
    constexpr float Scale = 20, RowHeight = 200;
    constexpr Color32 Soil{222, 214, 196, 255};
    Sketch sheet(1040, 650);

    for (size_t row = 0; row < runners.size(); ++row) {
        Vector2 origin{40, 60 + RowHeight * static_cast<float>(runners.size() - 1 - row)};
        for (float x = -1; x < Finish + 3; x += 1 / Scale) {
            FFloat height;
            if (ATerrainManager::SampleTerrainHeight(&battle, {x, 10, 0}, Vector3::Up, height, 20))
                sheet.Line(origin + Vector2{x * Scale, -12}, origin + Vector2{x, height.ToFloat()} * Scale, Soil, 2);
        }

        // A dot for each frame, and a large one for each new state. States that begin at one spot are stacked.
        const Runner& runner = runners[row];
        Vector2 lastChange;
        for (size_t i = 0; i < runner.track.size(); ++i) {
            auto [position, state] = runner.track[i];
            Vector2 spot = origin + Vector2{position.x, position.y} * Scale;
            sheet.Dot(spot, 2, ColorOf(state));
            if (i > 0 && runner.track[i - 1].state == state) continue;

            if (std::abs(spot.x - lastChange.x) < 5) spot.y = lastChange.y + 12;
            sheet.Dot(spot, 5, ColorOf(state));
            lastChange = spot;
        }
        sheet.Text(origin + Vector2{-20, 140}, runner.name + " " + runner.caption);
    }

    sheet.Legend({20, 14},
        {{"stand", Sketch::Grey}, {"run", Sketch::Blue}, {"in the air", Sketch::Orange},
            {"top of the jump", Sketch::Ink}, {"land", Sketch::Green}, {"tumble, lie, get up", Sketch::Violet},
            {"die, revive", Sketch::Red}});
    sheet.Save(".run/movement.png");
    std::puts("side view: .run/movement.png");
}

int main() {
    ActorRow row;
    row.graph = "Runner";
    row.model = "Assets/Course/Runner.prefab";
    row.attributes.MaxHp = 100;

    // Starting the framework loads the action graphs. The ground is the colliders of the course.
    SmallGame game(".run/movement", "examples/movement", BattleFramework::type);
    auto& battle = game.Framework<BattleFramework>();
    battle.AddGround();
    InstanceOperiaon* course = FileSystemUtil::SpawnInstance("Assets/Course/Course.prefab", true);
    if (!course) return 1;
    game.Run(FrameRate);

    // Each runner has a lane of its own.
    battle.BeginBattle(1);
    std::vector<Runner> runners{{"Ada", "jumps off the cliff", Jumper},
        {"Bo", "runs over the edge, and falls hard", Stumbler}, {"Cy", "dies on spikes, and is revived", Unlucky}};
    for (int lane = 0; Runner & runner : runners) {
        runner.actor = battle.Spawn(row, {0, 0, 4 * lane++});
        runner.actor->SetDirectionImmediately(FVector3::right);
    }

    for (int frame = 1; frame <= 14 * FrameRate; ++frame) {
        game.Run(1);
        for (Runner& runner : runners) {
            Record(runner, frame);
            runner.script(runner);
        }
    }

    Draw(battle, runners);
    return std::ranges::all_of(runners, [](const Runner& runner) { return runner.X() >= Finish; }) ? 0 : 1;
}
