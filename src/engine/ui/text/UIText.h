#pragma once

#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/layout/Layout.h"
#include "engine/ui/text/TextGenerator.h"

namespace engine {

// Shows a text. With rich text on, these tags work: <color=#RRGGBB>, <color=red>, <b>, <i>, <size=20>.
class UIText : public Graphic, public ILayoutElement {
    TYPE(UIText, Graphic)
public:
    const std::string& GetText() const { return text; }
    // An equal text does nothing; for a different one the dirty steps are called at once, and may set it again.
    void SetText(const std::string& newText);

    const TextSettings& Settings() const { return settings; }
    void SetSettings(const TextSettings& newSettings);
    Font& GetFont() const { return settings.GetFont(); }
    void SetFont(Font* font);
    void SetFontSize(int size);

    // The shown text as it lies in the present rectangle; at any time.
    const TextGenerator& Layout() const;
    float PreferredWidth() const { return GetLayoutSizes(Axis::Horizontal).preferred; } // in one line
    float PreferredHeight() const { return GetLayoutSizes(Axis::Vertical).preferred; }  // as wide as it is now
    float PixelsPerUnit() const;                                                        // of the screen

    Texture* MainTexture() const override;
    void OnPopulateMesh(MeshBuilder& mesh) override;
    LayoutSizes GetLayoutSizes(Axis axis) const override;
    void OnDestroy() override;

protected:
    // What is laid out and drawn, if it is another text than the one it holds.
    virtual const std::string& ShownText() const { return text; }

    std::string text; // written directly, it dirties nothing

private:
    TextSettings settings;
    mutable TextGenerator generator, measure;
    Ref<Font> shownFont; // whose texture it watches

    FIELDS(text, settings)
};

}
