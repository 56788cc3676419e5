/*
 * Loads action graphs and global succeed rules from files written for the test and checks what the
 * manager then finds, logs and keeps. The data comes either from JSON assets at start-up or from
 * one binary container passed to RefreshActions. Each Loader test writes its default files before
 * Start, because Start reads them. The last test damages a container at random places and plays
 * whatever still loads.
 */
#include "actionstate/ActionGraphDataBinaryUtil.h"
#include "actionstate/StateFixture.h"
#include "Loader.h"

#include <random>

using namespace morvane;

namespace {

const std::string GraphFolder = "Assets/Datas/Config/ActionGraphs/";

// The asset holds its data as JSON text within a JSON string, so ToJson is used here to quote and
// escape text that is JSON already.
std::string GlobalAsset(const std::string& json) {
    return R"({"type": "AGlobalSucceedData", "jsonConent": )" + ToJson(json) + "}";
}

// Builds a graph and plays each of its states for a while.
void PlayAllStates(const std::string& name) {
    ActionStateGraph* graph = ActionStateManager::getInstance().CreateActionStateGraph(name, nullptr);
    // Damage can remove a graph or change its name, so a missing one is no failure here.
    if (!graph) return;

    for (auto& [stateName, state] : graph->GetActionStateMap()) {
        StateFixture::Begin(*state);
        StateFixture::Run(*state, 5, 0.3f);
    }
    ActionNewPool::FreeActionStateGraph(graph);
}

}

TEST_CASE("action graph loading: the default assets load at start-up, equal to their container") {
    const std::string fighter = ReadFileOrThrow("examples/records.json");
    Loader loader;
    loader.Write(GraphFolder + "Knight.json", fighter);
    loader.Write(GraphFolder + "Broken.json", "{\"frames\": ");
    // The empty and the broken entry stand before Knight, so finding Knight also proves that they
    // do not stop the entries after them.
    loader.Write(GraphFolder + "ActionGraphs.asset",
        R"({"type": "AActionGraphAssets", "datas": [null,
        "asset:)" +
            GraphFolder + R"(Broken.json", "asset:)" + GraphFolder + R"(Knight.json"]})");
    loader.Write(GraphFolder + "GlobalSucceedActions.asset", GlobalAsset(R"({"Succeeds": [[[1], [{}]]]})"));
    loader.Start(true);

    auto& manager = ActionStateManager::getInstance();
    CHECK(loader.log.Has("动作脚本丢失!"));
    CHECK(manager.IsGolbalSucceed(EActionStateType::Run, 0));
    CHECK(manager.FindActionGraph("Broken") == nullptr);
    // Still read after the refresh below, when the manager no longer finds it under this name.
    const auto fromJson = manager.FindActionGraph("Knight");
    REQUIRE(fromJson);

    const std::string file = loader.folder / "graphs.agls";
    WriteFileOrThrow(file, ActionGraphDataBinaryUtil::WriteGraphs({StateFixture::Parse<ActionGraphData>(fighter)}));
    manager.RefreshActions(file);
    // A graph from a JSON asset is found by its file name, one from a container by its own
    // strName. So Knight is gone although the same data has been loaded.
    CHECK(manager.FindActionGraph("Knight") == nullptr);
    REQUIRE(manager.FindActionGraph(fromJson->strName));
    CHECK(ToJson(*manager.FindActionGraph(fromJson->strName)) == ToJson(*fromJson));

    manager.Reset();
    CHECK(manager.FindActionGraph("Knight") != nullptr);
}

TEST_CASE("action graph loading: missing data is silent, unusable global data is reported and changes nothing") {
    Loader loader;
    loader.Write("Assets/Text.txt", "text");
    loader.Write("Assets/Empty.asset", GlobalAsset(""));
    loader.Write("Assets/Broken.asset", GlobalAsset("{\"Succeeds\": 5"));
    loader.Write("Assets/Good.asset", GlobalAsset(R"({"Succeeds": [[[1], [{}]]]})"));
    loader.Start(true);
    CHECK_FALSE(loader.log.Has("error"));
    CHECK_FALSE(loader.log.Has("warning"));

    auto& manager = ActionStateManager::getInstance();
    manager.LoadGlobalSucceedAction("Assets/Good.asset");
    for (auto [file, message] : {std::pair{"Assets/Text.txt", "Global Action SucceedData is null"},
             {"Assets/Empty.asset", "Global Action Succeed OriData is null"},
             {"Assets/Broken.asset", "Broken.asset: line 1"}}) {
        // The files fail at different points: one is no such asset, one holds no text, and one
        // holds text that does not parse. The rule from Good.asset has to answer after each of
        // them.
        manager.LoadGlobalSucceedAction(file);
        CHECK(loader.log.Has(message));
        CHECK(manager.IsGolbalSucceed(EActionStateType::Run, 0));
    }
}

TEST_CASE_FIXTURE(StateFixture, "action graph loading: a failed Init keeps reporting its failure") {
    CHECK_FALSE(manager.Init(game.get())); // it has no host
    // The second call must not take the failed first one for a finished start.
    CHECK_FALSE(manager.Init(game.get()));
}

TEST_CASE(
    "action graph loading: a damaged container keeps the graphs before the damage, and what loads can be played") {
    Loader loader;
    loader.Start(true);
    auto& manager = ActionStateManager::getInstance();

    std::vector<ActionGraphData> graphs(
        2, StateFixture::Parse<ActionGraphData>(ReadFileOrThrow("examples/records.json")));
    graphs[0].strName = "first";
    graphs[1].strName = "second";
    const std::string whole = ActionGraphDataBinaryUtil::WriteGraphs(graphs);
    // A container with the first graph alone is as long as the part of `whole` before the second
    // graph. Its size is therefore the first offset that can be damaged without touching the first
    // graph.
    const size_t secondStart = ActionGraphDataBinaryUtil::WriteGraphs({graphs[0]}).size();
    const std::string file = loader.folder / "graphs.agls";

    // Cuts off the last 9 bytes, so the second graph is incomplete.
    WriteFileOrThrow(file, whole.substr(0, whole.size() - 9));
    manager.RefreshActions(file);
    CHECK(loader.log.Has("动作脚本：" + file + "解析失败！"));
    CHECK(manager.FindActionGraph("second") == nullptr);

    std::mt19937 random(3);
    for (int round = 0; round < 300; ++round) {
        std::string damaged = whole;
        for (int i = 0; i < 4; ++i)
            damaged[secondStart + random() % (whole.size() - secondStart)] = static_cast<char>(random());

        WriteFileOrThrow(file, damaged);
        manager.RefreshActions(file);
        // The first graph lies before the damage and must load in each round. The second may be
        // missing or hold odd values, and then it has to bear being played.
        REQUIRE(manager.FindActionGraph("first"));
        PlayAllStates("second");
    }
}
