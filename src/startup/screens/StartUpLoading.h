#pragma once

#include "core/Engine.h"
#include "engine/base/Ref.h"
#include "engine/ui/TextGenerator.h"

#include <cstdint>

namespace morvane {

// What start-up reports of its progress. Shows the update screen, moves its bar smoothly towards what was reported, and
// hides it half a second after the end.
class StartUpLoading : public Tracked {
public:
    void Show(); // from nothing, unless it is shown already
    void Hide();
    static void SetAutoHide(bool bAutoHide); // false: it stays until somebody hides it

    void ShowLoadTexts(bool bShow); // sizes and speed
    void ShowBG(bool bShow);
    void ShowProgressBar(bool bShow);
    void SetProgressTip(int id, TextAnchor alignment); // a text of the language tables
    void StopScrollingText();

    void SetTotalProgress(int64_t lProgress);  // what counts as 100 %; it only grows
    void SetToProgress(int64_t lProgress);     // of the steps of start-up,
    void SetExternProgress(int64_t lProgress); // and of the scripts, 0 to 100: the sum of both is shown
};

}
