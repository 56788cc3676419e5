#pragma once

#include "battle/tables/BattleTables.h"
#include "startup/host/GameFramework.h"
#include "world/EActorType.h"

namespace morvane {

class TerrainManager;

// The sample's framework for battles: it creates actors and buffs from its tables and fires their events. It runs with
// or without the start-up sequence:
//
//     SmallGame game(".run/mine", "examples/mine", BattleFramework::type);
//     auto& battle = game.Framework<BattleFramework>();
//     battle.BeginBattle(seed);
//     Actor* knight = battle.Spawn(knightRow, {0, 0, 5});
class BattleFramework : public GameFramework {
    TYPE(BattleFramework, GameFramework)
public:
    BattleTables tables;
    bool spawnsModelsAtOnce = false; // spawns a model while its node is created; the prefab must be loaded

    // Resets the random source, the team buffs and the clocks, so that the same seed gives the same battle.
    virtual void BeginBattle(uint32_t seed);

    // Makes actors stand on the terrain module's grid maps, bridges or colliders. Without it, they stand at height 0.
    TerrainManager& AddGround();

    // Creates an actor that acts at once. The row must outlive it. Returns null if a listener has removed it.
    Actor* Spawn(
        const ActorRow& row, const FVector3& position, uint8_t attackGroup = 0, EActorType kind = EActorType::Player);

    AWorldNode* ExcudeWorldNodeMalloc(EActorType kind) override;
    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;
    void UpdateActorAttr(Actor* pActor) override;

    BufferState* OnCreateBuffer(Actor* pActor, AWorldNode* trigger, BufferState* pBuffer, uint32_t dwBufferID,
        uint32_t nLevel, const IContextData* data, const IBuffParam* param) override;

    // These fire events by their key in the table.
    using GameFramework::OnTriggerEvent;
    void OnTriggerEvent(int nEventID, bool bAutoClear) override;
    void TriggertEvent(int nEventID, IUserData* pUseData) override { TriggertEvent(nEventID, pUseData, nullptr); }
    void TriggertEvent(int nEventID, IUserData* pTrigger, IUserData* pTarget) override;

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
    void RequestModel(AWorldNode& node, const std::string& model) const;
};

}
