#pragma once

#include "actor/attributes/ActorParameter.h"

#include <optional>

namespace morvane {

// How one side of the hit being resolved reads attributes: with extra buff attributes, multipliers and a buff power.
// Most hits have only the last, so clearing is cheap unless one of the others was set.
class HitSide {
public:
    void Clear();

    FFloat GetAttr(const ActorParameter& sheet, EAttrType type) const {
        return Scale(type, sheet.GetAttr(type, Extras(), m_fBuffPower));
    }
    FFloat GetBaseAttr(const ActorParameter& sheet, EAttrType type) const {
        return Scale(type, sheet.GetBaseAttr(type));
    }
    ActorParameter::InputValues Extras() const { return m_bChanged ? m_Extras : ActorParameter::InputValues(); }

    void SetBuffPower(FFloat power) { m_fBuffPower = power.ToFloat(); } // every client rounds it through a float
    void AddExtras(std::span<const FVector2> extras);
    // `bAmount` adds instead of replacing. A kind that is out of range is ignored.
    void SetExtra(EBuffAttrType type, FFloat FVector2::*part, FFloat value, bool bAmount);
    void SetMultiplier(EAttrType type, FFloat value, bool bAmount);

private:
    FFloat Scale(EAttrType type, FFloat value) const {
        const size_t index = IndexOf(type);
        return m_bChanged && index < AttrCount && m_Multipliers[index] ? value * *m_Multipliers[index] : value;
    }

    FFloat m_fBuffPower;
    bool m_bChanged = false;
    std::array<FVector2, BuffAttrCount> m_Extras; // x: a value, y: a rate
    std::array<std::optional<FFloat>, AttrCount> m_Multipliers;
};

}
