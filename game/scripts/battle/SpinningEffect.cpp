/*
 * Spins a shape about the y axis, keeps it at its slot, and recycles it when its time is up. Two
 * clocks run in the late update: the age follows the effect's speed, while the life time counts
 * down in plain clock time. OnPoolReady clears what the last use left behind.
 */
#include "battle/SpinningEffect.h"

#include "engine/scene/Clock.h"
#include "framework/instance/DyncmicTransformCollects.h"

namespace morvane {

REGISTER(SpinningEffect)

void SpinningEffect::BindSlot(
    const std::string& strSlot, const Vector3& offset, const Vector3& euler, ESlotBindBit bits) {
    BindSlot(DyncmicTransformCollects::FindTransformByName(strSlot), offset, euler, bits);
}

void SpinningEffect::BindSlot(Transform* pSlot, const Vector3& offset, const Vector3&, ESlotBindBit bits) {
    // The effect is placed at the slot once in any case. Without the Position bit it then stays
    // there.
    if (pSlot) SetPosition(pSlot->Position() + offset);

    bool follows = static_cast<int>(bits) & static_cast<int>(ESlotBindBit::Position);
    m_Slot.Set(follows ? pSlot : nullptr);
    m_Offset = offset;
}

void SpinningEffect::SetPlayLifeTimeScale(float seconds, const Vector3& scale) {
    SetLifeTime(seconds);
    SetScale(scale);
}

void SpinningEffect::SetSpeed(float speed) {
    if (speed >= 0) m_fSpeed = speed;
}

void SpinningEffect::Play() {
    m_fAge = 0;
    m_bPaused = false;
}

void SpinningEffect::OnPoolReady() {
    Base::OnPoolReady();
    Play();
    m_fSpeed = 1;
    m_fLifeLeft = 0;
    m_Slot.Set(nullptr);
}

void SpinningEffect::LateUpdate() {
    constexpr float DegreesPerSecond = 360;
    if (IsRecyled()) return;
    // Done before the pause check, so a paused effect still moves with its slot.
    if (const Transform* slot = m_Slot.Get()) SetPosition(slot->Position() + m_Offset);
    if (m_bPaused) return;

    // At speed 2, half a second adds 1 to the age, which is one full turn.
    m_fAge += theClock.deltaTime * m_fSpeed;
    if (spinner) spinner->SetLocalEulerAngles({0, m_fAge * DegreesPerSecond, 0});

    // Read before the subtraction: a life time that drops to 0 in this frame must end the effect,
    // not count as unlimited.
    bool isLimited = m_fLifeLeft > 0;
    if (isLimited) m_fLifeLeft -= theClock.deltaTime;
    if ((isLimited && m_fLifeLeft <= 0) || (!IsLooping() && m_fAge >= duration)) RecyleDestroy();
}

}
