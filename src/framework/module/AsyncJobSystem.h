#pragma once

#include "framework/module/AJobSystem.h"

namespace morvane {

// Gives each busy slot a thread of its own. Slots keep engine time: when the sleep of a slot has passed on the engine's
// clock, its thread makes one pass, beside those of the other slots, and the frame waits for them.
class AsyncJobSystem : public AJobSystem {
public:
    ~AsyncJobSystem() override { Clear(); }

    void StartUp(int maxThread) override;
    void Clear() override;
    void Update(float fFrame) override;

    // Lets slots sleep in real time and run whatever the frame does. To be set before StartUp.
    bool runsFree = false;

protected:
    void InnerUpdate(float) override {}
    void OnAddJob(int job, int millSleep, const UserData& userData) override;

private:
    struct AsyncQueueItem {
        int job = -1; // the slot while it has jobs
        int millSecondSleep = 0;
        UserData userData;
        int64_t dueTime = 0; // of the next pass, in milliseconds of engine time
        bool isPassing = false, isEnding = false;
        std::thread thread;
    };

    void RunActionJob(int job); // what the threads do

    std::vector<AsyncQueueItem> m_arrAsyncJobs;
};

}
