#pragma once

#include "ui/widgets/text/LinkText.h"

// Mesh modifiers for texts. A text's triangle stream has six vertices for each glyph: upper left, upper right, lower
// right twice, lower left, upper left.

namespace morvane {

// Underlines the links of a LinkText. The lines sample the font's "*", so that they need no material of their own.
class UnderLine : public MeshModifier {
    TYPE(UnderLine, MeshModifier)
public:
    std::vector<Rect> m_Rects; // the boxes to underline; those of linkText if it is set
    Color32 lineColor{255, 255, 255};
    Ref<UIText> text; // whose font is used; null: the one on this object
    float underLineSpace = 1, underLineSize = 1;
    Ref<LinkText> linkText;

    void SetLinkText(LinkText* link);
    void UpdateRect();
    Vector2 GetUnderlineCharUV() const;
    void OnFontMaterialChanged();

    void Awake() override;
    void ModifyMesh(MeshBuilder& mesh) override;

private:
    std::vector<UIVertex> stream;

    FIELDS(m_Rects, lineColor, text, underLineSpace, underLineSize, linkText)
};

// Colours a text with a gradient between four corners. All glyphs of all lines form one run.
class ColorGradientText : public MeshModifier {
    TYPE(ColorGradientText, MeshModifier)
public:
    Color color1, color2, color3, color4; // clockwise from the upper left

    void ModifyVertices1(std::vector<UIVertex>& list) const; // across the whole text
    void ModifyVertices(std::vector<UIVertex>& list) const;  // across each glyph
    static void setColor(std::vector<UIVertex>& list, int index, const Color32& color) { list[index].color = color; }

    void ModifyMesh(MeshBuilder& mesh) override;

private:
    void ColorGlyph(std::vector<UIVertex>& list, int glyph, float left, float right) const;

    std::vector<UIVertex> stream;

    FIELDS(color1, color2, color3, color4)
};

}
