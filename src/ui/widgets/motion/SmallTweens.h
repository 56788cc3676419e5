#pragma once

#include "core/Engine.h"
#include "engine/base/Epoch.h"
#include "engine/math/AnimationCurve.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"

#include <optional>

// Components that animate one property on the engine's clock. Each uses the widget on its own object unless it is
// given another.

namespace morvane {

// Sets an alpha group's alpha by a curve.
class CanvasGroupTween : public Component {
    TYPE(CanvasGroupTween, Component)
public:
    AnimationCurve AlphaCurve; // without keys, nothing changes
    Ref<AlphaGroup> canvasGroup;

    void Play(); // does not rewind a running tween
    void Stop();
    void Clear() { Stop(); }
    void OnTweenCompleted() { Stop(); }

    void OnPooled() override { Stop(); }
    void Awake() override;
    void Update() override;

private:
    float m_PlayTimer = 0;
    bool m_IsEnable = false;

    FIELDS(AlphaCurve, canvasGroup)
};

// Counts a text from one number to another, also while the game is paused.
class NumTween : public Component {
    TYPE(NumTween, Component)
public:
    Ref<UIText> text;
    AnimationCurve timeCurve; // the progress from 0 to 1; without keys, it is linear over one second

    void Play(int begin, int end); // does nothing if they are equal
    void Stop();

    void OnPooled() override { Stop(); }
    void Awake() override;
    void Update() override;

private:
    float m_TweenTime = 1, m_Timer = 0;
    int m_BeginValue = 0, m_EndValue = 0;
    bool m_bEnable = false;

    FIELDS(text, timeCurve)
};

// Runs an image's fill amount, `Value` / `Max`, up to `Cur` or down to 0 at a fixed rate.
class ImageFillAmountTween : public Component {
    TYPE(ImageFillAmountTween, Component)
public:
    float Max = 0, Cur = 0, Value = 0;
    float Speed = 1; // seconds for the whole range; 0 or less jumps to the end
    Ref<UIImage> img;
    Callback<> OnCompletedCallback;
    Callback<float /*value*/, float /*max*/> OnTweeningCallback;

    void SetEnable(bool isRunning);
    void SetTweenMode(bool add) { m_IsTweenAdd = add; }
    void Clear() { m_Enable = m_IsTweenAdd = false; }
    void OnCompleted(); // calls back, then clears unless the callback has enabled it again

    void OnPooled() override; // back to the authored value
    void Awake() override;
    void Update() override;

private:
    Epoch m_Uses; // between two stays in the pool
    bool m_Enable = false, m_IsTweenAdd = false;
    std::optional<float> m_AuthoredValue;

    FIELDS(Max, Cur, Value, Speed, img)
};

// A marquee: moves the text on its object once across a strip, from right to left.
class TextTween : public Component {
    TYPE(TextTween, Component)
public:
    bool IsMoveCompleted = true;
    float MoveSpeed = 200; // units per second, counted in steps of 0.01 s of which at most one fits into a frame
    Callback<TextTween*> OnCompleteCallBack; // also when the text is hidden during a run

    void Init(float stripWidth);                    // every run starts where the text is now
    void Run(const std::string& content, int loop); // replaces a run under way; `loop` is not used
    void Reset();
    static float CalcTextWidth(const UIText& text) { return text.PreferredWidth() + 20; }

    void OnPooled() override; // ends a run under way, and puts the text back
    void OnDisable() override;

private:
    Routine Move(float distance);
    void Complete();
    void SetX(float x);

    Ref<UIText> m_Text;
    float m_BgLen = 0, m_BeginX = 0;
    RoutineRef m_CurrentCoroutine;

    FIELDS(MoveSpeed)
};

}
