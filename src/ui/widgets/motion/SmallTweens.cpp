/*
 * Animates a group's alpha, a number in a text, an image's fill amount and a text's position. The
 * first three advance in Update while their flag is set; the marquee runs as a routine instead.
 * The fill and the marquee report to callbacks that may restart or destroy them, so their flags
 * are settled before the call.
 */
#include "ui/widgets/motion/SmallTweens.h"

#include "engine/scene/Clock.h"
#include "framework/instance/PooledPart.h"
#include "ui/tween/KeepForNextUse.h"

#include <cmath>

namespace morvane {

REGISTER(CanvasGroupTween)
REGISTER(NumTween)
REGISTER(ImageFillAmountTween)
REGISTER(TextTween)

// ---- CanvasGroupTween

void CanvasGroupTween::Awake() {
    if (!canvasGroup) canvasGroup = Owner().Get<AlphaGroup>();
}

void CanvasGroupTween::Play() {
    CanvasGroupTween::Awake(); // it may be played before it wakes
    KeepForNextUse(canvasGroup.Get(), EKeptProperty::Color);
    m_IsEnable = true;
}

void CanvasGroupTween::Stop() {
    m_IsEnable = false;
    m_PlayTimer = 0;
}

void CanvasGroupTween::Update() {
    if (!m_IsEnable || !canvasGroup) return;
    if (AlphaCurve.keys.empty()) return Stop();

    canvasGroup->alpha = AlphaCurve.Evaluate(m_PlayTimer);
    m_PlayTimer += theClock.deltaTime;
    if (m_PlayTimer < AlphaCurve.Length()) return;

    // The timer may have passed the end, so the final alpha is taken at the exact length.
    canvasGroup->alpha = AlphaCurve.Evaluate(AlphaCurve.Length());
    Stop();
}

// ---- NumTween

void NumTween::Awake() {
    if (!text) text = Owner().Get<UIText>();
}

void NumTween::Play(int begin, int end) {
    // Equal numbers leave the text, and a count under way, as they are.
    if (begin == end) return;

    m_BeginValue = begin;
    m_EndValue = end;
    m_TweenTime = timeCurve.keys.empty() ? 1 : timeCurve.Length();
    m_Timer = 0;
    m_bEnable = true;
}

void NumTween::Stop() {
    m_Timer = 0;
    m_BeginValue = m_EndValue = 0;
    m_bEnable = false;
}

void NumTween::Update() {
    if (!m_bEnable || !text) return;

    // Read first, since Stop zeroes m_EndValue.
    int64_t shown = m_EndValue;
    if (m_Timer < m_TweenTime) {
        const double progress = timeCurve.keys.empty() ? m_Timer : timeCurve.Evaluate(m_Timer);
        // The difference of two ints may not fit an int, hence double. Rounding down the distance
        // covered keeps both directions from arriving early: at progress 0.25, 0 to 10 shows 2 and
        // 10 to 0 shows 8.
        const double distance = static_cast<double>(m_EndValue) - m_BeginValue,
                     counted = std::floor(progress * std::abs(distance));
        // The cast would be undefined for a NaN or a huge curve value; the end value is shown
        // then.
        if (std::abs(counted) < 0x1p40) shown = m_BeginValue + static_cast<int64_t>(distance > 0 ? counted : -counted);
        m_Timer += theClock.unscaledDeltaTime;
    } else {
        Stop();
    }
    text->SetText(std::to_string(shown));
}

// ---- ImageFillAmountTween

void ImageFillAmountTween::Awake() {
    if (!img) img = Owner().Get<UIImage>();
    m_AuthoredValue = Value;
}

void ImageFillAmountTween::SetEnable(bool isRunning) {
    m_Enable = isRunning;
    if (isRunning) KeepForNextUse(img ? img.Get() : Owner().Get<UIImage>(), EKeptProperty::FillAmount);
}

void ImageFillAmountTween::OnCompleted() {
    const Ref<ImageFillAmountTween> self = this;
    const Callback<> completed = OnCompletedCallback;
    // Cleared before the call, so that a set flag afterwards means a new run, whose direction
    // Clear would reset.
    m_Enable = false;
    completed();
    if (self && !m_Enable) Clear();
}

void ImageFillAmountTween::OnPooled() {
    m_Uses.Next();
    Clear();
    if (m_AuthoredValue) Value = *m_AuthoredValue;
    DropOutside(*this, OnCompletedCallback, OnTweeningCallback);
}

void ImageFillAmountTween::Update() {
    if (!m_Enable || !img || !(Max > 0)) return;

    // With Max 100, Speed 2 and a frame of 0.02 s, the step is 1.
    const float target = m_IsTweenAdd ? Cur : 0, step = Max * theClock.deltaTime / Speed;
    // The negated comparisons also end the run on NaN. A Value already beyond the target jumps
    // back to it.
    const bool isOver = !(Speed > 0) || !(m_IsTweenAdd ? Value + step < target : Value - step > target);
    Value = isOver ? target : m_IsTweenAdd ? Value + step : Value - step;

    const Ref<ImageFillAmountTween> self = this;
    const Epoch::Mark use = m_Uses.Now();
    if (isOver) OnCompleted();
    // On the last step the completion callback runs before the amount is drawn, and may have
    // destroyed or pooled this component.
    if (!self || !use) return;
    if (img) img->SetFillAmount(Value / Max);
    if (self) OnTweeningCallback(Value, Max);
}

// ---- TextTween

void TextTween::Init(float stripWidth) {
    m_Text = Owner().Get<UIText>();
    m_BgLen = stripWidth;
    if (m_Text) m_BeginX = m_Text->GetRect().AnchoredPosition().x;
}

void TextTween::SetX(float x) {
    if (m_Text) m_Text->GetRect().SetAnchoredPosition({x, m_Text->GetRect().AnchoredPosition().y});
}

void TextTween::Reset() { SetX(m_BeginX); }

// Hiding the object ends the routine, and an owner that waits for the run would wait for ever.
void TextTween::OnDisable() {
    if (!Owner().IsActiveInHierarchy() && !IsMoveCompleted) Complete();
}

void TextTween::OnPooled() {
    // The owner is told before DropOutside deals with its callback.
    if (!IsMoveCompleted) Complete();
    DropOutside(*this, OnCompleteCallBack);
    StopAllRoutines(); // the callback may have begun another run
    IsMoveCompleted = true;
    Reset();
}

void TextTween::Complete() {
    // The state is settled before the callback, which may call Run, and nothing is touched after
    // it.
    IsMoveCompleted = true;
    m_CurrentCoroutine = nullptr;
    OnCompleteCallBack(this);
}

void TextTween::Run(const std::string& content, int) {
    if (!m_Text) return;

    m_Text->SetText(content);
    // Measured after the text is set. The way is this width plus the strip's: 320 and 500 make 820
    // units, or 4.1 s at speed 200.
    const float width = CalcTextWidth(*m_Text);
    m_Text->GetRect().SetSizeWithCurrentAnchors(Axis::Horizontal, width);
    Reset();

    // A replaced run ends here without a call to OnCompleteCallBack.
    StopRoutine(m_CurrentCoroutine);
    m_CurrentCoroutine = StartRoutine(Move(width + m_BgLen));
}

Routine TextTween::Move(float distance) {
    constexpr double Step = 0.01;
    // Without a positive speed the length is 0. The first step then makes `left` negative, which
    // skips the division by the length and jumps to the end.
    const double length = MoveSpeed > 0 ? distance / MoveSpeed : 0;

    IsMoveCompleted = false;
    double left = length;
    do {
        co_await RealSeconds(Step);
        left -= Step;
        SetX(m_BeginX - distance * (left > 0 ? static_cast<float>(1 - left / length) : 1));
    } while (left >= 0);

    Complete();
}

}
