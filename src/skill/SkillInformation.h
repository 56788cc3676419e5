#pragma once

#include "engine/base/Event.h"
#include "framework/module/BattleCallbacks.h"
#include "skill/Skill.h"

namespace morvane {

class AFrameworkModule;
enum class EDamageType : uint8_t;

// An actor's skill book. In each frame it counts the cooldowns down, queues a skill that triggers by itself, and
// starts the first queued skill that the actor can perform now. The game derives its own book, and gives it to the
// actor's attribute sheet, which owns it:
//
//     Skill* SkillBook::AddSkill(uint32_t id, uint32_t level, const IContextData*) {
//         Skill* skill = MallocSkill();
//         ...                                   // fill it from the row
//         OnAddSkill(skill);
//         return skill;
//     }
//
// With the default hooks a book starts no action state (OnSkillActionBefore) and its owner takes no buff
// (CanInterrupt). Any hook or callback may add and remove skills, or clear the book.
class SkillInformation : public Object {
    TYPE(SkillInformation, Object)
public:
    using SkillMap = OrderedMap<uint32_t, Skill*>;
    using SkillList = std::vector<Ref<Skill>>; // the entry of a released skill is null, or has the guid 0

    // The results of DoPrepareSkill and OnSkillActionBefore.
    static constexpr int DeferSkill = 0, DropSkill = 1, StartSkill = 2;
    static constexpr size_t MaxCommands = 4;

    ~SkillInformation() override;

    // ---- Life

    virtual void CreateSkill(Actor* pActor); // Actor::InnerCreated calls it: skills are off until EnableSkill
    void Update(FFloat fFrame);
    virtual void ClearSkill();  // releases all skills
    virtual void ResetSkills(); // and forgets which was prepared last
    virtual void Clear();       // and drops the owner, the switches and the callbacks
    void Destroy() override;

    AFrameworkModule* GetFramework() const;
    void EnableSkill(bool bEnable) { m_bEnableSkill = bEnable; }
    void EnableCommand(bool bEnable) { m_bEnableCommand = bEnable; } // automatic triggers and passive skills
    virtual void AutoSkill(bool bAuto) { m_bAutoAllSkill = bAuto; }  // Initiative skills fire by themselves

    void RegisterCallback(ISkillCallback* callback);
    void UnRegisgerCallback(ISkillCallback* callback) { m_vCallback.Remove(callback); }
    Listeners<ISkillCallback>& GetSkillCB() { return m_vCallback; }

    // ---- The skills

    virtual Skill* AddSkill(uint32_t skillGroup, uint32_t skillLevel, const IContextData* skillData) = 0;
    void OnAddSkill(Skill* skill); // takes ownership; it replaces a skill with the same guid
    virtual void RemoveSkill(uint32_t skill);
    Skill* MallocSkill();
    void FreeSkill(Skill* skill);

    Skill* GetSkill(uint32_t guid) const;
    Skill* GetSkillByTag(uint32_t tag) const;
    Skill* GetLearnedSkillByIndex(int index) const;
    Skill* GetConfigFirstSkill() const;
    Skill* GetPowerSkill() const;
    const SkillMap& GetSkills() const { return m_vSkills; }
    const SkillList& GetLearned() const { return m_vLearnedSkills; }
    void ClearSkillsTargets();

    // ---- Requests. Each returns whether the skill may be used now, and with `bAddCommand` also queues it.

    bool CanSkill(uint32_t skillId, bool bAddCommand, bool bHead);
    bool CanSkillByTag(uint32_t nTag, bool bAddCommand, bool bHead);
    bool CanSkillLevel(uint32_t configId, uint32_t level, bool bAddCommand, bool bHead);
    // Only for Initiative skills; the second form takes a config id.
    virtual bool CanBtnSkill(uint32_t skillId, bool bAddCommand, bool bHead);
    virtual bool CanBtnSkill(uint32_t skillId, uint32_t level, bool bAddCommand, bool bHead);
    virtual bool CanPowerSkill(bool bAddCommand, bool bHead); // with both flags it must also start at once
    bool InnerCanSkill(Skill* skill, bool bAddCommand, bool bHead);

    // These queue a skill at the head, whatever its cooldown and costs.
    void ForceDoSkill(uint32_t nSkill) { ForceCommand(GetSkill(nSkill)); }
    bool DoSkillByTag(uint32_t nTag);
    void ForceDoSkillByTag(uint32_t nTag) { DoSkillByTag(nTag); }

    // ---- Triggers (SkillChecks.cpp). With `bLessCheck` the value must have reached the skill's threshold; without,
    // it must not exceed it. A value of -1 is not compared.

    bool UseSkillByTrigger(ESkillTriggerType type, int param, bool bLessCheck); // true if it queued a skill
    void OnHited(Actor* pAttacker, EDamageType type, int fValue);
    void OnActorAttack(Actor* pTarget, EDamageType type, int fValue);
    void OnHPRate(int curRate); // in percent
    virtual bool InnerCheckSkill(Skill* skill, ESkillTriggerType type, int nParam, bool bLessCheck);
    virtual bool IsCanDriveSkill(Skill* skill);

    // ---- The queue and the use of a skill (SkillCommands.cpp)

    void AddCommand(Skill* skill, bool bHead); // a full queue loses its head
    void ClearCommand();
    bool HasCommands() const { return !m_vCommandList.empty(); }
    const SkillList& GetCommands() const { return m_vCommandList; }
    LockTargets* GetCurLockTargets(bool isEmptyReLock); // of the head of the queue

    virtual int DoPrepareSkill(Skill* skill); // finds its targets
    virtual void SetUsedCD(Skill* skill);     // starts its cooldown, and pays its costs unless its use has
    void SetTrigger(Skill* skill);            // grants the SP of a use
    static bool HasCDRecordEvent(const ActionState* pState);

    Skill* GetCurrentSkill() const { return m_pCurrentSkill.Get(); }
    void SetCurrentSkill(Skill* skill);
    ActionState* GetCurrentState() const { return m_pCurrentState.Get(); }

    // ---- What the actor and its agent report and ask

    virtual void OnActionStateBegin(ActionState* state);
    virtual void OnActionStateEnd(ActionState* state);
    void OnBuffStateEffect(uint32_t preEffectFlags, uint32_t newEffectFlags);

    // While this is false, the owner takes no new buff and ignores the effects of those that it has.
    virtual bool CanInterrupt() const { return false; }
    virtual FFloat GetInterruptFactor() const { return 0; }

    // These ask the skill that is being started, else the current one, else the head of the queue.
    virtual FFloat GetOverrideMinAttack() const { return GetOverride(&Skill::minAttack); }
    virtual FFloat GetOverrideMaxAttack() const { return GetOverride(&Skill::maxAttack); }
    virtual FFloat GetOverrideMaxTarget() const { return GetOverride(&Skill::maxTarget); }
    virtual bool GetCanFaceToTarget() const;
    virtual bool CanLookHitFlyTarget() const;

protected:
    virtual bool OnPreareAddCommand(Skill* /*skill*/) { return true; } // asked for automatic triggers only
    virtual void OnAddCommand(Skill* /*skill*/) {}
    virtual void OnInnerUpdate(FFloat /*fFrame*/) {}
    virtual void OnChangeCurrentSkill(Skill* /*currentSkill*/, Skill* /*preSkill*/) {}
    virtual void OnRemoveSkill(Skill* skill);
    // Test the reach here (IsAICanDoAttacking). Without a state, DeferSkill drops the skill, others perform it.
    virtual int OnSkillActionBefore(Skill* /*skill*/, ActionState* /*pState*/) { return DropSkill; }
    virtual void OnSkillActionAfter(Skill* skill, ActionState* pState);

    static void UpdateCD(Skill& skill, FFloat step);
    void DoCommand();
    int PopDoSkill(int index); // the first position from `index` on whose skill may start now, or -1
    bool DoSkill(int index, SkillList& vCommandList, bool bRemoveList); // true if the skill was performed

    Ref<Actor> m_pActor;
    bool m_bEnableSkill = false, m_bEnableCommand = true, m_bAutoAllSkill = false;

private:
    enum class EOutcome { Deferred, Dropped, Performed };

    // SkillInformation.cpp
    void ReleaseSkills();
    void Forget(Skill& skill);
    void SendSync(int type, const Skill& skill) const;
    Skill* FindLearned(uint32_t configId, uint32_t level, uint32_t triggers) const;
    Skill* SkillOfState(const ActionState& state) const;
    Skill* GetLeadingSkill(bool skipsPassive) const;
    FFloat GetOverride(FFloat Skill::*distance) const;

    // SkillChecks.cpp
    void QueueAutomaticSkill();
    void CountTrigger(ESkillTriggerType type, int& count);

    // SkillCommands.cpp
    bool IsQueued(Skill& skill) const;
    void ForceCommand(Skill* skill);
    void RunPassives();
    bool CanStillPay(const Skill& skill) const;
    EOutcome TrySkill(Skill& skill);
    EOutcome PerformInState(Skill& skill, ActionState& state);
    EOutcome PerformAtOnce(Skill& skill, ActionState* state);
    void CountUse(Skill& skill);

    SkillList m_vLearnedSkills; // skills that trigger by themselves move to the end, so that they take turns
    SkillList m_vCommandList, m_vPassivitys;
    SkillMap m_vSkills;      // by guid; owns them
    SkillMap m_vSkillByTags; // the last one added for each tag
    Ref<Skill> m_pCurrentSkill, m_pPreareSkil;
    Ref<ActionState> m_pCurrentState;
    int32_t m_nPreDoSkill = -1; // the guid of the last skill prepared, passive ones aside
    uint32_t m_nTriggerBit = 0; // the triggers of all skills
    int m_nAttackCnt = 0, m_nHitedCnt = 0;
    Listeners<ISkillCallback> m_vCallback;
    bool m_bDestroyed = false;
    bool m_bOwnerDies = false; // during the skills of its death, which no running attack can hold up
};

}
