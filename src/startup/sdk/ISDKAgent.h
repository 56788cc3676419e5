#pragma once

#include "startup/sdk/SDKResults.h"
#include "startup/sdk/SDKSetting.h"

namespace morvane {

class ISDKAgent;

// Notifies the scripts of what the SDKs do. An implementer is an Object, or else Tracked.
class ISDKCallback {
public:
    virtual void OnStartUp(ISDKAgent* agent) = 0;
    virtual void OnSDKAction(ISDKAgent* agent, const ISDKParam& param) = 0; // usually an SDKCallbackParam

protected:
    ~ISDKCallback() = default;
};

// Base of the classes that each speak to one SDK. Every agent class has a static StartUp(config, callback), which
// returns the started agent or null.
class ISDKAgent : public Tracked {
public:
    static inline ISDKAgent* ms_Agent = nullptr; // the one constructed last; destroying any agent clears it

    ISDKAgent() { ms_Agent = this; }
    virtual ~ISDKAgent() { ms_Agent = nullptr; }
    ISDKAgent(const ISDKAgent&) = delete;

    virtual void Update(float /*fTime*/) {}
    [[nodiscard]] virtual bool Init(const ISDKConfig& config) = 0; // false also for another agent's configuration

    void SetCallback(ISDKCallback* callback) { m_pCallback = callback; }
    ISDKCallback* GetCallback() const { return m_pCallback.Get(); }
    void OnStartUp();
    void OnSDKAction(const ISDKParam& param); // goes to the hub's callback if the agent has none

protected:
    template<class Agent> static std::unique_ptr<Agent> Start(const ISDKConfig& config, ISDKCallback* callback) {
        auto agent = std::make_unique<Agent>();
        agent->SetCallback(callback);
        return agent->Init(config) ? std::move(agent) : nullptr;
    }

    Ref<ISDKCallback> m_pCallback;
};

}
