#pragma once

#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/layout/Layout.h"
#include "engine/ui/text/TextGenerator.h"

namespace engine {

// Draws a text. With rich text enabled, it supports the tags <color=#RRGGBB>, <color=red>, <b>, <i> and <size=20>.
class UIText : public Graphic, public ILayoutElement {
    TYPE(UIText, Graphic)
public:
    const std::string& GetText() const { return text; }
    // Does nothing for an equal string. Otherwise calls the Set...Dirty methods at once, which may set the text again.
    void SetText(const std::string& newText);

    const TextSettings& Settings() const { return settings; }
    void SetSettings(const TextSettings& newSettings);
    Font& GetFont() const { return settings.GetFont(); }
    void SetFont(Font* font);
    void SetFontSize(int size);

    // Returns the layout of the shown text in the current rectangle. It is up to date even before the canvas pass.
    const TextGenerator& Layout() const;
    float PreferredWidth() const { return GetLayoutSizes(Axis::Horizontal).preferred; } // without wrapping
    float PreferredHeight() const { return GetLayoutSizes(Axis::Vertical).preferred; }  // wrapped at the current width
    float PixelsPerUnit() const;                                                        // screen pixels per unit

    Texture* MainTexture() const override;
    void OnPopulateMesh(MeshBuilder& mesh) override;
    LayoutSizes GetLayoutSizes(Axis axis) const override;
    void OnDestroy() override;

protected:
    // Override to lay out and draw a string other than `text`.
    virtual const std::string& ShownText() const { return text; }

    std::string text; // assigning it directly marks nothing dirty

private:
    TextSettings settings;
    mutable TextGenerator generator, measure;
    Ref<Font> shownFont; // the font whose textureRebuilt this listens to

    FIELDS(text, settings)
};

}
