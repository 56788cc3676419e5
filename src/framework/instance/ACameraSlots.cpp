/*
 * Looks up camera slots by index, answering a bad index with a default slot.
 */
#include "framework/instance/ACameraSlots.h"

namespace morvane {

REGISTER(ACameraSlots)

ACameraSlots::Slot ACameraSlots::GetSlot(int index) const {
    return index >= 0 && static_cast<size_t>(index) < slots.size() ? slots[static_cast<size_t>(index)] : Slot();
}

}
