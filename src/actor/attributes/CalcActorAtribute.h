#pragma once

#include "actor/attributes/AttrParams.h"
#include "actor/attributes/RoleAttr.h"

#include <span>

namespace morvane {

class Actor;
class ActorParameter;
class ShareFrameParams;
struct IContextData;
struct ISvrActorData;

// The actor that attributes are computed for: the actor itself, its sheet, its server record, or null. Only its career
// matters.
struct AttrOwner {
    uint32_t careerBit = 0;

    AttrOwner(std::nullptr_t = nullptr) {}
    AttrOwner(const Actor* actor);
    AttrOwner(const ActorParameter* sheet);
    AttrOwner(const ISvrActorData* record);
};

// Computes an actor's attributes from the game's tables. A framework's UpdateActorAttr typically does:
//
//     sheet.ResetBaseAttr(CalcActorAtribute::CalcAttribute(shareParams(), &row, row.attributes, extras, actor));
//     CalcActorAtribute::CalcExternAttr(&sheet, extras);
struct CalcActorAtribute {
    using ExternAttrList = std::span<const ExternAttrParam>;

    // ---- Base attributes

    // All of them, in the framework's scratch array, which the next call overwrites. Null without `pData`.
    static const BaseAttrs* CalcAttribute(ShareFrameParams& shareParam, const IContextData* pData,
        const BaseAttrParam& baseAttrParam, const CalcExternAttrParam& externParam, AttrOwner pPointer);
    static const BaseAttrs* CalcAttribute(ShareFrameParams& shareParam, const IContextData* pData,
        const BaseAttrArrayParam& baseAttrParam, const CalcExternAttrParam& externParam, AttrOwner pPointer);

    // One of them. Only the second form counts star elements.
    static FFloat CalcAttribute(
        EAttrType type, const BaseAttrParam& baseAttrParam, const CalcExternAttrParam& externParam, AttrOwner pPointer);
    static FFloat CalcAttribute(EAttrType type, const BaseAttrArrayParam& baseAttrParam,
        const CalcExternAttrParam& externParam, AttrOwner pPointer);

    // ---- What sources give for one attribute, as a sum of amounts and a sum of rates

    static void GetExternAttr(EAttrType type, FFloat& baseValue, FFloat& valueRate, const IAttrParam* externData);
    static void GetSkillExternAttr(EAttrType type, FFloat& baseValue, FFloat& valueRate, ExternAttrList skills);
    // Unlike the two above, this one starts both sums at 0.
    static void GetExternAttrs(EAttrType type, FFloat& baseValue, FFloat& valueRate, ExternAttrList attrs);

    // ---- The same as one sum, whatever the value types

    // These count the first matching entry of each source.
    static FFloat GetExternAttr(EAttrType type, const IAttrParam* attrParam);
    static FFloat GetExternAttrs(EAttrType type, ExternAttrList attrParams);
    static FFloat GetStartEleAttr(EAttrType type, std::span<const StarElementParam> StarElements, uint32_t elementFlag);
    // This counts every matching entry.
    static FFloat GetEquipAttr(EAttrType type, ExternAttrList vEquips, AttrOwner pPointer);

    // ---- Extern slots

    static void CalcExternAttr(ActorParameter* pPointer, const CalcExternAttrParam& externParam); // refills all
    static void CalcExternAttr(ExternAttrs& externAttr, const IAttrParam* extern_attr);           // adds one source
};

}
