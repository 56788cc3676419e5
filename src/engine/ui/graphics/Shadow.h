#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace engine {

// Draws an offset, single-coloured copy behind the graphic on the same object.
class Shadow : public MeshModifier {
    TYPE(Shadow, MeshModifier)
public:
    const Color& EffectColor() const { return effectColor; }
    void SetEffectColor(const Color& color);
    const Vector2& EffectDistance() const { return effectDistance; }
    void SetEffectDistance(const Vector2& distance);

    void ModifyMesh(MeshBuilder& mesh) override { AddBehind(mesh, {{effectDistance}}); }

protected:
    void AddBehind(MeshBuilder& mesh, std::initializer_list<Vector2> offsets) const;

private:
    Color effectColor{0, 0, 0, 0.5f};
    Vector2 effectDistance{1, -1};
    bool useGraphicAlpha = true; // fades with the graphic

    FIELDS(effectColor, effectDistance, useGraphicAlpha)
};

// Draws four shadows, one toward each corner, to form an outline.
class Outline : public Shadow {
    TYPE(Outline, Shadow)
public:
    void ModifyMesh(MeshBuilder& mesh) override;
};

}
