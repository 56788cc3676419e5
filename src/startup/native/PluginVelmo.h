#pragma once

#include "core/Engine.h"
#include "engine/device/Java.h"

#include <vector>

namespace morvane {

// The game's plug-in on the Java side of a device: com.velmo3d.plugin.PluginVelmo.
class PluginVelmo : public JavaObject {
public:
    // A question that the device asks outside the game's own screens. Whoever plays answers it.
    struct AlertDialog {
        std::string title, content, confirmButton, cancelButton, listener;
        void Answer(bool isConfirmed) const; // the listener hears of it in the next frame
    };
    static inline std::vector<AlertDialog> dialogs; // in the order they came; whoever answers one takes it off
    static inline std::string clipboard;

    JavaValue Call(std::string_view method, std::span<const JavaValue> arguments) override;
};

}
