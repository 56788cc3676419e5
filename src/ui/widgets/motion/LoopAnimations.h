#pragma once

#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"
#include "engine/ui/graphics/Graphic.h"

// Endless idle animations in scaled game time. They run while they are enabled.

namespace morvane {

// Lets its element wander around the place where it woke. The first step heads for the anchored origin.
class RandomMoveAnimation : public Component {
    TYPE(RandomMoveAnimation, Component)
public:
    float RandomRange = 0; // the largest offset on each axis
    float Speed = 1;
    AnimationCurve m_MoveCurve; // only its length counts, which is that of a step

    bool NeedsRect() const override { return true; }
    void Awake() override;
    void Update() override;

private:
    Ref<UIRect> m_Rect;
    Vector2 m_RandomPos, m_DefaultPos;
    float m_Timer = 0, m_StepTime = 0.5f;

    FIELDS(RandomRange, Speed, m_MoveCurve)
};

// Lets its element hop and stretch where it woke. It moves the element's anchors and pivot to the bottom centre.
class JumpLoopAnimation : public Component {
    TYPE(JumpLoopAnimation, Component)
public:
    int JumpYPosOffset = 50; // the height
    float JumpSpeed = 1;     // hops per second

    void SetCurve(); // builds the two curves

    bool NeedsRect() const override { return true; }
    void Awake() override;
    void OnReuse() override;
    void Update() override;

private:
    Ref<UIRect> m_Rect;
    AnimationCurve m_ScaleCurve, m_PosCurve;
    Vector2 m_DefaultPos, m_DefaultScale;
    float m_PlayTimer = 0;

    FIELDS(JumpYPosOffset, JumpSpeed)
};

// Blends the colour of graphics by a curve. It repeats only if the curve's wrap mode does.
class ShiningColorAnimation : public Component {
    TYPE(ShiningColorAnimation, Component)
public:
    Color FromColor = Color::White, ToColor = Color::Black;
    float Speed = 1;
    std::vector<Ref<Graphic>> graphics;
    AnimationCurve ColorCurve;

    void OnReuse() override { m_PlayTimer = 0; }
    void Update() override;

private:
    double m_PlayTimer = 0;

    FIELDS(FromColor, ToColor, Speed, graphics, ColorCurve)
};

}
