/*
 * Files an actor's states by name, id and type through raw pointers, while m_vStates alone owns
 * them until Recyle hands them back to the pool.
 */
#include "actionstate/ActionStateStance.h"

#include "actionstate/ActionNewPool.h"
#include "actionstate/ActionState.h"

namespace morvane {

// Both are defined here because destroying the owned states needs the full ActionState type, which
// the header only declares.
ActionStateStance::ActionStateStance() = default;
ActionStateStance::~ActionStateStance() = default;

void ActionStateStance::AddState(ActionState* pState) {
    m_vStates.emplace_back(pState);
    _mActionState.Add(pState->GetCore()->name, pState);
    _mActionStateId.Add(pState->GetCore()->id, pState);
}

void ActionStateStance::FileByType(ActionState* pState) {
    const EActionStateType type = pState->GetActionStateType();
    if (type == EActionStateType::None) return;

    // The array has 255 slots, so type values must stay below 255. For a list type the slot stays
    // null; for others the first state wins.
    ActionState*& single = _vSingleTypeAction[static_cast<size_t>(type)];
    if (auto listed = std::ranges::find(ListTypes, type); listed != ListTypes.end())
        _vMultiTypeAction[listed - ListTypes.begin()].push_back(pState);
    else if (!single) single = pState;
}

const ActionStateStance::States* ActionStateStance::FindList(EActionStateType eType) const {
    auto listed = std::ranges::find(ListTypes, eType);
    return listed == ListTypes.end() ? nullptr : &_vMultiTypeAction[listed - ListTypes.begin()];
}

void ActionStateStance::Recyle(ActionNewPool& newPool) {
    _strName.clear();
    _strInheritStance.clear();
    _strActionTemplate.clear();
    _fRunSpeed = _fFastRunSpeed = _fTurnSpeed = _fJumpHorizenSpeed = _fJumpVerticalSpeed = 0;

    _mActionStateId.Clear();
    _mActionState.Clear();
    _vSingleTypeAction = {};
    for (States& list : _vMultiTypeAction) list.clear();

    // release() gives up ownership, so clearing m_vStates does not delete states the pool now has.
    for (auto& state : m_vStates) newPool.FreeActionState(state.release());
    m_vStates.clear();
}

}
