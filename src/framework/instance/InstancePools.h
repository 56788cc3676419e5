#pragma once

#include "engine/scene/Routine.h"
#include "framework/instance/InstanceOperiaon.h"

#include <map>

namespace morvane {

class AFrameworkBase;
struct LoadBudget;

// All instances of one asset file or template.
struct InstanceKind : Tracked {
    int used = 0;                            // handed out, and neither taken back nor destroyed since
    int requested = 0;                       // by requests that are not served yet
    std::vector<Ref<AInstanceAble>>& Idle(); // the one that has been idle longest comes first

private:
    std::vector<Ref<AInstanceAble>> idle;
};

// Makes the instances that requests ask for, keeps those that are given back, and hands them out again. Idle ones lie
// below an inactive object of their own; after a minute they are destroyed, one a frame. Part of the file system: game
// code comes here through FileSystemUtil.
class InstancePools : public Tracked {
public:
    InstancePools(AFrameworkBase* pFramework, bool bCoroutine, int nMaxInstanceCnt);
    ~InstancePools();
    static InstancePools* Current() { return current.Get(); } // null before and after the file system

    // Requests; none for an empty file or template, or if AInstancesLimit refuses the file.
    InstanceOperiaon* Spawn(const std::string& strFile, bool bAsync, const InstanceCallback& OnCallback = {},
        const InstanceCallback& OnSign = {});
    InstanceOperiaon* Spawn(SceneObject* pPrefab, bool bAsync, const InstanceCallback& OnCallback = {},
        const InstanceCallback& OnSign = {});
    // One for the pool.
    void PreSpawn(const std::string& strFile, bool bAsync, bool bFrontQueue);
    void PreSpawn(SceneObject* pPrefab, bool bFrontQueue);
    // Gives up `cnt` requests, and where there are not so many, destroys idle instances; all of both without a number.
    void PreDeSpawnInstance(const std::string& strFile, int cnt);
    void PreDeSpawnInstance(SceneObject* pPrefab, int cnt);
    int GetPreSpawnStats(const std::string& strFile); // requested or idle
    int GetPreSpawnStats(const SceneObject* pPrefab);

    // Takes it back, or destroys it if it can't be used again or so many of its kind are idle: 32 at least.
    void DeSpawn(AInstanceAble* pAble, int nCheckMax);

    int StatsInstanceCount(const std::string& strFile, bool bIncludeReq); // in use
    int StatsInstanceCount(int guid, bool bIncludeReq);                   // by the id of the template
    int GetReqCount() const;

    // What became of all instances made here: made = used + idle + destroyed.
    struct Balance {
        int made = 0, used = 0, idle = 0, destroyed = 0;
    };
    Balance GetBalance();

    void EnableCoroutines(bool bEnable);
    void SetCapability(int maxInstanceCnt, int destroyDelayTime); // instances a frame, seconds of idling
    void SetDelayDestroyParam(int destroyDelayTime);
    Transform* GetPoolRoot();

    // Serves requests, unless a routine does, and destroys what has been idle for long. Answers the seconds to rest.
    float Update(const LoadBudget& budget);
    void ClearAllPreSpawn(float fDelay); // destroys the idle ones, or with a delay lets them go like all others
    void Free(float fDelay) { ClearAllPreSpawn(fDelay); }
    void ClearReqing(); // forgets all requests
    void Clear() { Free(0), ClearReqing(); }

private:
    friend class AInstanceAble;
    friend class InstanceOperiaon;

    enum class Step { Waits, Ended, Made }; // a request waits, has ended without work, has ended

    InstanceKind& KindOf(const std::string& strFile, const SceneObject* pPrefab);

    InstanceOperiaon* Queue(const std::string& strFile, SceneObject* pPrefab, bool isFirst = false);
    void PreDeSpawnInstance(InstanceKind& kind, int cnt);
    Step Serve(InstanceOperiaon& request, bool bImmediately);
    std::optional<Step> Load(InstanceOperiaon& request, bool bImmediately); // nothing once it is loaded
    Step Deliver(InstanceOperiaon& request);
    AInstanceAble& Make(const InstanceOperiaon& request, const SceneObject& original);
    AInstanceAble& TakeIdle(InstanceKind& kind);
    void Keep(InstanceKind& kind, AInstanceAble& able, bool mayGo);
    void LeaveIdle(AInstanceAble& able);
    bool IsServedByRoutine() const { return m_bCoroutine && m_pFramework; }
    void StartRoutine();
    static Routine ServeRequests(Ref<InstancePools> pools);
    float ServeAll(const LoadBudget* budget); // without a budget: for the routine

    // From the instances
    void OnBind(AInstanceAble& able);    // it has another original
    void OnStart(AInstanceAble& able);   // it is in use from now on,
    void OnEnd(AInstanceAble& able);     // and no longer
    void OnDestroy(AInstanceAble& able); // it will be no more

    static inline Ref<InstancePools> current;

    std::map<std::string, InstanceKind> m_vFiles;
    std::map<int, InstanceKind> m_vPrefabs; // by the id of the template
    std::vector<Ref<InstanceOperiaon>> m_vReqs;
    size_t next = 0;                               // the one that the present pass looks at next
    bool m_bHeadLock = false;                      // one came during the pass
    std::vector<Ref<AInstanceAble>> m_vDestroying; // idle ones that may go, the longest idle first
    Ref<SceneObject> m_pPooRoot;
    float m_fDestroyDeltaTime = 60;
    int m_nMaxInstanceCnt;
    bool m_bCoroutine;
    Ref<AFrameworkBase> m_pFramework;
    RoutineRef m_pRoutine;
    int made = 0, destroyed = 0;
};

}
