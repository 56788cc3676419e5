/*
 * Checks how the state of one node is sent as records and played back on another. The leader's
 * sync sends what happens to the leader to its listeners, and the ghost's sync is registered as
 * such a listener. It queues the positions it hears, and playback walks the ghost through them.
 * Some cases use this whole chain, while others fill the queue by hand to control the path
 * exactly.
 */
#include "actionevent/trigger/EventStage.h"
#include "world/AServerSync.h"

#include <random>

using namespace morvane;

namespace {

// Keeps the records that it receives, and queues the positions among them.
class TestSync : public AServerSync, public IServerSyncCallback {
    TYPE(TestSync, AServerSync)
public:
    std::vector<SvrSyncData> heard;
    bool staysListening = true;
    int awakenings = 0;

    using AServerSync::m_bDisableSync, AServerSync::m_fSyncSpeed, AServerSync::m_vCallback;
    using AServerSync::m_vFinalEulerangle, AServerSync::m_vRunPoints;

    void OnAwake(AWorldNode*) override { ++awakenings; }
    bool OnServerSyncCallback(AWorldNode*, SvrSyncData syncData, bool) override {
        heard.push_back(syncData);
        if (syncData.type == SvrSyncData::Position) m_vRunPoints.push_back(syncData.ToFVector3());
        // Returning false ends the subscription, but the record at hand has been stored by then.
        return staysListening;
    }
};
REGISTER(TestSync)

struct SyncStage : EventStage {
    Actor &leader = Spawn(), &ghost = Spawn();
    // The stage owns both syncs; the actors and the callback list get plain pointers to them.
    std::unique_ptr<TestSync> out{Create<TestSync>()}, in{Create<TestSync>()};

    SyncStage() {
        leader.SetServerSync(out.get());
        leader.EnableSvrSyncOut(true);
        ghost.SetServerSync(in.get());
        ghost.EnableSvrSyncIn(true);
        out->m_vCallback.Add(in.get());
    }
};

}

TEST_CASE("server sync: vectors travel in truncated hundredths") {
    const SvrSyncData record(0, Vector3{12.3456f, 0, -7.89f});
    // 12.3456 becomes 1234, where rounding would give 1235.
    CHECK(record == SvrSyncData(0, 1234, 0, -789));
    CHECK(record.ToFVector3().x._val == 123400);
    // A raw unit is a ten-thousandth. -7.89 has no exact float and lies just above -78900 units,
    // so truncation towards zero gives -78899.
    CHECK(record.ToFVector3().z._val == -78899);
}

TEST_CASE_FIXTURE(SyncStage, "server sync: what happens to a node goes out as records") {
    leader.SetFinalPosition({1, 0, 2});
    leader.SetEulerAngleImmediately({0, 90, 0});
    leader.SetScale({2, 2, 2});
    game.Run(1);
    leader.SwitchActionType(EActionStateType::Victory);
    leader.Freezed(true);
    leader.EnableAI(false);

    std::vector<int> kinds;
    for (const SvrSyncData& record : in->heard) kinds.push_back(record.type);
    // One record for each change, in the order made: position, rotation, scale, action state,
    // freezing and AI. REQUIRE also guards the indexing below.
    REQUIRE(kinds == std::vector{0, 1, 2, 3, 4, 5});
    CHECK(in->heard[3] == SvrSyncData(3, 55));
    CHECK(in->heard[5] == SvrSyncData(5, 32, 0));

    SUBCASE("without the flag") { leader.EnableSvrSyncOut(false); }
    SUBCASE("disabled") { out->m_bDisableSync = true; }
    SUBCASE("after the listener has left") {
        in->staysListening = false;
        // Sends one more record, whose callback returns false and so removes the listener. The
        // change after the clear must then go unheard.
        leader.SetDebug(false);
    }
    in->heard.clear();
    leader.EnableAI(true);
    CHECK(in->heard.empty());
}

TEST_CASE_FIXTURE(SyncStage, "server sync: a node fed another's records ends within 0.04 of it") {
    std::mt19937 random(5);
    // From -3 to just under 3 units a second in raw units. The cast comes before the subtraction,
    // which would otherwise wrap around in unsigned arithmetic.
    auto speed = [&] { return FFloat::Raw(static_cast<int>(random() % 60000) - 30000); };
    for (int walk = 0; walk < 8; ++walk) {
        for (int leg = 0; leg < 3; ++leg) {
            leader.SetSpeed({speed(), 0, speed()});
            game.Run(1 + static_cast<int>(random() % 20));
        }
        leader.SetSpeed({});
        // Gives the ghost time to walk the points that are still queued. The walks follow on each
        // other without a reset, so an error that grew from one to the next would exceed the
        // tolerance.
        game.Run(70);

        CHECK(IsNear(ghost.GetPosition(), leader.GetPosition(), 0.04f));
        CHECK(ghost.GetCurrentActionStateType() == EActionStateType::Idle);
    }
}

TEST_CASE_FIXTURE(SyncStage, "server sync: playback thins near points, runs, and ends idle in the final rotation") {
    in->m_fSyncSpeed = 0; // still one unit a second
    in->m_vFinalEulerangle = {0, 90, 0};
    // The first point is too near to be visited. A detour over it would leave the ghost off the
    // straight line to z = 2, and the check at z = 1 with x = 0 would fail.
    in->m_vRunPoints = {{0.5f, 0, 0}, {0, 0, 2}, {0, 0, 2}}; // the last is where the actor will already stand
    game.Run(31);
    CHECK(IsNear(ghost.GetPosition(), {0, 0, 1}));
    CHECK(ghost.GetCurrentActionStateType() == EActionStateType::Run);

    game.Run(50);
    CHECK(IsNear(ghost.GetPosition(), {0, 0, 2}));
    CHECK(ghost.GetCurrentActionStateType() == EActionStateType::Idle);
    // The walk went along z, so facing right shows that the yaw of 90 degrees was applied at the
    // end.
    CHECK(IsNear(ghost.GetDirection(), FVector3::right));
}

TEST_CASE_FIXTURE(SyncStage, "server sync: an actor can play another state on its way") {
    in->m_vRunPoints = {{0, 0, 20}};
    game.Run(10);
    ghost.SwitchActionType(EActionStateType::Victory);
    game.Run(5);
    // There is still way to go, and playback must not force the actor back into running on each
    // frame.
    CHECK(ghost.GetCurrentActionStateType() == EActionStateType::Victory);
}

TEST_CASE_FIXTURE(SyncStage, "server sync: an actor that is taken over on its way stops running") {
    in->m_vRunPoints = {{0, 0, 4}};
    game.Run(10);
    REQUIRE(ghost.GetCurrentActionStateType() == EActionStateType::Run);

    SUBCASE("for good") { ghost.SetServerSync(nullptr); }
    SUBCASE("for a while") {
        ghost.EnableSvrSyncIn(false);
        game.Run(5);
        CHECK(ghost.GetCurrentActionStateType() == EActionStateType::Idle);
        // The point has already left the queue although it is not reached, so the sync has to
        // remember the target itself in order to go on later.
        CHECK(in->m_vRunPoints.empty()); // the queue stays as it is
        ghost.EnableSvrSyncIn(true);
        game.Run(40);
        CHECK(IsNear(ghost.GetPosition(), {0, 0, 4}));
    }
    game.Run(5);
    CHECK(ghost.GetCurrentActionStateType() == EActionStateType::Idle);
}

TEST_CASE_FIXTURE(SyncStage, "server sync: an actor that dies on the way reaches its last point without running") {
    in->m_vRunPoints = {{0, 0, 4}};
    game.Run(10);
    // Has to come before the kill, so that the node remains and can finish its way.
    ghost.SetKillAutoDestroy(false);
    ghost.SetKilled(true);

    game.Run(40);
    CHECK(IsNear(ghost.GetPosition(), {0, 0, 4}));
    CHECK(ghost.GetCurrentRuningActionState() == nullptr);
}

TEST_CASE_FIXTURE(SyncStage, "server sync: it is detached with its node, and wakes again on the reused one") {
    ghost.SetDestroy();
    game.Run(2);
    CHECK(in->GetNode() == nullptr);

    Actor& next = Spawn();
    REQUIRE(&next == &ghost);
    next.SetServerSync(in.get());
    next.SetServerSync(in.get());
    // One awakening comes from the stage's constructor and one from the first call here. Setting
    // the same sync again must not add a third.
    CHECK(in->awakenings == 2);
}
