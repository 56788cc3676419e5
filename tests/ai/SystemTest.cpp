/*
 * Checks how AI graphs are read into an AIDatas asset, how long they live, and how AISystem and
 * AIWrapper pass events to agents and ask callbacks. GraphFiles fills an asset and enables it,
 * after which the graphs are found through the static AllDatas; an Arena gets them by Init or
 * reads its own from JSON. AllDatas is empty again once the asset is destroyed, so a GraphFiles
 * has to stay in scope while a test uses it.
 */
#include "ai/AIDatas.h"
#include "Arena.h"

using namespace morvane;

namespace {

// A list of graphs as the engine would load it, one text asset for each.
struct GraphFiles {
    // Owns the text assets that datas is given by pointer. Declared before asset, they are
    // destroyed after it.
    std::vector<std::unique_ptr<TextAsset>> files;
    std::unique_ptr<AIDatas> asset{Create<AIDatas>()};

    explicit GraphFiles(const std::vector<std::string>& texts) {
        asset->datas.emplace(1); // a missing file is skipped
        for (const std::string& text : texts) {
            files.emplace_back(Create<TextAsset>())->text = text;
            files.back()->SetName("file" + std::to_string(files.size()));
            asset->datas->push_back(files.back().get());
        }
        asset->OnEnable();
    }
};

struct Counting : Arena {
    int count = 0;
    int OnGetAITypeArgvCount(int, bool) override { return count; }
};

// Command 2 shows the arguments 0 and 17 of event 311, the first and the last of the 18 values
// that the raiser test sends.
const std::string Echo = R"({"GUID": 1, "vNodes": [{"Guid": 1, "type": 311, "nexts": [2]}],
    "vExcudes": [{"Guid": 2, "Vars": [{"nodeGuid": 1, "nodeArgv": 0}, {"nodeGuid": 1, "nodeArgv": 17}]}]})";

}

TEST_CASE("ai: a damaged graph is reported with its place and ends the read") {
    log::Capture log;
    // The second text repeats GUID 1 and is ignored, so inheritGUID stays 0. The third is refused
    // for its loop of 300, on its second line, and ends the read before GUID 3, which leaves a
    // count of 1.
    GraphFiles graphs({R"({"GUID": 1})", R"({"GUID": 1, "inheritGUID": 9})", R"({"GUID": 2,
        "vTimers": [{"loop": 300}]})",
        R"({"GUID": 3})"});

    CHECK(log.Has("file3: line 2"));
    CHECK(log.Has("vTimers[0].loop"));
    REQUIRE(AIDatas::AllDatas()->Count() == 1);
    CHECK((*AIDatas::AllDatas())[1]->inheritGUID == 0);

    // Tries every proper prefix of Echo, from the empty text on; none may leave half a graph
    // behind.
    for (size_t length = 0; length < Echo.size(); ++length) {
        GraphFiles truncated({Echo.substr(0, length)});
        REQUIRE(AIDatas::AllDatas()->IsEmpty());
    }
}

TEST_CASE("ai: agents outlive the asset of their graph, and its clearing") {
    Arena arena;
    AIAgent* agent = nullptr;
    {
        GraphFiles graphs({Echo});
        arena.system->Init(AIDatas::AllDatas(), AIDatas::GlobalVariables());
        agent = arena.Start();
        arena.system->GetAIData(1)->Clear();
        graphs.asset->Init({std::vector<std::shared_ptr<AIData>>()});
    }
    CHECK(!AIDatas::AllDatas());
    CHECK(!arena.system->Load(1));

    arena.onNode = [&](AAIProcesser&, AIBase& node) {
        if (node.Guid == 2) agent->Unload(); // drops the last owner of the running graph
    };
    CHECK(arena.Raise(311, {4}) == "2(4,0)");
}

TEST_CASE("ai: a server's record replaces the graphs and the global variables") {
    GraphFiles graphs({Echo});
    AIServerDatas record;
    REQUIRE(FromJson(R"({"globalVariables": [{"GUID": 4, "value": 1}, {"GUID": 4, "value": 2}]})", record) == "");
    record.Fill(graphs.asset.get());
    CHECK(AIDatas::AllDatas()->Has(1));

    REQUIRE(FromJson(R"({"datas": [null, {"GUID": 7, "vExcudes": [{"Guid": 1, "nexts": [2, 3, 9]},
        {"Guid": 2, "sort": 5}, {"Guid": 3, "sort": -1}]}]})",
                record) == "");
    record.Fill(graphs.asset.get());
    Arena arena;
    arena.system->Init(AIDatas::AllDatas(), AIDatas::GlobalVariables());
    CHECK(!arena.system->GetAIData(1));
    // The record lists variable 4 twice and the later value, 2, wins. The second FromJson did not
    // name globalVariables, so they are still those of the first.
    CHECK(arena.Start(7)->GetVariable(7, 4)->value == 2);
    CHECK(record.globalVariables[0]->isGlobal);

    AIBase* node = arena.system->GetAIData(7)->GetBase(1);
    node->Save();
    // Save orders the successors by their sort, -1 for node 3 before 5 for node 2, and drops 9,
    // which does not exist.
    CHECK(node->nexts == std::vector{3, 2});
}

TEST_CASE("ai: the first callback that returns a result wins") {
    Counting zero, three, five;
    three.count = 3;
    five.count = 5;
    AISystem& system = *zero.system;
    system.Register(&three);
    system.Register(&five);
    CHECK(system.GetTypeArgvCount(1, false) == 3);

    // Registering again with true moves the callback to the front, so 5 now comes before 3.
    system.Register(&five, true);
    CHECK(system.GetTypeArgvCount(1, false) == 5);
    system.UnRegister(&five);
    // A negative count is no result either, and with nobody else to ask the answer is 0.
    three.count = -1;
    CHECK(system.GetTypeArgvCount(1, false) == 0);
}

TEST_CASE("ai: every event has as many arguments as the count table says") {
    int events = 0;
// Counts the arguments from their text: three names have two commas, plus 1 makes 3. __VA_OPT__
// leaves the + 1 out for an event without arguments, which gives 0.
#define CHECK_COUNT(id, ToAll, ToOne, ...)                                                                             \
    ++events;                                                                                                          \
    CHECK(AIUtil::GetTypeArgvCount(id, false) ==                                                                       \
        std::ranges::count(std::string_view(#__VA_ARGS__), ',') __VA_OPT__(+1));
    AI_EVENTS(CHECK_COUNT)
    CHECK(events == 54);
    CHECK(AIUtil::GetTypeArgvCount(102, true) == 2);
}

TEST_CASE("ai: raisers deliver their integers in order, to all agents, an owner's or one") {
    Arena arena({Echo});
    AIAgent* first = arena.Start();
    arena.Start(1, arena.system);
    auto raise = [&](auto raiser, int attacker) {
        // attacker becomes argument 0 and the final true argument 17, which Echo prints as 1; a
        // value dropped or swapped on the way would change that text.
        bool result = raiser(attacker, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, true);
        return result ? std::exchange(arena.commands, {}) : "false";
    };
    auto toOwner = [](AISystem* system, IUserData* owner) {
        return [=](auto... values) { return AIWrapper::OnProduceDamage(system, owner, values...); };
    };
    auto toOne = [&](auto... values) { return AIWrapper::DoProduceDamageAI(first, values...); };

    CHECK(raise(toOwner(arena.system, nullptr), 5) == "2(5,1) 2(5,1)");
    CHECK(raise(toOwner(arena.system, arena.system), 6) == "2(6,1)");
    CHECK(raise(toOwner(nullptr, nullptr), 7) == "false");
    CHECK(raise(toOne, 8) == "2(8,1)");
    first->bindTrigger(nullptr);
    CHECK(raise(toOne, 9) == "false");
}

TEST_CASE("ai: a callback that fails for one agent keeps no agent from an event") {
    Arena arena({Echo});
    const AIAgent* faulty = arena.Start();
    arena.Start();
    const log::Capture log;
    arena.onNode = [&](AAIProcesser& agent, AIBase&) {
        if (&agent == faulty) throw std::runtime_error("a missing row");
    };
    for (int i = 0; i < 2; ++i) CHECK(arena.Raise(311, {4}) == "2(4,0) 2(4,0)");
    CHECK(log.Has("a missing row"));
}
