/*
 * Puts one actor through random runs of blows, launches, grabs, jumps, freezes and deaths, and
 * checks that it ends idle on the ground. The test builds one Fight per seed, and the graph of
 * states, the choice of actions and the actions themselves draw from its one generator. So a seed
 * fixes the whole story, and a draw that is added, dropped or moved changes what follows it. After
 * six steps the test ends a grab, a freeze and death, which could hold the hero for good, and lets
 * time pass before it looks.
 */
#include "actor/Ring.h"

#include <random>

using namespace morvane;
using enum ESucceedActionState;

namespace {

// A hero that an ogre may grab. Which of its states loop, and which it has at all, depends on the seed.
struct Fight : Ring {
    std::mt19937 random;
    SpyActor *hero, *ogre;

    explicit Fight(uint32_t seed) : random(seed) {
        StateFrame& grip = Frame({EVolumeType::GrabAttack}, {-20, 0, -20}, {20, 5, 20});
        grip.grab_slot = "Root";
        grip.grab_hold_action = Type::GrabBreak;
        Use(State("reach", Type::AttackGround, 10, 1, 1), grip.id);
        State("attack", Type::AttackGround, 0.5f);
        State("hurt", Type::HurtGroup, 0.4f);
        // A draw of 0 makes the state loop, so that only some other event ends it, and 1 plays it
        // once.
        State("held", Type::GrabBreak, 0.5f, Coin());
        State("flight", Type::Fly01Hurt, 0.5f, Coin());
        State("dead", Type::Dead, 0.5f, Coin());
        State("corpse", Type::DeadEndLoop, 1, 0);
        Succeed(Type::Dead, OnEnd, {Key(Type::DeadEndLoop)});

        const bool canLie = Coin(), canJump = Coin();
        if (canLie) {
            State("tumble", Type::LyingStart, 0.2f);
            State("lie", Type::Lying, 1, 0);
            State("rise", Type::LyingEnd, 0.2f);
        }
        // Without lying states there is no tumble to lead to, so the landing leads straight to
        // idle.
        Succeed(Type::Fly01Hurt, OnLanding, {Key(canLie ? Type::LyingStart : Type::Idle)});
        if (canJump) {
            State("take-off", Type::JumpStartLeft, 0.1f);
            State("climb", Type::JumpStartLoopLeft, 1, 0);
            State("top", Type::JumpTopLeft, 0.1f);
            State("fall", Type::JumpEndLoopLeft, 1, 0);
            State("land", Type::JumpEndLeft, 0.1f);
            Succeed(Type::JumpStartLeft, OnEnd, {Key(Type::JumpStartLoopLeft)});
            Succeed(Type::JumpTopLeft, OnEnd, {Key(Type::JumpEndLoopLeft)});
        }
        hero = &Join({}, 0);
        ogre = &Join({3, 0, 0}, 1);
        // The hero is killed and revived within one story, so its death must not remove it.
        hero->SetKillAutoDestroy(false);
    }

    bool Coin() { return random() % 2; }
    // Gives 0 to count - 1, so count must be above 0; 1 + Draw(14) is a speed from 1 to 14.
    int Draw(int count) { return static_cast<int>(random() % static_cast<uint32_t>(count)); }

    void Blow(Type state, bool launches) {
        if (hero->IsKilled()) return;
        ActionStatePropertyData push;
        push.physic = {
            .bUseHorSpeed = true, .bUseDeepSpeed = true, .fDeepSpeed = 4, .bUseFraction = true, .fFraction = 8};
        push.physic.bUseVerSpeed = launches;
        push.physic.fVerSpeed = static_cast<float>(1 + Draw(14));
        if (launches) hero->SetGroundType(EActorGroundType::Air);
        hero->StartActionByType(state, 0, 1, true);
        hero->ApplyActionStateProperty(push, ogre);
    }
    void Release() {
        if (!hero->IsGrabbed()) return;
        hero->ResetMomentum(true);
        ogre->Ungrab();
    }

    // Takes 0 to 12, as Draw(13) gives them, with the jump as the default case. Freeze and death
    // are toggles, so a second draw of the same number undoes the first.
    void Act(int action) {
        const FVector3 place = hero->GetPosition();
        switch (action) {
        case 0:
            hero->RunAlongPathPoint(place, place + FVector3(4, 0, 0), 5, Coin(), true, false);
            if (hero->CanDoGroundAction()) hero->StartActionByType(Type::Run);
            return;
        case 1: return hero->StopRunAlongPathPoint();
        case 2: return Blow(Type::HurtGroup, false);
        case 3: return Blow(Type::Fly01Hurt, true);
        case 4: return hero->SetLyingDuration(Coin() ? 0.7f : 0);
        case 5: return hero->GetCurrentActionState()->Stuck(0.2f, 1);
        case 6: return hero->Freezed(!hero->IsFreezed());
        case 7: return hero->SetKilled(!hero->IsKilled());
        case 8: return hero->ResetRuntime();
        case 9:
            Play(*ogre, "reach");
            if (!hero->IsKilled()) ogre->DoGrabActor(hero);
            return;
        case 10: return Release();
        case 11:
            if (hero->CanDoGroundAction()) hero->StartActionByName("attack");
            return;
        default:
            if (!hero->CanDoGroundAction()) return;
            hero->SetGroundType(EActorGroundType::Air);
            hero->SetSpeedY(1 + Draw(14));
            hero->StartActionByType(Type::JumpStartLeft);
        }
    }
};

}

TEST_CASE("agent: whatever happens to an actor, it then comes to rest on the ground") {
    for (uint32_t seed = 0; seed < 100; ++seed) {
        Fight fight(seed);
        std::string story;
        for (int step = 0; step < 6; ++step) {
            // The declarators run from left to right, so the action is drawn before its frames.
            const int action = fight.Draw(13), frames = fight.Draw(20);
            story += std::to_string(action) + ":" + std::to_string(frames) + " ";
            fight.Act(action);
            fight.Run(frames);
        }

        SpyActor& hero = *fight.hero;
        fight.Release();
        hero.Freezed(false);
        hero.SetKilled(false);
        fight.Run(300);
        CAPTURE(seed);
        // Shown only when a check fails: the pairs of action and frames, such as 3:17 for a launch
        // and 17 frames, and then the states begun.
        CAPTURE(story + hero.Spy().begun);
        REQUIRE(hero.GetCurrentActionStateType() == Type::Idle);
        REQUIRE(hero.GetGroundType() == EActorGroundType::Ground);
        REQUIRE(hero.GetPosition().y == 0);
        REQUIRE(!hero.HasSpeedXZ());
        REQUIRE(hero.CanDoGroundAction());
    }
}
