/*
 * Keeps one record per pair of UI type and dot type, with its condition, its click state and the
 * objects that display it. Registering, binding and clicking all end in UpdateRedDot, which
 * switches the bound objects on or off.
 */
#include "ui/RedDots.h"

#include "engine/scene/SceneObject.h"

namespace morvane {

REGISTER(RedDots)

void RedDots::Register(int ui, int dotType, std::function<bool()> condition, bool isIgnoreClick) {
    Dot& dot = dots[{ui, dotType}];
    dot.condition = std::move(condition);
    dot.ignoresClicks = isIgnoreClick;
    UpdateRedDot(ui, dotType);
}

void RedDots::BindRedDotGameObject(int uiType, int dotType, SceneObject* reddot) {
    for (auto& [key, dot] : dots) dot.objects.Remove(reddot); // a list's cell shows one item's dot after the other's
    dots[{uiType, dotType}].objects.Add(reddot);
    UpdateRedDot(uiType, dotType);
}

void RedDots::UnBindRedDotGameObject(int ui, int dotType, SceneObject* reddot) {
    dots[{ui, dotType}].objects.Remove(reddot);
}

void RedDots::UpdateRedDot(int ui, int dotType) {
    // Creates a missing record, so objects can be bound before Register; without a condition they
    // stay hidden.
    Dot& dot = dots[{ui, dotType}];
    const bool holds = dot.condition && dot.condition();
    if (!holds) dot.wasClicked = false;

    dot.objects.Call(&SceneObject::SetActive, holds && !dot.wasClicked);
}

void RedDots::OnRedDotClickedCB(int ui, int dotType) {
    Dot& dot = dots[{ui, dotType}];
    // A dot that ignores clicks stays lit until its condition fails.
    dot.wasClicked = !dot.ignoresClicks;
    UpdateRedDot(ui, dotType);
}

}
