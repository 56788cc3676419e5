#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"
#include "engine/scene/Component.h"

// For the OnPooled of components. What the prefab's own parts have set must stay, because they set it only once.

namespace morvane {

// Returns whether the component belongs to a pooled instance of which `item` is no part.
bool IsOutside(const Component& component, const Tracked& item);

// Clears the component's callbacks that come from outside the instance, and removes such listeners from its events.
template<class... Args> void DropOutside(const Component& component, Callback<Args...>& callback) {
    if (callback && IsOutside(component, *callback.Owner())) callback = nullptr;
}
template<class... Args> void DropOutside(const Component& component, Event<Args...>& event) {
    event.RemoveIf([&](const Tracked& owner) { return IsOutside(component, owner); });
}
template<class First, class Second, class... More>
void DropOutside(const Component& component, First& first, Second& second, More&... more) {
    DropOutside(component, first);
    DropOutside(component, second, more...);
}

}
