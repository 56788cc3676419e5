#pragma once

#include "engine/effects/ParticleSystem.h"
#include "engine/effects/TrailRenderer.h"
#include "framework/instance/AParticleController.h"
#include "framework/instance/FollowedTransform.h"

namespace morvane {

class AWorldNode;
class TweenAnimation;

// A pooled visual effect: the particle systems, trails and tweens of its prefab. It follows a slot, stands still while
// its owner is frozen or the game is paused, and returns to its pool by itself while ModuleManager::startUpGame is set:
//
//   - when no system loops and all have stopped, at the earliest 2 seconds after the emission has ended;
//   - when its lifetime is over. An effect without one gets 10 seconds once its owner is destroyed;
//   - when it lies behind the camera, which is tested every 2 seconds.
//
// So an effect that loops, or has no particle system, needs a lifetime or a caller that returns it. Set a lifetime if
// the request's callback is to end it, as the pool cancels a DelayDestroy made there.
//
// An effect that is a part of another prefab or of a scene, such as a torch's flame, stays where it is: at its end it
// only stops, and Play starts it again. The camera does not matter to it.
//
// A start or restart takes effect in the next Update. An effect that starts at the parking position waits until it has
// been placed.
class ParticleController : public AParticleController {
    TYPE(ParticleController, AParticleController)
public:
    AnimationCurve scaleLife;     // see SetPlayLifeTimeScale
    bool bIsDisableCheck = false; // it is never recycled for lying behind the camera
    FIELDS(scaleLife, bIsDisableCheck)

    // A null slot, or an unknown name, ends the following.
    void BindSlot(const std::string& strSlot, const Vector3& offset, const Vector3& euler, ESlotBindBit bits) override;
    void BindSlot(Transform* pSlot, const Vector3& offset, const Vector3& euler, ESlotBindBit bits) override;
    void SetOwner(IUserData* pNode) override;
    void SetLifeTime(float liftTime) override { m_fLiftTime = liftTime; } // 0 or less: unlimited
    // Sets the local scale to scale * (scaleLife at that time + 1), if the curve has keys.
    void SetPlayLifeTimeScale(float fLifeTime, const Vector3& scale) override;
    void SetSpeed(float fSpeed) override; // the start speed of all systems
    void SetDisableCheck(bool bDisableCheck) override { bIsDisableCheck = bDisableCheck; }
    void SetAutoDestroy(bool bAuto) { m_bAutoDestroy = bAuto; } // false acts like SetDisableCheck(true)
    bool IsLooping() override { return !m_bStopChecing; }

    void Play() override;
    void Pause() override;
    void Resume() override;
    void OnFreezed(bool bFreezed) override;
    void SetActive() override;
    void SetDirty();     // clears the effect; the next Update restarts it
    void SetRealStart(); // starts it even if it is waiting to be placed

    void ResetTrails() override;
    void EnableTrailEmitting(bool bEnable) override;

    // Sets the sorting order of the particle systems; with `bRelative`, `order` is added to their authored ones.
    void SetRenderOrder(int order, bool bRelative);
    void BackupRenderOrder(); // restores the authored orders

    void Awake() override;
    void Update() override;
    void OnPoolReady() override;
    void OnPoolStart() override;
    void OnRecyle() override;
    void OnPooled() override;
    void OnReuse() override;

protected:
    // A system with its authored start values.
    struct ParSystem {
        Ref<ParticleSystem> system;
        MinMax speed, startLife;
    };

    bool IsStill() const { return m_bFreezed || m_bPaused; }

    std::vector<ParSystem> m_arrSystems;
    float m_fLiftTime = -1; // the seconds that remain

private:
    struct ParSystemRender {
        Ref<Renderer> render;
        int sorting_order;
    };

    void PlayOrPause();
    void End();
    void ResetUse();
    void RewindTweens();
    void EndUse();
    void ClearSystems();
    void FollowSlot(const Transform& slot);
    void ResetDirty();
    void Restart();
    bool HasPlayedOut() const;
    bool IsBehindCamera() const;
    void CountLifeTime();
    void FollowOwner();

    std::vector<Ref<TrailRenderer>> m_arrTrails;
    std::vector<Ref<TweenAnimation>> m_arrDoTweens;
    std::vector<ParSystemRender> m_arrRenders; // collected by the first SetRenderOrder

    bool m_bEnable = false;        // running
    bool m_bValidPosCheck = false; // waiting to be placed
    bool m_bStopChecing = true;    // no system loops
    bool m_bFreezed = false;
    bool m_bPaused = false;       // by the game, and so also after a freeze
    bool m_bResetDirty = false;   // a restart is pending
    bool m_bCheckedTrail = false; // the trails are still to be searched for the parking position
    bool m_bAutoDestroy = true;
    bool m_bAuthoredDisableCheck = false;
    double m_fPlayingStatCheck = 0; // the game time from which the end of play is checked; 0: not yet known
    double m_fCheckTime = 0;        // the game time of the last camera test

    bool m_bOwned = false; // stays true when the owner's Ref expires
    Ref<AWorldNode> m_pOwner;
    FollowedTransform m_pSlot;
    ESlotBindBit m_BindBit = ESlotBindBit::None;
    Vector3 m_SlotOffset, m_SlotEulerOffset;
};

}
