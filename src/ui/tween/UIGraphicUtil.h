#pragma once

#include "engine/scene/SceneObject.h"
#include "ui/tween/VeskTweenerProperty.h"

#include <optional>

namespace engine {
class AlphaGroup;
}

namespace morvane {

// The saved colour of a graphic or shadow effect, or (1, 1, 1, alpha) of an alpha group.
struct GraphicColor {
    Ref<Component> behaviour;
    VeskTweenerProperty color;
    bool hasLeft = false; // see LetGoOfMoved
};
using GraphicColors = std::vector<GraphicColor>;

// Saves, changes and restores the colours below a transform. Components that were destroyed or have left are skipped.
namespace UIGraphicUtil {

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

// Returns the alpha saved for that group. Empty if the list is null or does not have the group.
std::optional<float> SavedAlpha(const GraphicColors* vGraphic, const AlphaGroup& group);

void RecoverGraphic(const GraphicColors& vGraphic);
void UpdateGraphicColor(const GraphicColors& vGraphic, const Color& color); // leaves alpha groups alone

// Sets each alpha to the saved one times the factor. What is disabled or on a deactivated object gets the saved one: it
// may have been faded before, and must not come back half transparent.
void UpdateGraphicAlpha(const GraphicColors& vGraphic, float factor);

}

}
