/*
 * Turns numbers into text in two ways. One class abbreviates its string on the way to the mesh,
 * with the same function for measuring and drawing. The other compares an end time with the
 * unscaled clock in LateUpdate, rewrites its string when the whole second changes, and calls back
 * once the time has passed.
 */
#include "ui/widgets/text/NumberTexts.h"

#include "config/util/GlobalUtil.h"
#include "config/util/TimerUtil.h"
#include "engine/base/Assign.h"
#include "engine/base/Numbers.h"
#include "ui/tween/KeepForNextUse.h"

#include <algorithm>

namespace morvane {

REGISTER(HexText)
REGISTER(TimeDownText)

// ---- HexText

void HexText::Awake() {
    raycastTarget = false;

    TextSettings fitted = Settings();
    fitted.resizeTextForBestFit = true;
    fitted.horizontalOverflow = HorizontalWrapMode::Wrap;
    fitted.verticalOverflow = VerticalWrapMode::Truncate;
    SetSettings(fitted);
}

void HexText::SetCostNum(int64_t leftNum, int64_t rightNum) { SetText(GlobalUtil::SetNum(leftNum, rightNum, true)); }

std::string HexText::Abbreviated(ShowType type) const {
    const auto number = type == ShowType::None ? std::nullopt : ParseNumber<int64_t>(text);
    if (!number) return text;
    return type == ShowType::Small ? GlobalUtil::GetNumString(*number, 10'000, 1'000'000, true)
                                   : GlobalUtil::GetNumString(*number, 10'000'000, 100'000'000, true);
}

const std::string& HexText::ShownText() const { return m_strShown = Abbreviated(numberShowType); }

void HexText::OnPopulateMesh(MeshBuilder& mesh) {
    // Overwrites the text itself: once abbreviated, the full number is gone, and another
    // numberShowType cannot bring it back.
    text = ShownText();
    UIText::OnPopulateMesh(mesh);
}

// ---- TimeDownText

void TimeDownText::SetParam(double endTime, bool bFormat, const Callback<const UserData&>& OnEnd, const UserData& var) {
    m_fEndTime = endTime;
    m_bForamt = bFormat;
    m_pOnEnd = OnEnd;
    m_pVar = var;
}

void TimeDownText::OnPooled() {
    SetParam(0, true);
    m_nTime = 0;
}

void TimeDownText::SetText(int time) {
    // Clamped before the comparison, so -1 after a shown 0 counts as no change.
    time = std::max(time, 0);
    if (!Assign(m_nTime, time)) return;

    KeepForNextUse(this, EKeptProperty::Text);
    SetText(m_bForamt ? TimerUtil::GetTimeForString(time, false) : std::to_string(time));
}

void TimeDownText::LateUpdate() {
    if (m_fEndTime == 0) return;

    const double remaining = m_fEndTime - theClock.unscaledTime;
    SetText(ToInteger<int>(remaining));
    if (remaining >= 0) return;

    // The countdown is cleared before the call, because the callback may start a new one with
    // SetParam; clearing afterwards would wipe that.
    const auto callback = std::exchange(m_pOnEnd, nullptr);
    const UserData var = std::exchange(m_pVar, {});
    m_fEndTime = 0;
    callback(var);
}

}
