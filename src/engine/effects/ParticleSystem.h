#pragma once

#include "engine/effects/EffectRenderer.h"
#include "engine/math/AnimationCurve.h"
#include "engine/scene/Random.h"

namespace engine {

// A range from which each particle gets a random value.
struct MinMax {
    float min = 0, max = 0;
    bool operator==(const MinMax&) const = default;
    FIELDS(min, max)
};

// Emits particles into a cone about its object's +z, and draws them as cards that face the camera.
//
// A particle is stored once, at its birth. Its position follows from its age by formula, so the result does not depend
// on the frame rate, and no particle is touched again until it is drawn.
class ParticleSystem : public EffectRenderer {
    TYPE(ParticleSystem, EffectRenderer)
public:
    struct Burst {
        float time = 0; // seconds into each cycle
        int count = 0;
        FIELDS(time, count)
    };
    // A living particle, in world space.
    struct Particle {
        Vector3 position;
        float size;
        Color color;
    };

    float duration = 1, startDelay = 0; // seconds: one cycle of emission; the wait before the first
    bool loop = false;
    bool prewarm = false; // a looping system starts as if one cycle had passed
    bool playOnAwake = true;
    bool worldSpace = false; // particles stay behind when the object moves
    float rate = 0;          // particles per second
    std::vector<Burst> bursts;
    int maxParticles = 1000;
    float coneAngle = 25, radius = 0; // degrees from the axis, up to 180; the disc on which particles start
    MinMax startSpeed{1, 1}, startLifetime{1, 1}, startSize{0.1f, 0.1f};
    float gravity = 0;           // downward acceleration in world units
    AnimationCurve sizeOverLife; // a factor over the life from 0 to 1; without keys it is 1
    Color startColor = Color::White, endColor = Color::White;
    FIELDS(duration, startDelay, loop, prewarm, playOnAwake, worldSpace, rate, bursts, maxParticles, coneAngle, radius,
        startSpeed, startLifetime, startSize, gravity, sizeOverLife, startColor, endColor)

    // Starts or resumes, and starts anew if it has run out. To replay a running system, call Clear and SetTime(0)
    // first.
    void Play(bool withChildren = true);
    void Resume(bool withChildren = true); // only ends a pause
    void Pause(bool withChildren = true);
    void Clear(bool withChildren = true); // removes the particles
    double Time() const { return time; }  // seconds since the start
    void SetTime(double seconds);         // moves the emission's clock; living particles keep their age

    // True until the emission has ended and the last particle has died; false while paused or inactive.
    bool IsPlaying() const { return state == State::Playing && IsActiveAndEnabled() && !HasRunOut(); }
    bool IsPrewarmed() const { return prewarm && loop; }
    int ParticleCount() const;
    void GetParticles(std::vector<Particle>& particles) const; // replaces the list's contents

    void OnEnable() override;
    void OnDisable() override;

protected:
    bool Step(float seconds) override;
    void Build(Mesh& mesh, const Camera& camera) const override;

private:
    enum class State : uint8_t { Stopped, Playing, Paused }; // it also stops when it has run out
    struct Birth {
        double time; // on `particleClock`
        float lifetime, speed;
        Random chance;  // yields the direction, the start point and the size
        Vector3 origin; // the emitter's pose at the time; only in world space
        Quaternion rotation;
        float scale;
    };
    // The interval of the emission's clock that one step covers, without the start delay.
    struct Span {
        double from, to;
        Vector3 fromOrigin, toOrigin; // these and the next two: only in world space
        Quaternion rotation;
        float scale = 1;
        bool isSwept = false; // dead particles have been removed in this step
    };

    template<class Action> void ForSystems(bool withChildren, const Action& action);
    double Cycle() const;
    double Delay() const { return startDelay > 0 && !IsPrewarmed() ? startDelay : 0; }
    bool HasRunOut() const { return !loop && time >= Delay() + Cycle() && particleClock >= lastDeath; }
    bool IsAlive(const Birth& birth) const { return particleClock - birth.time < birth.lifetime; }
    void Seed();
    void EmitByRate(Span& span);
    void EmitBursts(Span& span);
    bool Emit(Span& span, double when, uint64_t number);
    bool MakeRoom(Span& span);

    State state = State::Stopped;
    uint32_t seed = 0; // 0: not yet chosen for this run
    double time = 0, particleClock = 0, lastDeath = 0;
    Vector3 lastOrigin;
    bool hasLastOrigin = false;
    std::vector<Birth> births; // includes dead particles until their slots are needed
};

}
