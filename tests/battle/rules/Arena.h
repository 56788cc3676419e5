/*
 * Drives whole levels and duels for the tests. After Open, a test adds its waves, calls Prepare
 * and Start on the battle and steps it with Run or RunUntil. The battle reports back through
 * OnBattleWorldCallback, which feeds the calls list and onCall. Players come in by Join, monsters
 * from the records that AddWave puts into a region.
 */
#pragma once

#include "../Battlefield.h"
#include "battle/combat/actors/AWingman.h"
#include "battle/rules/level/BattleRegions.h"
#include "battle/rules/team/BattlePlayers.h"
#include "battle/rules/team/BattlePVP.h"

#include <doctest/doctest.h>

namespace morvane {

class TestWingman : public RowActor<AWingman, RunerAgent> {
    TYPE(TestWingman, AWingman)
public:
    bool IsFrontRow() const override { return false; }
};
inline REGISTER(TestWingman)

// Also makes wingmen, and records the events that are fired by number.
class ArenaGame : public CombatGame {
    TYPE(ArenaGame, CombatGame)
public:
    std::vector<int> events;

    AWorldNode* ExcudeWorldNodeMalloc(EActorType kind) override {
        return kind == EActorType::Wingman ? Create<TestWingman>() : CombatGame::ExcudeWorldNodeMalloc(kind);
    }
    using CombatGame::OnTriggerEvent;
    // Declaring this overload would hide any others of the base, which is why the using line
    // stands above it.
    void OnTriggerEvent(int id, bool) override { events.push_back(id); }
};
inline REGISTER(ArenaGame)

// A level or a duel after its Init. It records the battle's callbacks, but not those of the frame step.
class Arena : public Battlefield, public Tracked, public IBattleWorldCallback {
public:
    using Call = EBattleWorldCallbackType;

    // These references are taken once and serve for each battle that Open begins. Members are set
    // in the order of their declaration, so players has to stand before team.
    BattleRegions& regions = *battle.GetLogic<BattleRegions>();
    BattlePlayers& players = *battle.GetLogic<BattlePlayers>();
    BattlePVP& duel = *battle.GetLogic<BattlePVP>();
    BattleActorTeam& team = players.GetTeam();
    std::vector<Call> calls;
    std::function<void(Call, const UserData&)> onCall;

    explicit Arena(bool isDuel = false) : Battlefield(ArenaGame::type) {
        Run(1);
        Open(isDuel);
    }
    virtual ~Arena() = default;

    // The list of calls is cleared last, so that nothing the change itself reports is counted for
    // the new battle. onCall stays set.
    void Open(bool isDuel) {
        game.EndBattle();
        game.OpenBattle(1);
        battle.EnableLogic<BattleRegions>(!isDuel);
        battle.EnableLogic<BattlePlayers>(!isDuel);
        battle.RegisterCallback(this);
        calls.clear();
    }

    bool OnBattleWorldCallback(BattleWorld*, Call type, const UserData& data) override {
        // Noted before onCall runs, because onCall may call Open. Noted after it, a call of the
        // old battle would land in the new one's list.
        if (type < Call::StepFrame) calls.push_back(type);
        if (onCall) onCall(type, data);
        return false;
    }
    int Count(Call type) const { return static_cast<int>(std::ranges::count(calls, type)); }
    int Results() const { return Count(Call::VictoryBattle) + Count(Call::DefeatedBattle); }

    template<class T = Actor> T& Make(ActorID id = Knight, EActorType kind = EActorType::Player) {
        return *game.world()->CreateNode<T>(kind, &game.tables.actors.at(id));
    }
    Actor& Join(uint8_t slot = BattleActorTeam::AnySlot, uint8_t group = 0) {
        Actor& hero = Make();
        REQUIRE(battle.AddPlayer(&hero, group, {}, {}, 0, 0, slot));
        return hero;
    }

    SpawnActor Record(ActorID id, const FVector3& position, EActorType kind = EActorType::Monster) const {
        SpawnActor record;
        record.nodeType = kind;
        record.attackGroup = 1;
        record.configID = id;
        record.configData = &game.tables.actors.at(id);
        record.position = position;
        return record;
    }
    void AddWave(int z, FFloat visibleRadius, FFloat activeRadius, int grunts = 1) {
        Region region;
        region.position = {0, 0, z};
        region.visibleRadius = visibleRadius;
        region.activeRadius = activeRadius;
        for (int i = 0; i < grunts; ++i) region.actors.push_back(Record(Grunt, {2 * i, 0, z}));
        regions.AddRegion(region);
    }

    // A level whose only wave is too far away to matter.
    void PrepareRun() {
        AddWave(5000, 10, 10);
        battle.Prepare();
        team.SetTeamParam({2, 3, 0});
    }

    // A second is 30 frames here, whatever the time scale. isDone is asked before each frame and
    // once more at the end, so a condition that the last frame meets still counts, and one that
    // holds already costs no frame.
    template<class Test> bool RunUntil(Test isDone, int seconds) {
        for (int frame = 0; frame < seconds * 30 && !isDone(); ++frame) Run(1);
        return isDone();
    }
};

inline double ZOf(const AWorldNode& node) { return node.GetPosition().z.ToFloat(); }

}
