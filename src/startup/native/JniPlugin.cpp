/*
 * Resolves a path once through FullPath, then tries its sources in turn: disk for absolute paths,
 * then the native library, or for text outside an encrypted package the Java plug-in. Query wraps
 * plug-in calls that return a value and turns a missing plug-in or an unexpected result type into
 * nullopt. Until Create has obtained the plug-in, device calls give their fallback results, while
 * disk and native reads do not depend on it.
 */
#include "startup/native/JniPlugin.h"

#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/device/Device.h"
#include "engine/scene/SceneObject.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "startup/native/GameDelegate.h"

#include <filesystem>

namespace morvane {

void JniPlugin::Create() {
    // Set even if the steps below fail, because ReadFile needs only the call to Create, not a
    // working plug-in.
    ms_bCreated = true;
    if (s_ActivityContext) return;

    // If there is no activity yet, the context stays null and a later call tries again. Once it is
    // set, a failed plug-in creation is not retried.
    s_ActivityContext = CurrentActivity();
    if (s_ActivityContext) m_JniHelper = NewJavaObject("com.velmo3d.plugin.PluginVelmo");
    if (m_JniHelper) m_JniHelper->Call("Initialise", {s_ActivityContext});
    else log::Error("JniPlugin-Failed!");
}

// ---- Files

// Returns the path of a file's copy in the update in force, or else the given path. The player's system may have
// deleted that copy.
static std::string PreferUpdate(const std::string& path) {
    const AFileSystem* files = FileSystemUtil::GetFileSystem();
    if (!files || !files->GetPackages() || !path.starts_with(files->GetStreamRawPath())) return path;

    // With a raw path of "/d/raw/", the file "/d/raw/a/b.txt" gets the name "raws/a/b.txt", which
    // serves both as the key for the update lookup and as the path below the update folder.
    const std::string name = "raws/" + path.substr(files->GetStreamRawPath().size());
    if (!files->GetPackages()->GetUpdatedMd5(name)) return path;
    const std::string updated = files->GetUpdateDataPath() + name;
    std::error_code failed;
    // The error_code overload does not throw, so a failed check also falls back to the given path.
    return std::filesystem::exists(updated, failed) ? updated : path;
}

static std::string FullPath(const std::string& path, bool bAbs) {
    return PreferUpdate(bAbs ? path : JoinPath(FileSystemUtil::StreamRawPath(), path));
}

// Relative names are left to the native library.
static std::optional<std::string> ReadPlainFile(const std::string& path) {
    std::string bytes;
    if (!path.starts_with('/') || !engine::ReadFile(path, bytes)) return std::nullopt;
    return bytes;
}
static std::optional<std::string> ReadNativeFile(const std::string& path) {
    // The span points into a buffer that the next read reuses, hence the copy. An empty file
    // cannot be told from a failed read here, so it gives nullopt.
    auto bytes = GameDelegate::ReadFile(path, true);
    if (bytes.empty()) return std::nullopt;
    return std::string(bytes.begin(), bytes.end());
}

std::optional<std::string> JniPlugin::ReadFile(const std::string& path, bool bAbs) {
    return ms_bCreated ? ReadFileAllBytes(path, bAbs) : std::nullopt;
}

std::optional<std::string> JniPlugin::ReadFileAllBytes(const std::string& path, bool bAbs) {
    const std::string file = FullPath(path, bAbs);
    std::optional<std::string> bytes = ReadPlainFile(file);
    // Tests whether the read succeeded, not the length: an empty file on disk is a valid result
    // and does not go on to the native library.
    return bytes ? bytes : ReadNativeFile(file);
}

std::optional<std::string> JniPlugin::ReadFileAllText(const std::string& path, bool bAbs) {
    const std::string file = FullPath(path, bAbs);
    std::optional<std::string> text = ReadPlainFile(file);
    if (!text && FileSystemUtil::GetStreamType() == EFileSystemType::EncrptyPak) text = ReadNativeFile(file);
    else if (!text) text = Query<std::string>("ReadFileAllText", {file});

    if (text && text->starts_with("\xef\xbb\xbf")) text->erase(0, 3);
    return text;
}

bool JniPlugin::ExistFile(const std::string& path, bool bAbs) {
    return GameDelegate::FileExist(FullPath(path, bAbs), true);
}

// ---- The device

template<class T>
std::optional<T> JniPlugin::Query(std::string_view method, std::initializer_list<JavaValue> arguments) {
    if (!m_JniHelper) return std::nullopt;

    const JavaValue result = m_JniHelper->Call(method, arguments);
    // Gives null when the plug-in returned another type than T, so T must match the Java result
    // exactly.
    const T* value = std::get_if<T>(&result);
    return value ? std::optional(*value) : std::nullopt;
}

const std::string& JniPlugin::GetUDID() {
    // With a plug-in the id is asked for again at each call, which overwrites the string that
    // earlier callers hold by reference. An empty answer falls back to the engine's device id.
    if (m_JniHelper) ms_strDevice = Query<std::string>("GetUDID").value_or("");
    if (ms_strDevice.empty()) ms_strDevice = theDevice.id;
    return ms_strDevice;
}

bool JniPlugin::CopyTextToClipboard(const std::string& text) {
    if (!m_JniHelper) return false;
    m_JniHelper->Call("CopyTextToClipboard", {"Label", text});
    return true;
}

std::optional<std::string> JniPlugin::GetNetowrkState() { return Query<std::string>("GetNetowrkState"); }
int64_t JniPlugin::GetRemainMemory() { return Query<int64_t>("GetRemainMemory").value_or(-1); }

bool JniPlugin::ShowAlertDialog(const std::string& title, const std::string& content, const std::string& sureBtnName,
    const std::string& cancelBtnName, const SceneObject* pListener) {
    if (!m_JniHelper) return false;
    // The listener crosses to Java by name, not by pointer; without one the name is empty.
    const std::string listener = pListener ? pListener->Name() : "";
    m_JniHelper->Call("ShowAlertDialog", {title, content, sureBtnName, cancelBtnName, listener});
    return true;
}

JniPlugin::AddressFamily JniPlugin::GetIPType(const std::string& serverIp, std::string& newServerIp) {
    newServerIp = serverIp;
    return AddressFamily::IPv4;
}

}
