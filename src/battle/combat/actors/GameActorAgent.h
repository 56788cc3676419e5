#pragma once

#include "actor/attributes/RoleAttr.h"
#include "actor/model/GraphicActorAgent.h"
#include "battle/combat/actors/BuffMaterial.h"
#include "battle/combat/BattleDamage.h"
#include "skill/buff/SpecBuffFunc.h"

namespace morvane {

// The agent of every fighting actor. It admits buffs by the battle's rules, sums up their effects and attributes, and
// fires their events.
//
// The attribute sums are rebuilt at every tick and end of a buff. The maxima of HP and SP follow in the next update. In
// the same update, the buffs that have begun or ticked change HP and SP, steal and transfer.
//
// The buff operations are in GameActorBuffs.cpp.
class GameActorAgent : public GraphicActorAgent {
    TYPE(GameActorAgent, GraphicActorAgent)
public:
    void Reset() override;
    void ResetRuntime() override;

    // The last hit that could have harmed the actor.
    const BattleDamage& GetFrameDamage() const { return m_FameBattleDamage; }
    void SetFrameDamage(const BattleDamage& damage) { m_FameBattleDamage = damage; }
    // For the game: whether the killing hit sends the actor flying.
    bool IsKillHitFly() const { return m_bDeadHitFly; }
    void SetKillHitFly(bool bHitFly) { m_bDeadHitFly = bHitFly; }

    void OnRevived() override;
    void OnPartFill() override;
    void Update(FFloat fTime) override;
    void CheckRodeActorAimPoint(int rode); // shows the aim points of a monster's parts that can be hit from that lane

    void OnBeginAttacked(ActionState* pState, Skill* skill) override;
    // A lock event with autoUnLock is released when it stops, and at the latest when the agent is reset. One that locks
    // the logic also stops its own state, so it is released after the time that the state still had to run.
    void OnExecuteEvent(const ActionState& state, ActionEvent& event) override;
    void OnStopEvent(ActionState* pState, ActionEvent* pEvent) override;

    // ---- Buffs

    // Returns the new buff, or the one that the actor already had under that id. Null if it was refused.
    BufferState* BeginBuffer(
        uint32_t dwBufferID, uint32_t dwLevel, AWorldNode* trigger, const IBuffParam* param) override;
    bool EndBufferByEffectType(
        uint32_t bits, int cnt, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) override;
    void UpdateBuffAttr() override;
    void UpdateGlobalAttr() override;

    void OnBeginBuffer(BufferState* buff) override;
    void OnBuffUpdate(BufferState* buff) override;
    void OnBufferTick(BufferState* buff) override;
    void OnEndBuffer(BufferState* buff, bool bDeleteOnly) override;
    void OnGlobalBuffBegin(GlobalBufferState* state, BufferState* buff) override;
    void OnGlobalBuffTick(GlobalBufferState* state, BufferState* buff) override;
    void OnGlobalBuffEnd(GlobalBufferState* state, BufferState* buff) override;

    // ---- Effects. Only the first form ignores them while the skill book cannot be interrupted.

    bool IsBuffEffect(EBuffEffectBit type) const override;
    bool IsBuffEffect(uint32_t bits) const override { return bits & (m_nBuffEffectBits | m_nGlobalNpcBuffEffectBits); }
    int GetBuffLayerByEffect(EBuffEffectBit type) const override { return GetBuffLayerByEffect(EffectMask(type)); }
    int GetBuffLayerByEffect(uint32_t bits) const override;
    // Until a buff next begins, ticks or ends.
    void UnBuffEffect(EBuffEffectBit type) override { UnBuffEffect(EffectMask(type)); }
    void UnBuffEffect(uint32_t bits) override { m_nBuffEffectBits &= ~bits; }

    uint32_t GetBuffElementFlags() const override { return m_nBuffElementFlags; }
    bool IsCooldownSkill(uint8_t skillType) const override {
        return (m_nCooldownSkillFags | m_nGlobalCooldownSkillFags) >> (skillType & 31) & 1;
    }
    bool IsForbidSkill(uint8_t skillType) const override {
        return (m_nSkillForbidFlags | m_nGlobalSkillForbidFags) >> (skillType & 31) & 1;
    }

protected:
    void InnerUpdate(FFloat fFrame) override;
    virtual void OnDirtyBuffAttr() {}
    virtual void OnBuffStateEffect(uint32_t /*preEffectFlags*/, uint32_t /*newEffectFlags*/) {}

    void UpdateBuffEffectBit();
    void ApplayBufferAttr(BufferState& buff, BuffAttrs& values, BuffAttrs& rates, int multiLayer);
    // Fires the game's events by number, at the actor and on behalf of `subject`. Without a `param`, they run for the
    // skill of the subject's action state.
    void FireBuffEvents(const BufferState::EventIds& ids, AWorldNode* subject, StateParam* param);

    // Sets of EBuffEffectBit. Each refresh of the global buffs clears the first, which is for a derived agent, and
    // fills the second with the effects of those that match the actor.
    uint32_t m_nGlobalPlayerBuffEffectBits = 0, m_nGlobalNpcBuffEffectBits = 0;

private:
    struct HeldLock {
        Ref<ActionEvent> event;
        uint32_t nLockBit;
        FFloat secondsLeft; // counts only if it locks the logic
    };

    // GameActorAgent.cpp
    void UpdateLogicLocks();
    template<class Test> void ReleaseLocks(const Ref<ActionState>& state, Test isOver);
    void ReleaseLock(uint32_t nLockBit, ActionState* state, ActionEvent* event);
    void ApplyBuffsToPools();
    void ApplyPoolChanges();
    void ApplyShieldTime();
    void Detonate();

    // GameActorBuffs.cpp
    bool CanBeInterrupted() const;
    void QueueAction(BufferState& buff, int multiLayer);
    void QueueGlobalActions(GlobalBufferState* global, BufferState* only);
    void QueueTickDamage(BufferState& buff);
    bool Admit(BufferState& buff);
    void StartBuff(uint32_t id, BufferState& buff, AWorldNode& trigger);

    // The unions over the buffs that are in effect, and over the global buffs that match the actor.
    uint32_t m_nBuffEffectBits = 0, m_nBuffElementFlags = 0;
    uint32_t m_nCooldownSkillFags = 0, m_nSkillForbidFlags = 0;
    uint32_t m_nGlobalCooldownSkillFags = 0, m_nGlobalSkillForbidFags = 0;

    bool m_bTickBuffer = false;                            // the attribute sums have been rebuilt since the last update
    bool m_bJoined = false;                                // it has been updated since its reset
    bool m_bGlobalBuffed = false, m_bShieldBuffed = false; // global buffs, and shields, are among the sums
    std::vector<SpecBuffFunc> m_vSpecBuffTick;             // the buffs that act in the next update
    std::vector<SpecBuffFunc> m_vActingBuffs;              // those of the running update
    std::vector<HeldLock> m_vHeldLocks;
    BuffMaterial m_BuffMaterial{*this};

    BattleDamage m_FameBattleDamage;
    bool m_bDeadHitFly = false;
};

}
