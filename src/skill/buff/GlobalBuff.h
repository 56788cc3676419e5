#pragma once

#include "engine/base/Event.h"
#include "framework/module/AModule.h"
#include "framework/module/BattleCallbacks.h"
#include "framework/module/FrameworkListeners.h"
#include "skill/buff/GlobalBufferState.h"

namespace morvane {

enum class EAttrType : uint8_t;

// The module that owns the buffs of whole attack groups. It updates them, feeds the battle's events to their
// conditions, and announces each begin, tick and end; the framework passes those on to the agents of the buff's group.
//
// The game derives from it to create buffs from its tables, and registers its class before the framework's OnAwake:
//
//     bool TeamBuffs::AddBuff(uint32_t buffId, Actor* trigger, const IBuffParam*) {
//         GlobalBufferState* buff = BuffUtil::NewGlobalBufferState(GetFramework());
//         ...                                   // its fields, SetMatch, and AddBuff for each state
//         m_Buffs.push_back(buff);
//         buff->Begin(false);
//         return true;
//     }
class GlobalBuff : public AModule, public IUpdate, public ISkillCallback, public IWorldNodeCallback {
    TYPE(GlobalBuff, AModule)
public:
    using Buffs = std::vector<Ref<GlobalBufferState>>;

    ~GlobalBuff() override { FreeBuffs(); }
    void Awake() override { m_vCallback.Clear(); }
    void OnDestroy() override;
    void Update(float frameTime) override;
    void Clear(); // announces nothing, but the actors lose what the buffs gave them

    // ---- The buffs

    virtual bool AddBuff(uint32_t /*buffId*/, Actor* /*trigger*/, const IBuffParam* /*param*/) { return false; }
    virtual void RemoveBuff(uint32_t buffId);
    GlobalBufferState* FindGlobalBuff(uint32_t buffId) const;
    // The buffs that change this actor's attributes. The next call overwrites the list.
    virtual const std::vector<GlobalBufferState*>& MatchBuffAttr(Actor* actor);

    virtual void DoDamage(Actor* /*actor*/, GlobalBufferState* /*buff*/) {}
    virtual void OnActiveActor(Actor* actor); // DoDamage for each active buff of its group

    // ---- Announcements

    void RegisterCallback(IGlobalBuffCallback* callback);
    void UnregisterCallback(IGlobalBuffCallback* callback) { m_vCallback.Remove(callback); }
    void OnGlobalBuffBegin(GlobalBufferState* buff, BufferState* buffState);
    void OnGlobalBuffTick(GlobalBufferState* buff, BufferState* buffState);
    void OnGlobalBuffEnd(GlobalBufferState* buff, BufferState* buffState);

    // ---- Conditions

    // Tests the conditions that are not met yet, but for the bits of `nIngoreCondition`.
    virtual void CheckConditionMatch(
        GlobalBufferState* buff, const UserData& inputVar, uint32_t nIngoreCondition, bool bCall);
    virtual int CheckGlobalBuffQualityCount(uint32_t quality);
    virtual int CheckActorCareer(uint8_t attackGroup, int career);
    virtual int CheckTeampCamp(uint8_t attackGroup, int camp);
    virtual bool CheckActorHp(uint8_t attackGroup, int rate, bool bUpper); // `rate` in ten-thousandths

    // ---- The battle's events

    virtual void OnBatteStart();
    virtual void OnBattleEnd(int userParam); // 1 meets the BattleResult conditions
    void OnChangeRode(int road);
    void OnActorHited(AWorldNode* attacker, AWorldNode* target);
    void OnActorAttack(AWorldNode* attacker, AWorldNode* target);
    void OnKillActor(Actor* actor);
    void OnActorAttrChange(
        Actor* pActor, EAttrType type, float fValue, float fOriginal, bool bPlus, const UserData& externVarial);
    bool HashObstacleCollisionSafe(AWorldNode* node, AWorldNode* element); // true: the collision does no damage
    void OnCollisionElementMonster(AWorldNode* node, AWorldNode* element); // a buff may kill the element

    void OnWorldNodeStatus(AWorldNode* node, EWorldNodeStatus status, const UserData& data) override;
    void OnSkillActionState(Actor* actor, Skill* skill, ActionState* state, bool bBegin) override;
    void OnSkillInterruptState(Actor*, Skill*, ActionState*, bool) override {}
    void OnSkillAddAndRemove(Actor*, Skill*, bool) override {}
    void OnSkillTaking(Actor*, ActionState*, bool) {}

protected:
    Buffs m_Buffs; // owned

private:
    using Match = EGlobalBuffMatchType;

    template<class Visit> void ForEachBuff(Visit visit);
    template<class Visit> void ForEachBuffOf(const AWorldNode* member, Visit visit);
    template<class Test> int CountActors(uint8_t attackGroup, Test test) const;
    void FreeBuffs();
    void RefreshActors() const;
    void Remove(GlobalBufferState& buff);
    bool IsConditionMet(GlobalBufferState& buff, Match type, int number, const UserData& inputVar);
    bool ActivateFirst(const AWorldNode* member, Match type);

    Listeners<IGlobalBuffCallback> m_vCallback;
    std::vector<GlobalBufferState*> m_vCatchList;
};

}
