#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace engine {

// Shows a texture, or a part of it. Without one, its rectangle in one colour.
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
