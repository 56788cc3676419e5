/*
 * Turns analytics calls into lines of a local file. Each method collects its arguments in a map
 * under their parameter names and hands it to RecordCall, which adds the call's name, makes the
 * JSON and appends it. Only Init passes the result of the write on; the other methods ignore it,
 * so a full disk loses records without a sign.
 */
#include "startup/sdk/device/Analytics.h"

#include "engine/base/Json.h"
#include "startup/sdk/device/SDKFiles.h"

namespace morvane {

namespace {
struct AnalyticsLine {
    std::string call;
    // Kept apart so that an event's own keys cannot clash with the fixed ones: a parameter called
    // eventId does not replace the event's id in values.
    Analytics::Values values, parameters;
    FIELDS(call, values, parameters)
};

bool RecordCall(const char* call, Analytics::Values values, Analytics::Values parameters = {}) {
    AnalyticsLine line{call, std::move(values), std::move(parameters)};
    return AppendSDKLine("analytics.jsonl", engine::ToJson(line, false, true));
}
}

// An empty app id ends the test before RecordCall, so no line is written for it.
bool Analytics::Init(Text appId, Text channelId, Text custom) {
    return !appId.empty() && RecordCall("Init", {{"appId", appId}, {"channelId", channelId}, {"custom", custom}});
}

void Analytics::OnPause() { RecordCall("OnPause", {}); }
void Analytics::OnReceiveDeepLink(Text url) { RecordCall("OnReceiveDeepLink", {{"url", url}}); }
void Analytics::OnPageBegin(Text pageName) { RecordCall("OnPageBegin", {{"pageName", pageName}}); }
void Analytics::OnPageEnd(Text pageName) { RecordCall("OnPageEnd", {{"pageName", pageName}}); }

void Analytics::OnRegister(Text profileId, Profile profile, Text invitationCode) {
    // insert leaves existing keys alone. The profile's setters write only name, type and gender,
    // so both keys are added here.
    profile.values.insert({{"profileId", profileId}, {"invitationCode", invitationCode}});
    RecordCall("OnRegister", std::move(profile.values));
}

void Analytics::OnLogin(Text profileId, Profile profile) {
    profile.values["profileId"] = profileId;
    RecordCall("OnLogin", std::move(profile.values));
}

void Analytics::OnPunch(Text profileId, Text punchId) {
    RecordCall("OnPunch", {{"profileId", profileId}, {"punchId", punchId}});
}

void Analytics::OnLevelPass(Text profileId, Text levelId) {
    RecordCall("OnLevelPass", {{"profileId", profileId}, {"levelId", levelId}});
}

void Analytics::OnGuideFinished(Text profileId, Text content) {
    RecordCall("OnGuideFinished", {{"profileId", profileId}, {"content", content}});
}

void Analytics::OnAchievementUnlock(Text profileId, Text achievementId) {
    RecordCall("OnAchievementUnlock", {{"profileId", profileId}, {"achievementId", achievementId}});
}

// The only call that fills parameters; their keys are chosen by the sender of the event.
void Analytics::OnEvent(Text eventId, const Values& parameters) {
    RecordCall("OnEvent", {{"eventId", eventId}}, parameters);
}

void Analytics::OnPay(
    Text profileId, Text orderId, int amount, Text currencyType, Text paymentType, Text itemId, int itemCount) {
    // The map holds only text, so numbers are converted: an amount of 600 is stored as the string
    // "600".
    RecordCall("OnPay",
        {{"profileId", profileId}, {"orderId", orderId}, {"amount", std::to_string(amount)},
            {"currencyType", currencyType}, {"paymentType", paymentType}, {"itemId", itemId},
            {"itemCount", std::to_string(itemCount)}});
}

}
