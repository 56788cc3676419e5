#pragma once

#include "battle/rules/level/DropItem.h"
#include "engine/base/Event.h"
#include "engine/base/Pool.h"
#include "framework/module/AModule.h"
#include "framework/module/BattleCallbacks.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

enum class EDamageType : uint8_t;

// The module that drops pickups when actors die, lets them bounce, flies them to the player and counts them. The game
// derives from it to say what a drop id yields and how an item looks, and names it in its framework:
//
//     m_pDropManager = RegisterModule<Drops>();
//     m_pDropManager->AddDrop(EActorType::Monster, ogre->GetInstanceID(), coinsId, &coinsRow, 3, -1);
//
// Drops are presentation: they compute in floats.
class ADropItemManager : public AModule, public IUpdate, public IWorldNodeCallback {
    TYPE(ADropItemManager, AModule)
public:
    struct DropData {
        uint32_t nDropId = 0;
        const IContextData* pData = nullptr; // without it, nothing is dropped
        const IContextData* pEffectData = nullptr;
        uint32_t nCount = 0; // the number of rolls
    };

    // One item that a roll yields.
    struct ItemParam {
        uint32_t nItemID = 0, nCount = 0;
        float fPower = 1;
        bool isGold = false, isScore = false;
        const IContextData* pItemData = nullptr;
    };

    Callback<> OnFlyToUIFinishCB; // for the game's FlyUI effect to call

    ~ADropItemManager() override;
    void Awake() override;
    void OnDestroy() override;
    void Update(float fFrame) override;
    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;

    // Both drop the live items uncounted, and forget the registered drops and the counts.
    virtual void ClearData() { Forget(); } // when the world is cleared
    virtual void Reset() { Forget(); }     // when the battle exits

    void Register(IDropItemManagerCB* callback);
    void UnRegister(IDropItemManagerCB* callback) { m_vCallback.Remove(callback); }

    // ---- Dropping

    // Registers a drop for each death of an actor. An actor has each drop id once.
    void AddDrop(
        EActorType eType, int nId, uint32_t nDropId, const IContextData* pDropData, uint32_t nCount, int effectId);
    virtual void AddDrop(EActorType eType, int nId, uint32_t nDropId, uint32_t nCount, int effectId) = 0;
    // Drops at once, at the node's position.
    void CreateDrop(AWorldNode* pNode, uint32_t nDropId, const IContextData* pDropData, uint32_t nCount, int effectId,
        bool bAutoPick);
    // For a game in which hits shake items loose. Called for each hit that the target survives.
    virtual void OnHit(AWorldNode* /*pAttacker*/, AWorldNode* /*pTarget*/, EDamageType, FFloat /*hurtValue*/) {}

    void SetDropSpeed(float speed) { m_fDropSpeed = speed; } // scales the items' speed; below 1 it counts as 1
    void SetBounceFalloff(float falloff) { m_fBounceFalloff = std::max(0.1f, falloff); }

    // ---- Picking

    // Sets where picked items fly to, and picks the falling items for `pActor`, which may be null.
    void UpdatePlayerPosition(const Vector3& vPosition, Actor* pActor);
    // Returns false if there is no item, or if it is too far away. One that has landed or is picked stays as it is.
    bool PickDropItem(DropItem* pDrop, const Vector3& vPosition, Actor* pActor, bool bCheckDis);
    void ForceQuickPickDrops(); // counts all live items now

    const OrderedMap<uint32_t, uint32_t>& GetPicked() const { return m_vPicked; } // the counts, by drop id

protected:
    // Completes a drop, or vetoes it by clearing its `pData`.
    virtual void OnAddDrop(DropData& drop, int effectId) = 0;
    // Appends the items of one roll. Returns false for none.
    virtual bool OnDropItemWeightAdjust(const DropData& drop, std::vector<ItemParam>& vItems) = 0;
    // Gives a new item its speed, its pick type and its look.
    virtual void OnDropItemEffectParamFill(const DropData& drop, const ItemParam& param, DropItem* pItem) = 0;
    // Moves a picked FlyUI item, in each frame. Returning false ends the flight.
    virtual bool OnDraopFlyUIEffect(DropItem* pItem) = 0;

private:
    static constexpr float DefaultDropSpeed = 5, DefaultFalloff = 0.5f;

    void CreateDropItem(const DropData& drop, AWorldNode& dropper, bool bAutoPick);
    void FindGround(DropItem& item) const;
    void Launch(DropItem& item, const DropData& drop, const ItemParam& param);

    void UpdateItem(DropItem& item, float dt);
    void Fall(DropItem& item, float dt);
    void Land(DropItem& item);
    void FlyToPlayer(DropItem& item, float dt);
    Vector3 GetPickTarget(const DropItem& item) const;
    void Count(DropItem& item);

    void Notify(void (IDropItemManagerCB::*method)(DropItem*), DropItem& item);
    void Recycle(DropItem& item);
    void Forget();

    Pool<DropItem> m_vRecycle{16};
    std::vector<Ref<DropItem>> m_vDroped;                 // the live items; owned
    OrderedMap<uint64_t, std::vector<DropData>> m_vDatas; // by node id and type
    OrderedMap<uint32_t, uint32_t> m_vPicked;
    std::vector<ItemParam> m_vTempPrams;
    Listeners<IDropItemManagerCB> m_vCallback;

    float m_fDropSpeed = DefaultDropSpeed, m_fBounceFalloff = DefaultFalloff;
    Vector3 m_PlayerPosition;
};

}
