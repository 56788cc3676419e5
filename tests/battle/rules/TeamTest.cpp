/*
 * Plays team runs, fights and duels through an Arena and checks where the members stand, what
 * state they are in and which results the battle reports. The usual order is to prepare the
 * battle, join the heroes, start it and then run frames; a duel also needs StartPK after the
 * start, which sends the two teams towards each other. Progress is measured along z, and a plain
 * Run advances by 1/30 second per frame. Some tests change the tables or add waves, which they do
 * before preparing, and some compare a disturbed battle with an undisturbed one.
 */
#include "../Spies.h"
#include "actionevent/ActionEventCore.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actionstate/ActionState.h"
#include "Arena.h"
#include "battle/rules/BattleSvrData.h"
#include "battle/rules/team/BattleSwapActorLogic.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/HeightCollider.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "Keep.h"
#include "render/terrain/TerrainManager.h"

#include <random>

using namespace morvane;
using doctest::Approx;
using Call = Arena::Call;

static constexpr double RunSpeed = 7; // of the graph Fighter

TEST_CASE("team: slots are taken, replaced and swapped") {
    Arena arena;
    arena.PrepareRun();
    Actor& first = arena.Join(0);
    arena.battle.Start();

    // Neither replacing nor dismissing its only member loses the battle.
    Actor& second = arena.Join(0);
    CHECK(first.IsDestroy());
    std::vector<int64_t> guids;
    // The number shows that the list names this member and not the one it replaced.
    Sheet(second).SetRoleGUID(42);
    arena.players.DestroryPlayers(&guids);
    CHECK(guids == std::vector<int64_t>{42});
    CHECK(arena.Results() == 0);

    Actor& last = arena.Join(3);
    // Slots 1 and 2 are both empty here, so there is nothing to swap.
    CHECK(!arena.battle.SwapPlayer(1, 2, 0));
    std::vector<int> slots;
    for (int i = 0; i < 4; ++i) slots.push_back(Sheet(arena.Join()).GetTeamIndex());
    // Slot 3 is held by last, so the four that join without a slot get 0, 1 and 2 and then skip to
    // 4.
    CHECK(slots == std::vector{0, 1, 2, 4});
    // All five slots are taken now, so a sixth member is refused.
    CHECK(!arena.battle.AddPlayer(&arena.Make(), 0, {}, {}, 0, 0, BattleActorTeam::AnySlot));
    CHECK(arena.battle.GetTeamRowCount(1, 0) == 3);

    CHECK(arena.battle.SwapPlayer(0, 3, 0));
    CHECK(arena.battle.GetTeamIndexActor(0, 0) == &last);
    // The row goes with the slot: last has moved from slot 3 to slot 0, and so to row 0.
    CHECK(Sheet(last).GetTeamRow() == 0);
    // The refused swap above has reported nothing.
    CHECK(arena.Count(Call::SwapActor) == 1);
}

TEST_CASE("team: only its own dead come back to it, and the last death is the defeat") {
    Arena arena;
    arena.PrepareRun();
    Actor &hero = arena.Join(), &other = arena.Join();
    arena.battle.Start();

    AWorldNode& monster = *arena.regions.GetNodes()[0];
    monster.SetKilled(true);
    monster.SetKilled(false);
    // If the revived monster were taken for a member, the count would rise or the hero would lose
    // its slot.
    CHECK(arena.team.GetPlayerCount() == 2);
    CHECK(!hero.IsDestroy());

    // A place away from the slots, so that a revival that moved the member to its slot would show.
    const FVector3 place(3, 0, -2);
    other.SetPosition(place);
    other.SetKilled(true);
    CHECK(!arena.players.IsExistPlayer(&other));
    other.SetKilled(false);
    CHECK(arena.team.GetTeamIndex(1) == &other);
    CHECK(other.GetPosition() == place);

    // Another has taken its slot meanwhile.
    other.SetKilled(true);
    // The death has freed slot 1, the first free one, so the substitute gets it and the revived
    // member has to take slot 2.
    Actor& substitute = arena.Join();
    other.SetKilled(false);
    CHECK(arena.team.GetTeamIndex(1) == &substitute);
    CHECK(arena.team.GetTeamIndex(2) == &other);
    CHECK(!substitute.IsDestroy());
    // This leaves hero and other as the only members, so the second of the two deaths below is the
    // last one.
    substitute.SetDestroy();

    hero.SetKilled(true);
    CHECK(arena.Results() == 0);
    other.SetKilled(true);
    // Three seconds leave time for the result, and the count of 1 shows that it is not reported
    // again.
    arena.Run(90);
    CHECK(arena.Count(Call::DefeatedBattle) == 1);
}

namespace {
// Revives each hero at once, where the game hears of its death.
struct ExtraLife : Tracked, IWorldNodeCallback {
    virtual ~ExtraLife() = default;
    void OnWorldNodeStatus(AWorldNode* node, EWorldNodeStatus status, const UserData&) override {
        // The revival runs inside the report of the death, so whoever is told after this listener
        // finds the node alive.
        if (status == EWorldNodeStatus::Killed && node->GetActorType() == EActorType::Player) node->SetKilled(false);
    }
};
}

TEST_CASE("team: an extra life keeps a hero in the battle, and a winner cannot die any more") {
    Arena arena;
    ExtraLife life;
    arena.game.world()->RegisterCallback(&life);
    arena.Open(false); // from its Init on, the battle is the last to hear of a death
    arena.PrepareRun();
    Actor& hero = arena.Join();
    arena.battle.Start();

    Sheet(hero).DoHpDrop(99999);
    CHECK(!hero.IsKilled());
    CHECK(arena.Results() == 0);
    CHECK(arena.team.IsExistPlayer(&hero));

    // Without the extra life, it is only the victory that keeps the hero alive from here on.
    arena.game.world()->UnRegisterCallback(&life);
    arena.battle.ForceVictory();
    Sheet(hero).DoHpDrop(99999); // of a poison, for example
    CHECK(!hero.IsKilled());
    const DamageSpy spy(arena.damager);
    arena.Hit(nullptr, hero, Arena::Fixed(99999));
    // The hit is not just survived: it does not reach the damager's listeners at all.
    CHECK(spy.hits.empty());
}

TEST_CASE("team: a battle is not lost while a buff will revive the last member") {
    for (const bool isDuel : {false, true})
        for (const bool isDispelled : {false, true}) {
            CAPTURE(isDuel);
            CAPTURE(isDispelled);
            Arena arena(isDuel);
            // With dieKeep the buff stays on the hero after its death, which the wait for a
            // revival depends on.
            arena.Tables(R"({"buffs": {"1": {"dieKeep": true, "effects": [5]}}})");
            if (isDuel) arena.battle.Prepare();
            else arena.PrepareRun();
            Actor& hero = arena.Join();
            // A duel needs an opponent, or the result would not depend on the hero's death alone.
            if (isDuel) arena.Join(0, 1);
            arena.battle.Start();
            if (isDuel) arena.duel.StartPK(0, {});
            hero.BeginBuffer(1, 1, nullptr, nullptr);

            hero.SetKilled(true);
            arena.Run(5);
            CHECK(arena.Results() == 0);
            // Taking the buff from the dead hero ends the hope of a revival, so the defeat that
            // was held back has to follow.
            if (isDispelled) hero.EndBuffer(1, 1, true, 0, 0);
            arena.Run(60);
            CHECK(arena.Count(Call::DefeatedBattle) == isDispelled);
            if (isDispelled) continue;

            // The revival is used up, so the second death loses the battle within one frame.
            hero.SetKilled(true);
            arena.Run(1);
            CHECK(arena.Count(Call::DefeatedBattle) == 1);
        }
}

TEST_CASE("team: a monster that the last member takes along does not end its wait for a revival") {
    Arena arena;
    arena.Tables(R"({"buffs": {"1": {"dieKeep": true, "effects": [5]}}})");
    arena.PrepareRun();
    Actor& hero = arena.Join();
    arena.battle.Start();
    Actor& monster = arena.Dummy(1);
    constexpr int ActorKilled = 52;
    AISpy ai(arena.game, {ActorKilled}, {&monster});
    // The monster dies inside the handling of the hero's death, so one death is reported in the
    // middle of the other.
    ai.onEvent = [&](int) { monster.SetKilled(true); };
    hero.BeginBuffer(1, 1, nullptr, nullptr);

    hero.SetKilled(true);
    CHECK(monster.IsKilled());
    arena.Run(60);
    // The hero must still get its revival, and the monster's death must not have brought a result
    // before it.
    CHECK(!hero.IsKilled());
    CHECK(arena.Results() == 0);
}

TEST_CASE("team: the run keeps formation behind its slots, at any time scale") {
    Arena arena;
    arena.PrepareRun();
    Actor &left = arena.Join(), &right = arena.Join();
    arena.team.SetTeamPosition(0, {-2, 0, 3});
    arena.team.SetTeamPosition(1, {2, 0, 0});
    Sheet(right).SetCareerID(4);
    // The offset of a career is added to that of the slot: (2, 0, 0) + (0, 0, 3) = (2, 0, 3).
    arena.team.AddTeamCarrerOffset(4, {0, 0, 3});
    arena.Run(1);
    CHECK(right.GetPosition() == FVector3(2, 0, 3));

    arena.battle.Start();
    arena.game.TimeScale(0.25f);
    arena.Run(300);
    const double controller = arena.team.GetControllerPos().z.ToFloat();
    // 300 frames are 10 seconds, which at 7 units a second make 70. If the time scale of 0.25
    // slowed the run, it would be 17.5.
    CHECK(controller == Approx(10 * RunSpeed).epsilon(0.002));
    CHECK(arena.stats.GetDistance() == 69);

    // In the steady state a member covers `2 * step` of its lag in each frame.
    constexpr double Step = 1 / 30.0, Lag = RunSpeed * Step * (1 - 2 * Step) / (2 * Step);
    CHECK(controller + 3 - ZOf(left) == Approx(Lag).epsilon(0.01));
    CHECK(left.GetPosition().x.ToFloat() == Approx(-2).epsilon(0.01));
    CHECK(left.GetCurrentActionStateType() == EActionStateType::Run);

    // Each subcase runs the whole test again from its beginning, so both find the steady state
    // above.
    SUBCASE("a member ahead of its slot waits") {
        // Its slot is at 70 + 3 = 73 and reaches only about 75.3 in ten frames, so the member
        // stays ahead of it throughout.
        right.SetFinalPosition({2, 0, 90});
        arena.Run(10);
        CHECK(ZOf(right) == Approx(90));
        CHECK(right.GetCurrentActionStateType() == EActionStateType::Idle);
        CHECK(controller + 3 + 10 * Step * RunSpeed - ZOf(left) > Lag + 0.5); // it is no longer the farthest
    }
    SUBCASE("a frozen member, a lock or a pause holds the whole team") {
        const double before = ZOf(left);
        right.Freezed(true);
        arena.Run(5);
        right.Freezed(false);
        arena.players.RunLock(true);
        arena.Run(5);
        // One comparison covers both the freeze and the lock. It is exact, since not even a small
        // step is allowed.
        CHECK(ZOf(left) == before);
        CHECK(left.GetCurrentActionStateType() == EActionStateType::Idle);

        arena.players.RunLock(false);
        arena.battle.Pause(true);
        arena.Run(5);
        CHECK(ZOf(left) == before);
        CHECK(arena.team.GetControllerPos().z.ToFloat() == controller);
    }
}

// The place and the state of every actor.
static std::string Describe(Arena& arena) {
    std::string text;
    // The nodes are described in list order, so two equal texts also mean the same actors in the
    // same order. The cast is used unchecked, so each node of the world has to be an Actor.
    for (AWorldNode* node = arena.game.world()->GetRootNode(); node; node = node->GetNext())
        text += std::to_string(ZOf(*node)) + ":" +
            std::to_string(static_cast<int>(As<Actor>(node)->GetCurrentActionStateType())) + " ";
    return text;
}

TEST_CASE("team: a pause as the fight begins leaves no trace") {
    // Each call runs 150 frames without the lock, plus 7 with it, so the results differ only if
    // the lock itself has an effect. The battle is built anew each time.
    const auto play = [](int pausedAt) {
        Arena arena;
        for (int z : {20, 50}) arena.AddWave(z, 30, 12, 2);
        arena.battle.Prepare();
        for (int i = 0; i < 3; ++i) arena.Join();
        arena.players.AddWingman(&arena.Make<AWingman>(Arena::Knight, EActorType::Wingman), 0, {0, 0, 3});
        arena.regions.AddWinman(&arena.Make<AWingman>(Arena::Knight, EActorType::Wingman), 1, {0, 0, 5}, {});
        arena.battle.Start();
        arena.Run(pausedAt);
        arena.game.LogicLock(true);
        arena.Run(7);
        arena.game.LogicLock(false);
        arena.Run(150 - pausedAt);
        return Describe(arena);
    };
    // The reference has the lock as well, but before its first frame, where nothing has moved yet.
    const std::string undisturbed = play(0);
    // The pause is tried at each frame around the meeting with the first wave, so that one falls
    // on the very frame in which the fight begins.
    for (int frame = 50; frame < 90; ++frame) {
        CAPTURE(frame);
        CHECK(play(frame) == undisturbed);
    }
}

TEST_CASE("team: a pause during the run leaves no trace") {
    const auto play = [&](void (*pause)(Arena&, bool)) {
        Arena arena;
        arena.AddWave(60, 200, 12, 2);
        arena.battle.Prepare();
        arena.team.SetTeamParam({2, 3, 0});
        for (int i = 0; i < 2; ++i) arena.Join();
        arena.players.AddWingman(&arena.Make<AWingman>(Arena::Knight, EActorType::Wingman), 0, {0, 0, 3});
        arena.regions.AddWinman(&arena.Make<AWingman>(Arena::Knight, EActorType::Wingman), 1, {0, 0, 5}, {});
        arena.battle.Start();
        arena.Run(60);

        // Null stands for the run without a pause, the reference for the others.
        if (pause) {
            pause(arena, true);
            arena.Run(1); // a time scale of 0 holds from the next frame on
            const std::string before = Describe(arena);
            arena.Run(5);
            CHECK(Describe(arena) == before);
            pause(arena, false);
        }
        // A time scale set back to 1 also holds only from the next frame on. The frame that still
        // ran at the start of the pause is thus made up for, and the moving frames remain 60 + 30.
        arena.Run(30);
        return Describe(arena);
    };

    const std::string undisturbed = play(nullptr);
    // The parameter is a plain function pointer, so these lambdas cannot capture anything and get
    // the arena passed.
    CHECK(play([](Arena& arena, bool isPaused) {
        isPaused ? arena.game.Pause() : arena.game.Resume();
        arena.battle.Pause(isPaused);
    }) == undisturbed);
    CHECK(play([](Arena& arena, bool isPaused) { arena.battle.Pause(isPaused); }) == undisturbed);
    CHECK(play([](Arena& arena, bool isPaused) { arena.game.LogicLock(isPaused); }) == undisturbed);
    CHECK(play([](Arena& arena, bool isPaused) { arena.game.TimeScale(isPaused ? 0 : 1); }) == undisturbed);
}

TEST_CASE("team: wingmen follow twice as fast from 20 units behind") {
    Arena arena;
    arena.PrepareRun();
    arena.Join();
    auto &near = arena.Make<AWingman>(Arena::Knight, EActorType::Wingman),
         &far = arena.Make<AWingman>(Arena::Knight, EActorType::Wingman);
    auto& enemy = arena.Make<AWingman>(Arena::Knight, EActorType::Wingman);
    CHECK(arena.players.AddWingman(&near, 0, {0, 0, 19}));
    CHECK(arena.players.AddArtifact(&far, 0, {0, 0, 21}));
    arena.regions.AddWinman(&enemy, 1, {0, 0, 1}, {});
    near.SetFinalPosition({});
    far.SetFinalPosition({});

    arena.Run(1, 0.02f);
    // In 0.02 seconds a wingman covers a tenth of its way, 19 * 0.1 = 1.9, and from 20 units on a
    // fifth, 21 * 0.2 = 4.2. The enemy has 280 units to go and so takes the faster rate.
    CHECK(ZOf(near) == Approx(1.9).epsilon(0.01));
    CHECK(ZOf(far) == Approx(4.2).epsilon(0.01));
    CHECK(ZOf(enemy) == Approx(1 + 280 * 0.2).epsilon(0.01)); // towards the preview

    arena.battle.Start();
    arena.Run(2);
    CHECK(near.GetCurrentActionStateType() == EActionStateType::Run);
    near.SetKilled(true);
    CHECK(!arena.battle.GetWingMan(0));
    // Adding null reports failure, but it still dismisses the artifact that was there.
    CHECK(!arena.players.AddArtifact(nullptr, 0, {}));
    CHECK(far.IsDestroy());
}

TEST_CASE("team: members without a target regroup two units before the nearest enemy, at any frame rate") {
    for (int rate : {30, 120}) {
        CAPTURE(rate);
        Arena arena;
        arena.AddWave(12, 0, 0);
        // Without skills nobody can attack, so the hero heads for its slot and not for a target.
        // The rows have to change before the hero is made from them.
        for (auto& [id, row] : arena.game.tables.actors) row.skills.clear();
        arena.battle.Prepare();
        arena.team.SetTeamParam({1, 0, 0});
        arena.team.SetTeamPosition(0, {3, 0, -1});
        Actor& hero = arena.Join();
        arena.battle.Start();
        auto run = [&](double seconds) {
            // Times are given in seconds and turned into frames here, so both rates play the same
            // span.
            arena.Run(static_cast<int>(seconds * rate), 1.0f / static_cast<float>(rate));
        };

        run(1.8);
        // The regrouping takes a while to begin: at 1.8 seconds the hero is still near its start,
        // and by 2.3 it runs.
        CHECK(ZOf(hero) < 1);
        run(0.5);
        CHECK(hero.GetCurrentActionStateType() == EActionStateType::Run);
        run(13.3);
        // The enemy's 12, less the two units before it, the slot's own offset of 1 and the last
        // unit, leaves 8.
        CHECK(ZOf(hero) == Approx(12 - 2 - 1 - 1).epsilon(0.01)); // it stops within one unit of its slot
        CHECK(hero.GetCurrentActionStateType() == EActionStateType::Idle);
    }
}

TEST_CASE("team: a member on its way to an enemy does not regroup") {
    Arena arena;
    arena.AddWave(30, 0, 0);
    arena.battle.Prepare();
    const Actor& hero = arena.Join();
    arena.battle.Start();
    arena.Run(2);
    auto& grunt = *As<Actor>(arena.regions.GetNodes()[0].Get());
    // With its AI on, the grunt would walk to the hero and be hit even if the hero had turned back
    // to its slot.
    grunt.EnableAI(false);
    grunt.SetFinalPosition({4, 0, 30});
    CHECK(arena.RunUntil([&] { return Pools(grunt).hp < Pools(grunt).max_hp; }, 7));
    CHECK(hero.IsAttacking());
}

TEST_CASE("team: a stunned member stays where it is in a fight, but runs on with the others") {
    std::string graph = ReadFileOrThrow("game/content/Assets/Datas/Config/ActionGraphs/Fighter.json");
    // The new state goes in front of the one with id 3. If the file's text were spaced
    // differently, find would return npos and insert would throw.
    graph.insert(graph.find(R"({"id": 3,)"), R"({"id": 9, "name": "dizzy", "type": 51, "duration": 1, "loop": 0},)");
    for (EActorType kind : {EActorType::Player, EActorType::Mecha}) {
        CAPTURE(static_cast<int>(kind));
        Arena arena;
        // Buff 1 runs out after a second, while buff 2 has no duration and still holds in the
        // second fight.
        arena.Tables(R"({"buffs": {"1": {"duration": 1, "effects": [2]}, "2": {"effects": [1]}}})");
        AddGraphFromJson("Dizzy", graph);
        arena.AddWave(12, 0, 0);
        // The second wave gives the team somewhere to run once the first is dead.
        arena.AddWave(60, 0, 10);
        for (auto& [id, row] : arena.game.tables.actors) {
            row.skills.clear();
            row.graph = "Dizzy";
        }
        arena.battle.Prepare();
        Actor &friendly = arena.Join(), &hero = arena.Make(Arena::Knight, kind);
        REQUIRE(arena.battle.AddPlayer(&hero, 0, {}, {}, 0, 0, BattleActorTeam::AnySlot));
        arena.battle.Start();
        arena.Run(75);

        REQUIRE(hero.GetCurrentActionStateType() == EActionStateType::Run); // to its place
        hero.BeginBuffer(1, 1, nullptr, nullptr);
        const double before = ZOf(hero);
        // 25 frames are about 0.83 seconds, still within the one second of buff 1.
        arena.Run(25);
        CHECK(ZOf(hero) == Approx(before).epsilon(0.01)); // its friend touches it
        CHECK(hero.GetCurrentActionStateType() == EActionStateType::Idle);
        // Once the buff has run out, the hero resumes the way to its place.
        CHECK(arena.RunUntil([&] { return ZOf(hero) > before + 1; }, 5));

        hero.BeginBuffer(2, 1, nullptr, nullptr);
        arena.Run(5);
        REQUIRE(hero.GetCurrentActionStateType() == EActionStateType::Dizzy);
        // The death of this monster ends the first fight, so the run begins while buff 2 holds the
        // hero.
        arena.regions.GetNodes()[0]->SetKilled(true);
        arena.Run(60);
        REQUIRE(!arena.battle.IsStartingAndActive());
        CHECK(ZOf(friendly) > before + 5);
        // The stunned hero keeps up with its friend, so the run overrides the stun for both
        // movement and state.
        CHECK(std::abs(ZOf(hero) - ZOf(friendly)) < 1);
        CHECK(hero.GetCurrentActionStateType() == EActionStateType::Run);
        CHECK(hero.GetCurrentActionState()->GetDelta() > 0); // it does not begin anew in each frame

        CHECK(arena.RunUntil([&] { return arena.battle.IsStartingAndActive(); }, 10));
        arena.Run(2);
        // The buff has outlasted the run, so the hero is dizzy again as soon as the next fight
        // begins.
        CHECK(hero.GetCurrentActionStateType() == EActionStateType::Dizzy);
    }
}

TEST_CASE("team: a member that jumps on its way to its place comes down as it falls") {
    Arena arena;
    arena.AddWave(12, 0, 0);
    for (auto& [id, row] : arena.game.tables.actors) row.skills.clear();
    arena.battle.Prepare();
    Actor& hero = arena.Join();
    arena.Join(); // while it is on its way, the team looks at its places in every frame
    arena.game.AddGround();
    const Ref<SceneObject> floor = &Scenes::Active().Add("floor");
    floor->layer = Layers::Index("PhysicLayer");
    floor->GetTransform().SetPosition({-20, 0, -20});
    // A flat floor at height 0, from -20 to 20 in x and from -20 to 40 in z.
    floor->Add<HeightCollider>().SetHeights(2, {0, 0, 0, 0}, {40, 60});
    arena.battle.Start();
    arena.Run(75);

    hero.SetGroundType(EActorGroundType::Air);
    hero.SetSpeed({0, 7, 0});
    double mostFall = 0, top = 0;
    for (int frame = 0; frame < 60; ++frame) {
        const double before = hero.GetPosition().y.ToDouble();
        arena.Run(1);
        top = std::max(top, before);
        // A hero that was put straight back on the ground would show one drop of more than a unit
        // here.
        mostFall = std::max(mostFall, before - hero.GetPosition().y.ToDouble());
    }
    // Without this, a hero that never left the ground would pass the next check.
    CHECK(top > 1);
    // A jump that starts at 7 units a second also lands at about 7, which is 7 / 30 = 0.23 in a
    // frame.
    CHECK(mostFall < 0.3); // in a frame, at 7 units a second
    // The floor was added to the active scene and not through the arena, so the test removes it
    // itself.
    DestroyNow(floor.Get());
}

TEST_CASE("team: one that is in the air as the run begins lands first, and then runs with the others") {
    Arena arena;
    arena.AddWave(10, 0, 0);
    // So far away that the run does not end before the test does.
    arena.AddWave(500, 0, 10);
    arena.battle.Prepare();
    Actor& hero = arena.Join();
    arena.battle.Start();
    arena.Run(5);
    hero.SetSpeed({0, 9, 0});
    // After half a second the hero is still in the air, so the fight below ends in the middle of
    // its jump.
    arena.Run(15);
    REQUIRE(hero.GetGroundType() == EActorGroundType::Air);

    arena.regions.GetNodes()[0]->SetKilled(true);
    arena.Run(2);
    REQUIRE(!arena.battle.IsStartingAndActive());
    const double before = ZOf(hero);
    arena.Run(90);
    CHECK(hero.GetPosition().y <= 0.01f);
    // Three seconds have passed, so this leaves up to two of them for the landing and for picking
    // up the run.
    CHECK(ZOf(hero) - before > RunSpeed);
    CHECK(!hero.IsLogicEnable());
}

TEST_CASE("team: the run follows the ground down a slope, from a place inside it, and under a bridge") {
    constexpr float Slope = 0.3f, BridgeHeight = 3;
    Arena arena;
    arena.PrepareRun();
    Actor& hero = arena.Join();
    // The hill is 4 * 0.3 = 1.2 high here, so the hero begins 1.2 units below its surface.
    hero.SetPosition({0, 0, -4});
    auto& wingman = arena.Make<AWingman>(Arena::Knight, EActorType::Wingman);
    CHECK(arena.players.AddWingman(&wingman, 0, {2, 2, 0}));
    arena.game.AddGround();
    auto add = [](const Vector3& position) -> SceneObject& {
        SceneObject& object = Scenes::Active().Add("ground");
        object.layer = Layers::Index("PhysicLayer");
        object.GetTransform().SetPosition(position);
        return object;
    };
    const Ref<SceneObject> hill = &add({-10, 0, -10}), bridge = &add({0, BridgeHeight - Slope * 20, 20});
    // The surface follows y = -0.3 * z, from 3 at z = -10 down to -27 at z = 90.
    hill->Add<HeightCollider>().SetHeights(2, {10 * Slope, 10 * Slope, -90 * Slope, -90 * Slope}, {20, 100});
    // At z = 20 the hill lies at -6 and the bridge at -3. A search for the ground from too high up
    // would put the hero on the bridge.
    bridge->Add<BoxCollider>().SetSize({20, 0.5f, 4});

    arena.battle.Start();
    // Height above the slope: the hill's -0.3 * z is taken off, so 0 means standing on it anywhere
    // along the way.
    auto heightOf = [&](const Actor& actor) { return actor.GetPosition().y.ToFloat() + Slope * ZOf(actor); };
    double mostOff = 0;
    for (int frame = 0; frame < 180; ++frame) {
        arena.Run(1);
        // Measured from the first frame on, so the hero has to be lifted out of the hill at once.
        mostOff = std::max(mostOff, std::abs(heightOf(hero)));
    }
    CHECK(mostOff < 0.01);
    CHECK(ZOf(hero) > 25);
    CHECK(ZOf(wingman) > 25);
    // The wingman was added with a height of 2 and keeps it above the slope.
    CHECK(std::abs(heightOf(wingman) - 2) < 0.5);
    DestroyNow(hill.Get());
    DestroyNow(bridge.Get());
}

// ---- Duels

static void BeginDuel(Arena& arena, int distance, int blue, int red) {
    arena.Open(true);
    arena.battle.Prepare();
    for (int group : {0, 1}) {
        arena.duel.SetTeamParam(group, {2, 3, 0});
        arena.duel.SetTeamPosition(group, 1, {3, 0, 0});
        arena.duel.SetBeginPosition(group, {0, 0, group == 0 ? -distance : distance});
        for (int i = 0; i < (group == 0 ? blue : red); ++i) Pools(arena.Join(i, group)).hp = 150;
    }
}

TEST_CASE("duel: generated duels end with exactly one result, that of the team left standing") {
    Arena arena(true);
    std::mt19937 random(3);
    for (int round = 0; round < 16; ++round) {
        CAPTURE(round);
        // Odd rounds use a radius of 0, the others one from 1 to 10.
        const int radius = round & 1 ? 0 : 1 + random() % 10;
        BeginDuel(arena, 2 + random() % 16, 1 + random() % 2, 1 + random() % 2);
        // A call before the start must neither begin the duel nor make the later one count twice,
        // which the counts below would show.
        if (round & 2) arena.duel.StartPK(radius, {}); // too early
        arena.battle.Start();
        arena.duel.StartPK(radius, {});
        // These rounds have a radius of 0 and no early call, and the fight is on at once, with no
        // approach.
        if (round % 4 == 1) CHECK(arena.battle.IsStartingAndActive());

        CHECK(arena.RunUntil([&] { return arena.battle.IsOvered(); }, 40));
        // Victory is seen from group 0, so it is reported exactly when that group still has
        // members.
        CHECK(arena.Count(Call::VictoryBattle) == !arena.battle.GetPlayers(0)->empty());
        // A few more frames would bring out a second result.
        arena.Run(5);
        CHECK(arena.Count(Call::ActiveBattle) == 1);
        CHECK(arena.Results() == 1);
    }
}

TEST_CASE("duel: it begins when both teams have arrived, and ends when one is dismissed") {
    Arena arena(true);
    BeginDuel(arena, 20, 1, 1);
    // The two sides now begin at -14 and 20, so their ways to the middle differ in length.
    arena.duel.SetBeginPosition(0, {0, 0, -14});
    arena.battle.Start();
    arena.duel.StartPK(6, {});

    REQUIRE(arena.RunUntil([&] { return arena.battle.IsStartingAndActive(); }, 10));
    CHECK(ZOf(*arena.battle.GetTeamIndexActor(0, 1)) == Approx(6.85).epsilon(0.02));
    CHECK(ZOf(*arena.duel.GetCurrentPlayer()) > -2);

    arena.duel.DestroyPlayers(1);
    arena.Run(1);
    // The dismissal of group 1 counts as its defeat, within a single frame.
    CHECK(arena.Count(Call::VictoryBattle) == 1);
}

TEST_CASE("duel: a team that is gone before the two meet has lost") {
    Arena arena(true);
    for (const bool isKilled : {true, false})
        for (uint8_t loser : {0, 1}) {
            CAPTURE(isKilled);
            CAPTURE(loser);
            // Both teams begin empty, and an empty team that has never had a member must not lose.
            BeginDuel(arena, 40, 0, 0);
            arena.battle.Start();
            arena.duel.StartPK(12, {});
            arena.Run(5);
            CHECK(arena.Results() == 0); // both are still to come

            Actor* members[] = {&arena.Join(0, 0), &arena.Join(0, 1)};
            // The teams begin 80 units apart, so they are still far from each other after these 20
            // frames.
            arena.Run(20);
            if (isKilled) members[loser]->SetKilled(true);
            else arena.duel.DestroyPlayers(loser);
            arena.Run(2);
            // Group 0 is the own side, so its loss is the defeat and that of group 1 the victory.
            CHECK(arena.Count(loser == 0 ? Call::DefeatedBattle : Call::VictoryBattle) == 1);
            CHECK(arena.Results() == 1);
        }
}

// ---- The battle's events

template<class Record> static Record& NewRecord() { return Keep(*Create<Record>()); }

// Lets the event system carry out one event for the given actor. The actor has to be set as the
// user data after Begin and before the event, since this is how the event learns whom it concerns.
static void Fire(Arena& arena, Actor& actor, BaseEventParameter& event) {
    AEventSystemTrigger& trigger = *arena.game.eventSystem();
    trigger.Begin();
    trigger.ATuserData(&actor);
    trigger.OnTriggerEvent(&event);
    trigger.End();
}

TEST_CASE("battle events: a timed swap is undone, unless one of the two has died") {
    Arena arena(true);
    BeginDuel(arena, 5, 1, 1);
    arena.Run(1);
    // Both teams are switched off so that nobody walks, as the places are compared exactly below.
    arena.battle.SetActiveTeam(false, 0);
    arena.battle.SetActiveTeam(false, 1);
    Actor &blue = *arena.battle.GetTeamIndexActor(0, 0), &red = *arena.battle.GetTeamIndexActor(0, 1);

    auto& swap = NewRecord<SwapTeamEventParameter>();
    swap.fSwapTime = 0.5f;
    Fire(arena, blue, swap); // it names no second actor
    CHECK(ZOf(blue) == -5);

    swap.nTeam2 = 1;
    Fire(arena, blue, swap);
    CHECK(ZOf(blue) == 5);
    // The same pair, the other way round and for 300 milliseconds. Blue stays swapped at 0.2
    // seconds and is back at 0.4, before the 0.5 seconds of the first swap are over.
    arena.battle.GetLogic<BattleSwapActorLogic>()->AddSwap(&red, &blue, 300);
    arena.Run(2, 0.1f);
    CHECK(ZOf(blue) == 5);
    arena.Run(2, 0.1f);
    CHECK(ZOf(blue) == -5);

    Fire(arena, blue, swap);
    red.SetKilled(true);
    arena.Run(6, 0.1f);
    // The time is up after 0.6 seconds, but with red dead, blue stays where the swap has put it.
    CHECK(ZOf(blue) == 5);
}

TEST_CASE("battle events: variables, move types and damage links") {
    Arena arena;
    arena.Restart();
    Actor &hero = arena.Dummy(0), &master = arena.Dummy(1, {0, 0, 5}), &guard = arena.Dummy(1, {2, 0, 5});
    Actor& distant = arena.Dummy(1, {30, 0, 5});
    arena.Run(2);

    auto& variable = NewRecord<VariableEventParameter>();
    variable.var0 = 3;
    variable.varType = VariableEventParameter::EVarType::LevelExternLv;
    Fire(arena, hero, variable);
    // The level is one more than the value: 3 gives 4.
    CHECK(arena.battle.GetLogic<BattleSvrData>()->GetChapterLevel() == 4);
    variable.varType = VariableEventParameter::EVarType::BattlePoint;
    Fire(arena, hero, variable);
    CHECK(arena.stats.GetScore() == 3);

    auto& move = NewRecord<MoveTypeEventParameter>();
    move.moveType = EMoveType::Fixed;
    Fire(arena, distant, move);
    distant.SetFinalPosition({40, 0, 5});
    move.fSpeedScale = 2;
    Fire(arena, distant, move);
    // The first event has fixed the place at 30. The second, fired when the monster was at 40,
    // changes the speed but not the place.
    CHECK(As<AMonster>(&distant)->GetMoveData().spawnPos.x == Approx(30));
    CHECK(As<AMonster>(&distant)->GetMoveData().fSpeedScale == 2);

    auto& link = NewRecord<DamageLinkEventParameter>();
    // Counted from master, guard is 2 units away and within the radius, while distant is 30 away
    // and stays out of it.
    link.searchRadius = link.keepDuration = 10;
    // The share is in ten-thousandths, so 2500 of a hit of 100 pass 25 on to guard.
    link.attenuation = 2500;
    SUBCASE("together they split a hit") { link.together = true; }
    SUBCASE("a target passes a share on") {}
    // A link that splits hits is cast by master itself. Otherwise hero casts it on master, its
    // locked target.
    Actor& caster = link.together ? master : hero;
    caster.AddLockTarget(link.together ? &hero : &master, true);
    Fire(arena, caster, link);
    arena.Hit(&hero, master, Arena::Fixed(100));
    // Together, master and guard take 50 each. Otherwise master takes the full 100, and guard's 25
    // come on top.
    CHECK(Pools(master).hp == (link.together ? 950 : 900));
    CHECK(Pools(guard).hp == (link.together ? 950 : 975));
    CHECK(Pools(distant).hp == 1000);

    // A heal is not shared.
    const int before = Pools(guard).hp;
    arena.Hit(&hero, master, Arena::Fixed(40, EDamageType::Cure));
    // Master gets all 40: 950 + 40 = 990, or 900 + 40 = 940.
    CHECK(Pools(master).hp == (link.together ? 990 : 940));
    CHECK(Pools(guard).hp == before);
}

TEST_CASE("team: in a duel, players made from a row all take the first slot, and the last one stays") {
    Arena arena(true);
    const ActorRow* knight = &arena.game.tables.actors.at(Arena::Knight);
    // The third argument is the number of players, and a count of 0 is refused.
    CHECK_FALSE(arena.duel.AddPlayer(1, knight, 0, 0));
    CHECK(arena.duel.AddPlayer(1, knight, 3, 0));
    arena.Run(2);

    REQUIRE(arena.duel.GetTeamIndexActor(0, 1));
    CHECK(arena.duel.GetTeamIndexActor(0, 1)->GetAttackGroup() == 1);
    // Had the three spread over the slots, the second one would be taken here.
    CHECK_FALSE(arena.duel.GetTeamIndexActor(1, 1));
    CHECK_FALSE(arena.duel.GetTeamIndexActor(0, 0));
}
