#pragma once

#include "core/EActionStateType.h"
#include "world/terrain/TerrainGridSpace.h"

namespace morvane {

// A connection between two grid maps: a line, or a strip of parallel lines. Its ends are world grid points.
struct TerrainGridLinkOffline {
    Vector3Int lineStart, lineEnd;
    Vector3 lineStartTan, lineEndTan;
    int lineWidth = 0; // in cells, to the right of the line from start to end
    // A mover that comes from the end leaves its map with `startAction` and enters the other with `endAction`. In the
    // opposite direction the two are swapped.
    EActionStateType startAction = EActionStateType::Idle, endAction = EActionStateType::Idle;
    int speed = 100; // percent of the normal speed
    FIELDS(lineStart, lineEnd, lineStartTan, lineEndTan, lineWidth, startAction, endAction, speed)

    Vector3 expandDir; // points to the right; set when the link is added

    static const TerrainGridLinkOffline DEF;
    bool IsValid() const { return lineStart != lineEnd; }

    // The ends of the line `offset` cells to the right; 0 is the link's own line.
    Vector3 GetLineStartFromWidth(int offset) const { return AcrossWidth(lineStart, offset); }
    Vector3 GetLineEndFromWidth(int offset) const { return AcrossWidth(lineEnd, offset); }
    Vector3Int GetLineGridStartFromWidth(int offset) const;
    Vector3Int GetLineGridEndFromWidth(int offset) const;

    // Returns whether a position lies on the strip, seen from above. Each line is as wide as a cell.
    bool Covers(const Vector3& worldPos) const;
    // Returns which of the strip's lines leads past a position that it covers, as an `offset`.
    int LineAt(const Vector3& worldPos) const;

    // Returns the same strip in the opposite direction.
    TerrainGridLinkOffline Reversed() const;

private:
    float CellsAcross(const Vector3& worldPos) const; // from the link's own line to the right
    Vector3 AcrossWidth(const Vector3Int& point, int offset) const;
};

}
