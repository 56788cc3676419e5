/*
 * Turns a sprite into a four-cornered mesh, with its texture passed in the property block so that
 * one material can serve many sprites. The corners are computed in SetSprite, so later changes to
 * the sprite's rect, pivot or padding need another call.
 */
#include "engine/render/SpriteRenderer.h"

#include "engine/scene/Destroy.h"

namespace engine {

REGISTER(SpriteRenderer)

static Material& SpriteMaterial() {
    static Ref<Material> material;
    if (!material) material = &Material::Make("Sprite", Shader::Colored());
    return *material;
}

void SpriteRenderer::SetSprite(Sprite* newSprite) {
    sprite = newSprite;
    if (!sprite) return;

    const Vector2 size = sprite->rect.Size();
    const Vector4& padding = sprite->padding;
    auto corner = [&](float x, float y) {
        // With size 100 by 50, a centred pivot and 100 pixels per unit, corner (0, 0) lands at
        // (-0.5, -0.25).
        const Vector2 place = (Vector2{x, y} - Scale(size, sprite->pivot)) / sprite->pixelsPerUnit;
        return Vector3{place.x, place.y, 0};
    };
    const float left = padding.x, bottom = padding.y, right = size.x - padding.z, top = size.y - padding.w;

    if (!mesh) mesh = &Mesh::Make("Sprite", {}, {0, 1, 2, 2, 3, 0});
    mesh->vertices = {corner(left, bottom), corner(left, top), corner(right, top), corner(right, bottom)};
    const Vector2 from = sprite->OuterUV().Min(), to = sprite->OuterUV().Max();
    mesh->uvs[0] = {{from.x, from.y, 0, 0}, {from.x, to.y, 0, 0}, {to.x, to.y, 0, 0}, {to.x, from.y, 0, 0}};
    mesh->RecalculateBounds();

    if (!SharedMaterial()) SetSharedMaterial(&SpriteMaterial());
    // Replaces the whole block, so values set earlier with SetProperty are lost.
    SetPropertyBlock({{"_MainTex", Ref<Texture>(sprite->texture)}});
}

void SpriteRenderer::OnDestroy() {
    DestroyNow(mesh.Get());
    Renderer::OnDestroy();
}

}
