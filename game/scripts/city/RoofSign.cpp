/*
 * Once layout is done, projects a point 7 units above the building onto the canvas and moves the
 * widget there.
 */
#include "city/RoofSign.h"

#include "engine/ui/core/UIRect.h"
#include "framework/module/BaseConfig.h"
#include "ui/UIKits.h"

#include <algorithm>

namespace morvane {

REGISTER(RoofSign)

void RoofSign::Rebuild(CanvasPhase phase) {
    constexpr Vector3 Height{0, 7, 0};
    const auto* parent = As<UIRect>(GetTransform().Parent());
    if (phase != CanvasPhase::PostLayout || !building || !parent) return;

    Vector3 point;
    if (!UIKits::WorldPosToUIPos(building->Position() + Height, false, point))
        return GetTransform().SetPosition(BaseConfig::INVAILD_POS);

    const auto screen = parent->WorldCorners(), label = UIRect::Of(Owner()).WorldCorners();
    const float width = label[2].x - label[0].x;
    // With a width of 100, the screen's edge at 1000 and the point at 980, the overshoot of 30
    // moves it to 950.
    point.x -= std::clamp(point.x + width / 2 - screen[2].x, 0.0f, width);
    GetTransform().SetPosition(point);
}

}
