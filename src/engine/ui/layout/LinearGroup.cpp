/*
 * Arranges children one after another along the line axis and aligns or stretches them across it.
 * Measure adds up the requests along the line and takes the largest across it. Arrange reads the
 * child sizes again through SizesOf and compares them with the stored total to decide how far each
 * child grows, so measuring must come first.
 */
#include "engine/ui/layout/LinearGroup.h"

namespace engine {

REGISTER(LinearGroup)
REGISTER(HorizontalGroup)
REGISTER(VerticalGroup)

LayoutSizes LinearGroup::SizesOf(const UIRect& child, Axis axis) const {
    const float present = Along(child.Size(), axis);
    // A child whose size the group does not control requests exactly the size it has.
    LayoutSizes sizes = ControlsSize(axis) ? LayoutSizesOf(child, axis) : LayoutSizes{present, present, 0};
    // Guarantees a share of the spare room, without reducing a larger one.
    if (Expands(axis)) sizes.flexible = std::max(sizes.flexible, 1.0f);
    return sizes;
}

LayoutSizes LinearGroup::Measure(Axis axis) {
    LayoutSizes total{0, 0, 0};
    for (auto& child : Children()) {
        const LayoutSizes own = SizesOf(*child, axis);
        for (float LayoutSizes::*size : {&LayoutSizes::min, &LayoutSizes::preferred, &LayoutSizes::flexible})
            total.*size = axis == line ? total.*size + own.*size : std::max(total.*size, own.*size);
    }

    // The check for an empty list also matters because its unsigned size minus 1 would wrap
    // around. Three children with a spacing of 10 add 20.
    if (axis == line && !Children().empty()) {
        const float gaps = spacing * static_cast<float>(Children().size() - 1);
        total.min += gaps;
        total.preferred += gaps;
    }
    return total;
}

// Places a child in a cell of the given size. A child that keeps its own size is aligned within the cell.
void LinearGroup::Put(UIRect& child, Axis axis, float offset, float size) const {
    const float own = ControlsSize(axis) ? size : Along(child.Size(), axis);
    Place(child, axis, offset + (size - own) * AlignmentAlong(axis), own);
}

void LinearGroup::Arrange(Axis axis) {
    const float alignment = AlignmentAlong(axis);
    if (axis != line) {
        const float room = RoomAlong(axis);
        for (auto& child : Children()) {
            if (!child) continue;
            const LayoutSizes own = SizesOf(*child, axis);
            // In a room of 200, a child with minimum 50 and preferred size 120 gets 120, or 200 if
            // it is flexible. The minimum holds even if it exceeds the room.
            const float size = std::max(own.min, own.flexible > 0 ? room : std::min(room, own.preferred));
            Put(*child, axis, (room - size) * alignment, size);
        }
        return;
    }

    const LayoutSizes total = GetLayoutSizes(axis);
    // The total includes the padding, so it is compared with the full size of the rectangle and
    // not with the room inside.
    const float size = Along(GetRect().Size(), axis), surplus = std::max(size - total.preferred, 0.0f);
    // A surplus of 60 and a flexible total of 2 give 30 for each unit of flexibility.
    const float share = total.flexible > 0 ? surplus / total.flexible : 0;
    // Growth runs from 0 at the minimum total to 1 at the preferred one. With totals of 100 and
    // 200 and a size of 150 it is 0.5, so a child between 40 and 80 gets 60.
    const float growth = total.preferred > total.min ? Clamp01((size - total.min) / (total.preferred - total.min)) : 0;

    // Flexible children use up the surplus, so alignment matters only when there are none.
    float offset = total.flexible > 0 ? 0 : surplus * alignment;
    for (auto& child : Children()) {
        if (!child) continue;
        const LayoutSizes own = SizesOf(*child, axis);
        const float cell = Lerp(own.min, own.preferred, growth) + own.flexible * share;
        Put(*child, axis, offset, cell);
        // Advances by the cell and not by the child's own size, so a child that keeps its size
        // does not shift the ones after it.
        offset += cell + spacing;
    }
}

}
