/*
 * Lets the hub and the scripts name SDKs as types although nothing runs behind them. The hub finds
 * an agent's Entry in the setting, reads it into the agent's Config and calls StartUp; the null it
 * gets back keeps the agent out of the hub's list and its updates. The operations are nearly all
 * static and so need no started agent: payments answer false and the few queries give fixed
 * values. Agents without an Entry cannot be passed to the hub's StartEntry, which needs that key.
 */
#pragma once

#include "engine/device/Device.h"
#include "startup/sdk/Advertising.h"

namespace morvane {

// An agent whose SDK is not part of this build. The hub reads its entry, but it never starts, and the operations that
// scripts may call do nothing. Below is the table of them all: each with its configuration, entry key and operations.
template<class ConfigRecord> struct InactiveAgent : ISDKAgent {
    using Config = ConfigRecord;
    using Text = std::string_view;

    // No object is constructed on the way to null. An agent's constructor and destructor both
    // write ISDKAgent::ms_Agent, so even a short-lived one would leave that pointer cleared for
    // the agent that held it.
    static std::unique_ptr<ISDKAgent> StartUp(const Config& /*config*/, ISDKCallback* /*callback*/) { return nullptr; }
    // Fills in the pure virtual, so that these types can still be instantiated where a non-static
    // method is wanted, such as AIHelpVelmo::GetSystemLanuage.
    bool Init(const ISDKConfig&) override { return false; }
};

// ---- Channels

struct ShareParam {
    // An argument for InnerQuickSDKVelmo::Share, not a configuration, so it has no FIELDS and is
    // not read from the setting.
    std::string title, content, imgPath, imgUrl, url, type, shareTo, extenal;
};

// Also serves InnerQuickSDK through the alias below, so a change to a field or key here reaches
// both agents.
struct QuickSDKCfg : ISDKConfig {
    std::string productCode, productKey, assetFile;
    Ref<SceneObject> pMainGO;
    // Named gives the key in the entry where it differs from the member's name; pMainGO is listed
    // bare. Renaming a bare member therefore changes what is read, while renaming a Named one does
    // not.
    FIELDS(Named("QUICK_PRODUCT_CODE", productCode), Named("QUICK_PRODUCT_KEY", productKey), Named("Asset", assetFile),
        pMainGO)
};
struct VelmoQuickSDK : InactiveAgent<QuickSDKCfg> {
    static constexpr Text Entry = "QuickSDK";
    static void Login(Text /*channel*/) {}
    // The spelling varies by agent: this one, XiaomiVelmo and AppleVelmo have LogOut, the other
    // channels Logout.
    static void LogOut() {}
    static void Exit() {}
    static void UserCenter() {}
    static void LogEvent(Text /*eventName*/, Text /*parameterName*/, Text /*parameterValue*/) {}
};

using InnerQuickSDKCfg = QuickSDKCfg;
struct InnerQuickSDKVelmo : InactiveAgent<InnerQuickSDKCfg> {
    static constexpr Text Entry = "InnerQuickSDK";
    static void Login(Text /*channel*/) {}
    static void Logout() {}
    static void Exit() {}
    // The three role calls share one parameter list, with the level as a number;
    // TaptapVelmo::UpdateRole takes it as text.
    static void EnterGame(Text /*userId*/, Text /*nickName*/, int /*level*/, Text /*serverName*/) {}
    static void CreateUser(Text /*userId*/, Text /*nickName*/, int /*level*/, Text /*serverName*/) {}
    static void UpdateUser(Text /*userId*/, Text /*nickName*/, int /*level*/, Text /*serverName*/) {}
    static void ShowFloatMenu(bool /*bShow*/) {}
    static void Share(const ShareParam& /*share*/) {}
    // A fixed answer that does not depend on the agent having started, so it is no sign that the
    // channel is running.
    static std::string GetChannelName() { return "quick"; }
    static void UserCenter() {}
    // The parameters stand in the order of GameSDK::Pay, goods description included. False tells
    // the caller that no order was placed, and no callback follows.
    static bool Pay(Text /*userId*/, Text /*orderId*/, double /*amount*/, Text /*goodsId*/, Text /*goodsName*/,
        Text /*googdsDesc*/, Text /*externParam*/, Text /*callbackUrl*/) {
        return false;
    }
    static void LogEvent(Text /*eventName*/, Text /*parameterName*/, Text /*parameterValue*/) {}
};

struct TaptapCfg : ISDKConfig {
    std::string clientID, clientToken, serverUrl, assetFile;
    bool testQualification = false;
    Ref<Component> binderMono;
    FIELDS(Named("ClientID", clientID), Named("ClientToken", clientToken), Named("ServerUrl", serverUrl),
        Named("Asset", assetFile), testQualification, binderMono)
};
struct TaptapVelmo : InactiveAgent<TaptapCfg> {
    static constexpr Text Entry = "Taptap";
    static void Login(Text /*type*/) {}
    static void Logout() {}
    // Has the parameter order of QuenbyVelmo::UpdateRole: server name before server ID, both plain
    // text, so the compiler would not notice a swap.
    static void UpdateRole(
        Text /*userId*/, Text /*nickName*/, Text /*sevrName*/, Text /*svrId*/, Text /*level*/, bool /*isCreate*/) {}
    static bool Pay(Text /*userId*/, Text /*orderId*/, double /*amount*/, Text /*goodsId*/, Text /*goodsName*/,
        Text /*googdsDesc*/, Text /*externParam*/, Text /*callbackUrl*/) {
        return false;
    }
    static void LogEvent(Text /*logEvent*/) {}
    static void StartAntiAddiction() {}
    static void LeaveAntiAddiction() {}
    static void ExitAntiAddiction() {}
    // Zero is no measured time here. GameSDK gives the same 0, and its HasHasAntiAddiction answers
    // false, which is what callers have to go by.
    static int GetAntiAddictionReaminningTime() { return 0; }
    static void AntiAddictionIdentifier(Text /*userIdentifier*/) {}
    static void CloudStatistics(Text /*group*/, int /*rankTopCount*/) {}
    static void SearchCloudStatistics(Text /*uid*/, Text /*group*/) {}
    // Takes the same map type in which the hub gathers AddStatisticData values, group to number.
    static void UpdateStatistic(Text /*uid*/, const std::map<std::string, double>& /*statistic*/) {}
};

struct OppoCfg : ISDKConfig {
    std::string appKey, appSecret, assetFile;
    Ref<Component> binderMono;
    FIELDS(appKey, appSecret, Named("Asset", assetFile), binderMono)
};
struct OppoVelmo : InactiveAgent<OppoCfg> {
    static constexpr Text Entry = "Oppo";
    static void Login() {}
    static void Logout() {}
    // OppoVelmo, VivoVelmo and YingyongbaoVelmo share this list: the amount, then four texts of
    // one type whose order only the caller can keep right. There is no order ID among them.
    static bool Pay(double /*amount*/, Text /*googdsName*/, Text /*goodsDes*/, Text /*userId*/, Text /*callback*/) {
        return false;
    }
};

struct VivoCfg : ISDKConfig {
    std::string appID, appKey, cpId, assetFile;
    bool passPrivacy = false;
    // Called monoBinder here, in YingyongbaoCfg and in SpareChannelCfg, but binderMono elsewhere.
    // FIELDS lists it bare, so making the names uniform would change what is read.
    Ref<Component> monoBinder;
    FIELDS(Named("appId", appID), appKey, cpId, Named("Asset", assetFile), passPrivacy, monoBinder)
};
struct VivoVelmo : InactiveAgent<VivoCfg> {
    static constexpr Text Entry = "Vivo";
    static void Login() {}
    static void Logout() {}
    static bool Pay(double /*amount*/, Text /*googdsName*/, Text /*goodsDes*/, Text /*userId*/, Text /*callback*/) {
        return false;
    }
};

struct XiaomiCfg : ISDKConfig {
    std::string appId, appKey, assetFile;
    bool passPrivacy = false;
    // The keys carry a prefix that the members lack. Unlike most channel records, this one and
    // AppleCfg hold no reference to a scene object or component.
    FIELDS(Named("mi_game_appid", appId), Named("mi_game_appkey", appKey), Named("Asset", assetFile), passPrivacy)
};
struct XiaomiVelmo : InactiveAgent<XiaomiCfg> {
    static constexpr Text Entry = "Xiaomi";
    static void Login() {}
    static void LogOut() {}
    // Only an amount and one text, as in AppleVelmo::Pay; a caller with separate order and user
    // IDs has to fit them into that text.
    static bool Pay(double /*amount*/, Text /*cpUserInfo*/) { return false; }
};

struct HuaweiCfg : ISDKConfig {
    std::string assetFile;
    Ref<Component> binderMono;
    FIELDS(Named("Asset", assetFile), binderMono)
};
// Has no Pay, so code written to treat the channels alike, for instance a template, cannot include
// this one in payments.
struct HuaweiVelmo : InactiveAgent<HuaweiCfg> {
    static constexpr Text Entry = "Huawei";
    static void Login() {}
    static void Logout() {}
};

struct YingyongbaoCfg : ISDKConfig {
    std::string assetFile;
    Ref<Component> monoBinder;
    FIELDS(Named("Asset", assetFile), monoBinder)
};
struct YingyongbaoVelmo : InactiveAgent<YingyongbaoCfg> {
    static constexpr Text Entry = "Yingyongbao";
    static void Login(Text /*platform*/) {}
    static void Logout() {}
    static bool Pay(double /*amount*/, Text /*googdsName*/, Text /*goodsDes*/, Text /*userId*/, Text /*callback*/) {
        return false;
    }
};

struct AppleCfg : ISDKConfig {
    std::string assetFile;
    FIELDS(Named("Asset", assetFile))
};
struct AppleVelmo : InactiveAgent<AppleCfg> {
    static constexpr Text Entry = "Apple";
    static void Login() {}
    static void LogOut() {}
    static bool Pay(double /*amount*/, Text /*cpUserInfo*/) { return false; }
};

struct SpareChannelCfg : ISDKConfig {
    std::string appId, appKey, assetFile;
    Ref<Component> monoBinder;
    FIELDS(Named("AppId", appId), Named("AppKey", appKey), Named("Asset", assetFile), monoBinder)
};
struct SpareChannelVelmo : InactiveAgent<SpareChannelCfg> {
    static constexpr Text Entry = "SpareChannel";
    static void Login() {}
    static void Logout() {}
    // Puts the server before the user, and the ID before the name in each pair.
    static void SetRoleInfo(Text /*serverId*/, Text /*serverName*/, Text /*userId*/, Text /*userName*/, int /*level*/) {
    }
    // Shares its name with TaptapVelmo::UpdateRole but takes just the user and a numeric level.
    static void UpdateRole(Text /*userid*/, int /*level*/) {}
    // Starts with the order and names no user. It is the one Pay in this table with a goods count
    // and unit.
    static bool Pay(Text /*orderId*/, Text /*goodsId*/, double /*amount*/, Text /*goodsName*/, int /*goodsCount*/,
        Text /*goodsUnit*/, Text /*externParam*/, Text /*callback*/) {
        return false;
    }
};

struct OperateCfg : ISDKConfig {
    std::string appKey, assetFile;
    Ref<Component> binderMono;
    FIELDS(appKey, Named("Asset", assetFile), binderMono)
};
struct OperateVelmo : InactiveAgent<OperateCfg> {
    static constexpr Text Entry = "Operate";
    static void Login() {}
    static void Logout() {}
    // The order ID comes before the amount here, and there is neither a user nor a goods ID.
    static bool Pay(Text /*orderId*/, double /*amount*/, Text /*googdsName*/, Text /*externParam*/, Text /*callback*/) {
        return false;
    }
};

// Uses the bare ISDKConfig, since it has no settings of its own, and has no Entry. It combines
// payment and advertising in one agent.
struct Velmo233 : InactiveAgent<ISDKConfig> {
    static void Login() {}
    static void Logout() {}
    // The parameters match QuenbyVelmo::Pay one for one, with the goods ID before the amount.
    static bool Pay(Text /*userId*/, Text /*orderId*/, Text /*goodsId*/, double /*amount*/, Text /*googdsName*/,
        Text /*externParam*/, Text /*callback*/) {
        return false;
    }
    static void Exit() {}
    static void ShowAd(EAdType /*type*/, Text /*posId*/) {}
};

// ---- Analytics and help desk

struct AppsFlyerCfg : ISDKConfig {
    std::string androidDevKey, iosDevKey;
    bool isDebug = false, getConversionData = false;
    Ref<Component> binderMono;
    // Comes from the device and not from the settings entry. The reference is to theDevice's own
    // string, so it shows later changes to it.
    static const std::string& getAppID() { return theDevice.applicationId; }
    static std::string getDevKey() { return {}; }
    FIELDS(androidDevKey, iosDevKey, isDebug, getConversionData, binderMono)
};
struct AppsFlyerVelmo : InactiveAgent<AppsFlyerCfg> {
    static constexpr Text Entry = "AppsFlyer";
};

struct FireBaseCfg : ISDKConfig {
    std::string androidDevKey, iosDevKey;
    bool isDebug = false, getConversionData = false;
    static const std::string& getAppID() { return theDevice.applicationId; }
    static std::string getDevKey() { return {}; }
};
struct FireBaseVelmo : InactiveAgent<FireBaseCfg> {
    static constexpr Text Entry = "FireBase";
    static void SetUserId(Text /*userId*/) {}
    static void SetUserProperty(Text /*name*/, Text /*property*/) {}
    // Takes a single parameter with each event, whereas GameSDK gathers any number of pairs before
    // its LogEvent.
    static void LogEvent(Text /*eventName*/, Text /*parameterName*/, Text /*parameterValue*/, Text /*parameterProp0*/) {
    }
};

struct GameAnalyticsCfg : ISDKConfig {
    std::string user, password;
    Ref<SceneObject> pMainGO;
    FIELDS(user, password, pMainGO)
};
struct GameAnalyticsVelmo : InactiveAgent<GameAnalyticsCfg> {
    static constexpr Text Entry = "GameAnalytics";
    static void SetUserId(Text /*userId*/) {}
    // The same list as GameSDK::PayLog and ThinkingDataVelmo::PayEvent, with the amount as a whole
    // number, unlike the double in the Pay methods.
    static void PayEvent(Text /*userId*/, Text /*orderId*/, int /*amount*/, Text /*currenncyType*/, Text /*payType*/,
        Text /*itemId*/, int /*itemCnt*/) {}
    static void LogEvent(Text /*eventName*/) {}
    static void OnRemoteConfigsUpdatedEvent() {}
};

struct ThinkingDataCfg : ISDKConfig {
    std::string appID, channel_ios, channel_android;
    // Gives the Android channel in every case. The reference points into this record and is valid
    // only as long as the record is.
    const std::string& GetChannelID() const { return channel_android; }
};
// Has no Entry, so the hub's start-up lists cannot name it.
struct ThinkingDataVelmo : InactiveAgent<ThinkingDataCfg> {
    static void LogEvent(Text /*eventName*/) {}
    static void PayEvent(Text /*userId*/, Text /*orderId*/, int /*amount*/, Text /*currenncyType*/, Text /*payType*/,
        Text /*itemId*/, int /*itemCnt*/) {}
};

struct AIHelpCfg : ISDKConfig {
    std::string appKey, domain, android_appId, ios_appid;
    const std::string& GetAppID() const { return android_appId; }
    // The last key differs from its member only in one capital letter; both spellings matter, the
    // key for the setting and the member for the code.
    FIELDS(appKey, domain, android_appId, Named("ios_appId", ios_appid))
};
struct AIHelpVelmo : InactiveAgent<AIHelpCfg> {
    static constexpr Text Entry = "AIHelp";
    static void ShowHelp(Text /*enter*/) {}
    // Not static, unlike ShowHelp, so a caller needs an object, which StartUp does not supply.
    void OnAIHelpInitializedCallback();
    std::string GetSystemLanuage() const; // the help desk's code for the device's language
};

// ---- Advertising

struct AdmobileCfg : ISDKConfig {
    Ref<SceneObject> pMainGO;
    FIELDS(pMainGO)
};
struct AdmobileVelmo : InactiveAgent<AdmobileCfg> {
    static constexpr Text Entry = "Admobile";
    static void ShowAd(EAdType /*type*/, Text /*posId*/) {}
};

struct ToBidCfg : ISDKConfig {
    std::string appId, appKey;
    Ref<SceneObject> pMainGO;
    FIELDS(pMainGO)
};
struct ToBidVelmo : InactiveAgent<ToBidCfg> {
    static constexpr Text Entry = "ToBid";
    static void ShowAd(EAdType /*type*/, Text /*posId*/) {}
};

using TopOnCfg = ToBidCfg;
// Reads as ToBidVelmo does, through the alias above, so fields added to ToBidCfg appear here too.
// It has no Entry.
struct TopOnVelmo : InactiveAgent<TopOnCfg> {
    static void ShowAd(EAdType /*type*/, Text /*posId*/) {}
};

}
