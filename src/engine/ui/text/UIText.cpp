/*
 * Connects a text generator to the UI: setters mark what must be rebuilt, layout queries measure
 * the text, and OnPopulateMesh builds the mesh. It also listens to the font in use, whose texture
 * can change because of other texts.
 */
#include "engine/ui/text/UIText.h"

#include "engine/render/Texture.h"
#include "engine/ui/core/Canvas.h"

namespace engine {

REGISTER(UIText)

void UIText::SetText(const std::string& newText) {
    if (text == newText) return;
    text = newText;
    SetVerticesDirty();
    SetLayoutDirty();
}

void UIText::SetSettings(const TextSettings& newSettings) {
    if (settings == newSettings) return;
    const bool isOtherFont = settings.font != newSettings.font;
    settings = newSettings;
    SetVerticesDirty();
    SetLayoutDirty();
    // The texture belongs to the font, so another font needs another material.
    if (isOtherFont) SetMaterialDirty();
}

void UIText::SetFont(Font* font) {
    TextSettings changed = settings;
    changed.font = font;
    SetSettings(changed);
}

void UIText::SetFontSize(int size) {
    TextSettings changed = settings;
    changed.fontSize = size;
    SetSettings(changed);
}

const TextGenerator& UIText::Layout() const {
    generator.Populate(ShownText(), PixelAdjustedRect(), settings);
    return generator;
}

float UIText::PixelsPerUnit() const {
    const Canvas* canvas = GetCanvas();
    return canvas ? canvas->ScaleFactor() : 1;
}

Texture* UIText::MainTexture() const { return &GetFont().GetTexture(); }

LayoutSizes UIText::GetLayoutSizes(Axis axis) const {
    const bool isHeight = axis == Axis::Vertical;
    // Without best fit, the normal layout already has the height at the current width.
    if (isHeight && !settings.resizeTextForBestFit) return {0, Layout().Height(), -1};

    TextSettings plain = settings;
    plain.resizeTextForBestFit = false;
    // Best fit is switched off here, as it would make the preferred size depend on the current
    // one. The second generator keeps the real layout cached. For the width, a rectangle of width
    // 0 prevents wrapping.
    measure.Populate(ShownText(), {0, 0, isHeight ? GetRect().Size().x : 0, 0}, plain);
    return {0, isHeight ? measure.Height() : measure.Width(), -1};
}

void UIText::OnPopulateMesh(MeshBuilder& mesh) {
    // The handler must be in place before BuildMesh, which can itself cause the event.
    if (shownFont != &GetFont()) {
        if (shownFont) shownFont->textureRebuilt.Remove(this);
        shownFont = &GetFont();
        shownFont->textureRebuilt.Add(this, [this] {
            SetVerticesDirty();
            SetMaterialDirty();
        });
    }

    Layout();
    generator.BuildMesh(mesh, ShownColor(), PixelsPerUnit());
}

void UIText::OnDestroy() {
    // The font can outlive this text, and the handler refers to it.
    if (shownFont) shownFont->textureRebuilt.Remove(this);
}

}
