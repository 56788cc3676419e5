#pragma once

#include "core/Engine.h"
#include "engine/effects/ParticleSystem.h"
#include "engine/effects/TrailRenderer.h"
#include "ui/tween/TweenAnimation.h"

// Components for effects that are not pooled.
namespace morvane {

// Clears the trails and rewinds the systems in the frame after its object has jumped. Without trails it does nothing.
class ParticleDiffChecker : public Component {
    TYPE(ParticleDiffChecker, Component)
public:
    float diffDistance = 100; // on any axis, from where the object woke or last jumped to
    std::vector<Ref<TrailRenderer>> arrTrails;
    std::vector<Ref<ParticleSystem>> arrSystems;
    FIELDS(diffDistance, arrTrails, arrSystems)

    void ResetDirty(); // performs a pending reset

    void Awake() override { m_Position = GetTransform().Position(); }
    void Update() override;

private:
    bool m_bDirtry = false;
    Vector3 m_Position;
};

// An effect on a panel, which is shown and restarted by Play.
class UIParticleController : public Component {
    TYPE(UIParticleController, Component)
public:
    bool bPlayEndHide = false; // deactivates the object when everything has stopped
    std::vector<Ref<TrailRenderer>> arrTrails;
    std::vector<Ref<ParticleSystem>> arrSystems;
    std::vector<Ref<TweenAnimation>> arrDoTweens;
    FIELDS(bPlayEndHide, arrTrails, arrSystems, arrDoTweens)

    void Play(); // the restart follows in LateUpdate
    void SetActive(bool bActive);
    bool Active() const { return m_bActive; }
    bool IsStop() const;
    float GetDuration() const; // of the longest system or tween that ends
    void ResetTrails();
    void ResetDirty(); // performs a pending restart

    void OnPooled() override;
    void LateUpdate() override;

private:
    bool m_bResetDirty = false;
    bool m_bActive = true;
};

// Data for the game's scripts; it has no behaviour.
class TrailScaler : public Component {
    TYPE(TrailScaler, Component)
public:
    Ref<TrailRenderer> trailRender;
    Ref<Transform> follow;
    FIELDS(trailRender, follow)
};

}
