/*
 * Checks how an actor dies, revives, is destroyed and reused, and what it takes from its model,
 * its graph and its current state. A test builds an Arena, registers states and data on it, spawns
 * actors and advances the battle by frames of a thirtieth of a second, so the frame counts in the
 * checks stand for times. Results are read from the actor and from its spy, whose `begun` string
 * lists the states in the order in which they started.
 */
#include "actor/Arena.h"
#include "ai/AIAgent.h"
#include "ai/AIData.h"
#include "ai/AISystem.h"
#include "engine/base/Json.h"

using namespace morvane;

TEST_CASE("actor: death plays the Dead state, and the countdown then destroys or revives it") {
    constexpr uint32_t Revive = EffectMask(EBuffEffectBit::Revive), Forbid = EffectMask(EBuffEffectBit::ForbidRevive);
    Arena arena;
    arena.State("dead", Type::Dead, 0.9f);
    arena.State("revive", Type::Revive, 0.2f);
    SpyActor& hero = arena.Spawn();
    hero.RunAlongPathPoint({}, {9, 0, 0}, 1, true, false, false);
    hero.SetDestrotyDelta(5, true); // ignored while it lives

    SUBCASE("revived by a buff, which is used up") {
        hero.Spy().effects = Revive;
        // This takes the whole HP and so kills. It is alive again after 31 frames, one more than a
        // second, while the dead state alone lasts 0.9 s or 27 frames.
        hero.Sheet().DoHpDrop(100);
        CHECK(!hero.IsRunAlongPath());
        CHECK(arena.RunUntil([&] { return !hero.IsKilled(); }) == 31);
        arena.Run(10);
        CHECK(hero.Spy().begun == "dead revive idle");
        CHECK(hero.Spy().effects == 0);
        CHECK(hero.Spy().revivals == 2);
        CHECK(hero.Pools().hp == 100);
    }
    SUBCASE("destroyed when revival is forbidden") {
        hero.Spy().effects = Revive | Forbid;
        hero.SetKilled(true);
        // Unlike the call before the subcases, this one counts, because the actor is dead: its one
        // second turns the 31 frames of the subcase above into 61. The forbidding bit outweighs
        // the revive bit set beside it.
        hero.SetDestrotyDelta(1, true);
        CHECK(arena.RunUntil([&] { return hero.IsDestroy(); }) == 61);
    }
    SUBCASE("left lying when the countdown is cut to whole seconds") {
        hero.SetKilled(true);
        // Half a second cut to whole seconds is zero, and zero destroys nothing: three seconds
        // later the actor still lies there.
        hero.SetDestrotyDelta(0.5f, false);
        arena.Run(90);
        CHECK(!hero.IsDestroy());
        CHECK(hero.Spy().begun == "dead");
    }
}

TEST_CASE("actor: a revival ends a death that loops, or would go on in another state") {
    struct Case {
        float seconds;
        int16_t loop;
        int framesDead;
    };
    // With loop 0 the one-second death is still playing after 60 frames. The death of 0.5 s plays
    // once: after 60 frames it has passed on to the corpse state, which loops too, and after 5
    // frames it is still in its first sixth of a second. None of these may hold the actor back
    // once it is revived.
    for (const Case& c : {Case{1, 0, 60}, Case{0.5f, 1, 60}, Case{0.5f, 1, 5}}) {
        CAPTURE(c.framesDead);
        Arena arena;
        arena.State("dead", Type::Dead, c.seconds, c.loop);
        arena.State("corpse", Type::DeadEndLoop, 1, 0);
        arena.Succeed(Type::Dead, ESucceedActionState::OnEnd, {Arena::Key(Type::DeadEndLoop)});
        SpyActor& hero = arena.Spawn();
        hero.SetKillAutoDestroy(false);
        hero.SetKilled(true);
        arena.Run(c.framesDead);

        hero.SetKilled(false);
        arena.Run(60);
        CHECK(hero.GetCurrentActionStateType() == Type::Idle);
        CHECK(hero.CanDoGroundAction());
    }
}

namespace {

// Sets a value in the pools at each reset of an actor, as a game would. The test below fails if a
// revival writes its own default over that value or does not call this hook.
class TunedFramework : public ArenaFramework {
    TYPE(TunedFramework, ArenaFramework)
public:
    void ResetActorRuntimeAttr(Actor* actor) override { As<SpyActor>(actor)->Pools().posture_recDuration = 3; }
};
REGISTER(TunedFramework)

}

TEST_CASE("actor: a revived one has the values that the game sets at each reset") {
    Arena arena(TunedFramework::type);
    SpyActor& hero = arena.Spawn();
    hero.SetKilled(true);
    arena.Run(1);
    hero.SetKilled(false);
    CHECK(hero.Pools().posture_recDuration == 3);
}

TEST_CASE("actor: a model that comes after its actor's death lies dead, and serves the revived actor") {
    Arena arena;
    arena.State("enter", Type::Enter, 0.2f);
    arena.State("dead", Type::Dead, 0.2f);
    arena.row.model = Arena::Model;
    auto& hero = *As<SpyActor>(arena.battle.Spawn(arena.row, {}));
    hero.SetKillAutoDestroy(false);
    hero.SetKilled(true);
    arena.Run(30);
    // The enter state is registered as well but must not start, neither here, when the model
    // arrives for a dead actor, nor after the revival, which goes straight to idle.
    CHECK(hero.Spy().begun == "dead");

    hero.SetKilled(false);
    arena.Run(30);
    CHECK(hero.Spy().begun == "dead idle");
    CHECK(hero.IsObjected());
}

TEST_CASE("actor: a death cancels the state that waits for the model") {
    Arena arena;
    arena.State("strike", Type::AttackGround, 0.5f);
    arena.row.model = Arena::Model;
    auto& hero = *As<SpyActor>(arena.battle.Spawn(arena.row, {}));
    hero.StartActionByType(Type::AttackGround);
    hero.SetKilled(true);
    // Killed and revived before a single frame has run, the actor is alive when the model arrives.
    // The waiting strike must be gone by then.
    hero.SetKilled(false);
    arena.Run(30);
    CHECK(hero.Spy().begun == "idle");
}

TEST_CASE("actor: one that gets another row keeps the slots of its model") {
    Arena arena;
    SpyActor& hero = arena.SpawnWithModel();
    ActorRow promoted = arena.row;
    hero.SetContextData(&promoted);
    arena.Run(1);
    CHECK(hero.FindBindSlot("hand"));
    CHECK(hero.GetCurrentActionStateType() == Type::Idle);
}

TEST_CASE("actor: its states hide it for a while, but do not show one that the game has hidden") {
    Arena arena;
    // 0.3 s are 9 frames, so the actor is hidden after 5 frames and shown after 15. Later the game
    // hides it itself, and that lasts until it is deactivated and activated again.
    arena.State("vanish", Type::AttackGround, 0.5f).invisible_end = 0.3f;
    SpyActor& hero = arena.Spawn();
    hero.StartActionByType(Type::AttackGround);
    arena.Run(5);
    CHECK(!hero.IsVisible());
    arena.Run(10);
    CHECK(hero.IsVisible());

    hero.SetVisible(false);
    arena.Run(5);
    CHECK(!hero.IsVisible());
    hero.SetActived(false);
    hero.SetActived(true);
    CHECK(hero.IsVisible());
}

TEST_CASE("actor: one that dies while it runs falls where it is") {
    Arena arena;
    arena.State("dead", Type::Dead, 5);
    SpyActor& hero = arena.Spawn();
    hero.StartActionByType(Type::Run);
    hero.SetSpeedXZ(5, 0);
    arena.Run(10);
    const FVector3 place = hero.GetPosition();
    hero.SetKilled(true);
    arena.Run(60);
    CHECK(hero.GetPosition() == place);
}

TEST_CASE("actor: a reused actor behaves as a new one") {
    Arena arena;
    arena.data->physics_push_force = 1;
    arena.data->stance_desc[0].turn_speed = 0.2f;
    arena.row.attributes.HpRec = 3;
    arena.State("top", Type::JumpTopRight, 0.1f);
    arena.State("dead", Type::Dead, 0.2f);

    auto live = [&](SpyActor*& hero) {
        arena.battle.BeginBattle(7);
        hero = &arena.Spawn();
        const ActorParameter& sheet = hero->Sheet();
        std::string trace = ToJson(std::vector<int>{sheet.GetActorID(), sheet.GetCareerID(), sheet.GetClassify(),
            sheet.GetLevel(), hero->IsInvincible(), hero->IsLockHitRound(), hero->IsEnableTerrainHit(),
            static_cast<int>(hero->GetSummonPositionFlags())});

        hero->SetSpeed({2, 7, 1});
        hero->SetDirection({1, 0, 1});
        hero->Sheet().DoHpDrop(50);
        // The reference becomes null when the actor is destroyed and so ends the loop. `hero` is a
        // plain pointer that would not tell. The kill at frame 70 leaves time for death and
        // destruction within the 200 frames, which puts the object back for reuse.
        Ref<Actor> alive = hero;
        for (int frame = 0; frame < 200 && alive; ++frame) {
            if (frame == 70) hero->SetKilled(true);
            trace += hero->GetPosition().ToString() + hero->GetEulerAngle().ToString() + hero->Spy().begun +
                std::to_string(hero->Pools().hp);
            arena.Run(1);
        }
        return trace;
    };
    SpyActor *first, *second;
    std::string fresh = live(first);

    // Everything set from here on differs from what a new actor has. A value that the reset
    // forgets shows up as a difference between the two traces.
    SpyActor& used = arena.Spawn({5, 3, 5});
    used.SetSpeed({1, 2, 3});
    used.SetDirection(FVector3::back);
    used.SetFraction(9);
    used.EnableGravity(false);
    used.EnableTerrainHit(false);
    used.SetMostTop(true);
    used.SetGroundType(EActorGroundType::Crouch);
    used.SetIdleType(Type::Run);
    used.SetFollowTo(&Scenes::Active().Add("leader").GetTransform());
    used.SetInvincibleByDuration(99, true);
    used.SetKillAutoDestroy(false);
    used.SetLockHitRound(false);
    used.SetSummonPosition(33, true);
    used.Sheet().SetActorID(4);
    used.Sheet().SetCareerID(2);
    used.Sheet().SetClassify(1);
    used.Sheet().SetLevel(9, false);
    used.Sheet().AppendShieldExtern(500);
    used.Sheet().GetGlobalBufferValueCache()[0] = 1000;
    used.SetKilled(true);
    used.SetDestrotyDelta(50, true);
    used.SetDestroy();
    arena.Run(1);

    CHECK(live(second) == fresh);
    // Without this the equal traces would prove little, since a newly made object would pass as
    // well.
    CHECK(second == first);
}

TEST_CASE("actor: after ResetFlag it is still notified of its states") {
    Arena arena;
    SpyActor& hero = arena.Spawn({3, 0, 0});
    hero.ResetFlag();
    CHECK(!hero.IsActived());
    CHECK(!hero.GetCurrentActionState());
    CHECK(hero.GetPosition() == FVector3::zero);

    hero.StartActionByType(Type::Run);
    CHECK(hero.Spy().begun == "run");
}

TEST_CASE("actor: its graph gives it its bounds, scale and AI") {
    Arena arena;
    arena.data->collision_type = EActorCollisionType::CAPSULE;
    arena.data->collision_capsule_radius = 2;
    // A radius of 2 gives bounds from -1, so the value works as a width; y starts at the feet. The
    // box below follows the same rule: {2, 3, 4} reaches up to (1, 3, 2), with the scale of 2 left
    // out.
    CHECK(arena.Spawn().GetBounds().GetMin(false) == FVector3(-1, 0, -1));

    arena.data->collision_type = EActorCollisionType::BOX;
    arena.data->collison_box_extrude = {2, 3, 4};
    arena.data->object_scale = 2;
    arena.data->ai_id = 7;
    auto mind = std::make_shared<AIData>();
    mind->GUID = 7;
    auto minds = std::make_shared<AIDataTable>();
    (*minds)[7] = mind;
    arena.battle.aiSystem()->Init(minds, nullptr);
    SpyActor& hero = arena.Spawn();
    CHECK(hero.GetBounds().GetMax(false) == FVector3(1, 3, 2));
    CHECK(hero.GetScale() == FVector3(2, 2, 2));

    REQUIRE(hero.GetAI());
    CHECK(hero.GetAI()->bindTrigger() == &hero);
    CHECK(hero.GetAI()->bEnable());
    hero.EnableLogic(false);
    CHECK(!hero.GetAI()->bEnable());
    hero.EnableLogic(true);

    Ref<AIAgent> old = hero.GetAI();
    hero.SetActionStateGraph(ActionStateManager::getInstance().CreateActionStateGraph("Hero", &arena.battle));
    Ref<AIAgent> next = hero.GetAI();
    // A new graph brings a new agent, and the old one must be gone rather than linger beside it.
    CHECK(!old);
    CHECK(next->bEnable());

    hero.SetDestroy();
    arena.Run(1);
    CHECK(!next);
}

TEST_CASE("actor: slots give places on the model, and go with it") {
    Arena arena;
    SpyActor& hero = arena.SpawnWithModel({10, 0, 0});
    arena.Run(1);

    FVector3 offset;
    CHECK(hero.GetEventSlot("RootTop", offset) == hero.GetObjectAble()->GetTransorm());
    CHECK(offset == FVector3(0, 1, 0));
    CHECK(hero.GetEventSlot("hand", offset));
    CHECK(Gap(offset, {3, 0, 0}) < 0.001);

    // The hand is at (10.5, 1, 0), faces +x and has twice the size; its slot's offset adds 3 along +x.
    struct Case {
        // Bit 1 takes the position from the slot, bit 2 the rotation and bit 4 the scale; the rest
        // comes from the actor at (10, 0, 0), which faces +z. With no bit the offset is left out.
        // With bit 2 or 4 alone it is added to the actor's place, which gives 13, and with bit 1
        // to the hand's, which gives 13.5.
        int bits;
        Vector3 position, forward;
    };
    for (Case c : {Case{0, {10, 0, 0}, {0, 0, 1}}, Case{1, {13.5f, 1, 0}, {0, 0, 1}}, Case{2, {13, 0, 0}, {1, 0, 0}},
             Case{3, {13.5f, 1, 0}, {1, 0, 0}}, Case{4, {13, 0, 0}, {0, 0, 2}}, Case{7, {13.5f, 1, 0}, {2, 0, 0}}})
        for (bool isVisible : {false, true}) { // a hidden model is parked elsewhere
            CAPTURE(c.bits);
            CAPTURE(isVisible);
            hero.SetVisible(isVisible);
            arena.Run(1);
            FMatrix4x4 matrix = hero.GetEventBindSlot("hand", c.bits);
            CHECK(Gap(matrix.GetColumn(3), c.position) < 0.002);
            CHECK(Gap(matrix.MultiplyVector(FVector3::forward), c.forward) < 0.002);
        }

    // Here the whole offset counts; its x runs along direction × up, which is the actor's left.
    FVector3 position;
    offset = {0, 1, 0};
    // From the hand at (10.5, 1, 0) this goes 1 to the left, 3 up and 3 forward. One of the 3 up
    // is the offset passed in, the rest belongs to the slot. "CenterRode" below returns the offset
    // as it is, without the actor's place.
    hero.GetReletivePosition(offset, position, "hand");
    CHECK(Gap(position, {9.5f, 4, 3}) < 0.002);
    offset = {2, 0, 1};
    hero.GetReletivePosition(offset, position, "CenterRode");
    CHECK(position == FVector3(2, 0, 1));

    hero.GetObjectAble()->RecyleDestroy();
    CHECK(!hero.FindBindSlot("hand"));
}

TEST_CASE("actor: lock targets belong to the parameter of its state, while there is one") {
    struct Aim : StateParam {
        LockTargets targets;
        uint32_t GetDamageID() const override { return 0; }
        LockTargets* GetLockTargets(AWorldNode*, bool) override { return &targets; }
        void AddLockTarget(AWorldNode* node, bool) override { targets.push_back(node); }
        void ClearLockTargets() override { targets.clear(); }
    } aim;
    // The arena comes after `aim`, so it is destroyed first: the state keeps a pointer to the
    // parameter, as the check of `&aim.targets` shows.
    Arena arena;
    arena.State("swing", Type::AttackGround, 0.2f);
    SpyActor &hero = arena.Spawn(), &foe = arena.Spawn();

    hero.StartActionByName("swing", 0, 1, false, &aim);
    // The parameter already offers its list, but an empty one counts as none.
    CHECK(!hero.GetLockTargets());
    hero.AddLockTarget(&foe, false);
    CHECK(hero.GetLockTargets() == &aim.targets);
    CHECK(hero.HasTargets());

    arena.Run(10);
    CHECK(!hero.HasTargets());
}
