#pragma once

#include "core/EActionStateType.h"
#include "core/FVector.h"
#include "framework/instance/AParticleController.h"
#include "framework/instance/FollowedTransform.h"
#include "framework/instance/InstanceOperiaon.h"

namespace engine {
class Animator;
}

namespace morvane {

class Actor;

// An effect bound to a slot of an actor: where it goes, and its instance once that has arrived. The actor's graphic
// agent takes the record from its pool, places the instance every frame and frees the record.
class SoltParticle : public Object, public IInstanceAbleCallback {
    TYPE(SoltParticle, Object)
public:
    std::string slot;
    bool bVisibleSyncOwner = true; // hidden while the actor is invisible
    uint8_t bindBit = static_cast<uint8_t>(ESlotBindBit::All);
    Vector3 offset, rotateOffset;
    float scaleFactor = 1;
    Ref<AInstanceAble> particle;
    int32_t guid = 0;
    bool bDestroyed = false;      // waits for its owner to free it
    bool bSpawnTransfrom = false; // the next placement sets the position even without the Position bit
    float fLifeTime = -1;         // seconds left; 0 or less at the start means no limit
    float fParticleSpeed = -1;    // 0 or less keeps the effect's own
    FollowedTransform pSlotTranform;
    FVector3 slot_offset;

    // Requests the instance, in place of any earlier request. False if no request could be made.
    bool Spawn(const std::string& file, Actor& owner, Transform* parent);
    bool IsWaiting() const { return static_cast<bool>(m_pRequest); }
    // Moves the instance, or the one on its way, from the slot to the root of all particles.
    void LeaveSlot();
    // Cancels the request and recycles the instance.
    void Destroy() override;

    virtual void OnSign(InstanceOperiaon& pOp);
    virtual void OnSpawnCallback(InstanceOperiaon& pOp);
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

    virtual void SetRenderLayer(int layerFlag) { m_nLayerFlag = layerFlag; }
    virtual float GetScaleFactor() const { return scaleFactor; }
    void OnFreezed(bool bFreezed);

protected:
    int32_t m_nLayerFlag = -1;

private:
    bool m_bFreezed = false;
    Ref<InstanceOperiaon> m_pRequest;
};

// A model that an actor carries at a slot, such as a weapon. It may bring a stance with it.
class AvatarParticle : public SoltParticle {
    TYPE(AvatarParticle, SoltParticle)
public:
    static constexpr uint32_t NoState = 0xFFFFFFFF;

    std::vector<uint32_t> hideInStates; // keys of state kinds
    std::string avatarFile;
    bool bEnable = false;
    int32_t bindSymbolID = 0;
    std::string switch_stance;
    EActionStateType avatar_on_play_actionType = EActionStateType::None;
    int32_t avatar_on_play_action_tag = 0;
    EActionStateType avatar_off_play_actionType = EActionStateType::None;
    int32_t avatar_off_play_action_tag = 0;
    Ref<Animator> animator;
    float animatorSpeed = 1; // as authored; given back with the instance
    bool bJoins = false;     // the animator has yet to join the actor's running state

    bool isHide(uint32_t nkey) const;

    void Destroy() override;
    void OnSign(InstanceOperiaon& pOp) override;
    void OnSpawnCallback(InstanceOperiaon& pOp) override;
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;
    void SetRenderLayer(int layerFlag) override;

private:
    void LeaveAnimator();
};

// The pool of one kind of record. `Held` frees its record when it goes.
template<class T> struct ParticleRecyle {
    static T* Malloc();
    static void Free(T* record);

    void operator()(T* record) const { Free(record); }
    using Held = std::unique_ptr<T, ParticleRecyle>;
};
using SoltParticleRecyle = ParticleRecyle<SoltParticle>;
using AvatarParticleRecyle = ParticleRecyle<AvatarParticle>;

}
