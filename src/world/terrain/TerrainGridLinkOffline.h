#pragma once

#include "core/EActionStateType.h"
#include "world/terrain/TerrainGridSpace.h"

namespace morvane {

// A way from one grid map to another: a strip of ground between two lines, or a single line. Points are places on the
// grid of the world.
struct TerrainGridLinkOffline {
    Vector3Int lineStart, lineEnd;
    Vector3 lineStartTan, lineEndTan;
    int lineWidth = 0; // in cells, to the right of the way from start to end
    // Who comes from the end leaves his map with the one and enters the other map with the other action; who comes from
    // the start, the other way round.
    EActionStateType startAction = EActionStateType::Idle, endAction = EActionStateType::Idle;
    int speed = 0; // in hundredths of that on the ground
    FIELDS(lineStart, lineEnd, lineStartTan, lineEndTan, lineWidth, startAction, endAction, speed)

    Vector3 expandDir; // to the right; set when the link is added

    static const TerrainGridLinkOffline DEF;
    bool IsValid() const { return lineStart != lineEnd; }

    // The points across its width: 0 is the line itself.
    Vector3 GetLineStartFromWidth(int offset) const { return AcrossWidth(lineStart, offset); }
    Vector3 GetLineEndFromWidth(int offset) const { return AcrossWidth(lineEnd, offset); }
    Vector3Int GetLineGridStartFromWidth(int offset) const;
    Vector3Int GetLineGridEndFromWidth(int offset) const;

    // The same strip, walked from its end to its start.
    TerrainGridLinkOffline Reversed() const;

private:
    Vector3 AcrossWidth(const Vector3Int& point, int offset) const;
};

}
