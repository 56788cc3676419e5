#pragma once

#include "core/Engine.h"
#include "engine/base/Epoch.h"
#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "ui/tween/AnimatedProperty.h"

#include <optional>
#include <utility>

namespace morvane {

// Scales its object uniformly by a curve. In a list, `index` staggers the start if the curve has at least four keys.
class ScaleTween : public Component {
    TYPE(ScaleTween, Component)
public:
    AnimationCurve ScaleCurve; // without keys, the scale is 1
    float PlayDelay = 0;       // seconds; Play computes it from the index
    int index = 0;
    float DelayTime = 1; // the stagger from one index to the next, in times of the second-to-last key
    Callback<> OnComplete;

    void Play();
    void Stop(); // also resets the index and the delay
    void Clear() { Stop(); }
    void OnTweenCompleted(); // calls OnComplete, then stops unless the callback has played it again
    void DisableOnFinish() { m_IsCallOnce = true; } // Play does nothing until EnablePlay
    void EnablePlay() { m_IsCallOnce = false; }
    bool IsPlaying() const { return m_IsEnable; }

    void Awake() override;
    void OnPooled() override; // back to the authored values
    void Update() override;

private:
    VeskTweenerProperty ScaleAt(float time) const;
    AnimatedProperty::Target GetTarget() {
        return {this, ETweenPropertyType::Scale, true, false, false, ScaleAt(ScaleCurve.Length())};
    }
    void Show(float time) { m_Scale.Apply(GetTarget(), ScaleAt(time)); }

    AnimatedProperty m_Scale;
    float m_DelayTimer = 0, m_PlayTimer = 0;
    bool m_IsEnable = false, m_IsCallOnce = false;
    Epoch m_Uses;                                    // between two stays in the pool
    std::optional<std::pair<float, int>> m_Authored; // the delay and the index

    FIELDS(ScaleCurve, PlayDelay, index, DelayTime)
};

}
