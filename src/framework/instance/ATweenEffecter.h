#pragma once

#include "engine/math/AnimationCurve.h"
#include "framework/instance/AInstanceAble.h"

namespace morvane {

// An instance that flies along a Bezier path: a number above a hit, a coin on its way to the purse.
//
//     coin->Play(chest, purse);      // and back to its pool at the end
class ATweenEffecter : public AInstanceAble {
    TYPE(ATweenEffecter, AInstanceAble)
public:
    using Curve = std::shared_ptr<const AnimationCurve>;

    bool bAutoDestroy = true;  // back to its pool at the end
    float fDuration = 0;       // seconds; 0 or less: it does not fly
    Curve speedCured;          // how fast, by the seconds since the start; below 0 it flies back
    Vector3 StartPos, EndPos;  // the path, unless Play gives another one
    bool bLocal = false;       // the path begins at the position that Play gives, in the space of the parent
    float maxScaleTime = 1.2f; // it does not fly faster than that when time does
    Vector3 StartTangle = Vector3::Right, EndTangle = Vector3::Up; // from the ends of the path to its control points
    Curve sacleX, sacleY, sacleZ;                                  // by the seconds of the flight; none: 1
    Curve alpha;                                                   // for derived classes
    FIELDS(bAutoDestroy, fDuration, speedCured, StartPos, EndPos, bLocal, maxScaleTime, StartTangle, EndTangle, sacleX,
        sacleY, sacleZ, alpha)

    Callback<const UserData&> OnTweenFinishCB; // once, at the end, with
    UserData Param;

    virtual void Play(const Vector3& startPos, bool bEditor = false, float fromTime = 0); // placed there at once
    virtual void Play(const Vector3& startPos, const Vector3& endPos, bool bEditor = false, float fromTime = 0);
    // Moves the path, or with `bAmount` shifts it by so much. The end keeps its distance from the start.
    void SetRuntimeStartPos(const Vector3& vPos, bool bAmount);
    void SetRuntimeEndPos(const Vector3& vPos, bool bAmount);
    virtual void Stop(bool bDestroyCheck = false); // with the check as if it had come to its end
    bool bEnd() const { return m_fTime == -1 || fDuration <= 0 || IsRecyled(); }
    virtual bool IsPlaying() const { return m_bPlaying && fDuration > 0 && m_fTime < fDuration; }
    virtual void ForceUpdate(float fFrameTime); // flies on

    void Awake() override;
    void Update() override;
    void OnRecyle() override;

private:
    void Begin(float fromTime);
    void UpdateSpeed(float fDelta);
    void ResetPath();

    Vector3 m_StartPos, m_RuntimeStartPos, m_RuntimeEndPos;
    bool m_bPlaying = false;
    float m_fTime = 0, m_fSpeedDuration = 0, m_fSpeed = 1;
};

}
