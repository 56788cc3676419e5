#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace engine {

// Draws an offset, single-coloured copy behind the graphic on the same object.
class Shadow : public MeshModifier, public EffectLayer {
    TYPE(Shadow, MeshModifier)
public:
    const Color& EffectColor() const { return effectColor; }
    void SetEffectColor(const Color& color);
    Color ShownColor() const { return ToColor(SeenValue(EffectKind::Color)); } // with a running effect
    const Vector2& EffectDistance() const { return effectDistance; }
    void SetEffectDistance(const Vector2& distance);

    void ModifyMesh(MeshBuilder& mesh) override { AddBehind(mesh, {{effectDistance}}); }

    Vector4 OwnValue(EffectKind) const override { return ToVector4(effectColor); }
    void SetOwnValue(EffectKind, const Vector4& value) override { SetEffectColor(ToColor(value)); }

protected:
    void OnEffectChanged() override { MarkDirty(); }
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
