/*
 * Plays grabs out between actors in a Ring and checks who holds whom, where the held actor hangs
 * and which state each side ends in. Wrestle builds the states for both sides, and its grip is
 * changed by the tests that need another slot, offset or hold state. The link between two actors
 * is there as soon as the grab call returns, while the held actor's state and position follow when
 * frames run. The last two tests call DoGrabActor directly to put the links under random and
 * reused actors.
 */
#include "actionevent/MoveEvents.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "render/terrain/TerrainManager.h"
#include "Ring.h"
#include "skill/buff/BuffUtil.h"

#include <random>

using namespace morvane;

namespace {

// The model's hand is at (0.5, 1, 0), turned to +x, and its slot's offset moves the grip 3 further that way.
struct Wrestle : Ring {
    // The box reaches 20 to each side, so where the actors are joined never decides whether the
    // grip touches them.
    StateFrame& grip = Frame({EVolumeType::GrabAttack}, {-20, 0, -20}, {20, 5, 20});

    Wrestle() {
        grip.grab_slot = "hand";
        grip.target_grab_slot = "Root";
        // This picks the held actor's state by type, here "held".
        grip.grab_hold_action = Type::GrabBreak;
        Use(State("reach", Type::AttackGround, 10), grip.id);
        State("held", Type::GrabBreak, 10);
        State("hurt", Type::GrabHurt, 0.2f);
        State("dead", Type::Dead, 0.2f);

        ActionStateCore& hold = State("hold", Type::Grabing, 10);
        // The layers differ so that the second squeeze counts as a new hit on the same target.
        for (uint8_t layer : {0, 1}) {
            StateFrame& squeeze = Frame({EVolumeType::AttackGrabingTarget}, {}, {});
            squeeze.attack_layer_id = layer;
            Use(hold, squeeze.id, layer, 0.5f);
        }
    }

    // Waits for the model, since the slots are found on it. The row keeps the model afterwards, so
    // a later plain Join gets it too, but without the wait.
    SpyActor& JoinWithModel(const FVector3& position, uint8_t group) {
        row.model = Model;
        SpyActor& actor = Join(position, group);
        RunUntil([&] { return actor.IsObjected(); });
        Run(2);
        return actor;
    }
    void Grab(Actor& holder) {
        Play(holder, "reach");
        holder.CheckGrabActor(crowd, hits);
    }
};

std::string MainStateOf(const Actor& actor) { return actor.GetCurrentActionState()->GetCore()->name; }

}

TEST_CASE("grab: it takes the first free enemy, hits it once for each layer, and lets go without a throw state") {
    Wrestle ring;
    Actor &ogre = ring.Join({}, 0), &other = ring.Join({1, 0, 0}, 0);
    // The ally at 1 and this invincible enemy at 2 are both passed over, which leaves the one at 3
    // as the first choice.
    ring.Join({2, 0, 0}, 1).SetInvincibleByDuration(99, true);
    Actor &first = ring.Join({3, 0, 0}, 1), &second = ring.Join({4, 0, 0}, 1);

    ring.Grab(ogre);
    CHECK(ring.hits.Count() == 1);
    CHECK(ogre.GetGrabingActor() == &first);
    CHECK(MainStateOf(ogre) == "hold");
    CHECK_FALSE(BuffUtil::CanDoMove(&first));
    ring.Grab(other);
    CHECK(other.GetGrabingActor() == &second);

    // Each check fills the hits anew, so the sum counts a squeeze once, and 60 frames take in both
    // layers.
    size_t squeezes = 0;
    for (int frame = 0; frame < 60; ++frame) {
        ring.Run(1);
        ogre.CheckOnHitGrabingActor(ring.hits);
        squeezes += ring.hits.Count();
    }
    CHECK(squeezes == 2);

    // This graph has no GrabThrow state to play, so the call itself must undo the link on both
    // sides.
    ogre.GrabThrow();
    CHECK_FALSE(ogre.IsGrabing());
    CHECK_FALSE(first.IsGrabbed());
}

TEST_CASE("grab: the held actor hangs at the holder's slot") {
    Wrestle ring;
    ring.grip.grab_offset = {0, 4, 0};
    // The holder's x of 10, the hand's 0.5 and the slot's 3 make 13.5. The hand's height of 1 and
    // the grip's 4 make 5.
    Vector3 expected{13.5f, 5, 10};
    bool isControlled = false;

    SUBCASE("by its feet") {}
    SUBCASE("under physics control") { isControlled = true; }
    SUBCASE("at the root if the slot is unknown") {
        ring.grip.grab_slot = "tail";
        // Without a slot, the offset of 4 counts from the holder's own position.
        expected = {10, 4, 10};
    }
    SUBCASE("by its own slot of that name") {
        ring.grip.target_grab_slot.clear();
        // Its own grip lies 3.5 out and 1 + 1 = 2 up from its feet. In the hand's rotation the 3.5
        // points along -z, so the feet end up 2 below the holder's slot and 3.5 towards +z.
        ring.grip.target_grab_offset = {0, 1, 0};
        expected += Vector3{0, -2, 3.5f}; // it takes the hand's rotation, so its own hand points along -z
    }

    Actor &ogre = ring.JoinWithModel({10, 0, 10}, 0), &knight = ring.JoinWithModel({15, 0, 12}, 1);
    knight.SetPhysicCtl(isControlled);
    ring.Grab(ogre);
    ring.Run(5);
    CHECK(Gap(knight.GetPosition(), expected) < 0.01);

    ogre.SetFinalPosition({20, 0, 10});
    ring.Run(2);
    CHECK(Gap(knight.GetPosition(), expected + Vector3{10, 0, 0}) < 0.01);
}

TEST_CASE("grab: nothing happens to a held actor during a pause") {
    Wrestle ring;
    Actor &ogre = ring.Join({}, 0), &knight = ring.Join({3, 0, 0}, 1);
    ring.Grab(ogre);
    // The link is already made. Only the held actor's switch to its hold state is left, and that
    // waits for a frame the pause holds back.
    ring.battle.Pause();
    ring.Run(5);
    CHECK(MainStateOf(knight) == "idle");
    ring.battle.Resume();
    ring.Run(1);
    CHECK(MainStateOf(knight) == "held");
}

TEST_CASE("grab: a holder that is hurt lets go") {
    Wrestle ring;
    // States have to be added before the first Join, which sorts the graph's data.
    ring.State("stagger", Type::HurtGroup, 0.2f);
    Actor &ogre = ring.Join({}, 0), &knight = ring.Join({3, 0, 0}, 1);
    ring.Grab(ogre);
    ring.Run(5);
    REQUIRE(knight.IsGrabbed());
    ring.Play(ogre, "stagger");
    ring.Run(1);
    CHECK_FALSE(knight.IsGrabbed());
}

TEST_CASE("grab: the held actor approaches the slot, and returns to its hold state after a hurt state") {
    Wrestle ring;
    ring.grip.grab_lerp_time = 6;
    Actor &ogre = ring.JoinWithModel({}, 0), &knight = ring.JoinWithModel({3.5f, 0, 10}, 1);
    ring.Grab(ogre);

    ring.Run(3);
    // Each frame closes 6 * Step of the distance that is left. At 30 frames a second that is a
    // fifth, so three frames leave 10 * 0.8 * 0.8 * 0.8 = 5.12. The x is at the slot's 3.5 from
    // the start, so z shows the approach.
    CHECK(knight.GetPosition().z.ToFloat() == doctest::Approx(10 * std::pow(1 - 6 * Arena::Step, 3)).epsilon(0.01));
    CHECK(MainStateOf(knight) == "held");

    ring.Play(knight, "hurt");
    CHECK(MainStateOf(knight) == "hurt");
    ring.Run(10);
    CHECK(MainStateOf(knight) == "held");
    CHECK(Gap(knight.GetPosition(), {3.5f, 1, 0}) < 0.01);

    knight.SetKilled(true);
    ring.Run(2);
    CHECK(MainStateOf(knight) == "dead");
}

TEST_CASE("grab: an actor that is let go ends an endless hold, and lands if it was airborne") {
    Wrestle ring;
    ring.State("squirm", Type::GrabHurt, 1, 0);
    ring.grip.grab_hold_action = Type::GrabHurt;
    Actor &ogre = ring.Join({}, 0), &knight = ring.Join({1, 0, 0}, 1);
    knight.SetGroundType(EActorGroundType::Air);
    ring.Grab(ogre);
    ring.Run(10);
    // Both "hurt" and "squirm" are of this type, so the type is checked and not the name.
    CHECK(knight.GetCurrentActionStateType() == Type::GrabHurt);

    knight.ResetMomentum(true);
    ogre.Ungrab();
    ring.Run(100);
    CHECK(MainStateOf(knight) == "idle");
    CHECK(knight.GetGroundType() == EActorGroundType::Ground);
}

TEST_CASE("grab: an actor falls down when its holder dies") {
    Wrestle ring;
    ring.grip.grab_offset = {0, 4, 0};
    Actor &ogre = ring.JoinWithModel({}, 0), &knight = ring.Join({1, 0, 0}, 1);
    ring.Grab(ogre);
    ring.Run(5);
    // The slot is at 1 + 4 = 5, so the actor has a real height to fall from.
    REQUIRE(knight.GetPosition().y > 4);

    ogre.SetKilled(true);
    ring.Run(60);
    CHECK(knight.GetPosition().y == 0);
    CHECK(knight.GetGroundType() == EActorGroundType::Ground);
}

TEST_CASE("grab: the throw event sends the held actor off along the thrower's axes") {
    Wrestle ring;
    ring.State("throw", Type::GrabThrow, 1);
    Actor &ogre = ring.Join({}, 0), &knight = ring.Join({1, 0, 0}, 1);
    ogre.SetDirectionImmediately(FVector3::right);
    ring.Grab(ogre);
    ogre.GrabThrow();
    CHECK(MainStateOf(ogre) == "throw");
    // The held actor stays weightless until the event releases it, which also gives its gravity
    // back.
    CHECK(knight.GetGravity() == 0);

    const std::unique_ptr<GrabThrowEventParameter> event(Create<GrabThrowEventParameter>());
    event->throwSpeed = {1, 2, 3};
    event->fFraction = 4;
    ring.battle.OnTriggerEvent(event.get(), &ogre, true);

    CHECK_FALSE(knight.IsGrabbed());
    // The thrower faces +x, so its right is -z: 3 forward becomes x = 3, 2 up stays, and 1 to the
    // right becomes z = -1.
    CHECK(Gap(knight.GetSpeed(), {3, 2, -1}) < 0.02);
    CHECK(knight.GetFraction() == 4);
    CHECK(knight.GetGravity() == knight.GetGraphGravity());
}

TEST_CASE("grab: what the game has ordered the held actor to do goes on after the throw") {
    for (bool isPath : {false, true}) {
        CAPTURE(isPath);
        Wrestle ring;
        // The knight is grabbed while it runs, so that state needs a body for the grip to touch.
        Ring::Use(ring.data->stance_desc[0].stance_action_state_core[1], Ring::Body); // of the run
        Actor &ogre = ring.Join({}, 0), &knight = ring.Join({3, 0, 0}, 1);
        knight.SetIdleType(Type::Run);
        knight.StartActionByType(Type::Run);
        // At speed 4 the 40 take 300 frames, more than the 170 that the test runs, so the path
        // cannot end early.
        if (isPath) knight.RunAlongPathPoint({3, 0, 0}, {3, 0, 40}, 4, true, true, false);
        else knight.SetSpeedXZ(0, 4);
        ring.Grab(ogre);
        ring.Run(20);
        REQUIRE(knight.IsGrabbed());

        ogre.Ungrab();
        knight.StopCurrentActionState(); // the hold
        knight.Push({6, 5, 0});
        ring.Run(120); // it is back on its path
        const FVector3 before = knight.GetPosition();
        ring.Run(30);
        // 30 frames are one second, so a speed of 4 covers 4.
        CHECK((knight.GetPosition() - before).magnitude().ToDouble() == doctest::Approx(4).epsilon(0.02));
    }
}

TEST_CASE("grab: an actor that is held head down over terrain keeps its ground, and lands upright") {
    Wrestle ring;
    ring.battle.AddGround();
    auto floor =
        std::make_shared<TerrainGridMap>(1, 0, Vector2Int{-1200, -1200}, Vector2Int{1200, 1200}, Vector2Int{100, 100});
    floor->Build(false, false);
    ATerrainLayers::AddGridMap(&ring.battle, floor);

    Actor &holder = ring.JoinWithModel({}, 0), &held = ring.Join({0, 0, 2}, 1);
    // A roll of 150 degrees leaves the hand's up axis at cos 150 = -0.87, and the held actor takes
    // over that rotation.
    holder.GetObjectAble()->Owner().Find("hand")->GetTransform().SetEulerAngles({0, 90, 150});
    ring.Grab(holder);
    ring.Run(3);
    REQUIRE(held.GetUp().y < 0);
    CHECK(held.GetTerrainUp() == FVector3::up);

    holder.Ungrab();
    held.ResetMomentum(false);
    ring.Run(20);
    CHECK(held.GetUp().y > 0.99f);
    CHECK(held.GetPosition().y == 0);
}

TEST_CASE("grab: links are mutual or absent, when any actor dies, is reset or grabs again") {
    Wrestle ring;
    std::vector<Ref<Actor>> actors(8);
    std::mt19937 random(3);
    int links = 0;

    auto checkLinks = [&] {
        for (const Ref<Actor>& actor : actors) {
            if (actor && actor->IsGrabing()) REQUIRE(actor->GetGrabingActor()->GetGrabByActor() == actor.Get());
            if (actor && actor->IsGrabbed()) REQUIRE(actor->GetGrabByActor()->GetGrabingActor() == actor.Get());
            links += actor && actor->IsGrabing();
        }
    };
    for (int step = 0; step < 400; ++step) {
        for (Ref<Actor>& actor : actors)
            if (!actor) actor = ring.battle.Spawn(ring.row, {});
        // Both may be the same actor, so grabbing oneself is among the cases.
        Ref<Actor> one = actors[random() % 8], other = actors[random() % 8];
        if (!one->IsKilled()) one->StartActionByName("reach", 0, 1, true);
        ring.Run(1);
        if (!one) continue;

        switch (random() % 8) {
        case 0: one->SetKilled(true); break;
        case 1: one->SetDestroy(); break;
        case 2: one->ReseGrab(); break;
        default: one->DoGrabActor(other.Get());
        }
        checkLinks();

        ring.Run(1);
        checkLinks();
        if (one && one->IsKilled()) REQUIRE_FALSE(one->IsGrabing());
    }
    // Without enough links the checks above would pass while testing nothing.
    CHECK(links > 400);
}

TEST_CASE("grab: a reused actor leaves the new link of its former partner alone") {
    for (bool freesHolder : {false, true}) {
        CAPTURE(freesHolder);
        Wrestle ring;
        Actor &holder = ring.Join({}, 0), &held = ring.Join({}, 1), &other = ring.Join({}, 2);
        auto grab = [&](Actor& one, Actor& partner) {
            ring.Play(one, "reach");
            one.DoGrabActor(&partner);
        };
        grab(holder, held);
        (freesHolder ? holder : held).SetDestroy();
        // Lets the destroyed actor go back for reuse. Its reference must not be used after this,
        // so the next pair is made of the two others.
        ring.Run(2);

        Actor &nextHolder = freesHolder ? other : holder, &nextHeld = freesHolder ? held : other;
        grab(nextHolder, nextHeld);
        // Spawning may take up the freed actor, and its reset must not reach through an old link
        // to the partner, which is now in a new pair.
        ring.battle.Spawn(ring.row, {});
        CHECK(nextHolder.GetGrabingActor() == &nextHeld);
        CHECK(nextHeld.GetGrabByActor() == &nextHolder);
    }
}
