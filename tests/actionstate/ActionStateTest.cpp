/*
 * Plays single action states step by step and compares what they report, word for word, with the
 * expected text. The usual path is to build a state from JSON or from a core, start it with Begin,
 * move it with Run or Update, and read the trace with Take, which also empties it, so the next
 * check sees only what came later. Tests that draw their own random numbers use fixed seeds and
 * repeat exactly. Where the state itself draws, the checks allow a spread. Callbacks that end,
 * restart or free a state while it reports are covered as well.
 */
#include "actionstate/StateFixture.h"
#include "Allocations.h"

#include <map>
#include <random>

using namespace morvane;

REGISTER(BattleGame)

static void AddTriggerEvent(ActionStateCore& core, int id, float time) {
    EventPtr event = ActionEventCore::NewEvent(EEventType::Trigger);
    // StateTrace names an event by this id, so it is what later appears as "fire3" or "stop3".
    As<TriggerEventParameter>(event.get())->idValue = id;
    event->triggetTime = time;
    core.action_event_core.AddEvent(std::move(event));
}

TEST_CASE_FIXTURE(StateFixture, "action state: events fire once a pass and in time order, whatever the steps") {
    std::mt19937 random(1);
    for (int round = 0; round < 200; ++round) {
        // Times are whole milliseconds, so the oracle can visit every one of them.
        const int duration = 50 + static_cast<int>(random() % 900), passes = 1 + static_cast<int>(random() % 4);
        // Keyed by time: if two ids draw the same millisecond, the later one replaces the earlier,
        // so no order among equal times has to be expected.
        std::map<int, int> idAt;
        for (int id = 0; id < 6; ++id) idAt[static_cast<int>(random() % duration)] = id;

        ActionStateCore core;
        core.duration = static_cast<float>(duration) / 1000;
        core.loop = static_cast<int16_t>(passes);
        // Adds the latest event first, so the order of insertion is the reverse of the order in
        // which the events have to fire.
        for (auto at = idAt.rbegin(); at != idAt.rend(); ++at)
            AddTriggerEvent(core, at->second, static_cast<float>(at->first) / 1000);

        ActionState& state = State(core);
        Begin(state);
        std::vector<std::string> expected;
        for (int now = 0; now < passes * duration;) {
            // Shorter than one pass, so a step crosses at most one end of a pass. It may be 0, and
            // then nothing may fire. With a duration of 100 and `now` at 90, a step of 30 visits
            // the ticks 90 to 119, which are 90 to 99 of this pass and 0 to 19 of the next, if
            // there is one.
            const int step = static_cast<int>(random() % duration);
            for (int tick = now; tick < std::min(now + step, passes * duration); ++tick)
                if (idAt.contains(tick % duration)) expected.push_back("fire" + std::to_string(idAt[tick % duration]));
            now += step;

            // The state has only played up to the previous `now`, which the loop condition keeps
            // below the total.
            REQUIRE(state.IsRunning());
            // Ten raw units make a millisecond: a step of 25 becomes 250 raw, or 0.025 seconds.
            // Whole numbers add up exactly, so the state and the ticks cannot drift apart over
            // many steps.
            state.Update(FFloat::Raw(step * 10));
            // The fires stay in the trace from step to step, as they do in `expected`, so each
            // comparison covers the whole run so far.
            std::erase_if(trace.words, [](const std::string& word) { return !word.starts_with("fire"); });
            REQUIRE(trace.words == expected);
        }
        CHECK_FALSE(state.IsRunning());
        // The next round starts with an empty `expected`, so the trace has to be empty, too.
        trace.Take();
    }
}

TEST_CASE_FIXTURE(
    StateFixture, "action state: a loop re-arms unlimited events only, and stop-triggers fire at the end") {
    ActionState& state = StateJson(R"({"duration": 0.25, "loop": 2,
        "action_event_core": {"Triggers": [{"idValue": 1}, {"idValue": 2, "triggetTime": 0.1, "totalTriggertCount": 5},
            {"idValue": 3, "triggetTime": 9, "actionWithBit": 32}]},
        "action_property_data": [{"strName": "push", "fTriggerTime": 0.2}, {"strName": "onHit", "fTriggerTime": -1}]})");
    Begin(state);
    state.GetOnHitActorLayerMapArray().Add(EVolumeType::Attack, 0, 7);

    // The third step goes from 0.2 to 0.3. It activates push at 0.2 and ends the first pass at
    // 0.25, where event 3 fires although its own time of 9 lies far beyond the pass. The remaining
    // 0.05 belongs to the second pass, in which event 1 fires again.
    Run(state, 3);
    CHECK(trace.Take() == "begin fire1 fire2 push loop fire3 stop1 stop2 fire1");
    CHECK(state.GetDelta() == 0.05f);
    // The hit was recorded after Begin, so it is the new pass that has dropped it.
    CHECK(state.GetHitActorCount() == 0);

    Run(state, 5);
    // Event 2, limited to 5, and push have had their turn in the first pass and stay silent in the
    // second.
    CHECK(trace.Take() == "end fire3 stop1");
    CHECK(state.GetDelta() == 0.25f);
    CHECK(state.FindActionStateProperty(1)->propertyData.strName == "onHit");
    CHECK(state.FindActionStateProperty(0) == nullptr);

    // Fires everything regardless of its time, including what has fired before and onHit, whose
    // time of -1 no step has reached.
    state.TriggerEventAndActionProperty(true, nullptr);
    CHECK(trace.Take() == "fire1 fire2 fire3 onHit push");
}

TEST_CASE_FIXTURE(StateFixture, "action state: the loop count and its override set the number of passes") {
    struct Case {
        int16_t loop, overrideLoop;
        int passes;
    };
    // An override of -1 leaves the loop count as it is. A loop of 0 goes on without end even with
    // an override of 3, so its count merely reaches the cap. The cap of 70000 lies above 65536, so
    // that the last case shows a state that stops by itself.
    for (auto [loop, overrideLoop, passes] : {Case{1, -1, 1}, {2, 3, 3}, {0, 3, 70000}, {1, 0, 65536}}) {
        ActionStateCore core;
        core.duration = 1;
        core.loop = loop;
        ActionState& state = State(core);
        // Otherwise the trace would collect words for each pass, tens of thousands of them in the
        // last two cases.
        state.UnRegisterCB(&trace);
        state.SetOverrideLoop(overrideLoop);
        Begin(state);

        int count = 0;
        // The step is as long as the duration, so one update plays one pass and `count` is the
        // number of passes.
        for (; count < 70000 && state.IsRunning(); ++count) state.Update(1);
        CHECK(count == passes);
    }
}

TEST_CASE_FIXTURE(StateFixture, "action state: one without a duration lives for one step inside Begin") {
    ActionState& state = StateJson(R"({"loop": 0, "action_event_core": {"Triggers": [{"idValue": 1}]}})");
    // No Update follows: the whole trace comes out of this call. A loop of 0 does not keep such a
    // state running.
    Begin(state);
    CHECK(trace.Take() == "begin fire1 loop stop1 fire1");
    CHECK_FALSE(state.IsRunning());
}

TEST_CASE_FIXTURE(StateFixture, "action state: refusals skip the later callbacks, not the start or the end") {
    ActionState& state = StateJson(R"({"duration": 1, "action_event_core": {"Triggers": [{"idValue": 1}]}})");
    trace.acceptsBegin = trace.acceptsEnd = false;
    state.GetOnHitActorLayerMapArray().Add(EVolumeType::Attack, 0, 7);

    Begin(state);
    // The hit was recorded before the start, and a refused start leaves it in place.
    CHECK(state.GetHitActorCount() == 1);
    Run(state, 1);
    // The refusal also keeps event 1 from being stopped here. The next Begin makes up for it,
    // which gives the first stop1 of the last trace.
    state.End(0);
    CHECK_FALSE(state.IsRunning());
    CHECK(trace.Take() == "fire1");

    Begin(state);
    Run(state, 10);
    // The second stop1 comes from ten steps of 0.1 reaching the duration of 1. The listener's
    // refusal holds back the word "end", but not this stop.
    CHECK(trace.Take() == "stop1 fire1 stop1"); // it has run its course
}

TEST_CASE_FIXTURE(StateFixture, "action state: a callback that throws costs only its own call") {
    const log::Capture log;
    ActionState& state = StateJson(R"({"duration": 1, "action_event_core": {"Triggers": [{"idValue": 1}]}})");
    StateTrace second;
    // Registered after the fixture's trace, so that one has already thrown, or restarted the
    // state, when the turn comes to `second`.
    state.RegisterCB(&second);
    bool restarts = false;
    trace.onWord = [&](const std::string& word, ActionState& ended) {
        if (word != "end") return;
        // The flag is cleared before the restart, so only one end restarts the state. The last End
        // of this test has to stay an end, or `second` would not hear of it.
        if (std::exchange(restarts, false)) Begin(ended);
        throw std::runtime_error("end");
    };

    Begin(state);
    Run(state, 3);
    state.End(0);
    CHECK(second.Take() == "begin fire1 end stop1");

    // The others are not notified of an end that is followed by a restart.
    Begin(state);
    Run(state, 3);
    restarts = true;
    state.End(0);
    CHECK(state.IsRunning());
    // This stop1 belongs to the run that was ended: the new Begin stops its events before it
    // reports itself.
    CHECK(second.Take() == "begin fire1 stop1 begin");

    Run(state, 1);
    state.End(0);
    CHECK(second.Take() == "fire1 end stop1");
}

TEST_CASE_FIXTURE(StateFixture, "action state: hit-stops in a row halve, and only delay the trace") {
    const char* json = R"({"duration": 0.5, "loop": 2,
        "action_event_core": {"Triggers": [{"idValue": 1, "triggetTime": 0.15}, {"idValue": 2, "triggetTime": 0.4}]}})";
    ActionState &plain = StateJson(json), &stopped = StateJson(json);
    Begin(plain);
    Run(plain, 10);
    const std::string expected = trace.Take();

    Begin(stopped);
    Run(stopped, 2);
    // Too short to take effect. It does not use up a halving either, since the next stop still
    // lasts its full 8 steps.
    stopped.Stuck(0.01f, 0);
    CHECK_FALSE(stopped.IsStuck());
    // Without a normal update in between, 0.8 seconds shrink to 0.4 and then 0.2, which are 8, 4
    // and 2 steps of 0.1. The state's own time stands still at 0.2 meanwhile.
    for (int steps : {8, 4, 2}) {
        stopped.Stuck(0.8f, 0);
        int count = 0;
        for (; stopped.IsStuck(); ++count) stopped.Update(0.1f);
        CHECK(count == steps);
        CHECK(stopped.GetDelta() == 0.2f);
    }

    Run(stopped, 1);
    stopped.Stuck(0.8f, 0);
    CHECK(stopped.GetStuckDuration() == 0.8f); // a normal update resets the divisor
    // Eight steps use up the stop and seven play on. With the two and the one before, that makes
    // the ten steps that `plain` has played.
    Run(stopped, 8 + 7);
    // The ending matches both "stuck" and "unstuck".
    std::erase_if(trace.words, [](const std::string& word) { return word.ends_with("stuck"); });
    CHECK(trace.Take() == expected);
}

TEST_CASE_FIXTURE(StateFixture, "action state: a sequence plays its parts in turn, each at its own speed") {
    ActionState& state = StateJson(R"({"scale_animation_speed": true, "animations": [
        {"duration": 0.2, "scale_speed": 1}, {"duration": 0.4, "scale_speed": 2}, {"duration": 0.1, "scale_speed": 9}],
        "action_event_core": {"Triggers": [{"idValue": 1, "triggetTime": 0.25}]}})");
    Begin(state);
    CHECK(state.GetDuration() == 0.7f);

    // Three steps of 0.1 at speed 1 and one at speed 2 add up to 0.5. The first two reach 0.2,
    // where the second part starts, so its speed takes hold one step later.
    Run(state, 4);
    CHECK(trace.Take() == "begin index1 fire1");
    CHECK(state.GetDelta() == 0.5f);
    // The time within the second part: 0.5 less the 0.2 of the first.
    CHECK(state.GetClampPlayDelta(1) == 0.3f);

    // Goes back to 0.2, where the second part starts. Event 1 at 0.25 lies ahead again and fires a
    // second time. Two steps at speed 2 then reach 0.6, the very end of the part, without entering
    // the third.
    state.ReBeginIndex(1, true, nullptr);
    CHECK(state.GetDelta() == 0.2f);
    CHECK(state.GetRunningTime() == 0); // the part's animation starts over, too
    Run(state, 2);
    CHECK(trace.Take() == "begin fire1");

    state.Update(0.01f);
    // This small step has entered the third part, which asks for a speed of 9 and gets 4.
    CHECK(state.GetAnimationSpeed() == 4);
    Run(state, 1);
    CHECK(trace.Take() == "index2 end stop1");
}

TEST_CASE_FIXTURE(StateFixture, "action state: a limited intro drops out of a loop, also on a pooled state") {
    const char* json = R"({"loop": 0, "animations": [{"duration": 0.3, "externParam": 1}, {"duration": 0.2}]})";
    // The graph is freed at the end of each round, so the second round may be given the same
    // objects again. A sequence that was still shortened would then show up as 0.2 in the first
    // check.
    for (int use = 0; use < 2; ++use) {
        ActionState& state = StateJson(json);
        Begin(state);
        // At 0.6 seconds the duration still counts the intro, though the first pass of 0.5 is
        // over. The seventh step drops its 0.3 and leaves 0.2.
        Run(state, 6);
        CHECK(state.GetDuration() == 0.5f);
        Run(state, 1);
        CHECK(state.GetDuration() == 0.2f);
        ActionNewPool::FreeActionStateGraph(graphs.back().Get());
    }
}

TEST_CASE_FIXTURE(StateFixture, "action state: the other sequence modes choose one animation and its events") {
    // Starts one state several times and returns the index chosen each time. The durations 1, 2
    // and 3 equal the index plus one, so the index and the animation that really plays are checked
    // against each other.
    auto countStarts = [&](int mode, int starts) {
        ActionState& state = StateJson(R"({"seqType": )" + std::to_string(mode) + R"(, "animations": [
            {"duration": 1, "externParam": 2}, {"duration": 2, "externParam": 3}, {"duration": 3, "externParam": 1}],
            "action_event_core": {"Triggers": [{"idValue": 1, "triggerBit": 8192}]}})");
        std::vector<int> chosen;
        for (int i = 0; i < starts; ++i) {
            Begin(state);
            // Drops the words of the start, among them the stop of an event from the run before,
            // so that only the words of the step are compared.
            trace.Take();
            Run(state, 1);
            chosen.push_back(state.GetIndex());
            CHECK(state.GetDuration() == state.GetIndex() + 1);
            CHECK(trace.Take() == (state.GetIndex() == 1 ? "fire1" : ""));
        }
        return chosen;
    };

    // Mode 2 goes round, but starts with the last animation. Mode 3 takes the first one both
    // times.
    CHECK(countStarts(2, 4) == std::vector{2, 0, 1, 2});
    CHECK(countStarts(3, 2) == std::vector{0, 0});

    // Of the draws 0 to 5, the first sequence takes one more than its weight, and the last one less.
    const std::vector<int> drawn = countStarts(1, 600);
    // The weights are 2, 3 and 1. The first animation gets the draws 0 to 2, half of 600, the
    // second gets 3 to 5, and none is left for the third. The standard deviation is about 12, so a
    // spread of 50 is some four times that.
    CHECK(std::abs(std::ranges::count(drawn, 0) - 300) < 50);
    CHECK(std::ranges::count(drawn, 2) == 0);
}

TEST_CASE_FIXTURE(StateFixture, "action state: a relay queue is a random order of the items that pass their roll") {
    ActionState &state = StateJson("{}"), &a = StateJson("{}"), &b = StateJson("{}"), &c = StateJson("{}");
    // The numbers belong to the rolls: 0 and 100 pass each time, 25 in about three rounds of four.
    // The state's own entry is left out, although its 0 would pass.
    const SucceedAction::Items items = {{&state, 0}, {&a, 0}, {&b, 100}, {&c, 25}};

    std::map<ActionState*, int> queued, first;
    for (int round = 0; round < 1000; ++round) {
        state.SetRelaySucceeds(&items, true, 0);
        // Reading the front needs a queue that is not empty, which holds because `a` and `b` are
        // in each one.
        ++first[state.GetRelaySucceeds()->front()];
        while (ActionState* next = state.PopRelaySucceed()) ++queued[next];
    }
    CHECK(queued[&state] == 0);
    CHECK(queued[&a] == 1000);
    CHECK(queued[&b] == 1000);
    CHECK(std::abs(queued[&c] - 750) < 60);
    CHECK(std::abs(first[&a] - first[&b]) < 100);

    state.SetRelaySucceeds(&items, true, 0);
    a.SetRelaySucceeds(state.GetRelaySucceeds());
    a.ClearRelaySucceeds();
    CHECK(state.PopRelaySucceed() == nullptr); // the queue is shared along the chain
}

TEST_CASE_FIXTURE(StateFixture, "action state: frames are active while the step's window touches them") {
    ActionStateGraph& graph = BuildJson(R"({"frames": [
        {"id": 1, "total_volume": [{"min": [1, 0, 0], "max": [2, 1, 1], "flag": 3}]}, {"id": 2, "bodyPartPriority": 5}],
        "stance_desc": [{"stance_name": "default", "stance_action_state_core": [{"duration": 1,
            "frame": [{"frameID": 1, "start": 0.12, "duration": 0.01}, {"frameID": 2, "duration": 0.2}]}]}]})");
    ActionState& state = *graph.GetSingleActionState(EActionStateType::Idle, false);
    Begin(state);
    Run(state, 1);
    CHECK(state.GetFirstFrameByType(EVolumeType::Attack) == nullptr);

    // Frame 1 is active from 0.12 to 0.13, so no step ends inside it. It is found because the
    // second step covers 0.1 to 0.2.
    Run(state, 1);
    std::vector<const BoundFrame*> active;
    state.GetCurrentFrameArray(active);
    REQUIRE(active.size() == 2);
    CHECK(active[0]->id() == 2); // the higher priority

    // The same volume, with x from 1 to 2, is the attack at the origin and the target at targetX.
    // A target at 1 covers 2 to 3 and meets the attack at its edge, and at 4 it covers 5 to 6.
    // Turned around, it covers 2 to 3 at 4, and -1 to 0 at 1.
    auto touches = [&](float targetX, bool isTargetForward) {
        return ActionState::IsIntersect(
            &state, EVolumeType::Attack, {}, true, &state, EVolumeType::Target, {targetX, 0, 0}, isTargetForward);
    };
    CHECK(touches(1, true));
    CHECK_FALSE(touches(4, true));
    CHECK(touches(4, false));
    CHECK_FALSE(touches(1, false));

    // Looks at one moment instead of a step's window. Frame 2 lasts until 0.2 and is already over
    // at 0.2.
    state.UpdateActionFrameByTime(0.2f);
    CHECK(state.FindFrameById(2) == nullptr);
}

TEST_CASE_FIXTURE(StateFixture, "action state: an event that ends or restarts its own state") {
    ActionState& state = StateJson(R"({"duration": 0.1, "loop": 0, "action_event_core": {"Triggers": [
        {"idValue": 1, "triggetTime": 0.01}, {"idValue": 2, "triggetTime": 0.02},
        {"idValue": 3, "triggetTime": 0.03, "actionWithBit": 32}]}})");
    Begin(state);

    SUBCASE("ended: the rest of the window fires once and is stopped, and no further pass begins") {
        trace.onWord = [](const std::string& word, ActionState& state) {
            if (word == "fire1") state.End(0);
        };
        // End runs inside the callback of event 1, so its words come before the step goes on with
        // event 2. The step is longer than a pass of 0.1, yet no loop is reported.
        state.Update(0.15f);
        CHECK(trace.Take() == "begin fire1 end fire3 stop1 fire2 stop2");
    }
    SUBCASE("restarted: the new run fires the event again") {
        trace.onWord = [](const std::string& word, ActionState& state) {
            if (word == "fire1") Begin(state);
        };
        // Each of the two steps is cut short by the restart, so events 2 and 3 do not fire
        // although the step reaches them. Begin itself does not fire event 1, whose time is above
        // 0, so the callback does not call itself.
        Run(state, 2);
        CHECK(trace.Take() == "begin fire1 stop1 begin fire1 stop1 begin");
    }
    SUBCASE("freed with its graph") {
        // The Ref turns empty when the state is freed. `state` is a plain reference and must not
        // be used after that.
        Ref<ActionState> held = &state;
        trace.onWord = [&](const std::string&, ActionState&) { ActionNewPool::FreeActionStateGraph(graphs[0].Get()); };
        Run(state, 1);
        CHECK(trace.Take() == "begin fire1");
        CHECK_FALSE(held);
    }
}

TEST_CASE_FIXTURE(StateFixture, "action state: what an event has begun is stopped, also after a restart") {
    ActionState& state = StateJson(R"({"animations": [{"duration": 0.2}, {"duration": 0.2}, {"duration": 0.2}],
        "action_event_core": {"Triggers": [{"idValue": 1, "triggetTime": 0.05}]}})");
    Begin(state);
    Run(state, 3);
    // Event 1 at 0.05 lies before this part and does not fire again, but it still counts as begun.
    // The jump does not stop it; the next full Begin does.
    state.ReBeginIndex(1, true, nullptr); // goes on from the second part
    Run(state, 1);
    CHECK(trace.Take() == "begin fire1 index1 begin");

    Begin(state);
    CHECK(trace.Take() == "stop1 begin");
    Run(state, 1);
    state.End(0);
    CHECK(trace.Take() == "fire1 end stop1");
}

TEST_CASE_FIXTURE(
    StateFixture, "action state: callbacks that end and restart states at random never receive an end twice") {
    std::vector<ActionState*> states;
    for (const char* loop : {"0", "1", "3"})
        states.push_back(&StateJson(std::string(R"({"loop": )") + loop + R"(,
            "animations": [{"duration": 0.1}, {"duration": 0.1}, {"duration": 0.1}], "action_event_core": {"Triggers": [
                {"idValue": 1}, {"idValue": 2, "triggetTime": 0.25, "actionWithBit": 32}]}})"));

    StateTrace second;
    for (ActionState* state : states) state->RegisterCB(&second);

    std::mt19937 random(2);
    std::map<std::pair<StateTrace*, ActionState*>, int> endedRun; // the start whose end a listener received last
    int depth = 0, ends = 0;
    for (StateTrace* listener : {&trace, &second}) {
        // Runs inside each traced callback of both listeners. The checks come first, so they hold
        // at any depth. After that, 4 draws of 24 may change one of the three states, which can be
        // the one that is reporting.
        listener->onWord = [&, listener](const std::string& word, ActionState& state) {
            if (word == "end") {
                ++ends;
                REQUIRE_FALSE(state.IsRunning());
                // The number of starts identifies a run, so an end with the same number as the
                // last one would be the second for that run. A missing entry reads as 0, so a
                // state must have counted a start before its first end.
                REQUIRE(std::exchange(endedRun[{listener, &state}], state.GetDoCnt()) != state.GetDoCnt());
            }
            if (word == "unstuck") endedRun.clear(); // a start reports this before it counts itself
            // If one listener has ended the state, the other must not be told of its begin or loop
            // any more.
            if (word == "loop" || word == "begin") REQUIRE(state.IsRunning());
            // The calls below report words themselves and so come back here. This limits them to
            // five levels.
            if (depth > 4) return;

            ++depth;
            ActionState& other = *states[random() % states.size()];
            const auto choice = random() % 24;
            if (choice == 0 && other.IsRunning()) other.End(0);
            else if (choice == 1) Begin(other);
            else if (choice == 2) other.ReBeginIndex(1, true, nullptr);
            else if (choice == 3) other.Stuck(0.05f, 0);
            --depth;
        };
    }

    for (int frame = 0; frame < 5000; ++frame) {
        for (ActionState* state : states) {
            if (!state->IsRunning()) Begin(*state);
            // Up to 1999 raw units, or 0.1999 seconds: a step may be empty or span nearly two
            // parts.
            state->Update(FFloat::Raw(random() % 2000));
        }
        trace.words.clear();
        second.words.clear();
    }
    // Without this, the test would also pass if hardly any state ever ended.
    CHECK(ends > 1000);
}

namespace {
// A parameter that counts in OnUnused how often it has been given back.
class CountedSkill : public StateParam {
    TYPE(CountedSkill, StateParam)
public:
    int returns = 0;

    uint32_t GetDamageID() const override { return 1; }
    LockTargets* GetLockTargets(AWorldNode*, bool) override { return nullptr; }
    void AddLockTarget(AWorldNode*, bool) override {}
    void ClearLockTargets() override {}
    void OnUnused() override { ++returns; }
};
REGISTER(CountedSkill)
}

TEST_CASE_FIXTURE(StateFixture, "action state: a retired parameter stays usable until its last holder lets go") {
    std::unique_ptr<CountedSkill> skill(Create<CountedSkill>());
    ActionState& state = StateJson(R"({"duration": 1})");
    Begin(state, skill.get());
    HeldStateParam projectile = state.GetStateParam();

    // The state and `projectile` both hold the parameter now, so OnUnused has to wait until both
    // have let go.
    skill->Retire();
    state.End(0);
    CHECK(skill->returns == 0);
    projectile = nullptr;
    CHECK(skill->returns == 1);

    // Nobody holds it any more, so OnUnused follows at once. This also shows that a parameter can
    // be retired again after its return.
    skill->Retire();
    CHECK(skill->returns == 2);
}

TEST_CASE_FIXTURE(StateFixture, "action state: steps and restarts allocate nothing") {
    ActionState& state = StateJson(R"({"loop": 3, "animations": [{"duration": 0.2}, {"duration": 0.2}],
        "frame": [{"start": 0.1, "duration": 0.1}], "action_property_data": [{"fTriggerTime": 0.1}],
        "action_event_core": {"Triggers": [{"triggetTime": 0.1}]}})");
    // The trace builds strings, which would be counted. This listener overrides nothing and takes
    // its place.
    struct Silent : Tracked, ActionStateCB {
    } silent;
    state.UnRegisterCB(&trace);
    state.RegisterCB(&silent);
    Begin(state);

    // Twenty steps make 2 seconds, while three passes of 0.4 take 1.2, so the count also covers
    // loops, the end and updates after it. The first Begin stays outside.
    CHECK(CountAllocations([&] {
        Run(state, 20);
        Begin(state);
        Run(state, 20);
    }) == 0);
}
