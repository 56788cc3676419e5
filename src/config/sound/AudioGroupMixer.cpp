/*
 * Turns a count of sounds into a smoothed volume factor: the count picks the direction, and Update
 * moves the curve time and eases the value after it.
 */
#include "config/sound/AudioGroupMixer.h"

#include "engine/math/Vector.h"

#include <algorithm>

namespace morvane {

static constexpr float MixerSmoothingPerSecond = 10;

void AudioGroupMixer::SetCurve(const AnimationCurve* curve) { m_Mixer = curve ? *curve : AnimationCurve(); }

void AudioGroupMixer::SetCounter(int counter) {
    m_nCounter = counter;
    m_eMixerState = counter > 0 ? EMixerStatus::MixerIn : EMixerStatus::MixerOut;
}

void AudioGroupMixer::Update(float fDelta) {
    if (!IsActive()) return;

    float change = m_eMixerState == EMixerStatus::MixerIn ? fDelta : -fDelta;
    m_fTime = std::clamp(m_fTime + change, 0.0f, m_Mixer.Length());

    // A frame of 0.02 s closes a fifth of the gap; from 0.1 s on the value lands on the curve.
    m_fMixerValue = Lerp(m_fMixerValue, m_Mixer.Evaluate(m_fTime), Clamp01(fDelta * MixerSmoothingPerSecond));
}

}
