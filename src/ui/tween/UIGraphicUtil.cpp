/*
 * Saves the own colours of components and later writes back those colours, one common colour or a
 * scaled alpha. It reads and sets own values, not the effects shown over them.
 */
#include "ui/tween/UIGraphicUtil.h"

#include "engine/ui/core/AlphaGroup.h"

namespace morvane {

static EffectLayer* ColorsOf(Component* behaviour) { // null without a colour
    return behaviour && !behaviour->Is<Transform>() ? As<EffectLayer>(behaviour) : nullptr;
}

void UIGraphicUtil::AddGraphic(GraphicColors& vGraphic, Component& behaviour) {
    const EffectLayer* colors = ColorsOf(&behaviour);
    if (!colors) return;

    vGraphic.emplace_back(&behaviour).color.setVector4(colors->OwnValue(EffectKind::Color));
}

void UIGraphicUtil::RecoverGraphic(const GraphicColors& vGraphic) {
    // The loop runs over a copy, because setting a colour calls the graphic's listeners, and they
    // may change the caller's list.
    for (const GraphicColor& entry : GraphicColors(vGraphic))
        if (EffectLayer* colors = ColorsOf(entry.behaviour.Get()))
            colors->SetOwnValue(EffectKind::Color, entry.color.toVector4());
}

void UIGraphicUtil::UpdateGraphicColor(const GraphicColors& vGraphic, const Color& color) {
    for (const GraphicColor& entry : GraphicColors(vGraphic))
        if (EffectLayer* colors = ColorsOf(entry.behaviour.Get()); colors && !As<AlphaGroup>(entry.behaviour))
            colors->SetOwnValue(EffectKind::Color, ToVector4(color));
}

void UIGraphicUtil::UpdateGraphicAlpha(const GraphicColors& vGraphic, float factor) {
    for (const GraphicColor& entry : GraphicColors(vGraphic)) {
        EffectLayer* colors = ColorsOf(entry.behaviour.Get());
        if (!colors || !entry.behaviour->IsActiveAndEnabled()) continue;

        Vector4 color = colors->OwnValue(EffectKind::Color);
        // The factor applies to the saved alpha, so repeated calls do not add up: 0.8 saved and a
        // factor of 0.5 give 0.4 every time.
        color.w = entry.color.toAlpha() * factor;
        colors->SetOwnValue(EffectKind::Color, color);
    }
}

}
