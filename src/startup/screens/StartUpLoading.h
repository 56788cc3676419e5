#pragma once

#include "core/Engine.h"
#include "engine/base/Ref.h"
#include "engine/ui/text/TextGenerator.h"

#include <cstdint>

namespace morvane {

// What start-up reports of its progress. Shows the update screen, moves its bar smoothly towards what was reported, and
// hides it half a second after the end.
class StartUpLoading : public Tracked {
public:
    void Show(); // from nothing, unless it is shown already
    void Hide();
    static void SetAutoHide(bool bAutoHide) { ms_bAutoHide = bAutoHide; } // false: it stays until somebody hides it

    void ShowLoadTexts(bool bShow) { m_bShowTextTips = bShow; } // sizes and speed
    void ShowBG(bool bShow);
    void ShowProgressBar(bool bShow);
    void SetProgressTip(uint32_t id, TextAnchor alignment); // a text of the language tables
    void StopScrollingText();

    void SetTotalProgress(int64_t lProgress);                                    // what counts as 100 %; it only grows
    void SetToProgress(int64_t lProgress) { m_lInnerToPogress = lProgress; }     // of the steps of start-up,
    void SetExternProgress(int64_t lProgress) { m_lExternProgress = lProgress; } // and of the scripts, 0 to 100
    void UpdateToProgress(); // takes note of both; it does so every frame while it is shown

    float GetProgress() const; // of what was reported, 0 to 1; the screen follows it slowly

private:
    void InnerUpdate(float fFrame);

    int64_t m_lTotalProgress = 0, m_lInnerToPogress = 0, m_lExternProgress = 0;
    float m_fToProgress = 0; // the highest sum of both so far
    float m_fProgress = 0;   // as it is shown, 0 to 1
    float m_fWatingTime = 0; // seconds until it hides
    bool m_bShowTextTips = false, m_bVisible = false;
    static inline bool ms_bAutoHide = true;
};

}
