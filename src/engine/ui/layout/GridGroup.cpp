/*
 * Places children in equal cells, numbered along the start axis and then line by line. Measure
 * requests room for the cells and Arrange positions them, both taking their counts from
 * CellsAlong. In flexible mode that count depends on the current rectangle, so the width must be
 * set before the height is measured.
 */
#include "engine/ui/layout/GridGroup.h"

namespace engine {

REGISTER(GridGroup)

static int DivideUp(int count, int by) { return count / by + (count % by > 0); }

int GridGroup::CellsAlong(Axis axis) const {
    const int count = static_cast<int>(Children().size());
    const auto own = axis == Axis::Horizontal ? GridConstraint::FixedColumnCount : GridConstraint::FixedRowCount;
    if (constraint == own) return ConstraintCount();
    // The other axis is the fixed one, so this one takes as many lines as the children need: 7
    // children in 3 columns give 3 rows.
    if (constraint != GridConstraint::Flexible) return DivideUp(count, ConstraintCount());

    const float gap = Along(spacing, axis), step = Along(cellSize, axis) + gap;
    constexpr float Tolerance = 0.001f; // lets n cells of 1/n of the room fit despite rounding
    // n cells have only n - 1 gaps, so one gap is added to the room: with cells of 100, gaps of 10
    // and room for 320, 330 / 110 gives 3. A step of zero or less puts all children in one line.
    return step > 0 ? std::max(ToInteger<int>((RoomAlong(axis) + gap + Tolerance) / step), 1) : std::max(count, 1);
}

LayoutSizes GridGroup::Measure(Axis axis) {
    const int count = static_cast<int>(Children().size());
    auto lengthOf = [&](int cells) {
        const float gap = Along(spacing, axis);
        // Drops the gap after the last cell. The lower limit of 0 covers a count of zero.
        return std::max(static_cast<float>(cells) * (Along(cellSize, axis) + gap) - gap, 0.0f);
    };

    if (constraint != GridConstraint::Flexible) return {lengthOf(CellsAlong(axis)), lengthOf(CellsAlong(axis)), -1};
    if (axis == Axis::Vertical) {
        const float height = lengthOf(DivideUp(count, CellsAlong(Axis::Horizontal)));
        return {height, height, -1};
    }
    // The width is not known yet, so the group accepts one column but prefers a roughly square
    // grid: 10 children ask for 4 columns.
    return {lengthOf(1), lengthOf(ToInteger<int>(std::ceil(std::sqrt(static_cast<float>(count))))), -1};
}

void GridGroup::Arrange(Axis axis) {
    // With no children, a count derived from the other axis is 0, and the lower limit avoids
    // dividing by it.
    const int count = static_cast<int>(Children().size()), perLine = std::max(CellsAlong(startAxis), 1);
    const int inLine = std::min(perLine, count), lines = DivideUp(count, perLine);
    // Odd corners are on the right, and the last two are at the bottom.
    const bool isFromRight = static_cast<int>(startCorner) % 2, isFromBottom = static_cast<int>(startCorner) / 2;
    auto place = [&](UIRect& child, int i, Axis along) {
        const bool isAlongLine = along == startAxis;
        const int cells = isAlongLine ? inLine : lines;
        int cell = isAlongLine ? i % perLine : i / perLine;
        if (along == Axis::Horizontal ? isFromRight : isFromBottom) cell = cells - 1 - cell;
        const float size = Along(cellSize, along), step = size + Along(spacing, along);
        // Negative if the cells overflow, in which case the alignment decides which side they
        // stick out on.
        const float spare = RoomAlong(along) - (static_cast<float>(cells) * step - Along(spacing, along));
        Place(child, along, spare * AlignmentAlong(along) + static_cast<float>(cell) * step, size);
    };

    for (int i = 0; i < count; ++i) {
        UIRect* child = Children()[static_cast<size_t>(i)].Get();
        if (!child) continue;
        place(*child, i, Axis::Horizontal); // also in the vertical pass: the columns may depend on the height
        if (axis == Axis::Vertical) place(*child, i, Axis::Vertical);
    }
}

}
