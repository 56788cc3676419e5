/*
 * Draws triangles and lines into an image, four pixels at a time. Draw and DrawLines set up a
 * RasterJob for one call; Place projects the vertices, Triangle or Line clips them, and Fill finds
 * the columns covered on each row. Prepare works out how values change across the triangle, and
 * Row hands groups of four to Pixels, which tests, colours and writes them. Screen positions are
 * integers in 1/256 pixel, with row 0 lowest. Begin must come first; the depth and mask buffers
 * are created when a call first needs them and last until the next Begin.
 */
#include "engine/render/painter/Rasterizer.h"

#include "engine/render/painter/FourPixels.h"

#include <cstring>

namespace engine {

// Triangles are clipped at the near and far planes, and at a guard band several screens wide; the scanline loop clips
// the rest. A point is inside if its dot product with every plane is non-negative.
static constexpr float Margin = 8;
// The first plane demands z + w >= 0, the third x + 8w >= 0, so a point may lie up to eight
// half-widths left of the centre before its triangle is cut.
static constexpr Vector4 ClipPlanes[] = {
    {0, 0, 1, 1}, {0, 0, -1, 1}, {1, 0, 0, Margin}, {-1, 0, 0, Margin}, {0, 1, 0, Margin}, {0, -1, 0, Margin}};
// With six planes this is bit 6, above the bits 0 to 5 that stand for the planes.
static constexpr uint32_t Unusable = 1 << std::size(ClipPlanes); // outcode of a vertex that cannot be projected

// Plain division rounds toward zero, but the edges need rounding down: -7 / 4 is -1 with remainder
// -3, which this makes -2.
static int64_t DivideDown(int64_t a, int64_t b) { return a / b - (a % b < 0); } // requires b > 0

// Load and Store access only the first `count` of four values.
template<class Four, class T> static Four Load(const T* from, int count) {
    // The rest stays zero. `count` may exceed four, because Row passes all pixels that remain in
    // the span.
    Four values{};
    std::memcpy(&values, from, count < 4 ? count * sizeof *from : sizeof values);
    return values;
}
template<class Four, class T> static void Store(const Four& values, T* to, int count) {
    std::memcpy(static_cast<void*>(to), &values, count < 4 ? count * sizeof *to : sizeof values);
}

// The state of one Draw call. Converts triangles to scanlines, then textures, tests and blends their pixels.
class RasterJob {
public:
    using Corner = Rasterizer::Corner;

    RasterJob(Rasterizer& rasterizer, const Matrix4x4& toClip, const RasterState& state);
    Corner Place(const RasterVertex& vertex) const;
    void Triangle(const Corner& a, const Corner& b, const Corner& c);
    void Line(const Corner& a, const Corner& b, float pixelsWide);

private:
    // A value that varies linearly across the triangle, in pixel coordinates.
    struct Slope {
        // `origin` is the value at the centre of pixel (0, 0), which may be far from the triangle;
        // doubles keep the extrapolation precise.
        double origin, x, y;
        float row, step; // the value at the start of the current row, and its increment per pixel

        // Computed from the origin for each row, so that rounding errors don't add up from row to
        // row.
        void StartRow(int column, int line) { row = static_cast<float>(origin + x * column + y * line); }
        Floats At(Floats column) const { return row + step * column; }
    };
    enum Value { Depth, InverseW, U, V, Red, Green, Blue, Alpha, X, Y, Z, Fog, ValueCount };

    bool Project(Corner& corner) const;
    static Corner Between(const Corner& inside, const Corner& outside, const Vector4& plane);
    void Fill(const Corner& a, const Corner* b, const Corner* c);
    void Prepare(const Corner& a, const Corner& b, const Corner& c, double area);
    void Row(int y, int left, int right);
    void Pixels(int x, int y, int first, int count);
    Words Colors(int x, int y, Floats column, Floats w, Ints isHidden) const;
    Words Fogged(Words colors, Floats amount) const;

    // Held by reference, so the state must outlive the job.
    const RasterState& state;
    const Matrix4x4 toClip;
    Color32* const pixels;
    float* depth = nullptr;
    uint8_t* mask = nullptr;
    // Declared before pixelSize, maxX and maxY, whose initial values are computed from these two.
    const int width, height;
    const Vector2 pixelSize;            // as a fraction of the target
    int minX = 0, minY = 0, maxX, maxY; // the clip rectangle; maxX and maxY are exclusive
    std::optional<TextureReader> texture;
    const bool needsColors;

    // State of the current triangle.
    Slope slopes[ValueCount];
    uint32_t usedSlopes = 0; // one bit per Value
    Words oneColor;          // used when all three vertices have the same colour
};

RasterJob::RasterJob(Rasterizer& rasterizer, const Matrix4x4& toClip, const RasterState& state)
    : state(state), toClip(toClip), pixels(rasterizer.target->pixels.data()), width(rasterizer.target->width),
      height(rasterizer.target->height), pixelSize{1.0f / std::max(width, 1), 1.0f / std::max(height, 1)}, maxX(width),
      maxY(height), needsColors(state.isColorWritten || state.alphaCutoff > 0) {
    // Multiplying by white changes nothing, so a white sampler leaves `texture` empty and the
    // colours skip the lookup.
    if (!state.texture.IsWhite()) texture.emplace(state.texture);

    const size_t size = rasterizer.target->pixels.size();
    if (state.isDepthTested || state.isDepthWritten) {
        // Infinity lets the first surface at any pixel pass the depth test. The buffer belongs to
        // the rasterizer, so later calls test against what this one writes.
        if (rasterizer.depth.empty()) rasterizer.depth.assign(size, std::numeric_limits<float>::infinity());
        depth = rasterizer.depth.data();
    }

    // Until a call uses a level other than 0 or changes the mask, all levels are 0 and need no
    // buffer. Once it exists, calls with level 0 are tested as well, since they must skip the
    // pixels whose level was raised.
    if (rasterizer.mask.empty() && (state.maskLevel || state.maskStep != RasterState::MaskStep::Keep))
        rasterizer.mask.assign(size, 0);
    if (!rasterizer.mask.empty()) mask = rasterizer.mask.data();

    if (state.clip) {
        // Returns the first pixel whose centre is at or beyond the edge.
        auto first = [](float edge, int end) { return std::clamp(ToInteger<int>(std::ceil(edge - 0.5f)), 0, end); };
        // An edge at 2.5 gives pixel 2, whose centre is at 2.5, and an edge at 2.6 gives pixel 3.
        // Both sides use the same rule, so rectangles that touch neither overlap nor leave a gap.
        minX = first(state.clip->x, width);
        maxX = first(state.clip->x + state.clip->width, width);
        minY = first(state.clip->y, height);
        maxY = first(state.clip->y + state.clip->height, height);
    }
}

RasterJob::Corner RasterJob::Place(const RasterVertex& vertex) const {
    Corner corner;
    corner.clip = toClip * Vector4{vertex.position.x, vertex.position.y, vertex.position.z, 1};
    // Keeps the 0 to 255 range but not whole numbers: 200 tinted by 128 gives about 100.4.
    auto channel = [](uint8_t color, uint8_t tint) { return color * tint / 255.0f; };
    corner.color = {channel(vertex.color.r, state.tint.r), channel(vertex.color.g, state.tint.g),
        channel(vertex.color.b, state.tint.b), channel(vertex.color.a, state.tint.a)};
    corner.position = vertex.position;
    corner.uv = vertex.uv;

    // Sets one bit per plane that the corner is beyond. Only a corner inside all of them is
    // projected now; the others wait until clipping has produced their replacements.
    for (size_t i = 0; i < std::size(ClipPlanes); ++i)
        if (Dot(ClipPlanes[i], corner.clip) < 0) corner.outside |= 1 << i;
    if (!corner.outside && !Project(corner)) corner.outside = Unusable;
    return corner;
}

bool RasterJob::Project(Corner& corner) const {
    const Vector4& p = corner.clip;
    corner.inverseW = 1 / p.w;
    corner.depth = p.z / p.w;

    // Maps -1..1 to 0..size in 1/256 pixel: with a width of 800, x / w = 0 becomes 800 * 128 =
    // 102400, which is pixel 400.
    const float x = (p.x / p.w + 1) * (width * 128.0f), y = (p.y / p.w + 1) * (height * 128.0f);
    // Below 2^28, differences fit an int and the products of two differences in Fill fit 64 bits.
    constexpr float Far = 1 << 28;
    // Written as a negation so that NaN in w, x or y fails too. It must come before the conversion
    // to int, which could not hold larger values.
    if (!(p.w > 1e-20f && std::abs(x) < Far && std::abs(y) < Far)) return false;

    corner.x = static_cast<int>(std::lrint(x));
    corner.y = static_cast<int>(std::lrint(y));
    return true;
}

// Always interpolates from the inside vertex, so that triangles sharing an edge get an identical clipped vertex.
RasterJob::Corner RasterJob::Between(const Corner& inside, const Corner& outside, const Vector4& plane) {
    // Distances of 3 inside and -1 outside give t = 3 / 4. The divisor is positive because only
    // `outside` has a negative distance. The result has no screen position until Project is
    // called.
    float from = Dot(plane, inside.clip), t = from / (from - Dot(plane, outside.clip));
    Corner corner;
    corner.clip = Lerp(inside.clip, outside.clip, t);
    corner.color = Lerp(inside.color, outside.color, t);
    corner.position = Lerp(inside.position, outside.position, t);
    corner.uv = Lerp(inside.uv, outside.uv, t);
    return corner;
}

void RasterJob::Triangle(const Corner& a, const Corner& b, const Corner& c) {
    const uint32_t outside = a.outside | b.outside | c.outside;
    if (!outside) return Fill(a, &b, &c);
    // If all three corners are beyond the same plane, nothing can be visible. A corner that cannot
    // be projected drops the whole triangle.
    if ((a.outside & b.outside & c.outside) || (outside & Unusable)) return;

    // Cutting a convex polygon with a plane adds at most one corner, so six planes turn 3 into at
    // most 9.
    constexpr size_t MostCorners = 3 + std::size(ClipPlanes);
    Corner polygon[MostCorners] = {a, b, c}, cut[MostCorners];
    int count = 3;
    for (size_t i = 0; i < std::size(ClipPlanes); ++i) {
        // A plane that has all three original corners inside cannot cut any part of the triangle.
        if (!(outside & 1 << i)) continue;
        auto isInside = [&](const Corner& corner) { return Dot(ClipPlanes[i], corner.clip) >= 0; };
        int kept = 0;
        for (int j = 0; j < count; ++j) {
            // Walks the polygon's sides: corners inside are kept, and a side that crosses the
            // plane adds the crossing point. If nothing is left, the loop ends at once for the
            // remaining planes.
            const Corner &from = polygon[j], &to = polygon[(j + 1) % count];
            if (isInside(from)) cut[kept++] = from;
            if (isInside(from) != isInside(to))
                cut[kept++] = isInside(from) ? Between(from, to, ClipPlanes[i]) : Between(to, from, ClipPlanes[i]);
        }
        count = kept;
        std::copy_n(cut, count, polygon);
    }

    for (int i = 0; i < count; ++i)
        if (!Project(polygon[i])) return;
    // Splits the polygon into a fan around its first corner: 5 corners give 3 triangles.
    for (int i = 2; i < count; ++i) Fill(polygon[0], &polygon[i - 1], &polygon[i]);
}

void RasterJob::Line(const Corner& a, const Corner& b, float pixelsWide) {
    if ((a.outside & b.outside) || ((a.outside | b.outside) & Unusable)) return;

    Corner from = a, to = b;
    for (const Vector4& plane : ClipPlanes) {
        bool isFromIn = Dot(plane, from.clip) >= 0, isToIn = Dot(plane, to.clip) >= 0;
        // Both ends are beyond this plane, so nothing is left. Otherwise at most one end is
        // replaced, and the next plane tests the shortened line.
        if (!isFromIn && !isToIn) return;
        if (!isToIn) to = Between(from, to, plane);
        if (!isFromIn) from = Between(to, from, plane);
    }
    if (!Project(from) || !Project(to)) return;

    // Draw a rectangle that extends half the width past both ends, so that joined lines leave no notch.
    Vector2 along = Vector2{static_cast<float>(to.x - from.x), static_cast<float>(to.y - from.y)};
    // A line whose ends fall on the same spot has no direction; it is drawn as a square instead of
    // dividing by its zero length.
    along = along == Vector2() ? Vector2{1, 0} : Normalize(along);
    along *= pixelsWide * 128;
    auto moved = [&](Corner corner, float ahead, float aside) {
        // Moves only the screen position. Depth, colour and coordinates stay those of the line's
        // end, so they don't vary across its width.
        corner.x += static_cast<int>(std::lrint(along.x * ahead - along.y * aside));
        corner.y += static_cast<int>(std::lrint(along.y * ahead + along.x * aside));
        return corner;
    };

    const Corner corners[] = {moved(from, -1, -1), moved(to, 1, -1), moved(to, 1, 1), moved(from, -1, 1)};
    Fill(corners[0], &corners[1], &corners[2]);
    Fill(corners[2], &corners[3], &corners[0]);
}

// Scan-converts a triangle with exact integer edge functions. Top-left fill rule: a pixel centre exactly on an edge
// belongs to the triangle to the right of it or below it.
void RasterJob::Fill(const Corner& a, const Corner* b, const Corner* c) {
    // Twice the area, in units of 1/65536 pixel; the sign tells the winding. Both windings are
    // drawn: swapping two corners makes the order counterclockwise, which the edge tests below
    // rely on.
    int64_t area = int64_t(b->x - a.x) * (c->y - a.y) - int64_t(c->x - a.x) * (b->y - a.y);
    if (area == 0) return;
    if (area < 0) std::swap(b, c);
    const Corner* corners[] = {&a, b, c};

    // The first row whose centre, at 256 * row + 128, is not below the lowest corner: a corner at
    // 128 gives row 0, one at 129 gives row 1.
    const int bottom = std::max((std::min({a.y, b->y, c->y}) + 127) >> 8, minY);
    const int top = std::min((std::max({a.y, b->y, c->y}) + 128) >> 8, maxY); // exclusive
    if (bottom >= top || std::max({a.x, b->x, c->x}) < minX * 256 || std::min({a.x, b->x, c->x}) > maxX * 256) return;

    // A left edge admits columns from -pixels on, a right edge columns up to `pixels`. The remainder of the division is
    // carried from row to row in `fraction`.
    struct Edge {
        bool isLeft;
        int64_t pixels, fraction, pixelStep, fractionStep, size;
    } edges[3];
    int edgeCount = 0, lowest = bottom;
    for (int i = 0; i < 3; ++i) {
        const Corner &from = *corners[i], &to = *corners[(i + 1) % 3];
        const int64_t dx = to.x - from.x, dy = to.y - from.y, size = std::abs(dy) * 256;
        // Counterclockwise, left edges run down and top edges run left. Subtracting 1 for the
        // other edges turns "at least zero" into "above zero", so a pixel centre on a shared edge
        // is drawn once.
        const bool isOwned = dy < 0 || (dy == 0 && dx < 0); // a left or top edge
        // A pixel is inside if start - 256 * dy * column is non-negative.
        const int64_t start = dx * (256 * bottom + 128 - from.y) - dy * (128 - from.x) - !isOwned;
        if (dy == 0) {
            if (start < 0) ++lowest; // a bottom edge through the pixel centres of the first row
            continue;
        }
        // An edge that moves 3 pixels across over 2 rows has a step of 1 pixel and a fraction of
        // half a `size`, so every second row advances by 2. No rounding is involved, so triangles
        // that share an edge agree on it.
        const int64_t pixels = DivideDown(start, size), pixelStep = DivideDown(dx * 256, size);
        edges[edgeCount++] = {dy < 0, pixels, start - pixels * size, pixelStep, dx * 256 - pixelStep * size, size};
    }

    // Uses the corners after the swap, which match the positive area. The divisor that the
    // gradients need is this doubled area, converted to pixels.
    Prepare(a, *b, *c, static_cast<double>(std::abs(area)) / 65536);
    for (int y = bottom; y < top; ++y) {
        int64_t left = minX, right = maxX;
        for (int i = 0; i < edgeCount; ++i) {
            Edge& edge = edges[i];
            // For a left edge `pixels` counts in the opposite direction, so one step rule serves
            // both sides.
            if (edge.isLeft) left = std::max(left, -edge.pixels);
            else right = std::min(right, edge.pixels + 1);
            edge.pixels += edge.pixelStep;
            edge.fraction += edge.fractionStep;
            // Both fractions are at least 0 and less than `size`, so one carry per row is enough.
            if (edge.fraction >= edge.size) {
                ++edge.pixels;
                edge.fraction -= edge.size;
            }
        }
        // The check follows the stepping, so that the edges also advance on rows that draw
        // nothing.
        if (y >= lowest && left < right) Row(y, static_cast<int>(left), static_cast<int>(right));
    }
}

// Computes the gradients of depth, texture coordinates and colour for a triangle of `area` pixels. Attributes are
// divided by w for perspective-correct interpolation.
void RasterJob::Prepare(const Corner& a, const Corner& b, const Corner& c, double area) {
    const double ax = a.x / 256.0, ay = a.y / 256.0;
    const double bx = b.x / 256.0 - ax, by = b.y / 256.0 - ay, cx = c.x / 256.0 - ax, cy = c.y / 256.0 - ay;
    usedSlopes = 0;
    auto use = [&](int value, double atA, double atB, double atC) {
        // Solves for the plane through the three values. With corners at (0, 0), (4, 0) and (0, 4)
        // and values 0, 8 and 0, `area` is 16 and x = 8 * 4 / 16 = 2 per pixel.
        const double x = ((atB - atA) * cy - (atC - atA) * by) / area, y = ((atC - atA) * bx - (atB - atA) * cx) / area;
        slopes[value] = {atA + x * (0.5 - ax) + y * (0.5 - ay), x, y, 0, static_cast<float>(x)};
        usedSlopes |= 1 << value;
    };

    // Depth is z / w already, which is linear on the screen, so it takes no further division by w.
    if (depth) use(Depth, a.depth, b.depth, c.depth);
    if (!needsColors) return;

    double wa = 1, wb = 1, wc = 1;
    // With the same w at all corners the factors stay 1, and Pixels can skip the division that
    // recovers w.
    if (a.inverseW != b.inverseW || a.inverseW != c.inverseW)
        use(InverseW, wa = a.inverseW, wb = b.inverseW, wc = c.inverseW);
    if (texture || state.shade) {
        use(U, a.uv.x * wa, b.uv.x * wb, c.uv.x * wc);
        use(V, a.uv.y * wa, b.uv.y * wb, c.uv.y * wc);
    }
    if (state.shade) {
        use(X, a.position.x * wa, b.position.x * wb, c.position.x * wc);
        use(Y, a.position.y * wa, b.position.y * wb, c.position.y * wc);
        use(Z, a.position.z * wa, b.position.z * wb, c.position.z * wc);
    }
    if (state.fogPlane) {
        auto fog = [&](const Corner& corner) { return Dot(Xyz(*state.fogPlane), corner.position) + state.fogPlane->w; };
        // Fog varies linearly, so if no corner has a positive amount, no pixel in between has one
        // either.
        if (fog(a) > 0 || fog(b) > 0 || fog(c) > 0) use(Fog, fog(a) * wa, fog(b) * wb, fog(c) * wc);
    }

    // A single colour is rounded once here, and Colors then has nothing to interpolate.
    if (a.color == b.color && a.color == c.color) {
        auto byte = [](float channel) { return static_cast<uint8_t>(channel + 0.5f); };
        oneColor = All({byte(a.color.x), byte(a.color.y), byte(a.color.z), byte(a.color.w)});
        return;
    }
    use(Red, a.color.x * wa, b.color.x * wb, c.color.x * wc);
    use(Green, a.color.y * wa, b.color.y * wb, c.color.y * wc);
    use(Blue, a.color.z * wa, b.color.z * wb, c.color.z * wc);
    use(Alpha, a.color.w * wa, b.color.w * wb, c.color.w * wc);
}

void RasterJob::Row(int y, int left, int right) {
    for (int i = 0; usedSlopes >> i; ++i)
        if (usedSlopes & 1 << i) slopes[i].StartRow(left, y);
    // A span of 10 pixels makes three calls, with counts of 10, 6 and 2; only the last has unused
    // places.
    for (int first = 0; left + first < right; first += 4) Pixels(left + first, y, first, right - left - first);
}

// Draws up to four pixels, starting `first` pixels into the triangle's span on this row.
void RasterJob::Pixels(int x, int y, int first, int count) {
    const size_t place = static_cast<size_t>(y) * width + x;
    const Ints order{0, 1, 2, 3};
    const Floats column = ToFloats(order + first);

    // Places past the end of the span count as hidden from the start, so they are neither shaded
    // nor written.
    Ints isHidden = order >= count;
    if (mask)
        for (int i = 0; i < std::min(count, 4); ++i)
            if (mask[place + i] != state.maskLevel) isHidden[i] = -1;
    Floats oldDepth{}, newDepth{};
    if (depth) {
        oldDepth = Load<Floats>(depth + place, count);
        newDepth = slopes[Depth].At(column);
        // Equal depth is not hidden, so of two surfaces at the same depth the later one shows.
        if (state.isDepthTested) isHidden |= newDepth > oldDepth;
    }
    if (IsAllSet(isHidden)) return;

    Words colors{};
    if (needsColors) {
        // 1 / w is what varies linearly on the screen; its reciprocal undoes the division that
        // Prepare applied to the other values.
        const Floats w = usedSlopes & 1 << InverseW ? 1 / slopes[InverseW].At(column) : Floats{} + 1;
        colors = Colors(x, y, column, w, isHidden);
        if (usedSlopes & 1 << Fog) colors = Fogged(colors, slopes[Fog].At(column) * w);
        // Comes before the depth and mask are written, so that cut-out pixels leave no trace
        // there. A cutoff of 0.5 compares with 127.5: alpha 127 is dropped and 128 stays.
        if (state.alphaCutoff > 0) isHidden |= ToFloats((Ints)(colors >> 24)) < state.alphaCutoff * 255;
    }

    if (state.isDepthWritten) Store(isHidden ? oldDepth : newDepth, depth + place, count);
    if (state.maskStep != RasterState::MaskStep::Keep)
        for (int i = 0; i < std::min(count, 4); ++i)
            if (!isHidden[i]) mask[place + i] += static_cast<int8_t>(state.maskStep);
    if (state.isColorWritten) {
        const Words under = Load<Words>(pixels + place, count);
        // Premultiplied blending takes precedence over the other two modes. If none applies, the
        // colours replace what was there.
        if (state.isPremultiplied) colors = BlendPremultiplied(colors, under);
        else if (state.isBlended) colors = state.isAdded ? AddLight(colors, under) : Blend(colors, under);
        Store(isHidden ? under : colors, pixels + place, count);
    }
}

Words RasterJob::Fogged(Words colors, Floats amount) const {
    // The comparison also turns NaN into 0.
    amount = amount > 0 ? amount : 0;
    // Rounds to a step from 0 to 256, as Mix expects: an amount of 0.5 gives 128, and 1 or more
    // gives the full fog colour.
    const Words step = (Words)CutOff(amount < 1 ? amount * 256 + 0.5f : 256);
    const Words mixed = Mix(Channels::Of(colors), Channels::Of(All(state.fogColor)), BothHalves(step)).Join();
    // Fog changes the colour only; the surface keeps its alpha for the blending that follows.
    return (mixed & 0xffffff) | (colors & 0xff000000);
}

Words RasterJob::Colors(int x, int y, Floats column, Floats w, Ints isHidden) const {
    Words colors = oneColor;
    if (usedSlopes & 1 << Red) {
        auto channel = [&](Value value) {
            // Adds a half to round to nearest. The clamps are needed because rounding, or a place
            // outside the span, can leave the range of a byte.
            Floats level = slopes[value].At(column) * w + 0.5f;
            level = level > 0 ? level : 0;
            return (Words)CutOff(level < 255 ? level : 255);
        };
        colors = channel(Red) | channel(Green) << 8 | channel(Blue) << 16 | channel(Alpha) << 24;
    }

    if (!(usedSlopes & 1 << U)) return colors;
    const Floats u = slopes[U].At(column) * w, v = slopes[V].At(column) * w;
    // When all four colours are opaque white, the multiplication would return the texels
    // unchanged.
    if (texture) colors = IsAllSet((Ints)colors) ? texture->Read(u, v) : Multiply(colors, texture->Read(u, v));
    if (!state.shade) return colors;

    const Floats worldX = slopes[X].At(column) * w, worldY = slopes[Y].At(column) * w,
                 worldZ = slopes[Z].At(column) * w;
    // The shader function takes one pixel at a time and runs only for visible ones. Its last
    // argument is the pixel centre as a fraction of the target: column 0 of 100 gives 0.005.
    for (int i = 0; i < 4; ++i) {
        if (isHidden[i]) continue;
        const RasterPixel pixel{x + i, y, {u[i], v[i]}, std::bit_cast<Color32>(colors[i]),
            {worldX[i], worldY[i], worldZ[i]}, {(x + i + 0.5f) * pixelSize.x, (y + 0.5f) * pixelSize.y}};
        colors[i] = std::bit_cast<uint32_t>(state.shade(pixel));
    }
    return colors;
}

void Rasterizer::Begin(Image& image) {
    // Keeps a pointer, so the image must outlive the drawing and keep its size, which the buffers
    // are created to match.
    target = &image;
    depth.clear();
    mask.clear();
}

Matrix4x4 Rasterizer::PixelsToClip() const {
    // The view looks along +z, whereas Ortho looks along -z.
    Matrix4x4 matrix =
        Matrix4x4::Ortho(0, static_cast<float>(target->width), 0, static_cast<float>(target->height), -1, 1);
    matrix(2, 2) = 1;
    return matrix;
}

void Rasterizer::Draw(std::span<const RasterVertex> vertices, std::span<const uint32_t> triangles,
    const Matrix4x4& toClip, const RasterState& state) {
    RasterJob job(*this, toClip, state);
    corners.clear();
    // Each vertex is transformed once, however many triangles share it.
    for (const RasterVertex& vertex : vertices) corners.push_back(job.Place(vertex));
    // One or two indices left over at the end are ignored. The caller ensures that each index is
    // below the number of vertices.
    for (size_t i = 0; i + 2 < triangles.size(); i += 3)
        job.Triangle(corners[triangles[i]], corners[triangles[i + 1]], corners[triangles[i + 2]]);
}

void Rasterizer::DrawLines(
    std::span<const RasterVertex> ends, const Matrix4x4& toClip, const RasterState& state, float pixelsWide) {
    RasterJob job(*this, toClip, state);
    // Each pair of vertices is a line of its own; a last one without a partner is ignored.
    for (size_t i = 0; i + 1 < ends.size(); i += 2) job.Line(job.Place(ends[i]), job.Place(ends[i + 1]), pixelsWide);
}

}
