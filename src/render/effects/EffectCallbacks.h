#pragma once

// Notifications about effects that a game's framework can receive. The game's scripts make the calls.
namespace morvane {

class AParticleController;
class IPlayableBase;
class UserData;

struct IParticleCallback {
    virtual void OnParticleStop(AParticleController* pParticle) = 0;
};

// Camera paths; see ICameraController::PlayAniPath.
struct IAnimPathCallback {
    virtual void OnAnimPathBegin(IPlayableBase* pPath) = 0;
    virtual void OnAnimPathUpdate(IPlayableBase* pPath) = 0;
    virtual void OnAnimPathEnd(IPlayableBase* pPath) = 0;
};

// Fits PositionTween::OnGlobalTweenEffectCompleted.
struct ITweenEffectCallback {
    virtual void OnTweenEffectCompleted(const UserData& tween) = 0;
};

}
