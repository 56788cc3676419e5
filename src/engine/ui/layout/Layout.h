#pragma once

#include "engine/ui/core/UIRect.h"

namespace engine {

// What content wants of its rectangle along one axis. Negative: no opinion.
struct LayoutSizes {
    float min = -1, preferred = -1;
    float flexible = -1; // its share of what is left over
    bool operator==(const LayoutSizes&) const = default;
    FIELDS(min, preferred, flexible)
};

// A component that knows how large its rectangle should be: a text, an image, a group of others.
class ILayoutElement {
public:
    // Makes ready what `GetLayoutSizes` answers. Called for those below first; the vertical axis once widths are set.
    virtual void CalculateLayoutInput(Axis) {}
    virtual LayoutSizes GetLayoutSizes(Axis axis) const = 0;
    // For each of the sizes, the element of the highest priority that has an opinion decides; among equals the larger.
    virtual int LayoutPriority() const { return 0; }

protected:
    ~ILayoutElement() = default;
};

// A component that sets rectangles: a group those of its children, a self-controller its own. It implements one of the
// two.
class ILayoutController {
public:
    virtual void SetLayoutHorizontal() = 0;
    virtual void SetLayoutVertical() = 0;

protected:
    ~ILayoutController() = default;
};
class ILayoutGroup : public ILayoutController {};
class ILayoutSelfController : public ILayoutController {};

// A component that can take its object out of the group above it.
class ILayoutIgnorer {
public:
    virtual bool IgnoresLayout() const = 0;

protected:
    ~ILayoutIgnorer() = default;
};

// What the content of a rectangle wants, all its elements heard: none of the three is negative, and the preferred size
// is at least the minimum.
LayoutSizes LayoutSizesOf(const UIRect& rect, Axis axis);

// Lays out anew in the next canvas pass, from the topmost of the groups in which the rectangle lies.
void MarkLayoutForRebuild(UIRect& rect);
// Within the call: first widths, then heights, which may depend on them.
void ForceRebuildLayoutImmediate(UIRect& rect);

}
