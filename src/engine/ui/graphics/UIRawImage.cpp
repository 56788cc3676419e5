/*
 * Draws one quad across the pixel-adjusted rectangle, with the UV rectangle choosing the texture
 * region. The setters ignore equal values and otherwise mark the mesh, or the mesh and material,
 * for rebuilding.
 */
#include "engine/ui/graphics/UIRawImage.h"

#include "engine/render/Texture.h"

namespace engine {

REGISTER(UIRawImage)

void UIRawImage::SetTexture(Texture* newTexture) {
    if (texture == newTexture) return;
    texture = newTexture;
    SetVerticesDirty();
    SetMaterialDirty();
}

void UIRawImage::SetUVRect(const Rect& part) {
    if (uvRect == part) return;
    uvRect = part;
    SetVerticesDirty();
}

void UIRawImage::OnPopulateMesh(MeshBuilder& mesh) {
    mesh.Clear();
    mesh.AddQuad(PixelAdjustedRect(), ShownColor(), uvRect);
    mesh.MarkOneColored();
}

void UIRawImage::SetNativeSize() {
    if (!texture) return;
    // Both anchors must coincide for the size delta to be the actual size. A texture 512 wide with
    // a UV width of 0.5 gives 256.
    GetRect().SetAnchors(GetRect().AnchorMin(), GetRect().AnchorMin());
    GetRect().SetSizeDelta(Scale(texture->Size(), uvRect.Size()));
}

}
