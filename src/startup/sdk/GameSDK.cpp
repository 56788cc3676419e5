/*
 * Starts the SDK agents in two stages, then routes the scripts' calls to them. Awake creates the
 * Java handler and starts the agents that need no consent, plus analytics if none is due. Start
 * either opens the consent dialog or goes straight to StartBegin, which starts the login and
 * payment channel; an accepted answer reaches StartBegin through a PolicyCallback listener. The
 * stages share static state: ms_bAwaitsConsent holds back analytics and runtime data until
 * StartBegin clears it. SetCallback must come before Awake, because agents are handed the callback
 * as they start.
 */
#include "startup/sdk/GameSDK.h"

#include "config/util/GlobalUtil.h"
#include "engine/assets/Resources.h"
#include "engine/assets/Settings.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Engine.h"
#include "startup/native/JniPlugin.h"
#include "startup/sdk/Bugly.h"
#include "startup/sdk/InactiveAgents.h"
#include "startup/sdk/QuenbyVelmo.h"
#include "startup/sdk/TalkingDataVelmo.h"
#include "startup/update/VersionData.h"

#include <utility>

namespace morvane {

using PolicyCallback = GameSDK::PolicyCallback;
REGISTER(PolicyCallback)

static constexpr uint32_t AcceptPolicyText = 80010239, DeclinePolicyText = 80010240;

// The application ID keeps the stored answer apart per application. One key covers the policies
// together, so they are accepted or declined as a whole.
static std::string ConsentKey() { return theDevice.applicationId + "_Policy"; }

// The resource names of the policies that the player has yet to accept.
static std::vector<std::string> PoliciesToAccept(const SDKSetting& setting) {
    std::vector<std::string> names;
    // Without popPrivacy nothing has to be asked. A stored 0, which a refusal leaves, does not
    // pass the test, so the question returns at the next start.
    if (!VersionData::popPrivacy() || theSettings.GetInt(ConsentKey()) > 0) return names;

    for (std::string_view key : {TalkingDataVelmo::Entry, QuenbyVelmo::Entry})
        if (const SDKParam* entry = setting.GetSDK(key)) names.push_back(entry->GetString("Policy"));
    // An entry that names no policy asks for no consent.
    std::erase(names, "");
    return names;
}

// Returns null, with a warning, both when no object comes back and when the creation throws.
// SetRuntimeData then drops its pairs and QuenbyVelmo::Init fails, but the other agents can still
// start.
static std::shared_ptr<JavaObject> CreateSDKHandler() {
    try {
        std::shared_ptr<JavaObject> handler = NewJavaObject(GameSDK::HandlerClass);
        if (!handler) log::Warning(std::string("unfind \"") + GameSDK::HandlerClass + '"');
        return handler;
    } catch (const std::exception& error) {
        log::Warning(error.what());
        return nullptr;
    }
}

// ---- Start-up

// Returns whether the setting has the agent's entry and the agent started.
template<class Agent> bool GameSDK::StartEntry(const SDKSetting& setting, Component* monoMain) {
    const SDKParam* entry = setting.GetSDK(Agent::Entry);
    if (!entry) return false;

    std::unique_ptr<ISDKAgent> agent =
        Agent::StartUp(entry->Read<typename Agent::Config>(monoMain), ms_pCallback.Get());
    if (!agent) return false;
    m_vSDKs.push_back(std::move(agent));
    return true;
}

// The comma fold runs from left to right, so the agents start in the order listed. The results are
// dropped: an agent that is missing or fails does not stop those after it.
template<class... Agents> void GameSDK::StartEntries(const SDKSetting& setting, Component* monoMain) {
    (StartEntry<Agents>(setting, monoMain), ...);
}

void GameSDK::Awake(const SDKSetting* setting, Component* monoMain) {
    if (!setting) return;
    ms_SDKHandle = CreateSDKHandler();
    // Must be settled before agents start, because it decides about analytics just below and makes
    // SetRuntimeData hold its pairs from here on.
    ms_bAwaitsConsent = !PoliciesToAccept(*setting).empty();

    StartEntries<Bugly, AppsFlyerVelmo, FireBaseVelmo>(*setting, monoMain);
    if (!ms_bAwaitsConsent) ms_HasSDKLogEvent = StartEntry<TalkingDataVelmo>(*setting, monoMain);
    StartEntries<GameAnalyticsVelmo, AIHelpVelmo, AdmobileVelmo, ToBidVelmo>(*setting, monoMain);
    StartAdvertising(*setting);
}

void GameSDK::StartAdvertising(const SDKSetting& setting) {
    // Leaves the record at its defaults when the setting lacks the entry, so advertising is
    // started with whichever of the three networks is configured.
    auto read = [&]<class Config>(std::string_view key, Config& config) {
        if (const SDKParam* entry = setting.GetSDK(key)) config = entry->Read<Config>(nullptr);
    };

    AdvConfig config;
    read("googleAd", config.googleAd);
    read("velmoAd", config.velmoAd);
    read("facebookAd", config.facebookAd);
    m_vSDKs.push_back(Advertising::StartUp(config, ms_pCallback.Get()));
}

bool GameSDK::Start(const SDKSetting* setting, Component* monoMain) {
    // While the dialog is open, a further call opens no second one. A null setting counts as
    // nothing to start, not as a failure.
    if (!setting || m_pPolicyListener) return true;
    // Worked out anew from the stored answer, so a player who accepted in an earlier session goes
    // straight to StartBegin.
    if (!PoliciesToAccept(*setting).empty()) return AskForConsent(*setting, monoMain);

    StartBegin(setting, monoMain);
    return true;
}

bool GameSDK::AskForConsent(const SDKSetting& setting, Component* monoMain) {
    auto fail = [](const std::string& reason) {
        log::Error("Start-up stops, because the player cannot be asked for consent: " + reason);
        return false;
    };

    std::string consentText;
    // Joins the texts for a single dialog: policies reading "A" and "B" give "A\nB\n". One
    // unreadable text fails the whole request, since the player would otherwise accept something
    // that was not shown.
    for (const std::string& name : PoliciesToAccept(setting)) {
        std::string policy = theResources.Text(name).value_or("");
        if (policy.empty()) return fail("the policy '" + name + "' is missing or empty");
        consentText += policy + '\n';
    }

    if (!monoMain) return fail("there is no object to receive the answer");
    const std::string accept = GlobalUtil::ToLocalization(AcceptPolicyText, "Yes");
    const std::string decline = GlobalUtil::ToLocalization(DeclinePolicyText, "No");
    // Shown before the listener is added, so a failure here leaves no listener behind and
    // m_pPolicyListener does not block another attempt by Start.
    if (!JniPlugin::ShowAlertDialog("", consentText, accept, decline, &monoMain->Owner()))
        return fail("the dialog cannot be shown");

    m_pPolicyListener = &monoMain->Owner().Add<PolicyCallback>();
    m_pPolicyListener->setting = &setting;
    m_pPolicyListener->monoMain = monoMain;
    return true;
}

bool PolicyCallback::OnMessage(std::string_view method, const std::string& text) {
    if (method != "OnAlertDlgCallback") return false;
    OnAlertDlgCallback(text);
    return true;
}

// The listener goes first, or it would take the answer to any later dialog for another consent.
void PolicyCallback::OnAlertDlgCallback(const std::string& msg) {
    DestroyNow(this);

    const bool isAccepted = msg == "yes";
    // Stored before start-up goes on, so that PoliciesToAccept finds the consent from now on.
    theSettings.Set(ConsentKey(), isAccepted ? 1 : 0);
    if (isAccepted) GameSDK::getInstance().StartBegin(setting.Get(), monoMain.Get());
    else Engine::Quit();
}

// Analytics that starts late must not displace the advertising agent as the one constructed last.
void GameSDK::CatchUpAfterConsent(const SDKSetting& setting, Component* monoMain) {
    ISDKAgent* lastAgent = ISDKAgent::ms_Agent;
    ms_HasSDKLogEvent = StartEntry<TalkingDataVelmo>(setting, monoMain);
    // The agent's constructor has put itself into ms_Agent, and had it failed to start, its
    // destructor would have left null there. Either way the earlier value returns.
    ISDKAgent::ms_Agent = lastAgent;

    // The exchange empties the store before the replay. StartBegin has already cleared
    // ms_bAwaitsConsent, so SetRuntimeData now forwards the pairs; with the flag still set it
    // would only hold them again.
    for (const auto& [key, value] : std::exchange(ms_HeldRuntimeData, {})) SetRuntimeData(key, value);
}

void GameSDK::StartBegin(const SDKSetting* setting, Component* monoMain) {
    if (!setting) return;
    // Clears the flag and tests its old value in one step, so the catch-up runs once and sees the
    // flag already down.
    if (std::exchange(ms_bAwaitsConsent, false)) CatchUpAfterConsent(*setting, monoMain);

    // These channels return null from StartUp in this build, so QuenbyVelmo below is the one that
    // can start. Its success is what lets Login and Logout through.
    StartEntries<VelmoQuickSDK, InnerQuickSDKVelmo, TaptapVelmo, OppoVelmo, VivoVelmo, XiaomiVelmo, HuaweiVelmo,
        YingyongbaoVelmo, AppleVelmo, SpareChannelVelmo, OperateVelmo>(*setting, monoMain);
    if (StartEntry<QuenbyVelmo>(*setting, monoMain)) ms_HasSDKLogin = true;
    log::Info("sdk pay channel:" + GetPayChannel(true));
}

void GameSDK::Update() {
    // Goes by index and reads the size anew each round, so an agent added during an Update cannot
    // invalidate the loop as it would an iterator.
    for (size_t i = 0; i < m_vSDKs.size(); ++i) m_vSDKs[i]->Update(theClock.deltaTime);
}

void GameSDK::DoCallback(ISDKAgent* agent, const ISDKParam& callParam) {
    const auto* result = dynamic_cast<const SDKCallbackParam*>(&callParam);
    if (result && result->action == ESDKActionType::StatisticsRank) {
        // The parameter is const, so the collected ranks travel in a copy. Other actions and other
        // parameter types are passed on unchanged below.
        SDKCallbackParam withRanks = *result;
        withRanks.statisticRanks = ms_vStatisticRanks;
        if (ms_pCallback) ms_pCallback->OnSDKAction(agent, withRanks);
        return;
    }

    if (ms_pCallback) ms_pCallback->OnSDKAction(agent, callParam);
    // Cleared after the callback has returned, and also when there is no callback.
    if (result && result->action == ESDKActionType::StatisticsRankUpdate) ms_vPushStatistickDatas.clear();
}

// ---- Login and payment

bool GameSDK::Login(const std::string&) {
    // The result tells whether a login channel started, not whether the login succeeded; that
    // outcome arrives through the callback.
    if (ms_HasSDKLogin) QuenbyVelmo::Login();
    return ms_HasSDKLogin;
}

bool GameSDK::Logout() {
    if (ms_HasSDKLogin) QuenbyVelmo::Logout();
    return ms_HasSDKLogin;
}

bool GameSDK::Exit() {
    QuenbyVelmo::Exit();
    return true;
}

void GameSDK::UpdateGameData(const std::string& userId, const std::string& nickName, int level,
    const std::string& serverName, bool bCreate, bool) {
    // Fills the gaps for the channel: user "u1" at level 7 without nickname or server name is sent
    // as "u1", "u1", "0", "0", "7". The server ID is "0" in every case.
    QuenbyVelmo::UpdateRole(userId, nickName.empty() ? userId : nickName, serverName.empty() ? "0" : serverName, "0",
        std::to_string(level), bCreate);
}

std::string GameSDK::GetPayChannel(bool appendDevice) { return appendDevice ? "quenbysdk_android" : "quenbysdk"; }

bool GameSDK::Pay(const std::string& userId, const std::string& orderId, double amount, const std::string& goodsId,
    const std::string& goodsName, const std::string&, const std::string& externParam, const std::string& callbackUrl) {
    // The channel takes the goods ID before the amount, the reverse of this method's order. The
    // goods description is not passed on.
    return QuenbyVelmo::Pay(userId, orderId, goodsId, amount, goodsName, externParam, callbackUrl);
}

void GameSDK::SetRuntimeData(const std::string& key, const std::string& value) {
    if (key.empty() || !ms_SDKHandle) return;
    // While consent is pending, a later value for a key replaces the earlier: "user_id" set to "1"
    // and then "2" is sent once, as "2".
    if (ms_bAwaitsConsent) ms_HeldRuntimeData[key] = value;
    else ms_SDKHandle->CallStatic("SetRuntimeData", {key, value});
}

void GameSDK::ShowAds(EAdType, const std::string&, const std::string& userId) { SetRuntimeData("user_id", userId); }

// ---- Analytics

void GameSDK::AddEventKV(const std::string& key, const std::string& value, bool bClear) {
    // Returns before bClear is looked at, so a pair with an empty half leaves the collected pairs
    // as they are.
    if (key.empty() || value.empty()) return;
    if (!ms_LogEventKeyValues || bClear) ms_LogEventKeyValues = EventValues();
    (*ms_LogEventKeyValues)[key] = value;
}

std::string GameSDK::GetEventV(const std::string& key) {
    const std::string* value = ms_HasSDKLogEvent && ms_LogEventKeyValues ? ms_LogEventKeyValues->Find(key) : nullptr;
    return value ? *value : "";
}

void GameSDK::LogEvent(const std::string& eventName) {
    if (ms_HasSDKLogEvent) TalkingDataVelmo::LogEvent(eventName);
    else if (ms_LogEventKeyValues) {
        std::string text = "AddEventUtil:eventName: " + eventName + '\n';
        for (const auto& [key, value] : *ms_LogEventKeyValues) text += key + ':' + value + '\n';
        log::Warning(text);
    }

    // The pairs belong to one event. Clear keeps the map itself, so GetEventKVs then gives an
    // empty map and not null.
    if (ms_LogEventKeyValues) ms_LogEventKeyValues->Clear();
}

void GameSDK::PayLog(const std::string& userId, const std::string& orderId, int amount,
    const std::string& currenncyType, const std::string& payType, const std::string& itemId, int itemCnt) {
    TalkingDataVelmo::PayEvent(userId, orderId, amount, currenncyType, payType, itemId, itemCnt);
}

// ---- Rankings

void GameSDK::AddStatisticRank(
    const std::string& uid, const std::string& name, double value, int64_t rank, bool bClear) {
    if (bClear) ms_vStatisticRanks.clear();
    // Rank 0 stands for the next place: with two entries in the list, the new one gets 3. Clearing
    // comes first, so the first entry after it gets 1.
    ms_vStatisticRanks.emplace_back(uid, name, value, rank ? rank : std::ssize(ms_vStatisticRanks) + 1);
}

void GameSDK::AddStatisticData(const std::string& group, double value, bool bClear) {
    if (!ms_HasCloudStats) return;
    if (bClear) ms_vPushStatistickDatas.clear();
    ms_vPushStatistickDatas[group] = value;
}

}
