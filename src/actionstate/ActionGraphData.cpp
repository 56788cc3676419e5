/*
 * Prepares loaded graph data for use, by sorting the states of each stance and completing their
 * events and animation hashes, and answers which kinds of state a given kind may cancel.
 */
#include "actionstate/ActionGraphData.h"

#include "core/SortUtility.h"

namespace morvane {

void ActionStateStanceDesc::SortPriority() { SortUtility::QuickSortUp(stance_action_state_core, 0); }

const std::vector<GSA_StateData>* IActionGraphData::GetCancleActionTree(EActionStateType eType, uint32_t nTag) const {
    // The first rule with this origin decides and later duplicates are ignored; a rule without a
    // list gives null too.
    for (auto& rule : GetCancleActions())
        if (rule.origin.eType == eType && rule.origin.tag == nTag) return rule.states ? &*rule.states : nullptr;
    return nullptr;
}

void IActionGraphData::Init() {
    if (std::exchange(isInitialized, true)) return;

    for (auto& stance : stance_desc) {
        stance.SortPriority();
        for (auto& state : stance.stance_action_state_core) {
            state.action_event_core.Init();
            for (AnimationSeq& sequence : state.animations) // texts may leave the hash out
                if (sequence.hashState == 0) sequence.hashState = static_cast<int32_t>(HashName(sequence.animation));
        }
    }
}

}
