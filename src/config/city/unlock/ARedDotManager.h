#pragma once

#include "framework/module/AModule.h"

#include <functional>

namespace engine {
class SceneObject;
}

namespace morvane {

// Base of the game's module for notification dots. A dot is known by its UI type and its own type. Dots are not unbound
// when they are destroyed: keep them as Refs.
class ARedDotManager : public AModule {
    TYPE(ARedDotManager, AModule)
public:
    virtual void BindRedDotGameObject(int uiType, int dotType, SceneObject* reddot) = 0;
    virtual void UnBindRedDotGameObject(int ui, int type, SceneObject* reddot) = 0;
    virtual void OnRedDotClickedCB(int ui, int type) = 0;
    virtual void UpdateRedDot(int ui, int type) = 0;
    // `condition` returns whether the dot is to be shown. With isIgnoreClick a click does not hide it.
    virtual void Register(int ui, int type, std::function<bool()> condition, bool isIgnoreClick) = 0;
};

}
