#pragma once

#include "engine/base/Event.h"
#include "framework/module/Singleton.h"

namespace morvane {

// Measures the frame rate, four times a second. The host calls it every frame.
class FpsStat : public Singleton<FpsStat> {
public:
    static inline engine::Callback<float> OnFps; // For the scripts; the system never calls it.
    float fFps = 0;

    void Update();

private:
    double m_fLastInterval = 0; // The time of the last measurement.
    int m_nFrames = 0;          // Frames since the last measurement.
};

}
