#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace engine {

// Draws the graphic on its object a second time, in one colour and a little aside, behind it.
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

// The same towards all four corners.
class Outline : public Shadow {
    TYPE(Outline, Shadow)
public:
    void ModifyMesh(MeshBuilder& mesh) override;
};

}
