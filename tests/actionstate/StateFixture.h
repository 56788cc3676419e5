/*
 * Builds action states for tests and turns their callbacks into a line of words. StateFixture
 * parses JSON into records, wraps a single core into a graph with one stance, and registers its
 * StateTrace with that graph. A test then drives the state with Begin and Run and compares the
 * text from Take. The manager is shared by the whole process, so the fixture empties it at the
 * end.
 */
#pragma once

#include "actionstate/ActionNewPool.h"
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateManager.h"
#include "actionstate/GlobalSucceedAction.h"
#include "BattleGame.h"
#include "engine/base/Json.h"

#include <doctest/doctest.h>
#include <functional>

namespace morvane {

// Records what states report, as words. A trigger event is named by its idValue.
class StateTrace : public Tracked, public ActionStateCB {
public:
    std::vector<std::string> words;
    std::function<void(const std::string& word, ActionState& state)> onWord;
    bool acceptsBegin = true, acceptsEnd = true;

    std::string Take() {
        std::string line;
        // The exchange leaves `words` empty, so the next call returns only what has been reported
        // since.
        for (const std::string& word : std::exchange(words, {})) line += (line.empty() ? "" : " ") + word;
        return line;
    }

    bool BeforeStateBegin(ActionState*) override { return acceptsBegin; }
    bool BeforeStateEnd(ActionState*, float) override { return acceptsEnd; }
    void AfterStateBegin(ActionState* state) override { Note("begin", state); }
    void AfterStateEnd(ActionState* state, float) override { Note("end", state); }
    void OnLoopState(ActionState* state) override { Note("loop", state); }
    void OnIndexState(ActionState* state) override { Note("index" + std::to_string(state->GetIndex()), state); }
    void OnStuckEnd(ActionState* state) override { Note("unstuck", state); }
    bool OnStuckBegin(ActionState* state) override {
        Note("stuck", state);
        return true;
    }
    void OnTriggerEvent(ActionState* state, ActionEvent* event) override { Note("fire" + NameOf(*event), state); }
    void OnStopEvent(ActionState* state, ActionEvent* event) override { Note("stop" + NameOf(*event), state); }
    // Gets no state, so it cannot go through Note, and onWord is not called for properties.
    void OnActiveProperty(ActionStateProperty* property, AWorldNode*) override {
        words.push_back(property->propertyData.strName);
    }

private:
    // Needs an event whose parameter is a TriggerEventParameter, so traced states may contain only
    // trigger events.
    static std::string NameOf(const ActionEvent& event) {
        return std::to_string(As<TriggerEventParameter>(event.m_pCore)->idValue);
    }
    void Note(const std::string& word, ActionState* state) {
        // The word is stored before the hook runs. If the hook ends or restarts a state, the words
        // of that call therefore follow the one that caused them.
        words.push_back(word);
        if (onWord) onWord(word, *state);
    }
};

// A framework that builds graphs, and frees them and the manager's data at the end.
class StateFixture {
public:
    std::unique_ptr<BattleGame> game{Create<BattleGame>()};
    ActionStateManager& manager = ActionStateManager::getInstance();
    StateTrace trace;

    ~StateFixture() {
        // The hook often captures locals of the test, which are gone by now, and freeing the
        // graphs might still report something.
        trace.onWord = nullptr;
        // Done in the destructor's body, while the trace and the game, which the graphs refer to,
        // still exist.
        for (const Ref<ActionStateGraph>& graph : graphs) ActionNewPool::FreeActionStateGraph(graph.Get());
        manager.Destroy();
    }

    template<class Record> static Record Parse(std::string_view json) {
        Record record;
        // FromJson returns the error text, so an empty string means success. A failure stops the
        // test before a half-filled record is used.
        REQUIRE(FromJson(json, record) == "");
        return record;
    }
    void SetGlobals(std::string_view json) {
        manager.SetGlobalSucceedAction(std::make_shared<GlobalSucceedAction>(Parse<GlobalSucceedAction>(json)));
    }

    // Takes the data by value, prepares it with Init and only then shares it with the manager. The
    // returned graph stays in `graphs` and is valid until it is freed.
    ActionStateGraph& Build(ActionGraphData data) {
        data.Init();
        graphs.push_back(
            manager.CreateActionStateGraph(std::make_shared<ActionGraphData>(std::move(data)), game.get()));
        graphs.back()->RegisterCB(&trace);
        return *graphs.back();
    }
    ActionStateGraph& BuildJson(std::string_view json) { return Build(Parse<ActionGraphData>(json)); }

    // The only state of a new graph.
    ActionState& State(const ActionStateCore& core) {
        ActionGraphData data;
        data.stance_desc.emplace_back().stance_name = "default";
        // Stores a copy of the core, so later changes to the caller's core do not reach the state.
        data.stance_desc[0].stance_action_state_core = {core};
        return *Build(std::move(data)).GetActionStateMap().begin()->second;
    }
    ActionState& StateJson(std::string_view json) { return State(Parse<ActionStateCore>(json)); }

    static void Begin(ActionState& state, StateParam* param = nullptr) { state.Begin(0, 1, 0, 0, true, param); }
    // A step is 0.1 seconds unless given, so ten steps make one second. Updates go on even if the
    // state ends on the way.
    static void Run(ActionState& state, int steps, FFloat step = 0.1f) {
        for (; steps > 0; --steps) state.Update(step);
    }

    std::vector<Ref<ActionStateGraph>> graphs;
};

}
