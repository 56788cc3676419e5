/*
 * Holds a separate fit mode for each axis and applies it when the layout pass reaches that axis.
 */
#pragma once

#include "engine/ui/layout/LayoutComponent.h"

namespace engine {

// Unconstrained leaves the axis as it is, and the other two pick which of the combined sizes to
// use.
enum class FitMode : int { Unconstrained, MinSize, PreferredSize };

// Resizes its rectangle to the minimum or preferred size of its content.
class ContentSizeFitter : public LayoutComponent, public ILayoutSelfController {
    TYPE(ContentSizeFitter, LayoutComponent)
public:
    FitMode GetFitMode(Axis axis) const { return axis == Axis::Horizontal ? horizontalFit : verticalFit; }
    void SetFitMode(Axis axis, FitMode mode) { Change(axis == Axis::Horizontal ? horizontalFit : verticalFit, mode); }

    void SetLayoutHorizontal() override { Fit(Axis::Horizontal); }
    // Runs after the widths are set, so the height can suit the fitted width.
    void SetLayoutVertical() override { Fit(Axis::Vertical); }
    void OnRectChanged() override;

private:
    void Fit(Axis axis);

    FitMode horizontalFit = FitMode::Unconstrained, verticalFit = FitMode::Unconstrained;

    FIELDS(horizontalFit, verticalFit)
};

}
