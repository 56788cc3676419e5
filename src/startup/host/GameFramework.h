#pragma once

#include "config/sound/SoundData.h"
#include "framework/instance/ASceneMgr.h"
#include "framework/module/AFrameworkModule.h"
#include "render/effects/EffectCallbacks.h"
#include "render/timeline/ITimelineCallback.h"

#include <span>

namespace engine {
struct EventData;
}

namespace morvane {

class ALocalizationManager;
class ARedDotManager;
class AUnLockManager;
class AUserActionManager;
class EventTriggerListener;
class IItemTweenManager;
class LODNodeManager;
enum class EUIEventType : uint16_t;

// Base of the game's main framework, which the scripts derive and register. It attaches the file system and
// registers the level-of-detail module; the scripts add the other modules.
class GameFramework : public AFrameworkModule,
                      public ISceneCallback,
                      public IParticleCallback,
                      public IAnimPathCallback,
                      public ITimelineCallback,
                      public ITweenEffectCallback {
    TYPE(GameFramework, AFrameworkModule)
public:
    // Before it wakes, for a program that skips the start-up sequence and so has a file system of its own.
    void SetFileSystem(AFileSystem* fileSystem);

    LODNodeManager* lodMgr() const { return m_pLodMgr.Get(); }
    ALocalizationManager* localizationMgr() const { return m_pLocalizationMgr.Get(); }
    ARedDotManager* redDotManager() const { return m_pRedDotMgr.Get(); }
    AUnLockManager* unlockMgr() const { return m_pUnlockMgr.Get(); }
    AUserActionManager* userActionMgr() const { return m_pUserActionMgr.Get(); }
    IItemTweenManager* itemTweenMgr() const { return m_pItemTweenMgr.Get(); }

    // The row of the game's sound table with that id, or an invalid one.
    virtual IDSoundData GetSoundByID(uint32_t /*nId*/) { return IDSoundData::Null; }

    // Receives every event of a widget first; returning true swallows it. `guid` is the widget's GuideGuid, and
    // `listIndex` its index in a list; each may be -1. `argvs` are its four parameters, with the first one twice.
    virtual bool OnUIWidgetTrigger(EventTriggerListener&, EventData&, EUIEventType, int /*guid*/, int /*listIndex*/,
        std::span<const UserData> /*argvs*/) {
        return false;
    }

    void OnSceneCallback(SceneParam) override {}
    void OnParticleStop(AParticleController*) override {}
    void OnAnimPathBegin(IPlayableBase*) override {}
    void OnAnimPathUpdate(IPlayableBase*) override {}
    void OnAnimPathEnd(IPlayableBase*) override {}
    void OnTimelineStop(TimelineController*) override {}
    void OnTweenEffectCompleted(const UserData&) override {}
    void OnLaunchProjectile(AProjectile*) override {}
    void OnProjectileHit(AProjectile*, const ActorAttackData&, bool, bool) override {}
    void OnProjectileUpdate(AProjectile*) override {}
    BufferState* OnCreateBuffer(
        Actor*, AWorldNode*, BufferState*, uint32_t, uint32_t, const IContextData*, const IBuffParam*) override {
        return nullptr;
    }

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
    void OnDestroy() override;

    Ref<LODNodeManager> m_pLodMgr;

    // Set by the derived framework.
    Ref<ALocalizationManager> m_pLocalizationMgr;
    Ref<ARedDotManager> m_pRedDotMgr;
    Ref<AUnLockManager> m_pUnlockMgr;
    Ref<AUserActionManager> m_pUserActionMgr;
    Ref<IItemTweenManager> m_pItemTweenMgr;
};

}
