// Two teams of three fight by themselves with skills and buffs. Prints a ledger, and draws each fighter's HP.
//
// Nothing here decides a move. Each skill book fires the skills that are ready and affordable, the lock-on search picks
// their targets, the events of their action states begin the buffs, and the buffs' ticks go through the damage formula.
// All of that is authored in skills/Assets/Datas/Config; the code below only listens.
#include "actor/Actor.h"
#include "actor/ConfigUtil.h"
#include "battle/actors/Fighter.h"
#include "battle/CombatGame.h"
#include "battle/rules/stats/BattleStats.h"
#include "Sketch.h"
#include "skill/buff/GlobalBuff.h"
#include "skill/SkillInformation.h"
#include "SmallGame.h"

#include <cstdio>

using namespace morvane;

// Runs the fight frame by frame while a Ledger listens, prints what is reported and files it in
// one Account for each fighter. The frame number in the ledger is the shared clock: it stamps the
// printed lines, marks where buffs begin and end, and equals the number of HP samples taken so
// far. Once a team has fallen or time is up, PrintBalance reads the totals that the actors kept
// themselves, and Draw turns the accounts into curves and bars. The accounts are filled before the
// first frame, because reports look their fighter up there.
constexpr int FrameRate = 30, MaxFrames = 60 * FrameRate;
constexpr uint32_t WarDrums = 1;

// The lasting buffs, with the colours of their bars.
const std::vector<Sketch::LegendEntry> Bars = {{"Poison", Sketch::Green}, {"Shield", Sketch::Blue},
    {"Taunt", Sketch::Orange}, {"Theft", Sketch::Violet}, {"Stun", Sketch::Red}};

// What one fighter went through. The actor is not owned; it stays readable after its death because
// main turns off its destruction.
struct Account {
    struct Spell {
        std::string name;
        // An end of -1 means that the buff is still running. Draw extends such a bar to the last
        // frame.
        int begin, end = -1; // frames
    };

    Actor* actor;
    // Kept from the spawn, because the balance at the end can read only the current SP from the
    // actor.
    int firstSp = 0;
    std::vector<int> hp{}; // in each frame
    std::vector<Spell> spells{};
};

// The node must be an Actor, as the result of the cast is used without a check.
static const char* NameOf(const AWorldNode* node) { return RowOf(*As<Actor>(node)).name.c_str(); }
// The cast is not checked at run time: the data of each buff passed in has to be a BuffRow.
static const BuffRow& RowOf(const BufferState& buff) { return *static_cast<const BuffRow*>(buff.data); }
static int AttackOf(const Actor& actor) { return actor.GetActorParameter()->GetAttr(EAttrType::Attack).ToInt(); }

// Prints what the skill books, the buffs and the world report.
class Ledger : public Object,
               public ISkillCallback,
               public IBuffCallback,
               public IGlobalBuffCallback,
               public IWorldNodeCallback {
    TYPE(Ledger, Object)
public:
    int frame = 0;
    std::vector<Account> accounts;

    // Reports the beginning of a skill's action state. Ends, states without a skill and plain
    // attacks are dropped, which keeps the list short enough to read.
    void OnSkillActionState(Actor* actor, Skill* skill, ActionState*, bool bBegin) override {
        if (!bBegin || !skill || skill->skillType == ESkillType::Attack) return;

        std::string targets;
        // Builds " on A and B": the first target gets " on ", later ones " and ". Without targets
        // the text stays empty and the line ends after the skill's name.
        for (const Ref<AWorldNode>& target : skill->GetLockedTargets())
            targets += (targets.empty() ? " on " : " and ") + std::string(NameOf(target.Get()));
        Print("%s uses %s%s", NameOf(actor), static_cast<const SkillRow*>(skill->skillData)->name.c_str(),
            targets.c_str());
    }
    void OnSkillInterruptState(Actor*, Skill*, ActionState*, bool) override {}
    void OnSkillAddAndRemove(Actor*, Skill*, bool) override {}

    // The ledger only listens, so it agrees to each buff.
    bool OnCheckAddBuff(Actor*, int) override { return true; }
    void OnBeginBuff(Actor* actor, BufferState* buff) override {
        // Buffs that last less than 1 get no bar, as they would hardly show. A buff recorded here
        // needs an entry of the same name in Bars, where Draw finds its row and colour.
        if (buff->running_duration >= 1) AccountOf(actor).spells.push_back({RowOf(*buff).name, frame});
    }
    void OnEndBuff(Actor* actor, BufferState* buff) override {
        // Buffs are matched by name. The test for an open end leaves the earlier, finished bars of
        // that name as they are.
        for (Account::Spell& spell : AccountOf(actor).spells)
            if (spell.end < 0 && spell.name == RowOf(*buff).name) spell.end = frame;

        // Reads the attack at the moment the theft ends. Whether a living giver is found decides
        // between "again" and the note that nothing came back. The fallen are skipped.
        if (buff->buffType == EBuffType::Steal && !actor->IsKilled())
            Print("  the theft ends: %s's attack is %d%s", NameOf(actor), AttackOf(*actor),
                buff->FindLivingGiver(*actor) ? " again" : ", as a fallen thief returns nothing");
        // Ending before its full duration means that the shield broke. One that runs out its time
        // ends without a line.
        if (buff->buffType == EBuffType::Shield && buff->running_delta < buff->running_duration)
            Print("  %s's shield breaks", NameOf(actor));
    }

    void OnGlobalBuffBegin(GlobalBufferState* buff, BufferState*) override { PrintTeamBuff(*buff, "begin"); }
    void OnGlobalBuffTick(GlobalBufferState*, BufferState*) override {}
    // Only the report without a part is printed. One with a part would add further lines for the
    // same team buff.
    void OnGlobalBuffEnd(GlobalBufferState* buff, BufferState* part) override {
        if (!part) PrintTeamBuff(*buff, "end");
    }

    void OnWorldNodeStatus(AWorldNode* node, EWorldNodeStatus status, const UserData&) override {
        if (status == EWorldNodeStatus::Killed) Print("%s falls", NameOf(node));
    }

    int CountAlive(int team) const {
        return static_cast<int>(std::ranges::count_if(accounts, [&](const Account& account) {
            return account.actor->GetAttackGroup() == team && !account.actor->IsKilled();
        }));
    }

    // Starts each line with the fight's time: frame 45 gives 1.5 s. The values go straight to
    // printf, so they must match the format, and strings are passed as C strings.
    void Print(const char* format, auto... values) const {
        std::printf("%5.1f s  ", static_cast<double>(frame) / FrameRate);
        std::printf(format, values...);
        std::printf("\n");
    }

private:
    // The actor must have an account, as the search result is used directly. The reference holds
    // only until another account is added.
    Account& AccountOf(const Actor* actor) { return *std::ranges::find(accounts, actor, &Account::actor); }

    // Lists the attacks as they are at the time of the report, in the order of the accounts.
    // Groups count from 0, printed teams from 1.
    void PrintTeamBuff(const GlobalBufferState& buff, const char* verb) const {
        std::string attacks;
        for (const Account& account : accounts)
            if (account.actor->GetAttackGroup() == buff.attackGroup)
                attacks += " " + std::to_string(AttackOf(*account.actor));
        Print("%s %s for team %d; its attacks are%s", static_cast<const TeamBuffRow*>(buff.configData)->name.c_str(),
            verb, buff.attackGroup + 1, attacks.c_str());
    }
};
REGISTER(Ledger)

static void PrintBalance(const Ledger& ledger, const BattleStats& stats) {
    std::printf("\n%-9s  HP: start   lost healed   left   SP: start gained  spent   left   Damage dealt\n", "");
    for (const Account& account : ledger.accounts) {
        const ActorRuntimeParameter& pools = account.actor->GetActorParameter()->GetRuntimeParam();
        const ActorStatData* record = stats.GetStatData(account.actor);
        // The totals are indexed by attribute: changes of HP are kept under MaxHp, those of SP
        // under MaxSp.
        const size_t hp = IndexOf(EAttrType::MaxHp), sp = IndexOf(EAttrType::MaxSp);
        // HP starts at its maximum, while SP starts at the value noted at the spawn. A fighter
        // without a statistics record is shown with 0 damage.
        std::printf("%-9s  %9d %6d %6d %6d   %9d %6d %6d %6d   %12d\n", NameOf(account.actor), pools.max_hp,
            pools.total_drop[hp], pools.total_add[hp], pools.hp, account.firstSp, pools.total_add[sp],
            pools.total_drop[sp], pools.sp, record ? record->battleDetial.AttackerDamage : 0);
    }
}

// One row for each fighter: its HP as a curve, and below it a bar for each buff.
static void Draw(const Ledger& ledger, const std::string& file) {
    // Six rows of 105 above a bottom margin of 60 reach 690 of the sheet's 700. In a row, five
    // bars of 6 take 30, the curve starts 2 higher and rises at most 60, which leaves 13 free.
    constexpr float Left = 130, Width = 840, Bottom = 60, RowHeight = 105, CurveHeight = 60, BarHeight = 6;
    const float barsHeight = BarHeight * static_cast<float>(Bars.size());
    Sketch sheet(1000, 700);
    // Stretches the fight to the full width, whatever its length: frame 0 lies at 130 and the
    // final count at 970. It needs a fight of at least one frame.
    auto xOf = [&](int frame) { return Left + Width * static_cast<float>(frame) / static_cast<float>(ledger.frame); };

    float y = Bottom + RowHeight * static_cast<float>(ledger.accounts.size());
    for (const Account& account : ledger.accounts) {
        // Rows are filled from the top down, so the first account is the highest.
        y -= RowHeight;
        const float base = y + barsHeight + 2;
        const int maxHp = account.actor->GetActorParameter()->GetRuntimeParam().max_hp;
        sheet.Text({10, base + 30}, NameOf(account.actor));
        sheet.Text({10, base + 12},
            "team " + std::to_string(account.actor->GetAttackGroup() + 1) + ", " + std::to_string(maxHp) + " HP",
            Sketch::Ink, 12);
        sheet.Line({Left, base}, {Left + Width, base}, Sketch::Grey);

        auto pointOf = [&](int frame) {
            return Vector2{
                xOf(frame), base + CurveHeight * static_cast<float>(account.hp[frame]) / static_cast<float>(maxHp)};
        };
        // Starts at 1, since each segment joins a frame to the one before. There is one HP sample
        // for each frame, so the last index is one less than the frame count.
        for (int frame = 1; frame < ledger.frame; ++frame)
            sheet.Line(pointOf(frame - 1), pointOf(frame), Sketch::Ink, 2);

        for (const Account::Spell& spell : account.spells) {
            const auto bar = std::ranges::find(Bars, spell.name, &Sketch::LegendEntry::label);
            // The position in Bars sets the height: Poison starts at y + 30, Shield at y + 24.
            // Each box is 5 high, which leaves a gap of 1.
            const float top = y + barsHeight - BarHeight * static_cast<float>(bar - Bars.begin());
            sheet.Box({xOf(spell.begin), top}, {xOf(spell.end < 0 ? ledger.frame : spell.end), top - BarHeight + 1},
                bar->color);
        }
    }

    for (int second = 0; second * FrameRate <= ledger.frame; second += 5)
        sheet.Text({xOf(second * FrameRate) - 8, Bottom - 18}, std::to_string(second) + " s", Sketch::Ink, 12);
    std::vector<Sketch::LegendEntry> legend = Bars;
    // Bars holds only buffs, so the curve's entry is put in front of a copy.
    legend.insert(legend.begin(), {"HP", Sketch::Ink});
    sheet.Legend({Left, 12}, legend);
    sheet.Save(file);
}

int main() {
    SmallGame game(".run/skills", "examples/skills", CombatGame::type);
    auto& battle = game.Framework<CombatGame>();
    if (!battle.tables.Load("Assets/Datas/Config/Battle.json")) return 1;
    ConfigUtil::DerateDamageCoefficient = {10000, 10000}; // damage is scaled by attack / (attack + defence)
    battle.BeginBattle(7);

    // The framework passes on the reports of buffs and of the world. Global buffs and each skill book have their own
    // listeners.
    const std::unique_ptr<Ledger> ledger(Create<Ledger>());
    battle.RegisterFunction(ledger.get());
    battle.globalBuff()->RegisterCallback(ledger.get());

    // Two lines face each other. All are within reach of each other, so none has to walk.
    for (const auto& [id, row] : battle.tables.actors) {
        // Ids 1 to 3 form the left team and the others the right one. Id 5 gets rank 1 and stands
        // at x = 4, opposite id 2 at x = -4.
        const int team = id <= 3 ? 0 : 1, rank = static_cast<int>(id - 1) % 3;
        Actor* actor = battle.Spawn(row, {(2 + 2 * rank) * (team == 0 ? -1 : 1), 0, 0}, static_cast<uint8_t>(team));
        actor->SetKillAutoDestroy(false); // the fallen stay for the balance
        actor->GetSkill()->RegisterCallback(ledger.get());
        ledger->accounts.push_back({actor, actor->GetActorParameter()->GetRuntimeParam().sp});
    }

    std::printf(
        "Guardian, Priest and Thief (team 1) against Brute, Witch and Shaman. Plain strikes are not listed.\n\n");
    // Needs the accounts, as the last fighter spawned is passed along with the buff.
    battle.globalBuff()->AddBuff(WarDrums, ledger->accounts.back().actor, nullptr);

    // Stops when a team has nobody left, or after 1800 frames, which is 60 s. The frame is counted
    // up only after the samples are taken, so reports made during a step carry the index of that
    // step's HP.
    for (; ledger->frame < MaxFrames && ledger->CountAlive(0) > 0 && ledger->CountAlive(1) > 0; ++ledger->frame) {
        game.Run(1, 1.0f / FrameRate);
        // The fallen are sampled too, which keeps all curves equally long.
        for (Account& account : ledger->accounts)
            account.hp.push_back(account.actor->GetActorParameter()->GetRuntimeParam().hp);
    }
    ledger->Print("the fight ends, %d against %d", ledger->CountAlive(0), ledger->CountAlive(1));

    PrintBalance(*ledger, *battle.Battle().GetLogic<BattleStats>());
    Draw(*ledger, ".run/skills/fight.png");
    std::printf("\nHP and buffs over time: .run/skills/fight.png\n");
}
