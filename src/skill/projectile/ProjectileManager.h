#pragma once

#include "engine/base/OrderedMap.h"
#include "framework/module/AModule.h"
#include "framework/module/BattleCallbacks.h"
#include "framework/module/FrameworkListeners.h"
#include "skill/projectile/AProjectile.h"

namespace morvane {

// The module that launches projectiles, applies the hits that the damage pass reports, fires their events and stops
// them. It updates right after the world.
//
//     manager.SetDatas(&table);
//     manager.LaunchProjectile(arrowId, archer, nullptr, nullptr, 0, position, direction, ogre);
//
// The callbacks are notified of exactly one stop for each launch, however the projectile ends. Projectile events are
// queued, and run in the next update.
class ProjectileManager : public AModule, public IUpdate {
    TYPE(ProjectileManager, AModule)
public:
    using Running = OrderedMap<int, Ref<AProjectile>>; // by instance id, in the order of their launches
    using Projectiles = std::vector<Ref<AProjectile>>;
    static constexpr uint8_t OwnersGroup = 255;

    // The next link of a bounce chain.
    struct BoundProjectile {
        Ref<AProjectile> projectile; // the link that bounces
        int32_t bound_count = 0;     // the index in the chain
        uint8_t attackGroup = OwnersGroup;
        Ref<AWorldNode> pTarget, hitActor;
    };

    struct Event {
        enum class EType { Step = 0, Attacker = 1, Over = 2, Hit = 3 };

        Ref<AWorldNode> node_ptr, target_ptr; // it is fired for the first
        EType type = EType::Step;
        Ref<AProjectile> pProjectile;
        int32_t eventId = 0;
        Vector3 runtime_pos, runtime_dir, runtime_hit;

        Event(EType type, AProjectile* pProjectile, AWorldNode* node_ptr, AWorldNode* target_ptr, int eventId,
            const Vector3& runtime_hit);
    };

    using AModule::Init;
    // Without `bSelfStopProjectile`, spent projectiles fly on until the game stops them.
    bool Init(bool bSelfStopProjectile, AFrameworkModule* pGameSystem);
    void Awake() override;
    void Start() {}
    void Update(float fFrameTime) override;
    void OnDestroy() override;
    void Reset() { OnDestroy(); } // also drops the callbacks

    void RegisterCallBack(ProjectileManagerCB* pCallBack);
    void UnregisterCallBack(ProjectileManagerCB* pCallBack) { m_vProjectileManagerCB.Remove(pCallBack); }

    // The table stays the game's, and must outlive the projectiles.
    void SetDatas(const ProjectileTable* vDatas);
    const ProjectileData* GetProjectileData(uint32_t nId) const;
    AProjectile* FindProjectile(int nLaunchID) const;
    const Running& GetRunningProjectile() const { return m_mRunningProjectile; }

    // ---- Launches (ProjectileLaunch.cpp)

    // Launches the row's projectiles after its delay, `fDelta` and two frames more, and appends them to `vResults`.
    // Does nothing without an owner or at a dead target. Always returns 0; the group filter is not used.
    int LaunchProjectile(uint32_t dwProjectileTableID, AWorldNode* pOwnerActor, ActionState* actionState,
        StateParam* stateParam, uint32_t dwAttackGroupFilter, const FVector3& vPosition, const FVector3& vDirection,
        AWorldNode* targetNode = nullptr, int dwAssignedID = 0, float fDelta = 0, Transform* pTrackTransform = nullptr,
        Projectiles* vResults = nullptr);

    // Continues a chain from `pHitActor` to `pTarget`, now or in the next update. The target must be more than 1 away.
    // The caller lowers `remain_bound_count` afterwards. Both always return 0xFFFFFFFF.
    uint32_t BoundLaunchProjectile(AProjectile* projectile, AWorldNode* pTarget, AWorldNode* pHitActor, int boundCnt,
        uint8_t boundAttackGroup, bool bImmdeate);
    uint32_t DoBoundLaunchProjectile(BoundProjectile bound);

    // Chooses the slot that a homing row aims at. `vPosition` is not used.
    void TrackCheck(AWorldNode* pTargetNode, const FVector3& vPosition, const ProjectileData* pData,
        Transform* pTrackTransform, Transform*& pTrackSlot, FFloat& damage_power, uint32_t& track_frame_id,
        uint32_t& track_body_id, FVector3& trackOffset);

    // ---- Hits. Each uses up hits of the projectile, queues its events and notifies the callbacks. The forms with
    // records also play the hurt reactions.

    void DoProjectileHit(AProjectile* pProjectile, AWorldNode* pAttacker, uint32_t dwSkillLevel,
        std::vector<ActorAttackData>& attack_data_array, bool bUseAttackData, bool bHitScene, int hitCount,
        bool bExplode);
    void DoProjectileHit(int dwLaunchID, AWorldNode* pAttacker, uint32_t dwSkillLevel,
        std::vector<ActorAttackData>& attack_data_array, bool bUseAttackData, bool bHitScene);
    void DoProjectileHit(AProjectile* pProjectile, AWorldNode* pAttacker, AWorldNode* hitActor, int hitCnt,
        bool bHitScene, bool bExplode);
    void DoProjectileCounteract(AProjectile* pProjectile);

    // ---- Stops

    // Without `bRemoved` it stays in the running map until the next update, so that a caller can walk the map.
    void StopProjectile(AProjectile* pProjectile, bool bRemoved);
    void StopProjectile(int dwLaunchID, bool bRemoved) { StopProjectile(FindProjectile(dwLaunchID), bRemoved); }
    void StopAllProjectiles(); // drops the queued events and bounces, and fires no Over events
    // Ends the life of the owner's projectiles that still wait, or were launched at most so many seconds ago.
    void StopProjectileByOwner(AWorldNode* pNode, float fLaucherTime);
    // Keeps the manager from stopping it when it is spent; the callbacks decide what ends it.
    void DelayStopProjectile(AProjectile* pProjectile, FFloat fDelayDuration);

    // ---- Notifications

    void DoCallback(AProjectile* projectile); // after each flight step
    void DoStepEvent(const Event& pEvt) { FireEvent(pEvt, nullptr, pEvt.runtime_pos); }
    void DoAttackEvent(const Event& pEvt) { FireEvent(pEvt, pEvt.target_ptr.Get(), pEvt.runtime_pos); }
    void DoOverEvent(const Event& pEvt) { FireEvent(pEvt, pEvt.target_ptr.Get(), pEvt.runtime_pos); }
    void DoHitEvent(const Event& pEvt) { FireEvent(pEvt, pEvt.target_ptr.Get(), pEvt.runtime_hit); }
    // Makes the particles of a projectile's events appear at the event's position instead of on its node.
    void OnOverEventCallback(BaseEventParameter& param, uint32_t& usedFlag);

private:
    struct Launch;
    Launch Aim(const ProjectileData& row, AWorldNode* owner, AWorldNode* target, const FVector3& position,
        const FVector3& direction, Transform* pTrackTransform);
    AProjectile* CreateProjectile(const Launch& launch, int nodeID, bool isLink);
    void Enlist(AProjectile& projectile, Projectiles* vResults);

    void UpdateProjectile(AProjectile& projectile, float fFrameTime);
    void QueueEvent(Event::EType type, AProjectile& projectile, AWorldNode* node, AWorldNode* target, int eventId);
    void RunEvent(const Event& event);
    void FireEvent(const Event& event, AWorldNode* target, const Vector3& position);
    void Stop(AProjectile& projectile, bool bRemoved);

    // Skips the remaining callbacks once one of them has stopped the projectile.
    template<class Method, class... Args> void Notify(Method method, AProjectile& projectile, const Args&... args) {
        m_vProjectileManagerCB.Each([&](ProjectileManagerCB& callback) {
            if (projectile.projectile) (callback.*method)(&projectile, args...);
        });
    }

    Ref<AFrameworkModule> m_pGameSystem;
    const ProjectileTable* m_vDatas = nullptr;
    bool m_bSelfStopProjectile = true;
    Running m_mRunningProjectile;
    Listeners<ProjectileManagerCB> m_vProjectileManagerCB;
    std::vector<BoundProjectile> m_vPrepareBounds;
    std::vector<Event> m_vTickEventTemps;
    Projectiles m_CatchTemp;        // to be stopped at the end of the update
    std::vector<int> m_vStoppedIDs; // stopped, but still in the running map
};

}
