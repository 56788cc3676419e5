#pragma once

#include "engine/input/Input.h"
#include "framework/module/ATouchInput.h"
#include "framework/module/FrameworkListeners.h"

#include <span>

namespace morvane {

// The game's touch module, which also knows whether the player is touching the UI. The scripts register it.
class TouchInput : public ATouchInput, public IUpdate {
    TYPE(TouchInput, ATouchInput)
public:
    static TouchInput* getInstance() { return ms_TouchInput.Get(); } // Null unless one is awake.
    static bool IsUITouching() { return IsUITouching(theInput.Touches()); }
    static bool IsUITouching(std::span<const Touch> touches) {
        return ms_TouchInput && ms_TouchInput->isUITouch(touches);
    }

    // True while a pointer is over a widget, and also while any widget is selected. Of the fingers, the second form
    // asks only for the given ones.
    bool isUITouch() const { return isUITouch(theInput.Touches()); }
    bool isUITouch(std::span<const Touch> touches) const;
    void SetUITrigger(bool isOwnedByUI) { m_bUITrigger = isOwnedByUI; } // Makes every touch count as one on the UI.

    void Update(float fFrame) override { ATouchInput::Update(fFrame); }
    void OnDestroy() override;

protected:
    void OnAwake() override { ms_TouchInput = this; }

private:
    static Ref<TouchInput> ms_TouchInput;
};

}
