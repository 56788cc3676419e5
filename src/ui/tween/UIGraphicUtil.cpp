#include "ui/tween/UIGraphicUtil.h"

#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/Shadow.h"

namespace morvane {

static std::optional<Color> ColorOf(Component* behaviour) {
    if (auto* group = As<AlphaGroup>(behaviour)) return Color{1, 1, 1, group->alpha};
    if (auto* graphic = As<Graphic>(behaviour)) return graphic->GetColor();
    if (auto* shadow = As<Shadow>(behaviour)) return shadow->EffectColor();
    return std::nullopt;
}

static void SetColorOf(Component* behaviour, const Color& color) {
    if (auto* group = As<AlphaGroup>(behaviour)) group->alpha = color.a;
    else if (auto* graphic = As<Graphic>(behaviour)) graphic->SetColor(color);
    else if (auto* shadow = As<Shadow>(behaviour)) shadow->SetEffectColor(color);
}

void UIGraphicUtil::AddGraphic(GraphicColors& vGraphic, Component& behaviour) {
    if (auto color = ColorOf(&behaviour)) vGraphic.push_back({&behaviour, {color->r, color->g, color->b, color->a}});
}

std::optional<float> UIGraphicUtil::SavedAlpha(const GraphicColors* vGraphic, const AlphaGroup& group) {
    if (!vGraphic) return std::nullopt;

    for (const auto& [behaviour, color] : *vGraphic)
        if (behaviour.Get() == &group) return color.toAlpha();
    return std::nullopt;
}

void UIGraphicUtil::RecoverGraphic(const GraphicColors& vGraphic) {
    for (const auto& [behaviour, color] : vGraphic) SetColorOf(behaviour.Get(), color.toColor());
}

void UIGraphicUtil::UpdateGraphicColor(const GraphicColors& vGraphic, const Color& color) {
    for (const GraphicColor& entry : vGraphic)
        if (!As<AlphaGroup>(entry.behaviour)) SetColorOf(entry.behaviour.Get(), color);
}

void UIGraphicUtil::UpdateGraphicAlpha(const GraphicColors& vGraphic, float factor) {
    for (const auto& [behaviour, saved] : vGraphic) {
        if (!behaviour) continue;

        // IsActiveAndEnabled would be false for the children of an object whose OnEnable starts the fade.
        const bool isFaded = behaviour->IsEnabled() && behaviour->Owner().IsActiveSelf();
        Color color = *ColorOf(behaviour.Get());
        color.a = saved.toAlpha() * (isFaded ? factor : 1);
        SetColorOf(behaviour.Get(), color);
    }
}

}
