/*
 * Changes the preferred size alone by writing back the axis's whole set of sizes through
 * SetLayoutSizes.
 */
#include "engine/ui/layout/LayoutElement.h"

namespace engine {

REGISTER(LayoutElement)

void LayoutElement::SetPreferredSize(Axis axis, float size) {
    LayoutSizes sizes = GetLayoutSizes(axis);
    sizes.preferred = size;
    SetLayoutSizes(axis, sizes);
}

}
