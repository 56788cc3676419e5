#pragma once

#include "actionstate/ActionStateManager.h"
#include "actor/ConfigUtil.h"
#include "AddGraph.h"
#include "battle/actors/Kinds.h"
#include "battle/actors/SkillBook.h"
#include "battle/combat/BattleDamager.h"
#include "battle/combat/BattleStatus.h"
#include "battle/CombatGame.h"
#include "battle/rules/stats/BattleStats.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "SmallGame.h"
#include "world/World.h"

#include <deque>
#include <functional>
#include <stdexcept>

namespace morvane {

inline ActorParameter& Sheet(Actor& actor) { return *actor.GetActorParameter(); }
inline ActorRuntimeParameter& Pools(Actor& actor) { return Sheet(actor).GetRuntimeParam(); }
inline RunerAgent& Runner(Actor& actor) { return *As<RunerAgent>(actor.GetActorAgent()); }

// A started battle of the sample game, without content: its actors have the sample's graphs but no models. Damage is
// scaled by attack / (attack + defence) alone. For tests and benchmarks.
//
//     Battlefield field;
//     Actor &hero = field.Dummy(0), &grunt = field.Dummy(1);
//     field.Hit(&hero, grunt, Battlefield::Fixed(30));
class Battlefield {
public:
    enum ActorID : uint32_t { Knight = 1, Wolf = 4, Grunt = 101, Ogre = 201 };

    SmallGame small;
    CombatGame& game = small.Framework<CombatGame>();
    BattleWorld& battle = game.Battle();
    BattleDamager& damager = *battle.GetLogic<BattleDamager>();
    BattleStats& stats = *battle.GetLogic<BattleStats>();
    BattleStatus& status = *battle.GetLogic<BattleStatus>();

    explicit Battlefield(const TypeInfo& framework = CombatGame::type) : small(framework) {
        for (const std::string name : {"Fighter", "Boss"}) {
            std::string graph = Content("ActionGraphs/" + name + ".json");
            const size_t push = graph.find("\"physics_push_force\""); // without it, actors stay where a test puts them
            graph.erase(push, graph.find(',', push) + 1 - push);
            AddGraphFromJson(name, graph);
        }
        Tables(Content("Battle.json"));
        for (auto& [id, row] : game.tables.actors) row.model.clear();

        ConfigUtil::DerateDamageCoefficient = {10000, 10000};
        game.BeginBattle(1);
    }

    void Tables(std::string_view json) { Require(game.tables.Read(json)); } // replaces the tables that it has
    void Run(int frames, float seconds = 1 / 30.0f) { small.Run(frames, seconds); }
    void Restart(uint32_t seed = 1) {
        game.EndBattle();
        game.BeginBattle(seed);
    }

    // An actor without skills: a hero in group 0, otherwise a monster. It has 1000 HP, 100 of attack, of defence and of
    // maximum SP.
    Actor& Dummy(uint8_t group, const FVector3& position = {}) {
        return Dummy(group, position, group == 0 ? EActorType::Player : EActorType::Monster);
    }
    Actor& Dummy(uint8_t group, const FVector3& position, EActorType kind) {
        ActorRow& row = rows.emplace_back();
        row.id = 1000 + group;
        row.graph = "Fighter";
        row.attributes.MaxHp = 1000;
        row.attributes.Attack = row.attributes.Defense = row.attributes.MaxSp = 100;
        return *game.Spawn(row, position, group, kind);
    }

    // A record whose value is exactly `amount`.
    static BattleFrameDamage Fixed(int amount, EDamageType type = EDamageType::AttackDamage) {
        static constexpr EDamageValueType owners[] = {EDamageValueType::Target};
        static constexpr uint32_t ones[] = {1};
        static constexpr int32_t zero[] = {0};

        BattleFrameDamage damage;
        damage.Clear();
        damage.damage_fire = true;
        damage.damageType = type;
        damage.damageGroups = owners;
        damage.attrTypes = damage.valueTypes = ones;
        damage.propertValues = zero;
        damage.fixedDamage = amount;
        return damage;
    }

    static ActorAttackData Attack(AWorldNode* attacker, AWorldNode& target) {
        ActorAttackData attack;
        attack.attacker_ptr = attacker;
        attack.target_ptr = &target;
        return attack;
    }

    int Hit(Actor* attacker, AWorldNode& target, BattleFrameDamage damage) {
        ActorAttackData attack = Attack(attacker, target);
        return damager.DoDamageParam(damage, attack, PostAll);
    }

private:
    static void Require(bool isDone) {
        if (!isDone) throw std::runtime_error("malformed content");
    }
    static std::string Content(const std::string& file) {
        return ReadFileOrThrow("game/content/Assets/Datas/Config/" + file);
    }

    std::deque<ActorRow> rows;
};

}
