#pragma once

#include "core/EActionStateType.h"
#include "core/FFloat.h"
#include "engine/base/OrderedMap.h"

#include <array>
#include <memory>
#include <string>

namespace morvane {

class ActionNewPool;
class ActionState;

// The states and speeds that an actor has while it keeps one stance, such as armed or unarmed.
class ActionStateStance {
public:
    using States = std::vector<ActionState*>;
    using StatesByName = OrderedMap<std::string, ActionState*>;
    using StatesByID = OrderedMap<uint32_t, ActionState*>;

    // A stance has many states of these types, told apart by their tags, and one of each other type.
    static constexpr std::array ListTypes = {EActionStateType::AttackAir, EActionStateType::AttackGround,
        EActionStateType::LogicGroup, EActionStateType::HurtGroup};

    ActionStateStance();
    ~ActionStateStance();

    std::string _strName;
    std::string _strInheritStance; // the parent, which supplies missing states and speeds of 0 or less
    std::string _strActionTemplate;
    FFloat _fRunSpeed, _fFastRunSpeed, _fTurnSpeed, _fJumpHorizenSpeed, _fJumpVerticalSpeed;

    StatesByID _mActionStateId;
    StatesByName _mActionState;
    std::array<ActionState*, 255> _vSingleTypeAction = {}; // by type
    std::array<States, ListTypes.size()> _vMultiTypeAction;

    // Takes ownership of a state from the pool and files it under its name and id, unless they are taken.
    void AddState(ActionState* pState);
    void FileByType(ActionState* pState);
    const States* FindList(EActionStateType eType) const; // null unless it is a list type

    void Recyle(ActionNewPool& newPool);

private:
    std::vector<std::unique_ptr<ActionState>> m_vStates; // also those that an editor has removed from the maps
};

}
