/*
 * Keeps the layers of an actor's attributes apart and joins them on demand: a read takes the base
 * value, sums the buffs, global buffs, extern slot and per-call input, and combines them by the
 * operation set for that kind. The maxima of the pools are stored numbers instead, so a change of
 * level or quality has to recompute the attributes first and then move the maxima. Listeners and
 * the framework are called in the middle of many methods and may remove the actor from its world,
 * which is why Game() is asked again before each use instead of being kept. Body part records and
 * the skill book are owned here.
 */
#include "actor/attributes/ActorParameter.h"

#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/attributes/AttrParams.h"
#include "actor/attributes/BodyPartParameter.h"
#include "actor/ConfigUtil.h"
#include "engine/base/Assign.h"
#include "engine/scene/Destroy.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/SkillInformation.h"

// Life, identity, attributes and body parts. The pools are in ActorPools.cpp.

namespace morvane {

// Null once the actor has left the world, which any listener may cause.
AFrameworkModule* ActorParameter::Game() const {
    return m_pActor && m_pActor->GetWorld() ? m_pActor->GetGameModule() : nullptr;
}

// ---- Life

ActorParameter::~ActorParameter() {
    ClearBodyPart();
    delete m_Skill;
}

void ActorParameter::SetSkill(SkillInformation* skill) {
    // The new book is in place before the old one is cleared, so code that runs during the
    // clearing already finds the new one. Setting the same book again changes nothing.
    SkillInformation* old = std::exchange(m_Skill, skill);
    if (!old || old == skill) return;

    old->Clear();
    old->Destroy();
    // Update may be running this very book when it is replaced, so it is not deleted on the spot.
    FreeLater(old);
}

void ActorParameter::Reset() {
    static_cast<ActorSheetValues&>(*this) = {};
    m_strName.clear();
    m_arrCareerCoefficient.clear();

    // The order matters from here on. The attributes and buff sums must be empty before
    // ResetRunTimeParameter, which fills the pools through GetAttr, and the old pools must be
    // reset first because it carries the combo and the two totals over from them.
    m_pAttr.Reset();
    m_arMovedAttr.fill(0);
    m_pRuntimeParam.Reset();
    ResetBuffAttr();
    ResetGlobalBuffAttr();
    ResetRunTimeParameter(false, false, false);

    if (m_Skill) m_Skill->Clear();
    // The listeners go only now, so they still hear the attributes that ResetRunTimeParameter
    // reports.
    ResetEvents();
    ClearBodyPart();
}

void ActorParameter::ResetIdentity() {
    m_guActorID = 0;
    m_nClassify = m_nCareerID = m_nDutyID = 0;
    m_nCareerWeakness = 0;
}

void ActorParameter::ResetRunTimeParameter(bool bResetBuff, bool bChangeEvent, bool bReCalcAttr) {
    m_nFightPower = 0;

    // Whatever is not copied below falls back to its default. HP and posture start full, while SP
    // starts at InitSp and not at its maximum. The combo and the totals of gains and drops
    // survive.
    ActorRuntimeParameter fresh;
    fresh.hp = fresh.max_hp = GetAttr(EAttrType::MaxHp).ToInt();
    fresh.max_sp = GetAttr(EAttrType::MaxSp).ToInt();
    fresh.sp = GetAttr(EAttrType::InitSp).ToInt();
    fresh.posture = fresh.max_posture = GetAttr(EAttrType::Posture).ToInt();
    fresh.combo = m_pRuntimeParam.combo;
    fresh.total_add = m_pRuntimeParam.total_add;
    fresh.total_drop = m_pRuntimeParam.total_drop;
    m_pRuntimeParam = std::move(fresh);

    // Listeners get the base values, without buffs.
    for (size_t i = 0; i < AttrCount; ++i) Notify(EAttrType(i), m_pAttr.arAttr[i]);

    if (bResetBuff) {
        constexpr BuffAttrs None{};
        // This has to be read before the sums are cleared, as they would all compare equal to zero
        // afterwards.
        const bool hasGlobal = m_arGlobalBufferValueCache != None || m_arGlobalBufferRateCache != None;
        ResetBuffAttr();
        ResetGlobalBuffAttr();

        // The actor's buffs go on, so what they give is calculated again.
        ActorAgent* agent = Game() ? m_pActor->GetActorAgent() : nullptr;
        if (agent && !agent->GetBufferData().IsEmpty()) agent->UpdateBuffAttr();
        if (agent && hasGlobal) agent->UpdateGlobalAttr();
    }
    if (bReCalcAttr && Game()) Game()->ResetActorRuntimeAttr(m_pActor);
    if (!bChangeEvent) return;
    for (EAttrType pool : {EAttrType::MaxHp, EAttrType::MaxSp})
        if (AFrameworkModule* game = Game())
            log::Guard(game->Type().name, [&] { game->OnActorAttrChange(m_pActor, pool, 0, 0, false, {}); });
}

void ActorParameter::Clone(const ActorParameter& other) {
    m_eActorType = other.m_eActorType;
    m_guActorID = other.m_guActorID;
    m_nCareerID = other.m_nCareerID;
    m_nClassify = other.m_nClassify;
    m_nElementFlag = other.m_nElementFlag;
    m_nDamageType = other.m_nDamageType;
    m_nCamp = other.m_nCamp;
    m_nDutyID = other.m_nDutyID;
    m_nCareerWeakness = other.m_nCareerWeakness;
    m_strName = other.m_strName;
    m_ModelHeight = other.m_ModelHeight;
    m_bAvatarModelUpdate = true;

    using Pools = ActorRuntimeParameter;
    // The maxima are copied as numbers without the attributes behind them, so a later
    // ResetRunTimeParameter replaces them by what this sheet's own attributes give. The combo is
    // not taken over.
    Pools& pools = m_pRuntimeParam;
    for (auto pool :
        {&Pools::max_hp, &Pools::hp, &Pools::max_sp, &Pools::sp, &Pools::max_posture, &Pools::posture, &Pools::shield})
        pools.*pool = other.m_pRuntimeParam.*pool;
    pools.shield_duration = other.m_pRuntimeParam.shield_duration;
    pools.total_add = other.m_pRuntimeParam.total_add;
    pools.total_drop = other.m_pRuntimeParam.total_drop;
}

void ActorParameter::Update(FFloat frameTime) {
    if (frameTime <= 0 || !m_pActor || !m_pActor->IsCanLogic() || !m_pActor->IsEnableAI()) return;
    if (m_Skill) log::Guard(m_Skill->Type().name, [&] { m_Skill->Update(frameTime); });
    if (!m_pActor->IsKilled()) TickRecAttr(frameTime, false); // a skill's cost may have killed it
}

// ---- Identity and progress

int32_t ActorParameter::GetCareerCoefficient(int career) const {
    return career >= 0 && career < std::ssize(m_arrCareerCoefficient) ? m_arrCareerCoefficient[career] : 0;
}

void ActorParameter::SetElementFlag(uint32_t flag) {
    // Only a flag that differs from the stored one is reported.
    if (Assign(m_nElementFlag, flag) && Game()) Game()->OnChangeElementFlag(m_pActor, flag);
}

// Has the maxima of the pools follow the attributes.
static void MovePoolMaxima(const Actor* actor) {
    if (ActorAgent* agent = actor ? actor->GetActorAgent() : nullptr) agent->UpdateBuffAttr();
}

void ActorParameter::SetLevel(uint16_t level, bool bDirtyAttr) {
    const bool isNew = Assign(m_nLevel, level);
    if (!bDirtyAttr) return;

    // The skills are released before UpdataAttr because the framework adds the new ones during
    // that call; the other way round they would be lost again. With an unchanged level the skills
    // stay and only the attributes are computed again.
    if (isNew && m_Skill) m_Skill->ResetSkills();
    UpdataAttr();
    MovePoolMaxima(m_pActor);
}

void ActorParameter::SetMaxLevel(uint16_t maxLevel) {
    m_nMaxLevel = maxLevel;
    // A level above the new maximum is cut, so level 50 becomes 40 under a maximum of 40. The
    // attributes are not computed again.
    m_nLevel = std::min(m_nLevel, maxLevel);
}

void ActorParameter::SetQuality(uint8_t quality, bool bDirtyAttr) {
    // Unlike SetLevel, an unchanged quality computes nothing, even with `bDirtyAttr`. A caller
    // that stored the quality without that flag cannot catch up by passing it again and has to
    // call UpdataAttr.
    if (!Assign(m_nQuality, quality) || !bDirtyAttr) return;

    UpdataAttr();
    MovePoolMaxima(m_pActor);
}

void ActorParameter::SetWeight(uint32_t weight, uint32_t b_weight) {
    m_nWeight = weight;
    m_nBWeight = b_weight;
}

// ---- Attributes

// The part of a buff rate that counts for this kind.
static FFloat AllowedBuffRate(EBuffAttrType type, FFloat buffRate) {
    switch (type) {
    case EBuffAttrType::Attack:
    case EBuffAttrType::Defense:
    case EBuffAttrType::CritRate:
    case EBuffAttrType::AttackSpeedRate: return buffRate;
    // The rate can only strengthen the buffs on DamageDerate and only weaken those on
    // DamageDeepen. For example, -0.2 counts as 0 for the first and +0.2 as 0 for the second,
    // which leaves the scale at 1.
    case EBuffAttrType::DamageDerate: return FMath::Max(buffRate, 0);
    case EBuffAttrType::DamageDeepen: return FMath::Min(buffRate, 0);
    default: return 0;
    }
}

static FFloat ApplyBuffs(EAttrOperation operation, FFloat base, FFloat value, FFloat rate) {
    // With base 100, value 20 and rate 0.5, RateAdd gives 100.5 and ignores the value,
    // FinalValueMutiRate gives 180, ExternValueMutiRate gives 130 and the default gives 170.
    switch (operation) {
    case EAttrOperation::RateAdd: return base + rate;
    case EAttrOperation::FinalValueMutiRate: return (base + value) * (1 + rate);
    case EAttrOperation::ExternValueMutiRate: return base + value * (1 + rate);
    case EAttrOperation::IFBaseHasRateAddElseRateAdd:
        // The test is in whole units, so a base of 0.4 also counts as none. The rate is then added
        // as it is, since multiplying would yield next to nothing, and the value is left out.
        if (base.ToLong() == 0) return base + rate;
        [[fallthrough]];
    default: return base * (1 + rate) + value;
    }
}

FFloat ActorParameter::GetAttr(EAttrType type, InputValues inputValues, FFloat buffRate) const {
    return GetBuffAttr(ToBuffAttr(type), GetBaseAttr(type), inputValues, buffRate);
}

FFloat ActorParameter::GetBuffAttr(
    EBuffAttrType type, FFloat baseValue, InputValues inputValues, FFloat buffRate) const {
    const ActorRuntimeParameter& pools = m_pRuntimeParam;
    // These four kinds are read from the live pools and ignore the base value, the buffs and the
    // input. With 30 of 100 HP, CurLostHp is 70; HP above the maximum gives 0.
    switch (type) {
    case EBuffAttrType::CurLostHp: return FMath::Max(FFloat(pools.max_hp) - pools.hp, 0);
    case EBuffAttrType::LostHpRate: return 1 - pools.GetHpRate();
    case EBuffAttrType::CurHpRate: return pools.GetHpRate();
    case EBuffAttrType::CurHp: return std::max(pools.hp, 0);
    default: break;
    }

    FFloat result = baseValue;
    const FFloat value = GetBufferValue(type, inputValues), rate = GetBufferRate(type, inputValues);
    if (value != 0 || rate != 0) {
        // The scale applies to the whole sum, input included. An Attack of 100 with value 20, rate
        // 0.1 and a `buffRate` of 0.5 has a scale of 1.5, so value 30 and rate 0.15; the default
        // operation then gives 145.
        const FFloat scale = 1 + AllowedBuffRate(type, buffRate);
        result = ApplyBuffs(ConfigUtil::AttrOperation.GetOperation(type), baseValue, value * scale, rate * scale);
    }
    // The floor holds without buffs too, so a Crit of 0 reads as 1.
    return type == EBuffAttrType::Crit ? FMath::Max(result, 1) : result;
}

FFloat ActorParameter::GetBufferValue(EBuffAttrType type, InputValues inputValues) const {
    size_t i = IndexOf(type);
    if (i >= BuffAttrCount) return 0;
    // The input may be empty or shorter than the table; kinds beyond its end add 0.
    FFloat input = i < inputValues.size() ? inputValues[i].x : 0;
    return m_arBufferValueCache[i] + m_arGlobalBufferValueCache[i] + m_pAttr.arExternAttr[i].value + input;
}

FFloat ActorParameter::GetBufferRate(EBuffAttrType type, InputValues inputValues) const {
    size_t i = IndexOf(type);
    if (i >= BuffAttrCount) return 0;
    FFloat input = i < inputValues.size() ? inputValues[i].y : 0;
    return m_arBufferRateCache[i] + m_arGlobalBufferRateCache[i] + m_pAttr.arExternAttr[i].rate + input;
}

bool ActorParameter::HasBuffAttr(EBuffAttrType type) const {
    // The threshold hides tiny remainders in the sums. Value and rate are tested apart, so they
    // cannot cancel each other out.
    constexpr FFloat Least = 0.001f;
    return FMath::Abs(GetBufferValue(type)) > Least || FMath::Abs(GetBufferRate(type)) > Least;
}

FFloat ActorParameter::GetBaseAttr(EAttrType type) const {
    return IndexOf(type) < AttrCount ? m_pAttr.arAttr[IndexOf(type)] : 0;
}

void ActorParameter::SetBasseAttr(EAttrType type, FFloat value) {
    if (IndexOf(type) >= AttrCount) return;
    m_pAttr.arAttr[IndexOf(type)] = value;
    Notify(type, value);
}

void ActorParameter::AddpendBaseAttr(EAttrType type, FFloat value) {
    if (IndexOf(type) >= AttrCount) return;
    m_pAttr.arAttr[IndexOf(type)] += value;
    Notify(type, value);
}

void ActorParameter::ResetBaseAttr(const BaseAttrs* values) {
    if (!values) return;
    const BaseAttrs copy = *values; // usually the framework's scratch array, which a listener may refill
    // The whole table is in place before the first listener runs, so none of them sees old and new
    // values mixed.
    m_pAttr.arAttr = copy;
    for (size_t i = 0; i < AttrCount; ++i) Notify(EAttrType(i), copy[i]);
}

FFloat ActorParameter::GetExternAttr(EBuffAttrType type) const {
    return IndexOf(type) < BuffAttrCount ? m_pAttr.arExternAttr[IndexOf(type)].value : 0;
}

void ActorParameter::SetExternAttr(EBuffAttrType type, FFloat value, bool bAmount) {
    if (IndexOf(type) >= BuffAttrCount) return;
    FFloat& slot = m_pAttr.arExternAttr[IndexOf(type)].value;
    // Replacing also overwrites what MoveExternAttr has put into the slot, until ResetExternAttr
    // restores it.
    slot = bAmount ? slot + value : value;
}

void ActorParameter::ResetExternAttr() {
    m_pAttr.ResetExtern();
    // If 30 was moved here and the slot was later set to 50, it holds 30 again after this.
    for (size_t i = 0; i < BuffAttrCount; ++i) m_pAttr.arExternAttr[i].value = m_arMovedAttr[i];
}

void ActorParameter::MoveExternAttr(EBuffAttrType type, FFloat amount) {
    if (IndexOf(type) >= BuffAttrCount) return;
    // The slot makes the amount count at once, and this separate sum lets it outlast
    // ResetExternAttr.
    m_arMovedAttr[IndexOf(type)] += amount;
    SetExternAttr(type, amount, true);
}

void ActorParameter::AdjustFormula(const AttrAdjustCoefficientFormula& formula) {
    using CommonUtility::WAN_RATE;
    if (!formula.IsValid()) return;

    // The career's adjustment is added to the rate, not multiplied with it, in 64 bits so that the
    // sum cannot overflow. The final power then scales the appended amount as well: with a value
    // of 200, a rate factor of 1.5, 10 appended and a power factor of 2, the result is 620.
    int64_t rate = int64_t{formula.finalAttrRate} + formula.GetCarrerAdjust(m_nCareerID);
    FFloat appended = WAN_RATE * static_cast<float>(formula.appendAttrValue);
    for (size_t i = 0; i < AttrCount; ++i) {
        FFloat& value = m_pAttr.arAttr[i];
        if (formula.CanAdjust(EAttrType(i)))
            value = (value * rate * WAN_RATE + appended) * formula.finalPower * WAN_RATE;
    }
}

void ActorParameter::UpdataAttr() {
    m_pAttr.Reset();
    ResetExternAttr();
    // The framework comes last, as it fills the table that was just cleared and finds the moved
    // amounts already in their slots.
    if (Game()) Game()->UpdateActorAttr(m_pActor);
}

void ActorParameter::ResetBuffAttr() {
    m_arBufferValueCache.fill(0);
    m_arBufferRateCache.fill(0);
}

void ActorParameter::ResetGlobalBuffAttr() {
    m_arGlobalBufferValueCache.fill(0);
    m_arGlobalBufferRateCache.fill(0);
}

// ---- Listeners

void ActorParameter::AddAttrEvent(EAttrType type, const AttrListener& listener) {
    if (IndexOf(type) < AttrCount && listener) m_vEvents[IndexOf(type)].Add(listener);
}

void ActorParameter::DelAttrEvent(EAttrType type, const Tracked* listenerOwner) {
    if (IndexOf(type) < AttrCount) m_vEvents[IndexOf(type)].Remove(listenerOwner);
}

void ActorParameter::ResetEvents() {
    for (auto& event : m_vEvents) event.Clear();
}

// The kind is not checked here, so the caller must have done so. The last argument is true even
// for a negative amount.
void ActorParameter::Notify(EAttrType type, FFloat value) { m_vEvents[IndexOf(type)].Raise(value, value, true); }

// ---- Body parts

BodyPartParameter* ActorParameter::FindBodyPart(uint32_t id) const { return m_vPartDatas.FindOrNull(id); }

bool ActorParameter::IsBoydPartBroken(uint32_t id) const {
    const BodyPartParameter* part = FindBodyPart(id);
    return part && part->IsDisable();
}

void ActorParameter::AddBodyPart(IBodyPart* bodyPart, bool bClear) {
    if (!m_pActor) return;
    // This comes before the part is checked, so a null part with `bClear` just removes all
    // records.
    if (bClear) ClearBodyPart();

    BodyPartParameter* record = bodyPart && Game() ? Game()->OnCreateBodyPart(m_pActor, bodyPart) : nullptr;
    if (!record) return;
    // A part without HP of its own gets no record, and an older record under its id stays.
    if (record->max_hp_rate <= 0) return BodyPartParameter::Free(record);

    // The older record goes first, as freeing it resets what may be the same part.
    BodyPartParameter* older = std::exchange(m_vPartDatas[bodyPart->GetBodyID()], record);
    // The framework may hand back the record that is already stored, which must not be freed here.
    if (older != record) BodyPartParameter::Free(older);

    record->pBodyPart = bodyPart;
    record->body_id = bodyPart->GetBodyID();
    record->frame_id = bodyPart->GetFrameID();
    record->state = bodyPart->GetState();
    bodyPart->Reset(false);
}

void ActorParameter::EnableBodyPart(uint32_t id, bool bEnabled) {
    BodyPartParameter* part = FindBodyPart(id);
    if (!part) return;
    bool hasChanged = bEnabled ? part->Enable() : part->Disable();
    if (hasChanged && Game()) Game()->OnBodyPartState(m_pActor, part);
}

void ActorParameter::ClearBodyPart() {
    while (!m_vPartDatas.IsEmpty()) {
        // Id and part are copied and the entry is removed before the record is freed, so nothing
        // that runs during Free can find it. Starting from the front each time keeps the loop
        // valid if the map changes meanwhile.
        auto [id, part] = *m_vPartDatas.begin();
        m_vPartDatas.Remove(id);
        BodyPartParameter::Free(part);
    }
}

}
