/*
 * Drives an Animator through whole engine steps and compares its current state and normalized time
 * as text. MakeAnimator builds a fresh figure from a prefab, Frame advances it by a quarter
 * second, and Reporter behaviours log their enters and exits in `heard`. Together they show when
 * requests take effect, in what order callbacks come, and what survives disabling or deactivating.
 */
#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorStateBehaviour.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneText.h"

#include <doctest/doctest.h>

using namespace engine;

namespace {

// Shared by all Reporters and kept between test cases, so clear it before a check unless nothing
// has been logged yet.
std::string heard;

class Reporter : public AnimatorStateBehaviour {
    TYPE(Reporter, AnimatorStateBehaviour)
public:
    void OnStateEnter(Animator& animator) override {
        heard += "+" + state;
        if (state == "Hit" && isFragile) animator.Owner().SetActive(false);
    }
    void OnStateExit(Animator&) override { heard += "-" + state; }
    static inline bool isFragile = false;
};
REGISTER(Reporter)

Animator& MakeAnimator() {
    SceneObject* hero = nullptr;
    const std::string error = ReadPrefab(R"({"name": "hero", "components": [
        {"type": "Animator", "controller": {
            "layers": [{"states": [{"name": "Idle", "length": 2}, {"name": "Run", "length": 0.5},
                {"name": "Hit", "speedParameter": "Pace"}]}, {"name": "Face"}],
            "parameters": [{"name": "Pace", "value": 1}]}},
        {"type": "Reporter", "state": "Idle"}, {"type": "Reporter", "state": "Run"}, {"type": "Reporter", "state": "Hit"}]})",
        hero);
    REQUIRE(error == "");
    // The returned animator belongs to the clone, so the prefab can go right away.
    Animator& animator = *hero->Clone().Get<Animator>();
    DestroyNow(hero);
    return animator;
}

const uint32_t Idle = HashName("Idle"), Run = HashName("Run"), Hit = HashName("Hit"), Pace = HashName("Pace");

// Steps a quarter of a second. Returns the current state and its normalized time: "Run 0.5".
std::string Frame(Animator& animator) {
    Engine::Step(0.25);
    const AnimatorStateInfo info = animator.CurrentState();
    // A hash other than Idle or Run shows as Hit, even the 0 of no state.
    const char* name = info.shortNameHash == Idle ? "Idle " : info.shortNameHash == Run ? "Run " : "Hit ";
    return name + FormatNumber(info.normalizedTime);
}

}

TEST_CASE("animator: the old state stays current until the new one has faded in") {
    Animator& animator = MakeAnimator();
    // The first step enters Idle at 0 without advancing it. The next one adds 0.25 s of its 2 s,
    // hence 0.125.
    CHECK(Frame(animator) == "Idle 0");
    animator.CrossFadeInFixedTime(Run, 0.5f, 0, 0.125f);
    CHECK(!animator.IsInTransition()); // requests wait for the evaluation
    CHECK(Frame(animator) == "Idle 0.125");
    CHECK(animator.IsInTransition());
    CHECK(Frame(animator) == "Idle 0.25");
    // Run began 0.125 s in and got two more steps of 0.25 s. The fade of 0.5 s is then over, so
    // Run becomes current and Idle exits.
    CHECK(Frame(animator) == "Run 1.25"); // 0.625 s of 0.5 s
    CHECK(heard == "+Idle+Run-Idle");

    heard.clear();
    animator.CrossFadeInFixedTime(Idle, 1);
    Frame(animator);
    animator.CrossFadeInFixedTime(HashName("Base Layer.Hit"), 0); // replaces the running fade
    CHECK(Frame(animator) == "Hit 0");
    // A fade that is cut off ends both of its states, so Idle and Run exit once Hit has entered.
    CHECK(heard == "+Idle+Hit-Idle-Run");
    CHECK(animator.CurrentState().fullPathHash == HashName("Base Layer.Hit"));

    animator.PlayInFixedTime(Run, 0, 0.25f);
    // An evaluation of zero seconds carries out the request without advancing time: 0.25 s of 0.5
    // s is 0.5.
    animator.Evaluate(0);
    CHECK(animator.CurrentState().normalizedTime == 0.5f);
}

TEST_CASE("animator: its speed and a speed parameter scale the time") {
    Animator& animator = MakeAnimator();
    Frame(animator);
    animator.speed = 2;
    CHECK(Frame(animator) == "Idle 0.25");
    animator.speed = 0;
    CHECK(Frame(animator) == "Idle 0.25");
    animator.speed = 1;
    animator.PlayInFixedTime(Hit);
    Frame(animator);
    REQUIRE(animator.Parameters() == std::vector{Pace});
    animator.SetFloat(Pace, 3);
    animator.SetFloat(HashName("Missing"), 3);
    CHECK(animator.GetFloat(Pace) == 3);
    CHECK(animator.GetFloat(HashName("Missing")) == 0);
    // 0.25 s at speed 3 gives 0.75, as Hit has no length of its own and counts as one second.
    CHECK(Frame(animator) == "Hit 0.75");
}

TEST_CASE("animator: unknown layers and states are ignored") {
    Animator& animator = MakeAnimator();
    CHECK(animator.HasState(0, Run));
    for (int layer : {-1, 1, 2}) { // the second layer has no states
        CHECK(!animator.HasState(layer, Run));
        animator.CrossFadeInFixedTime(Run, 0, layer);
        CHECK(animator.CurrentState(layer).shortNameHash == 0);
    }
    animator.CrossFadeInFixedTime(HashName("Fly"), 0);
    CHECK(Frame(animator) == "Idle 0");
    animator.controller = nullptr;
    Engine::Step(1);
    CHECK(animator.CurrentState().length == 0);
}

TEST_CASE("animator: keeps its time while disabled and restarts after its object was inactive") {
    Animator& animator = MakeAnimator();
    Frame(animator);
    animator.PlayInFixedTime(Run);
    Frame(animator);
    CHECK(Frame(animator) == "Run 0.5");
    animator.SetEnabled(false);
    CHECK(Frame(animator) == "Run 0.5");
    animator.SetEnabled(true);
    CHECK(Frame(animator) == "Run 1");
    animator.Owner().SetActive(false);
    // Deactivating drops Run for the first state, while disabling above kept it.
    CHECK(Frame(animator) == "Idle 0");
    animator.Owner().SetActive(true);
    CHECK(Frame(animator) == "Idle 0");
    CHECK(Frame(animator) == "Idle 0.125");

    Reporter::isFragile = true; // a behaviour deactivates the object during the evaluation
    heard.clear();
    animator.PlayInFixedTime(Hit);
    // Entering Hit switches the object off in mid-evaluation. The animator must come out reset,
    // and Idle's exit is no longer reported.
    CHECK(Frame(animator) == "Idle 0");
    CHECK(heard == "+Hit");
}
