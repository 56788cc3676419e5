/*
 * Runs the jobs of a slot one after another while the slot's list may change between and during
 * the calls. DoJobUpdate gives up the lock for each job and keeps its place in Slot::next.
 * `running` and `runner` tell RemoveJob whether to wait on `changed`; a job that removes jobs of
 * its own slot must not, as it would wait for itself.
 */
#include "framework/module/AJobSystem.h"

#include "core/Logger.h"

#include <algorithm>

namespace morvane {

void AJobSystem::StartUp(int maxThread) {
    m_bActiveJob = maxThread > 0;
    for (int job = 0; job < maxThread; ++job) m_vAsyncJobs.push_back(std::make_unique<Slot>());
}

void AJobSystem::Clear() {
    m_bActiveJob = false;
    m_vAsyncJobs.clear();
}

void AJobSystem::Update(float fFrame) {
    if (m_bActiveJob) InnerUpdate(fFrame);
}

bool AJobSystem::AddJob(IJobUpdate* pJob, int millSleep, const UserData& userData) {
    int job = pJob->GetJob();
    if (!IsSlot(job)) return false;

    Slot& slot = *m_vAsyncJobs[job];
    std::lock_guard guard(slot.lock);
    if (std::ranges::find(slot.jobs, pJob) != slot.jobs.end()) return false;

    slot.jobs.push_back(pJob);
    // Still under the lock, so no pass can see the new job before the subclass has set up its
    // slot.
    OnAddJob(job, millSleep, userData);
    return true;
}

void AJobSystem::RemoveJob(IJobUpdate* pJob) {
    int job = pJob->GetJob();
    if (!IsSlot(job)) return;

    Slot& slot = *m_vAsyncJobs[job];
    std::unique_lock lock(slot.lock);
    slot.Remove(pJob);
    if (slot.runner != std::this_thread::get_id()) slot.changed.wait(lock, [&] { return slot.running != pJob; });
}

// Also adjusts the position of a pass in progress.
void AJobSystem::Slot::Remove(IJobUpdate* job) {
    auto found = std::ranges::find(jobs, job);
    if (found == jobs.end()) return;

    // With next at 2, removing the job at index 0 shifts the rest down, so next becomes 1.
    // Otherwise the job that was due would be skipped.
    if (static_cast<size_t>(found - jobs.begin()) < next) --next;
    jobs.erase(found);
}

// A job that throws is removed; the other jobs of its slot continue.
static bool CallJob(IJobUpdate& job, float fFrameTime, const UserData& userData) {
    try {
        return job.JobUpdate(fFrameTime, userData);
    } catch (const std::exception& error) {
        Logger::Error(std::string("a job failed and was dropped: ") + error.what());
        return false;
    }
}

bool AJobSystem::DoJobUpdate(int job, float fFrameTime, const UserData& userData) {
    if (!IsSlot(job)) return false;

    Slot& slot = *m_vAsyncJobs[job];
    std::unique_lock lock(slot.lock);
    slot.runner = std::this_thread::get_id();
    // The size is read again on each turn, so a job added during the pass is still called in it.
    for (slot.next = 0; slot.next < slot.jobs.size();) {
        slot.running = slot.jobs[slot.next++];
        lock.unlock();
        bool goesOn = CallJob(*slot.running, fFrameTime, userData);
        lock.lock();
        // Finds nothing if the job has already removed itself.
        if (!goesOn) slot.Remove(slot.running);
        slot.running = nullptr;
        slot.changed.notify_all();
    }

    slot.runner = {};
    return !slot.jobs.empty();
}

void AJobSystem::LockJob(int job) {
    if (IsSlot(job)) m_vAsyncJobs[job]->lock.lock();
}

void AJobSystem::UnLockJob(int job) {
    if (IsSlot(job)) m_vAsyncJobs[job]->lock.unlock();
}

}
