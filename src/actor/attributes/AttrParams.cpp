/*
 * Reads, validates and clears the attribute records that feed the calculation of an actor's
 * attributes. Lists are parallel, so a position means the same entry in each, and the indexed
 * getters return 0 if the lists do not match or the position is outside them. Rates leave the
 * getters as fractions, amounts unchanged.
 */
#include "actor/attributes/AttrParams.h"

#include "core/CommonUtility.h"

#include <algorithm>
#include <bit>

namespace morvane {

const ExternAttrParam ExternAttrParam::DEF;
const CalcExternAttrParam CalcExternAttrParam::DEF;
const AttrAdjustCoefficientFormula AttrAdjustCoefficientFormula::DEF;

float BaseAttrParam::Get(EAttrType type) const {
    if (IndexOf(type) >= AttrCount) return 0;
    // Relies on the record being 37 floats in the order of EAttrType plus elementFlag as the extra
    // slot. Swapping two fields would still compile but return wrong values.
    return std::bit_cast<std::array<float, AttrCount + 1>>(*this)[IndexOf(type)];
}

// ---- BaseAttrArrayParam

bool BaseAttrArrayParam::IsValid() const {
    // growValues is not compared, because missing growth counts as 0.
    size_t count = baseAttrTypes.size();
    return count > 0 && baseValueTypes.size() == count && baseValues.size() == count;
}

FFloat BaseAttrArrayParam::GetIndexAttr(int index) const {
    if (!IsValid() || index < 0 || index >= std::ssize(baseValues)) return 0;

    float grow = index < std::ssize(growValues) ? growValues[index] * growAbilityRate : 0;
    float value = baseValues[index] + grow;
    // A rate of 1000 with a growth of 50 counted twice is 1100, which gives 0.11.
    return EValueType(baseValueTypes[index]) == EValueType::Rate ? value * CommonUtility::WAN_RATE : value;
}

FFloat BaseAttrArrayParam::GetAttr(EAttrType type) const {
    auto found = std::ranges::find(baseAttrTypes, static_cast<uint32_t>(type));
    // A kind that is not found yields the list's size as index, which GetIndexAttr answers with 0.
    return GetIndexAttr(static_cast<int>(found - baseAttrTypes.begin()));
}

void BaseAttrArrayParam::Clear() {
    *this = {};
    // All bits set, unlike a newly built record, which starts with 0.
    elementFlag = 0xFFFFFFFF;
}

// ---- Extra attributes

// Every value type but Value is read as ten-thousandths.
static FFloat ExtraValue(int32_t number, uint32_t valueType, float rateExtern) {
    // A rate of 500 with a rateExtern of 0.5 becomes 750 and is returned as 0.075.
    float value = static_cast<float>(number) * (rateExtern + 1);
    return EValueType(valueType) == EValueType::Value ? value : value * CommonUtility::WAN_RATE;
}

FFloat SingleAttrParam::GetValue(uint32_t type) const {
    return type == attrTypes ? ExtraValue(values, valueTypes, rateExtern) : 0;
}

void SingleAttrParam::Clear() {
    attrTypes = Unset;
    valueTypes = 0;
    values = 0;
    rateExtern = 0;
}

ExternAttrParam::ExternAttrParam(UserData userData, std::vector<uint32_t> attrTypes, std::vector<uint32_t> valueTypes,
    std::vector<int32_t> values, float rateExtern)
    : attrTypes(std::move(attrTypes)), valueTypes(std::move(valueTypes)), values(std::move(values)),
      rateExtern(rateExtern), userData(std::move(userData)) {}

bool ExternAttrParam::IsValid() const {
    size_t count = attrTypes.size();
    return count > 0 && valueTypes.size() == count && values.size() == count;
}

FFloat ExternAttrParam::GetIndexValue(int index) const {
    if (!IsValid() || index < 0 || index >= std::ssize(values)) return 0;
    return ExtraValue(values[index], valueTypes[index], rateExtern);
}

// Rebuilds the record around its own userData, so only the lists and the rate are lost.
void ExternAttrParam::Clear() { *this = ExternAttrParam(userData, {}, {}, {}, 0); }

void CalcExternAttrParam::Clear() {
    StartEles.clear();
    SystemAttrs.clear();
    arrayAttrs.Clear();
}

// ---- AttrAdjustCoefficientFormula

bool AttrAdjustCoefficientFormula::CanAdjust(EAttrType type) const {
    return std::ranges::find(assignAttrTypes, static_cast<uint32_t>(type)) != assignAttrTypes.end();
}

uint32_t AttrAdjustCoefficientFormula::GetCarrerAdjust(int career) const {
    // An entry of 0 counts as missing, so a table cannot scale a career down to nothing.
    bool hasEntry = career >= 0 && career < std::ssize(m_arrCarrerAdjust) && m_arrCarrerAdjust[career] != 0;
    return hasEntry ? m_arrCarrerAdjust[career] : CommonUtility::WAN_VALUE;
}

void AttrAdjustCoefficientFormula::Clear() {
    finalAttrRate = appendAttrValue = finalPower = 0;
    // Unset alone already makes IsValid false.
    attackGroup = Unset;
}

}
