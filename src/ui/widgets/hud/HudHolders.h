#pragma once

#include "engine/ui/graphics/UIRawImage.h"
#include "framework/instance/AInstanceAble.h"

// Components that only carry settings for the game's scripts.

namespace morvane {

// The pooled instance of an object's floating health display.
class ObjectHudHp : public AInstanceAble {
    TYPE(ObjectHudHp, AInstanceAble)
public:
    float fShowDuration = 9999; // seconds

    FIELDS(fShowDuration)
};

// An image that shows a model, with the model's and the camera's placement. Rotations are Euler angles.
class HUDImage : public UIRawImage {
    TYPE(HUDImage, UIRawImage)
public:
    std::string playAction = "idle";
    Vector3 ModelPos, ModelScale, ModelRotate;
    bool hasTransparentShadow = true;
    Vector3 CameraPos, CameraRotate;
    float CameraFOV = 45;

    FIELDS(playAction, ModelPos, ModelScale, ModelRotate, hasTransparentShadow, CameraPos, CameraRotate, CameraFOV)
};

}
