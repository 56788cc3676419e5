// A knight and his wolf against two grunts and an ogre. Nothing here moves or strikes: each actor's skill book finds a
// target, its agent runs to it, and the battle's damager turns the attack frames into damage. This program only
// listens, and ends the battle when one side is gone.

#include "actor/ActorWalk.h"
#include "battle/actors/Fighter.h"
#include "battle/combat/actors/ASummon.h"
#include "battle/combat/BattleDamager.h"
#include "battle/CombatGame.h"
#include "battle/rules/stats/BattleStats.h"
#include "SmallGame.h"

#include <cstdio>

using namespace morvane;

enum ActorID : uint32_t { Knight = 1, Wolf = 4, Grunt = 101, Ogre = 201 }; // keys of Battle.json
constexpr int MaxFrames = 60 * 30;

class Chronicle : public CombatGame, public IBattleDamagerCallback, public IBattleWorldCallback {
    TYPE(Chronicle, CombatGame)
public:
    std::map<int, std::string> names; // by instance id; the dead leave the world, but their statistics stay
    int64_t start = 0;

    Actor& Enlist(ActorID id, const std::string& name, const FVector3& position, uint8_t group) {
        Actor& actor = *Spawn(id, position, group);
        names[actor.GetInstanceID()] = name;
        return actor;
    }

    void OnBattleFrameDamage(const BattleDamage& hit) override {
        const DamageFactors& factors = Battle().GetLogic<BattleDamager>()->GetFactors();
        const std::string blow = NameOf(*hit.pAttacker) + "'s " + static_cast<const DamageRow*>(hit.skillDamage)->name;

        std::printf(
            "%5.2f s  %-17s %-8s %5.1f", Seconds(), blow.c_str(), NameOf(*hit.pActor).c_str(), factors.base.ToFloat());
        for (FFloat factor :
            {factors.defence, factors.thorn, factors.deepen, factors.critical, factors.block, factors.spread})
            if (factor == 1) std::printf("%8s", "-");
            else std::printf("%8.3f", factor.ToFloat());
        std::printf("%8d%6d\n", hit.finalValue, hit.pActor->GetActorParameter()->GetRuntimeParam().hp);

        if (hit.bKilled) std::printf("%5.2f s  %s dies\n", Seconds(), NameOf(*hit.pActor).c_str());
    }

    void OnActorPopText(AWorldNode* node, uint32_t code, const UserData&) override {
        if (code == BattleDamager::DodgedText) std::printf("%5.2f s  %s dodges\n", Seconds(), NameOf(*node).c_str());
    }

    bool OnBattleWorldCallback(BattleWorld*, EBattleWorldCallbackType type, const UserData&) override {
        if (type == EBattleWorldCallbackType::VictoryBattle) std::printf("%5.2f s  victory\n", Seconds());
        if (type == EBattleWorldCallbackType::DefeatedBattle) std::printf("%5.2f s  defeat\n", Seconds());
        return false;
    }

    bool HasSurvivors(uint8_t group) const {
        bool isFound = false;
        ForEachActor(world(), [&](Actor& actor) { isFound |= actor.GetAttackGroup() == group && !actor.IsKilled(); });
        return isFound;
    }

private:
    double Seconds() const { return static_cast<double>(GetRunTime() - start) / 1000; }
    const std::string& NameOf(const AWorldNode& node) const { return names.at(node.GetInstanceID()); }
};
REGISTER(Chronicle)

static void PrintStatistics(const Chronicle& fight) {
    const BattleStats& stats = *fight.Battle().GetLogic<BattleStats>();

    std::printf("\n%-8s %6s %6s %9s\n", "", "dealt", "taken", "HP left");
    for (const auto& [id, name] : fight.names) {
        const ActorStatData* record = stats.GetStatData(id);
        if (!record) continue;
        const ActorBattleDetial& detail = record->battleDetial;
        std::printf("%-8s %6d %6d %5d/%d\n", name.c_str(), detail.AttackerDamage, detail.HurtDamage, detail.curHp,
            detail.totalHp);
    }

    std::printf("\n%d HP lost in %d s. Monsters killed: %d, of which bosses: %d.\n", stats.GetTotalDamage(),
        stats.GetTime(), stats.GetKillMonsterCount(), stats.GetMonsterTypeKillCount(EMonsterType::Boss));
}

int main() {
    SmallGame game(".run/combat", "game/content", Chronicle::type);
    game.files->SetCapability(1000, 100, 60); // loading must not depend on the machine
    auto& fight = game.Framework<Chronicle>();
    if (!fight.LoadRules()) return 1;

    // Beginning a battle drops the listeners of the last, so ours come afterwards.
    fight.BeginBattle(7);
    fight.start = fight.GetRunTime();
    BattleWorld& battle = fight.Battle();
    battle.RegisterCallback(&fight);
    battle.GetLogic<BattleDamager>()->RegisterCallback(&fight);

    // A summon takes its side and its place from its master.
    Actor& knight = fight.Enlist(Knight, "Knight", {0, 0, -5}, 0);
    As<ASummon>(&fight.Enlist(Wolf, "Wolf", {}, 0))->SetFollow(&knight, true, {2, 0, 0}, {}, 0, ASummon::NoSlot);
    fight.Enlist(Grunt, "Grunt A", {-2, 0, 4}, 1);
    fight.Enlist(Grunt, "Grunt B", {3, 0, 5}, 1);
    fight.Enlist(Ogre, "Ogre", {0, 0, 12}, 1);

    std::puts("A blow's damage is its base times its factors, rounded up. A dash is a factor of 1.\n");
    std::printf("%9s%-17s %-8s %5s%8s%8s%8s%8s%8s%8s%8s%6s\n", "", "blow", "target", "base", "defence", "pierce",
        "deepen", "crit", "block", "spread", "damage", "HP");
    for (int frame = 0; frame < MaxFrames && !battle.IsOvered(); ++frame) {
        game.Run(1);
        if (!fight.HasSurvivors(1)) battle.ForceVictory();
        if (!fight.HasSurvivors(0)) battle.ForceDefeated(false);
    }

    PrintStatistics(fight);
    const bool isDecided = battle.IsOvered();
    fight.EndBattle();
    return isDecided ? 0 : 1;
}
