// Action states: a three-blow combo with cancels, hit-stops and a change of stance. Prints it and draws its time line.
// An actor does all this by itself; here a few lines drive a bare graph, to show what the graph and its states decide.
#include "actionstate/ActionNewPool.h"
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateManager.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "Sketch.h"
#include "startup/host/GameFramework.h"

#include <cstdio>

using namespace morvane;

constexpr int FrameCount = 130, PixelsPerFrame = 8, ChartLeft = 120;
constexpr int Presses[] = {18, 24, 35, 46, 56, 75}; // the frames in which the player presses the attack button

// Draws one row for each state, and one for the button.
class TimeLine {
public:
    explicit TimeLine(const ActionStateGraph& graph) {
        for (auto& [name, state] : graph.GetActionStateMap()) sheet.Text({12, RowOf(*state)}, name);
        sheet.Text({12, ButtonRow}, "attack button");

        for (int frame = 0; frame <= FrameCount; frame += 30) {
            sheet.Line({X(frame), 62}, {X(frame), 400}, Sketch::Grey);
            sheet.Text({X(frame) - 8, 46}, std::to_string(frame / 30) + " s");
        }
        sheet.Legend({12, 14},
            {{"running", Sketch::Blue}, {"cancel window", Sketch::Green}, {"hit box out", Sketch::Red},
                {"hit-stop", Sketch::Orange}, {"sound event", Sketch::Violet}, {"press refused", Sketch::Grey},
                {"press taken", Sketch::Ink}});
    }

    void DrawFrame(int frame, const ActionState& state) {
        Color32 color = Sketch::Blue;
        if (state.IsStuck()) color = Sketch::Orange;
        else if (state.GetFirstFrameByType(EVolumeType::Attack)) color = Sketch::Red;
        else if (state.GetCore()->HasCancleWindow() && state.CanCancle()) color = Sketch::Green;
        sheet.Box({X(frame), RowOf(state) - 4}, {X(frame + 1) - 1, RowOf(state) + 14}, color);
    }
    void DrawEvent(int frame, const ActionState& state, const std::string& label) {
        sheet.Dot({X(frame) + 3, RowOf(state) + 22}, 4, Sketch::Violet);
        sheet.Text({X(frame) + 10, RowOf(state) + 19}, label, Sketch::Violet, 12);
    }
    void DrawPress(int frame, bool isTaken) {
        sheet.Dot({X(frame) + 3, ButtonRow + 5}, 6, isTaken ? Sketch::Ink : Sketch::Grey);
    }

    Sketch sheet{ChartLeft + FrameCount * PixelsPerFrame + 50, 410};

private:
    static constexpr float ButtonRow = 375;
    static float X(int frame) { return static_cast<float>(ChartLeft + frame * PixelsPerFrame); }
    static float RowOf(const ActionState& state) { return 320 - 58.0f * state.GetCore()->id; }
};

// Runs one state at a time and listens to all of them. Its blows always hit.
class Duelist : public Tracked, public ActionStateCB {
public:
    explicit Duelist(ActionStateGraph& graph) : chart(graph), graph(graph) { graph.RegisterCB(this); }

    void Step() {
        if (!current || !current->IsRunning()) Start(*graph.GetSingleActionState(EActionStateType::Idle, true));
        if (std::ranges::count(Presses, frame)) Attack();

        current->Update(FFloat::FRAMEFPS30);
        Hit();
        chart.DrawFrame(frame++, *current);
    }

    TimeLine chart;

private:
    // The next blow is the attack with the next higher priority. The graph says whether it may interrupt the running
    // one.
    void Attack() {
        bool hasTag = false;
        ActionState* next = graph.GetTypeActionTagPriority(
            EActionStateType::AttackGround, 1, current->GetCore()->cancle_priority, hasTag);
        const bool isTaken = next && graph.CanCancleTargetActionState(next, current);
        chart.DrawPress(frame, isTaken);

        if (!next) Say("press refused: the combo has no further blow");
        else if (!isTaken) Say("press refused: " + Name(current) + " is not in its cancel window");
        else Start(*next);
    }

    void Start(ActionState& next) {
        if (current && current->IsRunning()) {
            Say(Name(&next) + " cancels " + Name(current));
            current->End(0);
        }
        current = &next;
        next.Begin(0, 1, 0, 0, true, nullptr);
    }

    // The state remembers whom it has hit, so that a blow lands once although its hit box is out for several frames.
    void Hit() {
        constexpr int EnemyID = 2;
        const BoundFrame* blow = current->GetFirstFrameByType(EVolumeType::Attack);
        HitMemory& hits = current->GetOnHitActorLayerMapArray();
        if (!blow || hits.Has(EVolumeType::Attack, blow->attack_layer_id(), EnemyID)) return;

        hits.Add(EVolumeType::Attack, blow->attack_layer_id(), EnemyID);
        current->Stuck(blow->pAction->stuck_time_hit, 0);
    }

    void AfterStateBegin(ActionState* state) override { Say(Name(state) + " begins"); }
    void OnLoopState(ActionState* state) override { Say(Name(state) + " loops"); }
    bool OnStuckBegin(ActionState* state) override {
        Say(Name(state) + " hits: hit-stop of " + state->GetStuckDuration().ToString() + " s");
        return true;
    }
    void OnTriggerEvent(ActionState* state, ActionEvent* event) override {
        const std::string& sound = As<SoundEventParameter>(event->m_pCore)->strFile;
        Say(Name(state) + " fires the sound \"" + sound + "\"");
        chart.DrawEvent(frame, *state, sound);
    }
    void AfterStateEnd(ActionState* state, float) override {
        Say(Name(state) + " ends at state time " + state->GetDelta().ToString());

        const std::string& stance = state->GetCore()->switch_stance;
        if (graph.SwitchStance(stance)) Say("stance " + stance + ", run speed " + graph.GetRunSpeed().ToString());
    }

    static const std::string& Name(const ActionState* state) { return state->GetCore()->name; }
    void Say(const std::string& line) const { std::printf("frame %3d  %s\n", frame, line.c_str()); }

    ActionStateGraph& graph;
    ActionState* current = nullptr;
    int frame = 0;
};

int main() {
    // A game's graphs are loaded at start-up from its content; this one is added by hand.
    auto data = std::make_shared<ActionGraphData>();
    if (const std::string error = FromJson(ReadFileOrThrow("examples/states.json"), *data); !error.empty()) {
        std::printf("examples/states.json: %s\n", error.c_str());
        return 1;
    }
    ActionStateManager& manager = ActionStateManager::getInstance();
    manager.AddActionGraph(data->strName, data);

    // Each actor gets a graph of its own, from the pools of its framework.
    const std::unique_ptr<GameFramework> framework(Create<GameFramework>());
    ActionStateGraph* graph = manager.CreateActionStateGraph("Duelist", framework.get());

    Duelist duelist(*graph);
    for (int frame = 0; frame < FrameCount; ++frame) duelist.Step();
    duelist.chart.sheet.Save(".run/states.png");
    std::printf("The time line is in .run/states.png\n");

    graph->UnregisterCB(&duelist);
    ActionNewPool::FreeActionStateGraph(graph);
}
