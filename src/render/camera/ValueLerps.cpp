#include "render/camera/ValueLerps.h"

#include "core/BaseUtil.h"

namespace morvane {

// The difference is signed on purpose: an upward ping-pong jumps to its target at once and eases only on the way back.
void FloatLerp::Update(float fTime) {
    Approach(fTime);
    if (value - toValue <= TurnTolerance) TurnBack();
}

bool FloatLerp::IsArrived(float factor) const { return std::abs(value - toValue) <= factor; }

void Vector3Lerp::Update(float fTime) {
    Approach(fTime);
    if (SquaredLength(value - toValue) <= TurnTolerance) TurnBack();
}

bool Vector3Lerp::IsArrived(int axis, float factor) const {
    const Vector3 left = BaseUtil::AbsVector3(value - toValue);
    switch (axis) {
    case 0: return left.x <= factor;
    case 1: return left.y <= factor;
    case 2: return left.z <= factor;
    default: return left.x <= factor && left.y <= factor && left.z <= factor;
    }
}

}
