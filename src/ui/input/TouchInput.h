#pragma once

#include "framework/module/ATouchInput.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

// The game's touch module, which also knows whether the player is touching the UI. The scripts register it.
class TouchInput : public ATouchInput, public IUpdate {
    TYPE(TouchInput, ATouchInput)
public:
    static TouchInput* getInstance() { return ms_TouchInput.Get(); } // Null unless one is awake.
    static bool IsUITouching() { return ms_TouchInput && ms_TouchInput->isUITouch(); }

    // True while a pointer is over a widget, and also while any widget is selected.
    bool isUITouch() const;
    void SetUITrigger(bool isOwnedByUI) { m_bUITrigger = isOwnedByUI; } // Makes every touch count as one on the UI.

    void Update(float fFrame) override { ATouchInput::Update(fFrame); }
    void OnDestroy() override;

protected:
    void OnAwake() override { ms_TouchInput = this; }

private:
    static Ref<TouchInput> ms_TouchInput;
};

}
