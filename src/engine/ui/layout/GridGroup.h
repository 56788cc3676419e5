#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace engine {

enum class GridConstraint : int { Flexible, FixedColumnCount, FixedRowCount };

// Arranges its children in a grid of equally sized cells.
class GridGroup : public LayoutGroup {
    TYPE(GridGroup, LayoutGroup)
public:
    enum class Corner : int { UpperLeft, UpperRight, LowerLeft, LowerRight };

    const Vector2& CellSize() const { return cellSize; }
    void SetCellSize(const Vector2& size) { Change(cellSize, size); }
    const Vector2& Spacing() const { return spacing; }
    void SetSpacing(const Vector2& distance) { Change(spacing, distance); }
    Corner StartCorner() const { return startCorner; } // where the first child goes
    void SetStartCorner(Corner corner) { Change(startCorner, corner); }
    Axis StartAxis() const { return startAxis; } // Horizontal fills rows first, Vertical columns
    void SetStartAxis(Axis axis) { Change(startAxis, axis); }
    // Flexible fits as many cells along the start axis as there is room for.
    GridConstraint Constraint() const { return constraint; }
    void SetConstraint(GridConstraint kind) { Change(constraint, kind); }
    int ConstraintCount() const { return std::max(constraintCount, 1); }
    void SetConstraintCount(int count) { Change(constraintCount, std::max(count, 1)); }

protected:
    LayoutSizes Measure(Axis axis) override;
    void Arrange(Axis axis) override;

private:
    int CellsAlong(Axis axis) const; // the number of columns or rows, from the constraint or the room

    Vector2 cellSize{100, 100}, spacing;
    Corner startCorner = Corner::UpperLeft;
    Axis startAxis = Axis::Horizontal;
    GridConstraint constraint = GridConstraint::Flexible;
    int constraintCount = 2;

    FIELDS(cellSize, spacing, startCorner, startAxis, constraint, constraintCount)
};

}
