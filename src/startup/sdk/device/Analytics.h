/*
 * Declares the analytics calls and the player profile that two of them take. A caller gets a
 * Profile from CreateProfile, sets what it knows and passes it to OnRegister or OnLogin, which add
 * the player's id and record everything together.
 */
#pragma once

#include <map>
#include <string>

namespace morvane {

// The device's analytics. Appends each call to sdk/analytics.jsonl as one line of JSON: {"call": ..., "values": {...}}.
class Analytics {
public:
    Analytics() = delete;

    using Text = const std::string&;
    using Values = std::map<std::string, std::string>;

    // A field that was not set is absent from the record, and setting one again replaces its
    // value.
    class Profile {
    public:
        static constexpr const char *Anonymous = "anonymous", *UnknownGender = "unknown";

        void SetName(Text name) { values["name"] = name; }
        void SetType(Text type) { values["type"] = type; }
        void SetGender(Text gender) { values["gender"] = gender; }

    private:
        // Lets OnRegister and OnLogin add their keys and move the map out, while callers have only
        // the setters.
        friend class Analytics;
        Values values;
    };
    static Profile CreateProfile() { return {}; }

    [[nodiscard]] static bool Init(
        Text appId, Text channelId, Text custom); // false without an app id, or if it cannot write

    // None of these calls checks that Init succeeded or reports a failed write; a caller that
    // cares must keep the result of Init.
    static void OnPause();
    static void OnReceiveDeepLink(Text url);
    static void OnPageBegin(Text pageName);
    static void OnPageEnd(Text pageName);
    static void OnRegister(Text profileId, Profile profile, Text invitationCode);
    static void OnLogin(Text profileId, Profile profile);
    static void OnPunch(Text profileId, Text punchId);
    static void OnLevelPass(Text profileId, Text levelId);
    static void OnGuideFinished(Text profileId, Text content);
    static void OnAchievementUnlock(Text profileId, Text achievementId);
    static void OnEvent(Text eventId, const Values& parameters);
    static void OnPay(
        Text profileId, Text orderId, int amount, Text currencyType, Text paymentType, Text itemId, int itemCount);
};

}
