#pragma once

#include "framework/module/FrameworkListeners.h"

#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace morvane {

// Background jobs in numbered slots. A pass calls the jobs of one slot in sequence; a subclass decides when and on
// which thread. Jobs are added and removed on the main thread, but a job may also remove itself or others of its slot.
class AJobSystem {
public:
    virtual ~AJobSystem() = default;

    virtual void StartUp(int maxThread);
    virtual void Clear();
    void Active(bool bActive) { m_bActiveJob = bActive; } // whether Update calls InnerUpdate

    // Returns false if the job is already added or its slot does not exist. The first job of an idle slot sets the
    // sleep between passes and the user data that all jobs of the slot receive.
    bool AddJob(IJobUpdate* pJob, int millSleep, const UserData& userData = {});
    // Blocks while the job is running, so that it can be freed afterwards.
    void RemoveJob(IJobUpdate* pJob);

    virtual void Update(float fFrame);

    // Runs one pass over the slot and removes the finished jobs. Returns whether any jobs remain.
    bool DoJobUpdate(int job, float fFrameTime, const UserData& userData);
    void LockJob(int job);
    void UnLockJob(int job);

protected:
    struct Slot {
        std::recursive_mutex lock; // guards the members below; never held while a job runs
        std::condition_variable_any changed;
        std::vector<IJobUpdate*> jobs;
        size_t next = 0; // index of the next job in the current pass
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
