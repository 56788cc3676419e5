/*
 * Converts between line offsets and world positions on a link's strip, seen from above.
 * AcrossWidth turns an offset into a position, and CellsAcross does the reverse for Covers and
 * LineAt. For strips wider than one line, and for both of these tests, `expandDir` must be set
 * first.
 */
#include "world/terrain/TerrainGridLinkOffline.h"

namespace morvane {

// Differs from a default link in its speed of 0. Its ends are equal, so IsValid returns false.
const TerrainGridLinkOffline TerrainGridLinkOffline::DEF = [] {
    TerrainGridLinkOffline none;
    none.speed = 0;
    return none;
}();

Vector3 TerrainGridLinkOffline::AcrossWidth(const Vector3Int& point, int offset) const {
    Vector3 position = TerrainGridSpace::WorldGridToWorldPos(point);
    if (lineWidth <= 0) return position;
    return position + expandDir * TerrainGridSpace::GridPosYToWorldPosY(std::clamp(offset, 0, lineWidth));
}

Vector3Int TerrainGridLinkOffline::GetLineGridStartFromWidth(int offset) const {
    return TerrainGridSpace::WorldPosToWorldGrid3D(GetLineStartFromWidth(offset));
}
Vector3Int TerrainGridLinkOffline::GetLineGridEndFromWidth(int offset) const {
    return TerrainGridSpace::WorldPosToWorldGrid3D(GetLineEndFromWidth(offset));
}

static float CrossFlat(const Vector3& a, const Vector3& b) { return a.x * b.z - a.z * b.x; }

float TerrainGridLinkOffline::CellsAcross(const Vector3& worldPos) const {
    const Vector3 start = GetLineStartFromWidth(0), way = GetLineEndFromWidth(0) - start;
    // Crossing with `way` cancels the part along the line and leaves the part along `expandDir`.
    // For way (0, 0, 4), expandDir (1, 0, 0) and a point (2, 0, 1) from the start, -8 / -4 gives 2
    // world units, which are then divided by the cell size.
    return CrossFlat(way, worldPos - start) / CrossFlat(way, expandDir) / TerrainGridSpace::GridPosYToWorldPosY(1);
}

bool TerrainGridLinkOffline::Covers(const Vector3& worldPos) const {
    const Vector3 start = GetLineStartFromWidth(0), way = GetLineEndFromWidth(0) - start;

    // Not a number for a link that leads straight up.
    const float along = CrossFlat(worldPos - start, expandDir) / CrossFlat(way, expandDir),
                across = CellsAcross(worldPos);
    // Comparisons with not-a-number are false, so a vertical link covers nothing. Width 2 covers
    // -0.5 to 2.5 cells.
    return along >= 0 && along <= 1 && across >= -0.5f && across <= static_cast<float>(std::max(lineWidth, 0)) + 0.5f;
}

int TerrainGridLinkOffline::LineAt(const Vector3& worldPos) const {
    return static_cast<int>(std::lround(CellsAcross(worldPos)));
}

TerrainGridLinkOffline TerrainGridLinkOffline::Reversed() const {
    // `expandDir` stays as it is, so the strip keeps its place and its offsets.
    TerrainGridLinkOffline link = *this;
    std::swap(link.lineStart, link.lineEnd);
    std::swap(link.lineStartTan, link.lineEndTan);
    std::swap(link.startAction, link.endAction);
    return link;
}

}
