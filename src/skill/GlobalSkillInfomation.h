#pragma once

#include "framework/instance/AInstanceAble.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"
#include "skill/Skill.h"

namespace morvane {

class InstanceOperiaon;
class SkillInformation;

// A request to use a skill of an actor's book.
struct QueueSkill {
    Ref<SkillInformation> pSkillSystem;
    uint32_t nSkillGuid = 0;
    int32_t skillWeight = 0;

    int CompareTo(int /*type*/, const QueueSkill& other) const { return WrapSub(skillWeight, other.skillWeight); }
    void Destroy() {}
};

struct QueueSkillGroup {
    FFloat fRuntimeCD;              // seconds until the next request is released
    std::vector<QueueSkill> vQueue; // the greatest weight first
};

// Two nodes whose lock-on searches find only each other for a while, with a particle at each of them.
struct TimerLockTarget {
    FFloat durationTime;    // seconds left
    uint32_t lockFlags = 0; // a bit for each ELockHitType that it responds to
    Ref<AWorldNode> pNode0, pNode1;
    std::string strParticle, strSlot; // without such a slot, a particle follows the node itself
    Vector3 particleOffset, particleRotateOffset;
    Ref<AInstanceAble> pParticle0, pParticle1;

    bool IsValid() const;
    bool CompareTo(const TimerLockTarget& other) const; // whether both join the same nodes
    void Destroy();
};

// The module for what belongs to no single actor's skill book: the skills of whole attack groups, each group's queue
// of skill requests, and timer locks. The static functions do nothing for a framework without this module.
class GlobalSkillInfomation : public AModule, public IFUpdate, public IInstanceAbleCallback {
    TYPE(GlobalSkillInfomation, AModule)
public:
    using SkillList = std::vector<Ref<Skill>>;
    static constexpr uint32_t AnySkill = 0xFFFFFFFF;

    ~GlobalSkillInfomation() override { ClearSkill(false); }
    static GlobalSkillInfomation* GetInstance(AFrameworkBase* pFramework);

    void Awake() override {}
    void OnDestroy() override { Clear(); }
    void Update(FFloat fFrame) override;
    virtual void Clear();
    void ClearSkill(bool bCallback); // the skills and the requests, but not the timer locks
    static void ClearSkills(AFrameworkBase* pFramework);

    // ---- Skills of an attack group. The module only cools them down.

    static void AddSkill(
        AFrameworkBase* pFramework, uint8_t attackGroup, uint32_t skillLevel, const IContextData* skillData);
    static const SkillList* GetSkills(AFrameworkBase* pFramework, uint8_t attackGroup);
    Skill* MallocSkill() { return SkillPool::NewSkill(GetFramework()); }
    void FreeSkill(Skill* skill);

    // ---- Requests. A group releases one every ConfigUtil::globalCommandSkillCD, whether it can be used or not.

    static bool AddQueueSkill(AFrameworkBase* pFramework, uint8_t attackGroup, SkillInformation* skillSystem,
        uint32_t skillGuid, int skillWeight);
    static void RemoveQueueSkill(
        AFrameworkBase* pFramework, uint8_t attackGroup, SkillInformation* skillSystem, uint32_t skillGuid);
    FFloat GetCmdCD(uint8_t attackGroup) const;

    // ---- Timer locks. A node is in at most one.

    // `effectParam` may hold a ParticleParam. The time starts again when a particle arrives.
    static void AddTimerLockTarget(AFrameworkBase* pFramework, AWorldNode* pNode0, AWorldNode* pNode1,
        uint32_t lockFlags, FFloat time, const UserData& effectParam = {});
    static AWorldNode* GetTimerLockTarget(AFrameworkBase* pFramework, ELockHitType lockType, AWorldNode* pTrigger);
    static bool IsTimerLockTarget(AFrameworkBase* pFramework, ELockHitType lockType, AWorldNode* pTrigger) {
        return GetTimerLockTarget(pFramework, lockType, pTrigger) != nullptr;
    }

protected:
    // The game builds the skill from its row and appends it to m_vSkills.
    virtual void OnAddSkill(uint8_t /*attackGroup*/, uint32_t /*skillLevel*/, const IContextData* /*skillData*/) {}

    OrderedMap<uint8_t, SkillList> m_vSkills; // by attack group; owns them

private:
    void UpdateSkills(FFloat step);
    void UpdateRequests(FFloat step);

    // TimerLocks.cpp
    void UpdateTimerLocks(FFloat step);
    void EndTimerLock(size_t index);
    void RequestParticles(const TimerLockTarget& lock);
    void OnParticleSign(InstanceOperiaon& request);
    void OnParticle(InstanceOperiaon& request);
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

    OrderedMap<uint8_t, QueueSkillGroup> m_vQueueSkills;
    std::vector<TimerLockTarget> m_vTimerLockTargets;
};

}
