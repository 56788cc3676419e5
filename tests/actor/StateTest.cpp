/*
 * Drives actors through a small arena and checks which action states start, run, are refused or
 * end. The tests set up states and an actor, start states by name, type or tag, let Run advance
 * the frames, and then read the state slots or the spy agent. The agent's begun string lists
 * states in the order in which they began, so it also shows an unwanted restart. Its callbacks let
 * a test interfere in the middle of a transition; one that is set before a start also sees that
 * start.
 */
#include "actor/APreviewActor.h"
#include "actor/Arena.h"
#include "skill/buff/BufferState.h"

using namespace morvane;

namespace {

// Creates an APreviewActor whatever actor type is asked for, so that a request for a Player yields
// a preview.
class Showroom : public ArenaFramework {
    TYPE(Showroom, ArenaFramework)
public:
    AWorldNode* ExcudeWorldNodeMalloc(EActorType) override { return Create<APreviewActor>(); }
};
REGISTER(Showroom)

int CountRunning(const Actor& actor) {
    // Walks the whole id map and adds each IsRunning as 0 or 1. A state counts even if it holds
    // neither the current nor the override slot, which is how a long dummy becomes visible.
    int count = 0;
    for (const auto& [id, state] : actor.GetActionStateGraph()->GetActionStateIDMap()) count += state->IsRunning();
    return count;
}

}

TEST_CASE("actor: states take their slots, and the current one restarts only by force") {
    Arena arena;
    arena.State("swing", Type::AttackGround, 0.5f).blend_offset_time = 0.25f;
    arena.State("wave", Type::Show, 0.2f).bOverride = true;
    SpyActor& hero = arena.Spawn();

    // The second plain start is refused because the swing is already current. The last argument,
    // true, forces the restart, which then shows the swing's blend offset of 0.25.
    CHECK(hero.StartActionByName("swing"));
    CHECK(hero.GetCurrentActionState()->GetAnimationBlend() == 0.2f);
    CHECK(!hero.StartActionByName("swing"));
    CHECK(hero.StartActionByName("swing", 0, 1, true));
    CHECK(hero.GetCurrentActionState()->GetAnimationTransOffset() == 0.25f);
    CHECK(!hero.StartActionByName("unknown"));

    // The wave is an override state, so it runs beside the swing instead of replacing it: two
    // states run, the current type stays AttackGround, and the override counts as the running one.
    CHECK(hero.StartActionByType(Type::Show));
    CHECK(hero.GetCurrentActionStateType() == Type::AttackGround);
    CHECK(hero.GetCurrentRuningActionState() == hero.GetCurrentOverrideActionState());
    CHECK(CountRunning(hero) == 2);

    // A frame lasts about 1/30 s. After 7 frames, 0.23 s, the wave of 0.2 s is over; after 16
    // frames, 0.53 s, so is the swing of 0.5 s, and idle follows.
    arena.Run(7);
    CHECK(!hero.GetCurrentOverrideActionState());
    arena.Run(9);
    CHECK(hero.Spy().begun == "swing swing wave idle");
}

TEST_CASE("actor: a run of three parts that is started in every frame goes on in its loop") {
    Arena arena;
    ActionStateCore& run = arena.data->stance_desc[0].stance_action_state_core[1];
    run.animations.resize(3);
    for (AnimationSeq& part : run.animations) part.duration = 0.5f;
    run.duration = 1.5f;
    run.seqType = EAnimSeqType::Sequence;
    SpyActor& hero = arena.Spawn();

    // The parts cover 0 to 0.5, 0.5 to 1 and 1 to 1.5 s. After about 2 s the run must still be in
    // the middle part, index 1. A delta above 0.95 shows that its clock got nearly through that
    // part; a restart in every frame would hold the clock near zero.
    FFloat latest;
    for (int frame = 0; frame < 60; ++frame) {
        hero.StartActionByType(Type::Run);
        arena.Run(1);
        latest = FMath::Max(latest, hero.GetCurrentActionState()->GetDelta());
    }
    CHECK(hero.GetCurrentActionState()->GetIndex() == 1);
    CHECK(latest > 0.95f);
}

TEST_CASE("actor: a preview actor lives in the world without a graph or a model") {
    Arena arena(Showroom::type);
    const Ref<APreviewActor> shown = arena.battle.world()->CreateNode<APreviewActor>(EActorType::Player, &arena.row);
    REQUIRE(shown);
    shown->EnableLogic(true);
    arena.Run(5);
    CHECK(shown->IsFrontRow());

    // The node may outlive this call by a frame or two, but then the world must have no root left.
    shown->SetDestroy();
    arena.Run(2);
    CHECK(!arena.battle.world()->GetRootNode());
}

TEST_CASE("actor: a short dummy fires at once, and a long one runs beside the slots, once at a time") {
    Arena arena;
    // The two durations lie on either side of the limit: 0.1 s still counts as short, 0.11 s as
    // long.
    for (auto [name, duration] : {std::pair("short", 0.1f), std::pair("long", 0.11f)}) {
        ActionStateCore& core = arena.State(name, Type::LogicGroup, duration);
        core.bDummy = true;
        core.action_property_data.emplace_back().physic = {.bUseHorSpeed = true, .fHorSpeed = 2};
        core.action_property_data[0].fTriggerTime = 0.05f;
    }
    SpyActor& hero = arena.Spawn();

    // The start returns false although the dummy has acted: its speed is there at once, without
    // waiting for the trigger time of 0.05 s, and only idle is running.
    CHECK(!hero.StartActionByName("short"));
    CHECK(hero.GetSpeed().x == 2);
    CHECK(CountRunning(hero) == 1);

    // Clears the short dummy's speed, so that a later 2 can only come from the long one.
    hero.ResetMomentum(false);
    hero.StartActionByName("long");
    hero.StartActionByName("long");
    CHECK(hero.GetSpeed().x == 0);
    CHECK(CountRunning(hero) == 2);
    // Two frames, 0.07 s, pass the trigger time of 0.05 s; four, 0.13 s, pass the whole duration
    // of 0.11 s. The current slot was never left, so begun has no idle, and the second start has
    // added no second "long".
    arena.Run(2);
    CHECK(hero.GetSpeed().x == 2);
    arena.Run(2);
    CHECK(CountRunning(hero) == 1);
    CHECK(hero.Spy().begun == "short long");
}

TEST_CASE("actor: a hit-stop holds the actor and its other states for its duration, and then ends") {
    Arena arena;
    arena.State("wave", Type::Show, 5).bOverride = true;
    SpyActor& hero = arena.Spawn();
    hero.StartActionByType(Type::Show);
    // The speed is set before the stop, so an actor that was not held would visibly drift. It must
    // also survive the stop, since the first free frame has to move the actor again.
    hero.SetSpeedXZ(3, 0);
    hero.GetCurrentActionState()->Stuck(0.3f, 0);
    CHECK(hero.GetTimeSpeed() == 0);
    CHECK(!hero.CanDoGroundAction());

    // 0.3 s is 10 frames. The override state is not the one that was stuck, yet its clock must
    // still stand at 0.
    CHECK(arena.RunUntil([&] { return !hero.IsStuck(); }) == 10);
    CHECK(hero.GetPosition() == FVector3::zero);
    CHECK(hero.GetCurrentOverrideActionState()->GetDelta() == 0);

    arena.Run(1);
    CHECK(hero.GetPosition().x > 0);
}

TEST_CASE("actor: what a callback starts or stops during a start wins over that start") {
    for (bool isFromBegin : {true, false}) {
        CAPTURE(isFromBegin);
        Arena arena;
        arena.State("swing", Type::AttackGround, 5);
        arena.State("dizzy", Type::Dizzy, 5);
        SpyActor& hero = arena.Spawn();
        // With onBegin the callback first fires as the swing begins; with onEnd, as the state that
        // the swing replaces ends. In both cases the outer start is still in progress and must not
        // put the swing back afterwards.
        auto& callback = isFromBegin ? hero.Spy().onBegin : hero.Spy().onEnd;

        callback = [&](ActionState&) { hero.StartActionByType(Type::Dizzy); };
        hero.StartActionByName("swing");
        CHECK(hero.GetCurrentActionStateType() == Type::Dizzy);
        CHECK(CountRunning(hero) == 1);

        // The graph has no Dead state that could take the slot.
        callback = [&](ActionState&) { hero.SetKilled(true); };
        hero.StartActionByName("swing");
        CHECK(CountRunning(hero) == 0);
    }
}

TEST_CASE("actor: a callback may clear the world, or replace the graph or the agent") {
    // Each entry takes away or resets something that the calling code may still be using when the
    // callback returns: the world, the graph, the agent or the flags.
    std::vector<std::function<void(Arena&, Actor&)>> disasters{
        [](Arena& arena, Actor&) { arena.battle.world()->ClearWorld(); },
        [](Arena& arena, Actor& hero) {
            hero.SetActionStateGraph(ActionStateManager::getInstance().CreateActionStateGraph("Hero", &arena.battle));
        },
        [](Arena&, Actor& hero) { hero.SetActionStateGraph(nullptr); },
        [](Arena&, Actor& hero) { hero.SetActorAgent(Create<SpyAgent>()); },
        [](Arena&, Actor& hero) { hero.ResetFlag(); },
    };
    Arena arena;
    arena.State("swing", Type::AttackGround, 0.1f);
    arena.State("dead", Type::Dead, 0.1f);

    // Every disaster meets every moment, 5 times 6 runs in one arena. The world is cleared after
    // each run, so the next actor starts alone.
    for (auto& disaster : disasters) {
        for (int moment = 0; moment < 6; ++moment) {
            SpyActor& hero = arena.Spawn();
            SpyAgent& spy = hero.Spy();
            int calls = 0;
            auto strike = [&](auto&&...) {
                ++calls;
                disaster(arena, hero);
            };

            // In a start, in the frame's successor choice, at a state's natural end, on landing, and in death.
            if (moment == 2 || moment == 3) hero.StartActionByName("swing");
            // For moments 2 and 3 the swing has begun before the hook is set, so the hook does not
            // see that start. It fires 0.1 s later, on the begin of the successor or on the
            // swing's own end.
            if (moment == 0 || moment == 2 || moment == 5) spy.onBegin = strike;
            if (moment == 1 || moment == 3) spy.onEnd = strike;
            if (moment == 4) spy.onLand = strike;
            if (moment < 2) hero.StartActionByName("swing");
            // Thrown up at 6 under a gravity of 9.8, the actor is back after about 1.2 s, or 37
            // frames, within the 45 that follow.
            if (moment == 4) hero.SetSpeedY(6);
            if (moment == 5) hero.Sheet().DoHpDrop(1000);

            arena.Run(45);
            // Zero would mean that the moment never came, and more than one that the actor went on
            // calling the hook after the disaster.
            CHECK(calls == 1);
            arena.battle.world()->ClearWorld();
        }
    }
}

TEST_CASE("actor: states wait for the model, and without a waiting one it enters") {
    Arena arena;
    arena.State("enter", Type::Enter, 0.2f);
    arena.row.model = Arena::Model;
    auto *entering = As<SpyActor>(arena.battle.Spawn(arena.row, {})),
         *runner = As<SpyActor>(arena.battle.Spawn(arena.row, {}));

    // Only the address matters: the param must come through the wait unchanged.
    const std::unique_ptr<BufferState> cause{Create<BufferState>()};
    // The start returns false, but the request is kept: Run is already the current type while
    // nothing runs yet.
    CHECK(!runner->StartActionByTag(Type::Run, 0, 0, 1, false, cause.get()));
    CHECK(runner->GetCurrentActionStateType() == Type::Run);
    CHECK(CountRunning(*runner) == 0);

    arena.Run(30);
    CHECK(runner->GetCurrentActionState()->GetStateParam() == cause.get());
    CHECK(entering->Spy().begun == "enter idle");
    CHECK(runner->Spy().begun == "run");
    CHECK(arena.log.Text().find("warning") == std::string::npos);
}

TEST_CASE("actor: a stance restarts the current state, and an ended state may reverse the facing once") {
    Arena arena;
    arena.State("about", Type::TurnLeft, 0.1f).revert_direction = true;
    arena.data->stance_desc.push_back(
        {.stance_name = "armed", .inherit_stance = "default", .stance_action_state_core = {}});
    arena.State("guard", Type::Idle, 1, 0);
    SpyActor& hero = arena.Spawn();

    // Guard is the armed stance's idle state. The first switch begins it, the repeated one begins
    // nothing, and the way back begins the default idle.
    hero.SwitchStand("armed");
    hero.SwitchStand("armed");
    hero.SwitchDefaultStance();
    CHECK(hero.Spy().begun == "guard idle");

    // The actor faces +z at first. A second reversal would turn it back there, so finding -z after
    // both rounds shows that only the first one turned it.
    for (int time = 0; time < 2; ++time) {
        hero.StartActionByType(Type::TurnLeft);
        arena.Run(10);
        CHECK(Gap(hero.GetDirection(), Vector3(0, 0, -1)) < 0.01);
    }
}

TEST_CASE("actor: the running state decides which kinds of action may start") {
    struct Case {
        Type type;
        const char* open; // ground, attack, power attack, slide, jump (in the air), buff state, left-right
    };
    // A letter means that the action may start, a dash that it may not. Idle, "GAPSJB-", allows
    // everything but left-right; HurtGroup allows nothing, not even a buff state.
    const Case cases[] = {{Type::Idle, "GAPSJB-"}, {Type::Run, "GAPSJBL"}, {Type::WalkRight, "-APSJB-"},
        {Type::Enter, "-----B-"}, {Type::Show, "-----B-"}, {Type::JumpEndLeft, "-A-SJBL"},
        {Type::JumpTopLeft, "-A-SJB-"}, {Type::TransferEnd, "-A---BL"}, {Type::AttackGround, "-----B-"},
        {Type::Lying, "-A--JBL"}, {Type::LyingEnd, "-A-SJBL"}, {Type::AirLying, "-A---B-"},
        {Type::AirLyingEnd, "-A-SJBL"}, {Type::HurtGroup, "-------"}};

    Arena arena;
    // The arena already has Idle and Run, so only the types after Run are added.
    for (const Case& c : cases)
        if (c.type > Type::Run)
            arena.State(std::to_string(static_cast<int>(c.type)), c.type, 1).animations.emplace_back();
    SpyActor& hero = arena.Spawn();

    for (const Case& c : cases) {
        CAPTURE(c.type);
        hero.SetGroundType(EActorGroundType::Ground);
        hero.StartActionByType(c.type);
        // A jump is refused on the ground in every case, and a ground action in the air. So the
        // ground answer is taken first, and the J column is read after the switch to Air.
        CHECK(!hero.CanDoJumpAction());
        bool ground = hero.CanDoGroundAction();
        hero.SetGroundType(EActorGroundType::Air);
        CHECK(!hero.CanDoGroundAction());

        std::string open = "GAPSJBL";
        for (int i = 0;
             bool isOpen : {ground, hero.CanDoAttackAction(false, false), hero.CanDoAttackAction(true, false),
                 hero.CanDoSlide(false), hero.CanDoJumpAction(), hero.CanDoBuffStateAction(), hero.CanDoLeftRight()}) {
            if (!isOpen) open[i] = '-';
            ++i;
        }
        CHECK(open == c.open);
    }
}

TEST_CASE("actor: cancel windows, priorities, shields and hard bodies decide what may start") {
    Arena arena;
    ActionStateCore& swing = arena.State("swing", Type::AttackGround, 1);
    swing.cancle_begin = 0.5f;
    swing.cancle_end = 0.9f;
    swing.invisible_end = 0.3f;
    arena.State("finish", Type::AttackGround, 1, 1, 2).cancle_priority = 5;
    arena.State("dive", Type::AttackAir, 1);
    arena.State("hurt", Type::HurtGroup, 1);
    SpyActor& hero = arena.Spawn();
    ActionState *finish = hero.FindActionState(Type::AttackGround, 2), *dive = hero.FindActionState(Type::AttackAir, 0);

    hero.StartActionByName("swing");
    // 3 frames, 0.1 s, are before the end of invisibility at 0.3 s and before the cancel window.
    // 18 frames, 0.6 s, lie inside the window from 0.5 to 0.9 s. There the finish may start, but
    // the dive also needs the actor in the air.
    arena.Run(3);
    CHECK(!hero.IsVisible());
    CHECK(!hero.CanDoAttackAction(finish));
    arena.Run(15);
    CHECK(hero.IsVisible());
    CHECK(hero.CanDoAttackAction(finish));
    CHECK(!hero.CanDoAttackAction(dive));
    hero.SetGroundType(EActorGroundType::Air);
    CHECK(hero.CanDoAttackAction(dive));

    // The drop of 1 uses up the shield of 1, so the second refusal is due to the hard body alone.
    hero.Sheet().AppendShieldExtern(1);
    CHECK(!hero.StartActionByType(Type::HurtGroup));
    hero.Sheet().DoHpDrop(1);
    hero.Spy().effects = EffectMask(EBuffEffectBit::HardBody);
    CHECK(!hero.StartActionByType(Type::HurtGroup));
    hero.Spy().effects = 0;
    CHECK(hero.StartActionByType(Type::HurtGroup));
    CHECK(hero.IsOnHit());
}
