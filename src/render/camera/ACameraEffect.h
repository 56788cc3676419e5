#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"
#include "engine/math/Vector.h"

namespace morvane {

class ICameraController;

// Receives the values that a camera effect produces.
class ICameraEffectCallback {
public:
    virtual ~ICameraEffectCallback() = default;
    virtual void OnEffectPosition(const Vector3& pos) = 0;
    virtual void OnEffectEulerAngle(const Vector3& eulerAngle) = 0;
    virtual void OnEffectLookAt(const Vector3& lookAt) = 0;
    virtual void OnEffectFov(float fov) = 0;
    virtual void OnFollowPosition(const Vector3& pos) = 0;
};

// Base of the game's camera effects, such as shakes, close-ups and paths.
class ACameraEffect : public Object {
    TYPE(ACameraEffect, Object)
public:
    enum class EType { ModeSet, LockSet, Offset, Direct }; // how the effect's values apply

    virtual void Start(EType type) { m_Type = type; }
    virtual void Stop();
    virtual bool CanDo() const { return false; }
    virtual bool Update(ICameraController* /*pController*/, float /*fFrame*/) { return false; }

    EType GetModeType() const { return m_Type; }
    void EnableFov(bool bFov) { m_bFov = bFov; }
    void Register(ICameraEffectCallback* callback) { m_vCallback.Add(callback); }
    void UnRegister(ICameraEffectCallback* callback) { m_vCallback.Remove(callback); }

protected:
    bool m_bFov = false; // the effect also drives the field of view
    EType m_Type = EType::Offset;
    Listeners<ICameraEffectCallback> m_vCallback;
};

}
