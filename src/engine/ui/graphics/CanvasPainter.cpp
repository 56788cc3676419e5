/*
 * Paints canvases in software. For each canvas it first resolves the draw order's scopes into a
 * final alpha, clip area and mask level, then turns each item into a raster state and hands its
 * mesh, moved to world space, to a rasterizer. That is either the painter's own, started afresh
 * for each canvas, or a scene's. The scratch vectors and worldToCanvas are members that belong to
 * the canvas being painted, so one painter can't paint two canvases at once.
 */
#include "engine/ui/graphics/CanvasPainter.h"

#include "engine/render/FrameLog.h"
#include "engine/render/Screen.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/graphics/RectMask.h"
#include "engine/ui/graphics/ShapeMask.h"

namespace engine {

// Without a camera, one unit is one screen pixel and depth is ignored.
static Matrix4x4 WorldToClip(const Canvas& canvas) {
    if (const Camera* camera = canvas.EventCamera()) return camera->CullingMatrix();
    const Vector2 screen = theScreen.Size();
    // Maps 0..size to -1..1: on a screen 800 wide, x = 600 becomes 600 * 2 / 800 - 1 = 0.5.
    return Matrix4x4::TRS({-1, -1, 0}, {}, {2 / screen.x, 2 / screen.y, 0});
}

// Converts an area of the canvas to pixels of the image.
static Rect InImage(const Rect& part, const Matrix4x4& canvasToClip, const Image& image) {
    // Clip space runs from -1 to 1, so in an image 400 wide a clip x of 0.5 lands on pixel 300.
    auto place = [&](const Vector2& corner) {
        const Vector3 clip = canvasToClip.MultiplyPoint({corner.x, corner.y, 0});
        return Vector2{(clip.x + 1) / 2 * image.width, (clip.y + 1) / 2 * image.height};
    };
    return Rect::FromCorners(place(part.Min()), place(part.Max()));
}

void CanvasPainter::Paint(Image& image) {
    for (Canvas* canvas : Canvas::Sorted())
        if (!theFrameLog.isOn || !canvas->EventCamera()) Paint(*canvas, image);
}

void CanvasPainter::Paint(Canvas& canvas, Image& image) {
    rasterizer.Begin(image);
    PaintInScene(canvas, image, rasterizer);
}

void CanvasPainter::PaintInScene(Canvas& canvas, Image& image, Rasterizer& scene) {
    const Matrix4x4 toClip = WorldToClip(canvas);
    const Matrix4x4 canvasToClip = toClip * canvas.GetRootCanvas().GetRect().LocalToWorld();
    worldToCanvas = canvas.GetRootCanvas().GetRect().WorldToLocal();
    const CanvasOrder& order = canvas.Order();

    Scope outside;
    // Scopes and items without a parent scope still inherit the alpha of groups above the canvas.
    outside.alpha = AlphaGroup::AlphaOf(canvas.Owner().Parent());
    scopes.clear();
    for (auto& entry : order.scopes) {
        // Reads a scope resolved earlier in this loop, so a parent must come before its children
        // in the order.
        Scope scope = entry.parent < 0 ? outside : scopes[static_cast<size_t>(entry.parent)];
        scope.maskLevel = entry.maskLevel;
        if (entry.group)
            scope.alpha = entry.group->ShownAlpha() * (entry.group->IgnoresParentGroups() ? 1 : scope.alpha);
        // Nested masks can only shrink the clip area. It is in pixels of this image, not of the
        // screen.
        if (entry.rectMask) {
            const Rect own = InImage(entry.rectMask->CanvasRect(), canvasToClip, image);
            scope.clip = scope.clip ? scope.clip->Intersection(own) : own;
        }
        scopes.push_back(scope);
    }

    for (auto& item : order.items) {
        const Scope& scope = item.scope < 0 ? outside : scopes[static_cast<size_t>(item.scope)];
        Color tint = item.graphic->tint;
        tint.a *= scope.alpha;

        RasterState state;
        state.tint = tint;
        // Only a scene's rasterizer holds geometry that could hide the canvas.
        state.isDepthTested = &scene != &rasterizer;
        state.clip = scope.clip;
        // The entry that ends a mask runs one level above the one that began it, as that one
        // raised the level.
        state.maskLevel = static_cast<uint8_t>(scope.maskLevel + item.isMaskEnd);
        // A mask is drawn even at zero alpha, so that its raising and lowering stay paired; other
        // graphics are skipped.
        if (item.shapeMask) {
            state.maskStep = item.isMaskEnd ? RasterState::MaskStep::Lower : RasterState::MaskStep::Raise;
            state.isColorWritten = item.shapeMask->showMaskGraphic && !item.isMaskEnd;
            state.alphaCutoff = 1 / 255.0f; // transparent pixels are not part of the mask
        } else if (state.tint.a == 0) continue;
        Draw(*item.graphic, toClip, state, scene);
    }
}

static Color Premultiplied(const Color& color) {
    return {color.r * color.a, color.g * color.a, color.b * color.a, color.a};
}

void CanvasPainter::Draw(const Graphic& graphic, const Matrix4x4& toClip, RasterState& state, Rasterizer& scene) {
    const MeshBuilder& mesh = graphic.Mesh();
    if (mesh.Triangles().empty()) return;

    const Matrix4x4& toWorld = graphic.GetRect().LocalToWorld();
    vertices.clear();
    for (const UIVertex& vertex : mesh.Vertices())
        vertices.push_back({toWorld.MultiplyPoint3x4(vertex.position), {vertex.uv0.x, vertex.uv0.y}, vertex.color});
    if (const Texture* texture = graphic.MainTexture()) state.texture = texture->GetSampler();

    const Material* material = graphic.GetMaterial();
    const PassFunctions pass = material ? material->PreparePass() : PassFunctions();
    // The function refers to the local `pass` and to worldToCanvas, so it must not be called after
    // this method returns.
    if (pass.pixel)
        state.shade = [this, &pass](RasterPixel pixel) {
            const Vector3 inCanvas = worldToCanvas.MultiplyPoint3x4(pixel.world);
            pixel.canvas = {inCanvas.x, inCanvas.y};
            return pass.pixel(pixel);
        };

    // What a camera has drawn over a clear background is multiplied by its alpha already. A pixel function expects
    // plain colours.
    if (!pass.pixel && As<RenderTexture>(graphic.MainTexture())) {
        // Tint and vertex colours must change together with the flag. A tint of (1, 0.5, 0, 0.5)
        // becomes (0.5, 0.25, 0, 0.5).
        state.isPremultiplied = true;
        state.tint = Premultiplied(state.tint);
        for (RasterVertex& vertex : vertices) vertex.color = Premultiplied(vertex.color);
    }
    scene.Draw(vertices, mesh.Triangles(), toClip, state);
}

}
