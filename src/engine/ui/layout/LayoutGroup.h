#pragma once

#include "engine/ui/layout/LayoutComponent.h"
#include "engine/ui/text/TextGenerator.h"

namespace engine {

// Base of components that place the children of their object. Inactive children take no part, nor do those that ignore
// the layout.
class LayoutGroup : public LayoutComponent, public ILayoutElement, public ILayoutGroup {
    TYPE(LayoutGroup, LayoutComponent)
public:
    const Vector4& Padding() const { return padding; } // left, bottom, right, top
    void SetPadding(const Vector4& margins) { Change(padding, margins); }
    TextAnchor ChildAlignment() const { return childAlignment; } // where the children stand if there is room to spare
    void SetChildAlignment(TextAnchor anchor) { Change(childAlignment, anchor); }

    void CalculateLayoutInput(Axis axis) override;
    LayoutSizes GetLayoutSizes(Axis axis) const override { return axis == Axis::Horizontal ? width : height; }
    void SetLayoutHorizontal() override { Arrange(Axis::Horizontal); }
    void SetLayoutVertical() override { Arrange(Axis::Vertical); }
    void OnRectChanged() override;

protected:
    virtual LayoutSizes Measure(Axis axis) = 0; // what the children need, without the padding
    virtual void Arrange(Axis axis) = 0;

    const std::vector<Ref<UIRect>>& Children() const { return children; }
    float RoomAlong(Axis axis) const; // for the children
    // 0 at the left or top, 1 at the right or bottom.
    float AlignmentAlong(Axis axis) const;
    // Offsets count from the left or top end of that room.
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
