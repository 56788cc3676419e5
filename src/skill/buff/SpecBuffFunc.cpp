#include "skill/buff/SpecBuffFunc.h"

#include "actor/ActorWalk.h"
#include "actor/agent/ActorAgent.h"
#include "core/Variables.h"

namespace morvane {

static size_t CountAttrEntries(const BufferState& buff) {
    return std::min({buff.attrTypes.size(), buff.valueTypes.size(), buff.values.size()});
}

// ---- Steals

static FFloat StolenAmount(const ActorParameter& victim, const BufferState& buff, size_t entry, int multiLayer) {
    const int value = buff.values[entry];
    switch (static_cast<EValueType>(buff.valueTypes[entry])) {
    case EValueType::Value: return FFloat(value) * buff.GetLayer() * multiLayer;
    case EValueType::Rate:
        return victim.GetAttr(static_cast<EAttrType>(buff.attrTypes[entry])) *
            (CommonUtility::WAN_RATE * static_cast<float>(value) * static_cast<float>(buff.GetLayer()) *
                static_cast<float>(multiLayer));
    default: return 0;
    }
}

static FFloat AmountOf(const Variable2& record) {
    return FFloat::Raw(ToInteger<int64_t>(std::round(double{record.floatVal1} * FFloat::Precision)));
}

// Returns the amount as it is rounded in the record, so that the end gives back exactly what was taken.
static FFloat RecordTheft(BufferState& buff, EBuffAttrType type, FFloat amount) {
    auto isOfType = [&](const UserData& data) {
        return data.Get<Variable2>() && data.Get<Variable2>()->intVal0 == static_cast<int>(type);
    };
    auto found = std::ranges::find_if(buff.extern_variables, isOfType);
    UserData& slot = found != buff.extern_variables.end() ? *found : buff.extern_variables.emplace_back();

    Variable2 record = slot.GetOr<Variable2>();
    const FFloat before = AmountOf(record);
    record.intVal0 = static_cast<int>(type);
    record.floatVal1 += static_cast<float>(static_cast<double>(amount._val) / FFloat::Precision);
    slot = record;
    return AmountOf(record) - before;
}

// Calls `visit` with the kind and the amount of each attribute that the buff has stolen.
template<class Visit> static void ForEachTheft(const BufferState& buff, Visit visit) {
    for (const UserData& data : buff.extern_variables)
        if (const auto* record = data.Get<Variable2>())
            visit(static_cast<EBuffAttrType>(record->intVal0), AmountOf(*record));
}

static void MoveAttr(Actor& from, Actor* to, EBuffAttrType type, FFloat amount) {
    from.GetActorParameter()->SetExternAttr(type, -amount, true);
    if (to) to->GetActorParameter()->SetExternAttr(type, amount, true);
}

// Their pools follow their maxima in their next updates. The agents' hooks may change the attributes once more, for
// instance by a new level, so both sides and the records must agree by now.
static void RefreshBoth(Actor& victim, Actor* thief) {
    const Ref<Actor> other = thief;
    if (victim.GetActorAgent()) victim.GetActorAgent()->UpdateBuffAttr();
    if (other && other->GetActorAgent()) other->GetActorAgent()->UpdateBuffAttr();
}

// HP and SP themselves are taken for good.
static bool StealFromPool(Actor& victim, Actor& thief, EBuffAttrType type, int amount) {
    void (ActorParameter::*change)(int) = nullptr;
    if (type == EBuffAttrType::CurHp) change = &ActorParameter::ChangeHP;
    if (type == EBuffAttrType::InitSp) change = &ActorParameter::ChangeSP;
    if (!change) return false;

    (victim.GetActorParameter()->*change)(WrapSub(0, amount));
    (thief.GetActorParameter()->*change)(amount);
    return true;
}

void BuffStealFunc::Applay(Actor* actor, const SpecBuffFunc& record) {
    const Held<BufferState> buff = record.pBuffer;
    const int multiLayer = record.multiLayer;
    Actor* giver = actor && buff && multiLayer >= 1 ? buff->FindLivingGiver(*actor) : nullptr;
    if (!giver || giver == actor) return;

    // A buff that has left its owner could no longer give anything back.
    for (size_t i = 0; i < CountAttrEntries(*buff) && !buff->IsRetired(); ++i) {
        if (buff->attrTypes[i] >= BuffAttrCount) continue;

        const auto type = static_cast<EBuffAttrType>(buff->attrTypes[i]);
        const FFloat amount = StolenAmount(*actor->GetActorParameter(), *buff, i, multiLayer);
        if (StealFromPool(*actor, *giver, type, amount.ToInt())) continue;

        MoveAttr(*actor, giver, type, RecordTheft(*buff, type, amount));
        RefreshBoth(*actor, giver);
    }
}

// A dead thief loses its share too, as it may be revived.
void BuffStealFunc::GiveBack(Actor& owner, BufferState& buff) {
    auto* giver = As<Actor>(buff.FindGiver(owner));
    ForEachTheft(buff, [&](EBuffAttrType type, FFloat amount) { MoveAttr(owner, giver, type, -amount); });
    buff.extern_variables.clear();
    RefreshBoth(owner, giver);
}

void BuffStealFunc::Reapply(Actor& actor) {
    ForEachActor(actor.GetWorld(), [&](const Actor& victim) {
        if (!victim.GetActorAgent()) return;
        for (const auto& [id, buff] : victim.GetActorAgent()->GetBufferData()) {
            const bool isVictim = &victim == &actor;
            if (buff->buffType != EBuffType::Steal) continue;
            if (!isVictim && buff->triggerActor != actor.GetInstanceID()) continue;

            ForEachTheft(*buff, [&](EBuffAttrType type, FFloat amount) {
                actor.GetActorParameter()->SetExternAttr(type, isVictim ? -amount : amount, true);
            });
        }
    });
}

// ---- Transfers

static bool IsLeftOver(int64_t present, int change) { return present + change > 0; }

static void ChangeCeiling(int32_t& ceiling, int32_t& pool, int change) {
    ceiling = WrapAdd(ceiling, change);
    pool = std::min(pool, ceiling);
}

// `out` is the giver's change and `in` the owner's. Nothing happens if the giver would be left with nothing.
static void TransferAttr(EBuffAttrType type, ActorParameter& giver, int out, ActorParameter& owner, int in) {
    ActorRuntimeParameter &from = giver.GetRuntimeParam(), &to = owner.GetRuntimeParam();
    switch (type) {
    case EBuffAttrType::MaxHp:
        if (!IsLeftOver(from.max_hp, out)) return;
        ChangeCeiling(from.max_hp, from.hp, out);
        return ChangeCeiling(to.max_hp, to.hp, in);
    case EBuffAttrType::MaxSp:
        if (!IsLeftOver(from.max_sp, out)) return;
        ChangeCeiling(from.max_sp, from.sp, out);
        return ChangeCeiling(to.max_sp, to.sp, in);
    case EBuffAttrType::InitSp:
        if (!IsLeftOver(from.sp, out)) return;
        giver.ChangeSP(out);
        return owner.ChangeSP(in);
    case EBuffAttrType::CurHp:
        if (!IsLeftOver(from.hp, out)) return;
        giver.ChangeHP(out);
        return owner.ChangeHP(in);
    default:
        if (giver.GetAttr(static_cast<EAttrType>(type)) + out <= 0) return;
        giver.SetExternAttr(type, out, true);
        owner.SetExternAttr(type, in, true);
    }
}

void BuffAttrTransferFunc::Applay(Actor* actor, const SpecBuffFunc& record) {
    const Held<BufferState> buff = record.pBuffer;
    const int multiLayer = record.multiLayer;
    Actor* giver = actor && buff && multiLayer >= 1 ? buff->FindLivingGiver(*actor) : nullptr;
    if (!giver) return;

    const size_t count = std::min({buff->attrTypes.size(), buff->values.size(), buff->configAttrTypes.size(),
        buff->configValueTypes.size(), buff->configValues.size()});
    for (size_t i = 0; i < count; ++i) {
        const uint32_t kind = buff->attrTypes[i];
        if (kind != buff->configAttrTypes[i] || kind >= BuffAttrCount) continue;

        auto amountOf = [&](int value) {
            FFloat once;
            if (static_cast<EValueType>(buff->configValueTypes[i]) == EValueType::Value) once = value;
            if (static_cast<EValueType>(buff->configValueTypes[i]) == EValueType::Rate)
                once = giver->GetActorParameter()->GetAttr(static_cast<EAttrType>(kind)) * value /
                    CommonUtility::WAN_VALUE;
            return (once * buff->GetLayer() * buff->tick_count * multiLayer).ToInt();
        };
        const int out = WrapSub(0, amountOf(buff->configValues[i])), in = amountOf(buff->values[i]);
        if (out != 0 || in != 0)
            TransferAttr(
                static_cast<EBuffAttrType>(kind), *giver->GetActorParameter(), out, *actor->GetActorParameter(), in);
    }
}

}
