#pragma once

#include "core/UserData.h"
#include "engine/device/SystemLanguage.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"

#include <optional>
#include <tuple>

// Two countdowns in scaled game time. Each may be restarted from its end callback.

namespace morvane {

// Shows the time left as a clock, and optionally the elapsed share in a slider or an image. At the end it hides its
// text and calls back; while the text is inactive, the end is postponed.
class CountDownTimer : public Component {
    TYPE(CountDownTimer, Component)
public:
    Ref<engine::UIText> UIText; // without it, the timer stands still
    Callback<> OnTimerEnd;
    bool IsDayFormat = false; // days and hours, from one day on

    void SetEndTime(int64_t seconds, const std::string& prefix = {}, const std::string& after = {});
    void InitSlider(Slider* slider, UIImage* image, int cdTime); // `cdTime` is the whole length, in seconds
    void SetStrFormat(uint32_t key);                             // a localized text with "{0}" for the clock
    void SetUpdateDate(const UserData& data, const Callback<const UserData&>& action); // called in every frame
    void Stop(); // also drops the callbacks and the formats
    bool IsTimeEnd() const { return TimeLeft() <= 0; }
    void SetSliderValue();
    void SetImageValue();

    void OnPooled() override;
    void Update() override;

private:
    double TimeLeft() const { return m_endTime.value_or(0); }
    float Progress() const;
    void ShowClock();

    std::optional<double> m_endTime; // empty: stopped; a float would lose too much precision at seven days
    std::string m_prefix, m_after;
    uint32_t m_nStrFormat = 0;
    bool m_IsEndActionFinish = false;
    Callback<const UserData&> m_UpdateAction;
    UserData m_Data;
    Ref<Slider> m_pSlider;
    Ref<UIImage> m_pImage;
    int m_cdTime = 0;

    // The text is composed only when the second, the format or the language changes.
    std::optional<std::tuple<int64_t, bool, SystemLanguage>> m_Composed;
    std::string m_strShown;

    FIELDS(UIText, IsDayFormat)
};

// Drains the fill of an image, such as the cooldown mask of a skill button.
class MaskCountDown : public Component {
    TYPE(MaskCountDown, Component)
public:
    Ref<UIImage> UIMask;
    Callback<> OnTimerEnd;

    void SetEndTime(float leftTime, float duration);

    void OnPooled() override;
    void Update() override;

private:
    double m_leftTime = 0, m_duration = 0;
    bool m_IsFinished = true;

    FIELDS(UIMask)
};

}
