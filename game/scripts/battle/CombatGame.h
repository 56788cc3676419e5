#pragma once

#include "battle/BattleFramework.h"
#include "battle/rules/BattleWorld.h"

namespace morvane {

class Prop;

// The sample's battle framework with the battle module, the kinds of actors, props, drops and the rules.
//
//     if (!game.LoadRules()) return;
//     game.BeginBattle(seed);
//     game.Spawn(knightID, {0, 0, -5}, 0);
//     game.Spawn(gruntID, {0, 0, 5}, 1);      // the two fight from the next frame on
//     ...
//     game.EndBattle();
class CombatGame : public BattleFramework {
    TYPE(CombatGame, BattleFramework)
public:
    static constexpr const char* TablesFile = "Assets/Datas/Config/Battle.json";

    [[nodiscard]] bool LoadRules(); // the tables, coefficients and AI graphs of the game's content
    BattleWorld& Battle() const { return *As<BattleWorld>(battleWorld()); }

    // Takes a new battle as far as Init. The caller chooses its logics, and then prepares and starts it.
    void OpenBattle(uint32_t seed);
    // Starts a free fight on an open field, which lasts until the caller ends it.
    void BeginBattle(uint32_t seed) override;
    void EndBattle(); // also removes all nodes

    using BattleFramework::Spawn;
    Actor* Spawn(uint32_t actorID, const FVector3& position, uint8_t attackGroup); // returns null for an unknown id
    // Creates a prop; returns null for an unknown id. Shots hit it if it is not of their owner's group.
    Prop* Place(uint32_t propID, const FVector3& position, uint8_t attackGroup = 1);
    AWorldNode* ExcudeWorldNodeMalloc(EActorType kind) override;

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
};

}
