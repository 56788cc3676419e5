/*
 * Puts offset copies of a graphic's triangles in front of the originals in the mesh, so that they
 * are drawn first and end up behind.
 */
#include "engine/ui/graphics/Shadow.h"

namespace engine {

REGISTER(Shadow)
REGISTER(Outline)

void Shadow::SetEffectColor(const Color& color) {
    if (effectColor == color) return;
    effectColor = color;
    MarkDirty();
}

void Shadow::SetEffectDistance(const Vector2& distance) {
    if (effectDistance == distance) return;
    effectDistance = distance;
    MarkDirty();
}

void Shadow::AddBehind(MeshBuilder& mesh, std::initializer_list<Vector2> offsets) const {
    std::vector<UIVertex> original, copy;
    mesh.GetTriangleStream(original);
    // This also drops the one-colour mark, so a later colour change rebuilds the mesh instead of
    // recolouring the shadow.
    mesh.Clear();
    for (const Vector2& offset : offsets) {
        copy = original;
        for (UIVertex& vertex : copy) {
            Color32 color = ShownColor();
            // Alphas of 128 and 128 give 128 * 128 / 255 = 64.
            if (useGraphicAlpha) color.a = static_cast<uint8_t>(color.a * vertex.color.a / 255);
            vertex.color = color;
            vertex.position += Vector3{offset.x, offset.y, 0};
        }
        mesh.AddTriangleStream(copy);
    }
    mesh.AddTriangleStream(original);
}

void Outline::ModifyMesh(MeshBuilder& mesh) {
    const Vector2 d = EffectDistance();
    // A distance of (1, -1) gives the offsets (1, -1), (1, 1), (-1, -1) and (-1, 1).
    AddBehind(mesh, {d, {d.x, -d.y}, {-d.x, d.y}, -d});
}

}
