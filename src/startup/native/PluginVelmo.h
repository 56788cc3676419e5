#pragma once

#include "core/Engine.h"
#include "engine/device/Java.h"

#include <vector>

namespace morvane {

// The Linux implementation of the game's Java plug-in, com.velmo3d.plugin.PluginVelmo.
class PluginVelmo : public JavaObject {
public:
    // A system dialog outside the game's own UI. A test or a scripted player answers it.
    struct AlertDialog {
        std::string title, content, confirmButton, cancelButton, listener;
        void Answer(bool isConfirmed) const; // The listener is notified in the next frame.
    };
    static inline std::vector<AlertDialog> dialogs; // Oldest first. The code that answers a dialog removes it.
    static inline std::string clipboard;

    JavaValue Call(std::string_view method, std::span<const JavaValue> arguments) override;
};

}
