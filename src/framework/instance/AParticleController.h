#pragma once

#include "framework/instance/AInstanceAble.h"

namespace morvane {

enum class ESlotBindBit : uint8_t { None = 0, Position = 1, Rotation = 2, Scale = 4, TerrainY = 8, All = 7 };

// The game's interface to a particle effect.
class AParticleController : public AInstanceAble {
    TYPE(AParticleController, AInstanceAble)
public:
    // Makes the effect follow a transform, given directly or by its name in DyncmicTransformCollects. `bitType` selects
    // what it follows.
    virtual void BindSlot(
        const std::string& strSlot, const Vector3& offset, const Vector3& euler, ESlotBindBit bitType) = 0;
    virtual void BindSlot(Transform* pSlot, const Vector3& offset, const Vector3& euler, ESlotBindBit bitType) = 0;
    virtual void SetOwner(IUserData* pNode) = 0;
    virtual void SetLifeTime(float liftTime) = 0; // seconds
    virtual void SetPlayLifeTimeScale(float fLifeTime, const Vector3& scale) = 0;
    virtual void Pause() = 0;
    virtual void Resume() = 0;
    virtual void Play() = 0; // restarts the effect
    virtual void SetSpeed(float fSpeed) = 0;
    virtual void ResetTrails() = 0;
    virtual void EnableTrailEmitting(bool bEnable) = 0;
    virtual void SetDisableCheck(bool bDisableCheck) = 0; // whether it reacts to being disabled
    virtual bool IsLooping() = 0;
};

}
