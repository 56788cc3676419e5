/*
 * Checks watchers that add up the changes of an actor's attribute and end with an event: 9 once
 * the amount is reached, 8 if the time runs out first. Watch begins one, hits move its count, and
 * Run lets time pass. The events string is never emptied here, so each check on it also shows that
 * nothing else has ended so far.
 */
#include "../Spies.h"
#include "battle/rules/stats/BattleActorAttrStater.h"

using namespace morvane;

namespace {

struct WatchedField : Battlefield {
    using enum AttrStater::EStatType;
    static constexpr uint32_t TimedOut = 8, Reached = 9;

    BattleActorAttrStater& watchers = *battle.GetLogic<BattleActorAttrStater>();
    std::string& events = As<SpyGame>(&game)->events;
    Actor &hero = Dummy(0), &monster = Dummy(1, {0, 0, 9});

    WatchedField() : Battlefield(SpyGame::type) {}
    // Amounts are passed on in hundredths, so 50 turns up as 5000 in what the AI hears. A time of
    // 0 sets no limit.
    void Watch(Actor& actor, FFloat seconds, int amount, AttrStater::EStatType type = Sub,
        EAttrType attribute = EAttrType::MaxHp) {
        watchers.BeginStater(&actor, attribute, seconds, amount * 100, TimedOut, Reached, type);
    }
};

}

TEST_CASE("watchers: one counts its own direction, and tells the AI when its amount is reached") {
    WatchedField field;
    AISpy spy(field.game, {111}, {&field.hero, &field.monster});
    field.Watch(field.monster, 0, 50);
    field.Watch(field.hero, 0, 70, field.Plus, EAttrType::Attack);

    field.Hit(&field.hero, field.monster, Battlefield::Fixed(30));
    Sheet(field.monster).AppendHP(25);
    field.Run(40);
    CHECK(field.events == "");

    // The healing of 25 is not set against the loss: 30 + 30 = 60 passes 50, where the balance
    // would be 35. The hero's watcher counts the damage it deals and passes 70 at the third hit,
    // with 90.
    field.Hit(&field.hero, field.monster, Battlefield::Fixed(30));
    CHECK(spy.heard == "111(1,0,0,5000,6000) ");
    field.Hit(&field.hero, field.monster, Battlefield::Fixed(30));
    CHECK(spy.heard == "111(1,0,0,5000,6000) 111(1,2,1,7000,9000) ");
    CHECK(field.events == "9 9 ");
}

TEST_CASE("watchers: one times out in each frame, and a death drops only those of the dead") {
    WatchedField field;
    Actor& third = field.Dummy(1, {9, 0, 0});
    for (Actor* actor : {&field.hero, &field.monster, &third}) field.Watch(*actor, 1, 5000);
    field.Hit(nullptr, field.hero, Battlefield::Fixed(1000));

    // Nine frames make 0.909 s, the tenth 1.01 s. Two watchers are then due together, but a frame
    // ends just one of them.
    field.Run(9, 0.101f);
    CHECK(field.events == "");
    field.Run(1, 0.101f);
    CHECK(field.events == "8 ");
    field.Run(5, 0.101f);
    CHECK(field.events == "8 8 ");
}

TEST_CASE("watchers: a renewal keeps the count unless the direction changes") {
    WatchedField field;
    field.Watch(field.monster, 0, 500);
    field.Hit(nullptr, field.monster, Battlefield::Fixed(30));
    field.Watch(field.monster, 0, 40, field.Plus);
    // Turning to Plus and back clears the 30 counted so far, so the next 30 stays below 40. The
    // later renewal with 35 keeps its count, and 30 + 5 reaches it.
    field.Watch(field.monster, 0, 40);
    field.Hit(nullptr, field.monster, Battlefield::Fixed(30));
    CHECK(field.events == "");

    field.Watch(field.monster, 0, 35);
    field.Hit(nullptr, field.monster, Battlefield::Fixed(5));
    CHECK(field.events == "9 ");
}

TEST_CASE("watchers: the end of one may kill its actor or begin the next battle") {
    for (bool restarts : {false, true}) {
        WatchedField field;
        AISpy spy(field.game, {111}, {&field.monster});
        spy.onEvent = [&](int) {
            field.Watch(field.monster, 1, 1);
            if (restarts) field.Restart();
            else field.monster.SetKilled(true);
        };

        field.Watch(field.monster, 1, 1);
        field.Watch(field.hero, 0, 1, field.Plus, EAttrType::Attack);
        field.Hit(&field.hero, field.monster, Battlefield::Fixed(30));
        // This is longer than the second that the renewed watch has. If it outlived the death or
        // the restart, an 8 would follow.
        field.Run(40);
        CHECK(field.events == (restarts ? "9 " : "9 9 "));
    }
}

TEST_CASE("watchers: a graph that watches again and hurts itself at each end cannot hang a frame") {
    WatchedField field;
    auto graph = std::make_shared<AIData>();
    REQUIRE(ReadJson(R"({"GUID": 1, "vNodes": [{"Guid": 1, "type": 111, "nexts": [2]}], "vExcudes": [
        {"Guid": 2, "type": 110, "nexts": [3], "Vars": [{}, {}, {}, {"value": 100}, {}]},
        {"Guid": 3, "type": 5012, "Vars": [{}, {}, {"value": 1}]}]})",
                valueType<AIData>, graph.get()) == "");
    auto table = std::make_shared<AIDataTable>();
    table->Add(1, graph);
    field.game.aiSystem()->Init(table, nullptr);
    field.monster.GetActorAgent()->LoadAI(1);
    field.monster.GetAI()->Enable(true);

    constexpr int Most = BattleDamager::MaxQueuedPerFrame;
    Pools(field.monster).hp = Pools(field.monster).max_hp = Most + 100;
    field.Watch(field.monster, 0, 1);
    field.Hit(nullptr, field.monster, Battlefield::Fixed(1));
    field.Run(1);
    // The first hit takes 1 and the graph's own blows Most, the limit for one frame: Most + 100 -
    // 1 - Most = 99. The next frame's blows use up the rest.
    CHECK(Pools(field.monster).hp == 99);
    field.Run(1);
    CHECK(field.monster.IsKilled());
}
