#pragma once

#include "battle/combat/DamageParams.h"
#include "battle/combat/HitSide.h"
#include "battle/combat/ProjectilePass.h"
#include "battle/rules/ABattleLogic.h"
#include "engine/base/Epoch.h"
#include "engine/base/OrderedMap.h"

namespace morvane {

class AObsElement;
class BattleLinker;
class BattleStats;
class BattleStatus;
class GlobalBuff;

// What the base value of a harmful hit was multiplied by, for logs.
struct DamageFactors {
    FFloat base;
    FFloat defence = 1, thorn = 1, deepen = 1, critical = 1, block = 1, spread = 1, career = 1;
};

// The logic that turns hits into damage. In each late update it tests the attack frames, obstacles and
// projectiles, and then deals the additive and the tick damage that has been queued. One hit goes through these steps:
//
//     DoActorDamage        takes the damage row of the attack's skill
//     DoDamage             has the game fill a BattleFrameDamage from the row
//     DoDamageParam        sends a hit on an actor through the formula (ActorHit)
//     DoFinalValueDamage   applies the value to HP, SP or shield
//
// Each returns the value that was applied, which for damage is the HP lost. An invincible target returns the value that
// it would have taken. Awaking and exiting drop the callbacks and the queues.
class BattleDamager : public ABattleLogic {
    TYPE(BattleDamager, ABattleLogic)
public:
    // The codes of AFrameworkModule::OnActorPopText.
    static constexpr uint32_t DodgedText = 10001001, ImmuneText = 10001003, InvincibleText = 101, UnmovedText = 102;
    // The agent-tree event that follows each hit, with its BattleDamage.
    static constexpr uint16_t HitTreeEvent = 200;
    static constexpr int HitTreeHandler = 1;
    static constexpr uint16_t ElementTreeEvent = 5000; // of collisions and picked drops, with handlers by name
    // Of each queue, so that rules which keep queueing cannot hang a frame.
    static constexpr size_t MaxQueuedPerFrame = 4096;

    void Clear();
    void RegisterCallback(IBattleDamagerCallback* callback);
    void UnRegisterCallback(IBattleDamagerCallback* callback) { m_vCallback.Remove(callback); }
    GlobalBuff* GetGlobalBuff() const;

    // ---- Hits

    int DoActorDamage(ActorAttackData& pAttackData, uint8_t damagePostBit);
    // A null row means that of the attack's skill.
    int DoDamage(const IContextData* pContextData, ActorAttackData& pAttackData, uint8_t damagePostBit);
    int DoDamage(EDamageType damageType, uint32_t damageElements, std::span<const EDamageValueType> groups,
        std::span<const uint32_t> attrTypes, std::span<const uint32_t> valueTypes,
        std::span<const int32_t> propertValues, int fixedDamage, ActorAttackData& pAttackData, uint8_t damagePostBit);
    // On another node, or with a record that is not valid, a hit is only its element reaction.
    int DoDamageParam(BattleFrameDamage& damageParam, ActorAttackData& pAttackData, uint8_t damagePostBit);
    int DoActorDamage(Actor* pAttacker, Actor* pTarget, BattleFrameDamage& damageParam, ActorAttackData& pAttackData,
        uint8_t damagePostBit);

    BattleFrameDamage GetFillDamageFrameData() const;             // of the hit being resolved; else a cleared record
    const DamageFactors& GetFactors() const { return m_Factors; } // of the hit that OnBattleFrameDamage reports

    // The killer of an actor that dies now: the attacker of the hit being resolved, or its target if that strikes back.
    Actor* GetKiller(const Actor& dying) const { return &dying == m_pHitAttacker ? m_pHitTarget : m_pHitAttacker; }

    // ---- Damage for the next late update

    void AddBattleDamageAddtive(const BattleDamage& battleDamage); // its value falls on its `pAttacker`
    void AddTickDamage(const IContextData* damageData, const ActorAttackData& attackData, uint8_t damagePostBit);

    // ---- Hit tests

    void CheckAttackFrameIntersection(); // also tests the obstacles
    void CheckProjectileIntersection();

    // ---- Collisions (Collisions.cpp)

    // Has the callbacks fill `param`, and carries it out. `trigger` is the obstacle, and `target` may be null.
    void OnCollision(AWorldNode* trigger, AWorldNode* target, CollisonParam param);
    void OnCollisionActor(AWorldNode* pAttacker, AWorldNode* pActor, CollisonParam param);

    // ---- Attributes, as one side of the present hit reads them

    FFloat CalcAttr(const ActorParameter* param, EAttrType type, bool bAttack) const {
        return param ? SideOf(bAttack).GetAttr(*param, type) : FFloat::zero;
    }
    FFloat CalcBaseAttr(const ActorParameter* param, EAttrType type, bool bAttack) const {
        return param ? SideOf(bAttack).GetBaseAttr(*param, type) : FFloat::zero;
    }

    // For the AI's commands. They last until the hit on an actor ends, or the next one begins. `bAmount` adds instead
    // of replacing.
    void SetDamageValue(int value, bool bAmount); // added to the next final value
    void SetExternBuffAIAttr(
        EDamageValueType attackType, EBuffAttrType type, EValueType vauleType, int value, bool bAmount);
    void SetExternAIAttrDiscount(EAttrType type, EDamageValueType attackType, int value, bool bAmount); // in percent
    void ClearCalcAttrTemp();

    // ---- Parts of the formula (DamageTerms.cpp)

    FFloat CalcPreDamageValue(Actor* pAttacker, Actor* pTarget, std::span<const EDamageValueType> damageGroups,
        std::span<const uint32_t> attrTypes, std::span<const uint32_t> valueTypes,
        std::span<const int32_t> propertValues) const;
    bool CheckCrilFire(Actor* pAttacker, Actor* pTarget, bool bBlockedRate, bool CiticalFire);
    FFloat CalcCrilFire(bool& bCril, Actor* pAttacker, Actor* pTarget, bool bBlockedRate, bool CiticalFire);

    // ---- Reactions (DamageReactions.cpp)

    // Finds what the equipment of both gives for the first element that they share.
    bool ApplayEquipElementReaction(Actor* pAttacker, Actor* pTarget,
        std::span<const FVector2>& attackEquipElementValues, std::span<const FVector2>& targetEquipElementValues) const;
    bool ApplayCampReaction(
        const BattleFrameDamage& damageParam, Actor* pAttacker, Actor* pTarget, FFloat& curValue) const;
    int ApplayElementReaction(BattleFrameDamage& damageParam, ActorAttackData& attackData, int curValue, bool& bImmune);
    int ApplayDamageBuffExtraAI(Actor* pAttacker, Actor* pTarget, const BattleFrameDamage& frameDamage, int finalValue);
    void ApplayDamageBuff(Actor* pAttacker, Actor* pTarget, std::span<const uint32_t> buffs,
        std::span<const uint32_t> buffProbability, uint32_t buffLevel);

    // ---- The last step (FinalValue.cpp)

    // Leaves a target without HP alive, for the caller to kill. Life steal and reflection are based on
    // `preFinalAdjustValue` unless that is 0. `bSpRecCheck` grants the SP of the hit and of a kill.
    int DoFinalValueDamage(const BattleFrameDamage& frameDamager, const ActorAttackData& attackData,
        BattleDamage& hitDamage, Actor* pAttacker, Actor* pTarget, int finalAdjustValue, int limitFinalValue,
        uint32_t hit_part_body, bool bImmune, int preFinalAdjustValue, bool bSpRecCheck);
    // The same for a value that no formula has computed, such as the share of a link. It kills.
    int DoPassedDamage(BattleDamage& hitDamage, Actor* pAttacker, Actor* pTarget, int value);
    void DoSpRecDamage(const BattleFrameDamage& frameDamager, BattleDamage& hitDamage, Actor* pAttacker, Actor* pTarget,
        int finalAdjustValue);

protected:
    void OnAwake() override;
    void OnExit() override;
    void InnerLateUpdate(FFloat fTime) override;

private:
    friend class ActorHit;
    friend class FinalValue;

    HitSide& SideOf(bool bAttack) { return bAttack ? m_AttackSide : m_TargetSide; }
    const HitSide& SideOf(bool bAttack) const { return bAttack ? m_AttackSide : m_TargetSide; }
    bool Roll(int chance); // in ten-thousandths
    void AskDamageValue(EDamageType type, Actor* pAttacker, Actor* pTarget, int& value);
    UserData Box(const BattleDamage& hit);
    static void PopText(AWorldNode& node, uint32_t code, const UserData& data = {});

    int DoReactionOnly(BattleFrameDamage& damageParam, ActorAttackData& attackData, uint8_t damagePostBit);
    void DealAdditiveDamages();
    void DealTickDamages();

    // AttackFrameHits.cpp
    void EmptyHits();
    void TestAttacks(Actor& actor);
    void TestGrabs(Actor& actor);
    const std::vector<AWorldNode*>& NeighboursOf(Actor& actor);
    void PlayHits(Actor& actor, EVolumeType volume);
    void DealHits(const IContextData* damageData);

    // Collisions.cpp
    FVector3 TakeMoveStart(const Actor& actor);
    void TestObstacles(Actor& actor);
    void HurtByObstacle(AObsElement& obstacle, AWorldNode& target, const CollisonParam& param);

    Listeners<IBattleDamagerCallback> m_vCallback;
    Ref<BattleStats> m_pStats;
    Ref<BattleStatus> m_pStatus;
    Ref<BattleLinker> m_pLinker;
    Epoch m_Battle; // ends with each clear

    std::vector<BattleDamage> m_vAddtiveBattleDamages;
    std::vector<TickDamage> m_vTickDamages; // the newest is dealt first

    // The hit being resolved. Hits may nest, so each keeps its record on the stack.
    const BattleFrameDamage* m_pBattleFrameDamage = nullptr;
    Actor *m_pHitAttacker = nullptr, *m_pHitTarget = nullptr;
    HitSide m_AttackSide, m_TargetSide;
    int m_nAppendDamageValue = 0;
    std::vector<Actor*> m_vSoulLinked;
    DamageFactors m_Factors;
    UserData m_Box; // kept for its memory

    // Of the hit test that is running.
    HitSet m_OnHitActirThisFrame;
    std::vector<ActorAttackData> m_AttackDataArray;
    std::vector<AWorldNode*> m_vCollectWorldNodes;
    const Actor* m_pNeighboursOf = nullptr;
    OrderedMap<int, FVector3> m_vTestedPlaces, m_vEarlierPlaces; // of this and the previous obstacle test, by actor id
    ProjectilePass m_ProjectilePass{*this};
};

}
