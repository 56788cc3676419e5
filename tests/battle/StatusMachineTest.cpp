/*
 * Drives a battle through its statuses and checks what its listeners, logics, actors and skills
 * notice of it. WorldSpy hears the reports of the battle, and TracedLogic the calls that a logic
 * gets; some tests use their hooks to change the battle from inside such a call, where a
 * half-finished operation could spoil the new state. Later tests hurt or kill actors and look at
 * the skills which that triggers, and the last one looks at the server's bonuses. Statuses and
 * reports are numbered separately: a pause is status 5 but report 4.
 */
#include "battle/rules/BattleKits.h"
#include "battle/rules/BattleSvrData.h"
#include "core/Variables.h"
#include "Spies.h"

using namespace morvane;
using Status = EBattleResultStatus;
using Report = EBattleWorldCallbackType;

namespace {

// Records the reports up to OverBattle and answers false to later kinds without recording them.
struct WorldSpy : Tracked, IBattleWorldCallback {
    std::string heard; // the numbers, each followed by a blank
    // Of the last recorded report.
    UserData payload;
    std::function<void()> onReport; // called once
    // The answer to each recorded report; true keeps it from the callback registered next.
    bool handles = false;

    virtual ~WorldSpy() = default;
    bool OnBattleWorldCallback(BattleWorld*, Report type, const UserData& data) override {
        if (type > Report::OverBattle) return false;
        heard += std::to_string(static_cast<int>(type)) + " ";
        payload = data;
        // Emptied before the call, so that a report caused by the hook does not run it again.
        if (onReport) std::exchange(onReport, nullptr)();
        return handles;
    }
};

// Writes a word for each call that it gets, so that a test can compare the whole sequence.
class TracedLogic : public ABattleLogic {
    TYPE(TracedLogic, ABattleLogic)
public:
    std::string trace;
    std::function<void()> onUpdate;

protected:
    void OnAwake() override { trace += "awake "; }
    void OnPrepare() override { trace += "prepare "; }
    void OnStart() override { trace += "start "; }
    void OnPause(bool bPause) override { trace += bPause ? "pause " : "resume "; }
    void OnBattleActive(bool bActive) override { trace += bActive ? "active " : "inactive "; }
    void OnExit() override { trace += "exit "; }
    void OnBattleResult(Status, bool, const UserData&) override { trace += "result "; }
    void InnerUpdate(FFloat step) override {
        // A paused battle still updates its logics, but with a step of zero.
        trace += step > 0 ? "step " : "idle ";
        // Emptied first, as the hook may throw or restart the battle and must not run a second
        // time.
        if (onUpdate) std::exchange(onUpdate, nullptr)();
    }
};
REGISTER(TracedLogic)

using Operation = void (*)(BattleWorld&);
// Lambdas without captures convert to plain function pointers, so the table test can keep them in
// arrays and compare one with Activate.
constexpr Operation Init = [](BattleWorld&b) { b.Init(); }, Prepare = [](BattleWorld&b) { b.Prepare(); },
                    Start = [](BattleWorld&b) { b.Start(); }, Pause = [](BattleWorld&b) { b.Pause(true); },
                    Resume = [](BattleWorld&b) { b.Pause(false); }, Activate = [](BattleWorld&b) { b.Active(true); },
                    Win = [](BattleWorld&b) { b.ForceVictory(); }, Lose = [](BattleWorld&b) { b.ForceDefeated(false); },
                    Exit = [](BattleWorld&b) { b.Exit(); };

}

TEST_CASE("battle: every operation in every status gives its status and report, also from inside a report") {
    constexpr int Same = -1; // no change and no report
    constexpr Operation operations[] = {Init, Prepare, Start, Pause, Resume, Activate, Win, Lose, Exit};
    // The report of each operation, in the order of the operations above; the columns of next
    // follow that order too.
    constexpr int reports[] = {0, 1, 6, 4, 5, 2, 9, 10, 7};
    const struct {
        int status;
        // The last step must cause a report, as a nested operation runs inside it. Hence status 0
        // is reached by an Exit from a started battle: in status 0 itself Exit reports nothing.
        std::vector<Operation> wayThere;
        // For example, the fourth entry for status 6 is 5: Pause in a running battle leads to
        // status 5, with the fourth report, 4. Activate has 6 in that row and not Same, because it
        // is reported although the status stays.
        int next[9];
    } rows[] = {
        {0, {Init, Prepare, Start, Exit}, {1, 2, 6, 5, Same, Same, 10, 11, Same}},
        {1, {Init}, {Same, 2, 6, 5, Same, Same, 10, 11, 0}},
        {2, {Init, Prepare}, {1, Same, 6, 5, Same, Same, 10, 11, 0}},
        {6, {Init, Prepare, Start}, {1, 2, Same, 5, Same, 6, 10, 11, 0}},
        {5, {Init, Prepare, Start, Pause}, {1, 2, 6, Same, 6, 5, 10, 11, 0}},
        {10, {Init, Prepare, Start, Win}, {1, 2, 6, 5, Same, Same, Same, Same, 0}},
        {11, {Init, Prepare, Start, Lose}, {1, 2, 6, 5, Same, Same, Same, Same, 0}},
    };

    Battlefield field;
    BattleWorld& battle = field.battle;
    for (const auto& row : rows)
        for (size_t op = 0; op < std::size(operations); ++op)
            for (bool isNested : {false, true}) {
                CAPTURE(row.status);
                CAPTURE(op);
                CAPTURE(isNested);
                // Back to status 0 from whatever the previous pass left.
                battle.Exit();
                for (size_t i = 0; i + 1 < row.wayThere.size(); ++i) row.wayThere[i](battle);

                WorldSpy spy;
                auto operate = [&] {
                    // Holds in a nested pass too, so the new status must be set before it is
                    // reported.
                    REQUIRE(static_cast<int>(battle.GetStatus()) == row.status);
                    // Drops the report of the way there, so that just the operation's own is
                    // compared.
                    spy.heard.clear();
                    // Registered anew, as an Exit on the way may have removed the spy. If it is
                    // still there, the second registration must not make it hear a report twice.
                    battle.RegisterCallback(&spy);
                    operations[op](battle);
                };
                battle.RegisterCallback(&spy);
                // The report of the last step, just below, will run this.
                if (isNested) spy.onReport = operate;
                row.wayThere.back()(battle);
                if (!isNested) operate();

                const bool changes = row.next[op] != Same;
                CHECK(static_cast<int>(battle.GetStatus()) == (changes ? row.next[op] : row.status));
                CHECK(spy.heard == (changes ? std::to_string(reports[op]) + " " : ""));
                // Activate changes no status, so there is no previous one to compare.
                if (changes && operations[op] != Activate)
                    CHECK(static_cast<int>(battle.GetLastStatus()) == row.status);
            }
}

TEST_CASE("battle: a late logic catches up at once, but is stepped only in the next battle") {
    Battlefield field;
    field.battle.Pause(true);
    TracedLogic& logic = *field.battle.RegisterLogic<TracedLogic>();
    // A second registration finds the first logic instead of making another.
    CHECK(field.battle.RegisterLogic<TracedLogic>() == &logic);
    field.Run(1);
    // All that the battle has gone through, up to the current pause, is made up for in one go, but
    // the frame itself adds neither a step nor an idle.
    CHECK(std::exchange(logic.trace, "") == "awake prepare start active pause ");

    field.Restart();
    field.Run(1);
    field.battle.Pause(true);
    field.Run(1);
    field.battle.Pause(false);
    // This time the logic is there from the beginning, so it gets a step for the running frame and
    // an idle for the paused one.
    CHECK(std::exchange(logic.trace, "") == "awake prepare start active step pause idle resume ");

    // A disabled logic hears nothing of frames, activity and results, but still gets its exit.
    logic.Enable(false);
    field.Run(1);
    field.battle.Active(false);
    field.battle.ForceVictory();
    field.battle.Exit();
    CHECK(logic.trace == "exit ");
}

TEST_CASE("battle: the result check may turn a result into another, and only the first result counts") {
    const struct {
        // Deuce and Victory are results and replace the defeat. Over and Start are not, so the
        // defeat stands. The report follows the final result: 9 for a victory, 10 for a defeat or
        // a deuce.
        Status answer, result;
        const char* report;
    } rows[] = {{Status::Deuce, Status::Deuce, "10 "}, {Status::Victory, Status::Victory, "9 "},
        {Status::Over, Status::Defeated, "10 "}, {Status::Start, Status::Defeated, "10 "}};

    Battlefield field;
    for (const auto& row : rows) {
        field.Restart();
        WorldSpy first, second;
        // The first callback claims the report, which is why the second hears nothing.
        first.handles = true;
        field.battle.RegisterCallback(&first);
        field.battle.RegisterCallback(&second);
        Actor& hero = field.Dummy(0);
        field.battle.OnBattleResultCheckEvent = {&first, [answer = row.answer](Status& status) { status = answer; }};

        field.battle.ForceDefeated(true, &hero);
        // Comes too late: the status stays, and no second report is heard.
        field.battle.ForceVictory();
        CHECK(field.battle.GetStatus() == row.result);
        CHECK(first.heard == row.report);
        CHECK(second.heard == "");
        // The report carries the arguments of ForceDefeated, first the flag and then the actor.
        CHECK(VariableUtil::ToBool(first.payload.Get<VariableMultiData>()->pData1));
        CHECK(first.payload.Get<VariableMultiData>()->pData2.As<Actor>() == &hero);
        CHECK(!hero.IsEnableAI());
    }
}

TEST_CASE("battle: a pause after the result leads back to it") {
    Battlefield field;
    field.battle.ForceVictory();
    WorldSpy spy;
    field.battle.RegisterCallback(&spy);
    // After a result, the end of the pause has to lead back to Victory and not to status 6, as it
    // does for a running battle. The pause does not hide the result, so the defeat below is
    // refused, and the victory is not reported anew.
    field.battle.Pause(true);
    CHECK(field.battle.IsOvered());
    field.battle.ForceDefeated(true);
    field.Run(10);
    field.battle.Pause(false);
    CHECK(field.battle.GetStatus() == Status::Victory);
    CHECK(spy.heard == "4 5 ");
}

TEST_CASE("battle: a logic that fails does not keep the others from their frame") {
    Battlefield field;
    TracedLogic& last = *field.battle.RegisterLogic<TracedLogic>();
    // Without a new battle the logic would not be stepped at all, since it joined a running one.
    field.Restart();
    const log::Capture log;
    last.trace.clear();
    // The trace gets its word before the throw, so two steps show that the logic is given the next
    // frame in spite of its failure.
    last.onUpdate = [] { throw std::runtime_error("a missing row"); };
    field.Run(2);
    CHECK(log.Has("TracedLogic"));
    CHECK(last.trace == "step step ");
}

TEST_CASE("battle: a restart from inside the victory report leaves a whole new battle") {
    Battlefield field;
    TracedLogic& logic = *field.battle.RegisterLogic<TracedLogic>();
    field.Restart();

    WorldSpy spy;
    Actor* hero = nullptr;
    field.battle.RegisterCallback(&spy);
    // Starts a chain within one frame: the update forces the victory, the victory is reported, and
    // the report restarts the battle.
    logic.onUpdate = [&] { field.battle.ForceVictory(); };
    spy.onReport = [&] {
        // The restart exits the old battle, which gives the 7. The spy is registered again only
        // afterwards, so the reports of the new start are not in its list.
        field.Restart();
        field.battle.RegisterCallback(&spy);
        hero = &field.Dummy(0);
    };
    field.Run(2);

    CHECK(spy.heard == "9 7 ");
    CHECK(field.battle.IsStartingAndActive());
    // A result switches off the AI of the actors. If the interrupted ForceVictory went on with
    // that after the restart, it would strike the hero of the new battle.
    CHECK(hero->IsEnableAI());
    CHECK(field.stats.AllActorStat() == 1);
}

TEST_CASE("battle: a team counter fires the skills of its group, and starts again only then") {
    Battlefield field;
    field.Tables(R"({"skills": {"7": {"triggers": [{"type": 15, "value": 3}]}}})");
    Actor &first = field.Dummy(0), &second = field.Dummy(0), &enemy = field.Dummy(1);
    for (Actor* hero : {&first, &second}) hero->GetSkill()->AddSkill(7, 1, nullptr);

    // Each round hurts both sides once. The third hit on team 0 fires the skill of both heroes,
    // though only the first was hit, and its counter goes back to 0, as 3 % 3. Nobody in team 1
    // has such a skill, so its counter goes on to 3.
    for (int hit = 1; hit <= 3; ++hit) {
        field.Hit(&enemy, first, Battlefield::Fixed(1));
        field.Hit(&first, enemy, Battlefield::Fixed(1));
        field.Run(1);
        CHECK(field.stats.GetHitedTotalCnt(0) == hit % 3);
        CHECK(field.stats.GetHitedTotalCnt(1) == hit);
        CHECK(first.GetSkill()->HasCommands() == (hit == 3));
        CHECK(second.GetSkill()->HasCommands() == (hit == 3));
    }
}

TEST_CASE("battle: each friend who is badly hurt fires a skill, also after one has died or barely survived") {
    Battlefield field;
    // The value is in ten-thousandths of the full hit points, so 5000 is one half.
    field.Tables(R"({"skills": {"7": {"triggers": [{"type": 19, "value": 5000}]}}})");
    Actor &healer = field.Dummy(0), &hurt = field.Dummy(0), &dead = field.Dummy(0), &enemy = field.Dummy(1);
    healer.GetSkill()->AddSkill(7, 1, nullptr);
    auto firesAt = [&](Actor& friendly, int damage) {
        field.Hit(&enemy, friendly, Battlefield::Fixed(damage));
        field.Run(1);
        const bool fires = healer.GetSkill()->HasCommands();
        // Lets the skill run out, so that the next call sees just its own trigger.
        field.Run(30);
        return fires;
    };

    // A death is no bad wound, although it also ends below one half.
    CHECK(!firesAt(dead, 5000));
    CHECK(!firesAt(hurt, 100));
    // From 900 to 400 of 1000, which is less than half.
    CHECK(firesAt(hurt, 500));
    Pools(hurt).hp = Pools(hurt).max_hp = 100'000;
    // One of 100,000 hit points is left, a rate that comes to 0 in whole ten-thousandths. The
    // friend must still count as hurt and not as dead.
    CHECK(firesAt(hurt, 99'999));
    // Back above one half, the friend can fire the skill again: 89,900 is still too much for it,
    // 39,900 is not.
    Pools(hurt).hp = 90'000;
    CHECK(!firesAt(hurt, 100));
    CHECK(firesAt(hurt, 50'000));
}

TEST_CASE("battle: a death fires TeamMemberDead on the foes and EnemyDead on the own side") {
    Battlefield field;
    field.Tables(R"({"skills": {"5": {"triggers": [{"type": 5}]}, "6": {"triggers": [{"type": 6}]}}})");
    Actor &victim = field.Dummy(1), &ally = field.Dummy(1), &foe = field.Dummy(0);
    // Both carry both skills, which are numbered like their trigger types, so the single command
    // of each shows which trigger has reached it.
    for (Actor* actor : {&ally, &foe})
        for (uint32_t id : {5, 6}) actor->GetSkill()->AddSkill(id, 1, nullptr);
    AISpy ai(field.game, {52}, {&foe});

    victim.SetKilled(true);
    REQUIRE(ally.GetSkill()->GetCommands().size() == 1);
    REQUIRE(foe.GetSkill()->GetCommands().size() == 1);
    CHECK(ally.GetSkill()->GetCommands()[0]->nGuid == 5);
    CHECK(foe.GetSkill()->GetCommands()[0]->nGuid == 6);
    CHECK(ai.heard == "52(1,1001,1,0) ");
}

namespace {

// Actors with two skills that their death triggers. Each gives all friends a buff.
struct MartyrField : Battlefield {
    // A copy, so that the changes below leave the knight in the tables as it is.
    ActorRow row = game.tables.actors.at(Knight);

    MartyrField() {
        // The flag of a volume is a mask with one bit for each type; the frame used by strike gets
        // the bit for grabbing.
        const uint32_t grab = 1u << static_cast<int>(EVolumeType::GrabAttack);
        AddGraphFromJson(
            "Martyr", R"({"frames": [{"id": 0, "total_volume": [{"flag": )" + std::to_string(grab) + R"(}]}],
            "stance_desc": [{"stance_name": "default", "stance_action_state_core": [
            {"id": 1, "name": "idle", "duration": 1, "loop": 0},
            {"id": 2, "name": "strike", "type": 31, "duration": 1, "frame": [{"frameID": 0, "duration": 1}]},
            {"id": 3, "name": "bless", "type": 31, "tag": 9, "duration": 0.1, "bDummy": true,
                "action_event_core": {"Buffs": [{"ctl": 3, "buffId": 1}]}},
            {"id": 4, "name": "avenge", "type": 31, "tag": 10, "duration": 0.1, "bDummy": true,
                "action_event_core": {"Buffs": [{"ctl": 3, "buffId": 2}]}}]}]})");
        // The tags link skills to states: skill 7 has tag 9 and plays bless, which gives buff 1,
        // and skill 8 has tag 10 and plays avenge, which gives buff 2. The buffs that arrive thus
        // tell which skills were performed.
        Tables(R"({"buffs": {"1": {}, "2": {}}, "skills": {
            "7": {"skillType": 4, "tag": 9, "cooldown": 9, "triggers": [{"type": 7}]},
            "8": {"tag": 10, "cooldown": 9, "triggers": [{"type": 7}]}}})");
        row.graph = "Martyr";
        row.skills = {7, 8};
    }
};

// Revives the owner of a skill, and kills it again.
struct Relapse : Tracked, ISkillCallback {
    int count = 0;

    virtual ~Relapse() = default;
    void OnSkillActionState(Actor* actor, Skill* skill, ActionState*, bool bBegin) override {
        // A kill inside the callback could begin further skills and come back here, so the limit
        // ends such a recursion after nine rounds. Beginnings without a skill are not counted.
        if (!skill || !bBegin || ++count > 9) return;
        actor->SetKilled(false);
        actor->SetKilled(true);
    }
    void OnSkillInterruptState(Actor*, Skill*, ActionState*, bool) override {}
    void OnSkillAddAndRemove(Actor*, Skill*, bool) override {}
};

}

TEST_CASE("battle: a dying actor performs the skills that its death triggers, whatever it is doing") {
    MartyrField field;
    for (const std::string deed : {"idle", "strike", "hold"}) {
        CAPTURE(deed);
        // New actors in each pass, as the friend from an earlier one already has both buffs.
        Actor &martyr = *field.game.Spawn(field.row, {}, 0), &friendly = field.Dummy(0), &foe = field.Dummy(1);
        for (const auto& [id, skill] : martyr.GetSkill()->GetSkills()) {
            skill->triggerTimes = 1;
            skill->triggerTimesClear = true;
        }
        field.Run(2);
        martyr.StartActionByName(deed == "idle" ? "idle" : "strike");
        if (deed == "hold") martyr.DoGrabActor(&foe);
        CHECK(martyr.IsGrabing() == (deed == "hold"));

        martyr.SetKilled(true);
        // No frame has run since the kill, so SetKilled itself must have performed both skills,
        // without waiting for one to play out.
        CHECK(friendly.GetBuffer(1));
        CHECK(friendly.GetBuffer(2));
    }
}

TEST_CASE("battle: an actor that dies again during the skills of its death does not begin them anew") {
    MartyrField field;
    Actor& martyr = *field.game.Spawn(field.row, {}, 0);
    field.Run(2);
    Relapse relapse;
    martyr.GetSkill()->RegisterCallback(&relapse);
    martyr.SetKilled(true);
    // One beginning for each of the two skills; the deaths inside them have added none.
    CHECK(relapse.count == 2);
    CHECK(martyr.IsKilled());
}

TEST_CASE("battle: skills wait for the start") {
    Battlefield field;
    // Replaces the running battle with one that is open but has not started.
    field.game.EndBattle();
    field.game.OpenBattle(1);
    Actor& knight = *field.game.Spawn(Battlefield::Knight, {}, 0);
    // A foe close by, so that the missing start is what holds the knight back.
    field.Dummy(1, {0, 0, 1});
    field.Run(5);
    CHECK(!knight.IsAttacking());

    field.battle.Start();
    field.Run(5);
    CHECK(knight.IsAttacking());
}

TEST_CASE("battle kits: the server's bonuses reach the actors of their group, and end with the battle") {
    Battlefield field;
    auto& server = *BattleKits::GetBattleLogic<BattleSvrData>(&field.game);
    const auto attack = static_cast<uint32_t>(EAttrType::Attack);
    // The lists run in parallel: entry by entry an attribute, how it changes, and the amount.
    server.AddAttackGroupAttrParam(1, {{}, {attack, attack, attack, 258}, {1, 2, 3, 1}, {20, 5000, 7, 9}, 0}, false);
    server.AddAttackGroupAttrParam(1, {{}, {attack}, {1, 1}, {5}, 0}, true); // malformed: it does not even clear
    server.AddAttackGroupBuff(1, 1, 3, false);
    server.SetChapterLevel(4);
    server.SetExternAttrParam({{}, {0}, {1}, {500}, 0});

    // The ogre is in group 1 and the hero is not. Both go through the same calls below, and the
    // hero must come out unchanged.
    Actor &hero = field.Dummy(0), &ogre = *field.game.Spawn(Battlefield::Ogre, {}, 1);
    BattleKits::ApplayExpandChapterAttr(&ogre, true, {}, true);
    for (Actor* actor : {&hero, &ogre}) {
        BattleKits::ApplayAttackGroupAttrParam(actor, false);
        BattleKits::ApplayExpandChapterBuff(actor);
    }

    CHECK(Sheet(ogre).GetLevel() == 4);
    // The new level must not give the ogre its skills a second time.
    CHECK(ogre.GetSkill()->GetSkills().Count() == RowOf(ogre).skills.size());
    // The ogre's own 600 plus the 500 of the extern parameter.
    CHECK(Pools(ogre).hp == 1100);
    CHECK(Sheet(ogre).GetBaseAttr(EAttrType::Attack) == 210);
    CHECK(ogre.GetBuffer(1)->level == 3);
    CHECK(Sheet(hero).GetBaseAttr(EAttrType::Attack) == 100);
    CHECK(hero.GetBuffer(1) == nullptr);
    CHECK(BattleKits::FindRegionBoss(nullptr) == &ogre);

    field.battle.Exit();
    CHECK(server.GetAttackGroupAttrParam(1) == nullptr);
    CHECK(server.GetChapterLevel() == 1);
}
