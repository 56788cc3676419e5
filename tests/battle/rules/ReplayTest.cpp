/*
 * Plays whole battles of the sample game without a player and checks that they can be repeated. A
 * Replay goes through Campaign, which is stepped frame by frame and gives a hash of each frame;
 * two runs are the same when their lists of hashes are equal. Other cases load edited copies of
 * the content and look for the logged mistakes, or spawn actors directly in CombatGame and fire
 * single events at them. The battles use the authored content, so a change to its data can move
 * the numbers expected here.
 */
#include "actionevent/BaseEventParameter.h"
#include "actor/Actor.h"
#include "actor/ActorWalk.h"
#include "AddGraph.h"
#include "ai/AISystem.h"
#include "Allocations.h"
#include "battle/actors/Prop.h"
#include "battle/campaign/Campaign.h"
#include "battle/CombatGame.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/render/Camera.h"
#include "engine/render/FrameLog.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Scene.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "world/terrain/ATerrainLayers.h"
#include "world/World.h"

#include <doctest/doctest.h>

using namespace morvane;
using Hashes = std::vector<uint64_t>;

namespace {

// Members are built in the order of declaration and destroyed in reverse. The folder therefore
// outlives the game that uses it, and the framework exists before Campaign is registered with it.
struct Sample {
    TempFolder folder;
    SmallGame game{folder / "game", "game/content", CombatGame::type};
    CombatGame& framework = game.Framework<CombatGame>();
    Campaign& campaign = *framework.RegisterModule<Campaign>();

    Sample() { REQUIRE(campaign.Load()); }

    // Takes a hash after each frame, so equal results mean the same length and the same hash at
    // each step. maxFrames stops a battle that does not finish; it is then left as it stands, for
    // the next Begin to replace.
    Hashes Play(const Replay& replay, size_t maxFrames) {
        Hashes hashes;
        campaign.Begin(replay);
        while (!campaign.IsFinished() && hashes.size() < maxFrames) {
            game.Run(1);
            hashes.push_back(campaign.Hash());
        }
        return hashes;
    }
};

}

TEST_CASE("replay: the levels are won, and go the same way with warm pools, slow loading and a camera") {
    // The capture is in place before Sample loads, so a warning about the authored content fails
    // the test.
    const log::Capture log;
    Sample sample;
    CHECK(log.Text().find("warning: ") == std::string::npos);
    CHECK(log.Text().find("error: ") == std::string::npos);
    sample.Play(sample.campaign.plan.levels[1].replay, 60 * 30);
    CHECK(sample.framework.Battle().GetStatus() == EBattleResultStatus::Victory);

    const Replay& level = sample.campaign.plan.levels[0].replay;
    const Hashes first = sample.Play(level, 90 * 30);
    CHECK(sample.framework.Battle().GetStatus() == EBattleResultStatus::Victory);

    // The second run starts after three frames of an odd length, with pools already used, a
    // changed file capability, a camera in the persistent scene and the frame log on. None of this
    // may show in a hash.
    sample.game.Run(3, 0.0123f);
    sample.game.files->SetCapability(0, 1, 0);
    Scenes::Persistent().Add("Camera").Add<Camera>();
    theFrameLog.isOn = true;
    CHECK(sample.Play(level, 90 * 30) == first);
}

TEST_CASE("campaign: the ground is as large as authored, to a cell") {
    constexpr FFloat Cell = 1.5f;
    Sample sample;
    sample.Play(sample.campaign.plan.levels[0].replay, 2);
    // CheckInZooms gives 0 for a place on the ground. The authored corners have two dimensions,
    // and their y is the world's z.
    auto isGround = [&](FFloat x, FFloat z) {
        return ATerrainLayers::CheckInZooms(&sample.framework, {x, 0, z}, false) == 0;
    };

    const auto& [min, max] = sample.campaign.plan.levels[0].ground;
    // The corners themselves count as ground, while one cell of 1.5 beyond an edge is already
    // outside.
    CHECK(isGround(min.x, min.y));
    CHECK(isGround(max.x, max.y));
    CHECK(!isGround(min.x - Cell, 0));
    CHECK(!isGround(max.x + Cell, 0));
    CHECK(!isGround(0, min.y - Cell));
    CHECK(!isGround(0, max.y + Cell));
}

TEST_CASE("replay: a duel depends on its seed and its commands, and not on the battle before it") {
    constexpr size_t Frames = 300;
    Sample sample;
    Replay duel = sample.campaign.plan.duel.replay;
    const Hashes first = sample.Play(duel, Frames);

    // Each battle is broken off in the middle of a fight, with shots in the air.
    for (size_t frames : {1, 131, 452}) {
        sample.Play(sample.campaign.plan.levels[0].replay, frames);
        // The list is turned round before each replay, since the order in which commands are
        // stored must not matter.
        std::ranges::reverse(duel.commands);
        CHECK(sample.Play(duel, Frames) == first);
    }

    // After three reversals the front is the command that came last in the plan. The duel is then
    // copied anew, so that the next check differs by the seed alone.
    duel.commands.front().frameTime -= 2;
    CHECK(sample.Play(duel, Frames) != first);
    duel = sample.campaign.plan.duel.replay;
    ++duel.seed;
    // Comparing just the last hashes asks for more than a difference somewhere: the new seed must
    // still show at the end.
    CHECK(sample.Play(duel, Frames).back() != first.back());
}

TEST_CASE("replay: a lock or a slow-down that a battle leaves behind does not reach the next one") {
    constexpr size_t Frames = 20;
    Sample sample;
    const Replay& duel = sample.campaign.plan.duel.replay;
    const Hashes first = sample.Play(duel, Frames);

    // The lock is still on when Play begins the duel, so starting a battle has to release it.
    sample.framework.LogicLock(true);
    CHECK(sample.Play(duel, Frames) == first);

    sample.framework.TimeScale(0.5f);
    sample.game.Run(1);
    // End must restore the clock itself, without waiting for the next Begin.
    sample.campaign.End();
    CHECK(theClock.timeScale == 1);
    CHECK(sample.Play(duel, Frames) == first);
}

TEST_CASE("replay: the two teams of a duel call their wolves to the same side, seen from each") {
    Sample sample;
    std::vector<FVector3> wolves;
    sample.campaign.Begin(sample.campaign.plan.duel.replay);
    // The loop stops at the first frame that has a summoned actor, so requiring two wolves below
    // also demands that both teams' wolves appear in the same frame.
    while (wolves.empty() && !sample.campaign.IsFinished()) {
        sample.game.Run(1);
        ForEachActor(sample.framework.world(), [&](const Actor& actor) {
            if (actor.GetActorType() == EActorType::Summon) wolves.push_back(actor.GetPosition());
        });
    }
    REQUIRE(wolves.size() == 2);
    // The teams face each other, so the same side for both means opposite x: wolves at 2 and -2
    // add up to 0.
    CHECK(FMath::Abs(wolves[0].x + wolves[1].x) < 1);
}

TEST_CASE("replay: a duel that outlasts its countdown is a draw") {
    Sample sample;
    // The countdown belongs to the plan and not to the replay, so it is changed before Play begins
    // the battle.
    sample.campaign.plan.duel.seconds = 4;
    sample.Play(sample.campaign.plan.duel.replay, 200);
    CHECK(sample.framework.Battle().GetStatus() == EBattleResultStatus::Deuce);
}

TEST_CASE("campaign: ids and names that lead nowhere are logged with their place") {
    const TempFolder folder;
    const std::string content = MergeContent(folder / "merged", {"game/content"});
    // Changes the first occurrence, in the merged copy of the content. The REQUIRE keeps an edit
    // from silently doing nothing once the authored text has changed.
    const auto replace = [&](const std::string& path, const std::string& good, const std::string& bad) {
        std::string text = ReadFileOrThrow(content + path);
        REQUIRE(text.find(good) != text.npos);
        WriteFileOrThrow(content + path, text.replace(text.find(good), good.size(), bad));
    };
    const std::string config = "/Assets/Datas/Config/";
    replace(config + "Battle.json", R"("skills": [1, 11])", R"("skills": [1, 4711])");
    replace(config + "Battle.json", R"("graph": "Shooter")", R"("graph": "Shoter")");
    replace(config + "Battle.json", R"("damageID": 201)", R"("damageID": 2011)");
    replace(config + "Campaign.json", R"("conditionType": 7)", R"("conditionType": 99)");
    replace(config + "Campaign.json", R"("events": ["6:)", R"("events": ["999:)");
    replace(config + "Campaign.json", "Scenery/Road.prefab", "Scenery/Rod.prefab");
    replace(config + "AI/Ogre.json", R"("nexts": [21])", R"("nexts": [29])");
    replace(config + "AI/Ogre.json", R"("reqArgvs": [0, 0])", R"("reqArgvs": [0])");
    replace(config + "AI/Ogre.json", R"("type": 312)", R"("type": 310)");
    replace(config + "AI/Ogre.json", R"({"value": 201}, {"value": 1}])", R"({"value": 201}])");
    replace(config + "AI/Ogre.json", R"("type": 407)", R"("type": 4070)");
    replace(config + "ActionGraphs/Boss.json", R"("frameID": 0)", R"("frameID": 9)");
    // This edit is reported elsewhere: with a larger scale in Boss.json, the attack distance of
    // actors[1] no longer reaches the largest enemy.
    replace(config + "ActionGraphs/Boss.json", R"("object_scale": 1.6)", R"("object_scale": 2)");
    replace(config + "ActionGraphs/Shooter.json", R"("projectileID": 1,)", R"("projectileID": 77,)");
    replace(config + "ActionGraphs/Boss.json", R"("animation": "Roar")", R"("animation": "Raor")");
    replace("/raws/Levels/ambush.region.json", R"("configID": 102)", R"("configID": 1022)");

    const log::Capture log;
    const SmallGame game(folder / "game", content, CombatGame::type);
    CHECK(!game.Framework<CombatGame>().RegisterModule<Campaign>()->Load()); // for want of a graph
    const std::string tables = "Assets/Datas/Config/Battle.json: ";
    CAPTURE(log.Text());
    // One load has to report the 16 mistakes together, so finding one must not keep the later
    // checks from running.
    for (const std::string& message : {tables + "actors[1].skills: there is no row 4711",
             tables + "actors[2].graph: there is no action graph 'Shoter'",
             tables + "actors[1].graph: to hit the largest enemy, max_attack_distance must be 2.23",
             tables + "skills[201].damageID: there is no row 2011",
             tables + "actors[201].model: the graph Boss needs the playable 'Raor'",
             std::string("Campaign.json: levels[0].conditions: there is no condition type 99"),
             std::string("Campaign.json: levels[0].triggers: unknown or malformed event '999:"),
             std::string("Campaign.json: levels[0].scenery: this needs the prefab 'Assets/Scenery/Rod.prefab'"),
             std::string("AI graph 1: node 20: there is no next node 29"),
             std::string("node 20: another trigger node has the type 310"),
             std::string("node 10, query 102: the number of values in reqArgvs must be 2"),
             std::string("node 12: the number of ports of command 423 must be 4"),
             std::string("node 22: there is no command 4070"),
             std::string("the action graph Boss, state 'stand': the graph has no frame 9"),
             std::string("projectileID: there is no row 77"),
             std::string("Levels/ambush.region: regions[1]: there is no actor 1022")})
        CHECK(log.Has(message));
}

TEST_CASE("campaign: mistakes in an AI graph are logged, and what only looks like one is not") {
    const TempFolder folder;
    const std::string content = MergeContent(folder / "merged", {"game/content"}), ai = "Assets/Datas/Config/AI/";
    // What looks wrong here is valid: variable 5 is not declared in this graph but among the
    // global variables of AIDatas.asset, graph 1 is the Ogre's, and nexts or fallbacks may be
    // empty lists.
    WriteFileOrThrow(content + "/" + ai + "Good.json", R"({"GUID": 8, "inheritGUID": 1, "vVariables": [{"GUID": 1}],
        "vNodes": [{"type": 52, "nexts": [2]}, {"Guid": 9, "type": 310, "nexts": [2]}],
        "vTimers": [{"fTime": 1, "nexts": [2, 4]}],
        "vOperates": [
            {"Guid": 2, "nexts": [3], "fallbacks": [], "Vars": [{"type": 2, "nodeGuid": 9, "cmdType": 310, "nodeArgv": 10, "value": 5}]},
            {"Guid": 4, "opCase": 1, "nexts": [], "Vars": [{"type": 8, "nodeGuid": 5, "cmdType": -2, "nodeGuidOp": 1, "cmdTypeOp": -2}]},
            {"Guid": 6, "times": 1}],
        "vExcudes": [{"Guid": 3, "type": 9, "Vars": [{}, {"value": 3}, {}], "nexts": [7]}],
        "vTasks": [{"Guid": 7, "nexts": [6], "Vars": [{"nodeGuid": 3, "cmdType": 9, "nodeArgv": 2}]}]})");
    // The ids 77 to 81 exist nowhere and are used once each, so the number in a message tells
    // which field it came from. Node 3 has no nexts at all, where Good.json gives an empty list.
    WriteFileOrThrow(content + "/" + ai + "Bad.json", R"({"GUID": 9, "inheritGUID": 77,
        "vNodes": [{"Guid": 1, "type": 310, "nexts": [2]}],
        "vOperates": [
            {"Guid": 2, "nexts": [3], "fallbacks": [78], "Vars": [{"type": 2, "nodeGuid": 1, "cmdType": 102}, {"nodeGuidOp": 79}]},
            {"Guid": 3, "opCase": 1, "Vars": [{"type": 12, "nodeGuid": 80, "cmdType": -2}]}],
        "vExcudes": [{"Guid": 4, "type": 12, "Vars": [{"nodeGuid": 81}]}, {"Guid": 5, "type": 11}],
        "vTasks": [{"Guid": 5}]})");
    WriteFileOrThrow(
        content + "/" + ai + "AIDatas.asset", R"({"type": "AIDatas", "globalVariables": [{"GUID": 5}], "datas": [
        "asset:Assets/Datas/Config/AI/Ogre.json", "asset:Assets/Datas/Config/AI/Good.json", "asset:Assets/Datas/Config/AI/Bad.json"]})");

    const log::Capture log;
    const SmallGame game(folder / "game", content, CombatGame::type);
    // Unlike a missing action graph, these mistakes in AI graphs do not make Load fail.
    CHECK(game.Framework<CombatGame>().RegisterModule<Campaign>()->Load());
    // The whole text is compared, so a message about Good.json or the Ogre's graph fails the test,
    // as does a different order.
    CHECK(log.Text() ==
        "error: AI graph 9: inheritGUID: there is no AI graph 77\n"
        "error: AI graph 9: node 2: there is no fallback node 78\n"
        "error: AI graph 9: node 2: node 1 has no query 102\n"
        "error: AI graph 9: node 2: there is no source node 79\n"
        "error: AI graph 9: node 3: without nexts it does nothing; an empty list will do\n"
        "error: AI graph 9: node 3: there is no variable 80\n"
        "error: AI graph 9: node 4: there is no source node 81\n"
        "error: AI graph 9: node 5: another node has the Guid 5\n"
        "error: AI graph 9: node 5: it never runs without a port for its delay\n");
}

TEST_CASE("campaign: the gold of a won level is that of all its monsters and chests, whoever finds it") {
    constexpr uint32_t Grunt = 101, Ogre = 201;
    constexpr int Chest = 301, PerGrunt = 3, PerOgre = 30, PerChest = 50;
    Sample sample;
    Replay level = sample.campaign.plan.levels[0].replay;
    // The seed itself is the counter, which gives three different fights. With 10 Grunts, one Ogre
    // and two chests, the expected gold would be 30 + 30 + 100 = 160.
    for (level.seed = 1; level.seed <= 3; ++level.seed) {
        sample.Play(level, 90 * 30);
        const BattleStats& stats = *sample.framework.Battle().GetLogic<BattleStats>();
        const int expected = stats.GetKillMonsterCount(Grunt) * PerGrunt + stats.GetKillMonsterCount(Ogre) * PerOgre +
            stats.GetPickObjectStats().Get(Chest) * PerChest;
        CHECK(stats.GetGold() == expected);
    }
}

TEST_CASE("sample: the events of triggers and AI graphs end the battle, kill, remove and summon") {
    constexpr uint32_t Knight = 1, Grunt = 101;
    const auto fire = [](const std::string& command, EActorType counted) {
        // A fresh game for each command. The sides start 60 apart and just four frames are run, so
        // a change in the count comes from the event and not from fighting.
        Sample sample;
        sample.framework.BeginBattle(1);
        Actor* knight = sample.framework.Spawn(Knight, {0, 0, -30}, 0);
        for (int i = 0; i < 2; ++i) sample.framework.Spawn(Grunt, {i, 0, 30}, 1);
        sample.game.Run(2);

        const auto event = BaseEventParameter::NewEvent(nullptr, command);
        REQUIRE(event);
        sample.framework.OnTriggerEvent(event.get(), knight, true);
        sample.game.Run(2);
        int count = 0;
        for (const AWorldNode* node = sample.framework.world()->GetRootNode(); node; node = node->GetNext())
            count += node->GetActorType() == counted && !node->IsKilled() && !node->IsDestroy();
        return std::pair(sample.framework.Battle().GetStatus(), count);
    };

    using enum EBattleResultStatus;
    const std::string all = ":0,-1,1,61440,2,1,";
    CHECK(fire("19" + all + "6,0,", EActorType::Monster).first == Victory);
    CHECK(fire("19" + all + "7,0,", EActorType::Monster).first == Defeated);
    // Both Grunts go, yet the status stays at Start. The next command names 102 while the two have
    // the id 101, so both must remain.
    CHECK(fire("19" + all + "3,0,", EActorType::Monster) == std::pair(Start, 0));
    CHECK(fire("19" + all + "5,102,", EActorType::Monster) == std::pair(Start, 2));
    CHECK(fire("19" + all + "200,0,", EActorType::Player).second == 0);
    CHECK(fire("7" + all + "4,4,1,2,0,2,0,0,0,0,3,0,0,0,0,0,0,5000,0,1,0", EActorType::Summon).second == 3);
}

TEST_CASE("sample: an event of an AI graph starts where its actor stands, as often as its rate says") {
    constexpr uint32_t Knight = 1;
    Sample sample;
    sample.framework.BeginBattle(1);
    Actor* knight = sample.framework.Spawn(Knight, {0, 0, -30}, 0);

    AISystem& graphs = *sample.framework.aiSystem();
    // The rate is the third number after the colon: 0 must leave no chest, and 1 exactly one.
    for (const char* rate : {"0", "1"})
        graphs.TriggerEvent(
            nullptr, knight, graphs.BuildEvent("7:0,-1," + std::string(rate) + ",61440,2,1,5,301,0,0,0,4"), 0);
    sample.game.Run(1);

    std::vector<FFloat> chests;
    for (const AWorldNode* node = sample.framework.world()->GetRootNode(); node; node = node->GetNext())
        if (node->Is<Prop>()) chests.push_back(node->GetPosition().z);
    // The event's last number moves the chest along z from where the Knight stands: -30 + 4 = -26.
    CHECK(chests == std::vector<FFloat>{-26});
}

TEST_CASE(
    "sample: an action graph, an animation and a projectile that do not exist are logged once, when they are used") {
    constexpr uint32_t Knight = 1;
    Sample sample;
    // This is a copy, so the graph names set below do not reach the tables.
    ActorRow row = sample.framework.tables.actors.at(Knight);
    const log::Capture log;

    sample.framework.BeginBattle(1);
    Actor* knight = sample.framework.Spawn(row, {});
    const auto shot = BaseEventParameter::NewEvent(nullptr, "2:0,-1,1,61440,2,1,77,0,1,0.5,,0,0,0,255,0,0,0");
    for (int i = 0; i < 2; ++i) sample.framework.OnTriggerEvent(shot.get(), knight, true);
    CHECK(log.Text() == "warning: no projectile has the id 77\n");

    row.graph = "Figther";
    sample.framework.Spawn(row, {});
    CHECK(log.Has("warning: no action graph has the name 'Figther'"));

    AddGraphFromJson("Odd", R"({"stance_desc": [{"stance_name": "default", "stance_action_state_core": [
        {"id": 1, "name": "stand", "type": 0, "duration": 2, "loop": 0, "animations": [{"animation": "Idel", "duration": 2}]}]}]})");
    row.graph = "Odd";
    sample.framework.Spawn(row, {});
    // The graph is accepted as it is; the missing animation is noticed when the state is used,
    // hence the frames.
    sample.game.Run(5);
    CHECK(log.Has("warning: the action state 'stand' needs the animation 'Idel', which a model lacks"));
}

TEST_CASE("sample: the Ogre's slam throws its target back and down, and a global successor gets it up") {
    constexpr uint32_t Knight = 1, Ogre = 201;
    Sample sample;
    sample.framework.BeginBattle(1);
    Actor& knight = *sample.framework.Spawn(Knight, {}, 0);
    knight.EnableSkill(false);
    sample.framework.Spawn(Ogre, {0, 0, 2}, 1);

    // Both checks depend on the timing in the action graphs. The Knight starts at z 0 with the
    // Ogre at z 2, so a throw away from it goes towards negative z; three frames later the Knight
    // must already be getting up.
    sample.game.Run(35);
    CHECK(knight.GetPosition().z.ToFloat() < -1);

    sample.game.Run(3);
    CHECK(knight.GetCurrentActionStateType() == EActionStateType::LyingEnd);
}

TEST_CASE("sample: a fight that goes on, with blows, shots and buffs, allocates nothing") {
    constexpr uint32_t Knight = 1, Archer = 2, Grunt = 101, Slinger = 102;
    Sample sample;
    // The rows are changed before the actors are spawned from them, so that the HP last for 1200
    // frames of fighting.
    for (auto& [id, row] : sample.framework.tables.actors) row.attributes.MaxHp = 100000;
    for (auto& [id, row] : sample.framework.tables.buffs) row.tickDamage = nullptr; // it takes a share of the HP
    sample.framework.BeginBattle(1);

    Actor& knight = *sample.framework.Spawn(Knight, {}, 0);
    sample.framework.Spawn(Archer, {0, 0, -4}, 0);
    sample.framework.Spawn(Grunt, {0, 0, 2}, 1);
    sample.framework.Spawn(Slinger, {0, 0, 6}, 1);
    // These frames let pools and buffers grow to what the fight needs, before allocations are
    // counted.
    sample.game.Run(900);

    // This refers to the live value, while the next line copies it. The last check then shows that
    // blows still landed during the counted frames, so the zero is not that of an idle scene.
    const int& hp = knight.GetActorParameter()->GetRuntimeParam().hp;
    const int before = hp;
    CHECK(CountAllocations([&] { sample.game.Run(300); }) == 0);
    CHECK(hp < before);
}
