/*
 * Speaks to the channel through static calls on the hub's Java handler and turns the handler's
 * messages into actions for the scripts. Init adds an SDKCallback component to the host object and
 * gives the handler its name; answers then arrive at OnMessage, which reports them through the
 * agent. Login, payment and role calls go out only when IsReady allows it, and their results come
 * later as messages. Awake must have created the handler before this agent starts.
 */
#include "startup/sdk/QuenbyVelmo.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/device/Java.h"
#include "startup/sdk/GameSDK.h"

namespace morvane {

using SDKCallback = QuenbyVelmo::SDKCallback;
REGISTER(SDKCallback)

static const std::string ChannelKey = "quenby";

// A JSON object with one tab-indented line per member, as the handler expects it. The values are JSON already.
static std::string HandlerText(std::initializer_list<std::pair<std::string_view, std::string>> members) {
    std::string text = "{";
    for (const auto& [key, value] : members) {
        // Only the opening brace is there before the first member, so a longer text means that a
        // comma is due. Members a and b with values 1 and 2 give "{", "a":1, "b":2 and "}" on
        // separate lines. Keys are not escaped.
        text += text.size() > 1 ? ",\n\t\"" : "\n\t\"";
        text.append(key).append("\":").append(value);
    }
    return text + "\n}\n";
}

// ---- Calls to the handler

std::unique_ptr<QuenbyVelmo> QuenbyVelmo::StartUp(const QuenbyCfg& config, ISDKCallback* callback) {
    // Forgets an earlier initialisation, so a new agent has to wait for its own onInitSuccess.
    ms_bInited = false;
    return Start<QuenbyVelmo>(config, callback);
}

bool QuenbyVelmo::Init(const ISDKConfig& config) {
    const auto* own = dynamic_cast<const QuenbyCfg*>(&config);
    if (!own) return false;
    // Copied, because the hub passes a temporary record that is gone once StartUp returns.
    m_Config = *own;
    if (!m_Config.binderMono) {
        log::Warning("velmo go is null");
        return false;
    }

    ms_Handle = GameSDK::GetSDKHandler();
    if (!ms_Handle) {
        log::Warning(std::string("unfind \"") + GameSDK::HandlerClass + '"');
        return false;
    }

    // The listener must exist, know its agent and be named to the handler before the Init call, or
    // an early answer would find nobody.
    auto& listener = m_Config.binderMono->Owner().Add<SDKCallback>();
    listener.Set(this);
    ms_Handle->CallStatic("SetListener", {listener.Name()});

    log::Info("Quenby SDK Begin Init");
    // Any result other than a true value counts as failure. True means only that initialisation
    // began; its end is reported by onInitSuccess or onInitFailure.
    if (ms_Handle->CallStatic("Init", {ChannelKey, std::string()}) != JavaValue(true)) {
        log::Info("Quenby SDK Init Fail");
        DestroyNow(&listener);
    }
    return true;
}

void QuenbyVelmo::Login() {
    if (IsReady()) ms_Handle->CallStatic("Login", {ChannelKey, std::string()});
}

void QuenbyVelmo::Logout() {
    if (IsReady()) ms_Handle->CallStatic("Logout", {ChannelKey});
}

void QuenbyVelmo::UpdateRole(const std::string& userId, const std::string& nickName, const std::string& sevrName,
    const std::string& svrId, const std::string& level, bool isCreate) {
    if (!IsReady()) return;

    std::string role =
        HandlerText({{"userId", ToJson(userId)}, {"userName", ToJson(nickName)}, {"svrName", ToJson(sevrName)},
            {"svrId", ToJson(svrId)}, {"level", ToJson(level)}, {"isNewCreate", ToJson(isCreate)}});
    ms_Handle->CallStatic("UpdateRole", {ChannelKey, role});
}

bool QuenbyVelmo::Pay(const std::string& userId, const std::string& orderId, const std::string& goodsId, double amount,
    const std::string& googdsName, const std::string& externParam, const std::string& callback) {
    if (!IsReady()) return false;

    // The price is sent as text with two decimals, so 6 becomes "6.00", and the count is one in
    // each order.
    std::string order = HandlerText({{"order", ToJson(orderId)}, {"goodsId", ToJson(goodsId)},
        {"price", ToJson(FormatFixed(amount, 2))}, {"userId", ToJson(userId)}, {"count", "\"1\""},
        {"goodsName", ToJson(googdsName)}, {"extInfo", ToJson(externParam)}, {"callback", ToJson(callback)}});
    ms_Handle->CallStatic("Pay", {ChannelKey, order});
    // The order was handed over, not paid: the outcome comes with onPayEnd or onPayFailure.
    return true;
}

// ---- Messages from the handler

namespace {
struct PlainMessage {
    std::string_view method;
    ESDKActionType action;
    std::string SDKCallbackParam::*carrier; // the field that takes the message's text, if any
};

// Messages that need no work beyond filling one field. A new one of this kind takes only a row
// here, with null where its text is to be ignored.
constexpr PlainMessage PlainMessages[] = {
    {"onInitFailure", ESDKActionType::InitFail, &SDKCallbackParam::msg},
    {"onLoginFailure", ESDKActionType::LoginFail, &SDKCallbackParam::msg},
    {"onLogoutSuccess", ESDKActionType::LogoutSucces, nullptr},
    {"onLogoutFailure", ESDKActionType::LogoutFail, nullptr},
    {"onExitSuccess", ESDKActionType::Exit, nullptr},
    {"onExitError", ESDKActionType::Message, &SDKCallbackParam::msg},
    {"onPayEnd", ESDKActionType::PaySucces, &SDKCallbackParam::cpOrderId},
    {"onPayFailure", ESDKActionType::PayFail, &SDKCallbackParam::msg},
};
}

bool SDKCallback::OnMessage(std::string_view method, const std::string& text) {
    // Without an agent there is nobody to report for, so the message is left unhandled.
    if (!m_pAgent) return false;

    if (method == "onInitSuccess") OnInitSuccess();
    else if (method == "onLoginSuccess") OnLoginSuccess(text);
    else {
        // Compares the method with each row's name; a name in no row is answered with false.
        const PlainMessage* message = std::ranges::find(PlainMessages, method, &PlainMessage::method);
        if (message == std::end(PlainMessages)) return false;
        if (message->action == ESDKActionType::PaySucces) log::Info("Quenby Pay:" + text);

        SDKCallbackParam result(message->action);
        if (message->carrier) result.*message->carrier = text;
        Report(std::move(result));
    }
    return true;
}

void SDKCallback::OnInitSuccess() {
    log::Info("Quenby SDK Inited");
    // Set before the report, so a callback that reacts at once finds the channel marked as
    // initialised.
    ms_bInited = true;

    SDKCallbackParam result(ESDKActionType::InitSucces);
    result.name = m_pAgent->GetConfig().assetFile;
    Report(std::move(result));
}

void SDKCallback::OnLoginSuccess(const std::string& playerText) {
    Player player;
    // FromJson returns the error's text, which is empty on success.
    if (std::string error = FromJson(playerText, player); !error.empty())
        return log::Error("the channel's login text is unreadable: " + error);

    // Readable text without a user ID is still reported as a failed login, since the scripts
    // identify the player by it.
    if (player.uid.empty()) {
        SDKCallbackParam failure(ESDKActionType::LoginFail);
        failure.msg = "the channel named no user";
        return Report(std::move(failure));
    }

    SDKCallbackParam result(ESDKActionType::LoginSucces);
    result.uid = player.uid;
    // A player without a nickname goes by the user ID, so the name is not empty after a successful
    // login.
    result.name = player.nickName.empty() ? player.uid : player.nickName;
    Report(std::move(result));
    GameSDK::ShowFloatMenu(false);
}

void SDKCallback::Report(SDKCallbackParam result) {
    // Set here for all reports, so the callers need not name the channel. The agent then uses its
    // own callback, or the hub's if it has none.
    result.channel = Entry;
    m_pAgent->OnSDKAction(result);
}

}
