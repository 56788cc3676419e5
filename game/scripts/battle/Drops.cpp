/*
 * Turns the drop ids in the rows of actors and props into coins. An actor's ids are registered
 * when it is created, while a prop's are dropped directly when it is killed. OnAddDrop stores the
 * table row in pData, from which the later steps take the number, value and motion of the coins.
 */
#include "battle/Drops.h"

#include "battle/actors/Fighter.h"
#include "battle/actors/Prop.h"
#include "battle/BattleFramework.h"
#include "engine/base/FindIn.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"

namespace morvane {

REGISTER(Drops)

void Drops::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) {
    if (const auto* actor = As<Actor>(pNode); actor && status == EWorldNodeStatus::Create)
        for (uint32_t id : RowOf(*actor).drops) AddDrop(actor->GetActorType(), actor->GetInstanceID(), id, 1, -1);

    // Registered drops are for actors only.
    if (const auto* prop = As<Prop>(pNode); prop && status == EWorldNodeStatus::Killed)
        for (uint32_t id : prop->Row().drops) CreateDrop(pNode, id, nullptr, 1, -1, true);

    // The base comes last, so the drops are registered or created before it handles the status.
    Base::OnWorldNodeStatus(pNode, status, userVariable);
}

void Drops::OnAddDrop(DropData& drop, int) {
    drop.pData = FindIn(GetFramework<BattleFramework>()->tables.drops, drop.nDropId);
    if (!drop.pData) Logger::Error("no drop has the id " + std::to_string(drop.nDropId));
}

bool Drops::OnDropItemWeightAdjust(const DropData& drop, std::vector<ItemParam>& vItems) {
    const auto& row = *static_cast<const DropRow*>(drop.pData);
    // The value counts per coin: with an empty list, 3 coins of value 10 become three gold items,
    // worth 30 together.
    vItems.resize(row.coins, {.nCount = row.value, .isGold = true});
    return true;
}

// All coins jump equally high, so the frame in which their gold counts does not depend on the scatter.
void Drops::OnDropItemEffectParamFill(const DropData& drop, const ItemParam&, DropItem* pItem) {
    constexpr float Jump = 2, Scatter = 0.5f;
    const auto& row = *static_cast<const DropRow*>(drop.pData);
    pItem->vSpeed = {m_Scatter.Range(-Scatter, Scatter), Jump, m_Scatter.Range(-Scatter, Scatter)};
    pItem->pickType = row.pickType;
    pItem->fPickFinishDuration = row.flightTime;

    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(row.model, true);
    // Without an instance, the coin keeps the speed, pick type and flight time set above but gets
    // no callbacks.
    if (!request) return;
    request->OnSign = {pItem, &DropItem::OnSpawnSign};
    request->OnCallback = {pItem, &DropItem::OnSpawnCallback};
}

}
