#pragma once

#include "framework/module/AJobSystem.h"

namespace morvane {

// Runs the slots side by side. They follow engine time: once a slot's sleep has elapsed on the engine's clock, it makes
// one pass, and the frame waits for all passes. So it makes the last of them itself, which is usually the only one; the
// other due slots run on their own threads.
class AsyncJobSystem : public AJobSystem {
public:
    ~AsyncJobSystem() override { Clear(); }

    void StartUp(int maxThread) override;
    void Clear() override;
    void Update(float fFrame) override;

    // Makes the slots sleep in real time and run independently of the frame. Set it before StartUp.
    bool runsFree = false;

protected:
    void InnerUpdate(float) override {}
    void OnAddJob(int job, int millSleep, const UserData& userData) override;

private:
    struct AsyncQueueItem {
        int job = -1; // the slot's index, or -1 while it has no jobs
        int millSecondSleep = 0;
        UserData userData;
        int64_t dueTime = 0; // of the next pass, in milliseconds of engine time
        bool isPassing = false, isEnding = false;
        std::thread thread;
    };

    void Wake(int job);
    void MakePass(int job);
    void RunActionJob(int job); // the thread function

    std::vector<AsyncQueueItem> m_arrAsyncJobs;
};

}
