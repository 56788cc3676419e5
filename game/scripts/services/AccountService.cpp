/*
 * Links the game to the SDK hub for login, purchases and their logs. After Start, the hub's
 * answers arrive in OnSDKAction, which logs in once the hub is initialised and keeps `userId` up
 * to date. An empty `userId` means nobody is logged in, and Buy then refuses. Buy files an open
 * order, and OnPaid takes it out when the payment succeeds.
 */
#include "services/AccountService.h"

#include "config/actions/AUserActionManager.h"
#include "engine/assets/Settings.h"
#include "engine/scene/Engine.h"
#include "startup/sdk/Bugly.h"
#include "startup/sdk/GameSDK.h"

namespace morvane {

REGISTER(AccountService)

static constexpr const char* OrderCountKey = "SampleOrderCount";

void AccountService::Start(const SDKSetting& setting, Component& host) {
    GameSDK& hub = GameSDK::getInstance();
    // Set before Awake and Start, so that an answer given during either call has a receiver.
    GameSDK::SetCallback(this);
    hub.Awake(&setting, &host);
    if (!hub.Start(&setting, &host)) Engine::Quit();
}

void AccountService::Update(float) { GameSDK::getInstance().Update(); }

bool AccountService::Buy(const std::string& goodsId, int priceInCents) {
    if (userId.empty()) return false;

    const int number = theSettings.GetInt(OrderCountKey) + 1;
    // Stored before paying, so a failed payment still uses up its number. A stored count of 4
    // gives "order-5".
    theSettings.Set(OrderCountKey, number);
    const std::string orderId = "order-" + std::to_string(number);

    // Filed before Pay, because OnPaid ignores ids it doesn't find here.
    openOrders[orderId] = {goodsId, priceInCents};
    return GameSDK::Pay(userId, orderId, priceInCents / 100.0, goodsId, goodsId, {}, {}, {});
}

void AccountService::OnSDKAction(ISDKAgent*, const ISDKParam& param) {
    const auto* result = dynamic_cast<const SDKCallbackParam*>(&param);
    if (!result) return;

    switch (result->action) {
    case ESDKActionType::InitSucces: GameSDK::Login(); break;
    case ESDKActionType::LoginSucces: OnLogin(*result); break;
    case ESDKActionType::LogoutSucces: userId.clear(); break;
    case ESDKActionType::PaySucces: OnPaid(result->cpOrderId); break;
    default: break;
    }
    // Raised last, so listeners see the login and the orders already updated.
    OnResult.Raise(*result);
}

void AccountService::OnLogin(const SDKCallbackParam& result) {
    userId = result.uid;
    Bugly::SetCurrentUserID(userId);

    GameSDK::AddEventKV("uid", userId, true);
    GameSDK::AddEventKV("name", result.name);
    GameSDK::LogEvent("Login");
}

void AccountService::OnPaid(const std::string& orderId) {
    // Taking the order out means a repeated success for the same id is logged only once.
    auto paid = openOrders.extract(orderId);
    if (!paid) return;

    const Order& order = paid.mapped();
    GameSDK::PayLog(userId, orderId, order.priceInCents, "USD", GameSDK::GetPayChannel(false), order.goodsId, 1);
    AUserActionManager::AddActionKV("goods", order.goodsId);
    AUserActionManager::LogActionEvent("Purchase", true);
}

}
