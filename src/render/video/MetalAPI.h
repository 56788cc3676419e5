#pragma once

#include "core/Engine.h"
#include "engine/device/Java.h"

namespace morvane {

// For films that are decoded on the Java side of the device: the game's plug-in there, and the activity it shows them
// in.
struct MetalAPI {
    static inline std::shared_ptr<JavaObject> s_ActivityContext, s_Plugin;

    static void CheckPluginActivity() { // makes them, once
        if (s_Plugin) return;
        s_Plugin = NewJavaObject("com.velmo3d.plugin.PluginVelmo");
        if (!s_ActivityContext) s_ActivityContext = CurrentActivity();
    }
};

}
