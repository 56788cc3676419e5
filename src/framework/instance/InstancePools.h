#pragma once

#include "engine/scene/Routine.h"
#include "framework/instance/InstanceOperiaon.h"

#include <map>
#include <memory>

namespace morvane {

class AFrameworkBase;
struct LoadBudget;

// The instances of one asset file or prefab.
struct InstanceKind : Tracked {
    int used = 0;                            // handed out and not yet recycled or destroyed
    int requested = 0;                       // pending requests
    std::vector<Ref<AInstanceAble>>& Idle(); // longest idle first

private:
    std::vector<Ref<AInstanceAble>> idle;
};

// Creates instances on request, keeps recycled ones and hands them out again. Idle instances are children of an
// inactive root; after a minute they are destroyed, one per frame. The file system owns the pools, and game code uses
// them through FileSystemUtil.
class InstancePools : public Tracked, public std::enable_shared_from_this<InstancePools> {
public:
    InstancePools(AFrameworkBase* pFramework, bool bCoroutine, int nMaxInstanceCnt);
    ~InstancePools();
    static InstancePools* Current() { return ms_pCurrent.Get(); } // null while there is no running file system

    // Queues a request. Returns null for an empty file or null prefab, or if AInstancesLimit refuses the file.
    InstanceOperiaon* Spawn(const std::string& strFile, bool bAsync, const InstanceCallback& OnCallback = {},
        const InstanceCallback& OnSign = {});
    InstanceOperiaon* Spawn(SceneObject* pPrefab, bool bAsync, const InstanceCallback& OnCallback = {},
        const InstanceCallback& OnSign = {});
    // Queues one instance to be created into the idle pool.
    void PreSpawn(const std::string& strFile, bool bAsync, bool bFrontQueue);
    void PreSpawn(SceneObject* pPrefab, bool bFrontQueue);
    // Cancels up to `cnt` requests, then destroys idle instances to make up the count. A count of 0 or less removes
    // all.
    void PreDeSpawnInstance(const std::string& strFile, int cnt);
    void PreDeSpawnInstance(SceneObject* pPrefab, int cnt);
    int GetPreSpawnStats(const std::string& strFile); // requested or idle
    int GetPreSpawnStats(const SceneObject* pPrefab);

    // Recycles an instance. It is destroyed instead if it cannot be recycled or if `nCheckMax` (at least 32) of its
    // kind are already idle.
    void DeSpawn(AInstanceAble* pAble, int nCheckMax);
    void InnerDeSpawn(AInstanceAble* pAble, int nCheckMax) { DeSpawn(pAble, nCheckMax); }

    int StatsInstanceCount(const std::string& strFile, bool bIncludeReq); // in use
    int StatsInstanceCount(int guid, bool bIncludeReq);                   // by the prefab's instance id
    int GetReqCount() const;

    // Counts of all instances ever created here: made = used + idle + destroyed.
    struct Balance {
        int made = 0, used = 0, idle = 0, destroyed = 0;
    };
    Balance GetBalance();

    void EnableCoroutines(bool bEnable);
    void SetCapability(int maxInstanceCnt, int destroyDelayTime); // instances per frame, idle seconds
    void SetDelayDestroyParam(int destroyDelayTime);
    Transform* GetPoolRoot();

    // Serves requests (unless a routine does) and destroys instances that have been idle too long. Returns the seconds
    // to pause before the next update.
    float Update(const LoadBudget& budget);
    // Logs once if requests wait though there has been no Update for 300 frames. The host calls this in each frame.
    void CheckUpdates();
    void ClearAllPreSpawn(float fDelay); // destroys idle instances; with a delay, lets them time out
    void Free(float fDelay) { ClearAllPreSpawn(fDelay); }
    void ClearReqing(); // drops all pending requests
    void Clear() {
        Free(0);
        ClearReqing();
    }
    void Shutdown(); // clears the pools and stops being the current ones

private:
    friend class AInstanceAble;
    friend class InstanceOperiaon;

    enum class Step { Waits, Ended, Made }; // still pending; finished without work; finished

    InstanceKind& KindOf(const std::string& strFile, const SceneObject* pPrefab);

    InstanceOperiaon* Queue(const std::string& strFile, SceneObject* pPrefab, bool isFirst = false);
    void PreDeSpawnInstance(InstanceKind& kind, int cnt);
    Step Serve(InstanceOperiaon& request, bool bImmediately);
    std::optional<Step> Load(InstanceOperiaon& request, bool bImmediately); // empty once the asset is loaded
    Step Deliver(InstanceOperiaon& request);
    AInstanceAble& Make(const InstanceOperiaon& request, const SceneObject& original);
    AInstanceAble& TakeIdle(InstanceKind& kind);
    void Enable(AInstanceAble& able, Transform* parent);
    void Keep(InstanceKind& kind, AInstanceAble& able, bool mayGo);
    void LeaveIdle(AInstanceAble& able);
    bool IsServedByRoutine() const { return m_bCoroutine && m_pFramework; }
    void StartRoutine();
    static Routine ServeRequests(Ref<InstancePools> pools);
    float ServeAll(const LoadBudget* budget); // the routine passes no budget

    // Notifications from the instances.
    void OnBind(AInstanceAble& able);  // bound to another asset or prefab
    void OnStart(AInstanceAble& able); // now in use
    void OnEnd(AInstanceAble& able);   // no longer in use
    void OnDestroy(AInstanceAble& able);

    // Held across callbacks, which may shut the file system down and so drop the pools.
    std::shared_ptr<InstancePools> KeepAlive() { return weak_from_this().lock(); }

    static inline Ref<InstancePools> ms_pCurrent;

    std::map<std::string, InstanceKind> m_vFiles;
    std::map<int, InstanceKind> m_vPrefabs; // by the prefab's instance id
    std::vector<Ref<InstanceOperiaon>> m_vReqs;
    size_t m_nNextReq = 0;                         // the next request of the current pass
    bool m_bHeadLock = false;                      // a request was added during the pass
    std::vector<Ref<AInstanceAble>> m_vDestroying; // idle instances that can time out, longest idle first
    Ref<SceneObject> m_pPooRoot;
    float m_fDestroyDeltaTime = 60;
    int m_nMaxInstanceCnt;
    bool m_bCoroutine;
    Ref<AFrameworkBase> m_pFramework;
    RoutineRef m_pRoutine;
    int m_nMade = 0, m_nDestroyed = 0;
    int m_nFramesWithoutUpdate = 0;
    bool m_bHasComplained = false;
};

}
