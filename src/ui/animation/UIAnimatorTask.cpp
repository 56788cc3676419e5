/*
 * Writes the tracks of a UI animation to their objects. Both kinds of task share a millisecond
 * clock that Start rewinds and Update advances. UIAnimator eases one property between two values,
 * with a delay, loops and ping-pong, while UITargetBindTrack interpolates between the two key
 * frames around the current time. Each saves what it is about to change before its first write, so
 * that Recover can put it back.
 */
#include "ui/animation/UIAnimatorTask.h"

#include "core/BaseUtil.h"
#include "engine/math/Vector.h"
#include "engine/render/Camera.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/core/UIRect.h"
#include "ui/UIKits.h"

namespace morvane {

using VeskTweenUtil::Milliseconds;

void UIAnimatorTask::ClearClock() {
    m_lRuntime = 0;
    m_bStarted = m_bReverse = false;
    m_bEnding = true;
}

void UIAnimatorTask::StartClock() {
    // Without a track the task does not start. The direction is left alone, so a reversed task
    // stays reversed when it starts again.
    m_bStarted = GetParameter();
    if (!m_bStarted) return;

    m_bEnding = false;
    m_lRuntime = 0;
}

void UIAnimatorTask::Stop() {
    m_bStarted = false;
    m_bEnding = true;
}

void UIAnimatorTask::StopRecover() {
    // A stopped task is left as it is: its own Stop has already settled whether the value stays.
    if (!m_bStarted) return;

    // The base version is named on purpose: UIAnimator's Stop would Keep the property of a track
    // without bRecover, when it is to be restored here.
    UIAnimatorTask::Stop();
    Recover();
}

void UIAnimatorTask::SetCurrentDelta(float seconds) {
    m_lRuntime = Milliseconds(seconds);
    // A started task shows the new time in its next Update; one that is not started has no
    // updates, so it is drawn at once.
    if (!m_bStarted && GetParameter()) Scrub();
}

ELogicController UIAnimatorTask::GetControllerType() const {
    return GetParameter() ? GetParameter()->eControllerType : ELogicController::Widget;
}

UIRect* UIAnimatorTask::GetRectTransform() const { return As<UIRect>(GetTransform()); }
AlphaGroup* UIAnimatorTask::GetCanvasGroup() const { return As<AlphaGroup>(GetController()); }
Camera* UIAnimatorTask::GetCamera() const { return As<Camera>(GetController()); }

// ---- UIAnimator

float UIAnimator::GetCanvasScale() { return UIKits::GetCanvasScaler(); }

void UIAnimator::SetParameter(const UIAnimatorParameter* pParameter) {
    Clear();
    m_pParameter = pParameter;
}

void UIAnimator::Clear() {
    ClearClock();
    m_pParameter = nullptr;
    m_Property = {};
    m_nRuntimeLoop = m_nRuntimeDelayTimes = 0;
    m_finalValue = 1;
    m_initialValue = 0;
}

void UIAnimator::SetController(EngineObject* pController) {
    m_pController = pController;
    // With the object gone there is nothing to restore, so the saved value is dropped.
    if (!pController) m_Property.Forget();
    BackUp();
}

AnimatedProperty::Target UIAnimator::GetTarget() const {
    using enum ETweenPropertyType;
    // Indexed by UIAnimatorElementType, so the order must match that enum. A type outside the
    // table becomes UserDef.
    constexpr ETweenPropertyType Types[] = {Position, Rotate, Scale, Pivot, Color, Alpha};
    const auto index = static_cast<size_t>(m_pParameter->type);
    const bool waits = m_lRuntime < Milliseconds(m_pParameter->delay);
    // On two bools, != means that exactly one is set. A ping-pong track returns to its start and a
    // reversed one runs towards it, but both together finish at the far end again. A pivot track
    // is always described by its end value.
    const bool endsAtFrom = m_pParameter->pingpong != m_bReverse && m_pParameter->type != UIAnimatorElementType::PIVOT;
    return {GetController(), index < std::size(Types) ? Types[index] : UserDef, m_pParameter->bLocal,
        m_pParameter->bOffset, waits, endsAtFrom ? m_pParameter->from : m_pParameter->to};
}

void UIAnimator::BackUp() {
    if (m_pParameter) m_Property.BackUp(GetTarget(), true);
}

AnimatedProperty UIAnimator::Keep() {
    m_Property.Keep();
    return std::exchange(m_Property, {});
}

void UIAnimator::Recover() {
    m_Property.Recover();
    m_Property.Forget();
}

VeskTweenerProperty UIAnimator::GetBackup() const {
    return m_pParameter ? m_Property.Saved(GetTarget()) : VeskTweenerProperty();
}

void UIAnimator::Scrub() {
    // The original must be saved before Ease overwrites it. For a time at or past the end of the
    // cycle Ease writes nothing, and the result is not needed here.
    BackUp();
    (void)Ease();
}

void UIAnimator::ApplayProperty(VeskTweenerProperty value) {
    if (m_pParameter->type == UIAnimatorElementType::ROTATE && !GetRectTransform()) return;
    // World positions are authored in canvas units: at a canvas scale of 1.5, an x of 100 is
    // written as 150. Local ones are written as they are.
    if (m_pParameter->type == UIAnimatorElementType::POSITION && !m_pParameter->bLocal)
        value.setVector3(value.toVector3() * GetCanvasScale());
    m_Property.Apply(GetTarget(), value);
}

void UIAnimator::Start() {
    StartClock();
    if (!m_pParameter) return;

    m_nRuntimeLoop = m_nRuntimeDelayTimes = 0;
    m_finalValue = m_pParameter->finalValue;
    m_initialValue = m_pParameter->initialValue;
    // Reverse swaps the progress values, not the end points: with the defaults, progress runs from
    // 1 to 0 between the same from and to.
    if (m_bReverse) std::swap(m_finalValue, m_initialValue);

    // This has to follow StartClock, because the target's waiting state is derived from the
    // rewound clock, and precede the first write.
    BackUp();
    ApplayProperty(m_pParameter->from); // also in reverse, until the delay has passed
    // A step of 0 draws the first eased value at once if there is no delay; otherwise it returns
    // and the value above stays.
    Update(0, 0, true);
}

void UIAnimator::Stop() {
    UIAnimatorTask::Stop();
    if (!m_pParameter) return;

    // Undoes the swaps made for reverse and ping-pong.
    m_finalValue = m_pParameter->finalValue;
    m_initialValue = m_pParameter->initialValue;
    if (m_pParameter->bRecover) Recover();
    else m_Property.Keep();
}

void UIAnimator::Update(int, int fFrameTime, bool bAutoStop) {
    if (IsEnd() || !m_pParameter) return; // an ended track must not overwrite a later one on the same property

    m_lRuntime += fFrameTime;
    // Nothing is written during the delay, so the value set by Start stays visible.
    if (m_pParameter->delay > 0 && m_lRuntime < Milliseconds(m_pParameter->delay)) return;
    if (!Ease()) EndCycle(bAutoStop);
}

bool UIAnimator::Ease() {
    const UIAnimatorParameter& track = *m_pParameter;
    // Limited to 0 for Scrub, which may ask for a time within the delay. With a delay of 0.5 s and
    // a time of 1 s, a clock of 700 gives 200 of 1000.
    const int64_t duration = Milliseconds(track.time),
                  elapsed = std::max<int64_t>(0, m_lRuntime - Milliseconds(track.delay));
    if (elapsed >= duration) return false;

    Show(static_cast<float>(elapsed), static_cast<float>(duration));
    return true;
}

void UIAnimator::Show(float t, float duration) {
    const UIAnimatorParameter& track = *m_pParameter;
    // The end is taken exactly rather than from the equation, so no rounding remains. EndCycle
    // relies on this when it passes equal values.
    const float progress = t == duration ? m_finalValue
                                         : VeskTweenUtil::runEquation(track.transition, track.equation, t,
                                               m_initialValue, m_finalValue - m_initialValue, duration);
    const float factor = BaseUtil::IsValidCurve(&track.lerpCurve) ? track.lerpCurve.Evaluate(t / duration) : 1;
    ApplayProperty(track.from.Toward(track.to, progress, factor));
}

void UIAnimator::EndCycle(bool bAutoStop) {
    const UIAnimatorParameter& track = *m_pParameter;
    // Endless tracks are not counted, so the counter cannot overflow.
    if (track.loop > 0) ++m_nRuntimeLoop;

    // An endless track lives as long as its widget.
    const int64_t cycles = int64_t{track.loop} * (track.pingpong ? 2 : 1);
    // With ping-pong there and back are two cycles, so a loop of 2 ends after 4. A negative loop
    // ends after the first cycle.
    if (track.loop == 0 ? !GetController() : m_nRuntimeLoop >= cycles) {
        Show(1, 1); // the end of the cycle
        // Without bAutoStop the task remains started, so that a later StopRecover still restores
        // it.
        m_bEnding = true;
        if (bAutoStop) Stop();
        else if (!track.bRecover) m_Property.Keep(); // a later track may go on from there
        return;
    }

    if (track.pingpong) std::swap(m_finalValue, m_initialValue);
    // The delay is repeated only before every delay_times-th cycle: with 3 it comes before cycles
    // 1, 4 and 7, with 0 or 1 before each. To skip it, the clock restarts at the end of the delay.
    const bool skipsDelay = ++m_nRuntimeDelayTimes < track.delay_times;
    m_lRuntime = skipsDelay ? Milliseconds(track.delay) : 0;
    if (!skipsDelay) m_nRuntimeDelayTimes = 0;
}

// ---- UITargetBindTrack

void UITargetBindTrack::SetParameter(const UITargetBindTrackParameter* pParameter) {
    ClearClock();
    m_pParameter = pParameter;
    m_pBackedUp = nullptr;
}

ELogicController UITargetBindTrack::GetControllerType() const {
    return m_pParameter ? m_pParameter->eControllerType : ELogicController::GameCamera;
}

void UITargetBindTrack::Start() { StartClock(); }

void UITargetBindTrack::BackUp() {
    const Transform* transform = GetTransform();
    // Each object is saved once. Saving it again after it has moved would make an animated pose
    // the one to restore.
    if (!transform || m_pBackedUp == m_pController) return;

    m_pBackedUp = m_pController;
    for (const auto kept : {EKeptProperty::Position, EKeptProperty::Scale, EKeptProperty::Rotation})
        KeepForNextUse(GetTransform(), kept);
    // Local values are saved although the keys set a world position, so the object returns to its
    // place relative to its parent even if the parent has moved.
    m_BackupPosition = transform->LocalPosition();
    m_BackupRotation = transform->LocalRotation();
    m_BackupScale = transform->LocalScale();
    if (const Camera* camera = GetCamera()) m_BackupFov = camera->fieldOfView;
}

void UITargetBindTrack::Recover() {
    Transform* transform = GetTransform();
    // An object bound after the backup has no saved values yet, and must not receive those of the
    // previous one.
    if (!transform || m_pBackedUp != m_pController) return;

    transform->SetLocalPosition(m_BackupPosition);
    transform->SetLocalRotation(m_BackupRotation);
    transform->SetLocalScale(m_BackupScale);
    if (Camera* camera = GetCamera()) camera->fieldOfView = m_BackupFov;
}

void UITargetBindTrack::Update(int, int fFrameTime, bool bAutoStop) {
    if (IsEnd() || !m_pParameter) return;

    BackUp();
    // Tested with this step included, so the frame that reaches the first key already plays. With
    // that key at 0.5 s, a clock of 490 and a step of 16 no longer wait.
    const bool waits = m_lRuntime + fFrameTime < Milliseconds(m_pParameter->GetTrackFirst());
    if (waits && m_lRuntime == 0) ApplayProperty(0); // shows the first key while waiting for it
    m_lRuntime += fFrameTime;
    // False means that the last key has been shown or that there is no object or key, and either
    // ends the track.
    if (waits || ApplayProperty(GetCurrentDelta())) return;

    m_bEnding = true;
    if (bAutoStop) m_bStarted = false;
}

bool UITargetBindTrack::ApplayProperty(float time) {
    const auto& keys = m_pParameter->datas;
    if (keys.empty() || !GetController()) return false;

    const int last = static_cast<int>(keys.size()) - 1;
    // Outside the keys the nearest one is used for both ends. With keys at 0.5 and 2, a time of
    // 0.3 shows the first and goes on, while 2.5 shows the last and returns false.
    if (time <= keys.front().time || time >= keys.back().time) {
        const bool isOver = time > keys.front().time;
        ApplyBetween(isOver ? last : 0, isOver ? last : 0, 0);
        return !isOver;
    }

    // Finds the first key after the time. With keys at 0, 1 and 3, a time of 1.5 gives second 2,
    // first 1 and a fraction of 0.5 / 2 = 0.25. The search needs ascending times; the clamps keep
    // the indexes in range even without them.
    const auto later = std::ranges::upper_bound(keys, time, {}, &UITargetBindTrackParameter::SplineData::time);
    const int second = std::clamp(static_cast<int>(later - keys.begin()), std::min(1, last), last),
              first = std::max(second - 1, 0);
    const float span = keys[second].time - keys[first].time;
    ApplyBetween(first, second, span > 0 ? Clamp01((time - keys[first].time) / span) : 0);
    return true;
}

void UITargetBindTrack::ApplyBetween(int first, int second, float fraction) {
    using enum eDeclareType;
    const UITargetBindTrackParameter& track = *m_pParameter;
    Vector3 a, b;
    // A field is applied only if both keys have it. Each call overwrites a and b, so it must come
    // right before their use.
    auto bothHold = [&](eDeclareType type) {
        return track.GetVector3(type, first, a) && track.GetVector3(type, second, b);
    };
    // Tangents are offsets from their key's position. A missing one counts as zero, which puts the
    // control point on the key.
    auto tangent = [&](eDeclareType type, int key) {
        Vector3 value;
        return track.GetVector3(type, key, value) ? value : Vector3();
    };

    // The position is set first, since the direction to the LookAt point depends on it, and LookAt
    // comes after the Euler angles, so it decides where both are declared. Angles are interpolated
    // as plain numbers: halfway from 350 to 10 is 180, not 0.
    if (Transform* transform = GetTransform()) {
        if (bothHold(Pos))
            transform->SetPosition(
                BaseUtil::Bezier4(fraction, a, a + tangent(OutTag, first), b + tangent(InTag, second), b));
        if (bothHold(Euler)) transform->SetEulerAngles(a + (b - a) * fraction);
        if (bothHold(LookAt)) transform->LookAt(a + (b - a) * fraction);
        if (bothHold(Scale)) transform->SetLocalScale(a + (b - a) * fraction);
    }

    float start = 0, end = 0;
    // The field of view needs a controller that is itself a camera, and a value in both keys.
    if (Camera* camera = GetCamera(); camera && track.GetFloat(Fov, first, start) && track.GetFloat(Fov, second, end))
        camera->fieldOfView = start + (end - start) * fraction;
}

}
