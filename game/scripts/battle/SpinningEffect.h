#pragma once

#include "actor/FollowedTransform.h"
#include "framework/instance/AParticleController.h"

namespace morvane {

// The sample's simplest effect: a shape that spins until its time is up, and then returns to its pool.
class SpinningEffect : public AParticleController {
    TYPE(SpinningEffect, AParticleController)
public:
    Ref<Transform> spinner;
    float duration = 0; // seconds; 0 loops until the life time is over, or its owner recycles it
    FIELDS(spinner, duration)

    float Age() const { return m_fAge; }

    void BindSlot(const std::string& strSlot, const Vector3& offset, const Vector3& euler, ESlotBindBit bits) override;
    void BindSlot(Transform* pSlot, const Vector3& offset, const Vector3& euler, ESlotBindBit bits) override;
    void SetLifeTime(float seconds) override { m_fLifeLeft = seconds; }
    void SetPlayLifeTimeScale(float seconds, const Vector3& scale) override;
    void SetSpeed(float speed) override;
    void Pause() override { m_bPaused = true; }
    void Resume() override { m_bPaused = false; }
    void Play() override;
    bool IsLooping() override { return duration <= 0; }
    void OnFreezed(bool bFreezed) override { m_bPaused = bFreezed; }

    // It has no trails, and does not depend on its owner.
    void SetOwner(IUserData*) override {}
    void ResetTrails() override {}
    void EnableTrailEmitting(bool) override {}
    void SetDisableCheck(bool) override {}

    void OnPoolReady() override;
    void LateUpdate() override;

private:
    float m_fAge = 0, m_fSpeed = 1;
    float m_fLifeLeft = 0; // 0 or less: no limit
    bool m_bPaused = false;
    FollowedTransform m_Slot; // only its position is followed
    Vector3 m_Offset;
};

}
