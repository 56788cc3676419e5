#pragma once

#include "actor/attributes/AttrTypes.h"
#include "core/CommonUtility.h"

namespace morvane {

using BaseAttrs = std::array<FFloat, AttrCount>;     // by EAttrType
using BuffAttrs = std::array<FFloat, BuffAttrCount>; // by EBuffAttrType

// What equipment and other lasting sources add to one attribute. It counts like a buff.
struct ExternAttr {
    FFloat value, rate;
    std::array<FVector2, static_cast<size_t>(EElementType::Count)> element; // by EElementType, for the damage rules

    void Clear() { *this = {}; }
};
using ExternAttrs = std::array<ExternAttr, BuffAttrCount>; // by EBuffAttrType

// The attributes that an actor has without buffs.
struct RoleAttr {
    BaseAttrs arAttr;
    ExternAttrs arExternAttr;
    uint32_t equipElementFlags = 0;

    void Reset() {
        equipElementFlags = 0;
        arAttr.fill(0);
        ResetExtern();
    }
    void ResetExtern() { arExternAttr.fill({}); }
};

}
