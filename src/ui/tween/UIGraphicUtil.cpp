#include "ui/tween/UIGraphicUtil.h"

#include "engine/base/Assign.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/Shadow.h"
#include "framework/instance/AInstanceAble.h"
#include "ui/tween/EffectMemory.h"
#include "ui/tween/UICommonScaler.h"

namespace morvane {

bool UIGraphicUtil::HasColor(const Component& behaviour) {
    return behaviour.Is<AlphaGroup>() || behaviour.Is<Graphic>() || behaviour.Is<Shadow>();
}

Color UIGraphicUtil::ColorOf(const Component& behaviour) {
    if (const auto* group = As<AlphaGroup>(&behaviour)) return {1, 1, 1, group->alpha};
    if (const auto* graphic = As<Graphic>(&behaviour)) return UICommonScaler::ColorBeneath(*graphic);
    return static_cast<const Shadow&>(behaviour).EffectColor();
}

void UIGraphicUtil::SetColorOf(Component& behaviour, const Color& color) {
    if (auto* group = As<AlphaGroup>(&behaviour)) group->alpha = color.a;
    else if (auto* graphic = As<Graphic>(&behaviour)) graphic->SetColor(color);
    else if (auto* shadow = As<Shadow>(&behaviour)) shadow->SetEffectColor(color);
}

void UIGraphicUtil::AddGraphic(GraphicColors& vGraphic, Component& behaviour) {
    if (!HasColor(behaviour)) return;

    GraphicColor& entry = vGraphic.emplace_back();
    entry.behaviour = &behaviour;
    entry.shown = ColorOf(behaviour);
    entry.color.setColor(entry.shown);
}

// An idle instance already looks as its next user will find it.
static bool IsIdle(const SceneObject& object) {
    const AInstanceAble* instance = AInstanceAble::PooledInstanceOf(object);
    return instance && instance->IsRecyled();
}

void UIGraphicUtil::LetGoOfMoved(GraphicColors& vGraphic, const Transform& root, bool isRunning) {
    for (GraphicColor& entry : vGraphic) {
        Component* behaviour = entry.behaviour.Get();
        const bool hasLeft = behaviour && !behaviour->Owner().IsBelow(root.Owner());
        if (Assign(entry.hasLeft, hasLeft) && hasLeft && isRunning && !IsIdle(behaviour->Owner()) &&
            ColorOf(*behaviour) == entry.shown)
            SetColorOf(*behaviour, entry.color.toColor());
    }
}

static bool IsOurs(const GraphicColor& entry) { return entry.behaviour && !entry.hasLeft; }

static void UpdateRestOf(GraphicColor& entry) {
    const Color now = UIGraphicUtil::ColorOf(*entry.behaviour);
    if (now != entry.shown && now != entry.color.toColor()) entry.color.setColor(ColorAtRest(*entry.behaviour, true));
}

static void Show(GraphicColor& entry, const Color& color) {
    entry.shown = color;
    UIGraphicUtil::SetColorOf(*entry.behaviour, color);
}

void UIGraphicUtil::UpdateRest(GraphicColors& vGraphic) {
    for (GraphicColor& entry : vGraphic)
        if (IsOurs(entry)) UpdateRestOf(entry);
}

void UIGraphicUtil::RecoverGraphic(GraphicColors& vGraphic) {
    for (GraphicColor& entry : vGraphic) {
        if (!IsOurs(entry)) continue;

        UpdateRestOf(entry);
        Show(entry, entry.color.toColor());
    }
}

void UIGraphicUtil::UpdateGraphicColor(GraphicColors& vGraphic, const Color& color) {
    for (GraphicColor& entry : vGraphic) {
        if (!IsOurs(entry) || As<AlphaGroup>(entry.behaviour)) continue;

        UpdateRestOf(entry);
        Show(entry, color);
    }
}

// IsActiveAndEnabled would be false for the children of an object whose OnEnable starts the fade.
bool UIGraphicUtil::IsFaded(const Component& behaviour, const EngineObject* target) {
    return &behaviour == target || (behaviour.IsEnabled() && behaviour.Owner().IsActiveSelf());
}

void UIGraphicUtil::UpdateGraphicAlpha(GraphicColors& vGraphic, float factor, const EngineObject* target) {
    for (GraphicColor& entry : vGraphic) {
        if (!IsOurs(entry)) continue;

        entry.isFaded = IsFaded(*entry.behaviour, target);
        UpdateRestOf(entry);
        Color color = ColorOf(*entry.behaviour);
        color.a = entry.color.toAlpha() * (entry.isFaded ? factor : 1);
        Show(entry, color);
    }
}

}
