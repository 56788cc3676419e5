#pragma once

#include "framework/module/AFramework.h"

namespace morvane {

// A framework without a game.
class BareFramework : public AFramework {
    TYPE(BareFramework, AFramework)
public:
    Transform* GetCameraControllerTransform() override { return nullptr; }
};

}
