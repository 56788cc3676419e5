/*
 * Checks which state follows when one ends, when the actor lands or dies, and when it finds no
 * ground below it. The tests complete a small graph of states in an Arena before they spawn the
 * actor, provoke it, let frames pass and compare Spy().begun, the names of the begun states in
 * order, with the expected chain. Some links are entered with Succeed; the others, such as the one
 * from falling to landing, must come from the actor itself. Where only the later part of a chain
 * matters, begun is cleared first.
 */
#include "actor/Arena.h"

#include <set>

using namespace morvane;
using enum ESucceedActionState;

namespace {

// The lie state loops, so the actor's lying time has to end it. The 5 seconds of blown are meant
// to outlast the fall, so that the landing ends it and not its own time.
void AddLyingStates(Arena& arena) {
    arena.State("tumble", Type::LyingStart, 0.2f);
    arena.State("lie", Type::Lying, 1, 0);
    arena.State("rise", Type::LyingEnd, 0.2f);
    arena.State("blown", Type::AirLyingStart, 5);
}

// Only the ends of left and top have a link here. The steps from fly to top and from fall to land
// depend on the actor's movement, and are not entered.
void AddJumpStates(Arena& arena) {
    arena.State("left", Type::JumpStartLeft, 0.1f);
    arena.State("fly", Type::JumpStartLoopLeft, 1, 0);
    arena.State("top", Type::JumpTopLeft, 0.1f);
    arena.State("fall", Type::JumpEndLoopLeft, 1, 0);
    arena.State("land", Type::JumpEndLeft, 0.1f);
    arena.State("right", Type::JumpStartRight, 5);
    arena.Succeed(Type::JumpStartLeft, OnEnd, {Arena::Key(Type::JumpStartLoopLeft)});
    arena.Succeed(Type::JumpTopLeft, OnEnd, {Arena::Key(Type::JumpEndLoopLeft)});
}

}

TEST_CASE("successors: a lying time leads through falling, lying and getting up") {
    // With steps of 0.1 s the time reaches exactly 0.
    for (float step : {1 / 30.0f, 0.1f}) {
        CAPTURE(step);
        Arena arena;
        AddLyingStates(arena);
        SpyActor& hero = arena.Spawn();
        hero.SetLyingDuration(1);
        hero.SetSpeedY(12);

        // Eight steps make 0.27 s or 0.8 s. Both are below the lying time of 1 s, so the actor
        // must still lie, and the upward speed must not have lifted it.
        arena.Run(8, step);
        CHECK(hero.GetGroundType() == EActorGroundType::Lying);
        CHECK(hero.GetPosition().y == 0);
        // At 1/30 s all 48 steps make 1.6 s, enough for 0.2 s of tumble, 1 s of lying and 0.2 s of
        // rising.
        arena.Run(40, step);
        CHECK(hero.Spy().begun == "tumble lie rise idle");
        CHECK(hero.GetGroundType() == EActorGroundType::Ground);
    }
}

TEST_CASE("successors: an actor that dies while it lies does not get up") {
    Arena arena;
    AddLyingStates(arena);
    arena.State("die", Type::Dead, 2);
    SpyActor& hero = arena.Spawn();
    hero.SetLyingDuration(1);
    // Few enough frames that death comes during the tumble, before lie has begun.
    arena.Run(3);

    hero.SetKilled(true);
    arena.Run(50);
    CHECK(hero.Spy().begun == "tumble die");

    // The rest of the lying time must not count after the revival: the actor goes to idle without
    // lie or rise.
    hero.SetKilled(false);
    arena.Run(20);
    CHECK(hero.Spy().begun == "tumble die idle");
    CHECK(hero.GetGroundType() == EActorGroundType::Ground);
}

TEST_CASE("successors: in the air the lying time waits for the landing") {
    Arena arena;
    AddLyingStates(arena);
    arena.Succeed(Type::AirLyingStart, OnLanding, {Arena::Key(Type::Lying)});
    SpyActor& hero = arena.Spawn({0, 6, 0});
    hero.SetLyingDuration(0.5f);

    arena.RunUntil([&] { return hero.Spy().landings > 0; });
    // An exact comparison, as not even the frame of the landing may take from the time.
    CHECK(hero.GetLyingDuration() == 0.5f);
    arena.Run(40);
    CHECK(hero.Spy().begun == "blown lie rise idle");
}

TEST_CASE("successors: a jump of any height plays its chain once, and lands on its way down") {
    for (int speed : {3, 4, 5, 6, 8, 10, 12, 15}) {
        CAPTURE(speed);
        Arena arena;
        AddJumpStates(arena);
        SpyActor& hero = arena.Spawn();
        hero.SetGroundType(EActorGroundType::Air);
        hero.SetSpeedY(speed);
        hero.StartActionByType(Type::JumpStartLeft);

        // The loop runs one frame after each check, for as long as the actor rises. A low jump is
        // still close to the ground then, and must not count as landed.
        for (; hero.GetSpeed().y > 0; arena.Run(1)) REQUIRE(hero.GetGroundType() == EActorGroundType::Air);
        arena.Run(100);
        CHECK(hero.Spy().begun == "left fly top fall land idle");
        CHECK(hero.Spy().landings == 1);
    }
}

TEST_CASE("successors: a launched actor lands, and one that was launched while it lay gets up") {
    for (float speed : {0.2f, 3.0f, 4.0f, 8.0f, 14.0f})
        for (bool isLying : {false, true}) {
            CAPTURE(speed);
            CAPTURE(isLying);
            Arena arena;
            AddLyingStates(arena);
            // Loops, so only the landing can end the flight.
            arena.State("flight", Type::Fly01Hurt, 0.5f, 0);
            arena.Succeed(Type::Fly01Hurt, OnLanding, {Arena::Key(Type::LyingStart)});
            SpyActor& hero = arena.Spawn();
            if (isLying) hero.SetLyingDuration(1);
            arena.Run(10);

            hero.Spy().begun.clear();
            hero.SetGroundType(EActorGroundType::Air);
            hero.StartActionByType(Type::Fly01Hurt, 0, 1, true);
            ActionStatePropertyData launch;
            launch.physic = {.bUseVerSpeed = true, .fVerSpeed = speed};
            hero.ApplyActionStateProperty(launch, nullptr);
            arena.Run(150);
            // The actor that lay has some of its second left, so it lies on after the tumble and
            // then rises. The other has no lying time, and goes from the tumble to idle.
            CHECK(hero.Spy().begun == (isLying ? "flight tumble lie rise idle" : "flight tumble idle"));
            CHECK(hero.GetGroundType() == EActorGroundType::Ground);
            CHECK(hero.GetLyingDuration() == 0);
        }
}

TEST_CASE("successors: an actor that dies on its way up plays no more of its jump") {
    Arena arena;
    AddJumpStates(arena);
    // Long enough to be the current state still at the end, so a jump state that began at the top
    // or on landing would show in its place.
    arena.State("die", Type::Dead, 5);
    SpyActor& hero = arena.Spawn();
    hero.SetSpeedY(12);
    arena.Run(10);

    hero.SetKilled(true);
    arena.Run(90);
    CHECK(hero.GetPosition().y == 0);
    CHECK(hero.GetCurrentActionStateType() == Type::Dead);
}

TEST_CASE("successors: an actor that finds itself above the ground jumps by itself") {
    struct Case {
        Type state;
        float duration, height;
        bool isAirborne;
        std::string begun;
    };
    // The rows place the limit for being airborne between 0.9 and 1.2. At 3 a walk gives way to a
    // jump at once, while an attack or a transfer plays on. At 1.2 a TransferEnd of 5 s stays, but
    // one of 0.01 s has ended within the frame, and the jump follows.
    for (const Case& c : {Case{Type::Walk, 5, 0.9f, false, ""}, Case{Type::Walk, 5, 1.2f, true, ""},
             Case{Type::Walk, 5, 3, true, "left"}, Case{Type::JumpEndRight, 5, 3, true, "right"},
             Case{Type::Transfering, 5, 3, true, ""}, Case{Type::TransferEnd, 5, 1.2f, true, ""},
             Case{Type::TransferEnd, 0.01f, 1.2f, true, "right"}, Case{Type::AttackGround, 5, 3, true, ""}}) {
        CAPTURE(c.state);
        CAPTURE(c.height);
        Arena arena;
        AddJumpStates(arena);
        arena.State("before", c.state, c.duration);
        SpyActor& hero = arena.Spawn();
        hero.StartActionByName("before");
        hero.Spy().begun.clear();
        hero.SetFinalPosition({0, c.height, 0});

        arena.Run(1);
        CHECK(hero.Spy().begun == c.begun);
        CHECK((hero.GetGroundType() == EActorGroundType::Air) == c.isAirborne);

        // A fall from high enough has no top.
        arena.Run(60);
        if (c.height > 1.5f) CHECK(hero.Spy().begun.find("top") == std::string::npos);
        // The bool counts as 1 or 0: one landing for an actor that was airborne, none for one that
        // was not.
        CHECK(hero.Spy().landings == c.isAirborne);
    }
}

TEST_CASE("successors: a crouching actor gets none, and an ended state may switch the stance") {
    Arena arena;
    arena.State("duck", Type::ClampStart, 0.1f).switch_stance = "armed";
    arena.data->stance_desc.push_back(
        {.stance_name = "armed", .inherit_stance = "default", .stance_action_state_core = {}});
    // Added after the armed stance; that guard begins below, and not idle, shows that the stance
    // has switched.
    arena.State("guard", Type::Idle, 1, 0);
    SpyActor& hero = arena.Spawn();
    hero.SetGroundType(EActorGroundType::Crouch);
    hero.StartActionByName("duck");
    CHECK(!hero.CanDoCrouchAction());

    arena.Run(10);
    CHECK(hero.Spy().begun == "duck");
    CHECK(hero.CanDoCrouchAction());

    // Back on the ground, the ended state gets its successor within a single frame.
    hero.SetGroundType(EActorGroundType::Ground);
    arena.Run(1);
    CHECK(hero.Spy().begun == "duck guard");
}

TEST_CASE("successors: a relay plays each of its states once, in an order drawn from the battle's seed") {
    Arena arena;
    arena.State("open", Type::Show, 0.1f);
    // The three states share a type, so their tags tell them apart in the relay.
    for (uint16_t tag : {1, 2, 3}) arena.State(std::to_string(tag), Type::AttackGround, 0.1f, 1, tag);
    arena.Succeed(Type::Show, OnRelay,
        {Arena::Key(Type::AttackGround, 1), Arena::Key(Type::AttackGround, 2), Arena::Key(Type::AttackGround, 3)});
    SpyActor& hero = arena.Spawn();

    // Starts the battle anew with the seed and returns the states begun after open, which is
    // cleared from the record. The actor stays the same, so nothing from an earlier play may
    // affect the order.
    auto play = [&](uint32_t seed) {
        arena.battle.BeginBattle(seed);
        hero.StartActionByName("open");
        hero.Spy().begun.clear();
        arena.Run(25);
        return hero.Spy().begun;
    };
    std::set<std::string> orders;
    for (uint32_t seed = 1; seed <= 30; ++seed) {
        std::string order = play(seed);
        CAPTURE(order);
        // Compares single characters, so any order of the digits passes, such as 3 1 2, but a lost
        // or repeated state does not.
        CHECK(std::ranges::is_permutation(order, std::string("1 2 3 idle")));
        CHECK(play(seed) == order);
        orders.insert(order);
    }
    // Six orders are possible; 30 seeds must give at least three of them.
    CHECK(orders.size() > 2);
}
