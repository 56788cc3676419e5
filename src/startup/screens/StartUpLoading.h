#pragma once

#include "core/Engine.h"
#include "engine/base/Ref.h"
#include "engine/ui/text/TextGenerator.h"

#include <cstdint>

namespace morvane {

// The progress model of start-up. Shows the update screen, eases its bar towards the reported progress, and hides the
// screen half a second after completion.
class StartUpLoading : public Tracked {
public:
    void Show(); // Resets the progress. Does nothing if already shown.
    void Hide();
    static void SetAutoHide(bool bAutoHide) { ms_bAutoHide = bAutoHide; } // If false, the screen stays until Hide.

    void ShowLoadTexts(bool bShow) { m_bShowTextTips = bShow; } // Shows sizes and speed.
    void ShowBG(bool bShow);
    void ShowProgressBar(bool bShow);
    void SetProgressTip(uint32_t id, TextAnchor alignment); // Takes a localized string id.
    void StopScrollingText();

    void SetTotalProgress(int64_t lProgress); // The value that counts as 100 %. It only ever grows.
    // The progress is the sum of start-up's own and of the scripts', which runs from 0 to 100.
    void SetToProgress(int64_t lProgress) { m_lInnerToPogress = lProgress; }
    void SetExternProgress(int64_t lProgress) { m_lExternProgress = lProgress; }
    void UpdateToProgress(); // Moves the bar's target to that sum. Called every frame while shown.

    float GetProgress() const; // Returns the reported progress, 0 to 1. The bar lags behind it.

private:
    void InnerUpdate(float fFrame);

    int64_t m_lTotalProgress = 0, m_lInnerToPogress = 0, m_lExternProgress = 0;
    float m_fToProgress = 0; // The highest sum so far.
    float m_fProgress = 0;   // The progress shown, 0 to 1.
    float m_fWatingTime = 0; // Seconds until the screen hides.
    bool m_bShowTextTips = false, m_bVisible = false;
    static inline bool ms_bAutoHide = true;
};

}
