#pragma once

#include "startup/sdk/ISDKAgent.h"

namespace morvane {

struct TalkingDataCfg : ISDKConfig {
    std::string appID, channel_ios, channel_android;
    const std::string& GetChannelID() const { return channel_android; }
    FIELDS(Named("TALKING_APPID", appID), Named("Channel_IOS", channel_ios), Named("Channel_Android", channel_android))
};

// The analytics agent. Maps the hub's events to calls of the device's analytics.
class TalkingDataVelmo : public ISDKAgent {
public:
    using Config = TalkingDataCfg;
    static constexpr std::string_view Entry = "TalkingData";

    static std::unique_ptr<TalkingDataVelmo> StartUp(const TalkingDataCfg& config, ISDKCallback* callback);
    bool Init(const ISDKConfig& config) override;

    // Both do nothing before a successful start. The event's values are those added with GameSDK::AddEventKV.
    static void LogEvent(const std::string& eventName);
    static void PayEvent(const std::string& userId, const std::string& orderId, int amount,
        const std::string& currenncyType, const std::string& payType, const std::string& itemId, int itemCnt);

private:
    static inline bool ms_bInited = false;
};

}
