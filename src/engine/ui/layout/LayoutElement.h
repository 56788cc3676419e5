#pragma once

#include "engine/ui/layout/LayoutComponent.h"

namespace engine {

// Overrides the sizes that the other layout elements on its object request.
class LayoutElement : public LayoutComponent, public ILayoutElement, public ILayoutIgnorer {
    TYPE(LayoutElement, LayoutComponent)
public:
    // A negative size defers to the other elements.
    LayoutSizes GetLayoutSizes(Axis axis) const override { return axis == Axis::Horizontal ? width : height; }
    void SetLayoutSizes(Axis axis, const LayoutSizes& sizes) {
        Change(axis == Axis::Horizontal ? width : height, sizes);
    }
    void SetPreferredSize(Axis axis, float size);

    int LayoutPriority() const override { return layoutPriority; }
    void SetLayoutPriority(int priority) { Change(layoutPriority, priority); }

    bool IgnoresLayout() const override { return ignoreLayout; } // the parent's group skips this object
    void SetIgnoreLayout(bool ignores) { Change(ignoreLayout, ignores); }

private:
    LayoutSizes width, height;
    int layoutPriority = 1;
    bool ignoreLayout = false;

    FIELDS(width, height, layoutPriority, ignoreLayout)
};

}
