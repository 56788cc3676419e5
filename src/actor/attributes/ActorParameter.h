#pragma once

#include "actor/attributes/ActorRuntimeParameter.h"
#include "actor/attributes/RoleAttr.h"
#include "core/IContextData.h"
#include "core/UserData.h"
#include "engine/base/Event.h"
#include "engine/base/OrderedMap.h"
#include "world/EActorType.h"

#include <span>

namespace morvane {

class Actor;
class AFrameworkModule;
class BodyPartParameter;
class SkillInformation;
struct AttrAdjustCoefficientFormula;
struct IBodyPart;

// The plain values of an ActorParameter; its Reset restores these defaults.
struct ActorSheetValues {
    int64_t m_nRoleGUID = 0;
    uint32_t m_nElementFlag = 0;
    uint8_t m_nCamp = 0, m_nTeamRow = 0, m_nTeamIndex = 0, m_nDamageType = 0;
    UserData m_pSvrData;
    FFloat m_ModelHeight;
    bool m_bAvatarModelUpdate = false;

    uint16_t m_nLevel = 0, m_nMaxLevel = 0;
    uint8_t m_nQuality = 1;
    const IContextData *m_pLevelData = nullptr, *m_pQualityData = nullptr;
    int32_t m_nFightPower = 0;
    uint32_t m_nWeight = 0, m_nBWeight = 0;
    int32_t m_nAttackSpcCoefficient = 0, m_nHittedSpcCoefficient = 0, m_nAttackerKillSpecValue = 0;
};

// The attribute sheet of one actor: who it is, its attributes, its pools (HP, SP, posture, shields) and its body parts.
//
//     FFloat attack = sheet.GetAttr(EAttrType::Attack);     // base value, equipment and buffs, computed on demand
//     int lost = sheet.DoHpDrop(120);                       // shields first; kills the actor at 0
//
// Pool changes are reported to the framework's OnActorAttrChange and then to the sheet's listeners. Both run inside the
// call and may change the sheet. A kind that is out of range reads as 0 and ignores writes.
class ActorParameter : private ActorSheetValues {
public:
    // For a pool: the change that was applied, the amount that was asked for, and whether it is a gain.
    using AttrListener = Callback<FFloat, FFloat, bool>;
    // What one calculation adds to the buffs, by EBuffAttrType: x to the value, y to the rate.
    using InputValues = std::span<const FVector2>;
    using BodyParts = OrderedMap<uint32_t, BodyPartParameter*>; // by body id
    static constexpr uint32_t NoBodyPart = 0xFFFFFFFF;

    explicit ActorParameter(Actor* actor) : m_pActor(actor) {}
    ~ActorParameter();
    ActorParameter(const ActorParameter&) = delete;
    ActorParameter& operator=(const ActorParameter&) = delete;

    // ---- Life

    void Reset();         // everything but the actor type and what ResetIdentity resets
    void ResetIdentity(); // the actor id, classification, career, duty and weakness
    // Fills the pools from the attributes, and ends shields, exhaustion and frenzy.
    void ResetRunTimeParameter(bool bResetBuff, bool bChangeEvent, bool bReCalcAttr);
    void Clone(const ActorParameter& other);            // identity and pools, but no attributes
    void Destroy() {}                                   // the sheet lives as long as its actor, which resets it
    void Update(FFloat frameTime);                      // only while the actor can act and has its AI flag
    void TickRecAttr(FFloat frameTime, bool bImmdeate); // the shield's timer, regeneration and posture recovery

    // ---- Identity

    EActorType GetActorType() const { return m_eActorType; }
    void SetActorType(EActorType type) { m_eActorType = type; }
    int32_t GetActorID() const { return m_guActorID; }
    void SetActorID(int32_t id) { m_guActorID = id; }
    int64_t GetRoleGUID() const { return m_nRoleGUID; }
    void SetRoleGUID(int64_t guid) { m_nRoleGUID = guid; }
    const std::string& GetName() const { return m_strName; }
    void SetName(std::string name) { m_strName = std::move(name); }
    uint8_t GetClassify() const { return m_nClassify; }
    void SetClassify(uint8_t classify) { m_nClassify = classify; }
    uint8_t GetCamp() const { return m_nCamp; }
    void SetCamp(uint8_t camp) { m_nCamp = camp; }
    uint8_t GetTeamRow() const { return m_nTeamRow; }
    void SetTeamRow(uint8_t row) { m_nTeamRow = row; }
    uint8_t GetTeamIndex() const { return m_nTeamIndex; }
    void SetTeamIndex(uint8_t index) { m_nTeamIndex = index; }
    uint8_t GetDutyID() const { return m_nDutyID; }
    void SetDutyID(uint8_t duty) { m_nDutyID = duty; }
    uint8_t GetDamageType() const { return m_nDamageType; }
    void SetDamageType(uint8_t type) { m_nDamageType = type; }
    const UserData& GetSvrData() const { return m_pSvrData; } // often an ISvrActorData
    void SetSvrData(UserData data) { m_pSvrData = std::move(data); }
    FFloat GetModelHeight() const { return m_ModelHeight; }
    void SetModelHeight(FFloat height) { m_ModelHeight = height; }
    bool IsAvatarModelUpdate() const { return m_bAvatarModelUpdate; }
    SkillInformation* GetSkill() const { return m_Skill; }
    void SetSkill(SkillInformation* skill); // takes ownership; the book outlasts a reset, which clears it

    uint8_t GetCareerID() const { return m_nCareerID; }
    void SetCareerID(uint8_t career) { m_nCareerID = career; }
    uint16_t GetCareerWeakness() const { return m_nCareerWeakness; } // a bit for each career
    void SetCareerWeakness(uint16_t careers) { m_nCareerWeakness = careers; }
    bool IsWeakness(uint8_t career) const { return m_nCareerWeakness >> (career & 31) & 1; }
    int32_t GetCareerCoefficient(int career) const;
    void SetCareerCoefficient(std::vector<int32_t> coefficients) { m_arrCareerCoefficient = std::move(coefficients); }

    uint32_t GetElementFlags() const { return m_nElementFlag; } // a bit for each EElementType
    void SetElementFlag(uint32_t flag);
    bool IsElement(EElementType element) const { return m_nElementFlag >> (static_cast<int>(element) & 31) & 1; }

    // ---- Progress. `bDirtyAttr` has the framework compute the attributes again.

    uint16_t GetLevel() const { return m_nLevel; }
    void SetLevel(uint16_t level, bool bDirtyAttr); // this also releases the skills: add them in UpdateActorAttr
    uint16_t GetMaxLevel() const { return m_nMaxLevel; }
    void SetMaxLevel(uint16_t maxLevel);
    uint8_t GetQuality() const { return m_nQuality; }
    void SetQuality(uint8_t quality, bool bDirtyAttr);
    const IContextData* GetLevelData() const { return m_pLevelData; }
    void SetLevelData(const IContextData* data) { m_pLevelData = data; }
    const IContextData* GetQualityData() const { return m_pQualityData; }
    void SetQualityData(const IContextData* data) { m_pQualityData = data; }

    int32_t GetFightPower() const { return m_nFightPower; }
    void SetFightPower(int32_t power) { m_nFightPower = std::max(power, 0); }
    void AppendFightPower(int32_t power) { SetFightPower(WrapAdd(m_nFightPower, power)); }
    uint32_t GetWeight() const { return m_nWeight; }
    uint32_t GetBWeight() const { return m_nBWeight; }
    void SetWeight(uint32_t weight, uint32_t b_weight);

    // SP gains, in ten-thousandths: when attacking and when hit. Then the SP that the killer of this actor gets.
    int32_t GetAttackSpcCoefficient() const { return m_nAttackSpcCoefficient; }
    void SetAttackSpcCoefficient(int32_t value) { m_nAttackSpcCoefficient = value; }
    int32_t GetHittedSpcCoefficient() const { return m_nHittedSpcCoefficient; }
    void SetHittedSpcCoefficient(int32_t value) { m_nHittedSpcCoefficient = value; }
    int32_t GetAttackerKillSpecValue() const { return m_nAttackerKillSpecValue; }
    void SetAttackerKillSpecValue(int32_t value) { m_nAttackerKillSpecValue = value; }

    // ---- Attributes

    // Final values. `buffRate` scales the buffs' share by 1 + buffRate, for the few kinds that allow it.
    FFloat GetAttr(EAttrType type, InputValues inputValues = {}, FFloat buffRate = 0) const;
    FFloat GetBuffAttr(EBuffAttrType type, FFloat baseValue, InputValues inputValues = {}, FFloat buffRate = 0) const;

    // The sums over own buffs, global buffs, the extern slot and the input.
    FFloat GetBufferValue(EBuffAttrType type, InputValues inputValues = {}) const;
    FFloat GetBufferRate(EBuffAttrType type, InputValues inputValues = {}) const;
    bool HasBuffAttr(EBuffAttrType type) const;

    RoleAttr& GetAttr() { return m_pAttr; }
    const RoleAttr& GetAttr() const { return m_pAttr; }
    FFloat GetBaseAttr(EAttrType type) const;
    void SetBasseAttr(EAttrType type, FFloat value);
    void AddpendBaseAttr(EAttrType type, FFloat value); // listeners receive the added amount
    void ResetBaseAttr(const BaseAttrs* values);
    FFloat GetExternAttr(EBuffAttrType type) const;
    void SetExternAttr(EBuffAttrType type, FFloat value, bool bAmount); // `bAmount` adds instead of replacing
    void ResetExternAttr();                                             // to what MoveExternAttr has added
    // For what a steal or a transfer moves from actor to actor: adds an amount that later calculations keep.
    void MoveExternAttr(EBuffAttrType type, FFloat amount);
    void AdjustFormula(const AttrAdjustCoefficientFormula& formula); // notifies no listener
    void UpdataAttr(); // clears the attributes and has the framework compute them again

    // The buff code writes its sums directly.
    BuffAttrs& GetBufferValueCache() { return m_arBufferValueCache; }
    BuffAttrs& GetBufferRateCache() { return m_arBufferRateCache; }
    BuffAttrs& GetGlobalBufferValueCache() { return m_arGlobalBufferValueCache; }
    BuffAttrs& GetGlobalBufferRateCache() { return m_arGlobalBufferRateCache; }
    void ResetBuffAttr();
    void ResetGlobalBuffAttr();

    // Listeners of MaxHp, MaxSp and Posture are also notified of changes of those pools.
    void AddAttrEvent(EAttrType type, const AttrListener& listener);
    void DelAttrEvent(EAttrType type, const Tracked* listenerOwner);
    void ResetEvents();

    // ---- Pools. Each operation returns the change that it applied; `bEvent` reports it, with `externVarial`.

    ActorRuntimeParameter& GetRuntimeParam() { return m_pRuntimeParam; }
    const ActorRuntimeParameter& GetRuntimeParam() const { return m_pRuntimeParam; }

    int DoHpDrop(int amount, uint32_t bodyPartID = NoBodyPart, bool bEvent = true, const UserData& externVarial = {},
        bool bCheckKilled = true, bool bShielded = true);
    int AppendHP(int amount, bool bEvent = true, const UserData& externVarial = {});
    void ChangeHP(int change); // a drop or a gain, by its sign

    int DoSpCost(int amount, bool bEvent = true, const UserData& externVarial = {});
    int AppendSP(int amount, bool bEvent = true, const UserData& externVarial = {});
    void ChangeSP(int change);

    // Returns the shield used; what the shields cannot take comes off the HP.
    int DoShieldDrop(
        int amount, uint32_t partID = NoBodyPart, const UserData& externVarial = {}, bool bCheckKilled = true);
    int AppendShield(int amount);
    int AppendShieldExtern(int amount);
    void AppendShieldDuration(FFloat duration, bool bAmount);
    bool IsShielded() const { return m_pRuntimeParam.GetSheild() > 0; }
    FFloat GetShieldedTime() const;

    int DropPosture(int amount, bool bEvent = true, const UserData& externVarial = {});
    int AppendPosture(int amount, bool bEvent = true, const UserData& externVarial = {});
    bool HasPosture() const { return m_pRuntimeParam.posture > 0; }
    bool IsExhaustioning() const;

    FFloat GetStatAttr(EAttrType type, bool bAdd) const; // the total gained or lost
    void ClearAttrStat(EAttrType type, bool bAdd);

    // ---- Body parts

    const BodyParts& GetBodyParts() const { return m_vPartDatas; }
    BodyPartParameter* FindBodyPart(uint32_t id) const;
    bool IsBoydPartBroken(uint32_t id) const; // or disabled
    void AddBodyPart(IBodyPart* bodyPart, bool bClear);
    void EnableBodyPart(uint32_t id, bool bEnabled);
    void ClearBodyPart();

private:
    AFrameworkModule* Game() const;
    bool IsBattleDecided() const;
    void Notify(EAttrType type, FFloat value);
    void Report(EAttrType type, int value, int requested, bool bPlus, const UserData& externVarial = {});
    void Count(EAttrType type, int value, bool bPlus);
    int Record(EAttrType type, int value, int requested, bool bPlus, bool bEvent, const UserData& externVarial);

    int ShareOfMaxHp(int value, int whole) const;
    void DamageBodyPart(uint32_t id, int lost);
    void ClearShields();
    void EndShieldBuff();
    int AddToShield(int32_t& shield, int amount);
    void BreakPosture();
    void BeginBuffs(const std::vector<uint32_t>& ids);
    void TickShield(FFloat frameTime);
    void TickPosture(FFloat frameTime);
    bool IsRegenerationDue(int64_t& lastTime);

    Actor* const m_pActor;
    ActorRuntimeParameter m_pRuntimeParam;
    SkillInformation* m_Skill = nullptr;

    EActorType m_eActorType = EActorType::Player;
    int32_t m_guActorID = 0;
    uint8_t m_nClassify = 0, m_nCareerID = 0, m_nDutyID = 0;
    uint16_t m_nCareerWeakness = 0;
    std::string m_strName;
    std::vector<int32_t> m_arrCareerCoefficient;

    RoleAttr m_pAttr;
    BuffAttrs m_arMovedAttr; // the part of the extern values that steals and transfers have moved
    BuffAttrs m_arBufferValueCache, m_arBufferRateCache, m_arGlobalBufferValueCache, m_arGlobalBufferRateCache;
    std::array<Event<FFloat, FFloat, bool>, AttrCount> m_vEvents;
    BodyParts m_vPartDatas; // owned
};

}
