#pragma once

#include "battle/rules/level/ADropItemManager.h"
#include "engine/scene/Random.h"

namespace morvane {

// The sample's drops: the coins that the rows of monsters and props name. They scatter, bounce and fly to the player.
class Drops : public ADropItemManager {
    TYPE(Drops, ADropItemManager)
public:
    using ADropItemManager::AddDrop;
    void AddDrop(EActorType eType, int nId, uint32_t nDropId, uint32_t nCount, int effectId) override {
        AddDrop(eType, nId, nDropId, nullptr, nCount, effectId);
    }
    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;

protected:
    void OnAddDrop(DropData& drop, int effectId) override;
    bool OnDropItemWeightAdjust(const DropData& drop, std::vector<ItemParam>& vItems) override;
    void OnDropItemEffectParamFill(const DropData& drop, const ItemParam& param, DropItem* pItem) override;
    bool OnDraopFlyUIEffect(DropItem*) override { return false; } // its coins fly to the player, not to the UI

private:
    engine::Random m_Scatter; // presentation must not draw from the battle's sources
};

}
