#pragma once

#include "core/UserData.h"
#include "engine/base/Epoch.h"
#include "engine/math/AnimationCurve.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/instance/FollowedTransform.h"

#include <optional>

namespace morvane {

// Moves its object along a cubic Bezier path to a point or to a moving target: once, in a loop, or back and forth.
// A single run completes without a last move, so the object stays a little short of the end.
class PositionTween : public Component, public IInstanceAbleCallback {
    TYPE(PositionTween, Component)
public:
    static inline Callback<const UserData&> OnGlobalTweenEffectCompleted; // called with each tween that completes

    float Duration = 1;                       // seconds
    std::optional<AnimationCurve> SpeedCurve; // a factor over the seconds since Play; 1 without keys
    Vector3 StartPos, EndPos;
    Vector3 StartTan, EndTan; // control points, relative to the ends
    bool isLoop = true, isPingPong = false;
    bool bAutoDestroy = false; // completion recycles `parentAble`, or without one destroys the object
    bool isLocalPos = true;
    // The target is a world object, and the tween flies to its place in the UI. In each frame in which that conversion
    // fails, the tween completes and starts again.
    bool IfTransformConvertUI = false;
    int ID = 0; // see GetID
    bool PlayOnAwake = false;
    FIELDS(Duration, SpeedCurve, StartPos, EndPos, StartTan, EndTan, isLoop, isPingPong, bAutoDestroy, isLocalPos,
        IfTransformConvertUI, ID, PlayOnAwake)

    bool isEnable = false; // running
    Callback<> OnCompleteAction;

    // When this instance is recycled, a tween that is part of it stops, and any other forgets it.
    AInstanceAble* parentAble() const { return m_pParentAble.Get(); }
    void parentAble(AInstanceAble* able);

    void Play(const Vector3& start, const Vector3& end, float duration); // also registers the tween
    // Starts at `start`, or if that is null where the object is. A duration of 0 or less keeps the current one.
    void Play(Transform* start, Transform* end, float duration);
    void Replay();
    void Stop();
    void Destroy() override; // stops it and removes it from the registry
    int GetID() const { return ID != 0 ? ID : InstanceId(); }

    void Awake() override;
    void OnPooled() override;
    void OnReuse() override;
    void Update() override;
    void OnDestroy() override;

private:
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;
    void Fly(const Vector3& start, const Vector3& end, float duration);
    void Begin();
    void Place(float progress);
    void Complete();

    float m_Timer = 0, m_SpeedTimer = 0;
    Ref<AInstanceAble> m_pParentAble;
    Epoch m_Flights; // a flight has begun, or its parent was recycled or destroyed
    FollowedTransform m_pToTarget;
    struct End {
        Vector3 place;
        bool isLocal;
    };
    std::optional<End> m_TargetEnd; // where this flight last saw its target, which may go before it arrives

    struct Rest {
        Vector3 start, end;
        float duration;
    };
    std::optional<Rest> m_Rest; // what flights change, as it was when the object woke
};

// Finds position tweens by their ids. Tweens with the same id share one entry, which either of them removes.
class PositionTweenController {
public:
    PositionTweenController() = delete;

    static void OnAdd(PositionTween* tween);
    static void OnRemove(const PositionTween* tween);
    static PositionTween* Find(int id);
    static bool IsPlaying(int id);
};

}
