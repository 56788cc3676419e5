/*
 * Changes text meshes through their triangle stream: ModifyMesh copies the triangles out, clears
 * the mesh and writes the edited list back. One modifier appends two triangles below each link
 * box, coloured through their vertices and textured from a single point of a glyph. The other
 * recolours the existing vertices and relies on six of them per glyph.
 */
#include "ui/widgets/text/TextEffects.h"

#include "core/Logger.h"

namespace morvane {

REGISTER(UnderLine)
REGISTER(ColorGradientText)

// ---- UnderLine

void UnderLine::Awake() {
    if (!text) text = Owner().Get<UIText>();
    if (text) text->materialDirtied.Add(this, &UnderLine::OnFontMaterialChanged);
}

void UnderLine::SetLinkText(LinkText* link) {
    linkText = link;
    MarkDirty();
}

void UnderLine::UpdateRect() {
    if (!linkText) return;

    m_Rects.clear();
    for (const LinkText::HyperlinkInfo& link : linkText->GetLinkInfo())
        m_Rects.insert(m_Rects.end(), link.boxes.begin(), link.boxes.end());
}

Vector2 UnderLine::GetUnderlineCharUV() const {
    if (text && text->GetFont().Has('*'))
        return text->GetFont().Find('*', text->Settings().fontSize, text->Settings().fontStyle).uv.Center();

    Logger::Warning("GetCharacterInfo failed");
    return {};
}

void UnderLine::OnFontMaterialChanged() {
    // The text itself may contain no "*", so the glyph has to be requested in the size and style
    // that GetUnderlineCharUV looks up.
    if (text) text->GetFont().Request("*", text->Settings().fontSize, text->Settings().fontStyle);
}

void UnderLine::ModifyMesh(MeshBuilder& mesh) {
    mesh.GetTriangleStream(stream);
    mesh.Clear();

    const Vector2 uv = GetUnderlineCharUV();
    UpdateRect();
    for (const Rect& box : m_Rects) {
        // With y pointing up, box.y is the lower edge: for y = 10, a space of 1 and a size of 2,
        // the line reaches from 9 down to 7.
        const float left = box.x, right = box.Max().x, top = box.y - underLineSpace, bottom = top - underLineSize;
        for (const Vector2& corner :
            {Vector2{left, top}, {right, top}, {right, bottom}, {left, top}, {right, bottom}, {left, bottom}}) {
            UIVertex& vertex = stream.emplace_back();
            vertex.position = {corner.x, corner.y, 0};
            vertex.color = lineColor;
            vertex.uv0 = {uv.x, uv.y, 0, 0};
        }
    }
    mesh.AddTriangleStream(stream);
}

// ---- ColorGradientText

static constexpr int GlyphVertices = 6;

void ColorGradientText::ColorGlyph(std::vector<UIVertex>& list, int glyph, float left, float right) const {
    // `left` and `right` are shares of the gradient's width, from 0 to 1.
    const Color32 upperLeft = Lerp(color1, color2, left), upperRight = Lerp(color1, color2, right);
    const Color32 lowerLeft = Lerp(color4, color3, left), lowerRight = Lerp(color4, color3, right);

    int index = glyph * GlyphVertices;
    for (const Color32& corner : {upperLeft, upperRight, lowerRight, lowerRight, lowerLeft, upperLeft})
        setColor(list, index++, corner);
}

void ColorGradientText::ModifyVertices1(std::vector<UIVertex>& list) const {
    const int count = static_cast<int>(list.size()) / GlyphVertices;
    // Of 4 glyphs, the second spans 0.25 to 0.5, so neighbours meet in the same colour. With no
    // glyphs the loop does not run, and nothing is divided by 0.
    const auto share = [count](int glyph) { return static_cast<float>(glyph) / static_cast<float>(count); };
    for (int glyph = 0; glyph < count; ++glyph) ColorGlyph(list, glyph, share(glyph), share(glyph + 1));
}

void ColorGradientText::ModifyVertices(std::vector<UIVertex>& list) const {
    for (int glyph = 0; glyph < std::ssize(list) / GlyphVertices; ++glyph) ColorGlyph(list, glyph, 0, 1);
}

void ColorGradientText::ModifyMesh(MeshBuilder& mesh) {
    if (!IsActiveAndEnabled()) return;

    mesh.GetTriangleStream(stream);
    ModifyVertices1(stream);
    mesh.Clear();
    mesh.AddTriangleStream(stream);
}

}
