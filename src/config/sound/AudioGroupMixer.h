#pragma once

#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"

namespace morvane {

enum class EMixerStatus : uint8_t { None, MixerIn, MixerOut };

// The volume factor of one mixer group. It runs forward along its curve while the group is in and backward while it is
// out, so the curve's first value is the ducked level and its last the full one.
class AudioGroupMixer {
public:
    void SetCurve(const AnimationCurve* curve);
    void SetOrder(int order) { m_nOrder = order; }
    int GetOrder() const { return m_nOrder; }

    // The number of sounds in the group this frame. The group is in while it is above 0.
    int GetCounter() const { return m_nCounter; }
    void SetCounter(int counter);
    void AddCounter(int count) { SetCounter(m_nCounter + count); }
    void MixerIn() { m_eMixerState = EMixerStatus::MixerIn; }
    void MixerOut() { m_eMixerState = EMixerStatus::MixerOut; }

    float GetMixer() const { return IsActive() ? m_fMixerValue : 1; }
    void Update(float fDelta);

private:
    bool IsActive() const { return m_Mixer.Length() > 0 && m_eMixerState != EMixerStatus::None; }

    AnimationCurve m_Mixer;
    int m_nOrder = 0, m_nCounter = 0;
    float m_fTime = 0, m_fMixerValue = 0;
    EMixerStatus m_eMixerState = EMixerStatus::None;
};

}
