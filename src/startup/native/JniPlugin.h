#pragma once

#include "core/Engine.h"
#include "engine/device/Java.h"

#include <optional>

namespace engine {
class SceneObject;
}

namespace morvane {

// The bridge to the game's plug-in on the Java side of the device, which knows things that a program can't find out by
// itself. Files come from the disk, else through the native library, else from the plug-in. Main thread only.
//
// Names of files are full ones with `bAbs`, else they lie below the folder of raw files.
class JniPlugin {
public:
    JniPlugin() = delete;

    // Called when the native library starts. Only the first call makes the plug-in: it belongs to the activity.
    static void Create();
    static const std::shared_ptr<JavaObject>& GetCurrentActivityContext() { return s_ActivityContext; }

    static std::optional<std::string> ReadFile(const std::string& path, bool bAbs); // nothing before Create
    static std::optional<std::string> ReadFileAllBytes(const std::string& path, bool bAbs);
    static std::optional<std::string> ReadFileAllText(const std::string& path, bool bAbs); // without a byte order mark
    static bool ExistFile(const std::string& path, bool bAbs);                             // for the native library

    static const std::string& GetUDID(); // tells devices apart

    // Without a plug-in these answer false, nothing or -1.
    static bool CopyTextToClipboard(const std::string& text);
    static std::optional<std::string> GetNetowrkState(); // its name
    static int64_t GetRemainMemory();                    // free bytes
    // The answer reaches the listener as a message in a later frame.
    static bool ShowAlertDialog(const std::string& title, const std::string& content, const std::string& sureBtnName,
        const std::string& cancelBtnName, const SceneObject* pListener);

    enum class AddressFamily : int { IPv4 = 2 };
    static AddressFamily GetIPType(const std::string& serverIp, std::string& newServerIp);

private:
    template<class T>
    static std::optional<T> Ask(std::string_view method, std::initializer_list<JavaValue> arguments = {});

    static inline bool ms_bCreated = false;
    static inline std::shared_ptr<JavaObject> m_JniHelper, s_ActivityContext;
    static inline std::string ms_strDevice;
};

}
