#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"
#include "engine/ui/TextGenerator.h"

#include <cstdint>
#include <string>

namespace morvane {

// The screen of start-up: progress, hints and questions. These functions speak to the one screen there is, and do
// nothing without one. So far there is none.
class StartUpUpdateUI {
public:
    static inline Callback<float> OnUpdate; // called every frame while it is shown

    static void Show() {}
    static void Hide() {}
    static void ShowBG(bool /*bShow*/) {}
    static void ShowProgressBar(bool /*bShow*/) {}
    static void SetProgressTip(uint32_t /*id*/, TextAnchor /*alignment*/) {} // a text of the language tables
    static void SetProgressTip(const std::string& /*tips*/, TextAnchor /*alignment*/) {}
    static void StopScrollingText() {}
    static void SetTotalSize(int64_t /*size*/, bool /*bLoadText*/) {} // bytes
    static void SetCurLoadSize(int64_t /*size*/, bool /*bLoadText*/) {}

    // Asks the player; the panel closes with the answer. Asked again, it shows the new question.
    static void ShowTips(bool /*isActive*/, const std::string& /*content*/, const Callback<>& /*confirmAction*/,
        const Callback<>& /*cancelAction*/) {}
    static void ShowTips(bool /*isActive*/, uint32_t /*contentID*/, const Callback<>& /*confirmAction*/,
        const Callback<>& /*cancelAction*/) {}
    static int64_t GetDownloadTipsSize() { return 20000; } // from so many KiB on mobile data is only used if asked for
};

}
