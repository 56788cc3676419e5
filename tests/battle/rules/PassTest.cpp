/*
 * Checks how a battle's pass conditions are judged, from the bare decision up to the end of a
 * battle. Judge restates the decision as plain bit tests and is the reference for stats.CheckPass
 * over 4096 sets of kinds. The later cases install conditions through RefreshPasstCondition, step
 * an arena by frames and count the results it reports. Their order of calls matters, since nothing
 * may be decided before the battle has started and the team has joined.
 */
#include "Arena.h"
#include "battle/rules/BattleSvrData.h"
#include "battle/rules/stats/PassCondition.h"
#include "core/Variables.h"
#include "engine/base/Log.h"

#include <random>

using namespace morvane;
using Kind = EDungonPassBit;
using Call = Arena::Call;

// The rules as a designer would state them: what decides is the earliest kind in the order that settles the matter.
static int Judge(uint32_t set, uint32_t met, bool needsAll) {
    // A bit's number is the kind's index, and the masks together cover the 12 kinds once: 0 to 3,
    // 7, 9 and 11 come before the survival kinds 4 and 5, while 8 and 10 come after them.
    constexpr uint32_t Limit = 1 << 6, Survival = 1 << 4 | 1 << 5;
    constexpr uint32_t BeforeSurvival = 0b1010'1000'1111, AfterSurvival = 0b0101'0000'0000;
    const uint32_t missed = set & ~met, reached = set & met;

    if (missed & Limit) return PassFailed;
    // With needsAll, kinds 0 and 4 both missed give PassOpen here, before survival is looked at.
    // Kinds 8 and 4 both missed get past this line and fail on the next.
    if (needsAll ? missed & BeforeSurvival : reached & BeforeSurvival) return needsAll ? PassOpen : PassPassed;
    if (missed & Survival) return PassFailed;
    if (!needsAll) return reached & AfterSurvival ? PassPassed : PassOpen;
    return !missed && (set & ~Survival & ~Limit) ? PassPassed : PassOpen;
}

TEST_CASE("pass check: every set of conditions is judged as by brute force") {
    Arena arena;
    arena.Restart();
    Actor &hero = arena.Dummy(0), &monster = arena.Dummy(1);
    const std::vector<Ref<Actor>> team{&hero};
    arena.Run(13, 0.25f);
    arena.stats.OnTeam(&team);
    arena.stats.OnRunDistance(11, 0, nullptr);
    arena.stats.OnScore(12, nullptr);
    arena.stats.OnGold(13, nullptr);
    arena.stats.OnFoodUp(14, nullptr);
    arena.stats.OnPickObject(&hero, &hero);
    arena.stats.OnKillActor(&hero, &monster);

    // The hardest target of each kind that is still met. No item has been picked.
    const PassData::Value exact[] = {
        {11}, {12}, {3}, {13}, {100}, {1}, {3}, {1001, 1}, {1000, 1}, {0, 1}, {5, 0}, {14}};
    std::mt19937 random(1);
    PassParams params(12);
    int differences = 0;
    for (uint32_t set = 0; set < 1 << 12; ++set)
        for (int round = 0; round < 12; ++round) {
            // Rounds 0 and 1 meet everything, 2 and 3 meet a kind with a chance of 1/4, the rest
            // with 3/4. As needsAll is the round's lowest bit, each density is tried in both
            // modes.
            const uint32_t met = round < 2 ? ~0u : round < 4 ? random() & random() : random() | random();
            for (int kind = 0; kind < 12; ++kind) {
                PassData::Value value = exact[kind];
                // A missed kind gets a target one past what was reached: kind 0 goes from 11 to
                // 12. Kind 6 is an upper limit, so it goes down from 3 to 2. Kinds outside the set
                // change too, which must not affect the result.
                if (!(met >> kind & 1)) (kind >= 7 && kind <= 10 ? value.value2 : value.value1) += kind == 6 ? -1 : 1;
                params[kind].values = {value};
            }

            int passFlag = 0, refreshFlag = 0;
            differences +=
                arena.stats.CheckPass(set, round & 1, params, passFlag, refreshFlag) != Judge(set, met, round & 1);
        }
    CHECK(differences == 0);
}

TEST_CASE("pass check: conditions count from a baseline, and for one actor") {
    Arena arena;
    arena.Restart();
    Actor& hero = arena.Dummy(0);
    const PassConditionData data{1, {{uint8_t(Kind::Gold), {{10}}}, {uint8_t(Kind::KillBoss), {{1001, 1}}}}};
    auto earn = [&](Actor* owner) {
        arena.stats.OnGold(10, owner);
        arena.stats.OnKillActor(&hero, &arena.Dummy(1));
    };

    earn(nullptr);
    OrderedMap<int, int> baseline;
    arena.stats.CollectPassRuntime(&data, baseline);
    CHECK(arena.stats.CheckPass(&data, nullptr, nullptr));
    CHECK(!arena.stats.CheckPass(&data, &baseline, nullptr));
    CHECK(!arena.stats.CheckPass(&data, nullptr, &hero)); // the gold was not its own

    earn(&hero);
    CHECK(arena.stats.CheckPass(&data, nullptr, &hero));
    // The hero's gold does not count here: the common gold is still 10, and less the baseline of
    // 10 that leaves 0. The next earn(nullptr) makes it 20, and 20 - 10 meets the target.
    CHECK(!arena.stats.CheckPass(&data, &baseline, nullptr));
    earn(nullptr);
    CHECK(arena.stats.CheckPass(&data, &baseline, nullptr));
}

TEST_CASE("pass conditions: bad ones are refused, and the server may start one as met") {
    Arena arena;
    PassCondition& conditions = *arena.battle.GetLogic<PassCondition>();
    const log::Capture log;

    arena.battle.RefreshPasstCondition(Kind::Gold, 1, 0);
    CHECK(log.Has("关卡过关条件参数配置,条件[Gold]不存在!"));
    // Kind 7 takes two values, but the second list is empty. The whole call is refused, so the
    // well-formed kind 2 does not get into the flag either.
    CHECK(!conditions.SetPassData({2, 7}, 1, {5}, {}));
    CHECK(log.Has("关卡过关条件参数配置,条件[7]参数不匹配,需两个参数!"));
    CHECK(conditions.GetPassFlag() == 0);

    // Bits 0 and 1 are both set, yet of the two just kind 1 starts at its target; kind 0 begins at
    // 0.
    arena.battle.GetLogic<BattleSvrData>()->SetChapterPassFlag(0b11);
    arena.battle.RefreshPasstCondition(PassConditionParam{1, {0, 1, 6}, {20, 30, 40}, {}});
    CHECK(conditions.GetPassPassParams()[0].values[0].runtimeValue == 0);
    CHECK(conditions.GetPassPassParams()[1].values[0].runtimeValue == 30);
    CHECK(conditions.GetPassLimitTime() == 40);
}

TEST_CASE("pass conditions: they end the battle when they should, and once") {
    struct Case {
        const char* name;
        PassConditionParam conditions;
        int countdown;
        Call result;
        int seconds;
        bool isTimeOut;
    };
    const Case cases[] = {
        {"a distance, with all alive", {1, {0, 4, 5}, {20, 100, 1}, {}}, 0, Call::VictoryBattle, 2, false},
        {"survival alone waits for the limit", {1, {4, 5, 6}, {50, 1, 2}, {}}, 0, Call::DefeatedBattle, 3, true},
        {"too few members", {0, {5}, {2}, {}}, 0, Call::DefeatedBattle, 0, false},
        {"the countdown", {}, 1500, Call::DefeatedBattle, 1, false},
    };

    Arena arena;
    for (const Case& c : cases) {
        CAPTURE(c.name);
        arena.Open(false);
        arena.battle.RefreshPasstCondition(c.conditions);
        arena.PrepareRun();
        arena.team.SetBeginPosition({0, 0, 3}); // a distance is reported before the start
        arena.Join();
        arena.Run(2);
        CHECK(arena.Results() == 0);

        bool isTimeOut = false;
        arena.onCall = [&](Call call, const UserData& data) {
            if (call == Call::DefeatedBattle) isTimeOut = VariableUtil::ToBool(data.Get<VariableMultiData>()->pData1);
        };
        arena.battle.Start();
        arena.stats.StartGlobalTimeDown(c.countdown, false);
        arena.Run(120);
        CHECK(arena.Count(c.result) == 1);
        CHECK(arena.Results() == 1);
        CHECK(arena.stats.GetTime() == c.seconds);
        CHECK(isTimeOut == c.isTimeOut);
        // The callback holds a reference to this round's isTimeOut, so it must be gone before the
        // next Open.
        arena.onCall = nullptr;
    }
}

TEST_CASE("pass conditions: survival is judged once the team has members") {
    for (const bool isLost : {false, true}) {
        Arena arena;
        arena.battle.RefreshPasstCondition(PassConditionParam{0, {5, 6}, {1, 1}, {}});
        arena.PrepareRun();
        arena.battle.Start();
        // The 60 frames use up the limit of 1, so the defeat is due once the team joins. Without
        // them the battle stays open.
        arena.Run(isLost ? 60 : 0); // the time limit waits for the team, too
        CHECK(arena.Results() == 0);

        arena.Join();
        arena.Run(10);
        CHECK(arena.Results() == isLost);
    }
}
