#pragma once

#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"

namespace morvane {

class ISound;

// The fade of one sound from a start level to an end level, linear or along a curve over seconds.
class AudioFadeCurve {
public:
    void Start(const AnimationCurve* curve, float fStart, float fEnd, bool bOverClear); // no keys: linear over 1 s
    void Start(float fTime, float fStart, float fEnd, bool bOverClear);                 // 0 or less: 0.5 s
    void Clear();

    bool IsFading() const { return m_bFading; }
    bool IsFadeingIn() const { return m_bFading && m_fStart < m_fEnd; }
    bool IsFadeingOut() const { return m_bFading && m_fStart > m_fEnd; }
    void SetOverClear(bool bOverClear) { m_bOverClear = bOverClear; }
    bool IsOverClear() const { return m_bOverClear; }

    // Advances the fade and sets the sound's fade level. Returns true while the fade goes on.
    bool Evaluate(ISound& snd, float fDeltaTime);
    float Level() const; // at the time reached; 1 for a fade without length

private:
    void Begin(float duration, float fStart, float fEnd, bool bOverClear);

    AnimationCurve m_curve; // linear without keys
    float m_fRuntime = 0, m_fDuration = 0;
    float m_fStart = 0, m_fEnd = 1;
    bool m_bOverClear = false, m_bFading = false;
};

}
