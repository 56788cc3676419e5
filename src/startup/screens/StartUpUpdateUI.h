#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "engine/ui/TextGenerator.h"

namespace morvane {

// The screen of start-up: progress, hints and questions. The static functions speak to the one screen there is, and do
// nothing without one.
class StartUpUpdateUI : public Component {
    TYPE(StartUpUpdateUI, Component)
public:
    static void SetProgressTip(const std::string& tips, TextAnchor alignment);
    // Asks the player; the panel closes with the answer. Asked again, it shows the new question.
    static void ShowTips(
        bool isActive, const std::string& content, const Callback<>& confirmAction, const Callback<>& cancelAction);
    static int64_t GetDownloadTipsSize(); // from so many KiB on the player is asked before mobile data is used
};

}
