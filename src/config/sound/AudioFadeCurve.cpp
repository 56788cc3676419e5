/*
 * Moves a sound's fade level from one value to another over time, evenly or shaped by a curve.
 * Both Start overloads go through Begin, which rewinds the clock; Evaluate then advances it and
 * passes the level to the sound until the duration is reached.
 */
#include "config/sound/AudioFadeCurve.h"

#include "config/sound/ISound.h"
#include "engine/math/Vector.h"

#include <algorithm>

namespace morvane {

static constexpr float FadeSecondsWithoutCurve = 1, FadeSecondsWithoutTime = 0.5f;

void AudioFadeCurve::Start(const AnimationCurve* curve, float fStart, float fEnd, bool bOverClear) {
    if (!curve || curve->keys.empty()) return Start(FadeSecondsWithoutCurve, fStart, fEnd, bOverClear);

    // The fade keeps its own copy, so the caller's curve may change or go away meanwhile.
    m_curve = *curve;
    Begin(curve->Length(), fStart, fEnd, bOverClear);
}

void AudioFadeCurve::Start(float fTime, float fStart, float fEnd, bool bOverClear) {
    m_curve.keys.clear();
    Begin(fTime > 0 ? fTime : FadeSecondsWithoutTime, fStart, fEnd, bOverClear);
}

void AudioFadeCurve::Clear() {
    m_curve.keys.clear();
    Begin(0, 0, 1, false);
    // Begin switches the fade on, so this has to come after it.
    m_bFading = false;
}

void AudioFadeCurve::Begin(float duration, float fStart, float fEnd, bool bOverClear) {
    m_fRuntime = 0;
    m_fDuration = duration;
    m_fStart = fStart;
    m_fEnd = fEnd;
    m_bOverClear = bOverClear;
    m_bFading = true;
}

bool AudioFadeCurve::Evaluate(ISound& snd, float fDeltaTime) {
    if (!m_bFading || !(m_fDuration > 0)) return false;
    // A pause holds the clock, yet the fade still counts as going on.
    if (snd.IsPause()) return true;

    m_fRuntime += fDeltaTime;
    snd.SetFadeLevel(Level());
    m_bFading = m_fRuntime < m_fDuration;
    return m_bFading;
}

float AudioFadeCurve::Level() const {
    if (!(m_fDuration > 0)) return 1;

    float a = m_curve.keys.empty() ? Clamp01(m_fRuntime / m_fDuration) : m_curve.Evaluate(m_fRuntime);
    // Fading from 0.2 to 1 over 2 s without a curve, 0.5 s gives a = 0.25 and a level of 0.4.
    return m_fStart * (1 - a) + a * m_fEnd;
}

}
