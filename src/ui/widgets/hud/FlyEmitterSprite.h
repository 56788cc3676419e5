#pragma once

#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"
#include "engine/ui/graphics/UIImage.h"
#include "framework/instance/FollowedTransform.h"

namespace morvane {

// Bursts into copies of its sprite, which drift for a while and may then fly into a target.
//
//     coins.SetSprite(coin);          // the end of a play clears the sprite and the callbacks
//     coins.FlyTo(counter, 1, 12);
class FlyEmitterSprite : public UIImage {
    TYPE(FlyEmitterSprite, UIImage)
public:
    // Positions and speeds are in the widget's own space.
    struct Particle {
        Vector3 _vPositon, _vSpeed;
        float _fInitSpeedMag = 0, _fAcceleration = 0;
        Vector3 _vRotation;
        float _fScale = 1;
        float _fMaxLife = 0, _fCurLife = 0; // of the free motion, and then of the flight
        float _fDelay = 0;
        bool _bFlying = false;
        Vector3 _vFlyPoition; // where the flight began
        Vector2 right;        // the quad's turned and scaled x axis
    };

    // Each triple stands for x plus a random value from y to z.
    Vector3Int CircleCount;            // the count when Play is given none
    Vector3 Spawn{0, 0, 1};            // the start delay, in seconds
    Vector3 Speed{200, 0, 10};         // units per second
    Vector3 Acceleration{-200, 0, 10}; // with a target, the rate of turning toward it; else added to every axis
    AnimationCurve AccelerationTrack;  // a factor over the lifetime from 0 to 1; without keys, 1
    Vector3 SpreadRadius{0, 0, 60};
    Vector3 Rotate{0, 10, 60}; // degrees, of the direction and the quad
    Vector3 Scale{1, 0, 0};    // relative to the widget's rectangle
    Vector3 Life{1, 0, 0};     // seconds of free motion
    float FlySpeed = 10;
    bool SpawnReverseFlyTo = true; // bursts away from the target instead of along x
    Callback<FlyEmitterSprite*> OnStopCallback, OnStartCallback;

    void Play(int assignCnt); // restarts a running burst without OnStopCallback
    // The target is a UI element or a world object. The flight lasts fFlyTime / FlySpeed seconds.
    void FlyTo(Transform* target, float fFlyTime, int spriteCnt);
    void Stop(); // OnStopCallback comes last, and may play again
    void Pause() { SetPlaying(false); }
    void Resume() { SetPlaying(true); }
    bool IsPlaying() const { return m_bIsPlaying; }
    float GetMaxTime() const; // until the last particle ends its current phase
    const std::vector<Particle>& Particles() const { return m_Particles; }

    void ForceUpdate(float fDelta);
    static void APPLY_FRACTION(float& speed, float fraction, float time); // friction, which never reverses the speed

    void Awake() override { m_bIsPlaying = false; }
    void OnPooled() override;
    void LateUpdate() override { ForceUpdate(theClock.deltaTime); }
    void OnPopulateMesh(MeshBuilder& mesh) override;

private:
    void SetPlaying(bool isPlaying);
    std::optional<Vector3> Locate(const Transform& target) const;
    Particle RollParticle() const;
    void Drift(Particle& particle, float fDelta, bool hasTarget) const;

    std::vector<Particle> m_Particles;
    FollowedTransform m_FlyTo;
    Vector3 m_FlyToDir;
    float m_fFlyDuration = 0; // 0: no flight
    bool m_bIsPlaying = false;

    FIELDS(CircleCount, Spawn, Speed, Acceleration, AccelerationTrack, SpreadRadius, Rotate, Scale, Life, FlySpeed,
        SpawnReverseFlyTo)
};

}
