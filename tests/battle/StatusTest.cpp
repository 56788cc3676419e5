/*
 * Checks the effects that a battle keeps for a while or for a whole team: invincibility, score
 * power, buff chances, buff limits and counted elements. The tests set an effect, run frames of a
 * known length or number, and compare what the status answers with what it has reported to
 * StatusSpy. Where wingmen or limited buffs are needed, the field is built on StatusGame, which
 * creates the wingmen and puts a limit on each buff as it begins.
 */
#include "battle/combat/actors/AWingman.h"
#include "battle/rules/level/BattleRegions.h"
#include "battle/rules/team/BattlePlayers.h"
#include "core/Variables.h"
#include "skill/buff/BufferState.h"
#include "Spies.h"

using namespace morvane;

namespace {

struct StatusSpy : Tracked, IBattleStatusCallback {
    std::string heard; // the numbers, each followed by a blank
    ElementCounterCBParam elements;
    Variable1 delay;

    explicit StatusSpy(BattleStatus& status) { status.Register(this); }
    virtual ~StatusSpy() = default;

    UserData OnDirtyStatusCallback(EStatusDirtyType type, const UserData& data) override {
        heard += std::to_string(static_cast<int>(type)) + " ";
        // A report without element data keeps the last one.
        elements = data.GetOr(elements);
        // Asks for a delay of the later report; left unset, the longer usual one applies.
        return delay;
    }
};

class FireWingman : public RowActor<AWingman, RunerAgent> {
    TYPE(FireWingman, AWingman)
public:
    bool IsFrontRow() const override { return false; }
    std::span<const uint32_t> GetTriggerSkillNeedElements() const override {
        // Indexed by element type: none of type 0 and two of type 1, which is fire. Static,
        // because the span only points to the numbers.
        static constexpr uint32_t twoFires[] = {0, 2};
        return twoFires;
    }
};
REGISTER(FireWingman)

// Has wingmen, and its buffs have a limit of two holders.
class StatusGame : public CombatGame {
    TYPE(StatusGame, CombatGame)
public:
    AWorldNode* ExcudeWorldNodeMalloc(EActorType kind) override {
        return kind == EActorType::Wingman ? Create<FireWingman>() : Base::ExcudeWorldNodeMalloc(kind);
    }
    void OnBeginBuff(Actor* actor, BufferState* buff) override {
        // Set before the base class handles the buff, so that it already sees the limit.
        buff->limitCnt = 2;
        Base::OnBeginBuff(actor, buff);
    }
};
REGISTER(StatusGame)

}

TEST_CASE("status: invincibility by kind of actor runs out") {
    Battlefield field;
    // 0x91 has bits 0, 4 and 7, and 0x01 has bit 0 alone. A kind in both masks gets 0.25 + 0.25 =
    // 0.5, so the player is still covered at 0.4 and no longer at 0.6. The wingman has just the
    // first 0.25 and is free at 0.4.
    field.status.ApplayInvincible(0x91, 0.25f, false);
    field.status.ApplayInvincible(0x01, 0.25f, false);
    CHECK(!field.status.IsInvincible(EActorType::Mecha));
    CHECK(!field.status.IsInvincible(EActorType::None));

    for (int frame = 0; frame < 4; ++frame) {
        CHECK(field.status.IsInvincible(EActorType::Wingman) == (frame < 2));
        CHECK(field.status.IsInvincible(EActorType::Player) == (frame < 3));
        field.Run(1, 0.2f);
    }
}

TEST_CASE("status: a timed score power adds to the lasting one, and the end is reported when both are gone") {
    Battlefield field;
    StatusSpy spy(field.status);
    Actor& enemy = field.Dummy(1);
    field.status.SetScorePowerTimer(5, 0.5f, nullptr);
    field.status.SetScorePower(2, false, &enemy);
    field.status.SetScorePower(3, true, &enemy);
    field.status.SetScorePowerTimer(1, 0.25f, &enemy);
    // The 2 is set, the 3 is added to it by its flag, and the timed 1 comes on top. The timed 5
    // belongs to no actor and is kept apart.
    CHECK(field.status.GetScorePower(&enemy) == 6);

    field.Run(2, 0.25f);
    CHECK(field.status.GetScorePower(nullptr) == 0);
    CHECK(spy.heard == "2 2 ");
    field.Run(2, 0.25f);
    // Two timers have run out, but there is one report of the end. It does not wait for the
    // lasting power, which is still 2 + 3 = 5.
    CHECK(spy.heard == "2 2 3 ");
    CHECK(field.status.GetScorePower(&enemy) == 5);
}

TEST_CASE("status: a buff's chance is the sum of the addends for its type and its group") {
    Battlefield field;
    BattleStatus& status = field.status;
    status.AddBuffProbabilityByType(1, EBuffType::Debuff, 10, false);
    status.AddBuffProbabilityByType(1, EBuffType::Debuff, 5, true);
    // Neither Count nor group 0 may take an addend. The 1000 is large enough to stand out if it
    // reached one of the sums.
    status.AddBuffProbabilityByType(1, EBuffType::Count, 1000, false);
    status.AddBuffProbabilityByGroup(1, 7, 100, true);
    status.AddBuffProbabilityByGroup(1, 0, 1000, false);

    // 10 + 5 for the type and 100 for the group.
    CHECK(status.GetBuffTriggerProbability(1, EBuffType::Debuff, 7) == 115);
    CHECK(status.GetBuffTriggerProbability(1, EBuffType::Count, 0) == 0);
    CHECK(status.GetBuffTriggerProbability(2, EBuffType::Debuff, 7) == 0);
}

TEST_CASE("status: a limited buff leaves its oldest holder for a new one, but not for one that has it") {
    Battlefield field(StatusGame::type);
    field.Tables(R"({"buffs": {"1": {}}})");
    Actor* actors[] = {&field.Dummy(0), &field.Dummy(0), &field.Dummy(0), &field.Dummy(1)};
    // No limit is known before the first buff has begun.
    CHECK(field.status.GetBuffLimitCurrentCount(1, 0) == -1);

    // Actor 3 is in the other team, which has a limit of its own. The second buff on actor 1
    // removes nobody. Actor 2 then takes the place of 0, the oldest holder, and when 0 returns, it
    // displaces 1.
    for (auto [receiver, holders] : {std::pair{0, "0"}, {1, "01"}, {1, "01"}, {3, "013"}, {2, "123"}, {0, "023"}}) {
        actors[receiver]->BeginBuffer(1, 1, nullptr, nullptr);
        field.Run(1);

        std::string actual;
        for (int i = 0; i < 4; ++i)
            if (actors[i]->GetBuffer(1)) actual += std::to_string(i);
        CHECK(actual == holders);
    }

    // The number is that of free places: both are taken here, and the end of one holder frees one.
    CHECK(field.status.GetBuffLimitCurrentCount(1, 0) == 0);
    actors[0]->SetDestroy();
    CHECK(field.status.GetBuffLimitCurrentCount(1, 0) == 1);
}

TEST_CASE("status: power skills count their element, are reported after a delay, and a wingman uses them up") {
    Battlefield field(StatusGame::type);
    field.Tables(R"({"skills": {"9": {"skillType": 2, "tag": 1, "triggers": [{"type": 1}]}}})");
    StatusSpy spy(field.status);
    Actor &hero = field.Dummy(0), &wingman = field.Dummy(0, {9, 0, 0}, EActorType::Wingman);
    hero.SetElementFlags(1 << static_cast<int>(EElementType::Fire));
    for (Actor* actor : {&hero, &wingman}) actor->GetSkill()->AddSkill(9, 1, nullptr);
    field.Run(1);

    // The second skill puts off the report of the first; the third asks for a shorter delay.
    for (int frames : {25, 25}) {
        // More than a question: a success also counts the element of the actor, which is reported
        // as 0.
        REQUIRE(hero.GetSkill()->CanPowerSkill(true, true));
        field.Run(frames);
    }
    CHECK(spy.heard == "0 0 ");
    // With the shorter delay, the report 1 that is still due arrives within the ten frames below.
    spy.delay.intVal = 100;
    REQUIRE(hero.GetSkill()->CanPowerSkill(true, true));
    field.Run(10);
    CHECK(spy.heard == "0 0 0 1 ");
    CHECK(spy.elements.elementCounters == ElementCounts{0, 3});

    // The wingman needs two fires and takes them from the three, so one is left.
    REQUIRE(wingman.GetSkill()->CanPowerSkill(true, true));
    CHECK(spy.elements.pTarget.Get() == &wingman);
    CHECK(spy.elements.elementCounters == ElementCounts{0, 1});
}

TEST_CASE("status: a team's wingman uses its power skill once its elements have been counted") {
    Battlefield field(StatusGame::type);
    field.Tables(R"({"skills": {"9": {"skillType": 2, "tag": 1, "triggers": [{"type": 1}]}}})");
    field.game.EndBattle();
    field.game.OpenBattle(1);
    field.battle.EnableLogic<BattleRegions>(false);
    field.battle.Prepare();
    field.battle.Start();
    field.battle.Active(true);

    StatusSpy spy(field.status);
    spy.delay.intVal = 100;
    Actor &hero = field.Dummy(0), &wingman = field.Dummy(0, {}, EActorType::Wingman);
    // As a member of the team the wingman acts by itself; the loop below asks only the hero for a
    // power skill.
    REQUIRE(field.battle.GetLogic<BattlePlayers>()->AddWingman(As<AWingman>(&wingman), 0, {3, 0, 0}));
    hero.SetElementFlags(1 << static_cast<int>(EElementType::Fire));
    for (Actor* actor : {&hero, &wingman}) actor->GetSkill()->AddSkill(9, 1, nullptr);
    field.Run(1);

    for (int fires = 1; fires <= 4; ++fires) {
        CAPTURE(fires);
        REQUIRE(hero.GetSkill()->CanPowerSkill(true, true));
        field.Run(6);
        // Each second fire completes the two that the wingman needs: it attacks, and the count
        // falls from 2 to 0. After the first and the third, one fire is left waiting.
        CHECK(wingman.IsAttacking() == (fires % 2 == 0));
        CHECK(spy.elements.elementCounters == ElementCounts{0, fires % 2});
        // Time for the attack to end, so that the next round does not see it.
        field.Run(25);
    }
}
