#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

enum class MotionAxial : int { All = 1, None = 2, x = 3, y = 4, z = 5 };
enum class MotionMode : int { Postion = 1, Rotation = 2, All = 3 };

struct SetUp {
    float sensitivity = 15, maxturnSpeed = 35, maxTilt = 35, posRate = 1.5f;
    float CertainXValue = -1, CertainYValue = -1, CertainZValue = -1;
    FIELDS(sensitivity, maxturnSpeed, maxTilt, posRate, CertainXValue, CertainYValue, CertainZValue)
};

// Carries the settings and the rest position with which the game's scripts move a target as the device tilts. It moves
// nothing itself.
class MobileScreenOrientation : public Component {
    TYPE(MobileScreenOrientation, Component)
public:
    MotionAxial MotionAxial1 = MotionAxial::y, MotionAxial2 = MotionAxial::None;
    MotionMode Mode = MotionMode::Rotation;
    SetUp SettingProperty;
    Ref<SceneObject> Target;
    Vector3 ReversePosition = Vector3::One; // the sign of the motion on each axis

    // The state of the motion, for the scripts.
    Vector3 m_MobileOrientation, m_tagerTransform, m_tagerPos;
    bool m_IsEnabled = true;
    Ref<Transform> m_Trans;
    Vector3 m_DefaultPos, m_DefaultRotation, m_EnableRotation;

    void EnableGyro();
    void DisableGyro() { m_IsEnabled = false; }
    void Reset() {}

    void Awake() override;

    FIELDS(MotionAxial1, MotionAxial2, Mode, SettingProperty, Target, ReversePosition)
};

}
