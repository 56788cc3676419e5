/*
 * Sizes the rectangle from the requests of the layout elements on the same object, one axis at a
 * time.
 */
#include "engine/ui/layout/ContentSizeFitter.h"

namespace engine {

REGISTER(ContentSizeFitter)

void ContentSizeFitter::Fit(Axis axis) {
    const FitMode mode = GetFitMode(axis);
    if (mode == FitMode::Unconstrained) return;
    const LayoutSizes sizes = LayoutSizesOf(GetRect(), axis);
    GetRect().SetSizeWithCurrentAnchors(axis, mode == FitMode::MinSize ? sizes.min : sizes.preferred);
}

void ContentSizeFitter::OnRectChanged() {
    // Without this check, the resizing done by Fit during a layout could queue yet another layout.
    if (!CanvasPass::IsRebuildingLayout()) MarkLayoutForRebuild(GetRect());
}

}
