/*
 * Draws a bolt by halving the stretch between two ends again and again and pushing each middle off
 * by a random amount. The two setters store the ends and pass them on to the child bolts, and
 * Update reads them anew before it rewrites the line's points. Awake keeps the line's authored
 * points and width, which recycling puts back.
 */
#include "render/effects/ChainLightning.h"

#include "engine/scene/Clock.h"
#include "engine/scene/Random.h"

namespace morvane {

REGISTER(ChainLightning)

void ChainLightning::Awake() {
    AInstanceAble::Awake();
    if (!m_lineRender) m_lineRender = GetComponent<LineRenderer>();
    if (!m_lineRender) return;

    m_AuthoredPositions = m_lineRender->positions;
    m_fAuthoredWidth = m_lineRender->widthMultiplier;
}

// ---- The ends

void ChainLightning::End::Set(const Vector3& newPosition, Transform* newSlot) {
    // The slot's place is read at once, so an end whose transform goes before the first Follow
    // still has a position.
    position = newSlot ? newSlot->Position() : newPosition;
    if (slot.Get() != newSlot) slot.Set(newSlot);
}

const Vector3& ChainLightning::End::Follow() {
    if (const Transform* followed = slot.Get()) position = followed->Position();
    return position;
}

// The guard ends the recursion if bolts list each other.
template<class Action> void ChainLightning::ForChildren(const Action& action) {
    if (std::exchange(m_bForwarding, true)) return;

    for (size_t i = 0; i < childChains.size(); ++i)
        if (childChains[i]) action(*childChains[i]);
    m_bForwarding = false;
}

void ChainLightning::SetStart(const Vector3& position, Transform* slot) {
    m_target.Set(position, slot);
    ForChildren([&](ChainLightning& child) { child.SetStart(position, slot); });
}

void ChainLightning::SetEnd(const Vector3& position, Transform* slot) {
    m_start.Set(position, slot);
    ForChildren([&](ChainLightning& child) { child.SetEnd(position, slot); });
}

void ChainLightning::OnRecyle() {
    AInstanceAble::OnRecyle();
    // With both ends at zero the length test in Update fails, so an idle bolt does not overwrite
    // the line that RestoreLine puts back.
    SetStart({}, nullptr);
    SetEnd({}, nullptr);
    RestoreLine();
}

void ChainLightning::RestoreLine() {
    if (m_lineRender) {
        m_lineRender->positions = m_AuthoredPositions;
        m_lineRender->widthMultiplier = m_fAuthoredWidth;
    }
    ForChildren([](ChainLightning& child) { child.RestoreLine(); });
}

// ---- The shape

void ChainLightning::Update() {
    if (!m_lineRender || theClock.timeScale == 0) return;

    const Vector3 from = m_start.Follow(), to = m_target.Follow();
    if (!(SquaredLength(to - from) > 1)) return;

    m_lineRender->widthMultiplier = lineSize * GetScale().x;
    m_lineRender->positions.clear();
    const bool isJagged = detail > 0 && detail < displacement;
    // With detail 1 and displacement 15, the spreads 15, 7.5, 3.75 and 1.875 each halve the line
    // and 0.9375 stops it, which gives 16 segments. However small detail is, MostHalvings ends it
    // at 4096.
    Collect(from, to, displacement, isJagged ? MostHalvings : 0);
    m_lineRender->positions.push_back(to);
}

// Adds the start of every segment between the two points.
void ChainLightning::Collect(Vector3 from, const Vector3& to, float spread, int halvings) {
    while (halvings > 0 && spread >= detail) {
        const Vector3 chance{thePresentationRandom.Value() - 0.5f, thePresentationRandom.Value() - 0.5f,
            thePresentationRandom.Value() - 0.5f};
        const Vector3 middle = (from + to) / 2.0f + chance * spread;
        spread /= 2;
        --halvings;

        // The recursion takes the first half and the loop the second, so the points are added in
        // order along the line.
        Collect(from, middle, spread, halvings);
        from = middle;
    }
    m_lineRender->positions.push_back(from);
}

}
