#pragma once

#include "engine/base/Fields.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

struct UserActionData;

// Base of the game's module for usage events. Events flagged for the server wait in a send cache, which is saved when
// the app is paused or quits, and restored at the next start. The subclass sends them, and removes those that were
// acknowledged.
//
//     AUserActionManager::AddActionKV("level", 3);
//     AUserActionManager::LogActionEvent("LevelWon", true);
class AUserActionManager : public AModule, public IStartUp, public IUpdate, public IAppStatus {
    TYPE(AUserActionManager, AModule)
public:
    struct LogEventParam {
        std::string key, value;
        FIELDS(key, value)
    };

    struct SvrUserAction {
        bool syncServer = false;
        std::string eventName;
        int64_t time = 0; // milliseconds since 1970 UTC; 0 unless logged through LogActionEvent
        std::vector<LogEventParam> propertys;

        void AddKV(std::string_view key, std::string_view value); // ignores an empty key
        void Clear() { *this = {}; }
        static const SvrUserAction DEF;

        FIELDS(syncServer, eventName, time, propertys)
    };

    struct AllSaveDataStruct {
        std::vector<SvrUserAction> datas;
        FIELDS(datas)
    };

    void Awake() override;
    void OnDestroy() override;
    void StartUp() override {}
    void Update(float fFrame) override;
    void OnApplicationPause(bool bPause) override;
    void OnApplicationFocus(bool) override {}
    void OnApplicationQuit() override {}

    // These events reach OnRecordAction only; they never enter the send cache.
    virtual void AddAction(const std::string& eventName, const std::string& strProperty = {},
        const std::string& strValue = {}, bool bImmelaySendSvr = false);
    void AddAction(const UserActionData& data);
    void AddActionAndSendToServer(const UserActionData& data);

    // ---- For any code. Nothing is recorded unless the game's framework has a manager.

    static void AddRecordAction(
        const std::string& eventName, const std::string& strProperty, int value, bool bImmelaySendSvr = false);
    static void AddRecordAction(const std::string& eventName, const std::string& strProperty, const std::string& value,
        bool bImmelaySendSvr = false);
    static void AddRecordAction(const UserActionData& data);

    // Add a property to the event that the next LogActionEvent completes.
    static void AddActionKV(std::string_view key, std::string_view value);
    static void AddActionKV(std::string_view key, const char* value) { AddActionKV(key, std::string_view(value)); }
    static void AddActionKV(std::string_view key, int32_t value) { AddActionKV(key, std::to_string(value)); }
    static void AddActionKV(std::string_view key, int64_t value) { AddActionKV(key, std::to_string(value)); }
    static void AddActionKV(std::string_view key, bool value) { AddActionKV(key, value ? "1" : "0"); }
    static void AddActionKV(std::string_view key, float value); // up to 7 significant digits
    static void LogActionEvent(const std::string& eventName, bool bSync = false, bool bImmelaySendSvr = false);

protected:
    virtual void OnRecordAction(const SvrUserAction& /*action*/) {} // every event, also those restored at the start
    virtual void SendToServer() = 0;

    void AddSvrAction(const SvrUserAction& action);

    std::vector<SvrUserAction> m_UserActionCache;
    std::string m_LocalCacheFilePath;
    float m_nSendInterval = 10; // seconds of logic time
    float m_nTimer = 0;

private:
    static AUserActionManager* Current();
    void RestoreCache();
    void SaveCache() const;

    static SvrUserAction ms_TempAction;
};

}
