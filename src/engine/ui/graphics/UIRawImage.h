#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace engine {

// Draws a texture or a region of it, or a plain coloured rectangle if it has none.
class UIRawImage : public Graphic {
    TYPE(UIRawImage, Graphic)
public:
    Texture* GetTexture() const { return texture.Get(); }
    void SetTexture(Texture* newTexture);
    const Rect& UVRect() const { return uvRect; }
    void SetUVRect(const Rect& part);

    Texture* MainTexture() const override { return texture.Get(); }
    void OnPopulateMesh(MeshBuilder& mesh) override;
    void SetNativeSize() override;

private:
    Ref<Texture> texture;
    Rect uvRect{0, 0, 1, 1};

    FIELDS(texture, uvRect)
};

}
