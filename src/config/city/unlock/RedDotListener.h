#pragma once

#include "core/Engine.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

// Hands a notification dot to the game's ARedDotManager, which then shows and hides it.
class RedDotListener : public Component {
    TYPE(RedDotListener, Component)
public:
    int RedType = 0, UIType = 0;
    Ref<SceneObject> RedObj;

    void ForceBind(); // call it after changing the fields, or if the manager came later
    void Awake() override { ForceBind(); }

    FIELDS(RedType, UIType, RedObj)
};

}
