/*
 * Checks how AsyncJobSystem runs jobs in slots that each have a sleep: when a slot passes over its
 * jobs, and what happens when a job ends, throws, removes jobs or clears the system. StartUp has
 * to come before AddJob, which refuses jobs while there are no slots. Step moves theClock and the
 * system forward together, so pass counts follow from the frame times. With runsFree the slots run
 * beside the test thread instead, and shared counters need care.
 */
#include "engine/base/Log.h"
#include "engine/scene/Clock.h"
#include "framework/module/AsyncJobSystem.h"

#include <atomic>
#include <barrier>
#include <doctest/doctest.h>
#include <functional>
#include <random>

// These also run under the thread sanitizer.
using namespace morvane;

namespace {
struct Job final : IJobUpdate {
    int slot = 0;
    int passes = 0; // not atomic, so that the thread sanitizer reports unsynchronized access
    // Returning true keeps the job in its slot, false ends it.
    std::function<bool()> work = [] { return true; };

    explicit Job(int slot = 0) : slot(slot) {}
    int GetJob() override { return slot; }
    bool JobUpdate(float, const UserData&) override {
        // Counted before the work, so a pass that throws counts as well.
        ++passes;
        return work();
    }
};

void Step(AsyncJobSystem& jobs, double seconds) {
    theClock.Advance(seconds);
    jobs.Update(static_cast<float>(seconds));
}
}

TEST_CASE("jobs: slots keep engine time") {
    AsyncJobSystem jobs;
    Job first, second, other(3), third(1);
    CHECK(!jobs.AddJob(&first, 500)); // no slots yet
    jobs.StartUp(4);
    CHECK(jobs.AddJob(&first, 500));
    CHECK(!jobs.AddJob(&first, 500));
    CHECK(jobs.AddJob(&second, 100)); // the first job has already set the slot's sleep
    CHECK(jobs.AddJob(&other, 100));
    Job wrong(4), negative(-1);
    CHECK(!jobs.AddJob(&wrong, 100));
    CHECK(!jobs.AddJob(&negative, 100));

    third.work = [&] { return third.passes % 3 != 0; }; // done after three passes
    jobs.AddJob(&third, 0);
    // The 21 frames end at 1.05 s. Slot 3 sleeps 100 ms and passes at 0.05, 0.15 and so on up to
    // 1.05, which makes 11. Slot 1 has no sleep and passes in each frame until its job ends.
    for (int frame = 0; frame < 21; ++frame) Step(jobs, 0.05); // passes at 0.05, 0.55 and 1.05
    CHECK(first.passes == 3);
    CHECK(second.passes == 3);
    CHECK(other.passes == 11);
    CHECK(third.passes == 3);

    CHECK(jobs.AddJob(&third, 100)); // wakes its slot again, with the new sleep
    for (int frame = 0; frame < 3; ++frame) Step(jobs, 0.05);
    // Of the frames at 1.10, 1.15 and 1.20 s the middle one comes too early, so two passes join
    // the earlier three.
    CHECK(third.passes == 5);

    jobs.Clear();
    Step(jobs, 1);
    CHECK(first.passes == 3);
    // After Clear there are no slots, as before StartUp.
    CHECK(!jobs.AddJob(&first, 500));
}

TEST_CASE("jobs: a job that throws is removed and the others continue") {
    log::Capture logged;
    AsyncJobSystem jobs;
    jobs.StartUp(1);
    Job before, bad, after;
    bad.work = []() -> bool { throw std::runtime_error("no way"); };
    // All three share slot 0, so the job that throws sits between two that must still get their
    // turn.
    for (Job* job : {&before, &bad, &after}) jobs.AddJob(job, 0);
    for (int frame = 0; frame < 3; ++frame) Step(jobs, 0.1);
    CHECK(before.passes == 3);
    CHECK(bad.passes == 1);
    CHECK(after.passes == 3);
    CHECK(logged.Has("no way"));
}

TEST_CASE("jobs: can be removed during their own pass") {
    AsyncJobSystem jobs;
    jobs.StartUp(1);
    Job a, b, c;
    b.work = [&] {
        // Removing a job from inside its own pass must not wait for that pass to end, or it would
        // block for ever.
        jobs.RemoveJob(&b);
        jobs.RemoveJob(&a);
        return false;
    };
    for (Job* job : {&a, &b, &c}) jobs.AddJob(job, 0);
    for (int frame = 0; frame < 3; ++frame) Step(jobs, 0.1);
    CHECK(a.passes == 1);
    CHECK(b.passes == 1);
    CHECK(c.passes == 3); // c is not skipped
}

// Each job waits until the other one runs.
TEST_CASE("jobs: slots that are due in the same frame run side by side") {
    AsyncJobSystem jobs;
    jobs.StartUp(3);
    // If the slots ran one after the other, the first job would wait for ever and the test would
    // hang rather than fail. The barrier resets after each meeting, so all 50 frames need both
    // jobs at once.
    std::barrier meeting(2);
    Job first(0), second(2);
    for (Job* job : {&first, &second}) {
        job->work = [&] {
            meeting.arrive_and_wait();
            return true;
        };
        jobs.AddJob(job, 100);
    }
    for (int frame = 0; frame < 50; ++frame) Step(jobs, 0.1);
    CHECK(first.passes == 50);
    CHECK(second.passes == 50);
}

TEST_CASE("jobs: one that clears the system is removed, and the others continue") {
    log::Capture logged;
    AsyncJobSystem jobs;
    SUBCASE("in step with the frames") {}
    SUBCASE("running free") { jobs.runsFree = true; }
    jobs.StartUp(2);

    // Atomic, because this thread reads the counts while the slots may be running free.
    std::atomic<int> passes[2] = {};
    Job bad[] = {Job(0), Job(1)}, good[] = {Job(0), Job(1)};
    for (int slot : {0, 1}) {
        bad[slot].work = [&] {
            jobs.Clear();
            return true;
        };
        good[slot].work = [&passes, slot] { return ++passes[slot] > 0; };
        jobs.AddJob(&bad[slot], 1);
        jobs.AddJob(&good[slot], 1);
    }

    while (passes[0] < 3 || passes[1] < 3) Step(jobs, 0.1);
    // Stops the slots before the plain counters of the bad jobs are read.
    jobs.Clear();
    CHECK(bad[0].passes == 1);
    CHECK(bad[1].passes == 1);
    CHECK(logged.Has("a job cannot clear the job system"));
}

// The slots run in parallel with this thread, which randomly adds, removes and frees jobs and restarts the system.
TEST_CASE("jobs: can be added and removed while the slots run free") {
    AsyncJobSystem jobs;
    jobs.runsFree = true;
    jobs.StartUp(4);
    // The fixed seed repeats the same choices, though not the same timing between the threads.
    std::mt19937 random(1);
    std::vector<std::unique_ptr<Job>> all(40);
    int passes = 0;
    auto free = [&](std::unique_ptr<Job>& job) {
        jobs.RemoveJob(job.get());
        passes += job->passes; // safe: RemoveJob has waited for the job
        job = nullptr;
    };
    for (int round = 0; round < 4000; ++round) {
        auto& job = all[random() % all.size()];
        if (job) free(job);
        else {
            job = std::make_unique<Job>(random() % 4);
            // A quarter of the jobs end by themselves in their third pass, so a removal can also
            // meet a job that has already left its slot.
            if (random() % 4 == 0) job->work = [own = job.get()] { return own->passes < 3; };
            CHECK(jobs.AddJob(job.get(), random() % 2));
        }
        if (round % 50 == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (round % 1000 == 999) {
            // Jobs from before the restart stay in the list and are later removed from a system
            // that no longer runs them.
            jobs.Clear();
            jobs.StartUp(4);
        }
    }
    // The list is destroyed before the job system, so the jobs left in it must be taken out first.
    for (auto& job : all)
        if (job) free(job);
    CHECK(passes > 1000);
}
