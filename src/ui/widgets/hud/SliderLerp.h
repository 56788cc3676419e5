#pragma once

#include "core/Engine.h"
#include "engine/ui/graphics/UIImage.h"

namespace morvane {

// A bar of two images. At a loss the front one jumps and the back one follows it down; at a gain the back one jumps
// and the front one follows it up. Values are fractions from 0 to 1.
class SliderLerp : public Component {
    TYPE(SliderLerp, Component)
public:
    Ref<UIImage> BackSlider;   // unless it is filled, its width shows the value
    Ref<UIImage> FrontSlider;  // filled
    Ref<UIImage> ShieldSlider; // optional; its anchor and pivot are on the bar's left edge
    float LerpSpeed = 1;       // the seconds of a transition
    int LerpCount = 30;        // the steps of a transition

    bool IsColorChange = false; // colours the front image by its value
    float ChangeValue1 = 0.7f, ChangeValue2 = 0.4f;
    Color ColorValue1{0.27f, 0.81f, 0.27f}, ColorValue2{0.99f, 0.83f, 0.21f}, ColorValue3{1, 0.29f, 0.18f};

    // Starts from what the bars show, or with `setDefault` from `oldValue`. An inactive bar makes no transition.
    void SetValue(float newValue, float oldValue, bool setDefault);
    void SetDefaultValue(float newValue, float oldValue); // shows `oldValue` at once
    void SetFrontSliderValue(float value);
    void SetBackSliderValue(float value);
    static void SetSlicedValue(float max, float cur, UIImage* image, float space);
    void ChangeHpColor(float value);
    void SetShieldValue(float fraction, bool isFull); // `isFull` aligns the shield with the bar's end
    bool GetIsActive() const { return m_IsActive; }
    void Clear(); // also resets LerpSpeed

    void OnPooled() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void ShowFront(float value);
    void ShowBack(float value);
    void StopFollowing();
    Routine Follow(void (SliderLerp::*show)(float), float from, float to);

    float m_CurBackValue = 1, m_CurFrontValue = 1, m_SliderValue = 1;
    RoutineRef m_LerpCoroutine;
    bool m_IsActive = false, m_IsFollowing = false;
    ImageType m_BackImageType = ImageType::Filled;
    float m_MaxWidth = 0;

    FIELDS(BackSlider, FrontSlider, ShieldSlider, LerpSpeed, LerpCount, IsColorChange, ChangeValue1, ChangeValue2,
        ColorValue1, ColorValue2, ColorValue3)
};

}
