/*
 * Runs two countdowns frame by frame, one shown as a clock text and the other as the shrinking
 * fill of an image. SetEndTime arms them, and Update subtracts the frame's time, refreshes the
 * display and calls back at most once per arming. Both mark themselves finished before that call,
 * so a restart made inside it is not overwritten.
 */
#include "ui/widgets/hud/CountDowns.h"

#include "config/localization/ALocalizationManager.h"
#include "config/util/TimerUtil.h"
#include "engine/base/Numbers.h"
#include "framework/instance/PooledPart.h"
#include "ui/tween/KeepForNextUse.h"

#include <algorithm>

namespace morvane {

REGISTER(CountDownTimer)
REGISTER(MaskCountDown)

// ---- CountDownTimer

void CountDownTimer::SetEndTime(int64_t seconds, const std::string& prefix, const std::string& after) {
    m_prefix = prefix;
    m_after = after;
    m_endTime = static_cast<double>(seconds);
    m_IsEndActionFinish = false;
    // Neither the prefix and suffix nor the format key of SetStrFormat is part of m_Composed, so
    // the cached text must be dropped whenever they change.
    m_Composed.reset();

    if (UIText) {
        KeepForNextUse(UIText.Get(), EKeptProperty::Text);
        KeepForNextUse(&UIText->Owner(), EKeptProperty::Active);
        UIText->SetText(m_prefix + " 00:00:00" + m_after);
        UIText->Owner().SetActive(true);
    }
    SetImageValue();
    SetSliderValue();
}

void CountDownTimer::InitSlider(Slider* slider, UIImage* image, int cdTime) {
    m_pSlider = slider;
    m_pImage = image;
    m_cdTime = cdTime;
}

void CountDownTimer::SetStrFormat(uint32_t key) {
    m_nStrFormat = key;
    m_Composed.reset();
}

void CountDownTimer::SetUpdateDate(const UserData& data, const Callback<const UserData&>& action) {
    m_Data = data;
    m_UpdateAction = action;
}

// Afterwards IsTimeEnd is true, because an empty end time counts as 0. The text, slider and image
// stay as last shown.
void CountDownTimer::Stop() {
    OnTimerEnd = nullptr;
    SetUpdateDate({}, nullptr);
    m_nStrFormat = 0;
    IsDayFormat = false;
    m_endTime.reset();
    m_IsEndActionFinish = true;
}

void CountDownTimer::OnPooled() {
    DropOutside(*this, OnTimerEnd, m_UpdateAction);
    InitSlider(nullptr, nullptr, 0);
    m_nStrFormat = 0;
    m_endTime.reset();
}

float CountDownTimer::Progress() const {
    // With a length of 60 and 45 seconds left this is 0.25. The clamp covers a time left above the
    // length, which gives 0; a length of 0 or less counts as complete.
    return m_cdTime > 0 ? Clamp01(static_cast<float>((m_cdTime - TimeLeft()) / m_cdTime)) : 1;
}

void CountDownTimer::SetSliderValue() {
    if (m_pSlider) m_pSlider->SetValue(Progress());
}

void CountDownTimer::SetImageValue() {
    if (m_pImage) m_pImage->SetFillAmount(Progress());
}

static std::string PutClockInto(std::string format, const std::string& clock) {
    constexpr std::string_view Place = "{0}";

    size_t at = format.find(Place);
    if (at == format.npos) return clock;
    // The search goes on behind the inserted clock, so that is not scanned again. A format without
    // the place, such as the empty one for key 0, has already given the bare clock.
    for (; at != format.npos; at = format.find(Place, at + clock.size())) format.replace(at, Place.size(), clock);
    return format;
}

void CountDownTimer::ShowClock() {
    const auto seconds = ToInteger<int64_t>(std::max(TimeLeft(), 0.0));
    if (const std::tuple wanted{seconds, IsDayFormat, ALocalizationManager::GetLanguage()}; m_Composed != wanted) {
        m_Composed = wanted;
        const std::string clock =
            IsDayFormat ? TimerUtil::GetTimeForStringDayFormat(seconds) : TimerUtil::GetTimeForString(seconds);
        const std::string format = m_nStrFormat != 0 ? ALocalizationManager::ToLocalization(m_nStrFormat) : "";
        m_strShown = m_prefix + PutClockInto(format, clock) + m_after;
    }
    UIText->SetText(m_strShown);
}

void CountDownTimer::Update() {
    if (!UIText || !m_endTime) return;

    const Ref<CountDownTimer> self = this;
    // The count stands still between reaching zero and the end action, which may have to wait for
    // the text to be active. After the end action it goes on below zero, and the update action is
    // still called.
    if (*m_endTime > 0 || m_IsEndActionFinish) {
        *m_endTime -= theClock.deltaTime;
        ShowClock();
        SetImageValue();
        SetSliderValue();
        if (!self) return;

        // Copied, since the action may replace itself and its data through SetUpdateDate or Stop.
        const auto action = m_UpdateAction;
        action(UserData(m_Data));
    }
    if (!self || !IsTimeEnd() || m_IsEndActionFinish || !UIText || !UIText->Owner().IsActiveSelf()) return;

    const auto callback = OnTimerEnd;
    // The state is settled before the call: SetEndTime inside the callback clears this flag and
    // shows the text again, and both must last.
    m_IsEndActionFinish = true;
    UIText->Owner().SetActive(false);
    callback();
}

// ---- MaskCountDown

void MaskCountDown::SetEndTime(float leftTime, float duration) {
    m_leftTime = leftTime;
    m_duration = duration;
    m_IsFinished = false;
}

void MaskCountDown::OnPooled() {
    DropOutside(*this, OnTimerEnd);
    // Ends a running countdown without its callback. If none was running, the mask keeps its fill.
    if (!std::exchange(m_IsFinished, true) && UIMask) UIMask->SetFillAmount(0);
}

void MaskCountDown::Update() {
    if (!UIMask || m_IsFinished) return;

    if (m_leftTime > 0) m_leftTime -= theClock.deltaTime;
    const bool isRunning = m_leftTime > 0;
    // With 3 of 12 seconds left the fill is 0.25. A duration of 0 or less shows an empty mask,
    // while the time still runs to its end.
    UIMask->SetFillAmount(isRunning && m_duration > 0 ? static_cast<float>(m_leftTime / m_duration) : 0);
    if (isRunning) return;

    const auto callback = OnTimerEnd;
    m_IsFinished = true;
    callback();
}

}
