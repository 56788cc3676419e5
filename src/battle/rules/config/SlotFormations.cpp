/*
 * Finds the places of summons and lends out those of skills, from the current assets. TakeSlot
 * marks a place and gives its anchor, UnTakeSlot frees one place and ClearTakingState frees them
 * all.
 */
#include "battle/rules/config/SlotFormations.h"

#include "engine/base/FindAt.h"

#include <utility>

namespace morvane {

REGISTER(SummonSlotFormation)
REGISTER(TakeSlotSkillFormation)

const SummonSlotFormation::TypeData SummonSlotFormation::TypeData::DEF;

const SummonSlotFormation::TypeData& SummonSlotFormation::GetFormation(int type) {
    const TypeData* data = Instance() ? FindAt(Instance()->Slots, type) : nullptr;
    return data ? *data : TypeData::DEF;
}

TakeSlotSkillFormation::TypeData* TakeSlotSkillFormation::FindType(int type) {
    return Instance() ? FindAt(Instance()->Slots, type) : nullptr;
}

TakeSlotSkillFormation::Formation* TakeSlotSkillFormation::FindSlot(int type, uint8_t index) {
    TypeData* data = FindType(type);
    // Place 1 is element 0. The subtraction is done in int, so place 0 becomes -1 and not 255.
    return data && data->IsValid() ? FindAt(*data->format, index - 1) : nullptr;
}

bool TakeSlotSkillFormation::TakeSlot(int type, uint8_t index, Vector3& anchorPos) {
    anchorPos = {};
    const TypeData* data = FindType(type);
    if (index == 0 || !data) return false;

    Formation* place = FindSlot(type, index);
    // The type is known but has no such place, so there is nothing to mark and any number of
    // skills may share it.
    if (!place) return true;
    // Tests and marks in one step: the first caller gets the old false and goes on, the next gets
    // true and is refused with a zero anchor.
    if (std::exchange(place->bTaking, true)) return false;

    anchorPos = place->slot + data->offset;
    return true;
}

bool TakeSlotSkillFormation::IsTaking(int type, uint8_t index) {
    const Formation* place = FindSlot(type, index);
    return !place || place->bTaking;
}

void TakeSlotSkillFormation::UnTakeSlot(int type, uint8_t index) {
    if (Formation* place = FindSlot(type, index)) place->bTaking = false;
}

void TakeSlotSkillFormation::ClearTakingState() {
    if (!Instance()) return;

    for (TypeData& data : Instance()->Slots)
        if (data.IsValid())
            for (Formation& place : *data.format) place.bTaking = false;
}

}
