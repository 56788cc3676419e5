#pragma once

#include "core/Engine.h"
#include "engine/render/Sprite.h"
#include "engine/ui/graphics/UIImage.h"

namespace morvane {

// A sliced image whose centre keeps its size while its borders stretch, for a frame with an ornament or an arrow. Of
// another type, or without borders, it draws like a plain image.
class InvSlicedImage : public UIImage {
    TYPE(InvSlicedImage, UIImage)
public:
    float horizontalCenter = 0.5f, verticalCenter = 0.5f; // the shares of the stretch for the left and bottom borders

    Sprite* activeSprite() const { return m_OverrideSprite ? m_OverrideSprite.Get() : GetSprite(); }
    static void AddQuad(MeshBuilder& mesh, const Vector2& posMin, const Vector2& posMax, const Color32& color,
        const Vector2& uvMin, const Vector2& uvMax);
    Vector4 GetAdjustedBorders(Vector4 border, const Rect& adjustedRect) const; // scaled to fit that rectangle

    void OnPopulateMesh(MeshBuilder& mesh) override;

private:
    Ref<Sprite> m_OverrideSprite;

    FIELDS(horizontalCenter, verticalCenter, m_OverrideSprite)
};

}
