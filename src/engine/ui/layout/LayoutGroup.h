#pragma once

#include "engine/ui/layout/LayoutComponent.h"
#include "engine/ui/text/TextGenerator.h"

namespace engine {

// Base of components that arrange their object's children. Inactive children and those that ignore layout are skipped.
class LayoutGroup : public LayoutComponent, public ILayoutElement, public ILayoutGroup {
    TYPE(LayoutGroup, LayoutComponent)
public:
    const Vector4& Padding() const { return padding; } // left, bottom, right, top
    void SetPadding(const Vector4& margins) { Change(padding, margins); }
    TextAnchor ChildAlignment() const { return childAlignment; } // applies when there is spare room
    void SetChildAlignment(TextAnchor anchor) { Change(childAlignment, anchor); }

    void CalculateLayoutInput(Axis axis) override;
    LayoutSizes GetLayoutSizes(Axis axis) const override { return axis == Axis::Horizontal ? width : height; }
    void SetLayoutHorizontal() override { Arrange(Axis::Horizontal); }
    void SetLayoutVertical() override { Arrange(Axis::Vertical); }
    void OnRectChanged() override;

protected:
    virtual LayoutSizes Measure(Axis axis) = 0; // the sizes that the children need, excluding the padding
    virtual void Arrange(Axis axis) = 0;

    const std::vector<Ref<UIRect>>& Children() const { return children; }
    float RoomAlong(Axis axis) const; // the size inside the padding
    // Returns 0 for left or top, 0.5 for centred, 1 for right or bottom.
    float AlignmentAlong(Axis axis) const;
    // `offset` is measured from the left or top edge of the area inside the padding.
    void Place(UIRect& child, Axis axis, float offset, float size) const;

private:
    float PaddingAlong(Axis axis) const;

    Vector4 padding;
    TextAnchor childAlignment = TextAnchor::UpperLeft;
    std::vector<Ref<UIRect>> children;
    LayoutSizes width, height;

    FIELDS(padding, childAlignment)
};

}
