/*
 * Builds the nine quads of a bordered sprite so that the outer strips take up the change in size.
 * GetAdjustedBorders first fits the borders to the rectangle; OnPopulateMesh then shares out the
 * stretch and pairs four places per axis with four texture coordinates.
 */
#include "ui/widgets/image/InvSlicedImage.h"

namespace morvane {

REGISTER(InvSlicedImage)

void InvSlicedImage::AddQuad(MeshBuilder& mesh, const Vector2& posMin, const Vector2& posMax, const Color32& color,
    const Vector2& uvMin, const Vector2& uvMax) {
    mesh.AddQuad(Rect::FromCorners(posMin, posMax), color, Rect::FromCorners(uvMin, uvMax));
}

Vector4 InvSlicedImage::GetAdjustedBorders(Vector4 border, const Rect& adjustedRect) const {
    const auto adjust = [](float& low, float& high, float original, float adjusted) {
        // Borders follow the change from original to adjusted size, then shrink together if they
        // still do not fit: 60 and 40 in an unchanged width of 50 become 30 and 20.
        float factor = original != 0 ? adjusted / original : 1;
        if (const float sum = (low + high) * factor; sum != 0 && sum > adjusted) factor *= adjusted / sum;
        low *= factor;
        high *= factor;
    };

    adjust(border.x, border.z, GetRect().Size().x, adjustedRect.width);
    adjust(border.y, border.w, GetRect().Size().y, adjustedRect.height);
    return border;
}

void InvSlicedImage::OnPopulateMesh(MeshBuilder& mesh) {
    const Sprite* shown = ShownSprite();
    if (!shown || GetImageType() != ImageType::Sliced || !shown->HasBorder()) return UIImage::OnPopulateMesh(mesh);

    const Sprite& active = activeSprite() ? *activeSprite() : *shown;
    const Rect area = PixelAdjustedRect(), outer = active.OuterUV(), inner = active.InnerUV();
    const Vector4 padding = active.padding / PixelsPerUnit();
    const Vector4 border = GetAdjustedBorders(active.border / PixelsPerUnit(), area);
    const Vector2 paddingLow{padding.x, padding.y}, paddingHigh{padding.z, padding.w};

    // A sprite 100 wide with borders of 20, shown 160 wide without padding at one pixel per unit,
    // gives 40 + 160 - 100 = 100. Shared equally, the places are 0, 50, 110 and 160, so the centre
    // keeps its width of 60.
    const Vector2 stretch = Vector2{border.x + border.z, border.y + border.w} + area.Size() - paddingLow - paddingHigh -
        active.rect.Size() / PixelsPerUnit();
    const Vector2 stretchLow = Scale(stretch, Vector2{horizontalCenter, verticalCenter});
    const Vector2 places[] = {area.Min() + paddingLow, area.Min() + stretchLow, area.Max() - (stretch - stretchLow),
        area.Max() - paddingHigh};
    const Vector2 uvs[] = {outer.Min(), inner.Min(), inner.Max(), outer.Max()};

    mesh.Clear();
    for (int x = 0; x < 3; ++x)
        for (int y = 0; y < 3; ++y)
            AddQuad(mesh, {places[x].x, places[y].y}, {places[x + 1].x, places[y + 1].y}, ShownColor(),
                {uvs[x].x, uvs[y].y}, {uvs[x + 1].x, uvs[y + 1].y});
    mesh.MarkOneColored();
}

}
