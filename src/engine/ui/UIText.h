#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/TextGenerator.h"

namespace engine {

// Shows a text. With rich text on, these tags work: <color=#RRGGBB>, <color=red>, <b>, <i>, <size=20>.
class UIText : public Graphic, public ILayoutElement {
    TYPE(UIText, Graphic)
public:
    const std::string& GetText() const { return text; }
    // An equal text does nothing; a different one calls the dirty steps at once, which may set it again.
    virtual void SetText(const std::string& newText);

    const TextSettings& Settings() const { return settings; }
    void SetSettings(const TextSettings& newSettings);
    Font& GetFont() const;
    void SetFont(Font* font);
    void SetFontSize(int size);

    // The text as laid out in the present rectangle; works at any time. A rectangle without width breaks no lines.
    const TextGenerator& Layout();
    float PreferredWidth() const { return GetLayoutSizes(Axis::Horizontal).preferred; } // unbroken
    float PreferredHeight() const { return GetLayoutSizes(Axis::Vertical).preferred; }  // at its present width
    float PixelsPerUnit() const;

    Texture* MainTexture() const override;
    void OnPopulateMesh(MeshBuilder& mesh) override;
    LayoutSizes GetLayoutSizes(Axis axis) const override;

    void OnEnable() override;
    void OnDisable() override;

protected:
    // The mesh of another text than the one it stores; dirties nothing.
    void PopulateMesh(MeshBuilder& mesh, const std::string& shownText);

    std::string text; // written directly, it dirties nothing

private:
    TextSettings settings;
    TextGenerator generator;

    FIELDS(text, settings)
};

}
