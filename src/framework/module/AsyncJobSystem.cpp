#include "framework/module/AsyncJobSystem.h"

#include "engine/scene/Clock.h"

#include <cmath>
#include <stdexcept>

namespace morvane {

static constexpr float JobFrameTime = 0.0333f; // passed to every job, however long its slot slept

static int64_t EngineMilliseconds() { return std::llround(theClock.unscaledTime * 1000); }

void AsyncJobSystem::StartUp(int maxThread) {
    Clear();
    AJobSystem::StartUp(maxThread);
    m_arrAsyncJobs = std::vector<AsyncQueueItem>(m_vAsyncJobs.size());
}

void AsyncJobSystem::Clear() {
    // Its thread would wait for itself. The exception ends the job.
    for (const auto& slot : m_vAsyncJobs) {
        std::lock_guard guard(slot->lock);
        if (slot->runner == std::this_thread::get_id()) throw std::logic_error("a job cannot clear the job system");
    }

    for (size_t job = 0; job < m_vAsyncJobs.size(); ++job) {
        Slot& slot = *m_vAsyncJobs[job];
        std::lock_guard guard(slot.lock);
        slot.jobs.clear();
        m_arrAsyncJobs[job].isEnding = true;
        slot.changed.notify_all();
    }

    for (auto& item : m_arrAsyncJobs)
        if (item.thread.joinable()) item.thread.join();

    m_arrAsyncJobs.clear();
    AJobSystem::Clear();
}

// Called with the slot locked.
void AsyncJobSystem::OnAddJob(int job, int millSleep, const UserData& userData) {
    auto& item = m_arrAsyncJobs[job];
    if (item.job >= 0) return;

    item.job = job;
    item.millSecondSleep = millSleep;
    item.userData = userData;
    item.dueTime = EngineMilliseconds();
    if (runsFree) Wake(job);
}

// Has the slot's thread make a pass. Called with the slot locked.
void AsyncJobSystem::Wake(int job) {
    auto& item = m_arrAsyncJobs[job];
    if (!item.thread.joinable()) item.thread = std::thread(&AsyncJobSystem::RunActionJob, this, job);
    item.isPassing = true; // not before: if no thread can be started, later frames would wait for the pass forever
    m_vAsyncJobs[job]->changed.notify_all();
}

void AsyncJobSystem::Update(float fFrame) {
    AJobSystem::Update(fFrame);
    if (runsFree) return;

    const int64_t now = EngineMilliseconds();
    int lastDue = -1; // of the due slots, the only one that this thread runs
    for (auto& item : m_arrAsyncJobs) {
        if (item.job < 0 || item.dueTime > now) continue;
        item.dueTime = now + item.millSecondSleep;
        if (lastDue >= 0) {
            std::lock_guard guard(m_vAsyncJobs[lastDue]->lock);
            Wake(lastDue);
        }
        lastDue = item.job;
    }
    if (lastDue < 0) return;

    MakePass(lastDue);
    for (size_t job = 0; job < m_arrAsyncJobs.size(); ++job) {
        std::unique_lock lock(m_vAsyncJobs[job]->lock);
        m_vAsyncJobs[job]->changed.wait(lock, [&] { return !m_arrAsyncJobs[job].isPassing; });
    }
}

void AsyncJobSystem::MakePass(int job) {
    Slot& slot = *m_vAsyncJobs[job];
    auto& item = m_arrAsyncJobs[job];
    DoJobUpdate(job, JobFrameTime, item.userData);

    std::lock_guard guard(slot.lock);
    if (slot.jobs.empty()) item.job = -1; // the next job added wakes the slot again
    item.isPassing = false;
    slot.changed.notify_all();
}

void AsyncJobSystem::RunActionJob(int job) {
    Slot& slot = *m_vAsyncJobs[job];
    auto& item = m_arrAsyncJobs[job];
    auto hasTurn = [&] { return item.isPassing || item.isEnding; };

    std::unique_lock lock(slot.lock);
    while (true) {
        if (runsFree && item.job >= 0)
            slot.changed.wait_for(lock, std::chrono::milliseconds(item.millSecondSleep), hasTurn);
        else slot.changed.wait(lock, hasTurn);
        if (item.isEnding) return;

        lock.unlock();
        MakePass(job);
        lock.lock();
    }
}

}
