#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace engine {

// Arranges its children in a row or column. Each gets its preferred size, less if room is short, and more if it is
// flexible.
class LinearGroup : public LayoutGroup {
    TYPE(LinearGroup, LayoutGroup)
public:
    float Spacing() const { return spacing; }
    void SetSpacing(float distance) { Change(spacing, distance); }
    // Whether the group sets its children's sizes on this axis, or leaves them unchanged.
    bool ControlsSize(Axis axis) const { return axis == Axis::Horizontal ? controlWidth : controlHeight; }
    void SetControlSize(Axis axis, bool controls) {
        Change(axis == Axis::Horizontal ? controlWidth : controlHeight, controls);
    }
    bool ReadsSizes(Axis axis) const override { return !ControlsSize(axis); }
    // Whether spare room is shared out even to children that are not flexible.
    bool Expands(Axis axis) const { return axis == Axis::Horizontal ? expandWidth : expandHeight; }
    void SetExpand(Axis axis, bool expands) { Change(axis == Axis::Horizontal ? expandWidth : expandHeight, expands); }

protected:
    explicit LinearGroup(Axis line) : line(line) {}
    LayoutSizes Measure(Axis axis) override;
    void Arrange(Axis axis) override;

private:
    LayoutSizes SizesOf(const UIRect& child, Axis axis) const;
    void Put(UIRect& child, Axis axis, float offset, float size) const;

    const Axis line;
    float spacing = 0;
    bool controlWidth = true, controlHeight = true, expandWidth = false, expandHeight = false;

    FIELDS(spacing, controlWidth, controlHeight, expandWidth, expandHeight)
};

class HorizontalGroup : public LinearGroup {
    TYPE(HorizontalGroup, LinearGroup)
    HorizontalGroup() : LinearGroup(Axis::Horizontal) {}
};

class VerticalGroup : public LinearGroup {
    TYPE(VerticalGroup, LinearGroup)
    VerticalGroup() : LinearGroup(Axis::Vertical) {}
};

}
