/*
 * Simulates a burst of sprite copies and writes them as quads into one UI mesh. Play rolls the
 * particles from the random triples, LateUpdate drives ForceUpdate, which ages, moves and removes
 * them, and OnPopulateMesh draws those whose delay is over. A particle waits, drifts for its
 * rolled life and then, if FlyTo set a duration, travels to the target's current place. Once the
 * last one is removed, Stop clears the sprite and both callbacks, so these must be set again
 * before another burst.
 */
#include "ui/widgets/hud/FlyEmitterSprite.h"

#include "engine/render/Sprite.h"
#include "engine/scene/Random.h"
#include "framework/instance/PooledPart.h"
#include "ui/UIKits.h"

#include <algorithm>
#include <cmath>

namespace morvane {

REGISTER(FlyEmitterSprite)

template<class Triple> static auto RollTriple(const Triple& triple) {
    return triple.x + thePresentationRandom.Range(triple.y, triple.z);
}

void FlyEmitterSprite::SetPlaying(bool isPlaying) {
    m_bIsPlaying = isPlaying;
    SetVerticesDirty();
}

// Returns the target's place in the widget's own space, or nullopt if the UI cannot show it.
std::optional<Vector3> FlyEmitterSprite::Locate(const Transform& target) const {
    // A UIRect's position is taken as it is; anything else must first be converted to a UI
    // position, which can fail.
    Vector3 point = target.Position();
    if (!target.Is<UIRect>() && !UIKits::WorldPosToUIPos(target.Position(), false, point)) return {};
    return GetTransform().InverseTransformPoint(point);
}

// ---- Beginning and end

FlyEmitterSprite::Particle FlyEmitterSprite::RollParticle() const {
    // m_FlyToDir outlives Stop, so the duration decides whether it counts. A zero direction would
    // leave the particles without speed; they burst along x instead.
    const bool isReversed = m_fFlyDuration > 0 && SpawnReverseFlyTo && m_FlyToDir != Vector3::Zero;
    const float radius = RollTriple(SpreadRadius);
    const Quaternion turn = Quaternion::AngleAxis(RollTriple(Rotate), Vector3::Forward);

    Particle particle;
    particle._vRotation = turn.EulerAngles();
    particle._fAcceleration = RollTriple(Acceleration);
    particle._fInitSpeedMag = RollTriple(Speed);
    particle._vSpeed = turn * (isReversed ? -m_FlyToDir : Vector3::Right) * particle._fInitSpeedMag;
    particle._vPositon = Normalize(particle._vSpeed) * radius;
    particle._fScale = RollTriple(Scale);
    particle._fDelay = RollTriple(Spawn);
    particle._fMaxLife = RollTriple(Life);

    // A scale of 2 and a turn of 90 degrees give (0, 2).
    const Vector3 right = turn * Vector3::Right * particle._fScale;
    particle.right = {right.x, right.y};
    return particle;
}

void FlyEmitterSprite::Play(int assignCnt) {
    m_Particles.clear();
    SetPlaying(true);
    if (assignCnt <= 0) assignCnt = RollTriple(CircleCount);
    // An empty burst does not reach Stop: the next ForceUpdate only turns playing off, and the
    // sprite and callbacks stay.
    if (assignCnt <= 0) return;

    while (assignCnt-- > 0) m_Particles.push_back(RollParticle());
    // Called through a copy, because the callback may call Stop, which resets the member.
    const auto callback = OnStartCallback;
    callback(this);
}

void FlyEmitterSprite::FlyTo(Transform* target, float fFlyTime, int spriteCnt) {
    const auto place = target ? Locate(*target) : std::nullopt;
    if (!place) return;

    // Direction and duration must be set before Play, since RollParticle reads both. The direction
    // stays as it was at the start, while the flight itself follows the target.
    m_FlyTo = target;
    m_FlyToDir = Normalize(*place);
    m_fFlyDuration = fFlyTime;
    Play(spriteCnt);
}

void FlyEmitterSprite::Stop() {
    if (!m_bIsPlaying) return;

    // The callback is taken out first and called last: it may start a new burst with new
    // callbacks, which any later clean-up here would wipe.
    const auto callback = std::exchange(OnStopCallback, nullptr);
    OnStartCallback = nullptr;
    m_fFlyDuration = 0;
    m_FlyTo = nullptr;
    m_Particles.clear();
    SetPlaying(false);
    SetSprite(nullptr);
    callback(this);
}

void FlyEmitterSprite::OnPooled() {
    DropOutside(*this, OnStopCallback, OnStartCallback);
    m_bIsPlaying |= !m_Particles.empty(); // a paused burst ends, too
    Stop();
}

float FlyEmitterSprite::GetMaxTime() const {
    float longest = 0;
    for (const Particle& particle : m_Particles) longest = std::max(longest, particle._fDelay + particle._fMaxLife);
    return longest;
}

// ---- Motion

void FlyEmitterSprite::APPLY_FRACTION(float& speed, float fraction, float time) {
    constexpr float Least = 0.01f;
    if (std::abs(fraction) <= Least || std::abs(speed) <= Least) return;

    // A speed of -5 with a fraction of 2 over one second becomes -3; with a fraction of 8 it stops
    // at 0.
    speed = std::copysign(std::max(std::abs(speed) - fraction * time, 0.0f), speed);
}

inline void FlyEmitterSprite::Drift(Particle& particle, float fDelta, bool hasTarget) const {
    particle._fCurLife += fDelta;
    const float factor =
        AccelerationTrack.keys.empty() ? 1 : AccelerationTrack.Evaluate(particle._fCurLife / particle._fMaxLife);
    const float change = particle._fAcceleration * fDelta * factor;

    // A change of 0.1 closes a tenth of the gap to the target velocity. The clamp prevents
    // overshooting in a long frame, and turns a negative acceleration into no steering.
    if (hasTarget) particle._vSpeed += (m_FlyToDir * particle._fInitSpeedMag - particle._vSpeed) * Clamp01(change);
    else particle._vSpeed += Vector3::One * change;
    particle._vPositon += particle._vSpeed * fDelta;

    // The life fields now time the flight. Without the reset to 0, the next ForceUpdate could
    // erase the particle as expired. With no flight set, it does expire there.
    if (particle._fCurLife >= particle._fMaxLife && m_fFlyDuration > 0) {
        particle._bFlying = true;
        particle._fMaxLife = m_fFlyDuration;
        particle._fCurLife = 0;
        particle._vFlyPoition = particle._vPositon;
    }
}

void FlyEmitterSprite::ForceUpdate(float fDelta) {
    constexpr float LeastFlySpeed = 0.01f;

    if (!m_bIsPlaying) return;
    if (m_Particles.empty()) return SetPlaying(false);

    // A target that the UI cannot show is given up once a particle flies toward it.
    const auto target = m_FlyTo ? Locate(*m_FlyTo.Get()) : std::nullopt;
    if (!target && std::ranges::any_of(m_Particles, &Particle::_bFlying)) m_FlyTo = nullptr;
    const bool hasTarget = static_cast<bool>(m_FlyTo);

    // Erasing comes before the motion, so a particle that ends in this call is still drawn once, a
    // flying one at its target. It also guarantees that `target` has a value for each flying
    // particle below.
    std::erase_if(m_Particles, [&](const Particle& particle) {
        const bool lives = particle._fMaxLife > 0 && particle._fCurLife < particle._fMaxLife;
        return !lives || (particle._bFlying && !target);
    });

    // FlySpeed scales time: a duration of 1 at a FlySpeed of 10 takes 0.1 seconds. The lower bound
    // lets a flight end even if FlySpeed is 0 or negative.
    const float flown = std::max(LeastFlySpeed, FlySpeed) * fDelta;
    for (Particle& particle : m_Particles) {
        if (particle._fDelay >= 0) {
            particle._fDelay -= fDelta;
        } else if (particle._bFlying) {
            particle._fCurLife += flown;
            const float share = Clamp01(particle._fCurLife / particle._fMaxLife);
            particle._vPositon = particle._vFlyPoition * (1 - share) + *target * share;
        } else {
            Drift(particle, fDelta, hasTarget);
        }
    }

    if (m_Particles.empty()) Stop();
    else SetVerticesDirty();
}

// ---- The mesh

// The share of the rectangle that a sprite covers: one of odd size is drawn as if padded to an even one.
static float CoveredShare(float pixels) {
    // 31 pixels cover 31/32 of the rectangle, 32 pixels all of it.
    const float whole = std::trunc(pixels);
    return std::fmod(whole, 2.0f) == 1 ? whole / (whole + 1) : 1;
}

void FlyEmitterSprite::OnPopulateMesh(MeshBuilder& mesh) {
    const Sprite* shown = GetSprite();
    if (!m_bIsPlaying || !shown) return mesh.Clear();

    Rect quad = PixelAdjustedRect();
    quad.width *= CoveredShare(shown->rect.width);
    quad.height *= CoveredShare(shown->rect.height);
    const Vector2 low = quad.Min(), high = quad.Max(), s = shown->OuterUV().Min(), t = shown->OuterUV().Max();
    const Vector2 corners[4] = {low, {low.x, high.y}, high, {high.x, low.y}};
    const Vector4 uvs[4] = {{s.x, s.y}, {s.x, t.y}, {t.x, t.y}, {t.x, s.y}};

    const auto isShown = [](const Particle& particle) { return particle._fDelay <= 0; };
    // The count uses the same test as the loop, which writes four vertices per shown particle
    // through a bare pointer.
    UIVertex* vertex = mesh.SetQuads(static_cast<size_t>(std::ranges::count_if(m_Particles, isShown))).data();
    for (const Particle& particle : m_Particles) {
        if (!isShown(particle)) continue;

        const Vector3 center = particle._vPositon, right{particle.right.x, particle.right.y, 0},
                      up{-right.y, right.x, 0};
        for (int i = 0; i < 4; ++i, ++vertex) {
            *vertex = {};
            // With right (0, 2) and up (-2, 0), the corner (10, 5) lands at center + (-10, 20).
            vertex->position = center + right * corners[i].x + up * corners[i].y;
            vertex->uv0 = uvs[i];
        }
    }
}

}
