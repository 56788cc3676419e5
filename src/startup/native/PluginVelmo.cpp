/*
 * Answers plug-in calls by method name. A static initializer registers a factory under the Java
 * class name, and Call reads its arguments by position. Clipboard text and dialogs are only stored
 * in static members, and a dialog's answer goes to its listener as an engine message.
 */
#include "startup/native/PluginVelmo.h"

#include "engine/assets/Folders.h"
#include "engine/base/Paths.h"
#include "engine/device/Device.h"
#include "engine/scene/Engine.h"

#include <fstream>

namespace morvane {

[[maybe_unused]] static const bool isPluginRegistered = [] {
    JavaClasses()["com.velmo3d.plugin.PluginVelmo"].create = [] { return std::make_shared<PluginVelmo>(); };
    return true;
}();

void PluginVelmo::AlertDialog::Answer(bool isConfirmed) const {
    Engine::SendMessage(listener, "OnAlertDlgCallback", isConfirmed ? "yes" : "no");
}

static JavaValue ReadText(const std::string& path) {
    const std::string file = path.starts_with('/') ? path : JoinPath(theFolders.streamingAssets, path);
    std::string text;
    return ReadFile(file, text) ? JavaValue(text) : JavaValue();
}

static JavaValue FreeMemory() {
    std::ifstream facts("/proc/meminfo");
    // Reads word by word, so labels, numbers and units all pass through `name` until the label
    // matches. A value of 2048 kB returns 2097152 bytes.
    for (std::string name, unit; facts >> name;)
        if (int64_t kilobytes; name == "MemAvailable:" && facts >> kilobytes) return kilobytes * 1024;
    return int64_t(-1);
}

JavaValue PluginVelmo::Call(std::string_view method, std::span<const JavaValue> arguments) {
    auto text = [&](size_t index) { return std::get<std::string>(arguments[index]); };
    constexpr const char* Networks[] = {"none", "mobile", "wifi"};

    if (method == "ReadFileAllText") return ReadText(text(0));
    if (method == "GetUDID") return theDevice.id;
    if (method == "GetNetowrkState") return Networks[static_cast<int>(theDevice.network)];
    if (method == "GetRemainMemory") return FreeMemory();
    if (method == "CopyTextToClipboard") clipboard = text(1);
    if (method == "ShowAlertDialog") dialogs.push_back({text(0), text(1), text(2), text(3), text(4)});
    // Unknown methods end here too, as do those that have no result.
    return {};
}

}
