#pragma once

#include "framework/module/FrameworkListeners.h"

#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace morvane {

// Background jobs in numbered slots. The jobs of a slot are called one after another, in passes; a subclass decides by
// whom and when. Jobs are added and removed on the main thread. A job may also remove those of its own slot, itself
// included.
class AJobSystem {
public:
    virtual ~AJobSystem() = default;

    virtual void StartUp(int maxThread);
    virtual void Clear();
    void Active(bool bActive) { m_bActiveJob = bActive; } // whether Update calls InnerUpdate

    // False if the job is there already or asks for a slot that does not exist. The first job of an idle slot decides
    // how long the slot sleeps between passes, and what user data all its jobs get.
    bool AddJob(IJobUpdate* pJob, int millSleep, const UserData& userData = {});
    // Waits until the job is at rest: it may be freed afterwards.
    void RemoveJob(IJobUpdate* pJob);

    virtual void Update(float fFrame);

    // One pass: calls each job of the slot, and drops those that are done. Answers whether any are left.
    bool DoJobUpdate(int job, float fFrameTime, const UserData& userData);
    void LockJob(int job);
    void UnLockJob(int job);

protected:
    struct Slot {
        std::recursive_mutex lock; // for everything below; never held while a job is called
        std::condition_variable_any changed;
        std::vector<IJobUpdate*> jobs;
        size_t next = 0; // place of the job whose turn comes next in this pass
        IJobUpdate* running = nullptr;
        std::thread::id runner;

        void Remove(IJobUpdate* job);
    };

    virtual void InnerUpdate(float fFrame) = 0;
    virtual void OnAddJob(int job, int millSleep, const UserData& userData) = 0;

    bool IsSlot(int job) const { return job >= 0 && job < static_cast<int>(m_vAsyncJobs.size()); }

    std::vector<std::unique_ptr<Slot>> m_vAsyncJobs;

private:
    bool m_bActiveJob = false;
};

}
