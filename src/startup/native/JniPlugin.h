#pragma once

#include "core/Engine.h"
#include "engine/device/Java.h"

#include <optional>

namespace engine {
class SceneObject;
}

namespace morvane {

// The bridge to the game's Java plug-in, which supplies device information and dialogs. Files are read from disk, or
// else through the native library, or else through the plug-in. Main thread only.
//
// With `bAbs` a path is used as given; otherwise it is relative to the raw-files folder. A raw file that the update in
// force replaces is read from the update folder.
class JniPlugin {
public:
    JniPlugin() = delete;

    // Called when the native library starts. Only the first call creates the plug-in, which belongs to the activity.
    static void Create();
    static const std::shared_ptr<JavaObject>& GetCurrentActivityContext() { return s_ActivityContext; }

    [[nodiscard]] static std::optional<std::string> ReadFile(
        const std::string& path, bool bAbs); // Fails before Create.
    [[nodiscard]] static std::optional<std::string> ReadFileAllBytes(const std::string& path, bool bAbs);
    [[nodiscard]] static std::optional<std::string> ReadFileAllText(
        const std::string& path, bool bAbs);                   // Strips a byte order mark.
    static bool ExistFile(const std::string& path, bool bAbs); // Asks the native library.

    static const std::string& GetUDID(); // Returns the device's unique id.

    // Without a plug-in these return false, nullopt or -1.
    static bool CopyTextToClipboard(const std::string& text);
    static std::optional<std::string> GetNetowrkState(); // Returns the network type's name.
    static int64_t GetRemainMemory();                    // Returns the free memory in bytes.
    // The player's choice reaches the listener as a message in a later frame.
    static bool ShowAlertDialog(const std::string& title, const std::string& content, const std::string& sureBtnName,
        const std::string& cancelBtnName, const SceneObject* pListener);

    enum class AddressFamily : int { IPv4 = 2 };
    static AddressFamily GetIPType(const std::string& serverIp, std::string& newServerIp);

private:
    template<class T>
    static std::optional<T> Query(std::string_view method, std::initializer_list<JavaValue> arguments = {});

    static inline bool ms_bCreated = false;
    static inline std::shared_ptr<JavaObject> m_JniHelper, s_ActivityContext;
    static inline std::string ms_strDevice;
};

}
