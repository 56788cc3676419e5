#pragma once

#include "engine/math/Vector.h"
#include "framework/data/CurrentAsset.h"

namespace morvane {

inline constexpr size_t SlotFormationTypes = 9;

// The places of summons around their master, by the type of summon.
class SummonSlotFormation : public CurrentAsset<SummonSlotFormation> {
    TYPE(SummonSlotFormation, DataAsset)
public:
    struct Formation {
        Vector3 slot;
        FIELDS(slot)
    };

    struct TypeData {
        static const TypeData DEF;

        Vector3 offset;
        std::vector<Formation> format;
        FIELDS(offset, format)

        bool IsValid() const { return !format.empty(); }
    };

    std::vector<TypeData> Slots = std::vector<TypeData>(SlotFormationTypes);
    FIELDS(Slots)

    static const TypeData& GetFormation(int type); // DEF if there is none
};

// The places that skills occupy, one skill at a time. Places count from 1. Which are taken is kept in the current
// asset, and so across battles, until ClearTakingState.
class TakeSlotSkillFormation : public CurrentAsset<TakeSlotSkillFormation> {
    TYPE(TakeSlotSkillFormation, DataAsset)
public:
    struct Formation {
        Vector3 slot;
        bool bTaking = false;
        FIELDS(slot, bTaking)
    };

    struct TypeData {
        Vector3 offset;
        std::optional<std::vector<Formation>> format;
        FIELDS(offset, format)

        bool IsValid() const { return format.has_value(); }
    };

    std::vector<TypeData> Slots = std::vector<TypeData>(SlotFormationTypes);
    FIELDS(Slots)

    // A place beyond those of a known type is always granted, with an anchor of zero.
    [[nodiscard]] static bool TakeSlot(int type, uint8_t index, Vector3& anchorPos);
    static bool IsTaking(int type, uint8_t index); // also true if there is no such place
    static void UnTakeSlot(int type, uint8_t index);
    static void ClearTakingState();

private:
    static TypeData* FindType(int type);
    static Formation* FindSlot(int type, uint8_t index);
};

}
