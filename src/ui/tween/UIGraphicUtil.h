#pragma once

#include "engine/scene/SceneObject.h"
#include "ui/tween/VeskTweenerProperty.h"

#include <vector>

namespace morvane {

// The own colour of a graphic or shadow, or (1, 1, 1, alpha) of an alpha group.
struct GraphicColor {
    Ref<Component> behaviour;
    VeskTweenerProperty color;
};
using GraphicColors = std::vector<GraphicColor>;

// Saves, changes and restores the colours below a transform. Components that were destroyed since are skipped.
namespace UIGraphicUtil {

void AddGraphic(GraphicColors& vGraphic, Component& behaviour); // ignores a component without a colour

// Replaces the contents with the colours of all T on and below the transform, including inactive ones.
template<class T> GraphicColors& BackupGraphic(GraphicColors& vGraphic, const Transform* pTrans) {
    vGraphic.clear();
    if (pTrans)
        for (T* behaviour : pTrans->Owner().GetAllInChildren<T>(true)) AddGraphic(vGraphic, *behaviour);
    return vGraphic;
}

void RecoverGraphic(const GraphicColors& vGraphic);
void UpdateGraphicColor(const GraphicColors& vGraphic, const Color& color); // leaves alpha groups alone
void UpdateGraphicAlpha(const GraphicColors& vGraphic, float factor);       // of the saved alpha; only what is active

}

}
