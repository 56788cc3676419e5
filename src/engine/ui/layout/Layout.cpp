#include "engine/ui/layout/Layout.h"

#include <climits>

namespace engine {

template<class I, class Visit> static void EachActive(const SceneObject& object, Visit visit) {
    auto& components = object.Components();
    for (size_t i = 0; i < components.size(); ++i) // by index: what is visited may add more
        if (components[i]->IsActiveAndEnabled())
            if (I* found = As<I>(components[i])) visit(*found);
}

LayoutSizes LayoutSizesOf(const UIRect& rect, Axis axis) {
    LayoutSizes result;
    int priorities[3] = {INT_MIN, INT_MIN, INT_MIN};
    EachActive<ILayoutElement>(rect.Owner(), [&](const ILayoutElement& element) {
        const LayoutSizes sizes = element.GetLayoutSizes(axis);
        const int priority = element.LayoutPriority();
        int* decided = priorities;
        for (float LayoutSizes::*size : {&LayoutSizes::min, &LayoutSizes::preferred, &LayoutSizes::flexible}) {
            if (sizes.*size >= 0 && priority >= *decided) {
                result.*size = priority > *decided ? sizes.*size : std::max(result.*size, sizes.*size);
                *decided = priority;
            }
            ++decided;
        }
    });
    result.min = std::max(result.min, 0.0f);
    result.preferred = std::max(result.preferred, result.min);
    result.flexible = std::max(result.flexible, 0.0f);
    return result;
}

static bool HasActiveGroup(const SceneObject& object) {
    bool hasGroup = false;
    EachActive<ILayoutGroup>(object, [&](const ILayoutGroup&) { hasGroup = true; });
    return hasGroup;
}

void MarkLayoutForRebuild(UIRect& rect) {
    UIRect* top = &rect;
    for (auto* above = As<UIRect>(top->Parent()); above && HasActiveGroup(above->Owner());
         above = As<UIRect>(top->Parent()))
        top = above;
    bool hasController = top != &rect;
    if (!hasController) EachActive<ILayoutController>(rect.Owner(), [&](ILayoutController&) { hasController = true; });
    if (hasController) CanvasPass::QueueLayout(*top);
}

static void CalculateInputs(SceneObject& object, Axis axis) {
    if (!object.IsActiveInHierarchy()) return;
    for (SceneObject* child : object.Children()) CalculateInputs(*child, axis);
    EachActive<ILayoutElement>(object, [axis](ILayoutElement& element) { element.CalculateLayoutInput(axis); });
}

// What sizes itself goes first, so that a group on the same object places its children in the final rectangle.
static void SetRects(SceneObject& object, Axis axis) {
    if (!object.IsActiveInHierarchy()) return;
    auto set = [axis](ILayoutController& controller) {
        axis == Axis::Horizontal ? controller.SetLayoutHorizontal() : controller.SetLayoutVertical();
    };
    EachActive<ILayoutSelfController>(object, set);
    EachActive<ILayoutGroup>(object, set);
    for (size_t i = 0; i < object.Children().size(); ++i) SetRects(*object.Children()[i], axis);
}

void ForceRebuildLayoutImmediate(UIRect& rect) {
    for (Axis axis : BothAxes) {
        CalculateInputs(rect.Owner(), axis);
        SetRects(rect.Owner(), axis);
    }
}

}
