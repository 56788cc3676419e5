#pragma once

#include "config/city/unlock/ARedDotManager.h"
#include "engine/base/Event.h"

#include <map>

namespace morvane {

// The sample game's notification dots. A dot shows while its condition holds, until it is clicked. Call UpdateRedDot
// when a condition may have changed; one that has been false in between shows its dot again.
class RedDots : public ARedDotManager {
    TYPE(RedDots, ARedDotManager)
public:
    void Register(int ui, int dotType, std::function<bool()> condition, bool isIgnoreClick) override;
    void BindRedDotGameObject(int uiType, int dotType, SceneObject* reddot) override;
    void UnBindRedDotGameObject(int ui, int dotType, SceneObject* reddot) override;
    void UpdateRedDot(int ui, int dotType) override;
    void OnRedDotClickedCB(int ui, int dotType) override;

    void Awake() override {}
    void OnDestroy() override { dots.clear(); }

private:
    struct Dot {
        std::function<bool()> condition;
        bool ignoresClicks = false, wasClicked = false;
        Listeners<SceneObject> objects;
    };

    std::map<std::pair<int, int>, Dot> dots; // by UI type and dot type
};

}
