/*
 * Checks that pooled effects carry nothing over from one user to the next, and that position
 * tweens survive changes in the middle of a flight. The main case runs a table of effects: each is
 * spawned three times from one prefab, sampled for twelve frames, disturbed and given back, and
 * every use must give the same samples as the first. The other cases cover the opposite risk, that
 * a reset wipes what the new user has already set, as well as flights whose target or points
 * change. A flight of one second takes eight frames here.
 */
#include "engine/effects/ParticleSystem.h"
#include "render/effects/EffectStage.h"
#include "render/effects/materials/PropertyBehaviors.h"
#include "render/effects/motion/ClipPlayers.h"
#include "render/effects/motion/PositionTween.h"
#include "ui/tween/TweenAnimation.h"

using namespace morvane;

namespace {
// Quad ends with a comma because another component has to follow it in the list.
const std::string Quad = R"({"type": "MeshFilter"}, {"type": "MeshRenderer"}, )", Bone = R"({"name": "bone"})";

// The fields are pasted in behind the curve, so they must be empty or begin with a comma.
std::string Fade(const std::string& fields) {
    return Quad + R"({"type": "PropertyFloatBehavior", "strPropertyName": "_Fade", "start": 1, "loopCount": 0,
        "curve": {"keys": [[0, 0, 1, 1], [1, 1, 1, 1]]})" +
        fields + "}";
}
float FadeOf(AInstanceAble& able) {
    const auto& renderer = *able.GetComponent<MeshRenderer>();
    // A value of 0 in the block counts as not set and falls back to the shared material, so one
    // reader serves both ways of fading.
    const float inBlock = renderer.PropertyBlock().Get<float>("_Fade");
    return inBlock != 0 ? inBlock : renderer.SharedMaterial()->Get<float>("_Fade");
}
// Needs a child named bone that has a PositionTween, since neither lookup is checked.
PositionTween& ChildTween(AInstanceAble& able) { return *able.Owner().Find("bone")->Get<PositionTween>(); }
}

TEST_CASE_FIXTURE(EffectStage, "pooled effects: every use looks like the first") {
    struct Case {
        std::string name, components, children;
        std::function<float(AInstanceAble&)> look;
        std::function<void(AInstanceAble&)> use = [](AInstanceAble&) {}; // at the end of each use
    };
    int calls = 0;
    const Case cases[] = {{"fade in the block", Fade(R"(, "bUseBlock": true)"), "", FadeOf},
        {"fade in the shared material", Fade(""), "", FadeOf},
        {"clip", R"({"type": "AnimactionPlayer", "autoPlay": true})", Bone,
            [](AInstanceAble& able) { return SlideOf(able.Owner()); }},
        {"flight", R"({"type": "PositionTween", "PlayOnAwake": true, "isLoop": false, "EndPos": [8, 0, 0]})", "",
            [](AInstanceAble& able) { return able.GetPosition().x; },
            [](AInstanceAble& able) {
                // Leaves a flight of 9 s along y unfinished. If it outlived the recycling, the
                // next use would not show the authored motion along x.
                able.GetComponent<PositionTween>()->Play({}, Vector3{0, 5, 0}, 9);
            }},
        {"flight of a child", "",
            R"({"name": "bone", "position": [2, 0, 0], "components": [{"type": "PositionTween", "isLoop": false}]})",
            [](AInstanceAble& able) { return SlideOf(able.Owner()); },
            [&](AInstanceAble& able) {
                // Only 3 of the 8 frames run before the instance is given back. If the flight or
                // its callback lived on, it would complete during the 12 frames of the next use
                // and raise calls, which has to be 0 at the end.
                ChildTween(able).OnCompleteAction = {this, [&] { ++calls; }};
                ChildTween(able).Play({}, Vector3{8, 0, 0}, 1);
                Run(3);
            }},
        {"tween", "", R"({"name": "bone", "components": [
                {"type": "TweenAnimation", "property": 1, "to": {"property1": 8}}]})",
            [](AInstanceAble& able) { return SlideOf(able.Owner()); },
            [](AInstanceAble& able) { able.Owner().Find("bone")->Get<TweenAnimation>()->Rewind(); }},
        {"sparkle that hides", "", R"({"name": "bone", "components": [
                {"type": "UIParticleController", "bPlayEndHide": true, "arrSystems": ["fx/bone"]},
                {"type": "ParticleSystem", "duration": 0.5, "bursts": [[0, 9]], "startLifetime": [0.5, 0.5]}]})",
            [](AInstanceAble& able) {
                // The particles live for 0.5 s and the controller then hides the bone, all within
                // the 12 frames. A later use shows the same counts only if the bone is visible
                // again and the burst is repeated.
                return static_cast<float>(able.Owner().Find("bone")->Get<ParticleSystem>()->ParticleCount());
            }},
        {"actions", R"({"type": "VirtualActions", "Actions": [{"action": "open"}, {"action": "shut"}]})", Bone,
            [](AInstanceAble& able) { return SlideOf(able.Owner()); },
            [&](AInstanceAble& able) {
                auto& actions = *As<VirtualActions>(&able);
                // Both clips slide the bone away from its authored place, and the last one is
                // still playing when the instance is given back. The next use plays no action, so
                // its bone must stay where the first use had it.
                for (VirtualActions::Action& action : actions.Actions) {
                    action.clip = &SlidingClip();
                    actions.Play(action.action);
                    Run(3);
                }
            }}};

    for (const Case& test : cases) {
        CAPTURE(test.name);
        SceneObject& prefab = Prefab(test.components, test.children);
        // The clip and the material are set on the prefab before the first spawn, so that all uses
        // share them. Each case has its own material, which keeps a fade in the shared material
        // out of the other cases.
        if (auto* player = prefab.Get<AnimactionPlayer>()) player->clip = &SlidingClip();
        if (auto* renderer = prefab.Get<MeshRenderer>())
            renderer->SetSharedMaterial(&Keep(Material::Make("plain", Shader::Colored())));

        std::vector<float> first;
        for (int use = 1; use <= 3; ++use) {
            auto& able = Spawn<AInstanceAble>(prefab);
            std::vector<float> looks;
            for (int frame = 0; frame < 12; ++frame) {
                Run(1);
                looks.push_back(test.look(able));
            }
            if (use == 1) first = looks;
            // The samples are compared without tolerance: a later use must repeat the first one
            // exactly, frame by frame.
            CHECK(looks == first);
            test.use(able);
            able.Destroy();
            // The later uses test a reset only if the instance really went back to the pool.
            REQUIRE(able.IsRecyled());
        }
    }
    CHECK(calls == 0);
}

TEST_CASE_FIXTURE(EffectStage, "position tween: a flight that the next user begins while it is hidden goes on") {
    SceneObject& prefab =
        Prefab("", R"({"name": "bone", "active": false, "components": [{"type": "PositionTween", "isLoop": false}]})");
    int calls = 0;
    for (int use = 1; use <= 2; ++use) {
        CAPTURE(use);
        // Play runs while the bone is still inactive. Showing the bone afterwards must not reset
        // the flight, and after 4 of 8 frames it is halfway, at 4.
        auto& able = Spawn<AInstanceAble>(prefab, [](AInstanceAble& spawned) {
            ChildTween(spawned).Play(Vector3{}, {8, 0, 0}, 1);
        });
        SceneObject& bone = *able.Owner().Find("bone");
        bone.SetActive(true);
        Run(4);
        CHECK(SlideOf(able.Owner()) == 4);
        // The first use sets a callback and is given back halfway. The second completes its
        // flight, so a callback left over from the first would be counted.
        if (use == 2) Run(8);
        else ChildTween(able).OnCompleteAction = {this, [&] { ++calls; }};
        bone.SetActive(false);
        able.Destroy();
    }
    CHECK(calls == 0);
}

TEST_CASE_FIXTURE(EffectStage, "pooled effects: what the callback sets on an instance below a closed panel stays") {
    SceneObject& panel = Scenes::Active().Add("panel", false);
    SceneObject& prefab = Prefab("",
        R"({"name": "bone", "components": [
            {"type": "PositionTween", "isLoop": false, "PlayOnAwake": true, "EndPos": [8, 0, 0]}]})");
    for (int use = 1; use <= 2; ++use) {
        CAPTURE(use);
        int calls = 0;
        AInstanceAble* able = nullptr;
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance(&prefab, true);
        // The parent is closed, so the instance is not active when the callback sets its action.
        // The tween first wakes when the panel opens, and must then keep that action and still
        // play its authored flight.
        request->pByParent = &panel.GetTransform();
        request->OnCallback = {this, [&](InstanceOperiaon& done) {
                                   able = done.GetAble();
                                   ChildTween(*able).OnCompleteAction = {this, [&calls] { ++calls; }};
                               }};
        while (!able) Run(1);
        panel.SetActive(true);
        Run(10);
        CHECK(calls == 1);
        // The instance is given back before the panel closes, and the next pass then spawns below
        // a closed panel again. The action refers to calls, which lives only for this pass.
        able->Destroy();
        panel.SetActive(false);
    }
}

TEST_CASE_FIXTURE(
    EffectStage, "position tween: one that its completion sends on is destroyed only after the last flight") {
    const Ref<PositionTween> tween = &stage::Place<PositionTween>();
    tween->isLoop = false;
    tween->bAutoDestroy = true;
    int flights = 1;
    tween->OnCompleteAction = {this, [&] {
                                   // The first completion raises flights to 2 and starts the way
                                   // back; the second raises it to 3 and starts nothing, so
                                   // bAutoDestroy may then take effect.
                                   if (++flights == 2) tween->Play(tween->EndPos, {}, 1);
                               }};
    tween->Play(Vector3{}, Vector3::One, 1);
    // Two flights of 8 frames end at frame 16. The tween must therefore still exist after 15
    // frames and be gone after 17.
    Run(15);
    CHECK(tween);
    Run(2);
    CHECK(!tween);
}

TEST_CASE_FIXTURE(EffectStage, "position tween: new points replace an earlier target") {
    auto& tween = stage::Place<PositionTween>();
    tween.isLoop = false;
    tween.SpeedCurve = AnimationCurve(); // without keys it counts as none
    Transform& target = Scenes::Active().Add("target").GetTransform();
    target.SetPosition({8, 0, 0});
    tween.Play(nullptr, &target, 1);
    Run(8);
    // The first flight followed a Transform. If the tween kept it, the second would head for {8,
    // 0, 0} again instead of passing {0, 4, 0} halfway.
    tween.Play(Vector3{}, {0, 8, 0}, 1);
    Run(4);
    CHECK(IsClose(tween.GetTransform().Position(), {0, 4, 0}));
}

TEST_CASE_FIXTURE(EffectStage, "position tween: it flies on to where its target has ended") {
    auto& tween =
        *Spawn<AInstanceAble>(Prefab(R"({"type": "AInstanceAble"}, {"type": "PositionTween", "isLoop": false})"))
             .GetComponent<PositionTween>();
    SceneObject& target = Scenes::Active().Add("target");
    target.GetTransform().SetPosition({8, 0, 0});
    tween.Play(nullptr, &target.GetTransform(), 1);
    Run(4);
    DestroyNow(&target);
    Run(3);
    // With zero tangents, t = 7/8 gives 8 * (3 * 1/8 * 49/64 + 343/512), about 7.66. A tween that
    // stopped when its target was destroyed would still be at 4.
    CHECK(tween.GetTransform().LocalPosition().x > 7);
}

TEST_CASE_FIXTURE(EffectStage, "virtual actions: an action without a clip plays none") {
    auto& chest = Spawn<VirtualActions>(Prefab(R"({"type": "VirtualActions", "Actions": [
        {"action": "open", "node": "fx/lid"}, {"action": "rest", "node": "fx/box"}]})",
        R"({"name": "lid", "children": [{"name": "bone"}]}, {"name": "box", "children": [{"name": "bone"}]})"));
    chest.Actions[0].clip = &SlidingClip();
    chest.Play("open");
    Run(3);
    // The clip of open is still running here. It must not pass to the bone of the box, whose
    // action has no clip.
    chest.Play("rest");
    Run(3);
    CHECK(SlideOf(*chest.Actions[1].node) == 0);
}
