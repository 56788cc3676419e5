/*
 * Plays the frame-step logic inside an Arena and reads its behaviour from the calls that the
 * battle reports. Commands are queued for a numbered server frame, the arena then runs ordinary
 * frames, and the listener compares what is sent and executed with its own count of server frames.
 * Server frames last 0.02 seconds, while a plain Run advances by 1/30, so one run frame can hold
 * one or two of them. The step mode has to be set after Open and before Prepare.
 */
#include "Allocations.h"
#include "Arena.h"
#include "battle/rules/BattleStepFrame.h"
#include "battle/rules/BattleSvrData.h"

#include <random>
#include <set>

using namespace morvane;
using Call = Arena::Call;

static constexpr float ServerFrame = 0.02f;

TEST_CASE("frame step: each command runs once, at its server frame, in one order however they arrive") {
    std::mt19937 random(1);
    std::vector<FrameCommand> commands;
    // All share the same frame and time and have one of two types, so many compare as equal. The
    // last number, i, is unique and tells them apart in the recorded order.
    for (int i = 0; i < 60; ++i) commands.push_back({i % 2, 1, 0, {int(random() % 2), 1 + int(random() % 10), i}});

    Arena arena(true);
    BattleStepFrame& steps = *arena.battle.GetLogic<BattleStepFrame>();
    std::vector<int> firstOrder;
    for (int round = 0; round < 4; ++round) {
        arena.Open(true);
        arena.battle.GetLogic<BattleSvrData>()->SetStepFrame(int(EStepMode::Optimistic), 0);
        int64_t now = 0;
        std::vector<int> order;
        arena.onCall = [&](Call call, const UserData& data) {
            // The increment inside the check is what advances now, so the sent frames have to
            // count up from 1 without a gap.
            if (call == Call::SendFrame) CHECK(data.Get<FrameCommand>()->frameTime == ++now);
            if (call != Call::ExcudeFrame) return;

            const FrameCommand& command = data.Get<ExcudeFrameCommand>()->frameCmd;
            CHECK(command.data.data0 == now);
            // A command is refused for the frame that is being executed, even from within that
            // execution.
            CHECK(!steps.QueueFrame(now, command));
            order.push_back(command.data.data1);
        };

        arena.battle.Prepare();
        arena.battle.Start();
        std::ranges::shuffle(commands, random);
        for (const FrameCommand& command : commands) CHECK(steps.QueueFrame(command.data.data0, command));
        // Ten frames are a third of a second, or 16 server frames, which covers the frames 1 to 10
        // of the commands.
        arena.Run(10);

        if (round == 0) firstOrder = order;
        CHECK(order == firstOrder);
        CHECK(std::set(order.begin(), order.end()).size() == order.size());
        CHECK(order.size() == commands.size());
    }
}

TEST_CASE("frame step: a pause takes no server frames, and leaves the others in the frames in which they would be") {
    Arena arena(true);
    int64_t now = 0;
    arena.onCall = [&](Call call, const UserData&) { now += call == Call::SendFrame; };
    std::vector<int64_t> unpaused;
    // The 0 comes first because its times are the reference for the other pauses.
    for (const int pause : {0, 1, 2, 20}) {
        CAPTURE(pause);
        arena.Open(true);
        arena.battle.GetLogic<BattleSvrData>()->SetStepFrame(int(EStepMode::Optimistic), 0);
        arena.battle.Prepare();
        arena.battle.Start();

        now = 0;
        std::vector<int64_t> times;
        for (int frame = 0; frame < 12; ++frame) {
            if (frame == 5) {
                arena.game.Pause();
                arena.Run(pause);
                arena.game.Resume();
            }
            arena.Run(1);
            times.push_back(now);
        }
        if (pause == 0) unpaused = times;
        CHECK(times == unpaused);
    }
    // 12 frames of 1/30 second are 0.4 seconds, and 0.4 / 0.02 = 20.
    CHECK(unpaused.back() == 20);
}

TEST_CASE("frame step: lock-step sends once, pings come every 30 frames, and an exit drops the rest") {
    Arena arena(true);
    BattleStepFrame& steps = *arena.battle.GetLogic<BattleStepFrame>();
    std::vector<UserData> sent;
    int pings = 0, executed = 0;
    arena.onCall = [&](Call call, const UserData& data) {
        if (call == Call::SendFrame) sent.push_back(data);
        pings += call == Call::StepFramePing;
        executed += call == Call::ExcudeFrame;
        // Both commands below wait for frame 301. The exit comes during the first, so the second
        // must not run.
        if (call == Call::ExcudeFrame) arena.battle.Exit();
    };
    arena.battle.Prepare();
    arena.battle.Start();

    arena.Run(300, ServerFrame);
    CHECK(pings == 10);
    REQUIRE(sent.size() == 1);
    steps.SendFrame(false); // a record that a listener has kept stays as it was
    // The automatic send came at frame 100, and the call above adds a second record at frame 300.
    CHECK(sent[0].Get<FrameCommand>()->frameTime == 100);
    CHECK(sent[1].Get<FrameCommand>()->frameTime == 300);

    CHECK(steps.QueueFrame(301, {1, 0, 0, {}}));
    CHECK(steps.QueueFrame(301, {2, 0, 0, {}}));
    arena.Run(3);
    CHECK(executed == 1);
}

TEST_CASE("frame step: a frame of the run allocates nothing") {
    Arena arena;
    arena.battle.GetLogic<BattleSvrData>()->SetStepFrame(int(EStepMode::Optimistic), 0);
    arena.battle.RefreshPasstCondition(EDungonPassBit::LimitTime, 90, 0);
    arena.PrepareRun();
    arena.Join();
    arena.battle.Start();
    // These frames are a warm-up, so that what the start allocates is not counted.
    arena.Run(60);
    CHECK(CountAllocations([&] { arena.Run(60); }) == 0);
}

TEST_CASE("frame step: commands compare by frame, then by time, then by type") {
    // The first member falls from 9 to 6, against the expected order, so a comparison that used it
    // would fail.
    const FrameCommand ascending[] = {
        {9, 1, 5, {2, 0, 0}}, {8, 2, 3, {2, 0, 0}}, {7, 2, 4, {0, 0, 0}}, {6, 2, 4, {1, 0, 0}}};
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) CHECK(ascending[i].CompareTo(0, ascending[j]) == (i > j) - (i < j));
}
