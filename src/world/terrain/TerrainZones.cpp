#include "world/terrain/TerrainZones.h"

#include "core/CommonUtility.h"

#include <algorithm>

namespace morvane {

bool TerrainZones::Zoom::IsContain(const FVector3& position) const {
    return std::ranges::any_of(polygons, [&](const Polygon& polygon) {
        return CommonUtility::ContainsConvexPolygonPoint(polygon.points, static_cast<Vector3>(position));
    });
}

const TerrainZones::Zoom* TerrainZones::Find(const FVector3& position) const {
    for (const Zoom& zoom : zooms)
        if (FFloat(zoom.start.z) <= position.z && position.z <= FFloat(zoom.end.z)) return &zoom;
    return nullptr;
}

static FVector3 CenterOf(const TerrainZones::Polygon& polygon, FFloat height) {
    FVector3 sum;
    for (const Vector3& corner : polygon.points) sum += corner;
    return {sum.x / polygon.points.size(), height, sum.z / polygon.points.size()};
}

// The fixed-point part of TestPolygonInsection. Products are kept in 128 bits, so large zones do not overflow.
static FFloat FindBorder(const TerrainZones::Polygon& polygon, const FVector3& point, FVector3& border) {
    using Wide = __int128;
    auto cross = [](const FVector3& a, const FVector3& b) {
        return Wide(a.x._val) * b.z._val - Wide(a.z._val) * b.x._val;
    };
    const auto& corners = polygon.points;
    if (corners.size() < 3) return FFloat::MaxValue;

    const FVector3 center = CenterOf(polygon, point.y), way = point - center;
    FFloat least = FFloat::MaxValue;
    for (size_t i = 0; i < corners.size(); ++i) {
        const FVector3 corner = corners[i], edge = FVector3(corners[(i + 1) % corners.size()]) - corner;
        const int sign = cross(way, edge) < 0 ? -1 : 1;
        const Wide whole = sign * cross(way, edge); // the denominator of the next two fractions
        const Wide alongWay = sign * cross(corner - center, edge), alongEdge = sign * cross(corner - center, way);
        if (whole == 0 || alongWay < 0 || alongEdge < 0 || alongEdge > whole) continue;

        const FVector3 crossing = center + FVector3::Each([&](auto axis) {
            return FFloat::Raw(static_cast<int64_t>((way.*axis)._val * alongWay / whole));
        });
        const FFloat squared = (crossing - point).sqrMagnitude();
        const bool isBeyondPoint = alongWay > whole && squared > 0; // a point on the border still counts
        if (isBeyondPoint || squared >= least) continue;

        border = crossing;
        least = squared;
    }
    return least;
}

// Half of a polygon's border counts as outside, so this moves a border point towards the centre until it is inside.
static FVector3 StepInside(const TerrainZones::Polygon& polygon, const FVector3& border) {
    constexpr FFloat FirstStep = FFloat::Raw(110); // a node ignores moves shorter than 0.01
    const FVector3 center = CenterOf(polygon, border.y);
    for (FFloat step = FirstStep;; step *= 2) {
        const FVector3 position = FMath::MoveTowards(border, center, step);
        if (position == center ||
            CommonUtility::ContainsConvexPolygonPoint(polygon.points, static_cast<Vector3>(position)))
            return position;
    }
}

void TerrainZones::Limit(FVector3& position) const {
    // Beyond the end of a zone, it first moves there.
    const Zoom* zoom = Find(position);
    if (!zoom && !zooms.empty()) {
        auto endOf = [z = position.z](const Zoom& near) { return FMath::Clamp(z, near.start.z, near.end.z); };
        zoom = &*std::ranges::min_element(
            zooms, {}, [&](const Zoom& near) { return FMath::Abs(endOf(near) - position.z); });
        position.z = endOf(*zoom);
    }
    if (!zoom || zoom->IsContain(position)) return;

    // Each polygon is tested from where the previous ones have moved the position.
    FFloat least = FFloat::MaxValue;
    const Polygon* nearest = nullptr;
    for (const Polygon& polygon : zoom->polygons) {
        FVector3 border;
        FFloat squared = FindBorder(polygon, position, border);
        if (squared == FFloat::MaxValue || squared > least) continue;

        position = border;
        least = squared;
        nearest = &polygon;
    }
    if (nearest) position = StepInside(*nearest, position);
}

FFloat TerrainZones::Polygon::TestPolygonInsection(
    const Vector3& point, bool bCheckContain, FVector3& vInsection) const {
    vInsection = point;
    if (bCheckContain && CommonUtility::ContainsConvexPolygonPoint(points, point)) return 0;
    return FindBorder(*this, point, vInsection);
}

}
