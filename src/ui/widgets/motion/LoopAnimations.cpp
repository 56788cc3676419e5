/*
 * Runs three endless effects from per-frame timers: a drift between random points near the start
 * position, a hop with a stretch, and a colour blend over a set of graphics. The two that move a
 * rectangle take its rest position in Awake and place everything relative to it, so a later change
 * of that position from outside is not followed.
 */
#include "ui/widgets/motion/LoopAnimations.h"

#include "engine/scene/Random.h"
#include "framework/instance/AInstanceAble.h"

namespace morvane {

REGISTER(RandomMoveAnimation)
REGISTER(JumpLoopAnimation)
REGISTER(ShiningColorAnimation)

// ---- RandomMoveAnimation

void RandomMoveAnimation::Awake() {
    m_Rect = &UIRect::Of(Owner());
    m_DefaultPos = m_Rect->AnchoredPosition();
}

void RandomMoveAnimation::Update() {
    constexpr float ShortestApproach = 0.3f, LongestApproach = 0.6f;
    const float step = theClock.deltaTime * Speed;
    if (!m_Rect || step == 0) return; // each step moves by a share of the way, whatever its length

    m_Timer += step;
    // m_MoveCurve gives only the length of a round. The share applies to the remaining way and
    // grows with the timer: at 0.1 of a 0.4 step it is a quarter, and from 0.4 on the target is
    // reached and held.
    if (m_Timer < m_MoveCurve.Length())
        return m_Rect->SetAnchoredPosition(
            Lerp(m_Rect->AnchoredPosition(), m_RandomPos, Clamp01(m_Timer / m_StepTime)));

    m_Timer = 0;
    m_RandomPos.x = thePresentationRandom.Range(m_DefaultPos.x - RandomRange, m_DefaultPos.x + RandomRange);
    m_RandomPos.y = thePresentationRandom.Range(m_DefaultPos.y - RandomRange, m_DefaultPos.y + RandomRange);
    m_StepTime = thePresentationRandom.Range(ShortestApproach, LongestApproach);
}

// ---- JumpLoopAnimation

void JumpLoopAnimation::Awake() {
    constexpr Vector2 BottomCenter{0.5f, 0};

    m_Rect = &UIRect::Of(Owner());
    m_DefaultScale = {m_Rect->LocalScale().x, m_Rect->LocalScale().y};

    // It stays where the designer has put it.
    const Vector2 size = m_Rect->Size(), toFoot = Scale(size, BottomCenter - m_Rect->Pivot());
    // The bottom centre in the parent's space: a size of 100 by 80 with a central pivot gives an
    // offset of -40, or -80 at a vertical scale of 2, which is then rotated.
    const Vector3 foot = m_Rect->LocalPosition() +
        m_Rect->LocalRotation() * Vector3{toFoot.x * m_DefaultScale.x, toFoot.y * m_DefaultScale.y, 0};
    m_Rect->SetAnchors(BottomCenter, BottomCenter);
    m_Rect->SetPivot(BottomCenter);
    // With both anchors at one point the size delta is the whole size, so the size read earlier is
    // restored.
    m_Rect->SetSizeDelta(size);
    m_Rect->SetLocalPosition(foot);
    // Read last, because the anchored position depends on the anchors and pivot set above.
    m_DefaultPos = m_Rect->AnchoredPosition();
    SetCurve();
}

// The pool resets only the rectangle of the instance itself. An element below it goes on hopping where it was.
void JumpLoopAnimation::OnReuse() {
    m_PlayTimer = 0;
    const AInstanceAble* instance = AInstanceAble::PooledInstanceOf(Owner());
    if (instance && instance->GetTransorm() == m_Rect.Get()) Awake();
}

void JumpLoopAnimation::SetCurve() {
    // Both curves run from 0 to 1; halfway the height is the full JumpYPosOffset and the stretch
    // 1.5.
    m_PosCurve = {{0, 0, 2, 2, 0.33f, 0.33f}, {0.5f, 1, 0, 0, 0.33f, 0.33f}, {1, 0, -2, -2, 0.33f, 0.33f}};
    m_ScaleCurve = {{0, 1, 2, 2, 0, 0}, {0.5f, 1.5f, 1.3f, 1.33f, 0.33f, 0.17f}, {1, 1, 0, 0, 0, 0}};
}

void JumpLoopAnimation::Update() {
    if (!m_Rect) return;

    m_PlayTimer += theClock.deltaTime * JumpSpeed;
    const float height = m_PosCurve.Evaluate(m_PlayTimer) * static_cast<float>(JumpYPosOffset);
    m_Rect->SetLocalScale({m_DefaultScale.x, m_DefaultScale.y * m_ScaleCurve.Evaluate(m_PlayTimer), 0});
    // Set from the rest position, not added to the current one, so hops cannot drift.
    m_Rect->SetAnchoredPosition(m_DefaultPos + Vector2{0, height});
    if (m_PlayTimer >= m_ScaleCurve.Length()) m_PlayTimer = 0;
}

// ---- ShiningColorAnimation

void ShiningColorAnimation::Update() {
    if (ColorCurve.keys.empty()) return;

    m_PlayTimer += theClock.deltaTime * Speed;
    // The clamp keeps a curve that overshoots 0 to 1 within the two colours.
    const Color color = Lerp(FromColor, ToColor, Clamp01(ColorCurve.Evaluate(static_cast<float>(m_PlayTimer))));
    for (size_t i = 0; i < graphics.size(); ++i)
        if (graphics[i]) graphics[i]->SetColor(color);
}

}
