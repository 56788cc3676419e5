#pragma once

#include "core/Engine.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/core/UIRect.h"

// Helpers shared by CricleList, SectorList and Rotary3DList. A ring orders its items from the first child on, so give
// it an object without other visible children.

namespace morvane {

inline constexpr float RingSelectDelay = 0.2f; // seconds from Init to the first selection
inline constexpr int MaxRingItems = 1000;      // keeps a damaged count from cloning without end

// Activates or deactivates items. Call it when the ring can tell their indices, which their listeners look up on
// waking.
void ShowRingItems(const std::vector<Ref<UIRect>>& items, bool isShown);
void DestroyRingItem(const Ref<UIRect>& item);

// Moves the x and y scale toward the target and sets z to 0. Returns whether it has reached the target. Neither
// function counts the feedback of a pressed item.
bool HasRingScale(const UIRect& item, const Vector3& target);
bool EaseRingScale(UIRect& item, const Vector3& target, float fraction);

// Puts the item at this place among its siblings. Call it for the places 0, 1, 2 and so on, hindmost first.
void StackRingItem(const Ref<UIRect>& item, int place);

}
