/*
 * Measures checking nodes against box triggers and firing the events of those they meet, beside a
 * plain distance loop over the same positions. Field builds a small battle from a fixed random
 * seed, so each benchmark starts from the same layout. CheckAndFireTriggers checks the nodes one
 * by one, updates the triggers once per iteration and counts firings through the event system.
 * OneFiring skips the search and hands one ready event to the battle.
 */
#include "actionevent/BaseEventParameter.h"
#include "battle/BattleFramework.h"
#include "battle/GameEventTrigger.h"
#include "SmallGame.h"
#include "world/World.h"

#include <benchmark/benchmark.h>
#include <random>

using namespace morvane;

namespace {

constexpr int NodeCount = 300, TriggerCount = 20;
const char* const VariableEvent = "200:0,-1,1,61440,2,1";

class Stone : public AWorldNode {
    TYPE(Stone, AWorldNode)
public:
    uint32_t GetConfigID() const override { return 1; }
    uint32_t GetElementFlags() const override { return 0; }
    void SetElementFlags(uint32_t) override {}
    void OnDestroy() override {}
    void InnerCreated() override { m_BoundBox.Set({-0.5f, 0, -0.5f}, {0.5f, 2, 0.5f}); }
};
REGISTER(Stone)

class StoneGame : public BattleFramework {
    TYPE(StoneGame, BattleFramework)
public:
    // Whatever type is asked for, the battle gets a Stone; Field asks for EActorType::Element.
    AWorldNode* ExcudeWorldNodeMalloc(EActorType) override { return Create<Stone>(); }
};
REGISTER(StoneGame)

// Nodes and plates of 3 by 3 units, scattered over a field of 100 by 100.
struct Field {
    SmallGame game{StoneGame::type};
    StoneGame& battle = game.Framework<StoneGame>();
    std::vector<AWorldNode*> nodes;
    std::vector<FVector3> plates;

    Field() {
        // Static, so that the address given to CreateNode stays valid after the constructor
        // returns.
        static const IContextData row;
        std::mt19937 random(1);
        // Raw values below 1000000 span the 100 units of a side, so 10000 raw steps make one unit:
        // 25000 is 2.5. Braces evaluate left to right, which keeps x before z in the random
        // sequence.
        auto anywhere = [&] { return FVector3{FFloat::Raw(random() % 1000000), 0, FFloat::Raw(random() % 1000000)}; };

        for (int i = 0; i < NodeCount; ++i) {
            nodes.push_back(battle.world()->CreateNode(EActorType::Element, &row));
            nodes.back()->SetPosition(anywhere());
        }
        for (int i = 0; i < TriggerCount; ++i) {
            WorldTriggerParamter plate;
            plate.typeFlags = -1;
            // The same position goes to the trigger and into plates, which PlainDistanceLoop
            // reads.
            plate.position = static_cast<Vector3>(plates.emplace_back(anywhere()));
            plate.aabb_min = {-1.5f, 0, -1.5f};
            plate.aabb_max = {1.5f, 1, 1.5f};
            plate.events = {VariableEvent};
            battle.world()->AddTrigger(nullptr, plate);
        }
    }
};

void CheckAndFireTriggers(benchmark::State& state) {
    Field field;
    WorldTriggers& triggers = field.battle.world()->GetWorldTriggers();
    Tracked listener;
    int64_t firings = 0;
    As<GameEventTrigger>(field.battle.eventSystem())->executing.Add(&listener, [&](const BaseEventParameter&) {
        ++firings;
    });

    for (auto _ : state) {
        for (AWorldNode* node : field.nodes) triggers.TriggerCheck(node);
        triggers.Update();
    }
    // The nodes stay where they are between iterations; the counter shows the average number of
    // firings in one.
    state.counters["firings"] = {static_cast<double>(firings), benchmark::Counter::kAvgIterations};
}
BENCHMARK(CheckAndFireTriggers)->Unit(benchmark::kMicrosecond);

// The reference: the distance of every node from every plate.
void PlainDistanceLoop(benchmark::State& state) {
    const Field field;
    for (auto _ : state) {
        int near = 0;
        for (const AWorldNode* node : field.nodes) {
            const FVector3 position = node->GetPosition();
            // Compares squares to avoid a root: an offset of (1, 0, 1) gives 2 and counts, (2, 0,
            // 0) gives 4 and does not.
            for (const FVector3& plate : field.plates) near += (plate - position).sqrMagnitude() < 4;
        }
        benchmark::DoNotOptimize(near);
    }
}
BENCHMARK(PlainDistanceLoop)->Unit(benchmark::kMicrosecond);

void OneFiring(benchmark::State& state) {
    Field field;
    // Made outside the loop, so the time covers handling the event and not creating it from its
    // text.
    const EventPtr event = BaseEventParameter::NewEvent(nullptr, VariableEvent);
    for (auto _ : state) field.battle.OnTriggerEvent(event.get(), field.nodes[0], true);
}
BENCHMARK(OneFiring);

}
