#pragma once

#include "core/FFloat.h"
#include "core/IContextData.h"
#include "core/UserData.h"
#include "framework/instance/AInstanceAble.h"

namespace morvane {

class Actor;
class ATweenEffecter;
class AWorldNode;
class InstanceOperiaon;

// How a picked drop travels to the player.
enum class EPickType {
    CloseToPick = 0, // straight; one that the player picks does not wait for `dropIdle`
    FlyUI = 1,       // by the game's own effect
    CircleRound = 2, // in a spiral
    Line = 3,        // straight
};

// The plain values of a DropItem, as Clear leaves them. Times are seconds.
struct DropState {
    static constexpr float PICK_DISTANCE = 25;

    int nGUID = 0; // the id of the node that dropped it
    Ref<AWorldNode> pDropBy;
    uint32_t nDropId = 0, nCount = 0;
    const IContextData* pData = nullptr; // clearing it while the item is created vetoes the item
    FFloat fPower = 1;                   // multiplies the count
    bool bScoreStat = false, bGoldStat = false;

    // ---- The fall

    Vector3 vSpeed; // y is along the ground's normal
    Vector3 terrain, terrainUp = Vector3::Up;
    int nBounceCount = 3;
    bool bReady = false; // it has landed, or was picked at rest

    // ---- The pick

    bool bAutoPick = true;               // otherwise the player must come near before it lands
    float fPickDistance = PICK_DISTANCE; // squared
    bool bPicked = false;
    Ref<Actor> pPickBy;
    EPickType pickType = EPickType::CloseToPick;
    std::string pickSlot; // the picker's slot that it flies to
    float pickScale = 1;  // its scale on arrival
    float dropIdle = 0;   // the wait before it starts
    float fPickFinishDuration = 0, fPickFinishDelta = 0;

    // ---- For the game's FlyUI effect

    bool bIsFlyingToUI = false, bIsReachedUI = false;
    Vector3 tweenFlyUIPos;
    float RayDistance = 20;
};

// A coin or other pickup on its way from a monster to the player. The ADropItemManager owns and reuses it. The game
// gives it a look by requesting an instance with OnSpawnSign and OnSpawnCallback as the request's callbacks.
class DropItem : public IUserData, public DropState, public IInstanceAbleCallback {
    TYPE(DropItem, IUserData)
public:
    FFloat GetTotalCnt() const { return fPower * nCount; }

    const Vector3& GetPosition() const { return m_Position; }
    void SetPosition(const Vector3& position);
    const Vector3& GetScale() const { return m_Scale; }
    void SetScale(const Vector3& scale);

    bool IsTerrainBelow() const;
    Vector3 ProjectileTerrain(const Vector3& position) const;

    ATweenEffecter* GetWorldTween() const; // its instance, if that is a tween effect
    void OnSpawnSign(InstanceOperiaon& request) const;
    void OnSpawnCallback(const InstanceOperiaon& request);

    void Clear(); // also recycles its instance
    void Destroy() override;
    bool IsDestroy() const { return m_bDestroy; }

protected:
    virtual void OnInnerSpawnCallback() {}

    Ref<AInstanceAble> m_pAble;

private:
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;
    void GiveBack();

    Vector3 m_Position, m_Scale = Vector3::One;
    bool m_bDestroy = false;
};

}
