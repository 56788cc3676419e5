/*
 * Builds ranking entries and turns an agent's result into one line of text.
 */
#include "startup/sdk/SDKResults.h"

#include "core/BaseUtil.h"

namespace morvane {

// Members are initialised in the order the header declares them, so the hash reads uid before uid
// is moved away.
SDKStatisticRank::SDKStatisticRank(std::string uid, std::string name, double value, int64_t rank, int64_t userId)
    : rank(rank), userId(userId ? userId : BaseUtil::StringToHashID64(uid)), uid(std::move(uid)), name(std::move(name)),
      value(value) {}

std::string SDKCallbackParam::ToString() const {
    // Must keep the order of ESDKActionType: 7 gives PaySucces, while 16 is past the end and is
    // printed as a number.
    constexpr const char* Names[] = {"InitSucces", "InitFail", "LoginSucces", "LoginFail", "LogoutSucces", "LogoutFail",
        "SwitchAccount", "PaySucces", "PayFail", "PayCancel", "RePay", "Message", "StatisticsRank",
        "StatisticsRankUpdate", "Exit", "FCMOut"};

    const int index = static_cast<int>(action);
    std::string actionName = index >= 0 && index < std::ssize(Names) ? Names[index] : std::to_string(index);
    return "action:" + actionName + ", uid:" + uid + ", name:" + name + ",channel" + channel + ", msg:" + msg;
}

}
