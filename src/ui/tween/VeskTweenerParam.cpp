/*
 * Implements the listener list of a tween and the parts of its record that rewind it and back up
 * its target. Copies of a record share one immutable listener list, which Add replaces instead of
 * changing.
 */
#include "ui/tween/VeskTweenerParam.h"

#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/core/UIRect.h"

namespace morvane {

void OnTweenerDelegate::Add(const TweenCallback& callback) {
    if (!callback) return;

    // Building a new list leaves other records, and a Raise in progress, with the listeners they
    // had.
    auto longer = callbacks ? *callbacks : std::vector<TweenCallback>();
    longer.push_back(callback);
    callbacks = std::make_shared<const std::vector<TweenCallback>>(std::move(longer));
}

void OnTweenerDelegate::Raise(const VeskTweenerParam& param, ETweenStatus status) const {
    if (!callbacks) return;

    const auto held = callbacks; // a listener may replace this delegate
    for (const TweenCallback& callback : *held) callback(param, status);
}

void VeskTweenerParam::Reset() {
    runtime = 0;
    started = false;
    tweeningValue = from;
    runtime_finalValue = finalValue;
    runtime_initialValue = initialValue;
    tweenerID = 0;
    runtimeLoop = 0;
}

VeskTweenerProperty VeskTweenerParam::BackUp() {
    if (m_Property.BackUp(GetTarget())) {
        // A new backup also undoes the exchange of these two that a pingpong tween makes after
        // each cycle.
        runtime_finalValue = finalValue;
        runtime_initialValue = initialValue;
    }
    return getBackup();
}

void BackUpSteps(std::vector<VeskTweenerParam>& steps, EngineObject& controller) {
    for (VeskTweenerParam& step : steps) {
        step.pController = &controller;
        if (step.property != ETweenPropertyType::Pivot) step.BackUp();
    }
    // Joining comes last, when the steps have their backups.
    JoinSteps(steps);
}

UIRect* VeskTweenerParam::GetRectTransform() const { return As<UIRect>(GetTransform()); }
AlphaGroup* VeskTweenerParam::GetCanvasGroup() const { return As<AlphaGroup>(GetController()); }

}
