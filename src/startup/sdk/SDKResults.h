#pragma once

#include "core/Engine.h"

#include <cstdint>
#include <string>
#include <vector>

namespace morvane {

// Base of what agents report to the scripts, which find out the class with dynamic_cast.
struct ISDKParam {
    virtual ~ISDKParam() = default;
};

enum class ESDKActionType : int {
    InitSucces,
    InitFail,
    LoginSucces,
    LoginFail,
    LogoutSucces,
    LogoutFail,
    SwitchAccount,
    PaySucces,
    PayFail,
    PayCancel,
    RePay,
    Message,
    StatisticsRank,
    StatisticsRankUpdate,
    Exit,
    FCMOut,
};

struct SDKStatisticRank {
    // A userId of 0 is replaced by the hash of the uid.
    SDKStatisticRank(std::string uid, std::string name, double value, int64_t rank, int64_t userId = 0);

    int64_t rank; // the first place is 1
    int64_t userId;
    std::string uid, name;
    double value;
};

// The usual result of an agent. Fields that the action does not use are empty.
struct SDKCallbackParam : ISDKParam {
    explicit SDKCallbackParam(ESDKActionType action) : action(action) {}

    ESDKActionType action;
    std::string uid, cpOrderId, orderId, name, msg, channel;
    std::vector<SDKStatisticRank> statisticRanks;

    std::string ToString() const;
};

enum class EAdType : int { Banner, Reward, FullScreen };

// The result of an advertising network's plug-in.
struct AdCallbackParam : ISDKParam {
    enum class EAction : int { Loaded, Played, PlayEnd, LoadFailed, PlayFailed, Clicked, Closed, Reward };

    EAction action = EAction::Loaded;
    EAdType type = EAdType::Banner;
    std::string error, posId, rewards;
};

}
