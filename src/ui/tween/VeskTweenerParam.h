#pragma once

#include "core/UserData.h"
#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"
#include "ui/tween/AnimatedProperty.h"
#include "ui/tween/VeskTweenUtil.h"

namespace engine {
class AlphaGroup;
class UIRect;
}

namespace morvane {

struct VeskTweenerParam;

enum class ETweenStatus : int { Start, Steping, Complete };

using TweenCallback = Callback<const VeskTweenerParam&, ETweenStatus>;

// The listeners of a tween, called in order. Copies share the list until one of them adds to it.
class OnTweenerDelegate {
public:
    OnTweenerDelegate() = default;
    OnTweenerDelegate(const TweenCallback& callback) { Add(callback); }

    void Add(const TweenCallback& callback);
    void Raise(const VeskTweenerParam& param, ETweenStatus status) const;
    explicit operator bool() const { return callbacks != nullptr; }

private:
    std::shared_ptr<const std::vector<TweenCallback>> callbacks;
};

// Describes one tween: a property of an object that moves from one value to another. It is a value: VeskTweenerManager
// runs a copy, and the caller's record keeps the id and the backup.
//
//     VeskTweenerParam pop(&icon, 0.3f, {0, 0, 1}, {1, 1, 1}, EEaseType::VESK_BACK, EQuationType::VESK_EASE_OUT, 0);
//     pop.property = ETweenPropertyType::Scale;
//     VeskTweenerManager::getInstance().addTween(pop, 0);
struct VeskTweenerParam {
    VeskTweenerParam() = default;
    VeskTweenerParam(EngineObject* pController, float ptime, const VeskTweenerProperty& from,
        const VeskTweenerProperty& to, EEaseType ptransition, EQuationType pequation, float delay)
        : from(from), to(to), time(ptime), transition(ptransition), equation(pequation), delay(delay),
          pController(pController), tweeningValue(from) {}

    ETweenPropertyType property = ETweenPropertyType::UserDef;
    VeskTweenerProperty from, to;
    bool bLocal = true;        // position and rotation are in the parent's space
    bool useBackup = false;    // the values are offsets from the backed-up value
    bool backupReover = false; // removing the tween restores the backed-up value
    float time = 0;            // seconds per cycle
    EEaseType transition = EEaseType::VESK_LINEAR;
    EQuationType equation = EQuationType::VESK_EASE_IN;
    bool pingpong = false; // every second cycle runs backwards, and `loop` counts round trips
    float delay = 0;       // seconds before the first cycle, and again after every `delay_times` cycles
    int loop = 1;          // 0 repeats for ever; a negative count plays one cycle
    int delay_times = 0;
    float finalValue = 1, initialValue = 0;    // the progress at the end and at the start of a cycle
    std::shared_ptr<AnimationCurve> lerpCurve; // multiplies the value; its time runs from 0 to 1 over a cycle
    Ref<EngineObject> pBy;                     // takes the place of pController if set
    Ref<EngineObject> pController;

    int tweenerID = -1; // the manager's ids are positive
    int runtimeLoop = 0, runtime_delay_times = 0;
    int64_t runtime = 0; // milliseconds into the cycle, including its delay
    bool started = false;
    OnTweenerDelegate listerner;
    VeskTweenerProperty tweeningValue;
    float runtime_finalValue = 1, runtime_initialValue = 0;
    UserData pUserData;

    void Reset();                 // rewinds the clock and clears the id; keeps the backup
    VeskTweenerProperty BackUp(); // finds the value at rest and returns it
    bool Join(const VeskTweenerParam& earlier) { return m_Property.Join(GetTarget(), earlier.m_Property); }
    void Recover() const { m_Property.Recover(); }
    void Keep() const { m_Property.Keep(); } // ends it without a way back: what shows stays
    void LetGo(const AInstanceAble& instance) const { m_Property.LetGo(instance); }
    void ForgetBackUp() { m_Property.Forget(); }
    const AnimatedProperty& GetEffect() const { return m_Property; }
    void Apply() { m_Property.Apply(GetTarget(), tweeningValue, m_PivotOffset); }

    EngineObject* GetController() const { return pBy ? pBy.Get() : pController.Get(); }
    Transform* GetTransform() const { return TransformOf(GetController()); }
    UIRect* GetRectTransform() const;
    AlphaGroup* GetCanvasGroup() const;
    GraphicColors GetUIGraphics() const { return m_Property.Graphics(); } // that it colours or fades
    VeskTweenerProperty getBackup() const { return m_Property.Saved(GetTarget()); }
    void SetPivotOffset(const Vector3& offset) { m_PivotOffset = offset; } // added to every applied position
    const Vector3& GetPivotOffset() const { return m_PivotOffset; }

private:
    AnimatedProperty::Target GetTarget() const {
        const bool returns = pingpong && property != ETweenPropertyType::Pivot;
        const bool waits = runtime < VeskTweenUtil::Milliseconds(delay);
        return {GetController(), property, bLocal, useBackup, waits, returns ? from : to};
    }

    AnimatedProperty m_Property;
    Vector3 m_PivotOffset;

    FIELDS(property, from, to, bLocal, useBackup, backupReover, time, transition, equation, pingpong, delay, loop,
        delay_times, finalValue, initialValue, lerpCurve, pBy, pController)
};

// Prepares the steps of one tween, except pivots, which move when they are backed up.
void BackUpSteps(std::vector<VeskTweenerParam>& steps, EngineObject& controller);

}
