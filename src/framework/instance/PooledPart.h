#pragma once

#include "framework/instance/AInstanceAble.h"

// For the OnPooled of components. What the prefab's own parts have set must stay, because they set it only once.

namespace morvane {

// Returns whether the component belongs to a pooled instance of which `item` is no part.
inline bool IsOutside(const Component& component, const Tracked& item) {
    AInstanceAble* instance = AInstanceAble::PooledInstanceOf(component.Owner());
    return instance && !instance->IsPart(item);
}

// Clears the component's callback if it comes from outside the instance.
template<class... Args> void DropOutside(const Component& component, Callback<Args...>& callback) {
    if (callback && IsOutside(component, *callback.Owner())) callback = nullptr;
}

}
