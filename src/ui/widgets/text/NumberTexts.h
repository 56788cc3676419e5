#pragma once

#include "core/UserData.h"
#include "engine/ui/text/UIText.h"

// Texts that format numbers themselves.

namespace morvane {

// Abbreviates a large integer with "K" or "M" when it is drawn, and shrinks to fit. Other texts are left alone.
class HexText : public UIText {
    TYPE(HexText, UIText)
public:
    enum class ShowType : int {
        None = 0,
        Small = 1, // "K" from ten thousand, "M" from a million
        Big = 2,   // "K" from ten million, "M" from a hundred million
    };
    ShowType numberShowType = ShowType::Big;

    void SetCostNum(int64_t leftNum, int64_t rightNum); // "owned/needed", with a shortfall in red
    void NumberSmall() { text = Abbreviated(ShowType::Small); }
    void NumberBig() { text = Abbreviated(ShowType::Big); }

    void Awake() override;
    void OnPopulateMesh(MeshBuilder& mesh) override;

protected:
    const std::string& ShownText() const override; // measured and drawn alike

private:
    std::string Abbreviated(ShowType type) const;

    mutable std::string m_strShown;

    FIELDS(numberShowType)
};

// Counts down to a moment of real time, whatever the time scale.
//
//     clock.SetParam(theClock.unscaledTime + 90, true, {this, &Shop::Restock}, {});
class TimeDownText : public UIText {
    TYPE(TimeDownText, UIText)
public:
    // `bFormat` shows "hh:mm:ss" instead of seconds. OnEnd is called once, and may restart the countdown.
    void SetParam(double endTime, bool bFormat, const Callback<const UserData&>& OnEnd = {}, const UserData& var = {});
    void SetText(int time); // does nothing for the seconds that it was given last, which are 0 at first
    using UIText::SetText;

    void OnPooled() override;
    void LateUpdate() override;

private:
    double m_fEndTime = 0; // 0: idle
    int m_nTime = 0;
    Callback<const UserData&> m_pOnEnd;
    UserData m_pVar;
    bool m_bForamt = true;
};

}
