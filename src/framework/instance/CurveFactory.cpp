/*
 * Advances each curve by the frame time and hands its value to the callback. A null callback marks
 * an entry as ended, and entries are erased only after the loop in Update. Callbacks may therefore
 * call Play and Stop, even on their own curve.
 */
#include "framework/instance/CurveFactory.h"

#include "engine/scene/Clock.h"

namespace morvane {

REGISTER(CurveFactory)

bool CurveFactory::CurveData::Update() {
    const CurveFuncHanlder handler = onCallback; // a copy: the callback may stop or replace this curve
    if (!handler || curve.keys.empty()) return false;

    if (running > duration) {
        // With loop = 2 and a wrapping curve, the first overrun restarts at 0 and the second makes
        // the last call. Without wrapping, the second overrun is simply the next update.
        if (loop > 0 && --loop == 0) {
            handler(curve.Evaluate(running), true, userParam);
            return false;
        }
        if (curve.postWrapMode == WrapMode::Loop || curve.postWrapMode == WrapMode::PingPong) running = 0;
    }

    running += timeScale ? theClock.deltaTime : theClock.unscaledDeltaTime;
    return !handler(curve.Evaluate(running), false, userParam);
}

void CurveFactory::Play(const std::string& name, CurveData data) {
    Stop(name);
    m_vDatas.push_back(std::make_unique<Entry>(Entry{name, std::move(data)}));
}

// Only marks the entry; Update removes it after its loop.
void CurveFactory::Stop(std::string_view name) {
    for (auto& entry : m_vDatas)
        if (entry->name == name) entry->data.onCallback = nullptr;
}

void CurveFactory::OnDestroy() {
    for (auto& entry : m_vDatas) entry->data.onCallback = nullptr;
}

void CurveFactory::Update(float) {
    // The count is fixed first, so a curve started by a callback begins in the next frame. `data`
    // stays valid when Play grows the vector, because the entries are held by pointer.
    for (size_t i = 0, count = m_vDatas.size(); i < count; ++i) {
        CurveData& data = m_vDatas[i]->data;
        if (!data.Update()) data.onCallback = nullptr;
    }
    std::erase_if(m_vDatas, [](auto& entry) { return !entry->data.onCallback; });
}

}
