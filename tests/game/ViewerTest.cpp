/*
 * Plays the battles of a campaign's plan one after another, each with several seeds and frame
 * lengths, and compares every visible living actor with its record from the frame before. A viewer
 * gathers what looks wrong as sentences in a set, so a fault that lasts many frames is listed
 * once. Each battle gets a fresh viewer, which has to look once after each frame and be told how
 * long that frame lasted.
 */
#include "actor/ActorWalk.h"
#include "actor/StateTypeSets.h"
#include "battle/actors/Fighter.h"
#include "battle/campaign/Campaign.h"
#include "battle/CombatGame.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "skill/projectile/AProjectile.h"
#include "skill/projectile/ProjectileManager.h"
#include "SmallGame.h"
#include "Stories.h"
#include "TempFolder.h"

#include <doctest/doctest.h>
#include <map>
#include <random>
#include <set>

using namespace morvane;

namespace {

// Looks at a battle after each frame, and notes what a player would take for a fault.
class Viewer {
public:
    std::set<std::string> faults;

    explicit Viewer(CombatGame& combatGame) : game(combatGame) {}

    // Call it once per frame with the step the frame ran for, because speeds and spells are worked
    // out from that step.
    void Look(double step) {
        ForEachActor(game.world(), [&](const Actor& actor) {
            Seen now{actor.GetPosition(), actor.GetScale(), actor.GetCurrentActionStateType(),
                actor.GetActorParameter()->GetRuntimeParam().hp, actor.IsOnHit() || IsLyingType(TypeOf(actor))};
            // A new actor gets its own first sight as the record, so its way and bend come out as
            // zero below, and it isn't compared until the next frame.
            auto [seen, isNew] = actors.try_emplace(actor.GetInstanceID(), now);
            now.way = now.place - seen->second.place;
            now.bend = BendOf(seen->second.way, now.way);
            if (!isNew && actor.IsVisible() && !actor.IsKilled()) Compare(actor, seen->second, now, step);
            // Compare has just updated the spells inside the old record, so they are copied after
            // it and before the record is overwritten. A hidden or killed actor keeps its spells
            // unchanged.
            now.spells = seen->second.spells;
            seen->second = now;
        });
        for (const auto& [id, shot] : game.GetProjectileManager()->GetRunningProjectile())
            if (shot->projectile->explode_range == 0 && FVector3::Dot(shot->direction, shot->init_direction) < 0)
                faults.insert(shot->projectile->desc + " turns back"); // a shell may drop onto what it has passed
        // Set last, so that during the frame that brings the result this still says false. Compare
        // tells that frame from the later ones by it.
        wasDecided = game.Battle().IsOvered();
    }

private:
    // Look fills the first five fields by position, so their order must match the braces there.
    struct Seen {
        FVector3 place, scale;
        EActionStateType state;
        int hp;
        bool isThrown;
        FVector3 way = {}; // since the last frame
        double bend = 0;   // between that way and the one before
        struct {
            double onTheSpot = 0, backwards = 0, trembling = 0; // in seconds
            double turns = 0;
        } spells = {};
    };

    // Returns the sine of the angle on the ground.
    static double BendOf(const FVector3& from, const FVector3& to) {
        // The cross product divided by both lengths keeps its sign: from (0, 0, 1) to (1, 0, 0)
        // gives -1, and the opposite turn gives 1. An actor that stood still has length 0 and
        // counts as not bending.
        const FFloat lengths = FVector3(from.x, 0, from.z).magnitude() * FVector3(to.x, 0, to.z).magnitude();
        return lengths > 0 ? ((from.x * to.z - from.z * to.x) / lengths).ToFloat() : 0;
    }

    static EActionStateType TypeOf(const Actor& actor) { return actor.GetCurrentActionStateType(); }

    void Compare(const Actor& actor, Seen& before, const Seen& now, double step) {
        // Speeds are in units a second and spells in seconds. SharpBend is a sine, so 0.25 is a
        // bend of about 14.5 degrees.
        constexpr double SlowRun = 1.5, FastRun = 1.3, LongSpell = 0.7, ShortSpell = 0.2, PushSpeed = 3.1, Turns = 4,
                         SharpBend = 0.25;
        const double speed = FVector3(now.way.x, 0, now.way.z).magnitude().ToFloat() / step;
        // Both frames must agree on the state, so the frame in which an actor starts or stops
        // isn't judged as running or as staying.
        const bool runs = IsWalkType(now.state) && IsWalkType(before.state);
        const bool stays = !IsMovingType(now.state) && !IsMovingType(before.state) && !now.isThrown && !before.isThrown;
        auto note = [&](bool isFault, const char* what) {
            if (isFault) faults.insert(RowOf(actor).name + what);
        };
        // The time grows by a step while the fault goes on and drops to 0 in the first frame
        // without it, so short lapses never add up.
        auto lasts = [&](double& time, bool isSo) { return time = isSo ? time + step : 0; };
        auto& [onTheSpot, backwards, trembling, turns] = before.spells;

        // Below a speed of 1 the way says little about the direction of the run, so small shifts
        // don't count.
        const bool isBackwards = speed > 1 && FVector3::Dot(actor.GetDirection(), now.way) < 0;
        // Bends of 0.3 and then -0.4 count as trembling; 0.3 and then -0.1 do not, and neither
        // does a steady curve, whose bends share a sign.
        const bool isToAndFro =
            now.bend * before.bend < 0 && std::min(std::abs(now.bend), std::abs(before.bend)) > SharpBend;
        const double fastest = actor.GetFastRunSpeed().ToFloat() * FastRun; // it may have to catch up
        note(runs && speed > fastest, " runs too fast");
        note(lasts(onTheSpot, runs && speed < SlowRun) > LongSpell, " runs on the spot");
        note(lasts(backwards, runs && isBackwards) > LongSpell, " runs backwards");
        note(lasts(trembling, runs && isToAndFro) > ShortSpell, " trembles");
        const bool isResult = !wasDecided && game.Battle().IsOvered(); // which ends a run in the middle of the frame
        note(stays && speed > PushSpeed && !isResult, " slides");      // neighbours may push it aside
        // One frame without HP is allowed; the fault needs two in a row.
        note(now.hp <= 0 && before.hp <= 0, " lives without HP");

        // It forgets as many changes in a second as are usual.
        const bool stands = IsStandType(now.state) && IsStandType(before.state);
        const bool hasTurned = stands && IsWalkType(now.state) != IsWalkType(before.state);
        // Changes 0.1 s apart give 1, 1.6, 2.2 and so on, and the seventh reaches 4.6, which is a
        // fault. Changes 0.25 s apart or more stay at 1.
        turns = std::max(0.0, turns - Turns * step) + hasTurned;
        note(turns > Turns, " starts and stops again and again");

        // From here on both frames lie after the result, so a blow that lands in the deciding
        // frame itself is no fault.
        if (!wasDecided) return;
        note(now.hp < before.hp, " is hurt after the result");
        note(now.state != before.state && (actor.IsAttacking() || IsWalkType(now.state)), " goes on after the result");
        note(now.scale != before.scale, " changes its size after the result");
    }

    CombatGame& game;
    std::map<int, Seen> actors;
    bool wasDecided = false;
};

int CountRenderers() {
    int count = 0;
    Scenes::Each<Renderer>([&](Renderer&) { ++count; });
    return count;
}

}

TEST_CASE("game: a viewer of the sample's battles sees only what makes sense, at every frame rate") {
    constexpr double MaxSeconds = 120;
    // Declared before the game, so that it is destroyed after it.
    const TempFolder folder;
    SmallGame game(folder / "game", "game/content", CombatGame::type);
    auto& framework = game.Framework<CombatGame>();
    Campaign& campaign = *framework.RegisterModule<Campaign>();
    REQUIRE(campaign.Load());

    // These are copies, so setting a seed below leaves the campaign's plan as it was.
    std::vector<Replay> battles{campaign.plan.duel.replay};
    for (const CampaignPlan::Level& level : campaign.plan.levels) battles.push_back(level.replay);

    for (Replay& battle : battles)
        for (int seed = 1; seed <= StoryCount(3); ++seed) {
            // At 30 and 60 frames a second, and with frames of any length between 1/80 and 1/20 s.
            std::mt19937 random(seed);
            const double steps[] = {1 / 30.0, 1 / 60.0, 0};
            // Seed 1 runs at 1/60 s, seed 2 with varying steps, for which the 0 stands, and seed 3
            // at 1/30 s.
            const double fixedStep = steps[seed % 3];
            CAPTURE(battle.isDuel);
            CAPTURE(battle.level);
            CAPTURE(seed);

            battle.seed = seed;
            campaign.Begin(battle);
            Viewer viewer(framework);
            double time = 0;
            // The limit stops a battle that would go on for ever; the check after the loop then
            // fails.
            while (!campaign.IsFinished() && time < MaxSeconds) {
                // Gives 0.0125 s to just under 0.05 s. The generator is seeded with the battle's
                // seed, so a failure can be repeated.
                const double step = fixedStep > 0 ? fixedStep : 0.0125 + random() % 1000 * 0.0375e-3;
                game.Run(1, static_cast<float>(step));
                viewer.Look(step);
                time += step;
            }
            CHECK(campaign.IsFinished());
            CHECK(viewer.faults == std::set<std::string>());

            campaign.End();
            // Renderers that disappear within these 90 frames after the end are not counted as
            // left behind.
            game.Run(90);
            CHECK(CountRenderers() == 0);
        }
}
