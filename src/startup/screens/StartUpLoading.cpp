/*
 * Turns reported work into a smoothly moving bar on the update screen. Show resets the model and
 * registers InnerUpdate as the screen's OnUpdate callback; in each frame that method takes in the
 * reported sums, eases the shown fraction, passes it on as a size and finally calls Hide.
 * SetAutoHide(false) must follow Show, because both Show and Hide turn automatic hiding on again.
 */
#include "startup/screens/StartUpLoading.h"

#include "config/util/GlobalUtil.h"
#include "engine/scene/Clock.h"
#include "startup/screens/StartUpUpdateUI.h"

#include <algorithm>

namespace morvane {

void StartUpLoading::Show() {
    if (m_bVisible) return;

    m_lTotalProgress = m_lInnerToPogress = m_lExternProgress = 0;
    m_fToProgress = m_fProgress = m_fWatingTime = 0;
    m_bShowTextTips = false;
    m_bVisible = ms_bAutoHide = true;

    if (StartUpUpdateUI::IsShow()) StartUpUpdateUI::StartScrollingText(); // The logo section showed no hints.
    else StartUpUpdateUI::Show();
    StartUpUpdateUI::OnUpdate = {this, &StartUpLoading::InnerUpdate};
}

void StartUpLoading::Hide() {
    if (!m_bVisible) return;

    m_bVisible = false;
    ms_bAutoHide = true;
    StartUpUpdateUI::Hide();
    StartUpUpdateUI::OnUpdate = {};
}

// These two ignore their argument: they always show.
void StartUpLoading::ShowBG(bool) { StartUpUpdateUI::ShowBG(true); }
void StartUpLoading::ShowProgressBar(bool) { StartUpUpdateUI::ShowProgressBar(true); }
void StartUpLoading::SetProgressTip(uint32_t id, TextAnchor alignment) {
    StartUpUpdateUI::SetProgressTip(id, alignment);
}
void StartUpLoading::StopScrollingText() { StartUpUpdateUI::StopScrollingText(); }

void StartUpLoading::SetTotalProgress(int64_t lProgress) {
    m_lTotalProgress = std::max(m_lTotalProgress, lProgress);
    StartUpUpdateUI::SetTotalSize(m_lTotalProgress, m_bShowTextTips);
}

float StartUpLoading::GetProgress() const {
    const auto done = static_cast<float>(m_lInnerToPogress + m_lExternProgress);
    return m_lTotalProgress > 0 ? std::min(1.0f, done / static_cast<float>(m_lTotalProgress)) : 0;
}

void StartUpLoading::UpdateToProgress() {
    // A reported sum that falls back leaves the target where it was.
    m_fToProgress = std::max(m_fToProgress, static_cast<float>(m_lInnerToPogress + m_lExternProgress));
}

void StartUpLoading::InnerUpdate(float fFrame) {
    constexpr float End = GlobalUtil::PROGRESS_END_SNAP, Delay = 0.5f;

    UpdateToProgress();
    const float target = m_lTotalProgress > 0 ? m_fToProgress / static_cast<float>(m_lTotalProgress) : m_fToProgress;
    // Closes a share of the remaining gap per call: a fixed step of 0.02 s gives 5 %, so a gap of
    // 0.4 shrinks to 0.38. The cap at 1 prevents overshoot.
    m_fProgress += (target - m_fProgress) * std::min(1.0f, theClock.fixedDeltaTime * 2.5f);

    // Arms the delay before counting it down. In the other order, a delay that has just run out
    // would be armed again and the screen would not hide.
    if (m_fWatingTime <= 0 && m_fProgress >= End) m_fWatingTime = Delay;
    if (ms_bAutoHide) m_fWatingTime = std::max(0.0f, m_fWatingTime - fFrame);

    // The product is taken in double, since a float cannot hold large byte counts exactly.
    StartUpUpdateUI::SetCurLoadSize(
        static_cast<int64_t>(static_cast<double>(m_fProgress) * static_cast<double>(m_lTotalProgress)),
        m_bShowTextTips);
    if (m_fProgress >= End && m_fWatingTime <= 0) Hide();
}

}
