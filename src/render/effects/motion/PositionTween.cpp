#include "render/effects/motion/PositionTween.h"

#include "core/BaseUtil.h"
#include "engine/scene/Clock.h"
#include "framework/instance/AInstanceAble.h"
#include "ui/tween/KeepForNextUse.h"
#include "ui/UIKits.h"

#include <map>
#include <tuple>

namespace morvane {

REGISTER(PositionTween)

void PositionTween::Awake() {
    m_Rest = Rest{StartPos, EndPos, Duration};
    if (PlayOnAwake) Play(StartPos, EndPos, Duration);
}

void PositionTween::OnPooled() {
    Stop();
    m_Flights.Next();
    OnCompleteAction = nullptr;
    parentAble(nullptr);
    if (m_Rest) std::tie(StartPos, EndPos, Duration) = std::tie(m_Rest->start, m_Rest->end, m_Rest->duration);
}

// Below a hidden object this comes late, when the new user may have begun a flight.
void PositionTween::OnReuse() {
    if (PlayOnAwake && !isEnable) Play(StartPos, EndPos, Duration);
}

void PositionTween::OnDestroy() { PositionTweenController::OnRemove(this); }

void PositionTween::parentAble(AInstanceAble* able) {
    if (m_pParentAble) m_pParentAble->UnRegisterCallback(this);
    m_pParentAble = able;
    if (able) able->RegisterCallback(this);
}

void PositionTween::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (!IsGone(eType)) return;

    m_Flights.Next();
    if (Owner().IsBelow(pAble->Owner())) Stop();
    else m_pParentAble = nullptr;
}

// ---- Playing

void PositionTween::Begin() {
    KeepForNextUse(&GetTransform(), EKeptProperty::Position);
    m_Timer = m_SpeedTimer = 0;
    m_TargetEnd.reset();
    isEnable = true;
    m_Flights.Next();
    if (m_pParentAble) m_pParentAble->RegisterCallback(this); // recycling has removed its listeners
}

void PositionTween::Play(const Vector3& start, const Vector3& end, float duration) {
    m_pToTarget.Set(nullptr);
    Fly(start, end, duration);
}

void PositionTween::Fly(const Vector3& start, const Vector3& end, float duration) {
    std::tie(StartPos, EndPos) = std::pair(start, end); // the arguments may be these very members, swapped
    Duration = duration;
    Begin();
    PositionTweenController::OnAdd(this);
}

void PositionTween::Play(Transform* start, Transform* end, float duration) {
    if (!end) return;

    if (!start) start = &GetTransform();
    StartPos = isLocalPos ? start->LocalPosition() : start->Position();
    m_pToTarget.Set(end);
    if (duration > 0) Duration = duration;
    Begin();
}

void PositionTween::Replay() {
    KeepForNextUse(&GetTransform(), EKeptProperty::Position);
    GetTransform().SetLocalPosition(StartPos);
    Fly(StartPos, EndPos, Duration);
}

void PositionTween::Stop() {
    isEnable = false;
    m_Timer = m_SpeedTimer = 0;
    m_TargetEnd.reset();
    m_pToTarget.Set(nullptr);
}

void PositionTween::Destroy() {
    Stop();
    PositionTweenController::OnRemove(this);
}

void PositionTween::Update() {
    if (!(Duration > 0)) isEnable = false;
    if (!isEnable) return;

    m_SpeedTimer += theClock.deltaTime;
    const bool hasCurve = SpeedCurve && !SpeedCurve->keys.empty();
    m_Timer += (hasCurve ? SpeedCurve->Evaluate(m_SpeedTimer) : 1) * theClock.deltaTime;

    if (m_Timer >= Duration && !isLoop) {
        isEnable = false;
        return Complete();
    }

    // A timer that equals the duration stays on the end point for this frame; the tween turns when it wraps.
    if (isLoop && m_Timer != Duration) {
        if (isPingPong && m_Timer > Duration) std::swap(StartPos, EndPos);
        m_Timer = std::fmod(m_Timer, Duration);
    }
    Place(m_Timer / Duration);
}

void PositionTween::Place(float progress) {
    if (const Transform* target = m_pToTarget.Get(); target && IfTransformConvertUI) {
        Vector3 end;
        if (!UIKits::WorldPosToUIPos(target->Position(), isLocalPos, end)) return Complete();
        m_TargetEnd = {end, false};
    } else if (target) {
        m_TargetEnd = {isLocalPos ? target->LocalPosition() : target->Position(), isLocalPos};
    }
    const auto [end, isLocal] = m_TargetEnd.value_or(End{EndPos, isLocalPos});

    const Vector3 point = BaseUtil::Bezier4(progress, StartPos, StartPos + StartTan, end + EndTan, end);
    if (isLocal) GetTransform().SetLocalPosition(point);
    else GetTransform().SetPosition(point);
}

void PositionTween::Complete() {
    m_Timer = m_SpeedTimer = 0;
    const Epoch::Mark flight = m_Flights.Now(); // a listener may recycle the parent, or begin the next flight

    const auto everyTween = OnGlobalTweenEffectCompleted; // copies, since a callback may replace itself
    everyTween(UserData(this));
    const auto thisTween = OnCompleteAction;
    thisTween();
    if (!bAutoDestroy || !flight) return;

    m_pToTarget.Set(nullptr);
    if (m_pParentAble) m_pParentAble->RecyleDestroy(2);
    else DestroyLater(&Owner());
}

// ---- The registry

static auto& RegisteredTweens() {
    static auto& tweens = *new std::map<int, Ref<PositionTween>>;
    return tweens;
}

void PositionTweenController::OnAdd(PositionTween* tween) {
    if (tween) RegisteredTweens()[tween->GetID()] = tween;
}

void PositionTweenController::OnRemove(const PositionTween* tween) {
    if (tween) RegisteredTweens().erase(tween->GetID());
}

PositionTween* PositionTweenController::Find(int id) {
    const auto found = RegisteredTweens().find(id);
    return found == RegisteredTweens().end() ? nullptr : found->second.Get();
}

bool PositionTweenController::IsPlaying(int id) {
    const PositionTween* tween = Find(id);
    return tween && tween->isEnable;
}

}
