/*
 * Builds one quad per pair of points, and the setters mark the vertices dirty so that the mesh is
 * rebuilt. Points 0 and 1 make the first line, 2 and 3 the second; an odd last point draws
 * nothing.
 */
#include "ui/widgets/image/ImageLine.h"

#include "core/Logger.h"
#include "engine/base/FindAt.h"
#include "engine/render/Sprite.h"

namespace morvane {

REGISTER(ImageLine)

void ImageLine::width(float value) {
    _width = value;
    SetVerticesDirty();
}

void ImageLine::SetPositions(std::vector<Vector3> points) {
    positions = std::move(points);
    SetVerticesDirty();
}

bool ImageLine::CheckIndex(int index) const {
    if (FindAt(positions, index)) return true;

    Logger::Error("the line " + Name() + " has no point " + std::to_string(index));
    return false;
}

void ImageLine::SetPosition(int index, const Vector3& point) {
    if (!CheckIndex(index)) return;

    positions[index] = point;
    SetVerticesDirty();
}

Vector3 ImageLine::GetPosition(int index) const { return CheckIndex(index) ? positions[index] : Vector3::Zero; }

void ImageLine::OnPopulateMesh(MeshBuilder& mesh) {
    const Vector2 center = PixelAdjustedRect().Center();
    const float tile = GetSprite() ? GetSprite()->rect.width : 0;

    mesh.Clear();
    for (size_t i = 1; i < positions.size(); i += 2) {
        const Vector2 from = center + Vector2{positions[i - 1].x, positions[i - 1].y};
        const Vector2 to = center + Vector2{positions[i].x, positions[i].y};
        const float length = Length(to - from);
        // Without length there is no direction, and the next step would divide by zero.
        if (length == 0) continue;

        // Perpendicular to the line and half its width long: from (0, 0) to (10, 0) with width 4
        // it is (0, 2).
        const Vector2 side = Vector2{from.y - to.y, to.x - from.x} * (_width / 2 / length);
        const float u = tile > 0 ? length / tile : 1;
        mesh.AddQuad({from - side, from + side, to + side, to - side}, ShownColor(), {{0, 0}, {0, 1}, {u, 1}, {u, 0}});
    }
    mesh.MarkOneColored();
}

}
