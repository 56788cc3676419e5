#pragma once

#include "core/Engine.h"
#include "engine/render/Camera.h"
#include "engine/ui/core/CanvasScaler.h"

namespace morvane {

// Hands the game's UI framework its panel table, canvas, roots and camera.
class UISystem : public Component {
    TYPE(UISystem, Component)
public:
    std::string uiConfig = "Assets/Datas/Config/UIConfig.asset";
    Ref<Canvas> rootCanvas;
    Ref<UIRect> Root;                     // The static root.
    std::vector<Ref<UIRect>> DynamicRoot; // Indexed by sort order.
    Ref<CanvasScaler> contentScaler;
    Ref<Camera> uiCamera;

    FIELDS(uiConfig, rootCanvas, Root, DynamicRoot, contentScaler, uiCamera)
};

}
