#pragma once

#include "actionstate/StateParam.h"
#include "core/FVector.h"
#include "core/IContextData.h"
#include "engine/base/OrderedMap.h"
#include "framework/module/ObjectPool.h"
#include "skill/LockParam.h"

namespace morvane {

class Actor;
class AFrameworkBase;
class SkillPool;

enum class ESkillType : uint8_t {
    Attack = 0,
    Skill = 1,
    PowerSkill = 2, // starts only from standing, walking or running
    TeamSkill = 3,
    PassivitySkill = 4, // bypasses the command queue
    SuperSkill = 5,     // goes to the head of the queue and cuts any action short
};

// What makes a skill fire. A trigger set has the bit of each number; see TriggerMask.
enum class ESkillTriggerType : int32_t {
    Immediately = 0, // whenever it is ready
    Initiative = 1,  // by a button, or whenever it is ready in auto mode
    KillEnemy = 2,
    Hitted = 3,
    TeamSkillPower = 4,
    EnemyDead = 5,      // a friend has died
    TeamMemberDead = 6, // an enemy has died
    SelfDead = 7,       // needs a state with `bDummy` that lasts 0.1 s at most
    HPRate = 10,        // at or below a percentage
    Collision = 11,
    AttackCount = 12,
    TeamAttackCount = 13,
    HitCount = 14,
    TeamHitCount = 15,
    TeamHeroDeadCount = 16,
    EnemyHeroDeadCount = 17,
    TeamCurveHpRate = 18,
    TeamLowerHpRate = 19,
    NoEnemyNearByRange = 20,
    NoFriendNearByRange = 21,
    FollowToDead = 22,
    HasEnemyInFollower = 23,
    Count = 24, // no trigger: a direct request
};

constexpr uint32_t TriggerMask(ESkillTriggerType type) { return 1u << (static_cast<uint32_t>(type) & 31); }

// How a use grants SP: as an amount, or in ten-thousandths of the maximum or current SP. The last two grant nothing.
enum class ESpGainType : uint8_t { Value = 1, MaxRate = 2, CurRate = 3, MaxHpRate = 4, CurHpRate = 5 };

// What a use costs. The rates are ten-thousandths of the current or the maximum HP.
enum class ESkillCostType : uint8_t { Sp = 1, Hp = 2, CurHpRate = 3, MaxHpRate = 4 };

struct TriggerParam {
    uint8_t nRate = 0;  // the chance in percent
    int32_t nParam = 0; // a threshold, or a range in ten-thousandths
};

// A skill that the server has granted.
struct SvrSkillData {
    uint32_t skillId = 0;
    uint32_t level = 0;
    const IContextData* configData = nullptr;
};

// The plain values of a Skill; Clear restores these defaults. Times are seconds.
struct SkillValues {
    bool bLearned = false; // only a learned skill cools down and passes the checks
    ESkillType skillType = ESkillType::Attack;
    uint32_t nGuid = 0;       // its key in the book; 0 once it has been released
    uint32_t nTriggerBit = 0; // a set of ESkillTriggerType

    // What is left of the three cooldowns. They run one after the other, in this order.
    FFloat init_cd, trigger_cd, runingCD;
    FFloat init_config_cd, trigger_config_cd, cd; // as configured
    FFloat max_cd;                                // what the last use set runingCD to
    FFloat interruptTime;                         // for the game's own rules

    uint32_t configId = 0;
    uint32_t Tag = 0; // of the attack state that performs it; 0 for none
    uint16_t skillLevel = 1;
    const IContextData* skillData = nullptr; // without it, costs are paid but not checked
    const IContextData* skillDamage = nullptr;
    uint32_t skillDamageID = 0;
    FFloat skillPowerRate; // extra damage of this use, as a share
    bool isForced = false; // it was queued whatever its costs, and starts so
    bool isPaid = false;   // an event starts the cooldown of this use, and must not charge its costs again

    uint32_t abnormalLimit = 0;    // the buff effects that block it
    int32_t triggerTimes = -1;     // uses left; negative: no limit
    bool triggerTimesClear = true; // the last use removes it from its book

    FFloat minAttack = -1, maxAttack = -1, maxTarget = -1; // above 0, they replace the distances of the actor's graph
    bool canFaceToTarget = true;
    bool canLockHitFlyTarget = true; // its owner can be locked on to during a hit reaction
    bool lockReset = true;           // each use searches its targets again
};

// One skill of one actor or team. The game's skill book fills it from a table row. It is also the parameter of the
// action state that performs it, whose events ask it for its level, damage and targets.
class Skill : public StateParam, public SkillValues {
    TYPE(Skill, StateParam)
public:
    uint32_t triggerBuffEffect = 0; // for the game's own rules; Clear keeps it
    OrderedMap<ESkillTriggerType, TriggerParam> nTriggerParam;

    // Two pairs of parallel lists.
    std::vector<ESkillCostType> costType;
    std::vector<uint32_t> costValue;
    std::vector<ESpGainType> gainSpType;
    std::vector<int32_t> gainSpValue;

    void Clear();
    void Destroy() override { Clear(); }
    // Drops its identity at once. The rest stays until the last state, projectile or buff that holds it lets go.
    void Free();

    bool HasTrigger(ESkillTriggerType type) const { return nTriggerBit & TriggerMask(type); }
    uint32_t GetDamageID() const override { return skillDamageID; }
    float GetCDRate(const Actor* pActor) const; // the share of the cooldown that is left, for display

    // ---- Targets. A skill with a lock type also needs a condition, if only None.

    ELockHitType GetLockHitType() const { return m_Lock.type; }
    // Drops the conditions and the targets. Returns false, and changes nothing, if the settings are nearly the same.
    bool SetLockHitType(ELockHitType eLockType, FFloat lockDistance, int16_t nMaxCount, bool bLockHeight = false,
        FFloat minLockHeight = 0, FFloat maxLockHeight = 0, uint32_t lockFilterFlags = 0);
    void AddLockCondition(ELockHitCondition eCondition, Vector3Int ConditionParam = {}, int16_t LockRode = 255);
    void ClearLockHitTargetParam();

    LockTargets* GetLockTargets(AWorldNode* pOwner, bool isEmptyReLock) override; // never an empty list
    LockTargets& GetLockedTargets() { return m_vLockTargets; }                    // as they stand, unchecked
    void AddLockTarget(AWorldNode* pActor, bool bClear) override;
    void ClearLockTargets() override { m_vLockTargets.clear(); }

protected:
    void OnUnused() override;

private:
    friend class SkillPool;

    struct LockSettings {
        ELockHitType type = ELockHitType::None;
        FFloat distance;
        int maxCount = 0;
        bool checksHeight = false;
        FFloat minHeight, maxHeight; // the difference in height
        uint32_t filterFlags = 0;
    };

    void SearchTargets(Actor& owner);

    LockSettings m_Lock;
    std::vector<LockParam> m_Conditions;
    LockTargets m_vLockTargets;
    Ref<SkillPool> m_pPool; // without one, a freed skill is deleted
};

// A framework's spare skills: `framework.shareParams().skillPool()`.
class SkillPool : public Tracked {
public:
    static Skill* NewSkill(AFrameworkBase* pFramework); // a new skill if the framework has no pool

    Skill* NewSkill();
    void Release(Skill* skill);

private:
    friend class Skill;
    ObjectPool<Skill> m_vSkills{32, EPoolType::Discard};
};

}
