/*
 * Moves attributes between a buff's owner and its giver, in two ways. A steal writes each amount
 * into the buff's extern_variables and moves exactly what was written, so that GiveBack can later
 * reverse it from these records alone. A transfer keeps no record and is final. Agent hooks run
 * only after the attributes and records agree, because a hook may change attributes again or end
 * the buff.
 */
#include "skill/buff/SpecBuffFunc.h"

#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "core/Variables.h"
#include "engine/base/ForEachCopy.h"
#include "world/World.h"

namespace morvane {

static size_t CountAttrEntries(const BufferState& buff) {
    // The three lists are read in parallel, so the shortest sets the limit: sizes 3, 3 and 2 give
    // two entries.
    return std::min({buff.attrTypes.size(), buff.valueTypes.size(), buff.values.size()});
}

// ---- Steals

static FFloat StolenAmount(const ActorParameter& victim, const BufferState& buff, size_t entry, int multiLayer) {
    const int value = buff.values[entry];
    switch (static_cast<EValueType>(buff.valueTypes[entry])) {
    // A value of 50 with 2 layers and a multi layer of 3 takes 300.
    case EValueType::Value: return FFloat(value) * buff.GetLayer() * multiLayer;
    case EValueType::Rate:
        // A share of what the victim has at this moment. It can differ by the time the buff ends,
        // which is why the amount is recorded and not computed again.
        return victim.GetAttr(static_cast<EAttrType>(buff.attrTypes[entry])) *
            (CommonUtility::WAN_RATE * static_cast<float>(value) * static_cast<float>(buff.GetLayer()) *
                static_cast<float>(multiLayer));
    default: return 0;
    }
}

static FFloat ToAmount(float value) {
    return FFloat::Raw(ToInteger<int64_t>(std::round(double{value} * FFloat::Precision)));
}

// A buff on an actor has a Variable2 (kind, amount) for each attribute that it has stolen. A team's buff, which has
// several victims, has a Variable3 with the victim's instance id.
static int VictimOf(const UserData& record) { return record.GetOr<Variable3>().intVal2; }

// Returns the amount as it is rounded in the record, so that the end gives back exactly what was taken.
static FFloat RecordTheft(BufferState& buff, int victim, EBuffAttrType type, FFloat amount) {
    const int kind = static_cast<int>(type);
    // There is one record for each pair of kind and victim, so repeated ticks add to it instead of
    // growing the list.
    const auto found = std::ranges::find_if(buff.extern_variables,
        [&](const UserData& record) { return VariableUtil::ToInt(record) == kind && VictimOf(record) == victim; });
    UserData& record = found != buff.extern_variables.end() ? *found : buff.extern_variables.emplace_back();

    const float before = VariableUtil::ToVec2(record).y;
    Variable3 shared;
    shared.intVal0 = kind;
    shared.floatVal1 = before + static_cast<float>(static_cast<double>(amount._val) / FFloat::Precision);
    shared.intVal2 = victim;
    Variable2 own;
    // The kind and the amount share longValue, so this copies both and leaves out the victim.
    own.longValue = shared.longValue;
    record = victim != 0 ? UserData(shared) : UserData(own);
    // The difference of the two rounded sums, not the amount itself. If 16777216 is already
    // recorded, a float cannot hold 1 more, so the sum stays the same and 0 is moved.
    return ToAmount(shared.floatVal1) - ToAmount(before);
}

static void MoveAttr(Actor* from, Actor* to, EBuffAttrType type, FFloat amount) {
    // Either side may be missing; the other still gets its change.
    if (from) from->GetActorParameter()->MoveExternAttr(type, -amount);
    if (to) to->GetActorParameter()->MoveExternAttr(type, amount);
}

// Their pools follow their maxima in their next updates. The agents' hooks may change the attributes once more, for
// instance by a new level, so all sides and the records must agree by now.
static void Refresh(std::span<const Ref<Actor>> sides) {
    for (const Ref<Actor>& side : sides)
        if (side && side->GetActorAgent()) side->GetActorAgent()->UpdateBuffAttr();
}

// HP and SP themselves are taken for good.
static bool StealFromPool(Actor& victim, Actor& thief, EBuffAttrType type, int amount) {
    void (ActorParameter::*change)(int) = nullptr;
    if (type == EBuffAttrType::CurHp) change = &ActorParameter::ChangeHP;
    if (type == EBuffAttrType::InitSp) change = &ActorParameter::ChangeSP;
    // False tells Applay that this is an ordinary attribute, which has to be recorded and moved.
    if (!change) return false;

    (victim.GetActorParameter()->*change)(WrapSub(0, amount));
    (thief.GetActorParameter()->*change)(amount);
    return true;
}

void BuffStealFunc::Applay(Actor* actor, const SpecBuffFunc& record) {
    // The buff is held and the layer copied, as a hook that Refresh runs may end the buff and drop
    // the record.
    const Held<BufferState> buff = record.pBuffer;
    const int multiLayer = record.multiLayer;
    Actor* giver = actor && buff && multiLayer >= 1 ? buff->FindLivingGiver(*actor) : nullptr;
    if (!giver || giver == actor) return;

    // Found out before the loop, since a hook may take the buff off the actor. Victim 0 in a
    // record stands for the buff's owner.
    const bool isOwn = actor->GetBuffer(buff->id) == buff.Get();
    const Ref<Actor> sides[] = {actor, giver};

    // A buff that has left its owner could no longer give anything back.
    for (size_t i = 0; i < CountAttrEntries(*buff) && !buff->IsRetired(); ++i) {
        if (buff->attrTypes[i] >= BuffAttrCount) continue;

        const auto type = static_cast<EBuffAttrType>(buff->attrTypes[i]);
        // Computed anew for each entry, because the refresh after the previous one may have
        // changed the attributes.
        const FFloat amount = StolenAmount(*actor->GetActorParameter(), *buff, i, multiLayer);
        if (StealFromPool(*actor, *giver, type, amount.ToInt())) continue;

        // The record is written before the attributes move, and the amount moved is the one that
        // RecordTheft returns.
        MoveAttr(actor, giver, type, RecordTheft(*buff, isOwn ? 0 : actor->GetInstanceID(), type, amount));
        Refresh(sides);
    }
}

// A dead thief loses its share too, as it may be revived.
void BuffStealFunc::GiveBack(const World* world, BufferState& buff, Actor* owner) {
    // The records are cleared below, so a second call for the same buff ends here.
    if (buff.buffType != EBuffType::Steal || buff.extern_variables.empty()) return;

    auto find = [&](int id) { return world && id != 0 ? world->FindNode<Actor>(id) : nullptr; };
    const Ref<Actor> sides[] = {owner, find(buff.triggerActor)};
    for (const UserData& record : buff.extern_variables) {
        // A victim that is no longer found gets nothing, but the thief still loses the share.
        Actor* victim = VictimOf(record) != 0 ? find(VictimOf(record)) : owner;
        const auto type = static_cast<EBuffAttrType>(VariableUtil::ToInt(record));
        MoveAttr(sides[1].Get(), victim, type, ToAmount(VariableUtil::ToVec2(record).y));
    }

    // All attributes have moved by now. Clearing inside the visit leaves the copy to iterate over,
    // while a hook that ends the buff again finds no records.
    ForEachCopy(buff.extern_variables, [&](const UserData& record) {
        buff.extern_variables.clear(); // before any hook runs
        const Ref<Actor> victims[] = {find(VictimOf(record))};
        Refresh(victims);
    });
    // The thief and the owner come last and only once, however many victims there were.
    Refresh(sides);
}

// ---- Transfers

static bool IsLeftOver(int64_t present, int change) { return present + change > 0; }

static void ChangeCeiling(int32_t& ceiling, int32_t& pool, int change, int least) {
    // With a ceiling of 100 and a pool of 90, a change of -30 leaves 70 and 70; a change of +30
    // leaves 130 and 90, as the pool is not filled up.
    ceiling = std::max(WrapAdd(ceiling, change), least);
    pool = std::min(pool, ceiling);
}

// `out` is the giver's change and `in` the owner's. Nothing happens if the giver would be left with nothing.
static void TransferAttr(EBuffAttrType type, ActorParameter& giver, int out, ActorParameter& owner, int in) {
    ActorRuntimeParameter &from = giver.GetRuntimeParam(), &to = owner.GetRuntimeParam();
    switch (type) {
    case EBuffAttrType::MaxHp:
        // Tested before either side changes, so a refused transfer gives the owner nothing. A
        // giver with 300 cannot lose 300, but can lose 299.
        if (!IsLeftOver(from.max_hp, out)) return;
        ChangeCeiling(from.max_hp, from.hp, out, 1);
        ChangeCeiling(to.max_hp, to.hp, in, 1);
        break;
    case EBuffAttrType::MaxSp:
        if (!IsLeftOver(from.max_sp, out)) return;
        ChangeCeiling(from.max_sp, from.sp, out, 0);
        ChangeCeiling(to.max_sp, to.sp, in, 0);
        break;
    case EBuffAttrType::InitSp:
        if (!IsLeftOver(from.sp, out)) return;
        giver.ChangeSP(out);
        // Returns instead of breaking, because a pool change must not also be entered as an extern
        // attribute below.
        return owner.ChangeSP(in);
    case EBuffAttrType::CurHp:
        if (!IsLeftOver(from.hp, out)) return;
        giver.ChangeHP(out);
        return owner.ChangeHP(in);
    default:
        if (giver.GetAttr(static_cast<EAttrType>(type)) + out <= 0) return;
    }
    giver.MoveExternAttr(type, out);
    owner.MoveExternAttr(type, in);
}

void BuffAttrTransferFunc::Applay(Actor* actor, const SpecBuffFunc& record) {
    const Held<BufferState> buff = record.pBuffer;
    const int multiLayer = record.multiLayer;
    Actor* giver = actor && buff && multiLayer >= 1 ? buff->FindLivingGiver(*actor) : nullptr;
    if (!giver) return;

    // All five lists are read at the same index, so the shortest one limits the loop.
    const size_t count = std::min({buff->attrTypes.size(), buff->values.size(), buff->configAttrTypes.size(),
        buff->configValueTypes.size(), buff->configValues.size()});
    for (size_t i = 0; i < count; ++i) {
        const uint32_t kind = buff->attrTypes[i];
        // An entry counts only if the buff and its config name the same attribute at that index.
        if (kind != buff->configAttrTypes[i] || kind >= BuffAttrCount) continue;

        auto amountOf = [&](int value) {
            FFloat once;
            if (static_cast<EValueType>(buff->configValueTypes[i]) == EValueType::Value) once = value;
            if (static_cast<EValueType>(buff->configValueTypes[i]) == EValueType::Rate)
                once = giver->GetActorParameter()->GetAttr(static_cast<EAttrType>(kind)) * value /
                    CommonUtility::WAN_VALUE;
            return (once * buff->GetLayer() * buff->tick_count * multiLayer).ToInt();
        };
        // Both amounts are worked out before anything moves, and a rate refers to the giver's
        // attribute in both. With config value 20, value 15, 2 layers, the third tick and a multi
        // layer of 1, the giver loses 120 and the owner gains 90.
        const int out = WrapSub(0, amountOf(buff->configValues[i])), in = amountOf(buff->values[i]);
        if (out != 0 || in != 0)
            TransferAttr(
                static_cast<EBuffAttrType>(kind), *giver->GetActorParameter(), out, *actor->GetActorParameter(), in);
    }
}

}
