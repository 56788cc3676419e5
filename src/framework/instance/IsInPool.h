#pragma once

#include "framework/instance/AInstanceAble.h"

namespace morvane {

// Returns whether the component is part of a recycled instance. Going into the pool disables it, so its OnDisable can
// forget the last user: OnReuse may come only after the next one has changed it, if it is then below a hidden object.
inline bool IsInPool(const Component& component) {
    const auto* able = component.Owner().GetInParents<AInstanceAble>();
    return able && able->IsRecyled();
}

}
