#pragma once

#include "startup/sdk/ISDKAgent.h"

namespace engine {
class JavaObject;
}

namespace morvane {

struct QuenbyCfg : ISDKConfig {
    std::string assetFile;
    Ref<Component> binderMono; // its object receives the listener
    FIELDS(Named("Asset", assetFile), binderMono)
};

// The login and payment channel. Calls the Java SDK handler, which replies with messages to a listener component. Its
// operations do nothing until the handler has reported that it is initialised.
class QuenbyVelmo : public ISDKAgent {
public:
    class SDKCallback;
    using Config = QuenbyCfg;
    static constexpr std::string_view Entry = "QuenbySdk";

    // The text of a successful login. It holds the token, so it must never be logged.
    struct Player {
        std::string uid, token, nickName, device;
        FIELDS(uid, token, nickName, device)
    };

    static std::unique_ptr<QuenbyVelmo> StartUp(const QuenbyCfg& config, ISDKCallback* callback);
    bool Init(const ISDKConfig& config) override; // true even if the handler refuses; it then never gets initialised
    const QuenbyCfg& GetConfig() const { return m_Config; }

    static void Login();
    static void Logout();
    static void Exit() {} // the handler needs no notice
    static void UpdateRole(const std::string& userId, const std::string& nickName, const std::string& sevrName,
        const std::string& svrId, const std::string& level, bool isCreate);
    static bool Pay(const std::string& userId, const std::string& orderId, const std::string& goodsId, double amount,
        const std::string& googdsName, const std::string& externParam, const std::string& callback);

private:
    static bool IsReady() { return ms_bInited && ms_Handle; }

    static inline bool ms_bInited = false;
    static inline std::shared_ptr<JavaObject> ms_Handle;
    QuenbyCfg m_Config;
};

// Turns the handler's messages into results of the agent.
class QuenbyVelmo::SDKCallback : public Component {
    TYPE(SDKCallback, Component)
public:
    void Set(QuenbyVelmo* agent) { m_pAgent = agent; }
    bool OnMessage(std::string_view method, const std::string& text) override;

private:
    void OnInitSuccess();
    void OnLoginSuccess(const std::string& playerText);
    void Report(SDKCallbackParam result);

    Ref<QuenbyVelmo> m_pAgent;
};

}
