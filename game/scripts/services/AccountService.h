#pragma once

#include "engine/base/Event.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"
#include "startup/sdk/ISDKAgent.h"

namespace morvane {

// Drives the SDK hub: asks for consent, logs the player in as soon as the channel is ready, and takes payments.
class AccountService : public AModule, public ISDKCallback, public IUpdate {
    TYPE(AccountService, AModule)
public:
    Event<const SDKCallbackParam&> OnResult; // Every result of the channel, after this service has handled it.

    void Awake() override {}
    void OnDestroy() override {}
    void Update(float fFrame) override;

    void Start(const SDKSetting& setting, Component& host); // Quits the game if consent cannot be asked for.
    const std::string& UserId() const { return userId; }    // Empty until the player has logged in.

    // Returns false if the payment could not be started. OnResult reports how it ends.
    [[nodiscard]] bool Buy(const std::string& goodsId, int priceInCents);

    void OnStartUp(ISDKAgent*) override {}
    void OnSDKAction(ISDKAgent* agent, const ISDKParam& param) override;

private:
    struct Order {
        std::string goodsId;
        int priceInCents;
    };

    void OnLogin(const SDKCallbackParam& result);
    void OnPaid(const std::string& orderId);

    std::string userId;
    std::map<std::string, Order> openOrders; // By order id.
};

}
