#pragma once

#include "engine/ui/core/UIRect.h"

namespace engine {

// The sizes that content requests along one axis. A negative value means no preference.
struct LayoutSizes {
    float min = -1, preferred = -1;
    float flexible = -1; // its relative share of the spare room
    bool operator==(const LayoutSizes&) const = default;
    FIELDS(min, preferred, flexible)
};

// Implemented by components that request a size for their rectangle, such as texts, images and layout groups.
class ILayoutElement {
public:
    // Prepares GetLayoutSizes. Children are called before parents, and the vertical axis after the widths are set.
    virtual void CalculateLayoutInput(Axis) {}
    virtual LayoutSizes GetLayoutSizes(Axis axis) const = 0;
    // For each size, the element of highest priority that has a preference wins; ties go to the larger size.
    virtual int LayoutPriority() const { return 0; }

protected:
    ~ILayoutElement() = default;
};

// A component that sets rectangles. Implement ILayoutGroup to arrange the children, or ILayoutSelfController to size
// the component's own rectangle.
class ILayoutController {
public:
    virtual void SetLayoutHorizontal() = 0;
    virtual void SetLayoutVertical() = 0;

protected:
    ~ILayoutController() = default;
};
class ILayoutGroup : public ILayoutController {
public:
    // True if it places its children by the sizes that they have. It is then laid out again if they fit themselves.
    virtual bool ReadsSizes(Axis) const { return false; }
};
class ILayoutSelfController : public ILayoutController {};

// Implemented by components that can exclude their object from the parent's layout group.
class ILayoutIgnorer {
public:
    virtual bool IgnoresLayout() const = 0;

protected:
    ~ILayoutIgnorer() = default;
};

// Combines the requests of all layout elements on the object. No size is negative, and preferred is at least min.
LayoutSizes LayoutSizesOf(const UIRect& rect, Axis axis);

bool HasLayoutController(const SceneObject& object); // counts only active and enabled ones

// Queues a layout for the next canvas pass, starting at the outermost of the directly nested groups around `rect`.
void MarkLayoutForRebuild(UIRect& rect);
// Lays out the subtree now: widths first, then heights, which may depend on them.
void ForceRebuildLayoutImmediate(UIRect& rect);

}
