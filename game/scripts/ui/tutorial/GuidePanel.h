#pragma once

#include "ui/Panel.h"

namespace morvane {

class UIGuideSerialize;

// What the player sees of a guide: the mask with its hole, a finger and the tutor's words.
class GuidePanel : public Panel {
    TYPE(GuidePanel, Panel)
public:
    void PointAt(UIRect* widget, std::string_view words); // Both may be missing. Does nothing until it has loaded.

protected:
    void OnLoaded() override;
    void OnShown() override { TakeTouches(true); }
    void OnHidden() override { TakeTouches(false); } // while it fades out

private:
    void TakeTouches(bool takes);

    Ref<UIGuideSerialize> parts;
};

}
