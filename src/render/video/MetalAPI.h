#pragma once

#include "core/Engine.h"
#include "engine/device/Java.h"

namespace morvane {

// Holds the Java plug-in and the activity, for videos that are decoded on the Java side of a device.
struct MetalAPI {
    static inline std::shared_ptr<JavaObject> s_ActivityContext, s_Plugin;

    static void CheckPluginActivity() { // Creates both on the first call.
        if (s_Plugin) return;
        s_Plugin = NewJavaObject("com.velmo3d.plugin.PluginVelmo");
        if (!s_ActivityContext) s_ActivityContext = CurrentActivity();
    }
};

}
