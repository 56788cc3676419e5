#pragma once

#include "actionevent/LockEvents.h"

namespace morvane {

// One way of choosing among the candidates of a lock-on search.
struct LockParam {
    ELockHitCondition condition = ELockHitCondition::None;
    Vector3Int param{};     // x: the id or number that the condition or the lock type asks for
    int16_t lockRode = 255; // a lane, or one of the lane selectors of LockSearcher
    FIELDS(condition, param, lockRode)

    bool operator==(const LockParam&) const = default;
};

}
