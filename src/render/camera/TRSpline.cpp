/*
 * Turns key frames into a timed path and moves a transform along it. SetKeys gives the keys rising
 * times, Evaluate blends the two around a moment, and Update advances the clock and clears the
 * path after its end.
 */
#include "render/camera/TRSpline.h"

#include "core/BaseUtil.h"

namespace morvane {

const TRSpline::KeyFrame TRSpline::KeyFrame::Epsilon{};

void TRSpline::SetKeys(float speed, std::span<const KeyFrame> keys) {
    if (keys.size() < 2 || !(speed > 0)) return;

    Clear();
    m_Keys.push_back({0, keys[0]});
    float length = 0;
    for (size_t i = 1; i < keys.size(); ++i) {
        const float distance = Distance(keys[i - 1].position, keys[i].position);
        // Two keys with equal times would make Evaluate divide by zero. Positions 0, 3, 3 and 7 at
        // speed 2 give the times 0, 1.5 and 3.5.
        if (!(distance > 0)) continue;
        length += distance;
        m_Keys.push_back({length / speed, keys[i]});
    }
    m_fDuration = length / speed;
}

void TRSpline::Clear() {
    m_Keys.clear();
    m_fDelta = m_fDuration = 0;
}

TRSpline::KeyFrame TRSpline::GetKeyByIndex(int index) const {
    // A negative index becomes a huge number in the cast, so GetLastKey on an empty spline also
    // gets Epsilon.
    return static_cast<size_t>(index) < m_Keys.size() ? m_Keys[static_cast<size_t>(index)].keyFrame : KeyFrame::Epsilon;
}

bool TRSpline::Evaluate(float time, Vector3& position, Quaternion& rotation) const {
    if (m_Keys.empty()) return false;

    const auto next = std::ranges::upper_bound(m_Keys, time, {}, &RuntimeFrame::time);
    const bool isAtStart = time <= m_Keys.front().time;
    if (isAtStart || next == m_Keys.end()) {
        const KeyFrame& end = (isAtStart ? m_Keys.front() : m_Keys.back()).keyFrame;
        position = end.position;
        rotation = end.rotation;
        return true;
    }

    // Exists because the time is past the first key here.
    const auto previous = next - 1;
    const KeyFrame &from = previous->keyFrame, &to = next->keyFrame;
    // At time 2 between keys at 1.5 and 3.5 this is 0.25.
    const float u = (time - previous->time) / (next->time - previous->time);
    position = BaseUtil::Bezier4(u, from.position, from.position + from.outTan, to.position + to.inTan, to.position);
    rotation = Slerp(from.rotation, to.rotation, u);
    return true;
}

bool TRSpline::Update(Transform* transform, float frameTime) {
    if (m_Keys.empty() || !transform) return false;

    m_fDelta += frameTime;
    Vector3 position;
    Quaternion rotation;
    Evaluate(m_fDelta, position, rotation);
    transform->SetPosition(position);
    transform->SetRotation(rotation);

    // Comes after the placing, so the last call still puts the transform exactly on the last key.
    if (!(m_fDelta <= m_fDuration)) Clear();
    return true;
}

}
