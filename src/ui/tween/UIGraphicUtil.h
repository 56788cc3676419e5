#pragma once

#include "engine/scene/SceneObject.h"
#include "ui/tween/VeskTweenerProperty.h"

namespace morvane {

// The colour at rest of a graphic or shadow effect, or (1, 1, 1, alpha) of an alpha group.
struct GraphicColor {
    Ref<Component> behaviour;
    VeskTweenerProperty color;
    Color shown;          // the one written last
    bool isFaded = true;  // see UpdateGraphicAlpha
    bool hasLeft = false; // see LetGoOfMoved

    const Component* GetBehaviour() const { return behaviour.Get(); }
};
using GraphicColors = std::vector<GraphicColor>;

// Saves, changes and restores the colours below a transform. Components that were destroyed or have left are skipped.
// A colour that anything else has set since the last change is the new one at rest.
namespace UIGraphicUtil {

bool HasColor(const Component& behaviour);
Color ColorOf(const Component& behaviour); // without the tint of a press
void SetColorOf(Component& behaviour, const Color& color);
void AddGraphic(GraphicColors& vGraphic, Component& behaviour); // ignores a component without a colour

// Replaces the contents with the colours of all T on and below the transform, including inactive ones.
template<class T> GraphicColors& BackupGraphic(GraphicColors& vGraphic, const Transform* pTrans) {
    vGraphic.clear();
    if (pTrans)
        for (T* behaviour : pTrans->Owner().GetAllInChildren<T>(true)) AddGraphic(vGraphic, *behaviour);
    return vGraphic;
}

// Finds the graphics that are no longer below the transform: they belong to others now. With `isRunning`, those that
// have left since the last call get their own colour back.
void LetGoOfMoved(GraphicColors& vGraphic, const Transform& root, bool isRunning);

void UpdateRest(GraphicColors& vGraphic); // finds the colours that anything else has set; the next three do so, too
void RecoverGraphic(GraphicColors& vGraphic);
void UpdateGraphicColor(GraphicColors& vGraphic, const Color& color); // leaves alpha groups alone

// Sets each alpha to the one at rest times the factor. What is disabled or on a deactivated object gets the one at
// rest, except `target`: it may have been faded before, and must not come back half transparent.
void UpdateGraphicAlpha(GraphicColors& vGraphic, float factor, const EngineObject* target = nullptr);
bool IsFaded(const Component& behaviour, const EngineObject* target);

}

}
