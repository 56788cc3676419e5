/*
 * Turns attribute sources into two results: base attributes, computed one by one from a record
 * plus its extras, and extern slots, which keep amounts and rates apart for later use. Both rest
 * on EachEntry, which flattens a source into entries of kind, value type and value. For base
 * attributes, AttrTerms gathers the sums and Combine applies the operation configured for that
 * attribute. For slots, the sheet is emptied first and then filled from system sources, matching
 * star elements and the record's own remaining entries.
 */
#include "actor/attributes/CalcActorAtribute.h"

#include "actor/Actor.h"
#include "actor/attributes/ISvrActorData.h"
#include "actor/ConfigUtil.h"
#include "framework/module/ShareFrameParams.h"

namespace morvane {

// The mask keeps the shift within 32 bits. Career 3 gives 8, and careers 1 and 33 share a bit.
static uint32_t CareerBit(uint8_t career) { return 1u << (career & 31); }

// A null actor passes on a null sheet, which leaves careerBit at 0, and with that no star element
// applies.
AttrOwner::AttrOwner(const Actor* actor) : AttrOwner(actor ? actor->GetActorParameter() : nullptr) {}
AttrOwner::AttrOwner(const ActorParameter* sheet) : careerBit(sheet ? CareerBit(sheet->GetCareerID()) : 0) {}
AttrOwner::AttrOwner(const ISvrActorData* record) : careerBit(record ? CareerBit(record->GetCareerID()) : 0) {}

// ---- Sources

// Calls visit(kind, value type, value) for each entry of a valid source of one of the two known classes.
template<class Visit> static void EachEntry(const IAttrParam* source, Visit visit) {
    // Null and invalid sources give no entries, and neither does a source of another class, so
    // callers need no checks of their own.
    if (!source || !source->IsValid()) return;

    if (auto* single = dynamic_cast<const SingleAttrParam*>(source)) {
        visit(single->attrTypes, EValueType(single->valueTypes), single->GetValue(single->attrTypes));
    } else if (auto* list = dynamic_cast<const ExternAttrParam*>(source)) {
        // The two type lists are parallel: valueTypes must be at least as long as attrTypes.
        for (int i = 0; i < std::ssize(list->attrTypes); ++i)
            visit(list->attrTypes[i], EValueType(list->valueTypes[i]), list->GetIndexValue(i));
    }
}

// Other value types add to neither sum.
static void AddByValueType(EValueType valueType, FFloat amount, FFloat& value, FFloat& rate) {
    if (valueType == EValueType::Value) value += amount;
    if (valueType == EValueType::Rate) rate += amount;
}

// A star's element is a mask of careers: 6 has bits 1 and 2 set, so it applies to careers 1 and 2.
static bool AppliesTo(const StarElementParam& star, uint32_t careerBit) {
    return (static_cast<uint32_t>(star.element) & careerBit) != 0;
}

void CalcActorAtribute::GetExternAttr(
    EAttrType type, FFloat& baseValue, FFloat& valueRate, const IAttrParam* externData) {
    EachEntry(externData, [&](uint32_t kind, EValueType valueType, FFloat amount) {
        if (kind == IndexOf(type)) AddByValueType(valueType, amount, baseValue, valueRate);
    });
}

void CalcActorAtribute::GetSkillExternAttr(
    EAttrType type, FFloat& baseValue, FFloat& valueRate, ExternAttrList skills) {
    for (const ExternAttrParam& source : skills) GetExternAttr(type, baseValue, valueRate, &source);
}

void CalcActorAtribute::GetExternAttrs(EAttrType type, FFloat& baseValue, FFloat& valueRate, ExternAttrList attrs) {
    baseValue = valueRate = 0;
    GetSkillExternAttr(type, baseValue, valueRate, attrs);
}

FFloat CalcActorAtribute::GetExternAttr(EAttrType type, const IAttrParam* attrParam) {
    // An optional, not a test for 0, marks the first match, because EachEntry cannot stop early.
    // With matching entries 0 and 5 the result is 0; testing for 0 would let the 5 through.
    std::optional<FFloat> first;
    EachEntry(attrParam, [&](uint32_t kind, EValueType, FFloat amount) {
        if (kind == IndexOf(type) && !first) first = amount;
    });
    return first.value_or(0);
}

FFloat CalcActorAtribute::GetExternAttrs(EAttrType type, ExternAttrList attrParams) {
    FFloat sum;
    for (const ExternAttrParam& source : attrParams) sum += GetExternAttr(type, &source);
    return sum;
}

FFloat CalcActorAtribute::GetStartEleAttr(
    EAttrType type, std::span<const StarElementParam> StarElements, uint32_t elementFlag) {
    FFloat sum;
    for (const StarElementParam& star : StarElements)
        if (AppliesTo(star, elementFlag)) sum += GetExternAttr(type, &star.attrParam);
    return sum;
}

// For one source with matching entries 10 and 5 and another with 3, this gives 18, where
// GetExternAttrs gives 13.
FFloat CalcActorAtribute::GetEquipAttr(EAttrType type, ExternAttrList vEquips, AttrOwner) {
    FFloat sum;
    for (const ExternAttrParam& equip : vEquips)
        EachEntry(&equip, [&](uint32_t kind, EValueType, FFloat amount) {
            if (kind == IndexOf(type)) sum += amount;
        });
    return sum;
}

// ---- Base attributes

namespace {

// The parts of one attribute before they are combined: the record's own base, and the amounts and
// rates of the system sources.
struct AttrTerms {
    FFloat base, value, rate;

    AttrTerms(EAttrType type, FFloat base, const CalcExternAttrParam& externParam) : base(base) {
        for (const IAttrParam* source : externParam.SystemAttrs)
            CalcActorAtribute::GetExternAttr(type, value, rate, source);
    }

    FFloat Sum() const { return base + value; }

    // `hasBase` is the condition of IFBaseHasRateAddElseRateAdd.
    FFloat Combine(EAttrType type, bool hasBase) const {
        // The operation is looked up by the buff kind, hence the conversion. With base 100, value
        // 20 and rate 0.1: RateAdd gives 120.1, IFBaseHasRateAddElseRateAdd 132 with a base and
        // 120.1 without, FinalValueMutiRate 132, ExternValueMutiRate 122, and the default 130, as
        // there the rate counts on the base alone.
        switch (ConfigUtil::AttrOperation.GetOperation(ToBuffAttr(type))) {
        case EAttrOperation::RateAdd: return Sum() + rate;
        case EAttrOperation::IFBaseHasRateAddElseRateAdd: return hasBase ? Sum() * (1 + rate) : Sum() + rate;
        case EAttrOperation::FinalValueMutiRate: return Sum() + Sum() * rate;
        case EAttrOperation::ExternValueMutiRate: return Sum() + value * rate;
        default: return Sum() + base * rate;
        }
    }
};

// The type of the record selects the overload of CalcAttribute that is called for each attribute.
// The result points into shareParam, so it must be used or copied before the next calculation
// there.
template<class Record>
const BaseAttrs* CalcAllAttributes(ShareFrameParams& shareParam, const IContextData* pData, const Record& record,
    const CalcExternAttrParam& externParam, AttrOwner owner) {
    // pData serves only as a condition here; without it the scratch array keeps its old contents.
    if (!pData) return nullptr;

    for (size_t i = 0; i < AttrCount; ++i)
        shareParam.arrAttrs[i] = CalcActorAtribute::CalcAttribute(EAttrType(i), record, externParam, owner);
    return &shareParam.arrAttrs;
}

}

FFloat CalcActorAtribute::CalcAttribute(
    EAttrType type, const BaseAttrParam& baseAttrParam, const CalcExternAttrParam& externParam, AttrOwner) {
    AttrTerms terms(type, baseAttrParam.Get(type), externParam);
    // The base condition looks at base plus value, so an amount from a source can satisfy it even
    // if the record has 0. The sign does not matter: -5 counts as a base, 0.005 does not.
    return terms.Combine(type, FMath::Abs(terms.Sum()) > 0.01f);
}

FFloat CalcActorAtribute::CalcAttribute(EAttrType type, const BaseAttrArrayParam& baseAttrParam,
    const CalcExternAttrParam& externParam, AttrOwner pPointer) {
    AttrTerms terms(type, baseAttrParam.GetAttr(type), externParam);
    // Stars must be added before Combine, since they take part in both the sum and the base
    // condition, which in this form is tested on the sum as a whole number.
    terms.value += GetStartEleAttr(type, externParam.StartEles, pPointer.careerBit);
    return terms.Combine(type, terms.Sum().ToLong() != 0);
}

const BaseAttrs* CalcActorAtribute::CalcAttribute(ShareFrameParams& shareParam, const IContextData* pData,
    const BaseAttrParam& baseAttrParam, const CalcExternAttrParam& externParam, AttrOwner pPointer) {
    return CalcAllAttributes(shareParam, pData, baseAttrParam, externParam, pPointer);
}

const BaseAttrs* CalcActorAtribute::CalcAttribute(ShareFrameParams& shareParam, const IContextData* pData,
    const BaseAttrArrayParam& baseAttrParam, const CalcExternAttrParam& externParam, AttrOwner pPointer) {
    return CalcAllAttributes(shareParam, pData, baseAttrParam, externParam, pPointer);
}

// ---- Extern slots

static void AddToSlot(ExternAttrs& slots, uint32_t kind, EValueType valueType, FFloat amount) {
    // Kinds come from the sources' data, so one beyond the last slot is ignored instead of writing
    // outside the array.
    if (kind < slots.size()) AddByValueType(valueType, amount, slots[kind].value, slots[kind].rate);
}

void CalcActorAtribute::CalcExternAttr(ExternAttrs& externAttr, const IAttrParam* extern_attr) {
    EachEntry(extern_attr,
        [&](uint32_t kind, EValueType valueType, FFloat amount) { AddToSlot(externAttr, kind, valueType, amount); });
}

void CalcActorAtribute::CalcExternAttr(ActorParameter* pPointer, const CalcExternAttrParam& externParam) {
    if (!pPointer) return;
    // The loops below only add, so without this reset a second call would count each source twice.
    pPointer->ResetExternAttr();
    RoleAttr& attr = pPointer->GetAttr();

    for (const IAttrParam* source : externParam.SystemAttrs) CalcExternAttr(attr.arExternAttr, source);

    // The career is read from the sheet itself, so it must be set before the slots are filled.
    for (const StarElementParam& star : externParam.StartEles)
        if (AppliesTo(star, CareerBit(pPointer->GetCareerID()))) CalcExternAttr(attr.arExternAttr, &star.attrParam);

    // The base kinds of this record have already gone into the base attributes.
    const BaseAttrArrayParam& own = externParam.arrayAttrs;
    // The record's own entries come last: if it is not valid the refill ends here, with the
    // sources and stars already in place.
    if (!own.IsValid()) return;
    for (int i = 0; i < std::ssize(own.baseAttrTypes); ++i)
        if (own.baseAttrTypes[i] > AttrCount)
            AddToSlot(attr.arExternAttr, own.baseAttrTypes[i], EValueType(own.baseValueTypes[i]), own.GetIndexAttr(i));
}

}
