/*
 * Records usage events and keeps those meant for the server until the subclass has sent them.
 * Events with a name pass through AddSvrAction, which caches the flagged ones and then calls
 * OnRecordAction. Awake restores the cache from its file, OnDestroy and a pause save it, and
 * Update calls SendToServer at intervals. The static functions find the manager through Current;
 * AddActionKV collects properties in ms_TempAction until LogActionEvent makes an event of them.
 */
#include "config/actions/AUserActionManager.h"

#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/module/ModuleManager.h"
#include "framework/module/TimeHelper.h"
#include "startup/host/GameFramework.h"
#include "ui/panel/UIParams.h"

#include <charconv>
#include <filesystem>
#include <utility>

namespace morvane {

REGISTER(AUserActionManager)

const AUserActionManager::SvrUserAction AUserActionManager::SvrUserAction::DEF;
// There is one event under assembly for the whole program, so the properties of two events must
// not be interleaved.
AUserActionManager::SvrUserAction AUserActionManager::ms_TempAction;

void AUserActionManager::SvrUserAction::AddKV(std::string_view key, std::string_view value) {
    if (!key.empty()) propertys.push_back({std::string(key), std::string(value)});
}

// ---- The cache file

void AUserActionManager::Awake() {
    m_UserActionCache.clear();
    m_nTimer = 0;
    m_LocalCacheFilePath = FileSystemUtil::PersistenDataPath() + "UserActionCache.json";
    RestoreCache();
}

void AUserActionManager::RestoreCache() {
    std::string text;
    // A missing file is normal, since SaveCache deletes it when nothing is waiting.
    if (!ReadFile(m_LocalCacheFilePath, text)) return;

    AllSaveDataStruct saved;
    // Parses into a local, so a damaged file adds nothing to the cache.
    if (std::string error = FromJson(text, saved); !error.empty())
        return Logger::Error(m_LocalCacheFilePath + " is damaged and was not restored: " + error);
    // Goes through AddSvrAction so that its rules apply to restored records too: those without a
    // name are dropped, and only flagged ones are cached again.
    for (const SvrUserAction& action : saved.datas) AddSvrAction(action);
}

void AUserActionManager::OnDestroy() { SaveCache(); }

// The system may end an app in the background without any further call.
void AUserActionManager::OnApplicationPause(bool bPause) {
    if (bPause) SaveCache();
}

// With an empty cache the old file must go, or its records would be sent again at every start.
void AUserActionManager::SaveCache() const {
    // The path is empty until Awake has run.
    if (m_LocalCacheFilePath.empty() || !FileSystemUtil::GetFileSystem()) return;

    std::error_code error;
    // This overload of remove reports through `error` instead of throwing, and a file that doesn't
    // exist is no error, so an empty cache without a file logs nothing.
    if (m_UserActionCache.empty()) std::filesystem::remove(m_LocalCacheFilePath, error);
    else if (!WriteFile(m_LocalCacheFilePath, "\xEF\xBB\xBF" + ToJson(AllSaveDataStruct{m_UserActionCache}, true)))
        error = std::make_error_code(std::errc::io_error);

    if (error) Logger::Error("could not save the user actions in " + m_LocalCacheFilePath);
}

// ---- Recording and sending

void AUserActionManager::Update(float fFrame) {
    m_nTimer += fFrame;
    if (m_nTimer < m_nSendInterval) return;

    // Time beyond the interval is dropped, not carried over: with an interval of 10 seconds, a
    // frame of 35 causes one send, not three.
    m_nTimer = 0;
    SendToServer();
}

// The cached copy keeps its flag, so that it returns to the cache after a restart.
void AUserActionManager::AddSvrAction(const SvrUserAction& action) {
    if (action.eventName.empty()) return;

    if (action.syncServer) {
        SvrUserAction copy = action;
        // Only the cached copy loses properties without a key; OnRecordAction gets the event as it
        // was passed.
        std::erase_if(copy.propertys, [](const LogEventParam& property) { return property.key.empty(); });
        m_UserActionCache.push_back(std::move(copy));
    }
    // Called after caching, so the subclass already finds a flagged event in m_UserActionCache.
    OnRecordAction(action);
}

void AUserActionManager::AddAction(
    const std::string& eventName, const std::string& strProperty, const std::string& strValue, bool bImmelaySendSvr) {
    if (eventName.empty()) return;

    SvrUserAction action;
    action.eventName = eventName;
    action.AddKV(strProperty, strValue);
    AddSvrAction(action);
    // syncServer was left false, so this event is not in the cache; the call asks the subclass to
    // send what is already waiting there.
    if (bImmelaySendSvr) SendToServer();
}

void AUserActionManager::AddAction(const UserActionData& data) {
    AddAction(data.eventName, data.strProperty, data.strValue, data.bImmelaySendSvr);
}

void AUserActionManager::AddActionAndSendToServer(const UserActionData& data) {
    AddAction(data);
    SendToServer();
    // Restarts the interval, so the next timed send is a full m_nSendInterval away.
    m_nTimer = 0;
}

// ---- Static entry points

AUserActionManager* AUserActionManager::Current() {
    auto* game = ModuleManager::GetMainFramework<GameFramework>();
    // Null without a framework or without its manager, so callers must test the result.
    return game ? game->userActionMgr() : nullptr;
}

void AUserActionManager::AddRecordAction(
    const std::string& eventName, const std::string& strProperty, int value, bool bImmelaySendSvr) {
    // The conversion to a string selects the overload below.
    AddRecordAction(eventName, strProperty, std::to_string(value), bImmelaySendSvr);
}

void AUserActionManager::AddRecordAction(
    const std::string& eventName, const std::string& strProperty, const std::string& value, bool bImmelaySendSvr) {
    if (AUserActionManager* manager = Current()) manager->AddAction(eventName, strProperty, value, bImmelaySendSvr);
}

void AUserActionManager::AddRecordAction(const UserActionData& data) {
    if (data.IsValid()) AddRecordAction(data.eventName, data.strProperty, data.strValue, data.bImmelaySendSvr);
}

void AUserActionManager::AddActionKV(std::string_view key, std::string_view value) { ms_TempAction.AddKV(key, value); }

void AUserActionManager::AddActionKV(std::string_view key, float value) {
    constexpr int SignificantDigits = 7;
    char text[32];
    // to_chars ignores the locale and writes no terminating null, hence the end pointer. 0.1f
    // becomes "0.1", and 12345678 becomes "1.234568e+07". Seven digits need at most 13 characters,
    // as in "-1.234567e-38", so the buffer can't be too small.
    char* end = std::to_chars(text, std::end(text), value, std::chars_format::general, SignificantDigits).ptr;
    AddActionKV(key, std::string_view(text, end));
}

// The assembled event is taken first, because OnRecordAction may log an event of its own.
void AUserActionManager::LogActionEvent(const std::string& eventName, bool bSync, bool bImmelaySendSvr) {
    Ref<AUserActionManager> manager = Current();
    if (eventName.empty() || !manager) return;

    // The exchange also empties ms_TempAction, so the next event starts without these properties.
    SvrUserAction action = std::exchange(ms_TempAction, {});
    action.eventName = eventName;
    action.time = TimeHelper::Now();
    action.syncServer = bSync;
    manager->AddSvrAction(action);
    // `manager` is tested again because AddSvrAction has run the subclass's code in between.
    if (bImmelaySendSvr && manager) manager->SendToServer();
}

}
