/*
 * Computes layouts in two walks over the object tree for each axis. CalculateInputs collects size
 * requests from the leaves up, then SetRects assigns rectangles from the root down. The horizontal
 * axis is finished before the vertical one starts, because heights may depend on widths. Groups
 * that place children by their actual sizes get a second turn when those children resize
 * themselves.
 */
#include "engine/ui/layout/Layout.h"

#include "engine/base/ForEachCopy.h"

#include <climits>

namespace engine {

// Whether a component is active is checked when its turn comes, so one that an earlier visit
// disabled is skipped.
template<class I, class Visit> static void EachActive(const SceneObject& object, Visit visit) {
    ForEachCopy(object.Components(), [&](Component* component) {
        if (!component->IsActiveAndEnabled()) return;
        if (I* found = As<I>(component)) visit(*found);
    });
}

LayoutSizes LayoutSizesOf(const UIRect& rect, Axis axis) {
    LayoutSizes result;
    // Each of the three sizes has its own winning priority, so one element can decide the minimum
    // and another the preferred size.
    int priorities[3] = {INT_MIN, INT_MIN, INT_MIN};
    EachActive<ILayoutElement>(rect.Owner(), [&](const ILayoutElement& element) {
        const LayoutSizes sizes = element.GetLayoutSizes(axis);
        const int priority = element.LayoutPriority();
        int* decided = priorities;
        for (float LayoutSizes::*size : {&LayoutSizes::min, &LayoutSizes::preferred, &LayoutSizes::flexible}) {
            // If an image prefers 100 at priority 0 and another element prefers 60 at priority 1,
            // the result is 60. A negative size leaves the earlier choice and its priority
            // untouched.
            if (sizes.*size >= 0 && priority >= *decided) {
                result.*size = priority > *decided ? sizes.*size : std::max(result.*size, sizes.*size);
                *decided = priority;
            }
            ++decided;
        }
    });

    result.min = std::max(result.min, 0.0f);
    // A minimum of 80 with a preferred size of 50 yields 80 for both.
    result.preferred = std::max(result.preferred, result.min);
    result.flexible = std::max(result.flexible, 0.0f);
    return result;
}

template<class I> static bool HasActive(const SceneObject& object) {
    for (Component* component : object.Components())
        if (component->IsActiveAndEnabled() && As<I>(component)) return true;
    return false;
}

bool HasLayoutController(const SceneObject& object) { return HasActive<ILayoutController>(object); }

void MarkLayoutForRebuild(UIRect& rect) {
    UIRect* top = &rect;
    // Each group's request can affect the group around it, so the climb goes on until a parent has
    // no active group.
    for (auto* above = As<UIRect>(top->Parent()); above && HasActive<ILayoutGroup>(above->Owner());
         above = As<UIRect>(top->Parent()))
        top = above;
    // With neither a group above nor a controller on the object itself, there is nothing to lay
    // out.
    if (top != &rect || HasLayoutController(rect.Owner())) CanvasPass::QueueLayout(*top);
}

static void CalculateInputs(SceneObject& object, Axis axis) {
    if (!object.IsActiveInHierarchy()) return;
    // Children go first because a group measures itself from their requests.
    ForEachCopy(object.Children(), [axis](SceneObject* child) { CalculateInputs(*child, axis); });
    EachActive<ILayoutElement>(object, [axis](ILayoutElement& element) { element.CalculateLayoutInput(axis); });
}

// Self-controllers run first, so that a group on the same object arranges its children in the final rectangle.
static void SetOwnRects(SceneObject& object, Axis axis) {
    auto set = [axis](ILayoutController& controller) {
        axis == Axis::Horizontal ? controller.SetLayoutHorizontal() : controller.SetLayoutVertical();
    };
    EachActive<ILayoutSelfController>(object, set);
    EachActive<ILayoutGroup>(object, set);
}

// Returns whether a group requests another size now, because its children have fitted themselves.
static bool SetRects(SceneObject& object, Axis axis) {
    if (!object.IsActiveInHierarchy()) return false;

    bool readsSizes = false, haveSizesChanged = false, haveGroupsChanged = false;
    EachActive<ILayoutGroup>(object, [&](const ILayoutGroup& group) { readsSizes |= group.ReadsSizes(axis); });
    SetOwnRects(object, axis);
    ForEachCopy(object.Children(), [&](SceneObject* child) {
        const auto* rect = As<UIRect>(&child->GetTransform());
        // Read after this object has placed its children, so a later difference comes from the
        // child's own subtree, such as a fitter on it.
        const float before = rect ? Along(rect->Size(), axis) : 0;
        // The call comes first in the expression and must run for every child, whatever the flag
        // already holds.
        haveGroupsChanged |= SetRects(*child, axis);
        haveSizesChanged |= rect && Along(rect->Size(), axis) != before;
    });
    // This object needs no second turn, but a change deeper down must still reach the caller.
    if (!readsSizes || !haveSizesChanged) return haveGroupsChanged;

    // Measures and arranges again with the children's new sizes. Descendants are not visited again
    // here; the caller's repeated walk does that.
    EachActive<ILayoutElement>(object, [axis](ILayoutElement& element) { element.CalculateLayoutInput(axis); });
    SetOwnRects(object, axis);
    return true;
}

void ForceRebuildLayoutImmediate(UIRect& rect) {
    for (Axis axis : BothAxes) {
        CalculateInputs(rect.Owner(), axis);
        if (!SetRects(rect.Owner(), axis)) continue;

        CalculateInputs(rect.Owner(), axis); // the groups above went by its old request
        // The result is ignored, which limits each axis to two rounds even if sizes keep changing.
        SetRects(rect.Owner(), axis);
    }
}

}
