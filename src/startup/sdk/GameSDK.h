#pragma once

#include "engine/base/OrderedMap.h"
#include "framework/module/Singleton.h"
#include "startup/sdk/ISDKAgent.h"

namespace engine {
class JavaObject;
}

namespace morvane {

// The scripts' one way to the mobile SDKs: crash reports, analytics, advertising, and the login and payment channel.
//
//     GameSDK::SetCallback(this);
//     GameSDK::getInstance().Awake(setting, host);
//     GameSDK::getInstance().Start(setting, host);     // then Update() every frame
//
// Where the player's consent is required, analytics and the channel receive nothing until it is given.
class GameSDK : public Singleton<GameSDK> {
public:
    class PolicyCallback;
    using EventValues = OrderedMap<std::string, std::string>;

    static constexpr const char* HandlerClass = "com.velmo.sdks.SDKHandler";

    // ---- Start-up. `monoMain` is the component whose object receives the listeners.

    static void SetCallback(ISDKCallback* callback) { ms_pCallback = callback; }
    void Awake(const SDKSetting* setting, Component* monoMain);
    // Asks for consent if that is required, and goes on with StartBegin. Returns false, with an error in the log, if
    // the policy or the dialog cannot be shown; start-up then stops.
    bool Start(const SDKSetting* setting, Component* monoMain);
    void StartBegin(const SDKSetting* setting, Component* monoMain); // takes consent as given
    void Update();

    const std::vector<std::unique_ptr<ISDKAgent>>& Agents() const { return m_vSDKs; } // in start order
    static const std::shared_ptr<JavaObject>& GetSDKHandler() { return ms_SDKHandle; }
    static void DoCallback(ISDKAgent* agent, const ISDKParam& callParam);

    // ---- Login and payment. Results arrive at the callback in a later frame.

    static bool HasLoginSDK() { return ms_HasSDKLogin; }
    static bool Login(const std::string& platform = {});
    static bool Logout();
    static bool Exit();
    static void UpdateGameData(const std::string& userId, const std::string& nickName, int level,
        const std::string& serverName, bool bCreate, bool bEnter);
    static void ShowFloatMenu(bool /*bShow*/) {} // this channel has no such menu

    static bool HasPaySDK() { return true; }
    static std::string GetPayChannel(bool appendDevice);
    static bool Pay(const std::string& userId, const std::string& orderId, double amount, const std::string& goodsId,
        const std::string& goodsName, const std::string& googdsDesc, const std::string& externParam,
        const std::string& callbackUrl);

    static void SetRuntimeData(const std::string& key, const std::string& value); // held back until consent
    static void ShowAds(EAdType type, const std::string& posId, const std::string& userId);

    // ---- Analytics: add the pairs, then log the event

    static bool HasLogEvent() { return ms_HasSDKLogEvent; }
    static void AddEventKV(const std::string& key, const std::string& value, bool bClear = false);
    static std::string GetEventV(const std::string& key); // empty while analytics is not running
    static const EventValues* GetEventKVs() { return ms_LogEventKeyValues ? &*ms_LogEventKeyValues : nullptr; }
    static void LogEvent(const std::string& eventName); // without analytics, the event goes to the warning log
    static void PayLog(const std::string& userId, const std::string& orderId, int amount,
        const std::string& currenncyType, const std::string& payType, const std::string& itemId, int itemCnt);

    // ---- Rankings. No SDK of this build has cloud statistics.

    static void AddStatisticRank(
        const std::string& uid, const std::string& name, double value, int64_t rank = 0, bool bClear = false);
    static bool HasCloudStatistics() { return ms_HasCloudStats; }
    static void AddStatisticData(const std::string& group, double value, bool bClear = false);
    static void CloudStatistics(const std::string& /*group*/, int /*rankTopCount*/) {}
    static void SearchCloudStatistics(const std::string& /*uid*/, const std::string& /*group*/) {}
    static void UpdateStatistic(const std::string& /*uid*/) {}

    // ---- Play-time limits. No SDK of this build has them.

    static bool HasHasAntiAddiction() { return false; }
    static void StartAntiAddiction() {}
    static void LeaveAntiAddiction() {}
    static void ExitAntiAddiction() {}
    static void AntiAddictionIdentifier(const std::string& /*userIdentifier*/) {}
    static int GetAntiAddictionReaminningTime() { return 0; }

private:
    template<class Agent> bool StartEntry(const SDKSetting& setting, Component* monoMain);
    template<class... Agents> void StartEntries(const SDKSetting& setting, Component* monoMain);
    void StartAdvertising(const SDKSetting& setting);
    bool AskForConsent(const SDKSetting& setting, Component* monoMain);
    void CatchUpAfterConsent(const SDKSetting& setting, Component* monoMain);

    static inline std::shared_ptr<JavaObject> ms_SDKHandle;
    static inline Ref<ISDKCallback> ms_pCallback;
    static inline bool ms_HasSDKLogEvent = false, ms_HasSDKLogin = false, ms_HasCloudStats = false;
    static inline std::optional<EventValues> ms_LogEventKeyValues;
    static inline std::vector<SDKStatisticRank> ms_vStatisticRanks;
    static inline std::map<std::string, double> ms_vPushStatistickDatas;

    static inline bool ms_bAwaitsConsent = false;
    static inline EventValues ms_HeldRuntimeData;
    Ref<PolicyCallback> m_pPolicyListener; // while the dialog is open

    std::vector<std::unique_ptr<ISDKAgent>> m_vSDKs;
};

// Waits for the answer to the consent dialog, then removes itself.
class GameSDK::PolicyCallback : public Component {
    TYPE(PolicyCallback, Component)
public:
    Ref<const SDKSetting> setting;
    Ref<Component> monoMain;

    void OnAlertDlgCallback(const std::string& msg); // anything but "yes" quits the game
    bool OnMessage(std::string_view method, const std::string& text) override;
};

}
