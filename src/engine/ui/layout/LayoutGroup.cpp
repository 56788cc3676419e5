/*
 * Gathers the children that take part in the layout, stores the group's padded size requests and
 * gives derived groups helpers for placement. Derived classes supply Measure and Arrange, which
 * work on the gathered list.
 */
#include "engine/ui/layout/LayoutGroup.h"

namespace engine {

REGISTER(LayoutGroup)

static bool IgnoresLayout(const SceneObject& object) {
    for (Component* component : object.Components())
        if (const auto* ignorer = As<ILayoutIgnorer>(component))
            if (component->IsActiveAndEnabled() && ignorer->IgnoresLayout()) return true;
    return false;
}

void LayoutGroup::CalculateLayoutInput(Axis axis) {
    // The list is built only in the horizontal pass and reused by the vertical pass and Arrange,
    // so the horizontal pass must come first.
    if (axis == Axis::Horizontal) {
        children.clear();
        for (SceneObject* child : Owner().Children())
            if (auto* rect = As<UIRect>(&child->GetTransform()))
                if (child->IsActiveInHierarchy() && !IgnoresLayout(*child)) children.push_back(rect);
    }

    LayoutSizes sizes = Measure(axis);
    // Flexible is a relative share, not a length, so it gets no padding.
    sizes.min += PaddingAlong(axis);
    sizes.preferred += PaddingAlong(axis);
    (axis == Axis::Horizontal ? width : height) = sizes;
}

float LayoutGroup::PaddingAlong(Axis axis) const {
    return axis == Axis::Horizontal ? padding.x + padding.z : padding.y + padding.w;
}

float LayoutGroup::RoomAlong(Axis axis) const { return Along(GetRect().Size(), axis) - PaddingAlong(axis); }

float LayoutGroup::AlignmentAlong(Axis axis) const {
    const int anchor = static_cast<int>(childAlignment);
    // Anchors are numbered row by row, three to a row: anchor 5 gives 5 % 3 = 2, so 1
    // horizontally, and 5 / 3 = 1, so 0.5 vertically.
    return static_cast<float>(axis == Axis::Horizontal ? anchor % 3 : anchor / 3) / 2;
}

void LayoutGroup::Place(UIRect& child, Axis axis, float offset, float size) const {
    const bool isHorizontal = axis == Axis::Horizontal;
    const RectEdge edge = isHorizontal ? RectEdge::Left : RectEdge::Top;
    child.SetInsetAndSizeFromParentEdge(edge, (isHorizontal ? padding.x : padding.w) + offset, size);
}

void LayoutGroup::OnRectChanged() {
    // Placing children or fitting during a layout must not queue another one.
    if (!CanvasPass::IsRebuildingLayout()) MarkLayoutForRebuild(GetRect());
}

}
