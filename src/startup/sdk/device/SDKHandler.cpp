/*
 * Carries out the channel's operations, which arrive as method names in CallStatic, and answers
 * them with messages. SetListener has to come first, because Reply sends to the name it stored.
 * Login sets isLoggedIn, Pay demands it and Logout clears it. Roles, runtime data and accepted
 * orders pass through RecordInChannel to the channel's file.
 */
#include "startup/sdk/device/SDKHandler.h"

#include "engine/base/Json.h"
#include "engine/base/Numbers.h"
#include "engine/base/Paths.h"
#include "engine/device/Device.h"
#include "engine/scene/Engine.h"
#include "startup/sdk/device/SDKFiles.h"

#include <random>
#include <utility>

namespace morvane {

// The variable exists for its initialiser, which enters the factory under the Java class name
// before anyone asks for it.
[[maybe_unused]] static const bool isSDKHandlerRegistered = [] {
    JavaClasses()["com.velmo.sdks.SDKHandler"].create = [] { return std::make_shared<SDKHandler>(); };
    return true;
}();

namespace {

using ChannelValues = std::map<std::string, std::string>;

struct ChannelLine {
    std::string call;
    ChannelValues values;
    FIELDS(call, values)
};

bool RecordInChannel(std::string_view call, ChannelValues values) {
    return AppendSDKLine("channel.jsonl", ToJson(ChannelLine{std::string(call), std::move(values)}));
}

std::string NewSessionToken() {
    // 32 digits of 4 bits each make 128 random bits.
    std::random_device entropy;
    std::string token(32, '0');
    for (char& digit : token) digit = "0123456789abcdef"[entropy() % 16];
    return token;
}

}

JavaValue SDKHandler::CallStatic(std::string_view method, std::span<const JavaValue> arguments) {
    // An argument that is missing or not a string reads as empty text, so the branches below need
    // no checks of their own.
    auto text = [&](size_t index) {
        const auto* argument = index < arguments.size() ? std::get_if<std::string>(&arguments[index]) : nullptr;
        return argument ? *argument : std::string();
    };

    // The first two methods do not name a channel, so they must stay above the test for "quenby",
    // which applies to all the others.
    if (method == "SetListener") listener = text(0);
    else if (method == "SetRuntimeData") RecordInChannel(method, {{text(0), text(1)}});
    else if (text(0) != "quenby") return false;
    else if (method == "Init") Reply("onInitSuccess");
    else if (method == "Login") Login();
    else if (method == "Logout") Logout();
    else if (method == "Pay") Pay(text(1));
    else if (ChannelValues role; method == "UpdateRole" && FromJson(text(1), role).empty())
        RecordInChannel(method, role);
    else return false;
    // True means that the call was recognised. Whether a login, logout or payment succeeded is
    // told by the message.
    return true;
}

void SDKHandler::Reply(const char* message, const std::string& text) const {
    Engine::SendMessage(listener, message, text);
}

// The token is made for this login and is never stored.
void SDKHandler::Login() {
    ChannelValues player{{"uid", "guest-" + theDevice.id}, {"nickName", "Guest"}};
    std::string profile;
    // A damaged profile returns before isLoggedIn is touched, so an earlier login stays in force.
    if (ReadFile(SDKFilePath("player.json"), profile) && !FromJson(profile, player).empty())
        return Reply("onLoginFailure", "the player's profile is damaged");

    isLoggedIn = !player["uid"].empty();
    // Set after the profile is read, so the file cannot supply its own token or device.
    player["token"] = NewSessionToken();
    player["device"] = theDevice.id;
    Reply("onLoginSuccess", ToJson(player));
}

void SDKHandler::Logout() {
    // exchange tests and clears the flag in one step; a second logout in a row therefore gets the
    // failure message.
    if (std::exchange(isLoggedIn, false)) Reply("onLogoutSuccess");
    else Reply("onLogoutFailure", "not logged in");
}

void SDKHandler::Pay(const std::string& orderText) {
    if (!isLoggedIn) return Reply("onPayFailure", "not logged in");

    ChannelValues order;
    const bool isReadable = FromJson(orderText, order).empty();
    // A price that is missing or not a number counts as 0 and is refused below, as are -5 and
    // infinity.
    const double price = ParseNumber<double>(order["price"]).value_or(0);
    if (!isReadable || order["order"].empty() || !std::isfinite(price) || price <= 0)
        return Reply("onPayFailure", "the order is invalid");

    // Success is reported only after the order is in the file, so each onPayEnd has its line
    // there.
    if (RecordInChannel("Pay", order)) Reply("onPayEnd", order["order"]);
    else Reply("onPayFailure", "the payment could not be recorded");
}

}
