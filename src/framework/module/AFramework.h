#pragma once

#include "framework/module/AFrameworkBase.h"
#include "framework/module/BattleCallbacks.h"
#include "framework/module/ShareFrameParams.h"

namespace morvane {

class ADropItemManager;
class AEventSystemTrigger;
class ProjectileManager;
class World;
struct BaseEventParameter;

// A framework with a world: its nodes, projectiles and drop items, and the events that they trigger.
class AFramework : public AFrameworkBase, public IWorldNodeCallback, public IWorldMallolCallback {
    TYPE(AFramework, AFrameworkBase)
public:
    ShareFrameParams& shareParams() { return static_cast<ShareFrameParams&>(baseShareParams()); }

    World* world() const { return m_pWorld.Get(); }
    AEventSystemTrigger* eventSystem() const { return m_pEventTrigger.Get(); }
    virtual ADropItemManager* dropManager() const { return m_pDropManager.Get(); }
    ProjectileManager* GetProjectileManager() const { return m_pProjectileManager.Get(); }

    // Implemented by the game's framework, which knows its own events and node types.
    virtual void TriggertEvent(int /*nEventID*/, IUserData* /*pUseData*/) {}
    virtual void TriggertEvent(int /*nEventID*/, IUserData* /*pTrigger*/, IUserData* /*pTarget*/) {}
    virtual void OnTriggerEvent(int /*nEventID*/, bool /*bAutoClear*/) {}
    void OnTriggerEvent(BaseEventParameter* pEvent, bool bAutoClear) { OnTriggerEvent(pEvent, nullptr, bAutoClear); }
    void OnTriggerEvent(const std::vector<BaseEventParameter*>& vEvent, bool bAutoClear) {
        OnTriggerEvent(vEvent, nullptr, bAutoClear);
    }
    virtual void OnTriggerEvent(BaseEventParameter* /*pEvent*/, IUserData* /*pBinderData*/, bool /*bAutoClear*/) {}
    virtual void OnTriggerEvent(
        const std::vector<BaseEventParameter*>& /*vEvent*/, IUserData* /*pBinderData*/, bool /*bAutoClear*/) {}

    int64_t OnAddStaticObstacle(Vector3 position, const std::vector<Vector3>& vVertics) override;
    void OnRemoveStaticObstacle(int64_t key) override;

    void OnWorldNodeStatus(AWorldNode*, EWorldNodeStatus, const UserData&) override {}
    AWorldNode* OnExcudeWorldNodeMalloc(EActorType type) final { return ExcudeWorldNodeMalloc(type); }
    virtual AWorldNode* ExcudeWorldNodeMalloc(EActorType /*type*/) { return nullptr; }

protected:
    std::unique_ptr<BaseShareFrameParams> CreateShareParam() override;
    bool OnInitResource(IFrameworkCore*) override { return true; }
    void OnStart(IFrameworkCore*) override {}
    bool OnAwake(IFrameworkCore* plusSetting) override; // creates the world and the projectile manager
    void OnDestroy() override;
    void OnInnerRegisterFunction(IUserData* pointer, int hashCode) override;
    void OnInnerUnRegisterFunction(IUserData* pointer, int hashCode) override;

    Ref<World> m_pWorld;
    Ref<AEventSystemTrigger> m_pEventTrigger;
    Ref<ADropItemManager> m_pDropManager;
    Ref<ProjectileManager> m_pProjectileManager;
};

}
