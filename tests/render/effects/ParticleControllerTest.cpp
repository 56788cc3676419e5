/*
 * Runs effects on a small stage in whole frames of 1/8 s and checks when they end, what holds
 * them, and what a pooled instance still shows of its last use. Most tests join pieces of JSON
 * into a prefab, spawn it, change it through its public methods, advance with Run and then compare
 * frame counts, transforms or playing states. FramesToEnd advances the stage as well, so frames
 * already spent in Run have to be taken off the number it is compared with. Tests that spawn one
 * prefab repeatedly are about the state that survives in the pool.
 */
#include "render/effects/ParticleController.h"
#include "EffectStage.h"
#include "engine/animation/Animator.h"
#include "engine/base/Json.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Layers.h"
#include "framework/module/BaseConfig.h"
#include "render/effects/ChainLightning.h"
#include "render/effects/EffectBehaviours.h"
#include "render/effects/ParticleControllerKinds.h"

using namespace morvane;

REGISTER(EffectGame)

namespace {

const std::string Controller = R"({"type": "ParticleController"})";
// Starts with a comma because it is appended to Controller to form one list of components. As it
// loops, an effect with it can end only for a reason other than having played out.
const std::string Endless = R"(, {"type": "ParticleSystem", "loop": true, "rate": 20})";
// The tween lasts 4 s, which is 32 frames, so it is still moving in the tests that run a few
// frames and would be over if a hold of 40 frames failed to stop it.
const std::string Growing = R"({"name": "bone", "components": [
    {"type": "TweenAnimation", "from": [0, 0, 0], "to": [8, 8, 8], "duration": 4}, {"type": "TrailRenderer"}]})";

struct EndCounter : Tracked, IInstanceAbleCallback {
    int count = 0;
    void OnInstanceCallback(AInstanceAble*, EInstanceCallbackType type) override { count += IsGone(type); }
};

// Everything that the last frame drew, with all vertices.
std::string Draws() {
    std::string text = theFrameLog.Text();
    // Commands without a mesh are compared by the text of the log alone.
    for (const RenderCommand& command : theFrameLog.Commands())
        if (command.mesh) text += ToJson(command.mesh->vertices) + ToJson(command.mesh->colors);
    return text;
}

}

TEST_CASE_FIXTURE(EffectStage, "particle controller: each way to end comes in its frame, once") {
    GameCamera& camera = battle.AddCamera();
    // The second point lies 10 units behind the camera, as 20 are taken off the 10 ahead. Without
    // an owner, an effect there ends after one frame; with an inactive owner, it is expected to
    // stay.
    const Vector3 ahead = camera.GetPosition() + camera.GetDir() * 10, behind = ahead - camera.GetDir() * 20;
    Run(20);

    enum Owner { None, Inactive, Destroyed };
    struct Case {
        std::string name;
        std::string system;
        Vector3 position;
        float lifeTime;
        Owner owner;
        int frames;
    };
    const std::string once = R"(, {"type": "ParticleSystem", "startDelay": 1, "duration": 3, "rate": 8)";
    // "last particle" waits 1 s, emits for 3 s and has particles that live for 5 s: 9 * 8 = 72
    // frames, and one more until it ends. A lifetime of 1.5 s gives 12 frames. An orphan runs on
    // for 10 s, so 1 + 80 frames, unless its own lifetime of 3 s, 24 frames, comes first. The
    // value -1 marks an effect that must not end.
    const Case cases[] = {{"played out", once + "}", ahead, -1, None, 1 + 6 * 8 + 1},
        {"last particle", once + R"(, "startLifetime": [5, 5]})", ahead, -1, None, 9 * 8 + 1},
        {"looping", Endless, ahead, -1, None, -1}, {"no system", "", ahead, -1, None, -1},
        {"lifetime", Endless, ahead, 1.5f, None, 12}, {"behind", Endless, behind, -1, None, 1},
        {"inactive owner", Endless, behind, -1, Inactive, -1}, {"orphan", Endless, ahead, -1, Destroyed, 1 + 80},
        {"orphan with a lifetime", Endless, ahead, 3, Destroyed, 24}};

    for (const Case& test : cases) {
        CAPTURE(test.name);
        Actor& owner = AddActor();
        Run(2);
        auto& effect = Spawn<ParticleController>(Prefab(Controller + test.system));
        effect.SetPosition(test.position);
        effect.SetLifeTime(test.lifeTime);
        if (test.owner != None) {
            effect.SetOwner(&owner);
            // Both kinds of owner are switched off, so that the two cases differ in nothing but
            // SetDestroy: an inactive owner keeps its effect, a destroyed one leaves an orphan.
            owner.SetActived(false);
            if (test.owner == Destroyed) owner.SetDestroy();
        }

        EndCounter ends;
        effect.RegisterCallback(&ends);
        CHECK(FramesToEnd(effect) == test.frames);
        // These frames come after the end, so that a second callback would still be counted.
        Run(20);
        // The comparison yields 0 or 1, which is the expected count: one callback for an effect
        // that ends, none for one that goes on.
        CHECK(ends.count == (test.frames > 0));
    }
}

TEST_CASE_FIXTURE(EffectStage, "particle controller: particles, tweens and lifetime freeze with the owner") {
    Actor& owner = AddActor();
    auto& effect = Spawn<ParticleController>(Prefab(Controller + Endless, Growing));
    effect.SetOwner(&owner);
    effect.SetLifeTime(2);
    Run(3);
    owner.Freezed(true);
    // The frame after the freeze still passes before the values are taken, so the checks below
    // compare two moments that both lie within the hold.
    Run(1);

    const Transform& bone = effect.Owner().Find("bone")->GetTransform();
    const double time = effect.GetComponent<ParticleSystem>()->Time();
    const Vector3 scale = bone.LocalScale();
    Run(40);
    CHECK(effect.GetComponent<ParticleSystem>()->Time() == time);
    CHECK(bone.LocalScale() == scale);

    owner.Freezed(false);
    Run(2);
    CHECK(effect.GetComponent<ParticleSystem>()->Time() > time);
    CHECK(bone.LocalScale().x > scale.x);
    // The lifetime of 2 s is 16 frames. Four are gone when the values are taken, the 40 held
    // frames cost nothing, and one of the two frames after the thaw counts, which leaves 11.
    CHECK(FramesToEnd(effect) == 16 - 4 - 1);
}

TEST_CASE_FIXTURE(EffectStage, "particle controller: the lifetime of an actor's effect stands still in a pause") {
    auto& effect = Spawn<ParticleController>(Prefab(Controller + Endless));
    effect.SetOwner(&AddActor());
    effect.SetLifeTime(3);
    Run(4);
    battle.Pause();
    // The 80 frames are 10 s, far more than the lifetime of 3 s, so a clock that ran on would have
    // ended the effect. After the resume, 24 - 4 = 20 frames have to be left.
    Run(80);
    REQUIRE(!effect.IsRecyled());
    battle.Resume();
    CHECK(FramesToEnd(effect) == 20);
}

TEST_CASE_FIXTURE(EffectStage, "particle controller: a paused effect goes on where it was, however long the pause") {
    const std::string once = R"(, {"type": "ParticleSystem", "duration": 3, "rate": 8})";
    auto& effect = Spawn<ParticleController>(Prefab(Controller + once));
    Run(4);
    effect.Pause();
    Run(80);
    REQUIRE(!effect.IsRecyled());
    effect.Resume();
    CHECK(effect.GetComponent<ParticleSystem>()->IsPlaying());
    // Emission alone needs another 3 * 8 - 4 = 20 frames, and the last particles outlive it. An
    // effect that counted the 80 paused frames as played would end sooner.
    CHECK(FramesToEnd(effect) > 20);
}

TEST_CASE_FIXTURE(
    EffectStage, "particle controller: it plays only if neither the game, nor its owner, nor a pause hold it") {
    Actor& owner = AddActor();
    auto& effect = Spawn<ParticleController>(Prefab(Controller + Endless));
    const auto& system = *effect.GetComponent<ParticleSystem>();
    effect.SetOwner(&owner);
    Run(3);

    // Each function sets or lifts one hold, so that the loops below can nest any two of them in
    // both orders.
    const std::function<void(bool)> holds[] = {[&](bool isHeld) { isHeld ? effect.Pause() : effect.Resume(); },
        [&](bool isHeld) { owner.Freezed(isHeld); }, [&](bool isHeld) { isHeld ? battle.Pause() : battle.Resume(); }};
    for (const auto& outer : holds)
        for (const auto& inner : holds) {
            // A hold is not nested in itself, as it is a plain switch here: lifting the inner one
            // would lift the outer one too. Six ordered pairs remain.
            if (&outer == &inner) continue;
            outer(true);
            Run(2);
            inner(true);
            Run(2);
            inner(false);
            Run(2);
            // The inner hold is lifted while the outer one is still set. An effect that simply
            // played on at any release would fail here.
            CHECK(!system.IsPlaying());
            outer(false);
            Run(2);
            CHECK(system.IsPlaying());
        }

    battle.LogicLock(true); // stops the battle, but not what it shows
    Run(2);
    CHECK(system.IsPlaying());
}

TEST_CASE_FIXTURE(
    EffectStage, "particle controller: it waits to be placed, and no trail reaches the parking position") {
    // The function given to Spawn moves the instance to the parking position before the test goes
    // on, as a user would who does not yet know the place.
    auto& effect = Spawn<ParticleController>(Prefab(Controller + Endless, Growing),
        [](ParticleController& spawned) { spawned.SetPosition(BaseConfig::INVAILD_POS); });
    const auto& system = *effect.GetComponent<ParticleSystem>();
    const auto& trail = *effect.Owner().GetInChildren<TrailRenderer>();
    Run(5);
    effect.SetPosition({});
    Run(1);
    // Placing it is not enough for the same frame: the system stands still in the first one and
    // plays from the second.
    CHECK(!system.IsPlaying());
    Run(1);
    CHECK(system.IsPlaying());

    // The step to -9000 and the one back are jumps, the others are short moves. If a trail kept
    // its points across a jump, its ends would lie thousands of units apart.
    for (float x : {1.0f, 2.0f, -9000.0f, 3.0f, 4.0f}) {
        effect.SetPosition({x, x, x});
        Run(1);
        CHECK(Distance(trail.Points().front().position, trail.Points().back().position) < 10);
    }
    // Just the points at 3 and 4 are left, since the jump back from -9000 started the trail anew.
    CHECK(trail.Points().size() == 2);
}

TEST_CASE_FIXTURE(EffectStage, "particle controller: it follows a slot until the slot's instance is recycled") {
    auto& model = Spawn<AInstanceAble>(Prefab(""));
    auto& effect = Spawn<ParticleController>(Prefab(Controller));
    model.SetPosition({1, 2, 3});
    model.SetEulerAngle({0, 30, 0});
    model.SetScale({2, 2, 2});
    effect.BindSlot(model.GetTransorm(), {0, 1, 0}, {0, 15, 0}, ESlotBindBit::All);
    Run(1);
    // The offset is added without the model's scale: y is 2 + 1 = 3, where a scaled offset would
    // give 4. The angles add up as well, 30 + 15 = 45.
    CHECK(IsClose(effect.GetPosition(), {1, 3, 3}));
    CHECK(IsClose(effect.GetEulerAngle(), {0, 45, 0}));
    CHECK(IsClose(effect.GetScale(), {2, 2, 2}));

    // Once the model is back in the pool its transform may serve someone else, so the effect has
    // to let go of it and stay where it was.
    model.Destroy();
    Run(1);
    CHECK(IsClose(effect.GetPosition(), {1, 3, 3}));
}

TEST_CASE_FIXTURE(EffectStage, "particle controller: after random use, a reused instance draws like a new one") {
    SceneObject& prefab = Prefab(R"({"type": "SpeedLifeParticleController", "scaleLife": {"keys": [[0, 1]]}},
        {"type": "ParticleSystem", "rate": 30, "worldSpace": true, "startSpeed": [1, 3], "sortingOrder": 2})",
        Growing + R"(, {"name": "puff", "components": [{"type": "ParticleSystem", "bursts": [[0.2, 9]]}]})");
    // Each material is named after the type of its renderer, which is how the test can find the
    // trail in the logged text.
    for (Renderer* renderer : prefab.GetAllInChildren<Renderer>(true))
        renderer->SetSharedMaterial(&Keep(Material::Make(renderer->Type().name)));
    stage::LookFlat(64, 20);
    theFrameLog.isOn = true;

    using Effect = SpeedLifeParticleController;
    auto film = [&] {
        // The same seed before each film makes the particles repeat exactly, so that any
        // difference in the text comes from state left in the instance.
        thePresentationRandom.Seed(5);
        auto& effect = Spawn<Effect>(prefab);
        std::string frames = Draws();
        for (int frame = 0; frame < 8; ++frame) {
            effect.SetPosition({frame * 0.5f, 0, 0});
            Run(1);
            frames += Draws();
        }
        CHECK(!effect.bIsDisableCheck);
        CHECK(effect.GetComponent<ParticleSystem>()->SortingOrder() == 2);
        effect.Destroy();
        return frames;
    };
    const std::string fresh = film();
    // Without this, the comparison could succeed although the trail had drawn nothing at all.
    CHECK(fresh.find("TrailRenderer") != std::string::npos);

    Transform& slot = Scenes::Active().Add("slot").GetTransform();
    const std::function<void(Effect&)> uses[] = {[](Effect& e) { e.SetSpeed(9); }, [](Effect& e) { e.Pause(); },
        [](Effect& e) { e.OnFreezed(true); }, [](Effect& e) { e.SetLaunchDuration(7); }, [](Effect& e) { e.Play(); },
        [](Effect& e) { e.SetRenderOrder(-5, true); }, [](Effect& e) { e.SetDisableCheck(true); },
        [](Effect& e) { e.EnableTrailEmitting(false); }, [](Effect& e) { e.SetUnActive(); },
        [](Effect& e) { e.SetPlayLifeTimeScale(0, Vector3::One); }, [](Effect& e) { e.SetLifeTime(0.5f); },
        [&](Effect& e) { e.BindSlot(&slot, Vector3::One, Vector3::One, ESlotBindBit::All); }};
    engine::Random chance(3);
    for (int round = 0; round < 25; ++round) {
        auto& effect = Spawn<Effect>(prefab);
        // An act such as the lifetime of 0.5 s can end the effect during the frames that follow.
        // From then on it belongs to the pool, so no further act may touch it.
        for (int i = 0; i < 5 && !effect.IsRecyled(); ++i) {
            uses[chance.Range(0, static_cast<int>(std::size(uses)))](effect);
            Run(chance.Range(0, 3));
        }
        effect.Destroy();
        // The doubled parentheses keep doctest from taking the comparison apart and printing both
        // films, which hold all vertices of nine frames, on a failure.
        REQUIRE((film() == fresh));
    }
}

TEST_CASE_FIXTURE(EffectStage, "warning effect: its property reaches 1 at half of the lifetime, in each use") {
    SceneObject& prefab =
        Prefab(R"({"type": "WaringParticleController", "propertyName": "_Fill"}, {"type": "MeshRenderer"})");
    prefab.Get<Renderer>()->SetSharedMaterial(&Keep(Material::Make("warning")));

    for (int use = 0; use < 2; ++use) {
        auto& warning = Spawn<ParticleController>(prefab);
        warning.SetLifeTime(4);
        Run(8);
        // After 1 s of 4 the value is 1/3 and not 1/2, so it does not rise evenly. Both checks
        // match the time elapsed over the time left: 1 / 3 here, and 2 / 2 = 1 at the half.
        CHECK(warning.GetFloat("_Fill") == doctest::Approx(1 / 3.0));
        Run(8);
        CHECK(warning.GetFloat("_Fill") == 1);
        CHECK(FramesToEnd(warning) == 16);
    }
}

TEST_CASE_FIXTURE(EffectStage, "effect with actions: the end clip delays the recycling once") {
    SceneObject& prefab = Prefab(
        R"({"type": "ParticleControllerWithAction", "clipPlay": true, "endActionClipInv": true, "fDelayTime": 1})",
        R"({"name": "bone"})");
    auto& authored = *prefab.Get<ParticleControllerWithAction>();
    // The clips are set on the prefab, before the first spawn, so that its instances come with
    // them.
    authored.startActionClip = authored.endActionClip = &SlidingClip();

    auto& effect = Spawn<ParticleController>(prefab);
    Run(3);
    CHECK(SlideOf(effect.Owner()) == 3);
    effect.Destroy();
    Run(2);
    // The inverted end clip begins at its far end and not where the start clip had stopped: 8 - 2
    // = 6, where running back from 3 would give 1.
    CHECK(SlideOf(effect.Owner()) == 6);
    // The delay of 1 s is 8 frames, of which two have passed.
    CHECK(FramesToEnd(effect) == 6);

    auto& again = Spawn<ParticleController>(prefab);
    again.Destroy();
    CHECK(!again.IsRecyled());
    // The first call starts the delay, and a second one during it recycles at once instead of
    // starting it again.
    again.Destroy();
    CHECK(again.IsRecyled());

    auto& withoutAnimator = Spawn<ParticleController>(
        Prefab(R"({"type": "ParticleControllerWithAction", "endAction": 5, "fDelayTime": 1})"));
    // With neither clips nor an animator nothing could play the end, so the delay of 1 s is
    // skipped.
    withoutAnimator.Destroy();
    CHECK(withoutAnimator.IsRecyled());
}

TEST_CASE_FIXTURE(EffectStage, "effect with actions: what only the end clip moves is back in place at the next use") {
    SceneObject& prefab =
        Prefab(R"({"type": "ParticleControllerWithAction", "clipPlay": true, "fDelayTime": 1})", R"({"name": "bone"})");
    auto& authored = *prefab.Get<ParticleControllerWithAction>();
    // This clip has a track for "ring" only. It therefore cannot put back the bone that the end
    // clip has moved, and the reset has to come from elsewhere.
    authored.startActionClip = &ReadClip(R"({"tracks": [{"path": "ring", "scale": [[0, [1, 1, 1]]]}]})");
    authored.endActionClip = &SlidingClip();
    for (int use = 0; use < 2; ++use) {
        auto& effect = Spawn<ParticleController>(prefab);
        CHECK(SlideOf(effect.Owner()) == 0);
        effect.Destroy();
        CHECK(FramesToEnd(effect) == 8);
    }
}

TEST_CASE_FIXTURE(EffectStage, "effect with actions: an animator plays the end state, and the next use starts afresh") {
    SceneObject& prefab = Prefab(R"({"type": "ParticleControllerWithAction", "fDelayTime": 1},
        {"type": "Animator", "controller": {"layers": [{"states": [{"name": "Glow"}, {"name": "Fade"}]}]}})");
    // The end state is stored as the hash of its name, in an int, hence the cast.
    prefab.Get<ParticleControllerWithAction>()->endAction = static_cast<int>(HashName("Fade"));

    for (int use = 0; use < 2; ++use) {
        auto& effect = Spawn<ParticleController>(prefab);
        Animator& animator = *effect.GetComponent<Animator>();
        Run(1);
        CHECK(animator.CurrentState().shortNameHash == HashName("Glow"));

        effect.Destroy();
        Run(1);
        CHECK(animator.CurrentState().shortNameHash == HashName("Fade"));
        // One of the 8 frames of the delay has already gone into reaching the end state.
        CHECK(FramesToEnd(effect) == 7);
    }
}

TEST_CASE_FIXTURE(EffectStage, "particle controller: with the terrain bit it lies on the ground below its slot") {
    battle.AddGround();
    auto& ground = stage::Place<BoxCollider>({0, 1, 0});
    ground.SetSize({10, 2, 10});
    ground.Owner().layer = Layers::Index("PhysicLayer");
    Transform& slot = Scenes::Active().Add("slot").GetTransform();
    slot.SetPosition({1, 6, 3});

    auto& effect = Spawn<ParticleController>(Prefab(Controller));
    effect.BindSlot(&slot, {}, {}, ESlotBindBit(uint8_t(ESlotBindBit::Position) | uint8_t(ESlotBindBit::TerrainY)));
    Run(1);
    // The box is 2 high around y = 1, so its top is at 2. The effect takes x and z from the slot
    // and y from that top, not the slot's 6.
    CHECK(Distance(effect.GetPosition(), Vector3{1, 2, 3}) < 0.01f);
}

TEST_CASE_FIXTURE(EffectStage, "effects: they leave the random numbers of the battle alone") {
    // A copy of the generator goes on from the same state. If an effect had drawn even one number
    // from the original, the two next numbers would differ.
    engine::Random untouched = theRandom;
    Spawn<ParticleController>(Prefab(Controller + Endless));
    Spawn<ChainLightning>(Prefab(R"({"type": "ChainLightning"}, {"type": "LineRenderer"})")).SetEnd({9, 0, 0}, nullptr);
    Run(3);
    CHECK(theRandom.Next() == untouched.Next());
}

TEST_CASE_FIXTURE(EffectStage, "UI effect: it hides when everything has stopped, and plays again") {
    const SceneObject& prefab = Prefab(R"({"type": "UIParticleController", "bPlayEndHide": true,
        "arrSystems": ["fx"], "arrDoTweens": ["fx"]}, {"type": "ParticleSystem", "duration": 2},
        {"type": "TweenAnimation", "duration": 0.5, "loops": 5})");
    auto& effect = *prefab.Clone().Get<UIParticleController>();
    // The longer of the two parts counts: five loops of 0.5 s make 2.5 s, against 2 s for the
    // particles. That is 20 frames, and the object hides in the 21st.
    CHECK(effect.GetDuration() == 2.5f);

    for (int use = 0; use < 2; ++use) {
        effect.Play();
        Run(20);
        CHECK(effect.Active());
        Run(1);
        CHECK(!effect.Owner().IsActiveSelf());
    }
}

TEST_CASE_FIXTURE(EffectStage, "jump checker: a jump rewinds the systems in the next frame") {
    SceneObject& object = Prefab(R"({"type": "ParticleDiffChecker", "arrTrails": ["fx"], "arrSystems": ["fx"]},
        {"type": "TrailRenderer"})" +
        Endless)
                              .Clone();
    Run(4);
    object.GetTransform().SetPosition({101, 0, 0});
    Run(1);
    // In the frame of the jump the system still goes on, 5 * 0.125 s. The rewind comes one frame
    // later, and that frame already plays 0.125 s of the new run.
    CHECK(object.Get<ParticleSystem>()->Time() == 0.625);
    Run(1);
    CHECK(object.Get<ParticleSystem>()->Time() == 0.125);
    CHECK(object.Get<TrailRenderer>()->Points().size() == 1);
}

TEST_CASE_FIXTURE(EffectStage, "lightning: 2^k + 1 points with exact ends, and a reused bolt shows nothing") {
    const std::string line = R"(, {"type": "LineRenderer"})";
    // The fork names the root as its own child chain, so the two refer to each other, and an
    // update that followed the links blindly would not return.
    SceneObject& prefab = Prefab(R"({"type": "ChainLightning", "childChains": ["fx/fork"]})" + line,
        R"({"name": "fork", "components": [{"type": "ChainLightning", "childChains": ["fx"]})" + line + "]}");
    auto& bolt = Spawn<ChainLightning>(prefab);
    const std::vector<Vector3>& points = bolt.m_lineRender->positions;
    const std::vector<Vector3>& fork = bolt.childChains[0]->m_lineRender->positions;

    bolt.SetStart({1, 0, 0}, nullptr);
    Run(1);
    // A bolt needs both ends before it draws.
    CHECK(points.empty());

    Transform& target = Scenes::Active().Add("target").GetTransform();
    target.SetPosition({9, 1, 2});
    bolt.SetStart({}, &target);
    bolt.SetEnd({1, 2, 3}, nullptr);
    // The counts are 2^k + 1 with k = 0, 0, 2, 12 and 4. Halving 1e30 down to 1e-30 would take
    // about 200 steps, so the depth must have a limit, and a detail of 0 gives a straight line.
    // The last case follows the largest one to show that the list shrinks again.
    const std::tuple<float, float, size_t> cases[] = {
        {1, 1, 2}, {15, 0, 2}, {2, 1, 5}, {1e30f, 1e-30f, 4097}, {15, 1, 17}};
    for (auto [displacement, detail, count] : cases) {
        bolt.displacement = displacement;
        bolt.detail = detail;
        Run(1);
        CHECK(points.size() == count);
        // The points run from the end to the start: the first is the fixed end, the last is the
        // target that SetStart was given.
        CHECK(points.front() == Vector3{1, 2, 3});
        CHECK(points.back() == Vector3{9, 1, 2});
    }
    CHECK(fork.back() == points.back());
    // The fork shares the ends but has its own random points in between.
    CHECK(fork != points);

    const std::vector<Vector3> last = points;
    theClock.timeScale = 0;
    bolt.Update(); // in a whole frame, the framework would set the time scale
    CHECK(points == last);
    theClock.timeScale = 1;

    bolt.Destroy();
    // The pool has to hand out the same instance, or the empty lists below would prove nothing
    // about reuse.
    CHECK(&Spawn<ChainLightning>(prefab) == &bolt);
    Run(1);
    CHECK(points.empty());
    CHECK(fork.empty());
}
