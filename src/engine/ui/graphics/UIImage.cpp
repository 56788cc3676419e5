/*
 * Turns a sprite into a mesh according to the image type. Sliced and tiled images are cut into
 * spans on each axis, and each crossing of a column and a row becomes a quad. Other images are one
 * quad, fitted to the aspect ratio and the sprite's padding, which a fill then shortens or
 * replaces with a triangle fan. Each of these paths uses a single colour and marks the mesh so,
 * which makes colour changes cheap.
 */
#include "engine/ui/graphics/UIImage.h"

#include "engine/render/Sprite.h"
#include "engine/ui/core/Canvas.h"

namespace engine {

REGISTER(UIImage)

void UIImage::Show(Ref<Sprite>& member, Sprite* newSprite) {
    if (member == newSprite) return;
    member = newSprite;
    SetAllDirty();
}

float UIImage::PixelsPerUnit() const {
    const Sprite* shown = ShownSprite();
    const Canvas* canvas = GetCanvas();
    // A sprite with 200 pixels per unit on a canvas with 100 gives 2, so 64 pixels of the sprite
    // cover 32 canvas units.
    return (shown ? shown->pixelsPerUnit : 100) / (canvas ? canvas->referencePixelsPerUnit : 100);
}

Texture* UIImage::MainTexture() const {
    const Sprite* shown = ShownSprite();
    return shown ? shown->texture.Get() : nullptr;
}

void UIImage::SetNativeSize() {
    const Sprite* shown = ShownSprite();
    if (!shown) return;
    // With both anchors at the same point, the size delta is the whole size.
    GetRect().SetAnchors(GetRect().AnchorMin(), GetRect().AnchorMin());
    GetRect().SetSizeDelta(shown->rect.Size() / PixelsPerUnit());
}

LayoutSizes UIImage::GetLayoutSizes(Axis axis) const {
    const Sprite* shown = ShownSprite();
    return {0, shown ? Along(shown->rect.Size(), axis) / PixelsPerUnit() : 0, -1};
}

namespace {
constexpr float MostTiles = 16000; // beyond this, tiles are enlarged

// An interval on one axis, with its texture coordinates.
struct Span {
    float from, to, uvFrom, uvTo;
    bool isCenter;
};

// One axis of a sliced or tiled image: border, centre, border. Lengths are in canvas units.
struct SlicedAxis {
    float start, size;
    float borderLow, borderHigh, paddingLow, paddingHigh;
    float outerLow, innerLow, innerHigh, outerHigh; // texture coordinates
    float tile;                                     // the length of one tile; 0 stretches the centre instead

    void FitBorders() {
        const float sum = borderLow + borderHigh;
        // Borders of 30 and 10 on a size of 20 shrink to 15 and 5, which leaves no centre. The
        // test for 0 avoids a division by zero.
        if (sum == 0 || sum <= size) return;
        borderLow *= size / sum;
        borderHigh *= size / sum;
    }

    void LimitTiles() {
        if (tile > 0) tile = std::max(tile, size / MostTiles);
    }

    int TileCount() const {
        // A size of 100 with borders of 10 and 10 and tiles of 30 gives 80 / 30 = 2.67, so 3
        // tiles. The small subtraction keeps a rounding error from adding a sliver of a tile.
        return tile > 0 ? ToInteger<int>(std::ceil((size - borderLow - borderHigh) / tile - 0.001f)) : 1;
    }

    std::vector<Span> Spans() const {
        std::vector<Span> spans;
        auto add = [&](float from, float to, float uvFrom, float uvTo, bool isCenter) {
            // Empty spans are dropped, such as a missing border or one that the padding covers.
            if (to > from) spans.push_back({start + from, start + to, uvFrom, uvTo, isCenter});
        };

        const float low = borderLow, high = size - borderHigh;
        add(paddingLow, low, outerLow, innerLow, false);
        const int tiles = TileCount();
        for (int i = 0; i < tiles; ++i) { // the last tile is cropped
            // With low = 10, high = 90 and tiles of 30, the spans are 10..40, 40..70 and 70..90;
            // the last shows two thirds of the texture. A stretched centre is a single span from
            // low to high.
            const float from = low + static_cast<float>(i) * tile, to = i + 1 < tiles ? from + tile : high;
            const float part = tile > 0 ? (to - from) / tile : 1;
            add(from, to, innerLow, Lerp(innerLow, innerHigh, part), true);
        }
        add(high, size - paddingHigh, innerHigh, outerHigh, false);
        return spans;
    }
};

void AddSliced(MeshBuilder& mesh, const Rect& area, const Sprite& sprite, float pixelsPerUnit, const Color32& color,
    bool fillsCenter, bool isTiled) {
    const Rect outer = sprite.OuterUV(), inner = sprite.InnerUV();
    const Vector4 border = sprite.border / pixelsPerUnit, padding = sprite.padding / pixelsPerUnit;
    // The size of the sprite's centre, which is also the length of a tile. If the borders take up
    // the whole sprite it is not positive, and the centre is stretched.
    const Vector2 center = sprite.rect.Size() / pixelsPerUnit - Vector2{border.x + border.z, border.y + border.w};
    SlicedAxis x{area.x, area.width, border.x, border.z, padding.x, padding.z, outer.Min().x, inner.Min().x,
        inner.Max().x, outer.Max().x, isTiled ? center.x : 0};
    SlicedAxis y{area.y, area.height, border.y, border.w, padding.y, padding.w, outer.Min().y, inner.Min().y,
        inner.Max().y, outer.Max().y, isTiled ? center.y : 0};
    x.FitBorders();
    y.FitBorders();

    // Limit each axis first: a count of 0 on the other axis would hide it in the product.
    x.LimitTiles();
    y.LimitTiles();
    const float tiles = static_cast<float>(x.TileCount()) * static_cast<float>(y.TileCount());
    // Both axes grow by the square root, so the product falls to about the limit: 400 * 160 tiles
    // are 4 times too many, and tiles of twice the length leave 200 * 80.
    if (tiles > MostTiles) {
        x.tile *= std::sqrt(tiles / MostTiles);
        y.tile *= std::sqrt(tiles / MostTiles);
    }

    const std::vector<Span> rows = y.Spans();
    for (const Span& column : x.Spans())
        for (const Span& row : rows)
            if (fillsCenter || !column.isCenter || !row.isCenter)
                mesh.AddQuad(Rect::FromCorners({column.from, row.from}, {column.to, row.to}), color,
                    Rect::FromCorners({column.uvFrom, row.uvFrom}, {column.uvTo, row.uvTo}));
}

// Returns the point on the edge of the square -1..1 in a direction given in quarter turns counter-clockwise from +x.
Vector2 OnSquare(float quarters) {
    // Only the part within a quarter goes through sine and cosine; whole quarters are exact
    // rotations. For 1.5, the angle of 45 degrees gives (1, 1), and one turn makes it (-1, 1).
    const float whole = std::floor(quarters), angle = (quarters - whole) * Pi / 2;
    Vector2 direction{std::cos(angle), std::sin(angle)};
    direction /= std::max(direction.x, direction.y);
    for (int turns = (static_cast<int>(whole) % 4 + 4) % 4; turns > 0; --turns) direction = {-direction.y, direction.x};
    return direction;
}

// Adds a triangle fan around a corner, the middle of an edge, or the centre. Angles are measured as if the area were
// square, so that the fan passes its corners at the same amounts for any aspect ratio.
void AddRadial(MeshBuilder& mesh, const Rect& area, const Rect& uv, const Color32& color, FillMethod method, int origin,
    float amount, bool isClockwise) {
    static constexpr Vector2 Corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    static constexpr Vector2 Edges[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
    // Keeps the index within the four entries of the tables.
    origin &= 3;
    const Vector2 center = method == FillMethod::Radial90 ? Corners[origin]
        : method == FillMethod::Radial180                 ? Edges[origin]
                                                          : Vector2{0.5f, 0.5f};
    // The distance to the farther side on each axis. From the middle of the lower edge, (0.5, 0),
    // it is (0.5, 1).
    const Vector2 reach = Max(center, Vector2{1, 1} - center);
    const float turn = method == FillMethod::Radial90 ? 1 : method == FillMethod::Radial180 ? 2 : 4;
    // In quarter turns, where the fill begins: for Radial360 with origin 0 this is 3, straight
    // down.
    float from = static_cast<float>(method == FillMethod::Radial360 ? 3 + origin : 4 - origin);
    // A clockwise fill keeps the end fixed and moves the start. With Radial360, origin 0 and an
    // amount of 0.25, the fan covers 6..7 instead of 3..4.
    if (isClockwise) from += turn * (1 - amount);
    const float to = from + turn * amount;

    const int first = mesh.VertexCount();
    auto add = [&](const Vector2& onSquare) {
        const Vector2 place = center + Scale(onSquare, reach);
        const Vector2 position = area.Min() + Scale(area.Size(), place), texel = uv.Min() + Scale(uv.Size(), place);
        mesh.AddVertex({position.x, position.y, 0}, color, texel);
        // The first vertex is the centre of the fan; from the third on, each closes a triangle
        // with the centre and the vertex before it.
        if (const int last = mesh.VertexCount() - 1; last >= first + 2) mesh.AddTriangle(first, last - 1, last);
    };

    add({0, 0});
    add(OnSquare(from));
    // Without a vertex at each corner passed, the fan would cut it off. From 3 to 5.2, the corners
    // are 3.5 and 4.5.
    for (float corner = std::floor(from + 0.5f) + 0.5f; corner < to; ++corner) // corners lie at odd eighths of a turn
        if (corner > from) add(OnSquare(corner));
    add(OnSquare(to));
}
}

void UIImage::OnPopulateMesh(MeshBuilder& mesh) {
    const Sprite* shown = ShownSprite();
    // A filled image works without a sprite, as a plain white area. For sliced and tiled images,
    // this return ensures that `shown` is not null below.
    if (!shown && imageType != ImageType::Filled) return Graphic::OnPopulateMesh(mesh);

    mesh.Clear();
    const Color32 color = ShownColor();
    Rect area = PixelAdjustedRect();
    const bool isSliced = imageType == ImageType::Sliced && shown->HasBorder();
    if (isSliced || imageType == ImageType::Tiled) {
        AddSliced(mesh, area, *shown, PixelsPerUnit(), color, fillCenter, imageType == ImageType::Tiled);
        return mesh.MarkOneColored();
    }

    const Vector2 size = shown ? shown->rect.Size() : Vector2();
    // A sprite of 100 x 50 in an area of 200 x 200 becomes 200 x 100, and the pivot divides the
    // 100 left over: at 0.5, half goes below.
    if (preserveAspect && size.x > 0 && size.y > 0 && area.width > 0 && area.height > 0) {
        const Vector2 fitted = size * std::min(area.width / size.x, area.height / size.y);
        const Vector2 corner = area.Min() + Scale(area.Size() - fitted, GetRect().Pivot());
        area = {corner.x, corner.y, fitted.x, fitted.y};
    }

    // The size is zero without a sprite, so this also guards the use of `shown`.
    if (size.x > 0 && size.y > 0) { // the sprite's padding scales with the image
        const Vector4& p = shown->padding;
        const Vector2 scale{area.width / size.x, area.height / size.y};
        area = Rect::FromCorners(area.Min() + Scale({p.x, p.y}, scale), area.Max() - Scale(Vector2{p.z, p.w}, scale));
    }

    Rect uv = shown ? shown->OuterUV() : Rect{0, 0, 1, 1};
    const float amount = imageType == ImageType::Filled ? FillAmount() : 1;
    // Relies on the radial methods following the linear ones in the enum. A full radial fill needs
    // no fan and becomes the quad below.
    if (amount < 1 && fillMethod >= FillMethod::Radial90) {
        if (amount > 0) AddRadial(mesh, area, uv, color, fillMethod, fillOrigin, amount, fillClockwise);
        return mesh.MarkOneColored();
    }

    const bool isFromEnd = fillOrigin == 1;
    // Area and texture are cut by the same share, so the picture is cropped and not squeezed.
    // Filling 0.3 of a width of 100 from the end moves x by 70 and leaves 30. Images of other
    // types have an amount of 1 and stay whole.
    for (Rect* rect : {&area, &uv}) {
        if (fillMethod == FillMethod::Horizontal) {
            if (isFromEnd) rect->x += rect->width * (1 - amount);
            rect->width *= amount;
        } else {
            if (isFromEnd) rect->y += rect->height * (1 - amount);
            rect->height *= amount;
        }
    }
    if (amount > 0) mesh.AddQuad(area, color, uv);
    mesh.MarkOneColored();
}

}
