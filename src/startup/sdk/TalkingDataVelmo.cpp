/*
 * Translates named events and payments into Analytics calls. StartUp stores its outcome in
 * ms_bInited, which the static methods test before they record anything. An event carries only its
 * name: its values are fetched from GameSDK during LogEvent, so they must have been added before
 * that call.
 */
#include "startup/sdk/TalkingDataVelmo.h"

#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "startup/sdk/device/Analytics.h"
#include "startup/sdk/GameSDK.h"

namespace morvane {

std::unique_ptr<TalkingDataVelmo> TalkingDataVelmo::StartUp(const TalkingDataCfg& config, ISDKCallback* callback) {
    auto agent = Start<TalkingDataVelmo>(config, callback);
    // A failed start leaves the flag false, so later events and payments are dropped silently.
    ms_bInited = agent != nullptr;
    return agent;
}

bool TalkingDataVelmo::Init(const ISDKConfig& config) {
    // The pointer form of dynamic_cast gives null for another SDK's record, which makes the start
    // fail instead of throwing.
    const auto* own = dynamic_cast<const TalkingDataCfg*>(&config);
    if (!own) return false;

    log::Info("Begin TalkingData Init!");
    return Analytics::Init(
        own->appID, own->channel_android.empty() ? "Unknown" : own->channel_android, theDevice.platform);
}

static void LogGenericEvent(const std::string& eventName) {
    // An event without values is not recorded at all, not even by its name.
    const GameSDK::EventValues* pairs = GameSDK::GetEventKVs();
    if (pairs && !pairs->IsEmpty()) Analytics::OnEvent(eventName, {pairs->begin(), pairs->end()});
}

static Analytics::Profile NamedProfile() {
    Analytics::Profile profile = Analytics::CreateProfile();
    profile.SetName(GameSDK::GetEventV("name"));
    return profile;
}

static Analytics::Profile AnonymousProfile() {
    Analytics::Profile profile = NamedProfile();
    profile.SetType(Analytics::Profile::Anonymous);
    profile.SetGender(Analytics::Profile::UnknownGender);
    return profile;
}

void TalkingDataVelmo::LogEvent(const std::string& eventName) {
    if (!ms_bInited || eventName.empty()) return;
    // A shorthand for the function, not a stored value: each value(...) below is a fresh lookup.
    const auto value = GameSDK::GetEventV;

    // The first matching name wins. These events pass on just the values named here, while a name
    // that matches none of them goes to LogGenericEvent with all its pairs.
    if (eventName == "Pause") Analytics::OnPause();
    else if (eventName == "ReceiveDeepLink" || eventName == "AdTracking") Analytics::OnReceiveDeepLink(value("url"));
    else if (eventName == "ShowUI") Analytics::OnPageBegin(value("ui"));
    else if (eventName == "HideUI") Analytics::OnPageEnd(value("ui"));
    else if (eventName == "Register") Analytics::OnRegister(value("uid"), AnonymousProfile(), "");
    else if (eventName == "Login") Analytics::OnLogin(value("uid"), NamedProfile());
    else if (eventName == "DaySign") Analytics::OnPunch(value("uid"), value("id"));
    else if (eventName == "NoviceGuidance") Analytics::OnGuideFinished(value("uid"), value("id"));
    else if (eventName == "Task") Analytics::OnAchievementUnlock(value("uid"), value("id"));
    else {
        // A finished chapter can leave two records: OnLevelPass with uid and id, then a generic
        // ChapterEnd event with all its values.
        if (eventName == "ChapterEnd") Analytics::OnLevelPass(value("uid"), value("id"));
        LogGenericEvent(eventName);
    }
}

void TalkingDataVelmo::PayEvent(const std::string& userId, const std::string& orderId, int amount,
    const std::string& currenncyType, const std::string& payType, const std::string& itemId, int itemCnt) {
    if (ms_bInited) Analytics::OnPay(userId, orderId, amount, currenncyType, payType, itemId, itemCnt);
}

}
