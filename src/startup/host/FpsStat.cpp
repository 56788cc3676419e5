/*
 * Each call counts one frame; once more than 0.25 unscaled seconds have passed, the count is
 * divided by the time that really passed.
 */
#include "startup/host/FpsStat.h"

#include "engine/scene/Clock.h"

namespace morvane {

void FpsStat::Update() {
    constexpr double Interval = 0.25;
    ++m_nFrames;
    const double passed = theClock.unscaledTime - m_fLastInterval;
    if (passed <= Interval) return;

    fFps = static_cast<float>(m_nFrames / passed);
    m_nFrames = 0;
    m_fLastInterval = theClock.unscaledTime;
}

}
