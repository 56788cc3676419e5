#pragma once

#include "actor/agent/ActorAgent.h"
#include "actor/model/ActorAnimation.h"
#include "actor/model/EventEffects.h"
#include "actor/model/SlotEffects.h"

#include <span>

namespace morvane {

// The agent that shows an actor: it plays each state's animation on the model, executes the states' events, and keeps
// the particles and avatars at the actor's slots. The battle's agents derive from it.
//
// It is part of the logic, and must run even when nothing is drawn: hit volumes follow the bones that it poses, and
// events fire through it, each after a draw from the battle's random source.
class GraphicActorAgent : public ActorAgent, public IInstanceAbleCallback {
    TYPE(GraphicActorAgent, ActorAgent)
public:
    // ---- Life

    void Destroy() override;
    void Reset() override;
    void ResetRuntime() override; // ends all effects but the avatars
    void Enable(bool) override {} // leaves the character controller alone
    void OnUnloadObject() override;
    void OnFreezed(bool bFreeze) override;
    void OnRenderLayer(int layer) override;
    void OnLogicCall(IUserData* takeData) override; // the battle has started, or become active

    // ---- Animation

    virtual void PlayAction(ActionState* pAction);
    virtual void StopAction(ActionState* pAction, float fadeEndTime);
    GraphicAnimationPlayer* GetAnimationPlayable() const { return m_Animation.Player(); } // null in animator mode

    // 1 while the animation is set to the logic time; otherwise the state's speed, and 0 in a hit-stop, a freeze or a
    // pause.
    float GetFinalSpeed() const { return m_Animation.FinalSpeed(); }
    void SyncControllerSpeed(float fSpeed) { m_Animation.SyncControllerSpeed(fSpeed); } // 0 or less: the final speed
    void SetSyncLogicToAnimTime(bool bSync) override { m_Animation.m_bSyncLogicToAnimTime = bSync; }
    void SetSyncAnimToLogicTime(bool bSync) override { m_Animation.m_bSyncAnimToLogicTime = bSync; }
    // Values set before the model has loaded are applied when it has.
    void SetActionValue(int nParameID, float value) override { m_Animation.SetValue(nParameID, value); }
    void SetActionValue(const std::string& ParameID, float value) override;
    // Both are 0 in graph mode. The first is the time within the current loop.
    FFloat GetActionPlayTime(const ActionState* pState) const override;
    FFloat GetActionPlayNormalTime(const ActionState* pState) const;

    bool BeforeStateBegin(ActionState* pState) override;
    bool BeforeStateUpdate(ActionState* pState) override;
    void AfterStateUpdate(ActionState* pState) override;
    bool BeforeStateEnd(ActionState* pState, float fadeEndTime) override;
    void OnIndexState(ActionState* pAction) override { PlayAction(pAction); }
    void OnActionStateParameterValue(ActionState* pState, float fValue) override;
    bool OnStuckBegin(ActionState* pState) override;
    void OnStuckEnd(ActionState* pState) override;
    void OnSetSpeed(ActionState* pState) override { m_Animation.OnSetSpeed(*pState); }

    // ---- Events

    void OnTriggerEvent(ActionState* pState, ActionEvent* pEvent) override;
    // The event has passed its trigger rate and the other checks. This may set its bSkip, which prevents its execution.
    virtual void PrepareEvent(ActionState& /*state*/, ActionEvent& /*event*/) {}
    // It is about to be executed.
    virtual void OnExecuteEvent(const ActionState& /*state*/, ActionEvent& /*event*/) {}
    void OnStopEvent(ActionState* pState, ActionEvent* pEvent) override;
    void DoStopEvent(ActionState* pState, ActionEvent* pEvent, bool bForce);
    virtual void PauseEvent(ActionEvent* pEvent, bool bPause);
    void UpdateEventPosition(ActionEvent* pEvent);

    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;
    void OnInstanceAbleStop(AInstanceAble* pLaunchData) override;
    void OnSoundChannelStop(uint32_t nChannel) override { m_Events.ForgetSound(nChannel); }

    // ---- Particles

    // Without such a slot the effect is placed once, or follows the dynamic transform of that name, and has no id.
    int CreateParticle(const std::string& strParaticle, const Vector3& offset, const Vector3& eulerAngleOffset,
        float fScale, const std::string& strSlot, ESlotBindBit bit, float fLifeTime, float fParticleSpeed,
        bool bVisibleSyncOwner) override;
    int CreateParticleExplicit(const std::string& strParticle, const Vector3& offset, const Vector3& eulerAngleOffset,
        Transform* pTrans, float fScale, ESlotBindBit bit, float fLifeTime, float fParticleSpeed,
        bool bVisibleSyncOwner) override;
    void StopParticle(int nId) override;
    void OnOtherSpawnFrameCallback(InstanceOperiaon& pCb);

    // The effect and sound of the running state's first frame of that type: once, and the effect again for each target.
    void PlayOnHitEffect(const std::vector<ActorAttackData>& attack_data, EVolumeType eAttackVolume);
    void OnAttackActors(const std::vector<ActorAttackData>& attack_data, EVolumeType eAttackVolume) override {
        PlayOnHitEffect(attack_data, eAttackVolume);
    }

    // A buff's effects and sounds.
    void OnBeginBuffer(BufferState* buff) override;
    void OnBufferTick(BufferState* buff) override;
    void OnEndBuffer(BufferState* buff, bool bDeleteOnly) override;

    // Lasts until StopBufferSlotParticles.
    void CreateBufferSlotParticle(uint32_t nBufferId, const std::string& strSlot, const std::string& strFile,
        const Vector3& offset, const Vector3& rotateOffset, ESlotBindBit bit, float scaleFactor,
        bool bVisibleSyncOwner);
    void StopBufferSlotParticles(uint32_t nBufferId) { m_Slots.StopBuffParticles(nBufferId); }

    void UpdateSlotParticlePosition(SoltParticle* pParticle);
    void UpdateBufferPosition(std::span<SoltParticle* const> vParticles);

    // ---- Avatars. The id of one is its index in the list that it was created from.

    void UpdateSotAvatars() override; // from the actor's server data, or else its graph
    void CreateSlotAvatars(const std::vector<SlotAvatar>* avatars) override; // null keeps the present ones
    void CreateSlotAvatar(const SlotAvatar& slot_avatar, int slotGuid) override;
    void UpdateSlotAvatar(int nId, const SlotAvatar& avatar) override { m_Slots.UpdateAvatar(nId, avatar); }
    void EnableAvatar(int nId, bool bEnable) override { m_Slots.EnableAvatar(nId, bEnable); }
    void DestroyAvatar(int nId) override { m_Slots.RemoveAvatar(&AvatarParticle::guid, nId); }
    void DestroyAvatarByBind(int nBindID) override { m_Slots.RemoveAvatar(&AvatarParticle::bindSymbolID, nBindID); }

protected:
    void OnInnerLoadComplete(AActionGraphBinder* pBinder) override;
    void InnerUpdatePosition(FFloat fTime) override;

private:
    ActorAnimation m_Animation{*this};
    EventEffects m_Events{*this};
    SlotEffects m_Slots{*this};
};

}
