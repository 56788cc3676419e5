#pragma once

#include "battle/rules/ABattleLogic.h"
#include "engine/base/OrderedMap.h"
#include "framework/module/CountLock.h"
#include "world/EActorType.h"

#include <array>

namespace morvane {

enum class EBuffType : uint8_t;

using ElementCounts = std::array<int32_t, 5>; // from Water to Thunder

struct ElementCounterCBParam {
    Ref<AWorldNode> pTarget;
    uint8_t attackGroup = 0;
    ElementCounts elementCounters{};
    FFloat delayTime; // seconds

    void Destroy() {}
};

enum class EStatusDirtyType : int32_t {
    // A hero's power skill has been counted (ElementCounterCBParam). Returning a Variable1 of at least 1 replaces the
    // delay, in milliseconds.
    ElementCounterDelay = 0,
    // That delay has passed, or the wingman in `pTarget` has used up elements (ElementCounterCBParam).
    ElementAttackCounter = 1,
    ScorePoweBegin = 2, // Variable3: the attack group, the power and its seconds
    ScorePoweEnd = 3,   // Variable2: the attack group, as its long
};

struct IBattleStatusCallback {
    virtual UserData OnDirtyStatusCallback(EStatusDirtyType type, const UserData& takeData) = 0;
};

// The state of a battle that belongs to no single actor: invincibility by kind of actor, skill locks, score powers, the
// elements that set off each side's wingman, and the chances and limits of buffs. Awaking and exiting clear everything,
// the callbacks included.
class BattleStatus : public ABattleLogic, public ISkillCallback, public IBuffCallback {
    TYPE(BattleStatus, ABattleLogic)
public:
    // For attack group 0, and for all others. They are process-wide, and no battle resets them.
    static inline bool bInvincible_Player = false, bInvincible_Enemy = false;

    void Clear();
    void Register(IBattleStatusCallback* callback);
    void UnRegister(IBattleStatusCallback* callback) { m_vCallbacks.Remove(callback); }
    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;

    // ---- Invincibility

    // `bit` is a set of EActorType, of which players, monsters, elements, summons and wingmen count. `bAbs` replaces
    // their seconds instead of adding to them.
    void ApplayInvincible(uint32_t bit, FFloat time, bool bAbs);
    bool IsInvincible(EActorType type) const {
        return static_cast<size_t>(type) < m_InvincibleTime.size() && m_InvincibleTime[static_cast<size_t>(type)] > 0;
    }

    // ---- Skill locks. They are counted, and only the game reads them.

    void LockPlayerSkill(bool bApplay) { m_nPlayerSkillLock.Lock(bApplay); }
    void LockMonsterSkill(bool bApplay) { m_nMonsterSkillLock.Lock(bApplay); }
    void LockPlayerPowerSkill(bool bApplay) { m_nPlayerPowerSkillLock.Lock(bApplay); }
    void LockMonsterPowerSkill(bool bApplay) { m_nMonsterPowerSkillLock.Lock(bApplay); }
    bool PlayerSkillIsLock() const { return m_nPlayerSkillLock.IsLocked(); }
    bool MonsterSkillIsLock() const { return m_nMonsterSkillLock.IsLocked(); }
    bool PlayerPowerSkillIsLock() const { return m_nPlayerPowerSkillLock.IsLocked(); }
    bool MonsterPowerSkillIsLock() const { return m_nMonsterPowerSkillLock.IsLocked(); }
    void ClearLock();

    // ---- The score power of a node's attack group, or of group 0 for null: a lasting part plus a timed one

    void SetScorePower(FFloat power, bool bAmount, const AWorldNode* pNode); // `bAmount` adds instead of replacing
    void SetScorePowerTimer(FFloat power, float duration, const AWorldNode* pNode);
    FFloat GetScorePower(const AWorldNode* pOwner) const;
    FFloat GetScorePowerDuration(const AWorldNode* pOwner) const;

    // ---- What the game adds to an actor's chance to give a buff (BuffRules.cpp)

    void AddBuffProbabilityByType(int actorId, EBuffType type, int value, bool bAmount);
    void AddBuffProbabilityByGroup(int actorId, int groupId, int value, bool bAmount);
    int GetBuffTriggerProbability(int actorId, EBuffType type, int groupId) const;

    // ---- Buffs with a `limitCnt`: only so many actors of an attack group hold one

    bool OnCheckAddBuff(Actor* pActor, int buffId) override; // makes room by ending it on its oldest holders
    void OnBeginBuff(Actor* pActor, BufferState* buff) override;
    void OnEndBuff(Actor* pActor, BufferState* buff) override;
    int GetBuffLimitCurrentCount(int buffId, int attackGroup); // the free places; -1 if no actor has had the buff

    // ---- Elements (ElementCounters.cpp). Heroes' power skills count them up, and a wingman's skills use them.

    void OnSkillActionState(Actor* pActor, Skill* skill, ActionState* state, bool bBegin) override;
    void OnSkillInterruptState(Actor*, Skill*, ActionState*, bool) override {}
    void OnSkillAddAndRemove(Actor*, Skill*, bool) override {}
    void OnSkillTaking(Actor*, ActionState*, bool) {}

protected:
    void OnAwake() override { Clear(); }
    void OnExit() override { Clear(); }
    void OnStart() override;
    void InnerUpdate(FFloat fFrame) override;

private:
    struct ScorePower {
        FFloat scorePower, timerScorePower;
        FFloat scorePowerDuration; // seconds left of the timed part
    };

    struct ElementTriggerCounter {
        static constexpr int NothingDue = -1;

        int lastCounterMillSecondTime = NothingDue; // when the counts are to be reported
        ElementCounts Counters{};
    };

    struct BuffProbability {
        OrderedMap<EBuffType, int> typeAppends;
        OrderedMap<int, int> groupAppends;
    };

    struct BuffLimmit {
        int attackGroup;
        uint32_t buffId;
        int limitCnt;
        std::vector<Ref<Actor>> actors; // the oldest holder first

        void DropStaleHolders();
    };

    void Notify(EStatusDirtyType type, const UserData& takeData);
    void ListenTo(const Actor* actor);
    void BeginScorePower(uint8_t group, const ScorePower& power, float duration);
    void UpdateScorePowers(FFloat step);

    BuffLimmit* FindLimit(int attackGroup, uint32_t buffId);

    int GetMilliseconds() const { return (m_fRunMillSecondTimes * 1000).ToInt(); }
    void CountElement(Actor& hero);
    void UseElements(AWingman& wingman);
    void UpdateElementCounters();

    std::array<FFloat, static_cast<size_t>(EActorType::Count)> m_InvincibleTime; // seconds left
    CountLock m_nPlayerSkillLock, m_nMonsterSkillLock, m_nPlayerPowerSkillLock, m_nMonsterPowerSkillLock;
    OrderedMap<uint8_t, ScorePower> m_vScorePower;
    FFloat m_fRunMillSecondTimes; // seconds
    OrderedMap<uint8_t, ElementTriggerCounter> m_vElementTriggerCounters;
    OrderedMap<int, BuffProbability> m_vBuffProbabilityAppends; // by instance id
    std::vector<BuffLimmit> m_BuffLimits;
    Listeners<IBattleStatusCallback> m_vCallbacks;
};

}
