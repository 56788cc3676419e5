#pragma once

#include "core/Logger.h"
#include "core/UserData.h"

namespace morvane {

class AFrameworkBase;

// Base class of a framework's modules:
//
//     class World : public AModule, public IUpdate {
//         TYPE(World, AModule)
//         void Awake() override;               // the framework is set; other modules may be missing yet
//         void OnDestroy() override;           // may be called twice
//         void Update(float fFrame) override;  // called because the class is an IUpdate
//     };                                       // World* world = framework.RegisterModule<World>();
class AModule : public Object {
    TYPE(AModule, Object)
public:
    void Init(AFrameworkBase* pFramwork); // sets the framework, then calls Awake
    void Destroy() final { OnDestroy(); }

    AFrameworkBase* GetFramework() const { return m_pFramework.Get(); }
    template<class T> T* GetFramework() const {
        if (!m_pFramework) Logger::Error("game framework is null");
        return As<T>(m_pFramework);
    }

    virtual void Awake() = 0;
    virtual void OnDestroy() = 0;

protected:
    Ref<AFrameworkBase> m_pFramework;
};

}
