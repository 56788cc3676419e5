#pragma once

#include "engine/math/AnimationCurve.h"
#include "framework/instance/AInstanceAble.h"

namespace morvane {

// An instance that flies along a Bezier path, such as a damage number or a collected coin.
//
//     coin->Play(chest, purse);      // recycles itself on arrival
class ATweenEffecter : public AInstanceAble {
    TYPE(ATweenEffecter, AInstanceAble)
public:
    using Curve = std::shared_ptr<const AnimationCurve>;

    bool bAutoDestroy = true;  // recycle at the end of the flight
    float fDuration = 0;       // seconds; must be positive to fly
    Curve speedCured;          // speed over the seconds since the start; negative flies backwards
    Vector3 StartPos, EndPos;  // the default path
    bool bLocal = false;       // the path is local and relative to the position passed to Play
    float maxScaleTime = 1.2f; // caps the effect of the time scale
    Vector3 StartTangle = Vector3::Right, EndTangle = Vector3::Up; // control points, relative to the ends
    Curve sacleX, sacleY, sacleZ;                                  // over the flight time; null: 1
    Curve alpha;                                                   // for derived classes
    FIELDS(bAutoDestroy, fDuration, speedCured, StartPos, EndPos, bLocal, maxScaleTime, StartTangle, EndTangle, sacleX,
        sacleY, sacleZ, alpha)

    Callback<const UserData&> OnTweenFinishCB; // called once at the end, with Param
    UserData Param;

    virtual void Play(const Vector3& startPos, bool bEditor = false, float fromTime = 0); // moves there at once
    virtual void Play(const Vector3& startPos, const Vector3& endPos, bool bEditor = false, float fromTime = 0);
    // Sets an end of the path, or with `bAmount` shifts it. Moving the start also moves the end.
    void SetRuntimeStartPos(const Vector3& vPos, bool bAmount);
    void SetRuntimeEndPos(const Vector3& vPos, bool bAmount);
    virtual void Stop(bool bDestroyCheck = false); // `bDestroyCheck` acts as if the flight had ended
    bool bEnd() const { return m_fTime == -1 || fDuration <= 0 || IsRecyled(); }
    virtual bool IsPlaying() const { return m_bPlaying && fDuration > 0 && m_fTime < fDuration; }
    virtual void ForceUpdate(float fFrameTime); // advances the flight
    void UpdateSpeed(float fDelta);

    void Awake() override;
    void Update() override;
    void OnRecyle() override;

protected:
    Vector3 ScaleAt(float time) const;

    Vector3 m_StartPos, m_RuntimeStartPos, m_RuntimeEndPos;
    bool m_bPlaying = false;
    float m_fTime = 0, m_fSpeedDuration = 0, m_fSpeed = 1;

private:
    void Begin(float fromTime);
    void ResetPath();
};

}
