/*
 * Drives an object's uniform scale along a curve. Play resets both timers and shows the curve's
 * start, Update first uses up the delay and then the curve, and OnTweenCompleted reports the end.
 * Pooling restores the authored delay and index, which playing and stopping overwrite.
 */
#include "ui/widgets/motion/ScaleTween.h"

#include "engine/scene/Clock.h"
#include "engine/scene/Transform.h"
#include "framework/instance/PooledPart.h"

#include <tuple>

namespace morvane {

REGISTER(ScaleTween)

VeskTweenerProperty ScaleTween::ScaleAt(float time) const {
    const float scale = ScaleCurve.keys.empty() ? 1 : ScaleCurve.Evaluate(time);
    return {scale, scale, scale};
}

void ScaleTween::Play() {
    if (m_IsCallOnce) return;

    m_Scale.BackUp(GetTarget());
    m_DelayTimer = m_PlayTimer = 0;
    m_IsEnable = true;
    const auto& keys = ScaleCurve.keys;
    // With DelayTime 1 and a second-to-last key at 0.3 s, index 1 starts at once and index 3 after
    // 0.6 s.
    if (index > 0 && keys.size() >= 4)
        PlayDelay = DelayTime * static_cast<float>(index - 1) * keys[keys.size() - 2].time;
    Show(0);
}

void ScaleTween::Stop() {
    m_Scale.Keep();
    m_DelayTimer = m_PlayTimer = PlayDelay = 0;
    m_IsEnable = false;
    index = 0;
}

void ScaleTween::Awake() { m_Authored.emplace(PlayDelay, index); }

void ScaleTween::OnPooled() {
    m_Uses.Next();
    m_Scale.Forget();                                                       // the whole instance is put back
    // Stop zeroes both values, so they are read before it and written back after.
    const auto authored = m_Authored.value_or(std::pair(PlayDelay, index)); // it may have stayed hidden
    Stop();
    std::tie(PlayDelay, index) = authored;
    EnablePlay();
    DropOutside(*this, OnComplete);
}

void ScaleTween::OnTweenCompleted() {
    const Ref<ScaleTween> self = this;
    const Epoch::Mark use = m_Uses.Now();
    // The callback may replace itself, destroy this component or play it again, so a copy is
    // called.
    const Callback<> completed = OnComplete;
    m_IsEnable = false;
    completed();
    if (self && use && !m_IsEnable) Stop();
}

void ScaleTween::Update() {
    if (!m_IsEnable) return;

    m_DelayTimer += theClock.deltaTime;
    if (m_DelayTimer < PlayDelay) return;

    Show(m_PlayTimer);
    m_PlayTimer += theClock.deltaTime;
    if (m_PlayTimer < ScaleCurve.Length()) return;

    Show(ScaleCurve.Length());
    m_Scale.Keep();
    OnTweenCompleted();
}

}
